/*
 * Reads a scene file into content nodes and replaces each "in" pattern by the objects that it
 * stands for. The replacement is written as text and parsed like the file itself, so later steps
 * see no difference from objects written by hand.
 */
#include "engine/scene/SceneFile.h"

#include "engine/scene/AssetStore.h"

#include <cctype>
#include <fstream>
#include <sstream>

namespace Engine {

// Each capital but a leading one gets a space before it, so "ABTest" becomes "A B Test".
static std::string InWords(const std::string& folder) {
    std::string words;
    for (const char c : folder) {
        if (!words.empty() && std::isupper(static_cast<unsigned char>(c))) words += ' ';
        words += c;
    }
    return words;
}

static ContentNode TakeFromFolders(const ContentNode& in, const std::string& path) {
    const std::string& pattern = in.Text();
    const auto star = pattern.find("/*/");
    std::string objects;
    if (star != std::string::npos) {
        const std::string end = pattern.substr(star + 2) + ".yaml";
        for (const std::string& file : AssetStore::FilesBelow(pattern.substr(0, star), ".yaml")) {
            const std::string name = file.substr(star + 1, file.find('/', star + 1) - star - 1);
            // Comparing the whole path leaves out files that lie deeper or directly in the folder,
            // for which the name was cut wrongly.
            if (file == pattern.substr(0, star + 1) + name + end)
                objects += InWords(name) + ": {template: " + file.substr(0, file.size() - 5) + "}\n";
        }
    }
    if (objects.empty()) throw ContentError(path, in.Line(), "there is no template \"" + pattern + "\"");
    return ParseContent(objects, path);
}

static void GatherChildren(ContentNode& objects, const std::string& path) {
    // Only text is a pattern; an object that happens to be called "in" stays an object.
    if (const ContentNode* in = objects.Find("in"); in && in->GetKind() == ContentNode::Kind::Text) {
        // The pattern's node lies inside the node that is replaced, so it must not be used after
        // this.
        objects = TakeFromFolders(*in, path);
        return;
    }
    for (auto& [name, object] : objects.Entries())
        if (ContentNode* children = object.Find("children")) GatherChildren(*children, path);
}

ContentNode ReadSceneFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    ContentNode scene = ParseContent(text.str(), path);
    if (ContentNode* objects = scene.Find("objects")) GatherChildren(*objects, path);
    return scene;
}

}

/*
 * Finds the fields of a named family, first among those of the asking file and then in one shared
 * style file. That file is read and parsed at the first lookup that needs it, then kept for later
 * ones until Reset. The mutex covers both the reading and the kept pointer, so threads that come
 * meanwhile wait for the finished tree.
 */
#include "engine/scene/ContentStyle.h"

#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/ContentNode.h"

#include <fstream>
#include <mutex>
#include <sstream>

REFLECT(Engine::ContentStyle, Engine::AssetObject)
END

namespace Engine {

namespace {

struct StyleFile {
    std::string Path;
    ContentNode Root;
};

std::mutex guard;
std::shared_ptr<const StyleFile> style;

const StyleFile& Style() {
    const std::lock_guard lock(guard);
    if (style) return *style;
    auto file = std::make_shared<StyleFile>();
    file->Path = AssetStore::FindFile("ui/style.yaml");
    // Kept before its path is checked, so a missing file counts as an empty style and isn't
    // searched for at each lookup.
    style = file;
    if (file->Path.empty()) return *style;
    std::ostringstream text;
    text << std::ifstream(file->Path, std::ios::binary).rdbuf();
    Guard([&] { file->Root = ParseContent(text.str(), file->Path); }, [] { return "the shared style"; });
    return *style;
}

}

ContentStyle::Family ContentStyle::Find(const ContentNode* ownFamilies, const std::string& name) {
    if (const ContentNode* own = ownFamilies ? ownFamilies->Find(name) : nullptr) return {own, nullptr};
    const StyleFile& shared = Style();
    const ContentNode* families = shared.Root.Find("families");
    const ContentNode* found = families ? families->Find(name) : nullptr;
    // Both pointers lead into the kept style and end with it at Reset.
    return found ? Family{found, &shared.Path} : Family{};
}

void ContentStyle::Reset() {
    const std::lock_guard lock(guard);
    style = nullptr;
}

}

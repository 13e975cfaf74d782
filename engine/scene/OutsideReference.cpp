/*
 * Finds the scene objects that paths in content files mean, and writes them into the fields that
 * wait for them. FindNearby goes outwards from the referring object and takes the first match,
 * while Resolve asks an index of a whole scene by name and accepts just one match. Set and Resolve
 * return an empty string on success, else the mistake with its file and line.
 */
#include "engine/scene/OutsideReference.h"

#include "engine/object/Format.h"
#include "engine/object/Object.h"
#include "engine/object/ValueType.h"
#include "engine/scene/ContentNode.h"

namespace Engine {

ObjectIndex::ObjectIndex(std::span<Object* const> roots) {
    for (const Object* root : roots)
        root->Visit([this](Object& object) {
            // Objects of the same name share a list, which lets Resolve notice that a name is
            // ambiguous.
            _objects[object.Name()].push_back(&object);
            return true;
        });
}

const std::vector<Object*>& ObjectIndex::Find(const std::string& name) const {
    // Gives unknown names something to refer to, as the result is a reference.
    static const std::vector<Object*> none;
    const auto found = _objects.find(name);
    return found != _objects.end() ? found->second : none;
}

std::vector<std::string> ObjectIndex::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, objects] : _objects) names.push_back(name);
    return names;
}

// "Village/Well/Rope" becomes "Village" and "Well/Rope"; "Village" alone leaves the second part
// empty.
static std::pair<std::string, std::string> SplitPath(const std::string& path) {
    const auto slash = path.find('/');
    return {path.substr(0, slash), slash == path.npos ? "" : path.substr(slash + 1)};
}
static Referable* Below(Object* object, const std::string& path) { return path.empty() ? object : object->ChildByName(path).Get(); }

Referable* OutsideReference::FindNearby(std::span<Object* const> roots) const {
    if (Path == ".") return From;
    // The search begins below the object itself, so the nearest match hides those further out.
    for (const Object* from = From; from; from = from->Parent().Get())
        if (const auto found = from->ChildByName(Path)) return found.Get();
    const auto [first, rest] = SplitPath(Path);
    // The loop above looks only below objects and so never compares the roots themselves. A root
    // of the right name that lacks the rest of the path doesn't end the search, since another may
    // have the same name.
    for (Object* root : roots)
        if (root->Name() == first)
            if (Referable* const found = Below(root, rest)) return found;
    return nullptr;
}

std::string OutsideReference::Resolve(const ObjectIndex& scene) const {
    if (WasSought) *WasSought = true;
    const auto [first, rest] = SplitPath(Path);
    // For "Village/Well" each object called Village that has a Well gives one match; a Village
    // without one doesn't count.
    std::vector<Referable*> found;
    for (Object* object : scene.Find(first))
        if (Referable* const target = Below(object, rest)) found.push_back(target);
    // In a file of its own a name means what stands nearby; only templates look further.
    if (found.empty() || !WasSought)
        return Mistake("there is no object \"" + Path + "\" in this file" + (WasSought ? " or in the scene around it" : "") +
            DidYouMean(Path, scene.Names()));
    if (found.size() > 1) return Mistake("there are several objects \"" + Path + "\": say below which one, as in \"Village/" + Path + "\"");
    return Set(found.front());
}

std::string OutsideReference::Set(Referable* target) const {
    if (WasSought) *WasSought = true;
    // An object can be there and still not suit the field, which is a mistake of its own.
    return Type->SetReferable(Value, target) ? "" : Mistake("\"" + Path + "\" has no " + Type->Name());
}

std::string OutsideReference::Mistake(std::string_view message) const { return ContentError(File, Line, message).what(); }

}

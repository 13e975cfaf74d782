/*
 * Keeps the list of open scenes, a pointer to the active one and one extra scene outside the list,
 * and searches the object trees below their roots. A scene holds plain pointers to its roots;
 * closing it destroys them one by one through Lifecycle before the list lets go of the scene. The
 * searches walk a copy of all roots, the open scenes first and the surviving one last.
 */
#include "engine/object/Scene.h"

#include "engine/object/Lifecycle.h"

#include <algorithm>

namespace Engine {

namespace {
std::vector<std::shared_ptr<Scene>>& OpenScenes() {
    // Allocated once and not freed, so the list can still be used while other statics are
    // destroyed at exit.
    static auto& scenes = *new std::vector<std::shared_ptr<Scene>>();
    return scenes;
}
Scene* activeScene = nullptr;
}

Scene::~Scene() = default;

std::vector<Ref<Object>> Scene::Roots() const { return {_roots.begin(), _roots.end()}; }
const std::vector<std::shared_ptr<Scene>>& Scene::Open() { return OpenScenes(); }

// Add accepts a name that is already in use; of several such scenes this finds the one opened
// first.
Scene* Scene::Find(std::string_view name) {
    for (const auto& scene : OpenScenes())
        if (scene->_name == name) return scene.get();
    return nullptr;
}

// Without a choice, the scene opened first becomes the active one and stays so until SetActive or
// its closing changes that. Adding a nameless scene to an empty list makes sure that front() has
// something to return.
Scene& Scene::Active() {
    if (activeScene) return *activeScene;
    if (OpenScenes().empty()) Add("");
    activeScene = OpenScenes().front().get();
    return *activeScene;
}

void Scene::SetActive(Scene& scene) { activeScene = &scene; }

Scene& Scene::Surviving() {
    static auto& scene = *new Scene("Surviving");
    return scene;
}

std::shared_ptr<Scene> Scene::Add(std::string name) {
    OpenScenes().push_back(std::make_shared<Scene>(std::move(name)));
    return OpenScenes().back();
}

// The loop ends when the root list is empty, so it relies on DestroyNow taking the root it is
// given off that list.
void Scene::Close(Scene& scene) {
    // The oldest goes first. It stands last meanwhile, since leaving the front of a long list costs as much as the list is long.
    std::ranges::reverse(scene._roots);
    while (!scene._roots.empty()) Lifecycle::DestroyNow(*scene._roots.back());
    // Forgotten here, so that the next Active() chooses again from the scenes still open.
    if (activeScene == &scene) activeScene = nullptr;
    // Drops the list's share alone: whoever still holds a shared_ptr keeps the emptied Scene. The
    // surviving scene isn't in the list, so nothing matches and it can be filled again.
    std::erase_if(OpenScenes(), [&](const auto& open) { return open.get() == &scene; });
}

// The temporary shared_ptr keeps the scene alive until Close returns, since Close erases the
// list's own pointer to it. The front is asked for anew each round, so a scene opened by a
// callback meanwhile is closed, too.
void Scene::CloseAll(bool alsoSurviving) {
    while (!OpenScenes().empty()) Close(*std::shared_ptr<Scene>(OpenScenes().front()));
    if (alsoSurviving) Close(Surviving());
}

// The root becomes the last one of its new scene. Moved to the scene it is already in, it keeps
// its place.
void Scene::MoveObject(Object& root, Scene& scene) {
    if (root._parentPointer) throw ArgumentError("only a root can change its scene: " + root.Path());
    if (root._scene == &scene) return;
    root.LeaveSiblings();
    root._scene = &scene;
    scene._roots.push_back(&root);
}

std::vector<Ref<Object>> AllRoots() {
    std::vector<Ref<Object>> roots;
    for (const auto& scene : Scene::Open())
        for (const auto& root : scene->Roots()) roots.push_back(root);
    for (const auto& root : Scene::Surviving().Roots()) roots.push_back(root);
    return roots;
}

// Whatever hangs below a sleeping object sleeps, too.
template <class Matches>
static void AddActive(Object& object, const Matches& matches, bool onlyFirst, std::vector<Ref<Object>>& found) {
    if (!object.IsActiveInHierarchy()) return;
    if (matches(object)) found.emplace_back(&object);
    for (Object* child : object.ChildPointers()) {
        // Asked again before each child, so one match also ends the loops of the callers further
        // up.
        if (onlyFirst && !found.empty()) return;
        AddActive(*child, matches, onlyFirst, found);
    }
}

template <class Matches>
static std::vector<Ref<Object>> FindActive(const Matches& matches, bool onlyFirst) {
    std::vector<Ref<Object>> found;
    for (const auto& root : AllRoots()) {
        if (onlyFirst && !found.empty()) break;
        AddActive(*root, matches, onlyFirst, found);
    }
    return found;
}

std::vector<Ref<Object>> FindByTag(std::string_view tag) {
    return FindActive([tag](const Object& object) { return object.Tag() == tag; }, false);
}

Ref<Object> FindActiveByName(std::string_view name) {
    const auto found = FindActive([name](const Object& object) { return object.Name() == name; }, true);
    return found.empty() ? Ref<Object>() : found.front();
}

}

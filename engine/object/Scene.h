#pragma once
#include "engine/object/Object.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {

// An open scene: a name and its root objects. Loading is done by SceneLoader (engine/scene).
class Scene {
public:
    explicit Scene(std::string name) : _name(std::move(name)) {}
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    const std::string& Name() const { return _name; }
    std::vector<Ref<Object>> Roots() const;

    // The open scenes in the order of their loading. The one that holds what survives scene loads is not among them.
    static const std::vector<std::shared_ptr<Scene>>& Open();
    static Scene* Find(std::string_view name);
    static Scene& Active();  // where new root objects go; an empty one is made when there is none
    static void SetActive(Scene& scene);
    static Scene& Surviving();
    static std::shared_ptr<Scene> Add(std::string name);
    // Destroys its objects at once, callbacks included. Only between callbacks: the frame's top level, tests.
    static void Close(Scene& scene);
    static void CloseAll(bool alsoSurviving = false);

    static void MoveObject(Object& root, Scene& scene);

private:
    friend class Object;
    friend class Lifecycle;

    std::string _name;
    std::vector<Object*> _roots;
};

// Searches over all open scenes and the surviving objects, roots in order, depth first.
template <class T>
std::vector<Ref<T>> FindAll(bool includeInactive = false);
template <class T>
Ref<T> FindFirst(bool includeInactive = false);
std::vector<Ref<Object>> FindByTag(std::string_view tag);  // active ones
Ref<Object> FindActiveByName(std::string_view name);
std::vector<Ref<Object>> AllRoots();

template <class T>
std::vector<Ref<T>> FindAll(bool includeInactive) {
    std::vector<Ref<T>> all;
    for (const auto& root : AllRoots())
        for (auto& found : root->FindAllBelow<T>(includeInactive)) all.push_back(found);
    return all;
}

template <class T>
Ref<T> FindFirst(bool includeInactive) {
    for (const auto& root : AllRoots())
        if (auto found = root->FindBelow<T>(includeInactive)) return found;
    return {};
}

}

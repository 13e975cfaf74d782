#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Engine {

class Object;
class Referable;
class ValueType;
struct Field;

// All objects below some others by their names.
class ObjectIndex {
public:
    explicit ObjectIndex(std::span<Object* const> roots);
    const std::vector<Object*>& Find(const std::string& name) const;
    std::vector<std::string> Names() const;

private:
    std::unordered_map<std::string, std::vector<Object*>> _objects;
};

// A field that refers to a scene object by its path, and isn't set yet. A template keeps those that it can't set by itself: its copies
// find theirs in the scene around them.
struct OutsideReference {
    const ValueType* Type;
    void* Value;
    Object* From;
    std::string Path, File;
    int Line;
    // The field of a template's copy that holds it, however deep inside: reading this field anew overwrites the reference.
    const void* Owner = nullptr;
    const Engine::Field* Field = nullptr;
    // Shared by all copies: some scene was asked.
    std::shared_ptr<bool> WasSought = nullptr;

    // From the inside out: below the object, then below its parents, then among the roots. None when nothing is there.
    Referable* FindNearby(std::span<Object* const> roots) const;
    // These answer with the mistake, if there is one.
    std::string Set(Referable* target) const;
    std::string Resolve(const ObjectIndex& scene) const;  // by name alone, wherever it stands

private:
    std::string Mistake(std::string_view message) const;
};

}

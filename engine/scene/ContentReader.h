#pragma once
#include "engine/object/Ref.h"
#include "engine/scene/ContentNode.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Object;
class SharedObject;
class Type;
class ValueType;

// Turns content nodes into objects of reflected types. Mistakes are collected, each with its place, and what is wrong keeps its
// default: one bad line never costs a whole scene.
class ContentReader {
public:
    explicit ContentReader(std::string file) : _file(std::move(file)) {}

    // Named sets of fields that `like: name` puts into a record before its own fields.
    void SetFamilies(const ContentNode* families) { _families = families; }

    void ReadFields(const Type& type, void* object, const ContentNode& map);
    void ReadValue(const ValueType& type, void* value, const ContentNode& node);
    std::shared_ptr<SharedObject> ReadShared(const Type& expected, const ContentNode& node);

    // Objects with their components and children; dormant, see Lifecycle. `parent` may be none.
    Object* ReadObject(const std::string& name, const ContentNode& node, Object* parent);
    void ReadChildren(const ContentNode& node, Object* parent, std::vector<Object*>* roots);
    // References to objects are found when everything stands.
    void ResolveReferences(const std::vector<Object*>& roots);

    void Mistake(const ContentNode& at, std::string_view message);
    const std::vector<std::string>& Mistakes() const { return _mistakes; }
    // To the error report, one by one.
    void ReportMistakes() const;

    static const Type* FindType(std::string_view name, const Type* base);

private:
    struct Reference {
        const ValueType* Type;
        void* Value;
        Object* From;
        std::string Path;
        int Line;
    };
    void ReadEntries(const Type& type, void* object, const ContentNode& map, int depth);
    void ReadComponent(Object& object, const std::string& name, const ContentNode& node);
    void ReadProperty(Object& object, const std::string& name, const ContentNode& node);

    std::string _file;
    const ContentNode* _families = nullptr;
    std::vector<std::string> _mistakes;
    std::vector<Reference> _references;
    Object* _current = nullptr;
};

}

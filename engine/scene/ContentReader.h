#pragma once
#include "engine/object/Ref.h"
#include "engine/scene/ContentNode.h"
#include "engine/scene/OutsideReference.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

struct DesignerCall;
class Object;
class SharedObject;
class Type;
class ValueType;

// Turns content nodes into objects of reflected types. Mistakes are collected, each with its place, and what is wrong keeps its
// default: one bad line never costs a whole scene.
class ContentReader {
public:
    explicit ContentReader(std::string file) : _file(std::move(file)) {}

    // Named sets of fields that `like: name` puts into a record before its own fields; of `like: [one, another]` the later one wins.
    void SetFamilies(const ContentNode* families) { _families = families; }

    void ReadFields(const Type& type, void* object, const ContentNode& map);
    void ReadValue(const ValueType& type, void* value, const ContentNode& node);
    std::shared_ptr<SharedObject> ReadShared(const Type& expected, const ContentNode& node);

    // Scene objects are built one by one, each with its components before its children, so that a scene can grow over many
    // frames. They are dormant, see Lifecycle. The nodes must stay where they are until all are built.
    void AddScene(const ContentNode& file);
    void AddObject(const std::string& name, const ContentNode& node);
    bool BuildNext();
    // References to objects are found when everything stands.
    void ResolveReferences();
    // For a template: what it refers to and doesn't have itself is found in the scene that it is put into.
    std::vector<OutsideReference> ResolveOwnReferences();
    // The built objects without a parent; whoever takes them owns them.
    std::vector<Object*> TakeRoots() { return std::exchange(_roots, {}); }

    void Mistake(const ContentNode& at, std::string_view message);
    const std::vector<std::string>& Mistakes() const { return _mistakes; }
    // To the error report, one by one.
    void ReportMistakes() const;

private:
    // An object to build, or changes to one that a template's copy has already.
    struct Pending {
        std::string_view Name;
        const ContentNode* Node;
        Object* Parent;
        Object* Existing = nullptr;
    };
    void ReadEntries(const Type& type, void* object, const ContentNode& map, int depth);
    void Build(const Pending& pending);
    Object* NewObject(const Pending& pending);
    void AddChildren(const ContentNode& children, Object* parent, bool isCopy);
    void CheckNewGroup(const ContentNode& node, const std::string& name, const Object& parent);
    void ReadComponent(Object& object, std::string_view name, const ContentNode& node);
    void ReadProperty(Object& object, const std::string& name, const ContentNode& node);
    void Set(const OutsideReference& reference, Referable* target);

    std::string _file;
    const ContentNode* _families = nullptr;
    std::vector<std::string> _mistakes;
    std::vector<OutsideReference> _references;
    std::vector<std::pair<const DesignerCall*, int>> _calls;
    Object* _current = nullptr;
    const void* _record = nullptr;  // the innermost that is read
    std::vector<Pending> _pending;  // the last one is next
    std::vector<Object*> _roots;
};

}

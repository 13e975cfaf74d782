#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Object.h"
#include "engine/scene/ContentNode.h"
#include "engine/scene/OutsideReference.h"

#include <functional>

namespace Engine {

// A scene object with all below it, kept as a file and copied into scenes. `content/templates/Chest.yaml` has the key
// "templates/Chest". What it refers to and doesn't have itself is found in the scene that it is put into: the player, a neighbour.
class Template : public AssetObject {
public:
    Template() = default;
    Template(std::string file, ContentNode root, ContentNode families)
        : _file(std::move(file)), _root(std::move(root)), _families(std::move(families)) {}
    ~Template() override;

    // For the engine's builders: a copy that nobody sees yet. They add to their own list what it wants from the scene.
    Object* BuildDormant(Object* parent, std::vector<OutsideReference>& outside) const;
    // The object that copies are made from. It never runs; read it, don't change it.
    const Object& Prototype() const;
    // At the end of the engine: two templates that name each other would never go.
    void ReleasePrototype() const;
    const std::vector<OutsideReference>& Outside() const { return _outside; }

private:
    std::string _file;
    ContentNode _root, _families;
    mutable Object* _prototype = nullptr;
    mutable std::vector<OutsideReference> _outside;  // fields of the prototype that its copies set
    mutable bool _isReading = false;
};

// Copies have the template's own placement, below the parent or in the world. Their OnCreated and OnEnabled have run on return,
// OnStarted has not: set them up until then.
Ref<Object> Instantiate(const Asset<Template>& original, Ref<Object> parent = {}, bool keepsWorldPlacement = false);
Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, Ref<Object> parent = {});
Ref<Object> Instantiate(const Asset<Template>& original, Vector3 position, const Quaternion& rotation, Ref<Object> parent = {});
// A copy of a live object: its stored fields, plain records and lists copied, assets shared, references inside it turned to
// the copy.
Ref<Object> Instantiate(const Object& original, Ref<Object> parent = {});

// The same for one value.
std::shared_ptr<SharedObject> DeepCopy(const SharedObject& original);

// Visits every polymorphic record - conditions, actions - that hangs on the components below an object, or on a definition.
void VisitRecords(const Object& root, const std::function<void(const SharedObject& record)>& visit);
void VisitRecords(const SharedObject& root, const std::function<void(const SharedObject& record)>& visit);

}

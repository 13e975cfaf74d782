#pragma once
#include "engine/draw/CullingGroup.h"
#include "engine/object/Component.h"

#include <memory>
#include <vector>

namespace Util::Culling {

class CullingComponent;

// Knows what the player's camera sees, of everything in the scene that only matters while it is seen. One test for all: each is a
// sphere in one list without holes.
class CullingManager : public Engine::Component {
public:
    static Engine::Ref<CullingManager> Instance;

    // For CullingComponent. Adding gives the sphere's index; removing moves the last sphere into the gap.
    int AddCullingComponent(CullingComponent& component, Engine::Vector3 position, float radius);
    void RemoveCullingComponent(int index);
    void MoveIndex(int index, Engine::Vector3 position, float radius);
    bool IsVisible(int index) const { return _cullingGroup && _cullingGroup->IsVisible(index); }
    int Capacity() const { return static_cast<int>(_callbacks.size()); }

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void Grow();
    void OnStateChanged(Engine::CullingGroup::Change change);

    Engine::Ref<Engine::Camera> _camera;
    int _initialCapacity = 350;
    std::unique_ptr<Engine::CullingGroup> _cullingGroup;
    Engine::Shared<std::vector<Engine::BoundingSphere>> _boundingSpheres;
    std::vector<CullingComponent*> _callbacks;  // whose sphere it is
    int _count = 0, _resizeCount = 0;

    REFLECTED
};

}

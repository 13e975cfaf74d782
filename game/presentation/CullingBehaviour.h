#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

namespace Util::Culling {

class CullingComponent;

// How the object's scale applies to its sphere.
enum class ScalingType { None = 0, Global, Local };

// Something that only matters while the player can see it. Cull(true) when it comes into view, Cull(false) when it leaves.
class CullingBehaviour : public Engine::Component {
public:
    virtual void Cull(bool visible) = 0;
    Engine::Vector3 CullingPosition() const;
    float CullingRadius() const;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    bool enableCulling = true;
    bool isStatic = true;  // else the sphere follows the object
    float cullingRadius = 10;
    ScalingType scalingType = ScalingType::Global;
    Engine::Vector3 offset;

private:
    void SetupCulling();
    Engine::Routine MoveRoutine();

    Engine::Shared<CullingComponent> _cullingComponent;
    Engine::RoutineHandle moveRoutine;

    REFLECTED
};

// For designers.
class CullingEventBehaviour : public CullingBehaviour {
public:
    void Cull(bool visible) override { (visible ? _onVisible : _onNotVisible).Invoke(); }

private:
    Engine::DesignerEvent<> _onVisible, _onNotVisible;

    REFLECTED
};

}

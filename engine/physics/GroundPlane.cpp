/*
 * Keeps the list of enabled ground planes, in the order they were enabled, which
 * PhysicsQueries::FindGround goes through.
 */
#include "engine/physics/GroundPlane.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::GroundPlane, Engine::Component)
    FIELD(_size)
END

namespace Engine {

static std::vector<GroundPlane*> active;

const std::vector<GroundPlane*>& GroundPlane::Active() { return active; }
void GroundPlane::OnEnabled() { active.push_back(this); }
void GroundPlane::OnDisabled() { std::erase(active, this); }

}

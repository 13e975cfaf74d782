#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Vector.h"
#include "engine/scene/LayerMask.h"

#include <vector>

namespace Engine {

class Collider;
class Object;
enum class CapsuleDirection;

// Which colliders count.
struct ContactFilter {
    LayerMask Layers = LayerMask::Everything();
    bool WithTriggers = true;
};

struct CastHit {
    Ref<Engine::Collider> Collider;
    Vector2 Point;       // where it was touched
    Vector2 Normal;      // away from the collider
    float Distance = 0;  // how far the shape came
};

// What is where. Each call empties the caller's list and fills it: nearest first, else in the order of the colliders' making.
class PhysicsQueries {
public:
    static void AtPoint(Vector2 point, const ContactFilter& filter, std::vector<Ref<Collider>>& found);
    static void InCircle(Vector2 center, float radius, const ContactFilter& filter, std::vector<Ref<Collider>>& found);
    static void CastCircle(
        Vector2 origin, float radius, Vector2 direction, float distance, const ContactFilter& filter, std::vector<CastHit>& hits);
    // Upright or lying, not turned. What it touches already counts with distance 0, the caller's own collider too.
    static void CastCapsule(Vector2 origin, Vector2 size, CapsuleDirection shape, Vector2 direction, float distance,
        const ContactFilter& filter, std::vector<CastHit>& hits);

    struct GroundHit {
        Ref<Engine::Object> Object;
        Vector2 TextureCoordinate;
    };
    // The nearest GroundPlane behind a point, looking into the screen. None: an empty hit.
    static GroundHit FindGround(Vector3 from, float depth, LayerMask layers);
};

}

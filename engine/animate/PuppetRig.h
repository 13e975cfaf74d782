#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {

// The root of a figure made of pictures on pins: a tree of plain objects, its bones, that an animator beside it turns. It looks to
// one side, and mirrored to the other, with all that hangs on it: feet, weapons, bounds.
//
// A SortingGroup on it or above lets the whole figure stand before or behind others.
class PuppetRig : public Component {
public:
    bool Flip() const { return _flip; }  // as it was last asked for
    void SetFlip(bool flip);
    // What is seen: a change takes effect at once, but something else may have scaled the root since.
    bool InternalFlip() const;

    // All bones stand as the template has them, unmirrored.
    void ResetPose();
    // Around all pictures, switched on or off, in the world.
    Rect Bounds() const;

protected:
    void OnBuilt() override;

private:
    struct BonePose {
        Ref<Object> Bone;
        Vector3 Position;
        Quaternion Rotation;
        Vector3 Scale;
    };

    std::vector<BonePose> _templatePose;  // the root first
    bool _flip = false;

    REFLECTED
};

}

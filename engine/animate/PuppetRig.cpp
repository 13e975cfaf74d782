/*
 * Remembers how the bones stood when the figure was built, and mirrors it by the sign of the
 * root's X scale.
 */
#include "engine/animate/PuppetRig.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::PuppetRig, Engine::Component)
END

namespace Engine {

void PuppetRig::OnBuilt() {
    Component::OnBuilt();
    Owner().Visit([this](Object& bone) {
        _templatePose.push_back({&bone, bone.LocalPosition(), bone.LocalRotation(), bone.LocalScale()});
        return true;
    });
}

bool PuppetRig::InternalFlip() const { return Owner().LocalScale().X < 0; }

void PuppetRig::SetFlip(bool flip) {
    _flip = flip;
    // Turning the sign again when it is right already would undo the mirroring.
    if (InternalFlip() == flip) return;
    Vector3 scale = Owner().LocalScale();
    scale.X = -scale.X;
    Owner().SetLocalScale(scale);
}

void PuppetRig::ResetPose() {
    for (const BonePose& pose : _templatePose) {
        // A bone may be gone since the figure was built.
        if (!pose.Bone) continue;
        pose.Bone->SetLocalPosition(pose.Position);
        pose.Bone->SetLocalRotation(pose.Rotation);
        pose.Bone->SetLocalScale(pose.Scale);
    }
    // Last, since the loop writes the root's scale too; this also clears _flip.
    SetFlip(false);
}

Rect PuppetRig::Bounds() const {
    Rect bounds;
    for (const auto& picture : Owner().FindAllBelow<SpriteRenderer>(true)) bounds = bounds.Around(picture->Bounds());
    return bounds;
}

}

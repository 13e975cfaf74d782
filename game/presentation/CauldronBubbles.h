/*
 * Keeps the tuning and running state of a bubble effect that can have many bubbles rising at once,
 * with a routine to move a bubble.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Engine {
class RectTransform;
class Sprite;
}

// Bubbles that rise in the picture of a cauldron, grow and burst.
class CauldronBubbles : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Spawn();
    bool FindPlace(Engine::Vector2& place);
    // A bubble's own duration, speed and phase travel as arguments, since the fields are shared by
    // all bubbles.
    Engine::Routine Rise(Engine::Ref<Engine::RectTransform> bubble, float duration, float speed, float phase);

    std::vector<Engine::Asset<Engine::Sprite>> bubbleSprites;
    float spawnInterval = 0.2f, spawnVariance = 0.4f;
    int maxBubbles = 20;
    float minDistance = 55;
    // Read as centre and full size, the defaults span 0.15 to 0.85 across and 0.285 to 0.615 in
    // height.
    Engine::Vector2 areaCenter{0.5f, 0.45f}, areaSize{0.7f, 0.33f};  // shares of the picture
    float riseSpeed = 15;
    float lifetime = 1.8f, lifetimeVariance = 0.6f;
    float startScale = 0.3f, growScale = 2, popDuration = 0.15f;
    float wobbleAmount = 12, wobbleSpeed = 3;
    float bubbleOpacity = 0.75f;
    double nextSpawn = 0;
    std::vector<Engine::Ref<Engine::RectTransform>> activeBubbles;

    REFLECTED
};

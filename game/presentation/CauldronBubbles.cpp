/*
 * Lets bubbles appear at random places in a rectangle of the UI, rise with a wobble, and pop.
 * OnFrame watches the clock and the limit and calls Spawn, which asks FindPlace for a free spot,
 * builds the bubble and hands it to a Rise routine of its own. activeBubbles ties them together:
 * it serves the limit and the distance check, and Rise takes its bubble out at the end. OnDisabled
 * clears everything at once.
 */
#include "game/presentation/CauldronBubbles.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"

#include <numbers>

REFLECT(CauldronBubbles, Engine::Component)
    FIELD(bubbleSprites)
    FIELD(spawnInterval)
    FIELD(spawnVariance)
    FIELD(maxBubbles)
    FIELD(minDistance)
    FIELD(areaCenter)
    FIELD(areaSize)
    FIELD(riseSpeed)
    FIELD(lifetime)
    FIELD(lifetimeVariance)
    FIELD(startScale)
    FIELD(growScale)
    FIELD(popDuration)
    FIELD(wobbleAmount)
    FIELD(wobbleSpeed)
    FIELD(bubbleOpacity)
END

// For the eye alone: the game's own random numbers must not notice it.
static Engine::RandomGenerator generator(31);

void CauldronBubbles::OnEnabled() {
    Component::OnEnabled();
    // The first bubble waits a whole interval, without variance.
    nextSpawn = Engine::Time::Now() + static_cast<double>(spawnInterval);
}

void CauldronBubbles::OnDisabled() {
    // The stopped routines can no longer remove their bubbles, so the loop below does it. The list
    // is emptied as well, and the limit starts from zero when enabled again.
    StopAllRoutines();
    for (const auto& bubble : std::exchange(activeBubbles, {}))
        if (bubble) bubble->Owner().Destroy();
    Component::OnDisabled();
}

void CauldronBubbles::OnFrame() {
    // At the limit nextSpawn stays in the past, so a new bubble is tried as soon as one is gone.
    if (Engine::Time::Now() < nextSpawn || static_cast<int>(activeBubbles.size()) >= maxBubbles) return;
    Spawn();
    // Counted from now, even if Spawn found no place. An interval of 0.5 with a variance of 0.2
    // gives waits of 0.3 to 0.7 seconds.
    nextSpawn = Engine::Time::Now() + static_cast<double>(spawnInterval + generator.Range(-spawnVariance, spawnVariance));
}

// False where it is crowded.
bool CauldronBubbles::FindPlace(Engine::Vector2& place) {
    const Engine::Vector2 size = Get<Engine::RectTransform>()->Size();
    for (int attempt = 0; attempt < 10; ++attempt) {
        const float x = generator.Range(-areaSize.X, areaSize.X), y = generator.Range(-areaSize.Y, areaSize.Y);
        // The area is given in fractions of the rectangle; taking off 0.5 measures from its
        // middle. With a width of 200, a centre of 0.5 and an area of 0.6, x runs from -0.6 to 0.6
        // and the place from -60 to 60.
        place = size * Engine::Vector2{areaCenter.X + x * 0.5f - 0.5f, areaCenter.Y + y * 0.5f - 0.5f};
        // Measured to where the bubbles are now, not to where they began.
        const bool isFree = std::none_of(activeBubbles.begin(), activeBubbles.end(),
            [&](const auto& bubble) { return bubble && Engine::Vector2::Distance(bubble->AnchoredPosition(), place) < minDistance; });
        if (isFree) return true;
    }
    // After ten crowded tries Spawn goes without a bubble this time.
    return false;
}

void CauldronBubbles::Spawn() {
    Engine::Vector2 place;
    if (bubbleSprites.empty() || !FindPlace(place)) return;
    const auto bubble = Engine::Object::Create("Bubble", &Owner())->GetOrAdd<Engine::RectTransform>();
    const float size = generator.Range(20.0f, 50.0f);
    // Must precede Rise, which takes this position as its start.
    bubble->SetAnchoredPosition(place);
    bubble->SetSizeDelta({size, size});
    const auto image = bubble->Owner().Add<Engine::Image>();
    // Relies on the integer Range leaving out its upper end; the check for an empty list above
    // keeps that end over zero.
    image->SetPicture(bubbleSprites[static_cast<std::size_t>(generator.Range(0, static_cast<int>(bubbleSprites.size())))]);
    image->SetPreservesAspect(true);
    image->SetHitTarget(false);
    bubble->Owner().Add<Engine::CanvasGroup>()->SetAlpha(bubbleOpacity);
    activeBubbles.push_back(bubble);
    const float duration = lifetime + generator.Range(-lifetimeVariance, lifetimeVariance);
    // A random phase keeps the bubbles from swaying in step.
    const float phase = generator.Range(0.0f, 2 * std::numbers::pi_v<float>);
    const float speed = riseSpeed * generator.Range(0.7f, 1.3f);
    StartRoutine(Rise(bubble, duration, speed, phase));
}

// The parameters are taken by value, since the routine outlives the call in Spawn.
Engine::Routine CauldronBubbles::Rise(Engine::Ref<Engine::RectTransform> bubble, float duration, float speed, float phase) {
    constexpr float GrowingPart = 0.2f;
    const auto scale = [](Engine::RectTransform& scaled, float size) { scaled.Owner().SetLocalScale({size, size, size}); };
    const Engine::Vector2 start = bubble->AnchoredPosition();
    for (float elapsed = 0; elapsed < duration && bubble; elapsed += Engine::Time::Delta()) {
        // Full size is reached after the first fifth: with a duration of 2 seconds, halfway at 0.2
        // and done at 0.4.
        scale(*bubble, std::lerp(startScale, growScale, std::min(elapsed / duration / GrowingPart, 1.0f)));
        // Computed from the start each time, so the sway does not add up.
        bubble->SetAnchoredPosition(start + Engine::Vector2{wobbleAmount * std::sin(elapsed * wobbleSpeed + phase), elapsed * speed});
        co_await Engine::NextFrame();
    }
    // The pop swells and fades together: halfway the bubble has 1.2 times its grown size and half
    // its opacity. A duration of zero skips it, and the division with it.
    for (float elapsed = 0; elapsed < popDuration && bubble; elapsed += Engine::Time::Delta()) {
        const float t = elapsed / popDuration;
        scale(*bubble, growScale * (1 + 0.4f * t));
        bubble->Get<Engine::CanvasGroup>()->SetAlpha((1 - t) * bubbleOpacity);
        co_await Engine::NextFrame();
    }
    // Gives the place under the limit free before the object goes.
    std::erase(activeBubbles, bubble);
    if (bubble) bubble->Owner().Destroy();
}

/*
 * Marks or unmarks a choice by its frame and its scale, which is selectedScale or 1. Both ways of
 * showing switch the frame first, then kill the running tweens, so that an older one can't pull
 * the scale elsewhere. An empty choice is ignored.
 */
#include "game/ui/framework/Highlight.h"

#include "engine/object/Object.h"
#include "engine/routine/Tween.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"

namespace UI {

static constexpr float Duration = 0.15f;

void Highlight::Frame(const Engine::Ref<Engine::Object>& choice, bool isSelected) {
    auto frame = choice->ChildByName("PadFrame");
    // The frame is made on the first selection only and found by its name afterwards; a choice
    // never selected doesn't get one.
    if (!frame && isSelected) frame = Engine::Instantiate(Engine::LoadAsset<Engine::Template>("ui/PadFrame"), choice);
    if (frame) frame->SetActive(isSelected);
}

void Highlight::Show(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale) {
    if (!choice) return;
    Frame(choice, isSelected);
    Engine::Tween::KillAll(choice.Get());
    const float scale = isSelected ? selectedScale : 1;
    Engine::ScaleTo(*choice, {scale, scale, scale}, Duration).SetEase(Engine::Ease::OutQuad);
}

void Highlight::ShowAtOnce(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale) {
    if (!choice) return;
    Frame(choice, isSelected);
    Engine::Tween::KillAll(choice.Get());
    const float scale = isSelected ? selectedScale : 1;
    choice->SetLocalScale({scale, scale, scale});
}

}

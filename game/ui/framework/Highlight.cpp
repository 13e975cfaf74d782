#include "game/ui/framework/Highlight.h"

#include "engine/object/Object.h"
#include "engine/routine/Tween.h"

namespace UI {

static constexpr float Duration = 0.15f;

void Highlight::Show(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale) {
    if (!choice) return;
    Engine::Tween::KillAll(choice.Get());
    const float scale = isSelected ? selectedScale : 1;
    Engine::ScaleTo(*choice, {scale, scale, scale}, Duration).SetEase(Engine::Ease::OutQuad);
}

void Highlight::ShowAtOnce(Engine::Ref<Engine::Object> choice, bool isSelected, float selectedScale) {
    if (!choice) return;
    Engine::Tween::KillAll(choice.Get());
    const float scale = isSelected ? selectedScale : 1;
    choice->SetLocalScale({scale, scale, scale});
}

}

/*
 * Declares a row that can stand for two kinds of things. Each kind has its own Setup, its own
 * stored pointer and its own callback, and a tap is answered with the pair that was filled.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

namespace Battles::StatusEffects {
class StatusEffect;
}
namespace Engine {
class Image;
class RectTransform;
class UiText;
}
namespace Skills {
class Skill;
}

namespace UI {

// One thing that works on the player: an effect, or a skill that is always there. A tap explains it.
class CharacterStatsViewEffectEntry : public Engine::Component {
public:
    using StatusEffect = ::Battles::StatusEffects::StatusEffect;

    // Takes the effect and the callback by value, since the entry keeps both for a later tap.
    void Setup(Engine::Shared<StatusEffect> statusEffect, Engine::Callback<void(Engine::Shared<StatusEffect>)> onInspect);
    void Setup(Engine::Asset<::Skills::Skill> skill, Engine::Callback<void(Engine::Asset<::Skills::Skill>)> onInspect);
    void ShowInformationPopup();
    // With a gamepad.
    void SetSelected(bool isSelected);
    Engine::Ref<Engine::RectTransform> RectTransform() const;

private:
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::UiText> _label;
    Engine::Ref<Engine::Object> _positiveIcon, _negativeIcon;

    // Which pointer is set tells ShowInformationPopup what this row stands for; there is no
    // separate flag to keep in step.
    Engine::Shared<StatusEffect> _statusEffect;
    Engine::Callback<void(Engine::Shared<StatusEffect>)> _onInspectStatusEffectCallback;
    Engine::Asset<::Skills::Skill> _skill;
    Engine::Callback<void(Engine::Asset<::Skills::Skill>)> _onInspectSkillCallback;

    REFLECTED
};

}

/*
 * Fills one row of the effects list with the name and picture of a status effect or of a skill,
 * and hands that same thing back to the screen when the row is tapped. Setup has to come first,
 * for it stores both the thing and the callback that ShowInformationPopup calls.
 */
#include "game/ui/menus/CharacterStatsViewEffectEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/skills/Skill.h"
#include "game/ui/framework/Highlight.h"

REFLECT(UI::CharacterStatsViewEffectEntry, Engine::Component)
    FIELD(_icon)
    FIELD(_label)
    FIELD(_positiveIcon)
    FIELD(_negativeIcon)
    OPERATION(ShowInformationPopup)
END

namespace UI {

void CharacterStatsViewEffectEntry::Setup(
    Engine::Shared<StatusEffect> statusEffect, Engine::Callback<void(Engine::Shared<StatusEffect>)> onInspect) {
    using ::Battles::StatusEffects::StatusEffectType;
    const StatusEffectType type = statusEffect->StatusEffectType();
    _label->SetText(statusEffect->StatusEffectName());
    _icon->SetPicture(statusEffect->StatusEffectIcon());
    // Each mark is set for itself, so a type that is neither of the two leaves both off.
    _positiveIcon->SetActive(type == StatusEffectType::Positive);
    _negativeIcon->SetActive(type == StatusEffectType::Negative);
    // Moved only now, because the lines above still read through the pointer.
    _statusEffect = std::move(statusEffect);
    _onInspectStatusEffectCallback = std::move(onInspect);
}

void CharacterStatsViewEffectEntry::Setup(
    Engine::Asset<::Skills::Skill> skill, Engine::Callback<void(Engine::Asset<::Skills::Skill>)> onInspect) {
    _label->SetText(skill->GetName());
    _icon->SetPicture(skill->Icon());
    _skill = std::move(skill);
    _onInspectSkillCallback = std::move(onInspect);
}

void CharacterStatsViewEffectEntry::ShowInformationPopup() {
    // The effect is asked before the skill, and an entry that has neither does nothing.
    if (_statusEffect) _onInspectStatusEffectCallback(_statusEffect);
    else if (_skill) _onInspectSkillCallback(_skill);
}

void CharacterStatsViewEffectEntry::SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected); }

Engine::Ref<Engine::RectTransform> CharacterStatsViewEffectEntry::RectTransform() const { return Owner().Get<Engine::RectTransform>(); }

}

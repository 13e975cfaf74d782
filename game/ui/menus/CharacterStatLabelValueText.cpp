/*
 * Shows one stat of a character and keeps it current by listening for changes of that stat.
 * SetCharacter moves the listener from the old character to the new one and draws once by hand;
 * after that ShowValue runs at each change. ValueText decides how the number is written, and the
 * name is set again when the language changes.
 */
#include "game/ui/menus/CharacterStatLabelValueText.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Culture.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "game/character/Character.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"

REFLECT(UI::CharacterStatLabelValueText, UI::LabelValueText)
    FIELD(_characterStat)
    FIELD(_hideIfValueIsZero)
END

namespace UI {

using ::Character::CharacterStat;

// Fractions become percentages with one decimal: 0.125 of dodge reads 12.5%, while the same as a
// damage bonus carries a sign, +12.5%. BlockChanceModifier is a factor around 1, so 1.25 reads
// +25.0% and 0.75 reads -25.0%. What isn't listed is rounded to a whole number.
static std::string ValueText(const Engine::Ref<::Character::Character>& character, CharacterStat stat, float value) {
    using enum CharacterStat;
    const auto percent = [](float part, const char* pattern) { return Engine::FormatNumber(part * 100, pattern) + "%"; };
    switch (stat) {
        case None: return "";
        case CritChance:
        case SlashingResistance:
        case PiercingResistance:
        case BluntResistance:
        case ArcaneResistance:
        case DarkResistance:
        case HolyResistance:
        case DodgeChance:
        case CritDamage:
        case WeaponDamageModifier: return percent(value, "0.0");
        case SlashingDamage:
        case PiercingDamage:
        case BluntDamage:
        case ArcaneDamage:
        case DarkDamage:
        case HolyDamage:
        case ExperienceBonus:
        case GoldBonus:
        case HumanoidDamage:
        case SpectreDamage:
        case BeastDamage:
        case VampireDamage: return percent(value, "+0.0;-0.0");
        case BlockChanceModifier: return percent(value - 1, "+0.0;-0.0");
        // In a normal turn, and in one that continues a combo.
        case FocusRegen:
            return Engine::Format(
                "{0} / {1}", ::Util::Formulas::GetFocusRegen(character, false), ::Util::Formulas::GetFocusRegen(character, true));
        default: return std::to_string(::Util::ExtensionMethods::FloatExtensions::RoundToInt(value));
    }
}

void CharacterStatLabelValueText::OnStarted() {
    LabelValueText::OnStarted();
    ShowName();
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&CharacterStatLabelValueText::ShowName>(this));
}

void CharacterStatLabelValueText::OnDestroyed() {
    Unbind();
    LabelValueText::OnDestroyed();
}

void CharacterStatLabelValueText::ShowName() { Label()->SetText(::Character::CharacterStatExtensions::GetLocalizedName(_characterStat)); }

void CharacterStatLabelValueText::Unbind() {
    // Removal names the same stat and the same bound method as the registration, so _characterStat
    // mustn't change while a character is set.
    if (_character)
        _character->RemoveListenerOnCharacterStatChanged(_characterStat, Engine::Bind<&CharacterStatLabelValueText::ShowValue>(this));
    _character = nullptr;
}

void CharacterStatLabelValueText::SetCharacter(Engine::Ref<::Character::Character> character) {
    Unbind();
    _character = character;
    if (!_character) return;
    _character->AddListenerOnCharacterStatChanged(_characterStat, Engine::Bind<&CharacterStatLabelValueText::ShowValue>(this));
    // The listener only reports later changes, so the present value is drawn here.
    ShowValue(_characterStat);
}

void CharacterStatLabelValueText::ShowValue(CharacterStat) {
    const std::string shortHand = ::Character::CharacterStatExtensions::GetLocalizedShortHand(_characterStat);
    // None has no value to ask for; it counts as 0, and so hides the row if that is wanted.
    const float value = _characterStat == CharacterStat::None ? 0 : _character->GetCharacterStat(_characterStat);
    Value()->SetText(ValueText(_character, _characterStat, value) + (shortHand.empty() ? "" : " " + shortHand));
    // Hiding doesn't remove the listener, so the row comes back as soon as the value leaves 0.
    if (_hideIfValueIsZero) Owner().SetActive(!::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual(value, 0));
}

}

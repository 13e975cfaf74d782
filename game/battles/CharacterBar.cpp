/*
 * Ties one stat of a character to a slider, a label and, for focus, a second slider for the
 * reserved part. SetCharacter drops the old binding, adds listeners and goes through
 * UpdateMaxValue to UpdateValueInstant, so the first numbers stand at once. Later changes of the
 * stat arrive in UpdateValue, which lets a tween run _proxyValue to the new number through
 * SetProxyValue. _proxyValue is therefore what is seen, and it can lag behind what GetValue reads
 * from the character. Showing and hiding goes through SetVisible, which also lets the holder
 * around the bars decide anew.
 */
#include "game/battles/CharacterBar.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleView.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/character/Character.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterTables.h"
#include "game/character/DungeonPlayer.h"
#include "game/economy/LootBagPopup.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/TimedLabel.h"
#include "game/util/FloatExtensions.h"

// _character, the two tweens and _proxyValue are not listed here: they are state that SetCharacter
// and the counting fill while running.
REFLECT(Battles::UI::CharacterBar, Engine::Component)
    FIELD(_root)
    FIELD(_slider)
    FIELD(_reservedSlider)
    FIELD(_valueStat)
    FIELD(_label)
    FIELD(_appendShortHandToLabel)
    FIELD(_appendTextToLabel)
    FIELD(_textToAppend)
    FIELD(_prependShortHandToLabel)
    FIELD(_prependTextToLabel)
    FIELD(_textToPrepend)
    FIELD(_differenceLabel)
    FIELD(_characterBarHolder)
    FIELD(_hideIfEmpty)
    FIELD(_descriptionLabel)
    FIELD(_forceHide)
    OPERATION(ShowInformationPopup)
END
REFLECT(Battles::UI::CharacterBarHolder, Engine::Component)
END

namespace Battles::UI {

using ::Character::CharacterStat, ::Character::Experience;
using ::Character::CharacterStatExtensions::IsBuildup;
using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyEqual, ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan,
    ::Util::ExtensionMethods::FloatExtensions::RoundToInt;

// The long count is used for gold while the loot popup is open, the short one otherwise.
static constexpr float CountDuration = 0.5f, LootCountDuration = 3;

// Health and focus have their maximum as a stat of its own. None for the others makes Listen skip
// the second listener and lets GetMaxValue go on to its other cases.
static CharacterStat MaximumOf(CharacterStat stat) {
    return stat == CharacterStat::Health ? CharacterStat::MaxHealth
        : stat == CharacterStat::Focus   ? CharacterStat::MaxFocus
                                         : CharacterStat::None;
}
// Currencies have no upper end: GetMaxValue gives 0 for them, and WriteLabel leaves out the
// "/maximum" part.
static bool IsCurrency(CharacterStat stat) {
    using enum CharacterStat;
    return stat == PrimaryCurrency || stat == PremiumCurrency || stat == BloodStone || stat == Essence;
}

// --- whose ---

void CharacterBar::Listen(bool isOn) {
    // Reset comes here also when nothing is bound yet, so having no character is a normal case.
    if (!_character) return;
    // One lambda serves for adding and removing, so the two can't drift apart. This holds as long
    // as _character and _valueStat are the same at both calls.
    const auto listen = [&](CharacterStat stat, const Engine::Handler<CharacterStat>& handler) {
        if (stat == CharacterStat::None) return;
        if (isOn) _character->AddListenerOnCharacterStatChanged(stat, handler);
        else _character->RemoveListenerOnCharacterStatChanged(stat, handler);
    };
    listen(_valueStat, Engine::Bind<&CharacterBar::UpdateValue>(this));
    listen(MaximumOf(_valueStat), Engine::Bind<&CharacterBar::UpdateMaxValue>(this));
    // The slider shows focus less the reserved part, so a change of the reserve moves it even when
    // focus itself stays the same.
    if (IsFocusBar()) listen(CharacterStat::ReservedFocus, Engine::Bind<&CharacterBar::UpdateValue>(this));
}

void CharacterBar::SetCharacter(Engine::Ref<::Character::Character> character) {
    // Must come before _character is replaced, or the listeners would stay on the old character.
    Reset();
    _character = character;
    if (!_character) return;
    Listen(true);
    // Leads on to UpdateValueInstant, so a new character's numbers appear without counting up from
    // those of the previous one.
    UpdateMaxValue(_valueStat);
}

void CharacterBar::Reset() {
    // Needs _character still set, so it comes before the line that clears it.
    Listen(false);
    _character = nullptr;
    // A running count would otherwise go on writing to the sliders after the character is gone.
    _valueTween.Kill();
    _reservedTween.Kill();
    if (!_differenceLabel) return;
    Engine::Tween::KillAll(_differenceLabel.Get());
    // Killing the sequence also drops its last step, which would have hidden the label, so that is
    // done here by hand.
    _differenceLabel->Owner().SetActive(false);
}

void CharacterBar::OnStarted() {
    Component::OnStarted();
    // Of what WriteLabel puts together, the short hand is the part that comes from the
    // localization. Bars without it needn't be rewritten when the language changes.
    if (_appendShortHandToLabel || _prependShortHandToLabel)
        Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&CharacterBar::UpdateLabelInstant>(this));
}

void CharacterBar::OnDestroyed() {
    Reset();
    Component::OnDestroyed();
}

// --- the numbers ---

// Those of a dungeon's player have no end.
static bool CanGoPastMaxLevel(const Engine::Ref<::Character::Character>& character) {
    return static_cast<bool>(Engine::RefCast<::Character::DungeonPlayer>(character));
}

// Needs a bound character, as do the two getters below; the methods here that call them check for
// it first. Experience is stored as a total and turned into the part gained within the present
// level, to fit the maximum of GetMaxValue.
float CharacterBar::GetValue() const {
    const float value = _character->GetCharacterStat(_valueStat);
    return _valueStat == CharacterStat::Experience
        ? static_cast<float>(Experience::TranslateTotalExperienceToLevelExperience(RoundToInt(value), CanGoPastMaxLevel(_character)))
        : value;
}
// Zero for other stats, so callers can subtract it without asking what the bar shows.
float CharacterBar::GetReservedValue() const { return IsFocusBar() ? _character->GetCharacterStat(CharacterStat::ReservedFocus) : 0; }

// The cases are tried in order: a maximum that is a stat, the threshold of a buildup, none for
// currencies, the size of the present level for experience. A stat that fits none of them ends in
// an exception, so _valueStat has to be set to one of these.
float CharacterBar::GetMaxValue() const {
    if (const CharacterStat maximum = MaximumOf(_valueStat); maximum != CharacterStat::None) return _character->GetCharacterStat(maximum);
    if (IsBuildup(_valueStat))
        return HandHeldMechanicTypeExtensions::GetThreshold(::Character::CharacterStatExtensions::GetHandHeldMechanicType(_valueStat));
    if (IsCurrency(_valueStat)) return 0;
    if (_valueStat == CharacterStat::Experience) {
        // Rounded the same way as in GetValue and with the same rule about the last level, so that
        // value and maximum speak of the same level.
        const int total = RoundToInt(_character->GetCharacterStat(CharacterStat::Experience));
        return static_cast<float>(
            Experience::GetLevelMaxExperience(Experience::GetLevelFromTotalExperience(total, CanGoPastMaxLevel(_character))));
    }
    throw Engine::InvalidOperationError("a bar can't show " + Engine::EnumName(_valueStat));
}

// --- what is seen ---

void CharacterBar::SetProxyValue(float value) {
    // Kept apart from the slider because the next count starts from it and ShowDifference's number
    // is measured against it. It doesn't stop a running count, which would overwrite a value set
    // from outside at its next step.
    _proxyValue = value;
    if (_slider) _slider->SetValueWithoutEvent(value);
    WriteLabel(value);
}

void CharacterBar::WriteLabel(float value) {
    if (!_label || !_character) return;
    std::string text;
    if (IsBuildup(_valueStat)) {
        // The first drop is seen.
        const float percent = value / GetMaxValue() * 100;
        text = std::to_string(static_cast<int>(percent > 0.5f ? std::floor(percent) : std::ceil(percent))) + "%";
    } else if (IsCurrency(_valueStat)) text = std::to_string(RoundToInt(value));
    else text = Engine::Format("{0}/{1}", RoundToInt(value), RoundToInt(GetMaxValue()));
    const auto shortHand = [this] { return ::Character::CharacterStatExtensions::GetLocalizedShortHand(_valueStat); };
    // The short hand stays next to the number and the free texts go outside. With the four flags
    // on, texts A and B and a short hand S, 30 of 50 reads "A S 30/50 S B".
    if (_prependShortHandToLabel) text = shortHand() + " " + text;
    if (_prependTextToLabel) text = _textToPrepend + " " + text;
    if (_appendShortHandToLabel) text += " " + shortHand();
    if (_appendTextToLabel) text += " " + _textToAppend;
    _label->SetText(text);
}

void CharacterBar::UpdateLabelInstant() {
    if (_character) WriteLabel(GetValue());
}

// The stat that is passed in isn't looked at. The maxima are set first, so the values that follow
// are placed on the new scale. A change of the maximum also ends a running count, since
// UpdateValueInstant kills the tweens.
void CharacterBar::UpdateMaxValue(CharacterStat) {
    if (!_character) return;
    const float maximum = GetMaxValue();
    if (_slider) _slider->SetMaximum(maximum);
    if (_reservedSlider) _reservedSlider->SetMaximum(maximum);
    UpdateValueInstant();
}

void CharacterBar::UpdateValueInstant() {
    if (!_character) return;
    _valueTween.Kill();
    _reservedTween.Kill();
    const float value = GetValue();
    // The slider gets the free part and the reserved slider the whole, so what sticks out between
    // them is the reserve: 80 focus with 30 reserved puts them at 50 and 80.
    SetProxyValue(value - GetReservedValue());
    if (_reservedSlider) _reservedSlider->SetValueWithoutEvent(value);
    UpdateVisibility();
    // SetProxyValue has just written the label without the reserve; this writes it again with the
    // whole value, 80 in the example above.
    WriteLabel(value);
}

void CharacterBar::UpdateValue(CharacterStat) {
    if (!_character) return;
    const float value = GetValue(), shown = value - GetReservedValue();
    // Shown before the count starts, so a bar that was hidden as empty can be seen filling. Hiding
    // waits until the count is done, in OnComplete.
    if (ApproximatelyGreaterThan(value + GetReservedValue(), 0)) SetVisible(true);
    // Measured against what is seen now, not against the last value. If a count from 100 to 80
    // stands at 90 when the value falls to 70, the label says -20. Changes that round to 0 show no
    // label.
    if (const int difference = RoundToInt(shown - _proxyValue); difference != 0) ShowDifference(difference);
    // The player watches his gold grow.
    const auto interface = ::UIManager::Current();
    const bool isLooting = _valueStat == CharacterStat::PrimaryCurrency && interface && interface->LootBagPopup &&
        interface->LootBagPopup->Owner().IsActiveInHierarchy();
    const float duration = isLooting ? LootCountDuration : CountDuration;
    // A tween that is still there gets a new end. A second one beside it would write _proxyValue
    // at the same time. The getter reads _proxyValue, so a new count starts from what is seen.
    if (_valueTween.Exists()) _valueTween.ChangeEnd(shown, duration);
    else
        _valueTween = Engine::Tween::To(
            this, [this] { return _proxyValue; }, [this](float now) { SetProxyValue(now); }, shown, duration)
                          .OnComplete({this, [this] { UpdateVisibility(); }})
                          .SetLink(&Owner())
                          .KeepWhenComplete();
    if (!_reservedSlider) return;
    // The reserved slider runs to the whole value, while the main one runs to the value less the
    // reserve.
    if (_reservedTween.Exists()) _reservedTween.ChangeEnd(value, duration);
    else
        _reservedTween = Engine::Tween::To(
            this, [this] { return _reservedSlider->Value(); }, [this](float now) { _reservedSlider->SetValueWithoutEvent(now); }, value,
            CountDuration)
                             .SetLink(&Owner())
                             .KeepWhenComplete();
}

void CharacterBar::ShowDifference(int difference) {
    if (!_differenceLabel) return;
    Engine::Object& label = _differenceLabel->Owner();
    // Ends the previous showing, found by the identity given at the end of this method. Its last
    // step would otherwise hide the label in the middle of the new one.
    Engine::Tween::KillAll(_differenceLabel.Get());
    // Negative numbers bring their own minus, so just the plus has to be added.
    _differenceLabel->SetText((difference > 0 ? "+" : "") + std::to_string(difference));
    // Made transparent before it is switched on, so the text doesn't flash up before the fade.
    _differenceLabel->SetAlpha(0);
    label.SetActive(true);
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*_differenceLabel, 1, 0.5f));
    sequence.AppendInterval(2);
    sequence.Append(Engine::FadeTo(*_differenceLabel, 0, 0.5f));
    sequence.AppendCallback({_differenceLabel, [label = _differenceLabel] { label->Owner().SetActive(false); }});
    sequence.SetLink(&label).SetIdentity(_differenceLabel.Get());
}

// --- whether it is there ---

void CharacterBar::SetVisible(bool isVisible) {
    // _forceHide wins over whatever the caller asks for.
    Owner().SetActive(isVisible && !_forceHide);
    // Comes after SetActive, because the holder reads the active state of its children.
    if (_characterBarHolder) _characterBarHolder->UpdateState();
}

void CharacterBar::UpdateVisibility() {
    if (!_slider) return;
    // A focus bar whose free part is used up isn't empty while something is reserved: the first
    // slider is at 0, the second still at the reserved amount.
    const bool isEmpty = ApproximatelyEqual(_slider->Value(), 0) && (!_reservedSlider || ApproximatelyEqual(_reservedSlider->Value(), 0));
    SetVisible(!(isEmpty && _hideIfEmpty));
}

void CharacterBar::SetForceHide(bool isHidden) {
    _forceHide = isHidden;
    // Judged anew instead of simply switched on, so lifting the force doesn't bring back an empty
    // bar that _hideIfEmpty keeps away.
    UpdateVisibility();
}

void CharacterBarHolder::UpdateState() {
    const auto children = Owner().Children();
    // Asks for the child's own switch, not IsActiveInHierarchy, so a hidden holder can come back
    // once a child is switched on. Any child counts, not just bars, and a holder without children
    // hides.
    Owner().SetActive(std::any_of(children.begin(), children.end(), [](const auto& child) { return child->IsActive(); }));
}

// --- attention ---

void CharacterBar::PulseScale(float scale, float in, float stay, float out) {
    if (!_root) return;
    // A pulse that is cut short does no lasting harm to the size: the new one ends at a scale of
    // exactly 1, not at the scale it started from.
    Engine::Tween::KillAll(_root.Get());
    Engine::Sequence sequence;
    sequence.Append(Engine::ScaleTo(*_root, Engine::Vector3{1, 1, 1} * scale, in).SetEase(Engine::Ease::OutQuad));
    if (stay > 0) sequence.AppendInterval(stay);
    sequence.Append(Engine::ScaleTo(*_root, {1, 1, 1}, out).SetEase(Engine::Ease::InQuad));
    sequence.SetLink(_root).SetIdentity(_root.Get());
}

void CharacterBar::ShowInformationPopup() {
    if (!_character) return;
    namespace Names = ::Character::CharacterStatExtensions;
    // A buildup that is at work on the character describes itself; without one the general
    // description of the stat is used.
    const auto buildup = IsBuildup(_valueStat) ? _character->GetBuildupStatusEffect(Names::GetHandHeldMechanicType(_valueStat)) : nullptr;
    const std::string text = buildup ? buildup->StatusEffectDescription() : Names::GetLocalizedDescription(_valueStat).value_or("");
    // A stat without a description opens nothing, not even its name.
    if (text.empty()) return;
    const std::string explanation = Names::GetLocalizedName(_valueStat) + "<size=85%>\n" + text + "</size>";
    // The bar's own label comes first, then the battle view above it. With neither of them nothing
    // is shown.
    if (_descriptionLabel) _descriptionLabel->ShowLabel(explanation);
    else if (const auto view = Owner().FindAbove<BattleView>()) view->Explain(explanation);
}

}

/*
 * Shows a character's total experience as progress within his level and counts up to new totals.
 * SetCharacter subscribes to the experience and shows it at once; later changes reach UpdateValue,
 * which shows them directly during startup, puts them off while a dialogue runs, or hands them to
 * a tween. All these ways end in SetProxyValue, which derives slider, labels and level sound from
 * one total, so the shown value may lag behind the character's.
 */
#include "game/ui/menus/XpBar.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/Slider.h"
#include "engine/ui/UiText.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterTables.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/dialogue/GameDialogueRunner.h"

REFLECT(UI::XpBar, Engine::Component)
    FIELD(_slider)
    FIELD(_label)
    FIELD(_levelLabel)
    FIELD(_appendShortHandToLabel)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Experience;
using ::Util::CoroutineManager::CoroutineManager;

static bool IsDialogueRunning() { return GameDialogueRunner::IsAnyDialogueRunning(); }

// Reset has to come first, while the old character is still known, or his listener would stay.
// With null the bar keeps its last picture and follows nobody.
void XpBar::SetCharacter(Engine::Ref<::Character::Character> character) {
    Reset();
    _character = character;
    if (!_character) return;
    _character->AddListenerOnCharacterStatChanged(CharacterStat::Experience, Engine::Bind<&XpBar::UpdateValue>(this));
    Engine::Localization::SelectedLocaleChanged.AddOnce(Engine::Bind<&XpBar::OnLocaleChanged>(this));
    UpdateMaxValue();
}

// Sets the shown total again, not the character's, so a running count isn't cut short. The level
// stays the same, so no sound is played.
void XpBar::OnLocaleChanged() {
    if (_character) SetProxyValue(_proxyValue);
}

void XpBar::Reset() {
    if (_character) _character->RemoveListenerOnCharacterStatChanged(CharacterStat::Experience, Engine::Bind<&XpBar::UpdateValue>(this));
    _character = nullptr;
    _previousLevel = -1;
    _valueTween.Pause();
    _waitForDialogueToEndRoutine.Stop();
}

void XpBar::OnDestroyed() {
    Reset();
    _valueTween.Kill();
    Component::OnDestroyed();
}

int XpBar::CurrentExperience() const { return _character->CharacterStats().GetWholeValue(CharacterStat::Experience); }

bool XpBar::CanGoPastMaxLevel() const { return static_cast<bool>(Engine::RefCast<::Character::DungeonPlayer>(_character)); }

// At once and in silence.
void XpBar::UpdateMaxValue() {
    // A count still under way would overwrite the value set here.
    _valueTween.Pause();
    _previousLevel = -1;
    SetProxyValue(CurrentExperience());
}

// Runs for each step of a count, so the level can rise on the way. With 30 gained of 200 the
// slider stands at 30 of 200 and the label says "30/200"; at the highest level the slider is full
// and a word replaces the numbers.
void XpBar::SetProxyValue(int total) {
    _proxyValue = total;
    const bool canGoPast = CanGoPastMaxLevel();
    const int level = Experience::GetLevelFromTotalExperience(total, canGoPast);
    const bool isAtMaximum = !canGoPast && level >= Experience::GetMaxLevel();
    const int span = Experience::GetLevelMaxExperience(level),
              gained = Experience::TranslateTotalExperienceToLevelExperience(total, canGoPast);

    // Going from level 3 to 4 is heard; a first value, after -1, and a fall are not.
    if (_previousLevel != -1 && _previousLevel < level && !::Services::IsStarting) ::Audio::SoundEventReferences::PlaySound("LevelUp");
    _previousLevel = level;

    _slider->SetMaximum(static_cast<float>(span));
    _slider->SetValue(static_cast<float>(isAtMaximum ? span : gained));
    if (_label) {
        std::string text =
            isAtMaximum ? ::Localization::LocalizationHelper::GetLocalizedString("XpBar/Max") : Engine::Format("{0}/{1}", gained, span);
        if (!isAtMaximum && _appendShortHandToLabel)
            text += " " + ::Character::CharacterStatExtensions::GetLocalizedShortHand(CharacterStat::Experience);
        _label->SetText(text);
    }
    if (_levelLabel) _levelLabel->SetText(std::to_string(level));
}

void XpBar::UpdateValue(CharacterStat stat) {
    if (::Services::IsStarting && _character) return UpdateMaxValue();  // he learned it before the game was closed
    if (IsDialogueRunning()) {
        // Each change during a talk replaces the waiting routine, so that one count follows, up to
        // the total of that moment.
        _waitForDialogueToEndRoutine.Stop();
        _waitForDialogueToEndRoutine = CoroutineManager::StartRoutine(WaitForDialogueToEnd());
        return;
    }
    if (stat != CharacterStat::Experience || !_character) return;
    // Further gains move the end of the existing tween, so two counts never compete for the bar.
    if (_valueTween.Exists()) {
        _valueTween.ChangeEnd(CurrentExperience(), CountDuration);
        return;
    }
    _valueTween = Engine::Tween::To(
        this, [this] { return ProxyValue(); },
        [this](int total) {
            if (_character) SetProxyValue(total);
        },
        CurrentExperience(), CountDuration);
    // Without this the finished tween would be gone, and the next gain couldn't reuse it.
    _valueTween.KeepWhenComplete();
}

Engine::Routine XpBar::WaitForDialogueToEnd() {
    co_await Engine::Until([] { return !IsDialogueRunning(); });
    co_await Engine::Seconds(PauseAfterDialogue);
    UpdateValue(CharacterStat::Experience);
}

}

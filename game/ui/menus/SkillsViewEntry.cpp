/*
 * Shows one skill in the tree: its level once it is unlocked, a lock with the missing levels
 * before that, and pictures greyed to match. The skill is looked up by its id in OnCreated, and
 * OnStarted fills the entry and joins the signals. From then on a new level, a reset, another
 * player or becoming a vampire leads to the Update methods, which ask the player and the skill
 * anew instead of keeping a copy. InspectSkill passes the entry to the SkillsView above it.
 */
#include "game/ui/menus/SkillsViewEntry.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/menus/SkillsView.h"

#include <algorithm>

REFLECT(UI::SkillsViewEntry, Engine::Component)
    FIELD(_skillID)
    FIELD(_levelRoot)
    FIELD(_glow)
    FIELD(_waits)
    FIELD(_levelText)
    FIELD(_lockText)
    FIELD(_icon)
    FIELD(_grayscaleEffect)
    FIELD(_secondIcon)
    FIELD(_secondGrayscaleEffect)
    OPERATION(InspectSkill)
END

namespace UI {

using ::Core::Signals::Signals;
using ::Character::Player;

static constexpr Engine::Color LockedIconColor{0.5f, 0.5f, 0.5f, 1}, LearnedColor{1, 0, 0, 1};
static constexpr const char* LockSign = "<sprite=\"Lock\" index=0>";

void SkillsViewEntry::OnCreated() {
    Component::OnCreated();
    if (const auto skills = ::Skills::SkillRepository::GetInstance()) _skill = skills->GetSkill(_skillID);
}

void SkillsViewEntry::OnStarted() {
    Component::OnStarted();
    // A place without a skill stays locked and joins no signal, so the handlers can use _skill
    // without testing it.
    if (!_skill) {
        _levelRoot->SetActive(false);
        _lockText->SetText(LockSign + ::Localization::LocalizationHelper::GetLocalizedString("Skills/Locked"));
        return ShowPictures(false);
    }
    // A picture that is already set goes before the skill's own.
    if (!_icon->Picture()) _icon->SetPicture(_skill->Icon());
    Refresh();
    // Also while the page is hidden.
    Signals::Get<::Core::Signals::OnPlayerSkillsReset>().AddListener(Engine::Bind<&SkillsViewEntry::Refresh>(this));
    Signals::Get<::Core::Signals::OnCurrentPlayerChanged>().AddListener(Engine::Bind<&SkillsViewEntry::Refresh>(this));
    Signals::Get<::Core::Signals::OnPlayerSkillLevelChanged>().AddListener(Engine::Bind<&SkillsViewEntry::OnSkillLevelChanged>(this));
    if (_skill->LockedUntilVampire())
        Signals::Get<::Core::Signals::OnPlayerBecomeVampire>().AddListener(Engine::Bind<&SkillsViewEntry::UpdateLock>(this));
}

// Without a skill the cast yields null, so a free place is no ability.
bool SkillsViewEntry::IsAbility() const { return dynamic_cast<const ::Skills::Abilities::Ability*>(_skill.Get()) != nullptr; }
bool SkillsViewEntry::IsLearned() const { return Player::Current() && Player::Current()->GetSkillLevel(_skillID, true, false) > 0; }
// A pad may ask before the tree has been seen for the first time.
Engine::Asset<Engine::Sprite> SkillsViewEntry::Sprite() const { return _icon->Picture() || !_skill ? _icon->Picture() : _skill->Icon(); }

void SkillsViewEntry::InspectSkill() {
    if (!_skill) return;
    if (const auto view = Owner().FindAbove<SkillsView>()) view->Inspect(this);
}

void SkillsViewEntry::SetSelected(bool isSelected) {
    if (isSelected) Highlight::Show(&Owner(), true, 1.1f);
    else Highlight::ShowAtOnce(&Owner(), false);
}

void SkillsViewEntry::OnSkillLevelChanged(::Skills::SkillID skill) {
    // If A locks B, a new level of A rewrites the number on A's entry and the lock on B's. Entries
    // that have nothing to do with A stay as they are.
    if (skill == _skillID) UpdateLevelText();
    if (std::ranges::find(_skill->LockingSkills(), skill) != _skill->LockingSkills().end()) UpdateLock();
}

void SkillsViewEntry::Refresh() {
    // Without a player the entry keeps its looks until a signal such as OnCurrentPlayerChanged
    // calls again.
    if (!Player::Current()) return;
    UpdateLevelText();
    UpdateLock();
}

void SkillsViewEntry::UpdateLevelText() {
    const int level = Player::Current()->GetSkillLevel(_skillID, true, false);
    _levelText->SetText(Engine::Format("{0}/{1}", level, _skill->MaxLevel()));
    _levelText->SetColor(level > 0 ? LearnedColor : Engine::Color::White);
    if (_glow) _glow->SetActive(level > 0);
    // Reaching the last level has to turn the sign off, so it is checked here as well as in
    // UpdateLock.
    ShowWhetherItWaits();
}

// Among many that are locked one sees at once what could be learned now.
void SkillsViewEntry::ShowWhetherItWaits() {
    const int level = Player::Current()->GetSkillLevel(_skillID, true, false);
    // With the conditions met, 0/3 and 2/3 show the sign and 3/3 doesn't. Whether the player has
    // points to spend isn't looked at here.
    if (_waits) _waits->SetActive(_skill->AreUnlockConditionsMet() && level < _skill->MaxLevel());
}

void SkillsViewEntry::UpdateLock() {
    const bool isUnlocked = _skill->AreUnlockConditionsMet();
    const int levelsLeft = _skill->GetLockingLevelsLeft();
    // Without a number he waits for something else than levels.
    _lockText->SetText(LockSign + (levelsLeft > 0 ? std::to_string(levelsLeft) : ""));
    // Level and lock exclude each other: exactly one of them is switched on.
    _levelRoot->SetActive(isUnlocked);
    _lockText->Owner().SetActive(!isUnlocked);
    ShowPictures(isUnlocked);
    ShowWhetherItWaits();
}

void SkillsViewEntry::ShowPictures(bool isUnlocked) {
    for (const auto& icon : {_icon, _secondIcon})
        if (icon) icon->SetColor(isUnlocked ? Engine::Color::White : LockedIconColor);
    for (const auto& effect : {_grayscaleEffect, _secondGrayscaleEffect})
        if (effect) effect->SetEnabled(!isUnlocked);
}

}

/*
 * Shows one skill of the tree and buys or gives back its levels through the current player.
 * InspectSkill remembers the entry, fills in texts, icons and arrows, and then fades the panel in;
 * Refresh runs the same path again for the remembered entry after a purchase, a refund or a change
 * of language. While enabled, the panel also hears of level changes from elsewhere, which update
 * just the arrows and the grayness of the icon. A double press goes through Unlock, which works
 * its way down the locking skills and buys them first.
 */
#include "game/ui/menus/SkillsViewInspector.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/presentation/UIManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/SkillsViewEntry.h"

#include <algorithm>
#include <utility>

REFLECT(UI::SkillsViewInspector, Engine::Component)
    FIELD(_openAndCloseDuration)
    FIELD(_canvasGroup)
    FIELD(_nameText)
    FIELD(_descriptionText)
    FIELD(_unlockHint)
    FIELD(_activeIcon)
    FIELD(_passiveIcon)
    FIELD(_activeGrayscaleEffect)
    FIELD(_passiveGrayscaleEffect)
    FIELD(_levelUpArrow)
    FIELD(_levelDownArrow)
    FIELD(_currentDescription)
    FIELD(_currentAndNextDescription)
    FIELD(_haveNotLearnedAboutDescription)
    FIELD(_refundWarning)
    FIELD(_refundDungeonWarning)
    FIELD(_refundPoints)
    OPERATION(Close)
    OPERATION(LevelUpSkill)
    OPERATION(LevelDownSkill)
    OPERATION(LevelUpSkillsLockingThisSkill)
END

namespace UI {

using ::Character::Player;
using ::Core::Signals::OnPlayerSkillLevelChanged;
using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Skills::SkillRepository;

// The limits, descriptions and refund checks here all count through this one call, so that they
// agree on what a level is.
static int BoughtLevel(SkillID skill) { return Player::Current()->GetSkillLevel(skill, true, false); }
static bool IsForOtherKind(const ::Skills::Skill& skill) {
    return skill.LockedUntilVampire() && Player::Current()->CharacterArchetype() != ::Character::CharacterArchetype::Vampire;
}

// Null without an entry. Describe and WouldLockOthers use the result unchecked, so their callers
// have to check it first.
const ::Skills::Skill* SkillsViewInspector::Skill() const { return _skillsViewEntry ? _skillsViewEntry->Skill().Get() : nullptr; }

// --- what it tells ---

void SkillsViewInspector::InspectSkill(Engine::Ref<SkillsViewEntry> entry) {
    // Must be worked out before Open changes the state. The same entry counts as another one if
    // the panel was closed or closing; a Refresh of the open panel doesn't, so the button's wait
    // isn't started again after each purchase.
    const bool isAnother = std::exchange(_skillsViewEntry, entry) != entry || !IsOpen();
    const ::Skills::Skill* skill = Skill();
    if (!skill) return;
    // Upright it comes up below the finger, and down there no point is ever given back.
    const bool isForGood = ::World::Dungeons::DungeonManager::IsInDungeon();
    if (isAnother) _levelUpArrow->Get<Engine::Button>()->AwaitReader(isForGood ? Engine::Button::ReadingTime : 0);
    _nameText->SetText(skill->GetName());
    _descriptionText->SetText(Describe());
    _unlockHint->SetEnabled(!IsForOtherKind(*skill));
    const bool isAbility = entry->IsAbility();
    (isAbility ? _activeIcon : _passiveIcon)->SetPicture(entry->Sprite());
    _activeIcon->Owner().SetActive(isAbility);
    _passiveIcon->Owner().SetActive(!isAbility);
    UpdateLevelUpArrow();
    UpdateIconGrayscale();
    Open();
}

// With a maximum of 3, level 0 shows the text of level 1, level 2 shows those of 2 and 3, and
// level 3 only its own. Asking for the next level at the maximum would go past the last one.
// Abilities get their focus cost added below.
std::string SkillsViewInspector::Describe() const {
    const ::Skills::Skill& skill = *Skill();
    if (IsForOtherKind(skill)) return _haveNotLearnedAboutDescription.Get();
    const auto player = Player::Current();
    const int level = BoughtLevel(skill.SkillID());
    const auto at = [&](int which) { return skill.GetDescription(player, which); };
    std::string text = level == 0   ? at(1)
        : level >= skill.MaxLevel() ? _currentDescription.Get(at(level))
                                    : _currentAndNextDescription.Get(at(level), at(level + 1));
    if (const auto* ability = dynamic_cast<const ::Skills::Abilities::Ability*>(&skill))
        text += "\n\n" + std::to_string(ability->GetFocusCost(player)) + "<sprite=\"FP\" index=0>";
    return text;
}

// InspectSkill ends in Open, so this would bring a closed panel up again. GiveLevelBack checks
// IsOpen first for that reason.
void SkillsViewInspector::Refresh() {
    if (_skillsViewEntry) InspectSkill(_skillsViewEntry);
}

void SkillsViewInspector::UpdateLevelUpArrow() {
    _levelUpArrow->SetActive(CanLevelUp());
    _levelDownArrow->SetActive(CanLevelDown());
}

// Only the effect of the icon in use is set, as the other icon is hidden. Gray means that the
// unlock conditions aren't met; a lack of points doesn't count.
void SkillsViewInspector::UpdateIconGrayscale() {
    if (!Skill()) return;
    (_skillsViewEntry->IsAbility() ? _activeGrayscaleEffect : _passiveGrayscaleEffect)->SetEnabled(!Skill()->AreUnlockConditionsMet());
}

// --- how it comes and goes ---

void SkillsViewInspector::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<OnPlayerSkillLevelChanged>().AddListener(Engine::Bind<&SkillsViewInspector::OnSkillLevelChanged>(this));
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&SkillsViewInspector::Refresh>(this));
}

void SkillsViewInspector::OnDisabled() {
    Signals::Get<OnPlayerSkillLevelChanged>().RemoveListener(Engine::Bind<&SkillsViewInspector::OnSkillLevelChanged>(this));
    Engine::Localization::SelectedLocaleChanged.Remove(Engine::Bind<&SkillsViewInspector::Refresh>(this));
    Component::OnDisabled();
}

// A fade that is still closing has to be stopped, or it would end in CloseImmediate and hide the
// panel again. The duration shrinks with what is left to do: from alpha 0.4, at 0.5 seconds for
// the whole way, it takes 0.3. On an open panel nothing is left to fade.
void SkillsViewInspector::Open() {
    Engine::Tween::KillAll(_canvasGroup.Get());
    Owner().SetActive(true);
    _uiState = ::UI::UiState::Opening;
    Engine::FadeTo(*_canvasGroup, 1, _openAndCloseDuration * (1 - _canvasGroup->Alpha())).OnComplete({this, [this] {
                                                                                                          _canvasGroup->SetBlocksHits(true);
                                                                                                          _uiState = ::UI::UiState::Open;
                                                                                                      }});
}

// IsOpen is false from here on, though the panel stays active and goes on blocking hits until
// CloseImmediate ends the fade.
void SkillsViewInspector::Close() {
    Engine::Tween::KillAll(_canvasGroup.Get());
    _uiState = ::UI::UiState::Closing;
    Engine::FadeTo(*_canvasGroup, 0, _openAndCloseDuration * _canvasGroup->Alpha())
        .OnComplete({this, &SkillsViewInspector::CloseImmediate});
}

void SkillsViewInspector::CloseImmediate() {
    Engine::Tween::KillAll(_canvasGroup.Get());
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksHits(false);
    Owner().SetActive(false);
    _uiState = ::UI::UiState::Closed;
}

// --- levels ---

bool SkillsViewInspector::CanLevelUp() const {
    const ::Skills::Skill* skill = Skill();
    return skill && skill->AreUnlockConditionsMet() && BoughtLevel(skill->SkillID()) < skill->MaxLevel() &&
        Player::Current()->GetAvailableSkillPoints() > 0;
}

bool SkillsViewInspector::CanLevelDown() const { return Skill() && BoughtLevel(Skill()->SkillID()) > 0; }

// TryLevelUpSkill has the last word: if it refuses, nothing is refreshed and no spent point is
// reported.
void SkillsViewInspector::LevelUpSkill() {
    if (!CanLevelUp() || !Player::Current()->TryLevelUpSkill(Skill()->SkillID())) return;
    Refresh();
    ::Util::Analytics::SpendSkillPoint(Engine::EnumName(Skill()->SkillID()));
}

// Only skills that are already bought can be lost. If one requires 3 levels and its locking skills
// have 2 and 1, giving one back leaves 2, and it would be locked; with 4 levels, 3 remain and it
// stays.
bool SkillsViewInspector::WouldLockOthers() const {
    return std::ranges::any_of(SkillRepository::GetInstance()->GetSkillsLockedBy(Skill()->SkillID()), [](const auto& other) {
        if (BoughtLevel(other->SkillID()) < 1) return false;
        int levels = 0;
        for (const SkillID locking : other->LockingSkills()) levels += BoughtLevel(locking);
        return levels - 1 < other->RequiredLockingLevels();
    });
}

void SkillsViewInspector::LevelDownSkill() {
    if (!Skill()) return;
    const auto interface = ::UIManager::Current();
    if (::World::Dungeons::DungeonManager::IsInDungeon()) return interface->ConfirmPopup->Tell(_refundDungeonWarning.Get());
    // Kept by value for the answer to the popup: by then another skill may be inspected, and the
    // refund must still go to the one that was asked about.
    const SkillID skill = Skill()->SkillID();
    if (!WouldLockOthers()) return GiveLevelBack(skill);
    interface->ConfirmPopup->QueryInput(_refundWarning.Get(),
        {this,
            [this, skill](bool confirmed) {
                if (confirmed) GiveLevelBack(skill);
            }},
        _refundPoints.Get(), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red);
}

void SkillsViewInspector::GiveLevelBack(SkillID skill) {
    Player::Current()->TryLevelDownSkill(skill);
    if (IsOpen()) Refresh();  // the page may have been left before the answer
}

void SkillsViewInspector::LevelUpSkillsLockingThisSkill() {
    static constexpr double DoublePress = 0.25;
    const double now = Engine::Time::Now();
    // The time of each press is stored, also of one that does nothing, so that the next can be
    // measured against it. Presses at 10.0 and 10.2 seconds are 0.2 apart and count as double; at
    // 10.3 the second would only be a new first one.
    if (now - std::exchange(_lastClickTime, now) >= DoublePress || !Skill()) return;
    RecursivelyUnlockSkill(Skill()->SkillID());
    Refresh();
}

// `path`: the skills that wait for this one. Those that lock each other are never bought.
static bool Unlock(SkillID id, std::vector<SkillID>& path) {
    const auto skill = SkillRepository::GetInstance()->GetSkill(id);
    const auto player = Player::Current();
    // Finding the id in the path means that the skill waits for itself. If A waits for B and B for
    // A, the second visit to A fails, and both calls give up without buying either.
    if (!skill || std::ranges::find(path, id) != path.end()) return false;
    path.push_back(id);
    for (const SkillID locking : skill->LockingSkills()) {
        const auto lock = SkillRepository::GetInstance()->GetSkill(locking);
        // Each round buys a single level and asks again, so no more is spent than the conditions
        // need. If 3 levels are enough and the first locking skill ends at 2, the third comes from
        // the next one. What was bought before a failure stays bought.
        while (lock && !skill->AreUnlockConditionsMet() && BoughtLevel(locking) < lock->MaxLevel())
            if (player->GetAvailableSkillPoints() <= 0 || IsForOtherKind(*skill) || !Unlock(locking, path)) return path.pop_back(), false;
    }
    // Each way out after the push takes the id off again. The path is thus only the current chain,
    // and a skill that two branches need may be visited in both.
    path.pop_back();
    return skill->AreUnlockConditionsMet() && player->TryLevelUpSkill(id);
}

// True only if the skill itself gained a level. On false, some of the skills that lock it may have
// been bought all the same.
bool SkillsViewInspector::RecursivelyUnlockSkill(SkillID skill) {
    std::vector<SkillID> path;
    return Unlock(skill, path);
}

}

/*
 * Fills and steers a popup about one fighter. Open writes name, stats, passive skills and chances
 * for the given character, while the lines for status effects come and go through
 * AddStatusEffectEntry and RemoveStatusEffectEntry, whether it is open or not. Skill and effect
 * entries share one interface and are gathered by FindNavigables into _navigables, the list a
 * gamepad moves through. _selectedIndex points into that list, or is -1 for no selection, so the
 * list has to be rebuilt whenever entries change. Navigate picks the next entry, Select highlights
 * it and scrolls it into view, and SubmitSelected shows its explanation.
 */
#include "game/battles/CharacterPopup.h"

#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleStatusEffectPanel.h"
#include "game/battles/BattleView.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterTables.h"
#include "game/core/LocalizationHelper.h"
#include "game/input/GameInput.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/menus/CharacterStatLabelValueText.h"
#include "game/util/Formulas.h"
#include "game/util/PoolManager.h"
#include "game/util/UiExtensions.h"
#include "game/world/characters/NPC.h"

#include <cmath>

// The lists of entries, _navigables and _selectedIndex are not listed here, as they are built
// while running.
REFLECT(Battles::UI::CharacterPopupSkillEntry, Engine::Component)
    FIELD(_icon)
    OPERATION(ShowInformation)
END
REFLECT(Battles::UI::CharacterPopup, Engine::Component)
    FIELD(_nameLabel)
    FIELD(_scrollRect)
    FIELD(_scrollSpeed)
    FIELD(_entries)
    FIELD(_dodgeChanceEntry)
    FIELD(_blockChanceEntry)
    FIELD(_skillEntry)
    FIELD(_skillsHeader)
    FIELD(_skillsContainer)
    FIELD(_statusEffectEntry)
    FIELD(_statusEffectsHeader)
    FIELD(_statusEffectsContainer)
    OPERATION(Close)
END

namespace Battles::UI {

using ::ControllerSupport::GameInput;
using ::Localization::LocalizationHelper;
using ::Util::Formulas;

// --- a skill ---

void CharacterPopupSkillEntry::Setup(Engine::Ref<::Character::Character> character, Engine::Asset<::Skills::Skill> skill, int level) {
    // The skill must not be null, since its icon is read at once; ShowSkills leaves out skills it
    // can't find before it comes here.
    _character = character;
    _skill = std::move(skill);
    _level = level;
    _icon->SetPicture(_skill->Icon());
}

Engine::Ref<Engine::RectTransform> CharacterPopupSkillEntry::RectTransform() const { return Get<Engine::RectTransform>(); }
void CharacterPopupSkillEntry::SetSelected(bool isSelected) { ::UI::Highlight::Show(&Owner(), isSelected, 1.1f); }
void CharacterPopupSkillEntry::ShowInformation() {
    // The description is asked for at this moment with the character and the level, not stored by
    // Setup. Outside a battle view nothing happens.
    if (const auto view = Owner().FindAbove<BattleView>())
        view->Explain(_skill->GetName() + "\n<size=80%>" + _skill->GetDescription(_character, _level));
}

// --- opening ---

void CharacterPopup::Open(Engine::Ref<::Character::Character> character) {
    // Without a character the popup stays as it is, open or closed.
    if (!character) return;
    _nameLabel->SetText("<b>" + character->ShownName() + "</b>\n<size=65%>" +
        ::Character::CharacterArchetypeExtensions::GetLocalizedName(character->CharacterArchetype()));
    for (const auto& entry : _entries) entry->SetCharacter(character);
    // The order matters. ShowSkills destroys the old skill entries but leaves _navigables alone;
    // ShowStatusEffects then rebuilds that list; ClearSelection walks through it. Clearing before
    // the rebuild would reach for destroyed entries.
    ShowSkills(character);
    ShowStatusEffects();
    ClearSelection();
    ShowChances(character);
    Owner().SetActive(true);
    _scrollRect->SetVerticalPosition(1);
}

void CharacterPopup::Close() {
    // Takes the highlight away, so it isn't still there at the next opening. The status effect
    // lines are kept.
    ClearSelection();
    Owner().SetActive(false);
}

// Of an opponent from the world; players keep theirs to themselves.
void CharacterPopup::ShowSkills(const Engine::Ref<::Character::Character>& character) {
    // The member is emptied before the loop starts, which then runs over the old entries. Those
    // that are already gone are passed over.
    for (const auto& entry : std::exchange(_skillEntries, {}))
        if (entry) entry->Owner().Destroy();
    // The cast gives null for anyone who isn't an NPC, which leads to an empty set and hides
    // header and container.
    const auto npc = Engine::RefCast<::Character::NPC>(character);
    const auto set = npc ? npc->SkillSet() : Engine::Shared<::Skills::Npc::NpcSkillSet>();
    const bool hasSkills = set && !set->PassiveSkills.empty();
    _skillsHeader->SetActive(hasSkills);
    _skillsContainer->SetActive(hasSkills);
    if (!hasSkills) return;
    for (const auto& passive : set->PassiveSkills) {
        const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(passive.SkillID);
        // An id the repository doesn't know is left out, and the remaining skills are still shown.
        if (!skill) continue;
        const auto entry = Engine::Instantiate(_skillEntry->Owner(), _skillsContainer)->Get<CharacterPopupSkillEntry>();
        entry->Setup(character, skill, passive.Level);
        entry->Owner().SetActive(true);
        // The gamepad's list doesn't know this entry yet; Open calls ShowStatusEffects right
        // after, which rebuilds it.
        _skillEntries.push_back(entry);
    }
}

void CharacterPopup::ShowChances(const Engine::Ref<::Character::Character>& character) {
    const auto fight = BattleController::Instance;
    // Stays empty when no fight is there, and goes to the formulas like that. The opponent is
    // passed first and the shown character second, as the one who dodges or blocks.
    const auto other = fight ? fight->GetOpponentTo(character) : Engine::Ref<::Character::Character>();
    // Chances are fractions: 0.125 becomes 12.5%.
    const auto percent = [](float chance) { return Engine::FormatNumber(chance * 100, "0.0") + "%"; };
    _dodgeChanceEntry->Setup(::Character::CharacterStatExtensions::GetLocalizedName(::Character::CharacterStat::DodgeChance),
        percent(Formulas::GetDodgeChance(other, character)));
    _blockChanceEntry->Setup(
        LocalizationHelper::GetLocalizedString("CharacterStat/Block"), percent(Formulas::GetBlockChance(other, character, true)));
}

// --- effects ---

void CharacterPopup::ShowStatusEffects() {
    // Header and container go away together when there is no effect.
    _statusEffectsHeader->SetActive(!_statusEffectEntries.empty());
    _statusEffectsContainer->SetActive(!_statusEffectEntries.empty());
    FindNavigables();
}

Engine::Ref<BattleStatusEffectPanelEntry> CharacterPopup::AddStatusEffectEntry() {
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    // Without a pool manager the result is empty, so the caller has to check it before setting up
    // the line.
    if (!pools) return {};
    const auto entry = pools->GetInstance(_statusEffectEntry, _statusEffectsContainer, false);
    // Already listed and open to the gamepad before the caller has filled it.
    _statusEffectEntries.push_back(entry);
    ShowStatusEffects();
    return entry;
}

void CharacterPopup::RemoveStatusEffectEntry(Engine::Ref<BattleStatusEffectPanelEntry> entry) {
    // Nothing erased means the line isn't one of these or was given back before, so CleanUp
    // doesn't run a second time for it.
    if (std::erase(_statusEffectEntries, entry) == 0) return;
    entry->CleanUp();
    ShowStatusEffects();
}

// --- with a gamepad ---

void CharacterPopup::FindNavigables() {
    // The selection is kept by entry, not by index, and has to be read before the list is cleared.
    // With two skills and the effects A and B, B stands at 3; once A is removed it is found again
    // at 2. If the selected entry itself is gone, the index becomes -1. Skills come before
    // effects, so the first press of the gamepad lands on a skill if there is one.
    const Navigable selected = _selectedIndex < 0 ? Navigable() : _navigables[static_cast<std::size_t>(_selectedIndex)];
    _navigables.clear();
    for (const auto& entry : _skillEntries) _navigables.emplace_back(entry);
    for (const auto& entry : _statusEffectEntries) _navigables.emplace_back(entry);
    const auto still = std::find(_navigables.begin(), _navigables.end(), selected);
    _selectedIndex = !selected || still == _navigables.end() ? -1 : static_cast<int>(still - _navigables.begin());
}

void CharacterPopup::Navigate(int x, int y) {
    if (_navigables.empty()) return;
    // Without a selection the first press picks the first entry, whatever its direction.
    if (_selectedIndex < 0) return Select(0);
    const auto place = [this](std::size_t index) { return _navigables[index]->RectTransform()->Owner().Position(); };
    const auto current = static_cast<std::size_t>(_selectedIndex);
    const Engine::Vector2 direction = Engine::Vector2{static_cast<float>(x), static_cast<float>(y)}.Normalized();
    int next = -1;
    float best = 0;
    for (std::size_t i = 0; i < _navigables.size(); ++i) {
        if (i == current) continue;
        const Engine::Vector3 way = place(i) - place(current);
        const Engine::Vector2 to = Engine::Vector2{way.X, way.Y}.Normalized();
        // The product of two unit vectors: 1 straight ahead, 0 to the side, negative behind.
        const float along = to.X * direction.X + to.Y * direction.Y;
        // Keeps what lies within about 72 degrees of the pressed direction.
        if (along < 0.3f) continue;
        // What lies straight ahead comes first, even from further away.
        const float score = way.Length() + (1 - along) * 100;
        // The lowest score wins. An entry straight ahead at a distance of 100 scores 100; one at
        // 80 with an along of 0.6 scores 80 + 40 = 120 and loses. At equal scores the earlier
        // entry stays.
        if (next >= 0 && score >= best) continue;
        next = static_cast<int>(i);
        best = score;
    }
    // With nothing in that direction the selection stays where it is.
    if (next >= 0) Select(next);
}

// With -1 the highlight is taken from each entry and nothing scrolls. Any other index has to lie
// within _navigables.
void CharacterPopup::Select(int index) {
    _selectedIndex = index;
    for (std::size_t i = 0; i < _navigables.size(); ++i) _navigables[i]->SetSelected(static_cast<int>(i) == index);
    if (index < 0 || !_scrollRect || !_scrollRect->Viewport() || !_scrollRect->Content()) return;
    static constexpr float Margin = 20;
    Engine::Vector3 corners[4];
    _navigables[static_cast<std::size_t>(index)]->RectTransform()->GetWorldCorners(corners);
    const Engine::Object& window = _scrollRect->Viewport()->Owner();
    const Engine::Rect shown = _scrollRect->Viewport()->LocalRect();
    // Brought from world space into that of the viewport, so they can be compared with its
    // rectangle.
    const float bottom = window.PointToLocal(corners[0]).Y, top = window.PointToLocal(corners[1]).Y;
    // With the window's top at 200, an entry whose top is at 230 gives 200 - 20 - 230 = -50, which
    // moves the content down. The top is tested first, so an entry taller than the window is lined
    // up by its top. An entry that lies within the margins gives 0.
    const float shift = top > shown.Top() - Margin ? shown.Top() - Margin - top : bottom < shown.Y + Margin ? shown.Y + Margin - bottom : 0;
    // Shifts of less than one unit aren't worth moving the content for.
    if (std::abs(shift) >= 1) _scrollRect->SetContentOffset(_scrollRect->ContentOffset() + Engine::Vector2{0, shift});
}

void CharacterPopup::SubmitSelected() {
    if (_selectedIndex >= 0 && _selectedIndex < static_cast<int>(_navigables.size()))
        _navigables[static_cast<std::size_t>(_selectedIndex)]->ShowInformation();
}

void CharacterPopup::ClearSelection() {
    if (_selectedIndex >= 0) Select(-1);
}

void CharacterPopup::OnFrame() {
    if (!GameInput::Hears(*this) || !GameInput::IsUsingGamepad()) return;
    const float scroll = GameInput::Instance->ScrollInput().Y;
    // The small threshold ignores a stick that isn't quite at rest. Unscaled time keeps the speed
    // independent of frame rate and of slowed game time: a full push at a speed of 500 moves 10 in
    // 0.02 seconds.
    if (std::abs(scroll) > 0.01f)
        ::Util::ExtensionMethods::ScrollRectExtensions::Scroll(_scrollRect, {0, scroll * _scrollSpeed * Engine::Time::UnscaledDelta()});
}

}

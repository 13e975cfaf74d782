/*
 * Fills the character page from the current player and runs its three pages: overview, details and
 * effects. Enabling binds the bars and stat rows, loads equipment and overview once, and opens the
 * overview; the effects are rebuilt at each opening of their page instead. Which page is open is
 * not stored: it is read back from the panel that is active. Explanations pop up over the pages,
 * and a change of page closes them first. OnFrame serves keys and gamepad through the same opening
 * and toggling methods that the buttons use.
 */
#include "game/ui/menus/CharacterStatsView.h"

#include "engine/input/InputActions.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/scene/Template.h"
#include "engine/text/Culture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/battles/CharacterBar.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/items/DamageType.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/items/HandHeldType.h"
#include "game/items/HeldInHand.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/presentation/UIManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillRepository.h"
#include "game/ui/framework/ScreenRecords.h"
#include "game/ui/menus/CharacterStatLabelValueText.h"
#include "game/ui/menus/CharacterStatsViewEffectEntry.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/EquipmentSlots.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/menus/XpBar.h"
#include "game/util/FloatExtensions.h"
#include "game/util/Formulas.h"
#include "game/util/InputExtensions.h"
#include "game/util/SpriteReferences.h"
#include "game/util/UiExtensions.h"

#include <algorithm>
#include <utility>

REFLECT(UI::CharacterStatsView, Engine::Component)
    FIELD(_healthBar)
    FIELD(_focusBar)
    FIELD(_xpBar)
    FIELD(_levelText)
    FIELD(_nameText)
    FIELD(_lineageImage)
    FIELD(_lineageInspectPopup)
    FIELD(_lineageInspectText)
    FIELD(_overviewButton)
    FIELD(_detailsButton)
    FIELD(_effectsButton)
    FIELD(_overviewPanel)
    FIELD(_detailsPanel)
    FIELD(_effectsPanel)
    FIELD(_overviewButtonText)
    FIELD(_detailsButtonText)
    FIELD(_effectsButtonText)
    FIELD(_rightHandheldDMG)
    FIELD(_leftHandheldDMG)
    FIELD(_rightHandheldOverview)
    FIELD(_leftHandheldOverview)
    FIELD(_rightHandheldCritDamage)
    FIELD(_leftHandheldCritDamage)
    FIELD(_overviewInspectPopup)
    FIELD(_overviewInspectText)
    FIELD(_dodgeOverviewRoot)
    FIELD(_dodgeAndBlockOverviewRoot)
    FIELD(_blockChanceBody)
    FIELD(_damageSingleLocalizedString)
    FIELD(_damageRangeLocalizedString)
    FIELD(_critDamageSingleLocalizedString)
    FIELD(_critDamageRangeLocalizedString)
    FIELD(_blockLocalizedString)
    FIELD(_armorOverviewRoot)
    FIELD(_critOverviewRoot)
    FIELD(_detailsScrollRect)
    FIELD(_fadeUpper)
    FIELD(_fadeLower)
    FIELD(_effectsScrollRect)
    FIELD(_effectEntry)
    FIELD(_effectsContainer)
    FIELD(_noEffectsEntry)
    FIELD(_effectsInspectPopup)
    FIELD(_effectsInspectText)
    OPERATION(DismissInspectPopup)
    OPERATION(OpenOverview)
    OPERATION(OpenDetails)
    OPERATION(OpenEffects)
    OPERATION(UpdateDetailsFaders)
    OPERATION(ToggleInspectArmor)
    OPERATION(ToggleInspectDodge)
    OPERATION(ToggleInspectBlock)
    OPERATION(ToggleInspectCrit)
    OPERATION(ToggleInspectLineage)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::CharacterStats;
using ::Character::Player;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::Formulas;
using ControllerSupport::GameInput;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// Takes a fraction: 0.256 gives 25.6%.
static std::string Percent(float part) { return Engine::FormatNumber(part * 100, "0.0") + "%"; }

// --- opening and closing ---

void CharacterStatsView::OnCreated() {
    Component::OnCreated();
    _equipmentSlots = Owner().FindAllBelow<InventoryEquipmentSlot>(true);
    _statLabels = Owner().FindAllBelow<CharacterStatLabelValueText>(true);
    _showLineageAction = GameInput::FindAction("Character View/Show Lineage");
}

void CharacterStatsView::OnEnabled() {
    Component::OnEnabled();
    const auto player = Player::Current();
    _healthBar->SetCharacter(player);
    _focusBar->SetCharacter(player);
    _xpBar->SetCharacter(player);
    for (const auto& row : _statLabels) row->SetCharacter(player);
    EquipmentSlots::ShowFigure();
    LoadEquipment();
    LoadOverview();
    OpenOverview();
    _levelText->SetText(std::to_string(player->Level()));
    _nameText->SetText(player->ShownName());
    if (const auto signs = ::Util::SpriteReferences::Instance) _lineageImage->SetPicture(signs->GetLineageSprite(player->Lineage));
    if (const auto map = GameInput::FindMap("Character View")) map->Enable();
}

void CharacterStatsView::OnDisabled() {
    // When the game quits, the objects reached from here may be gone already, so nothing is tidied
    // up then. The base class is told in either case.
    if (!Services::IsQuittingOrPaused && Services::Instance) {
        _xpBar->Reset();  // else it would sound beside the HUD's at the next level
        DismissInspectPopup();
        _overviewCursor.Leave();
        if (const auto map = GameInput::FindMap("Character View")) map->Disable();
        EquipmentSlots::HideFigure();
    }
    Component::OnDisabled();
}

// --- what he wears ---

void CharacterStatsView::LoadEquipment() {
    const auto player = Player::Current();
    for (const auto& slot : _equipmentSlots) {
        slot->SetItem(player->GetInventoryItemInSlot(slot->ItemSlotType()), player->Gender, nullptr,
            {this, &CharacterStatsView::OnEquippedItemClicked});
        // A relic in the same slot switches the mark on, whether or not an item is worn there.
        slot->SetVisualsOverridenIconEnabled(static_cast<bool>(player->GetRelicInSlot(slot->ItemSlotType())));
    }
}

void CharacterStatsView::OnEquippedItemClicked(Engine::Ref<InventoryItem> item) {
    if (item && item->GetItem())
        Services::Instance->UIManager()->CompareItemPopup->InspectItem(
            item->GetItem(), Player::Current(), CompareEntryContext::GenericInspect, {}, true);
}

// --- the overview ---

float CharacterStatsView::BlockChance() const { return Formulas::GetBlockChance({}, Player::Current(), false); }

void CharacterStatsView::LoadOverview() {
    ShowHand(::HeldInHand::Right, {_rightHandheldDMG, _rightHandheldOverview, _rightHandheldCritDamage});
    ShowHand(::HeldInHand::Left, {_leftHandheldDMG, _leftHandheldOverview, _leftHandheldCritDamage});
    const float block = BlockChance();
    // Exactly one of the two dodge boxes is shown, the one with block only when there is a chance
    // to block. The comparison has a tolerance, so a tiny rounding remainder doesn't count as a
    // chance.
    const bool canBlock = ApproximatelyGreaterThan(block, 0);
    _dodgeAndBlockOverviewRoot->SetActive(canBlock);
    _dodgeOverviewRoot->SetActive(!canBlock);
    _blockChanceBody->SetText(Percent(block));
}

// Writes the three texts of one hand, and works for an empty one: held is null then, the type
// becomes None, and the damage type is that of the fists. Equal ends of the damage range use the
// text for a single number, so 12 to 12 reads as one 12, and 12 to 18 as a range.
void CharacterStatsView::ShowHand(::HeldInHand hand, const Hand& texts) {
    constexpr int SignSize = 250;
    constexpr float SignOffset = -0.4f;
    const auto player = Player::Current();
    const auto held = player->GetHandHeld(hand);
    const auto [min, max] = Formulas::GetCharacterAttackDamageRangeWithHandHeld(player, held.Get(), 0, 0, 1, ::DamageType::None);
    texts.Damage->SetText(min == max ? _damageSingleLocalizedString.Get(min) : _damageRangeLocalizedString.Get(min, max));

    std::string lines;
    const ::HandHeldType type = held && held->item ? held->item->GetHandHeldType() : ::HandHeldType::None;
    if (type == ::HandHeldType::Shield)
        lines += "<voffset=-0.4em><size=250%><sprite=\"Block\" index=0></size></voffset> " +
            ::Character::CharacterStatExtensions::GetLocalizedName(CharacterStat::BlockChanceModifier) + ": " +
            Percent(held->GetShieldBlockChance()) + "\n";
    if (const auto mechanic = HandHeldTypeExtensions::GetMechanicType(type); mechanic != ::HandHeldMechanicType::None)
        lines += HandHeldMechanicTypeExtensions::GetSpriteAsset(mechanic, SignSize, SignOffset) + " " +
            HandHeldMechanicTypeExtensions::GetLocalizedName(mechanic) + "\n";
    const ::DamageType damageType = held ? held->GetDamageType() : player->GetFistDamageType();
    texts.Overview->SetText(lines + DamageTypeExtensions::GetSpriteAsset(damageType, SignSize, SignOffset) + " " +
        DamageTypeExtensions::GetLocalizedName(damageType));

    const float critical = Formulas::GetCritDamageModifier(player, {});
    // Each end is multiplied first and rounded last: 10 to 16 at a modifier of 1.5 becomes 15 to
    // 24. Whether one number or a range is shown follows the plain damage, so both texts keep the
    // same form.
    const int criticalMin = RoundToInt(critical * static_cast<float>(min)), criticalMax = RoundToInt(critical * static_cast<float>(max));
    texts.CritDamage->SetText(
        min == max ? _critDamageSingleLocalizedString.Get(criticalMin) : _critDamageRangeLocalizedString.Get(criticalMin, criticalMax));
}

// --- the pages ---

void CharacterStatsView::OpenPage(const Engine::Ref<Engine::Object>& page) {
    const struct {
        Engine::Ref<Engine::Object> Page;
        Engine::Ref<Engine::Button> Button;
        Engine::Ref<Engine::UiText> Caption;
    } all[] = {{_overviewPanel, _overviewButton, _overviewButtonText}, {_detailsPanel, _detailsButton, _detailsButtonText},
        {_effectsPanel, _effectsButton, _effectsButtonText}};
    // Goes over all three, so opening one page closes the others and every tab gets its mark. The
    // page handed in has to be one of these panels, or all of them end up closed.
    for (const auto& one : all) {
        const bool isOpen = one.Page == page;
        one.Page->SetActive(isOpen);
        MarkTab(*one.Button, *one.Caption, isOpen);
    }
}

void CharacterStatsView::OpenOverview() {
    DismissInspectPopup();
    OpenPage(_overviewPanel);
}

void CharacterStatsView::OpenDetails() {
    DismissInspectPopup();
    OpenPage(_detailsPanel);
    // The faders are otherwise updated only by scrolling, and would start with whatever opacity
    // they had.
    UpdateDetailsFaders();
}

void CharacterStatsView::OpenEffects() {
    DismissInspectPopup();
    OpenPage(_effectsPanel);
    RefreshEffects();
}

void CharacterStatsView::UpdateDetailsFaders() {
    const float position = _detailsScrollRect->VerticalPosition();
    // 1 is the top of the list and 0 its end. At the top the upper fader is gone and the lower one
    // full; at 0.75 they stand at 0.25 and 0.75.
    _fadeUpper->SetAlpha(1 - position);
    _fadeLower->SetAlpha(position);
}

// Throws the old entries away and builds new ones, status effects before skills. The selected
// index goes back to -1, since an old one could point past the end of a shorter new list.
void CharacterStatsView::RefreshEffects() {
    for (const auto& entry : _effectEntries)
        if (entry) entry->Owner().Destroy();
    _effectEntries.clear();
    _selectedEffectIndex = -1;

    const auto player = Player::Current();
    const auto add = [this] {
        _effectEntries.push_back(Engine::Instantiate(_effectEntry, _effectsContainer)->Get<CharacterStatsViewEffectEntry>());
        return _effectEntries.back();
    };
    for (const auto& effect : player->StatusEffects())
        add()->Setup(effect, {this, [this](Engine::Shared<::Battles::StatusEffects::StatusEffect> shown) {
                                  ShowEffect(shown->StatusEffectName(), shown->StatusEffectDescription());
                              }});
    // What he learned himself first, then what his sets lend him.
    for (const auto* skills : {&player->Skills, &player->ItemSkills})
        for (const auto& [id, level] : *skills) {
            const auto skill = ::Skills::SkillRepository::GetInstance()->GetSkill(id);
            if (skill && skill->ShowInEffects())
                add()->Setup(skill, {this, [this](Engine::Asset<::Skills::Skill> shown) {
                                         // Player and level are looked up at the moment of
                                         // showing, so the description fits the level he has then,
                                         // not the one at building.
                                         const auto owner = Player::Current();
                                         ShowEffect(shown->GetName(), shown->GetDescription(owner, owner->GetSkillLevel(shown->SkillID())));
                                     }});
        }
    _noEffectsEntry->SetActive(_effectEntries.empty());
}

// --- explanations ---

bool CharacterStatsView::HasPopupOpen() const {
    return _overviewInspectPopup->IsActive() || _lineageInspectPopup->IsActive() || _effectsInspectPopup->IsActive();
}

// Closes all three popups, open or not, so callers needn't ask first. Forgetting the inspected
// stat belongs to it: if it stayed, the next press for that stat would count as a second one and
// open nothing.
void CharacterStatsView::DismissInspectPopup() {
    _overviewInspectPopup->SetActive(false);
    _lineageInspectPopup->SetActive(false);
    _effectsInspectPopup->SetActive(false);
    _currentlyInspectingStat = CharacterStat::None;
}

void CharacterStatsView::ShowEffect(const std::string& name, const std::string& description) {
    _effectsInspectText->SetText(name + "\n" + description);
    _effectsInspectPopup->SetActive(true);
}

void CharacterStatsView::ToggleInspect(CharacterStat stat, const std::string& text) {
    // Kept before dismissing, which resets it to None. With armor open, armor again finds before
    // equal to stat and leaves the popup closed; crit instead closes it and opens its own text.
    const CharacterStat before = _currentlyInspectingStat;
    DismissInspectPopup();
    if (before == stat) return;
    _overviewInspectText->SetText(text);
    _overviewInspectPopup->SetActive(true);
    _currentlyInspectingStat = stat;
}

// Where there is no description, the name stands alone above an empty line.
static std::string Explained(CharacterStat stat, const std::optional<std::string>& description) {
    return ::Character::CharacterStatExtensions::GetLocalizedName(stat) + "\n" + description.value_or("");
}

void CharacterStatsView::ToggleInspectArmor() {
    const int armor = RoundToInt(Player::Current()->GetCharacterStat(CharacterStat::Armor));
    ToggleInspect(CharacterStat::Armor, Explained(CharacterStat::Armor, CharacterStats::GetArmorDescription(armor)));
}

void CharacterStatsView::ToggleInspectDodge() {
    const float dodge = Player::Current()->GetCharacterStat(CharacterStat::DodgeChance), block = BlockChance();
    std::string text = Explained(CharacterStat::DodgeChance, CharacterStats::GetDodgeDescription(dodge));
    // The note on how blocking alters dodging is added only under the condition by which
    // LoadOverview shows the block box.
    if (ApproximatelyGreaterThan(block, 0))
        text += "\n\n" + CharacterStats::GetDodgeModifierBasedOnBlockChanceDescription(block).value_or("");
    ToggleInspect(CharacterStat::DodgeChance, text);
}

void CharacterStatsView::ToggleInspectBlock() {
    // The title comes from a text of its own instead of the stat's name; BlockChanceModifier
    // serves only as the key by which ToggleInspect knows the popup again.
    ToggleInspect(CharacterStat::BlockChanceModifier,
        _blockLocalizedString.Get() + "\n" + CharacterStats::GetBlockDescription(BlockChance()).value_or(""));
}

void CharacterStatsView::ToggleInspectCrit() {
    const float chance = Player::Current()->GetCharacterStat(CharacterStat::CritChance);
    ToggleInspect(CharacterStat::CritChance, Explained(CharacterStat::CritChance, CharacterStats::GetCritChanceDescription(chance)));
}

void CharacterStatsView::ToggleInspectLineage() {
    // Lineage has no stat to remember, so the popup itself tells whether this press opens or
    // closes. It has to be asked before dismissing, which closes it.
    const bool wasOpen = _lineageInspectPopup->IsActive();
    DismissInspectPopup();
    if (wasOpen) return;
    const auto lineage = Player::Current()->Lineage;
    _lineageInspectText->SetText(::Character::LineageExtensionMethods::GetLocalizedDescription(lineage) + "\n\n<#F3CD60>" +
        ::Character::LineageExtensionMethods::GetLocalizedEffectString(lineage) + "</color>");
    _lineageInspectPopup->SetActive(true);
}

// --- keys and gamepads ---

void CharacterStatsView::OnFrame() {
    if (!GameInput::Hears(*this)) return;
    // Comes before the question for a gamepad, so that a cancel from the keyboard closes a popup
    // too. The action is consumed so that the same press doesn't go on to close something else.
    if (HasPopupOpen() && GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        DismissInspectPopup();
        return;
    }
    // Without a gamepad its marks vanish. The check for -1 spares going through the entries in
    // each frame.
    if (!GameInput::IsUsingGamepad()) {
        if (_selectedEffectIndex != -1) SelectEffect(-1);
        return _overviewCursor.Leave();
    }
    if (InputExtensions::Triggered(_showLineageAction)) return ToggleInspectLineage();
    if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabLeftAction())) TurnPage(-1);
    else if (InputExtensions::Triggered(GameInput::Instance->SecondaryTabRightAction())) TurnPage(1);
    if (_overviewPanel->IsActive()) NavigateOverview();
    else if (_detailsPanel->IsActive()) NavigateDetails();
    else if (_effectsPanel->IsActive()) NavigateEffects();
}

void CharacterStatsView::TurnPage(int step) {
    DismissInspectPopup();
    // Overview, details and effects count as 0, 1 and 2. There is no way round: one step left of 0
    // gives -1, which matches nothing, so the page stays and only a popup is closed.
    const int page = (_overviewPanel->IsActive() ? 0 : _detailsPanel->IsActive() ? 1 : 2) + step;
    if (page == 0) OpenOverview();
    else if (page == 1) OpenDetails();
    else if (page == 2) OpenEffects();
}

void CharacterStatsView::NavigateOverview() {
    if (_overviewInspectPopup->IsActive()) return;
    // Both dodge boxes are listed, though LoadOverview leaves just one active. What the cursor
    // returns is clicked through its own button, so gamepad and mouse share one way.
    const auto stat =
        _overviewCursor.Navigate<Engine::Object>({_armorOverviewRoot, _dodgeOverviewRoot, _dodgeAndBlockOverviewRoot, _critOverviewRoot});
    if (stat) ::Util::ExtensionMethods::InteractableExtensionMethods::Click(stat->Get<Engine::Button>());
}

void CharacterStatsView::NavigateDetails() {
    const float input = GameInput::Instance->NavigateInput().Y;
    if (std::abs(input) <= 0.1f) return;
    // Scaled by the frame time, so the speed doesn't hang on the frame rate: a full push moves the
    // position by 1.5 a second, the whole way from 0 to 1 in about 0.67 seconds. The clamp stops
    // it at both ends.
    _detailsScrollRect->SetVerticalPosition(
        std::clamp(_detailsScrollRect->VerticalPosition() + input * Engine::Time::Delta() * 1.5f, 0.0f, 1.0f));
    UpdateDetailsFaders();
}

void CharacterStatsView::NavigateEffects() {
    // The selection stands still behind an open explanation. With no entries last would be -1, and
    // there is nothing to step to.
    if (_effectsInspectPopup->IsActive() || _effectEntries.empty()) return;
    const int last = static_cast<int>(_effectEntries.size()) - 1;
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction) && std::abs(direction.Y) > 0.5f) {
        // Up lowers the index, down raises it, and both stop at the ends. From no selection, up
        // begins at the last entry, while down comes to -1 + 1, the first. With three entries the
        // index stays within 0 and 2.
        if (direction.Y > 0) SelectEffect(_selectedEffectIndex == -1 ? last : std::max(_selectedEffectIndex - 1, 0));
        else SelectEffect(std::min(_selectedEffectIndex + 1, last));
    }
    if (_selectedEffectIndex != -1 && GameInput::WasSubmitted())
        _effectEntries[static_cast<std::size_t>(_selectedEffectIndex)]->ShowInformationPopup();
}

// -1 selects none: no entry equals it, so the loop clears every mark, and the scrolling, which
// needs an entry to look up, is left out.
void CharacterStatsView::SelectEffect(int index) {
    _selectedEffectIndex = index;
    for (std::size_t i = 0; i < _effectEntries.size(); ++i) _effectEntries[i]->SetSelected(static_cast<int>(i) == index);
    if (index != -1 && _effectsScrollRect)
        ::Util::ExtensionMethods::ScrollRectExtensions::ScrollToElement(
            _effectsScrollRect, _effectEntries[static_cast<std::size_t>(index)]->RectTransform());
}

}

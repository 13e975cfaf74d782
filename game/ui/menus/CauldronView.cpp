/*
 * Turns one chosen item into shards. The selection panel offers what Takes accepts and hands the
 * choice to ItemSelected, which rebuilds the page around it; an empty choice is the resting state,
 * used at opening and after an extraction. Extract starts a routine that removes the item and pays
 * first, and only then plays the show. From _selectedItem and _isExtracting together ShowRemarks
 * derives what is seen and whether the button can be pressed. Leaving the page stops the routine
 * and clears its flag.
 */
#include "game/ui/menus/CauldronView.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEvents.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/CharacterBar.h"
#include "game/character/Player.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/input/GameInput.h"
#include "game/items/Item.h"
#include "game/items/ItemType.h"
#include "game/items/PersistentItem.h"
#include "game/items/Rarity.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/progression/QuestItems.h"
#include "game/ui/menus/CompareEntryContext.h"
#include "game/ui/menus/CompareItemPopupEntry.h"
#include "game/ui/menus/CraftingItemSelectionPanel.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"

REFLECT(UI::CauldronView, UI::Views::View)
    FIELD(_header)
    FIELD(_extractionPanel)
    FIELD(_selectItemPanel)
    FIELD(_inputBlockerDuringExtraction)
    FIELD(_shardsCounter)
    FIELD(_selectItemButton)
    FIELD(_selectOtherItemButton)
    FIELD(_extractButton)
    FIELD(_extractKey)
    FIELD(_runes)
    FIELD(_extractionCompleteLabel)
    FIELD(_compareItemPopupEntry)
    FIELD(_cardGroup)
    FIELD(_extractionYieldLabel)
    FIELD(_extractionInfoLabel)
    FIELD(_extractionInfoLabel2)
    FIELD(_extractionAnimationDuration)
    OPERATION(OpenSelectItemPanel)
    OPERATION(Extract)
    OPERATION(CloseButtonClicked)
END

namespace UI {

using ::Character::Player;
using ::ControllerSupport::GameInput;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ::Util::ExtensionMethods::InteractableExtensionMethods;

static constexpr float FadeDuration = 0.5f, CompleteStays = 2, RunesAlpha = 0.75f;

// Mythic equipment that no quest needs. The test for item comes first because the ones after it
// read through that pointer. The selection panel uses this same function as its filter.
bool CauldronView::Takes(const PersistentItem& item) {
    return item.item && item.item->ItemType == ::ItemType::Equipment && item.item->Rarity == ::Rarity::Mythic &&
        !::QuestSystem::QuestItems::IsNeeded(item.ItemID);
}
// Asks Takes first, so whatever is refused, even an entry without an item, yields 0 and its level
// isn't read. An accepted sword of item level 40 yields 40 shards.
int CauldronView::GetExtractionYield(const PersistentItem& item) { return Takes(item) ? item.item->ItemLevel : 0; }

// --- opening and closing ---

void CauldronView::OnStarted() {
    View::OnStarted();
    _selectItemPanel->ValidItemPredicate = &CauldronView::Takes;
    _selectItemPanel->ItemSelectedAction = {this, &CauldronView::ItemSelected};
    _selectItemPanel->CloseRequestedAction = {this, &CauldronView::CloseSelectItemPanel};
}

void CauldronView::OnEnabled() {
    View::OnEnabled();
    _shardsCounter->SetCharacter(Player::Current());
    // Clears the choice of an earlier visit. It begins fades of its own, so ShowRemarks(true) has
    // to follow: that ends them and sets the final opacities at once.
    ItemSelected({});
    ShowRemarks(true);
    if (const auto map = GameInput::FindMap("Cauldron")) map->Enable();
}

void CauldronView::OnDisabled() {
    // Something else may have closed it in the middle of the work.
    _extractRoutine.Stop();
    // A stopped routine never gets to its own last steps. Without this the flag would stay set,
    // and the buttons would do nothing at the next opening.
    SetIsExtracting(false);
    _shardsCounter->Reset();
    if (const auto map = GameInput::FindMap("Cauldron")) map->Disable();
    View::OnDisabled();
}

void CauldronView::OpenSelectItemPanel() {
    if (_isExtracting) return;
    _extractionPanel->SetActive(false);
    _selectItemPanel->Owner().SetActive(true);
    _header->SetText("<sprite=\"BulletPointSmall\" index=0>" + LocalizationHelper::GetLocalizedString("Cauldron/Header/ChooseItem"));
}

void CauldronView::CloseSelectItemPanel() {
    _selectItemPanel->Owner().SetActive(false);
    _extractionPanel->SetActive(true);
    _header->SetText("<sprite=\"BulletPointSmall\" index=0>" + LocalizationHelper::GetLocalizedString("Cauldron/Header/BabaYagaCauldron"));
}

void CauldronView::CloseButtonClicked() {
    if (_isExtracting) return;
    if (_selectItemPanel->Owner().IsActive()) CloseSelectItemPanel();
    else CloseViaViewManager();
}

// --- the work ---

void CauldronView::ItemSelected(Engine::Shared<PersistentItem> item) {
    _selectedItem = std::move(item);
    _extractButton->AwaitReader();
    _selectItemButton->Owner().SetActive(!_selectedItem);
    _selectOtherItemButton->SetActive(static_cast<bool>(_selectedItem));
    _compareItemPopupEntry->Owner().SetActive(static_cast<bool>(_selectedItem));
    if (_selectedItem) _compareItemPopupEntry->InspectItem(_selectedItem, Player::Current(), CompareEntryContext::GenericInspect, {});
    if (_selectedItem)
        _extractionYieldLabel->SetText(
            "+" + std::to_string(GetExtractionYield(*_selectedItem)) + ResourceTypeExtensions::GetSpriteAsset(ResourceType::Shards));
    ShowRemarks(false);
    // Nothing goes on of a work that was broken off.
    Engine::Tween::KillAll(_runes.Get());
    Engine::Tween::KillAll(_extractionCompleteLabel.Get());
    Engine::Tween::KillAll(_selectItemButton.Get());
    // Set after the tweens are ended, since one still running would overwrite these values.
    _runes->SetFillAmount(0);
    _runes->SetAlpha(RunesAlpha);
    _extractionCompleteLabel->SetAlpha(0);
    _selectItemButton->SetAlpha(1);
    CloseSelectItemPanel();
}

void CauldronView::ShowRemarks(bool atOnce) {
    // Three states come out of this. With nothing chosen only the first remark shows; with an item
    // ready, the card, the yield, the second remark and a live button; during extraction the item
    // is still held but not ready, so all of them fade.
    const bool isReady = _selectedItem && !_isExtracting;
    const auto show = [atOnce](auto& thing, bool isShown) {
        Engine::Tween::KillAll(&thing);
        if (atOnce) thing.SetAlpha(isShown ? 1 : 0);
        else Engine::FadeTo(thing, isShown ? 1 : 0, FadeDuration);
    };
    show(*_cardGroup, isReady);
    show(*_extractionYieldLabel, isReady);
    show(*_extractionInfoLabel, !_selectedItem);
    show(*_extractionInfoLabel2, isReady);
    _extractButton->SetInteractable(isReady);
    _extractKey->SetActive(isReady);
}

void CauldronView::SetIsExtracting(bool isExtracting) {
    _isExtracting = isExtracting;
    _inputBlockerDuringExtraction->SetActive(isExtracting);
}

void CauldronView::Extract() {
    if (_selectedItem && !_isExtracting) _extractRoutine = StartRoutine(ExtractRoutine());
}

Engine::Routine CauldronView::ExtractRoutine() {
    SetIsExtracting(true);
    // Gone and paid at once: whatever closes this page takes nothing away.
    const auto player = Player::Current();
    const int shards = GetExtractionYield(*_selectedItem);
    player->RemoveItemFromInventory(_selectedItem);
    player->AddResource(ResourceType::Shards, shards, "Cauldron");
    ::Audio::SoundEventReferences::PlaySound("Cauldron");
    ShowRemarks(false);
    // With the default duration the show takes 5 seconds: 2 for the runes, 0.5 for the label, 2 of
    // rest and 0.5 for the change back.
    co_await Engine::FillTo(*_runes, 1, _extractionAnimationDuration);
    co_await Engine::FadeTo(*_extractionCompleteLabel, 1, FadeDuration);
    co_await Engine::Seconds(CompleteStays);
    // Made invisible before it is switched on, or it would flash up before its fade.
    _selectItemButton->SetAlpha(0);
    _selectItemButton->Owner().SetActive(true);
    Engine::FadeTo(*_runes, 0, FadeDuration);
    Engine::FadeTo(*_extractionCompleteLabel, 0, FadeDuration);
    // Only the last of three equally long fades is awaited; the other two run beside it, and
    // ItemSelected ends whatever is left of them.
    co_await Engine::FadeTo(*_selectItemButton, 1, FadeDuration);
    SetIsExtracting(false);
    ItemSelected({});
}

void CauldronView::OnFrame() {
    // While the selection panel is open nothing is read here, so a cancel or submit meant for it
    // doesn't also act on this page.
    if (!HasInput() || _isExtracting || !GameInput::Instance || _selectItemPanel->Owner().IsActive()) return;
    if (GameInput::WasCancelled()) {
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return CloseButtonClicked();
    }
    if (!GameInput::IsUsingGamepad()) return;
    Engine::UiEvents::Select(nullptr);
    if (InputExtensions::Triggered(GameInput::FindAction("Cauldron/Open Item Selection"))) return OpenSelectItemPanel();
    if (!GameInput::WasSubmitted()) return;
    if (_selectedItem) InteractableExtensionMethods::Click(_extractButton);
    else OpenSelectItemPanel();
}

}

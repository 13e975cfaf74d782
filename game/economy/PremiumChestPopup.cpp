/*
 * Runs the offer of a premium chest from its arrival to its opening or dismissal. OpenChest stores
 * the type, fills the labels and switches the object on again, whereupon OnEnabled starts the
 * sounds and notes the time. Paying runs from TryPayOpen through TryPay to PayAndOpen, which puts
 * the loot into a bag, takes the price, closes the offer and shows the bag. OnFrame leads keys and
 * gamepad to the same actions. The methods share _premiumChestType, which must be set before the
 * object is switched on, and a type without an entry in _chests makes LookOf throw.
 */
#include "game/economy/PremiumChestPopup.h"

#include "engine/object/DateTime.h"
#include "engine/object/Enum.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiText.h"
#include "game/backend/EventEntry.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/input/GameInput.h"
#include "game/items/ResourceType.h"
#include "game/presentation/UIManager.h"
#include "game/title/TutorialBase.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/Highlight.h"
#include "game/util/InputExtensions.h"
#include "game/util/UiExtensions.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/objects/PremiumChestType.h"

#include <algorithm>

REFLECT(UI::PremiumChestLook)
    FIELD(Type)
    FIELD(Header)
    FIELD(Contents)
    FIELD(Image)
    FIELD(AppearSound)
    FIELD(LoopSound)
    FIELD(OpenSound)
END
REFLECT(UI::PremiumChestPopup, ControllerSupport::PriorityComponent)
    FIELD(_headerLabel)
    FIELD(_contentsLabel)
    FIELD(_shardsLabel)
    FIELD(_costLabel)
    FIELD(_eventLabel)
    FIELD(_costRoot)
    FIELD(_freeCaption)
    FIELD(_eventRoot)
    FIELD(_infoButton)
    FIELD(_chests)
    FIELD(_droppedAbyssalMythicLocalizedString)
    FIELD(_abyssalMythicContentLocalizedString)
    FIELD(_destroySound)
    FIELD(_buttons)
    OPERATION(TryPayOpen)
    OPERATION(QueryDestroyChest)
    OPERATION(infoButtonPressed)
    OPERATION(OpenStore)
    OPERATION(Close)
END

namespace UI {

using ::Character::CharacterStat;
using ::Character::Player;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::InputExtensions;
using ::World::PremiumChestType;
using ::World::LootBags::LootBagManager;
using ControllerSupport::GameInput;
using Tutorials::TutorialBase;

static constexpr int Columns = 2;

// None is a placeholder: GetCost throws for it, so OpenChest has to come before anything that
// needs the price.
PremiumChestPopup::PremiumChestPopup() : _premiumChestType(PremiumChestType::None) {}

// This is the list price. TryPayOpen asks IsOfferFree first, so a Common chest is listed at 20 but
// charged 0.
int PremiumChestPopup::GetCost(PremiumChestType type) {
    switch (type) {
        case PremiumChestType::Common: return 20;
        case PremiumChestType::Rare: return 100;
        case PremiumChestType::Unique: return 350;
        case PremiumChestType::Mythic: return 850;
        case PremiumChestType::Bloodstone: return 750;
        case PremiumChestType::None: break;
    }
    throw Engine::OutOfRangeError("type", static_cast<long long>(type));
}

// --- the offer ---

bool PremiumChestPopup::IsOfferFree() const {
    return _premiumChestType == PremiumChestType::Common || _premiumChestType == PremiumChestType::Rare;
}

// UpdateUI goes first, so the labels are right when the object appears. Switching it off and on
// makes OnDisabled and OnEnabled run even if another chest was on show, which ends the old sounds
// and restarts the waiting time.
void PremiumChestPopup::OpenChest(PremiumChestType type) {
    _premiumChestType = type;
    UpdateUI();
    // One that takes another's place arrives like the first.
    Owner().SetActive(false);
    Owner().SetActive(true);
    // This must follow the restart, since OnDisabled clears the selected button and Select refuses
    // a button that isn't active.
    Select(0, 0);
}

void PremiumChestPopup::Close() { Owner().SetActive(false); }

// The reference points into _chests and holds as long as that vector isn't changed.
const PremiumChestLook& PremiumChestPopup::LookOf(PremiumChestType type) const {
    const auto look = std::ranges::find(_chests, type, &PremiumChestLook::Type);
    if (look == _chests.end()) throw Engine::OutOfRangeError("type", static_cast<long long>(type));
    return *look;
}

void PremiumChestPopup::UpdateUI() {
    const PremiumChestLook& look = LookOf(_premiumChestType);
    // The texts about the abyssal weapon appear under the condition that GetLoot sets for rolling
    // it: a mythic chest and level 30 or more.
    const bool mayHideAbyssalWeapon =
        _premiumChestType == PremiumChestType::Mythic && Services::Instance->Player->Level() >= AbyssalWeaponsLevelRequirement;
    _headerLabel->SetText((mayHideAbyssalWeapon ? _droppedAbyssalMythicLocalizedString : look.Header).Get());
    // The chance is a fraction and the text takes percent: 0.05 becomes 5.
    _contentsLabel->SetText(mayHideAbyssalWeapon ? _abyssalMythicContentLocalizedString.Get(GetAbyssalWeaponChance() * 100)
                                                 : look.Contents.Get(BloodstoneAmount));
    _freeCaption->SetActive(IsOfferFree());
    _costRoot->SetActive(!IsOfferFree());
    // Set for free offers as well, where _costRoot hides it.
    _costLabel->SetText(std::to_string(GetCost(_premiumChestType)));
    for (const PremiumChestLook& chest : _chests) chest.Image->SetActive(chest.Type == _premiumChestType);
    const auto event = _premiumChestType == PremiumChestType::Mythic ? GetAbyssalWeaponEvent() : nullptr;
    _eventRoot->SetActive(static_cast<bool>(event));
    if (event) _eventLabel->SetText(LocalizationHelper::GetLocalizedString("PremiumChestPopup/AbyssalWeaponDropEvent", event->ShownName()));
    _infoButton->SetActive(_premiumChestType != PremiumChestType::Bloodstone);
    UpdateShards({});
}

// The parameter is there for the listener's signature and is ignored; the balance is read afresh,
// which is why UpdateUI can pass an empty value.
void PremiumChestPopup::UpdateShards(CharacterStat) {
    _shardsLabel->SetText(std::to_string(Player::Current()->PremiumCurrency()) + " <sprite=\"Shards\" index=0>");
}

void PremiumChestPopup::OnEnabled() {
    PriorityComponent::OnEnabled();
    // OnDisabled takes this listener off again with the same stat and binding; the two must stay a
    // pair.
    Player::Current()->AddListenerOnCharacterStatChanged(
        CharacterStat::PremiumCurrency, Engine::Bind<&PremiumChestPopup::UpdateShards>(this));
    PlayAppearance(_premiumChestType);
    _timeOpened = Engine::Time::Now();
}

void PremiumChestPopup::OnDisabled() {
    // The player may already be gone when the popup is switched off, so he is checked here, unlike
    // in OnEnabled.
    if (const auto player = Player::Current())
        player->RemoveListenerOnCharacterStatChanged(CharacterStat::PremiumCurrency, Engine::Bind<&PremiumChestPopup::UpdateShards>(this));
    StopLoops();
    // The exchange also forgets the button, so the next selection starts without an old highlight.
    if (const auto button = std::exchange(_selectedButton, nullptr)) Highlight::ShowAtOnce(button, false);
    PriorityComponent::OnDisabled();
}

// --- its sounds ---

void PremiumChestPopup::PlayAppearance(PremiumChestType type) {
    const PremiumChestLook& look = LookOf(type);
    if (look.AppearSound) Engine::Sound::Play(look.AppearSound);
    if (look.LoopSound) Engine::Sound::Play(look.LoopSound);
}

void PremiumChestPopup::PlayOpening(PremiumChestType type) {
    if (const auto& sound = LookOf(type).OpenSound) Engine::Sound::Play(sound);
}

// Goes through all chests, not just the current one: when OpenChest replaces an offer,
// _premiumChestType already names the new chest while the old one's loop is still playing.
void PremiumChestPopup::StopLoops() {
    for (const PremiumChestLook& chest : _chests)
        if (chest.LoopSound) Engine::Sound::Stop(chest.LoopSound);
}

// --- opening it ---

void PremiumChestPopup::TryPayOpen() { TryPay(IsOfferFree() ? 0 : GetCost(_premiumChestType)); }

void PremiumChestPopup::TryPay(int cost) {
    static constexpr double SecondsToLook = 1;
    // Presses in the first second are ignored: one that comes 0.4 seconds after the chest appeared
    // does nothing, so a tap meant for something else doesn't buy it.
    if (!Owner().IsActive() || Engine::Time::Now() - _timeOpened < SecondsToLook) return;
    const Purchase chest{
        ResourceType::Shards, cost, std::string(Engine::EnumName(_premiumChestType)) + " Premium Chest", "Premium Chest Purchase"};
    // Checked before any loot is made, so a player who is short of shards doesn't use up a chest.
    // A free one costs 0 and passes with an empty purse.
    if (!chest.CanPay()) return IapShopView::OfferShards();
    try {
        PayAndOpen(chest);
    } catch (...) {
        ::Util::Analytics::LogCurrentExceptionToCrashlytics();
        ::UIManager::Current()->ConfirmPopup->Tell(LocalizationHelper::GetLocalizedString("PremiumChest/Error"));
    }
}

// The bag is spawned before the price is taken: if making the loot or the bag throws, TryPay
// reports it and no shards are gone. The save follows the payment and the date, so it contains
// both.
void PremiumChestPopup::PayAndOpen(const Purchase& chest) {
    const PremiumChestType type = _premiumChestType;
    const auto bags = LootBagManager::Instance;
    const auto saves = ::Core::SaveManager::Instance;
    const auto bag =
        bags->SpawnLootBag(bags->GetSuggestedLootBagSpawnPosition(), GetLoot(type), LootBagManager::MaxLifetimeInSeconds, type);
    chest.Pay();
    if (type == PremiumChestType::Bloodstone) saves->SaveDataDTO->lastBloodstonePremiumChestOpenedDate = Engine::DateTime::Now();
    if (::Core::SaveManager::AutoSaveEnabled()) saves->SaveData(false, true);
    // Closing stops the waiting loop through OnDisabled. The opening sound comes afterwards and
    // isn't touched by that, as StopLoops deals with LoopSound alone.
    Close();
    bag->OpenInPopup();
    PlayOpening(type);
}

// --- its other buttons ---

void PremiumChestPopup::QueryDestroyChest() {
    ::UIManager::Current()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("PremiumChest/ConfirmDestroy"),
        {this,
            [this](bool yes) {
                if (!yes) return;
                if (_destroySound) Engine::Sound::Play(_destroySound);
                // No loot was drawn for this offer, so the chest count stays as it was.
                Close();
            }},
        LocalizationHelper::GetLocalizedString("PremiumChest/Leave"), ConfirmPopup::CancelLocalizedString().Get(), ConfirmButtonStyle::Red);
}

void PremiumChestPopup::infoButtonPressed() {
    ::UIManager::Current()->ConfirmPopup->QueryInput(LocalizationHelper::GetLocalizedString("PremiumChest/Info"), {}, "",
        ConfirmPopup::OkLocalizedString().Get(), ConfirmButtonStyle::Green, 0, ConfirmPopupTextStyle::Merriweather);
}

void PremiumChestPopup::OpenStore() { IapShopView::OpenAt(IapShopView::Shards); }

// --- keys and gamepads ---

bool PremiumChestPopup::IsLessonExplaining() {
    using enum Tutorials::TutorialID;
    return TutorialBase::IsShowingAny({PremiumChestTutorialStep1, PremiumChestTutorialStep2, PremiumChestTutorialStep3});
}

// The index runs row by row: row 1, column 0 is button 2. An inactive target leaves the old
// selection in place. Without a gamepad the position is remembered but no button is held, so
// OnFrame can resume there once a gamepad is used.
void PremiumChestPopup::Select(int row, int column) {
    const auto& button = _buttons[static_cast<std::size_t>(row * Columns + column)];
    if (!button->IsActive()) return;
    _selectedRow = row;
    _selectedCol = column;
    if (_selectedButton && _selectedButton != button) Highlight::Show(_selectedButton, false);
    _selectedButton = GameInput::IsUsingGamepad() ? button : nullptr;
    if (_selectedButton) Highlight::Show(_selectedButton, true);
}

// The order of the checks sets what is allowed: during the first three lessons nothing, during the
// fourth just paying, so the player can't cancel his way out of it. Cancelling works without a
// gamepad; everything after it needs one.
void PremiumChestPopup::OnFrame() {
    if (!GameInput::Instance || !HasInput() || IsLessonExplaining()) return;
    if (TutorialBase::IsShowingAny({Tutorials::TutorialID::PremiumChestTutorialStep4})) {
        if (GameInput::WasSubmitted()) TryPayOpen();
        return;
    }
    if (GameInput::WasCancelled()) {
        // The press is used up before closing, so that it doesn't cancel something else as well.
        InputExtensions::Consume(GameInput::Instance->UICancelAction());
        return Close();
    }
    if (!GameInput::IsUsingGamepad()) return;
    if (!_selectedButton) Select(_selectedRow, _selectedCol);  // he took the gamepad just now
    Engine::Vector2 direction;
    if (GameInput::Instance->TryGetNavigationDirection(direction)) {
        // Up and down win over left and right: a stick at (0.7, 0.9) moves to row 0. A change of
        // row starts at column 0, while holding up in row 0 keeps the column.
        if (std::abs(direction.Y) > 0.5f) {
            const int row = direction.Y > 0 ? 0 : 1;
            if (row != _selectedRow) Select(row, 0);
        } else if (std::abs(direction.X) > 0.5f) Select(_selectedRow, direction.X > 0 ? 1 : 0);
    }
    if (GameInput::WasSubmitted() && _selectedButton)
        ::Util::ExtensionMethods::InteractableExtensionMethods::Click(_selectedButton->Get<Engine::Button>());
}

}

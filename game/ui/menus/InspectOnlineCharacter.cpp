/*
 * Shows another player's character, or one's own, with figure, equipment, record and title, and
 * offers to block, report or challenge that player. OpenUserId asks the backend, OpenPage fills
 * the page from the answer, and the page becomes visible only once the figure has loaded. Both the
 * request and the loading take time, so _visit is raised on each opening and closing, and whatever
 * comes back with an older number is dropped. _lastOpenUserData holds the record on display; the
 * buttons and the title list work on it, so it must be set before they are used.
 */
#include "game/ui/menus/InspectOnlineCharacter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/UiText.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/UserData.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterTables.h"
#include "game/character/OnlinePlayer.h"
#include "game/core/Analytics.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/input/GameInput.h"
#include "game/items/HeldInHand.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/PvpPanel.h"
#include "game/ui/online/TitleManager.h"
#include "game/util/RuntimeRenderTexture.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

REFLECT(UI::InspectOnlineCharacter, ControllerSupport::PriorityComponent)
    FIELD(_onlinePlayer)
    FIELD(_figureImage)
    FIELD(_equipmentSlots)
    FIELD(_muteButton)
    FIELD(_reportButton)
    FIELD(_friendlyChallengeButton)
    FIELD(_muteLabel)
    FIELD(_nameLabel)
    FIELD(_levelLabel)
    FIELD(_rankLabel)
    FIELD(_seasonWinsLabel)
    FIELD(_seasonLossesLabel)
    FIELD(_seasonWinRateLabel)
    FIELD(_lifetimeWinsAndHoursOnRecordLabel)
    FIELD(_titleLabel)
    FIELD(_clanLabel)
    FIELD(_thisIsYouText)
    FIELD(_playerTitleDropdown)
    FIELD(_updatingTitleLocalizedString)
    FIELD(_levelLocalizedString)
    FIELD(_rankLocalizedString)
    FIELD(_winsLocalizedString)
    FIELD(_lossesLocalizedString)
    FIELD(_winRateLocalizedString)
    FIELD(_lifetimeWinsLocalizedString)
    FIELD(_titleLocalizedString)
    FIELD(_clanLocalizedString)
    FIELD(_noneTitleOrClanLocalizedString)
    FIELD(_failedToSetTitleLocalizedString)
    FIELD(_canOnlyReportOnceLocalizedString)
    FIELD(_confirmReportPlayerLocalizedString)
    FIELD(_playerReportedSuccessfullyLocalizedString)
    FIELD(_playerReportFailedLocalizedString)
    FIELD(_unblockPlayerLocalizedString)
    FIELD(_blockPlayerLocalizedString)
    FIELD(_blockLocalizedString)
    FIELD(_unblockLocalizedString)
    FIELD(_noCharacterLocalizedString)
    FIELD(_canNotSendFriendlyChallengeLocalizedString)
    FIELD(_canNotSendFriendlyChallengeInDungeonLocalizedString)
    OPERATION(CloseButtonPressed)
    OPERATION(ReportPlayerButtonPressed)
    OPERATION(BlockButtonPressed)
    OPERATION(FriendlyChallengePressed)
    OPERATION(TurnClockwise)
    OPERATION(TurnCounterClockwise)
END

namespace UI {

using ::Backend::BlockedPlayersManager;
using ::Backend::FailureType;
using ::Backend::FirebaseWrapper;
using ::Backend::OnlineCharacterDTO;
using ::Backend::UserData;
using ::Util::Analytics;
using ::Util::CustomPrefs;

static ConfirmPopup& Popup() { return *GlobalCanvas::Instance->ConfirmPopup(); }
static void Notice(const std::string& text) { ConfirmPopup::ShowNotice(text, ConfirmPopupTextStyle::Merriweather); }

// --- opening and closing ---

void InspectOnlineCharacter::OpenUserId(const std::string& uid, bool isLocalPlayer, bool canFriendlyChallenge) {
    // Each request remembers its own number. If the player closes the page or opens someone else
    // before the answer comes, the numbers differ and the late answer must touch neither the page
    // nor _opening, which may by then belong to the newer visit.
    const int visit = ++_visit;
    _canFriendlyChallenge = canFriendlyChallenge;
    const auto onAnswer = [this, isLocalPlayer, visit](const Engine::Shared<UserData>& user, const OnlineCharacterDTO& character) {
        if (visit == _visit) OpenPage(user, character, isLocalPlayer);
    };
    const auto onFailed = [this, visit](FailureType type, const std::string&) {
        if (visit != _visit) return;
        _opening.Hide();
        // Only a soft failure is explained to the player; for other types _opening just goes away.
        if (type == FailureType::Soft) Notice(_noCharacterLocalizedString.Get());
    };
    // Shown before the request is made, so that even an immediate answer finds it there to hide.
    _opening.Show();
    FirebaseWrapper::Instance->GetLatestCharacterAndUserDataForUserID(uid, {this, onAnswer}, {this, onFailed});
}

// Whatever a stranger's record does, the game must go on.
Engine::Task<> InspectOnlineCharacter::OpenPage(Engine::Shared<UserData> user, OnlineCharacterDTO character, bool isLocalPlayer) {
    const int visit = _visit;
    bool isShown = false;
    try {
        // ShowFacts and the methods it calls read the record from this member, so it comes first.
        _lastOpenUserData = user;
        ShowFacts(isLocalPlayer, character.Experience);
        LoadEquipment(character);
        co_await ShowFigure(character);
        // Reached only if nothing above has thrown. The outcome is carried out of the try block in
        // a flag because C++ allows no co_await inside a catch handler, and a failed opening has
        // to await ClosePage.
        isShown = true;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    if (visit != _visit) co_return;  // closed meanwhile
    _opening.Hide();
    if (isShown) Owner().SetActive(true);
    else co_await ClosePage();
}

void InspectOnlineCharacter::CloseButtonPressed() {
    // Makes a pending answer or a figure that is still loading outdated, so that it can't bring
    // the page back after it was closed.
    ++_visit;
    _opening.Hide();
    ClosePage();
}

// It closes even when the figure can't be cleaned up.
Engine::Task<> InspectOnlineCharacter::ClosePage() {
    // An active figure is the sign that loading has at least begun, so one that was never switched
    // on needs no reset. The page itself stays until the reset is over.
    if (_onlinePlayer && _onlinePlayer->Owner().IsActive()) {
        try {
            co_await _onlinePlayer->ResetOnlinePlayer();
        } catch (...) {
            Analytics::LogCurrentExceptionToCrashlytics();
        }
        _onlinePlayer->Owner().SetActive(false);
    }
    Owner().SetActive(false);
}

void InspectOnlineCharacter::OnFrame() {
    if (!HasInput() || !::ControllerSupport::GameInput::WasCancelled()) return;
    // Cancel closes one layer at a time: first an open title list, and only with the next press
    // the page.
    if (_playerTitleDropdown->IsOpen()) _playerTitleDropdown->Close();
    else CloseButtonPressed();
}

void InspectOnlineCharacter::ShowFacts(bool isLocalPlayer, int experience) {
    const UserData& user = *_lastOpenUserData;
    _muteButton->Owner().SetActive(!isLocalPlayer);
    _reportButton->Owner().SetActive(!isLocalPlayer);
    // Nobody can challenge himself, so the caller's permission counts only for other players.
    _friendlyChallengeButton->Owner().SetActive(_canFriendlyChallenge && !isLocalPlayer);
    _thisIsYouText->Owner().SetActive(isLocalPlayer);
    ShowBlockCaption();

    _nameLabel->SetText(::Util::ExtensionMethods::StringExtensions::NoParse(user.displayName));
    _levelLabel->SetText(_levelLocalizedString.Get(::Character::Experience::GetLevelFromTotalExperience(experience, false)));
    _rankLabel->SetText(_rankLocalizedString.Get(user.lastSeasonRating / 5));
    _seasonWinsLabel->SetText(_winsLocalizedString.Get(user.wins));
    _seasonLossesLabel->SetText(_lossesLocalizedString.Get(user.losses));
    const int fights = user.wins + user.losses;
    // With 3 wins and 1 loss this is 100 * 3 / 4 = 75. Without any fights the rate is given as 0
    // rather than divided by zero.
    _seasonWinRateLabel->SetText(
        _winRateLocalizedString.Get(fights > 0 ? 100 * static_cast<float>(user.wins) / static_cast<float>(fights) : 0.0f));
    _lifetimeWinsAndHoursOnRecordLabel->SetText(_lifetimeWinsLocalizedString.Get(user.totalWins));
    _clanLabel->SetText(_clanLocalizedString.Get(_noneTitleOrClanLocalizedString.Get()));
    ShowTitle(Chat::TitleManager::ShownTitle(user.activeTitle), _titleLabel);
    // Others' titles are plain text; the player's own stands in the dropdown, where he can change
    // it. Exactly one of the two is active.
    _titleLabel->Owner().SetActive(!isLocalPlayer);
    _playerTitleDropdown->Owner().SetActive(isLocalPlayer);
    if (isLocalPlayer) RebuildTitles();
}

// --- the character ---

Engine::Ref<::Character::HumanoidPuppetController> InspectOnlineCharacter::Figure() const {
    // Callers make sure that _onlinePlayer is there.
    return Engine::RefCast<::Character::HumanoidPuppetController>(_onlinePlayer->PuppetController());
}

Engine::Task<> InspectOnlineCharacter::ShowFigure(OnlineCharacterDTO character) {
    // A missing figure isn't a failure: OpenPage goes on and shows the page without it.
    if (!_onlinePlayer) co_return;
    // The record was taken by value, so this changes only the copy the figure is loaded from.
    character.CharacterAppearanceData._startLookDirection = {1, -1, 0};
    // Switched on before loading, so that ClosePage also resets a figure whose loading broke off
    // halfway.
    _onlinePlayer->Owner().SetActive(true);
    co_await _onlinePlayer->LoadFromOnlineCharacterDTO(character);
    _onlinePlayer->CharacterUnsheatheWeapons(::HeldInHand::Left);
    _onlinePlayer->CharacterUnsheatheWeapons(::HeldInHand::Right);
    ::Util::RuntimeRenderTexture::ApplyTo(*_figureImage, Figure()->Owner().FindBelow<::Util::RuntimeRenderTexture>(true)->RenderTexture());
}

// Without a figure there is nothing to turn.
void InspectOnlineCharacter::TurnClockwise() {
    if (_onlinePlayer) Figure()->TurnClockwise();
}
void InspectOnlineCharacter::TurnCounterClockwise() {
    if (_onlinePlayer) Figure()->TurnCounterClockwise();
}

// What his game sent, also what he couldn't wear.
void InspectOnlineCharacter::LoadEquipment(const OnlineCharacterDTO& character) {
    using OwnedItem = Engine::Shared<PersistentItem>;
    // The list itself may be absent, and entries that are empty or have no item behind them are
    // passed over. The first match wins; without one the slot stays empty. Equipment and relics
    // are searched alike.
    const auto inSlot = [](const SaveList<OwnedItem>& items, ::ItemSlotType slot) {
        if (items)
            for (const OwnedItem& item : *items)
                if (item && item->item && item->equippedInSlot == slot) return item;
        return OwnedItem();
    };
    for (const auto& slot : _equipmentSlots) {
        slot->SetItem(inSlot(character.Equipment, slot->ItemSlotType()), character.CharacterAppearanceData._gender, nullptr,
            {this, &InspectOnlineCharacter::OnEquippedItemClicked});
        // Of a relic only its presence matters here: it sets the icon flag, while the slot goes on
        // holding the piece of equipment.
        slot->SetVisualsOverridenIconEnabled(static_cast<bool>(inSlot(character.Relics, slot->ItemSlotType())));
    }
}

void InspectOnlineCharacter::OnEquippedItemClicked(Engine::Ref<InventoryItem> icon) {
    if (!icon->GetItem() || !_onlinePlayer) return;
    const auto popup = ::Services::Instance->UIManager()->CompareItemPopup;
    // The item is shown as the inspected character sees it, which is why a click without
    // _onlinePlayer does nothing. The callback is empty, so no action comes back to this page.
    if (popup) popup->InspectItem(icon->GetItem(), _onlinePlayer, CompareEntryContext::GenericInspect, {}, false);
}

// --- titles ---

void InspectOnlineCharacter::ShowTitle(const std::string& title, const Engine::Ref<Engine::UiText>& label) const {
    label->SetText(_titleLocalizedString.Get(title.empty() ? _noneTitleOrClanLocalizedString.Get() : title));
}

void InspectOnlineCharacter::RebuildTitles() {
    _playerTitleDropdown->Close();
    // The none option has a negative index. Its own text is replaced by an empty title, so that
    // ShowTitle writes the same words for it as for another player without a title.
    _playerTitleDropdown->OnSelectedLabelChanged = {this, [this](const std::string& title, const Engine::Ref<Engine::UiText>& label) {
                                                        ShowTitle(_playerTitleDropdown->SelectedIndex() < 0 ? "" : title, label);
                                                    }};
    _playerTitleDropdown->OnValueChanged = {this, &InspectOnlineCharacter::ChooseTitle};
    _playerTitleDropdown->RemoveAllDropdownOptions();
    _playerTitleDropdown->AddNoneOption();
    // Options are added in the order of the titles, so an option's index is also the index into
    // the record. ChooseTitle relies on this to get back the stored title instead of the shown
    // one.
    for (const std::string& title : _lastOpenUserData->titles)
        _playerTitleDropdown->AddDropdownOption(Chat::TitleManager::ShownTitle(title));
    SelectActiveTitle();
}

void InspectOnlineCharacter::SelectActiveTitle() {
    const auto& titles = _lastOpenUserData->titles;
    // Searching from the back makes a missing title come out as the none option. With titles A, B,
    // C and B active, rend - active is 2, giving index 1; if nothing matches it is 0, giving -1.
    // Of equal titles the last is selected.
    const auto active = std::find(titles.rbegin(), titles.rend(), _lastOpenUserData->activeTitle);
    // Without notification, as this only mirrors the record and must not start a request through
    // ChooseTitle.
    _playerTitleDropdown->SetValueWithoutNotify(static_cast<int>(titles.rend() - active) - 1);
}

void InspectOnlineCharacter::ChooseTitle(int index) {
    // Held by the answer's handler, so the new title is written to the record it was requested
    // for, even if the page shows another by then.
    const auto user = _lastOpenUserData;
    const std::string title = index < 0 ? "" : user->titles.at(static_cast<std::size_t>(index));
    if (title == user->activeTitle) return;
    const auto onDone = [user, title] {
        // The record changes only on success. After a failure it still has the old title, and
        // SelectActiveTitle puts the dropdown back to that.
        user->activeTitle = title;
        GlobalCanvas::Instance->HideLoadingWindow();
    };
    const auto onFailed = [this](FailureType type, const std::string& error) {
        GlobalCanvas::Instance->HideLoadingWindow();
        SelectActiveTitle();
        Notice(_failedToSetTitleLocalizedString.Get(ReasonForPlayer(type, error)));
    };
    GlobalCanvas::Instance->ShowLoadingWindow(_updatingTitleLocalizedString.Get());
    FirebaseWrapper::Instance->SetActiveTitle(title, {this, onDone}, {this, onFailed});
}

// --- players one would rather not meet ---

static std::string ReportedKey(const UserData& user) { return "reported_player_" + user.uid; }

void InspectOnlineCharacter::ReportPlayerButtonPressed() {
    // Looked up before the question is asked, so a player who has already reported this uid isn't
    // asked to confirm in vain.
    if (CustomPrefs::GetBool(ReportedKey(*_lastOpenUserData))) return Notice(_canOnlyReportOnceLocalizedString.Get());
    const auto report = [this](bool isSure) {
        if (isSure) Report();
    };
    Popup().QueryInput(_confirmReportPlayerLocalizedString.Get(), {this, report});
}

void InspectOnlineCharacter::Report() {
    // Keeps the reported player's record, so the mark goes to him whoever is on display when the
    // answer comes. It is set only on success; after a failure he can be reported again.
    const auto onDone = [this, user = _lastOpenUserData] {
        GlobalCanvas::Instance->HideLoadingWindow();
        CustomPrefs::SetBool(ReportedKey(*user), true);
        CustomPrefs::Save();
        Notice(_playerReportedSuccessfullyLocalizedString.Get());
    };
    const auto onFailed = [this](FailureType type, const std::string& error) {
        GlobalCanvas::Instance->HideLoadingWindow();
        Notice(_playerReportFailedLocalizedString.Get(ReasonForPlayer(type, error)));
    };
    GlobalCanvas::Instance->ShowLoadingWindow();
    FirebaseWrapper::Instance->ReportPlayer(_lastOpenUserData->uid, {this, onDone}, {this, onFailed});
}

void InspectOnlineCharacter::ShowBlockCaption() {
    _muteLabel->SetText(
        (BlockedPlayersManager::IsPlayerBlocked(_lastOpenUserData->uid) ? _unblockLocalizedString : _blockLocalizedString).Get());
}

void InspectOnlineCharacter::BlockButtonPressed() {
    const std::string uid = _lastOpenUserData->uid;
    // Taken when the button is pressed and used for both the question and the deed, so that what
    // is done is what the player agreed to.
    const bool isBlocked = BlockedPlayersManager::IsPlayerBlocked(uid);
    const auto change = [this, uid, isBlocked](bool isSure) {
        if (!isSure) return;
        isBlocked ? BlockedPlayersManager::UnblockPlayer(uid) : BlockedPlayersManager::BlockPlayer(uid);
        // The caption is read from the block list, so it is renewed after the change.
        ShowBlockCaption();
    };
    Popup().QueryInput((isBlocked ? _unblockPlayerLocalizedString : _blockPlayerLocalizedString).Get(), {this, change});
}

void InspectOnlineCharacter::FriendlyChallengePressed() {
    // Tested before the dungeon, so someone to whom both apply gets the general notice.
    if (::Battles::BattleController::IsDuelUnderWay() || FirebaseWrapper::Instance->IsSubscribedToActiveMatches())
        return Notice(_canNotSendFriendlyChallengeLocalizedString.Get());
    if (::World::Dungeons::DungeonManager::IsInDungeon()) return Notice(_canNotSendFriendlyChallengeInDungeonLocalizedString.Get());
    ::UIManager::Current()->ChatView->PvpPanel()->SendFriendlyChallengeAsync(_lastOpenUserData->uid);
}

}

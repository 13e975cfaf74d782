#include "game/ui/menus/InspectOnlineCharacter.h"

#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/UiText.h"
#include "game/backend/BlockedPlayersManager.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/UserData.h"
#include "game/character/CharacterTables.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/input/GameInput.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/SimpleDropdown.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InventoryCell.h"
#include "game/util/RuntimeRenderTexture.h"
#include "game/util/StringExtensions.h"

#include <algorithm>

REFLECT(UI::InspectOnlineCharacter, ControllerSupport::PriorityComponent)
    FIELD(_figure)
    FIELD(_figureImage)
    FIELD(_equipmentSlots)
    FIELD(_muteButton)
    FIELD(_reportButton)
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
    OPERATION(CloseButtonPressed)
    OPERATION(ReportPlayerButtonPressed)
    OPERATION(BlockButtonPressed)
    OPERATION(TurnClockwise)
    OPERATION(TurnCounterClockwise)
END

namespace UI {

using ::Backend::BlockedPlayersManager;
using ::Backend::FailureType;
using ::Backend::FirebaseWrapper;
using ::Backend::OnlineCharacterDTO;
using ::Backend::UserData;
using ::Util::CustomPrefs;

static ConfirmPopup& Popup() { return *GlobalCanvas::Instance->ConfirmPopup(); }
static void Notice(const std::string& text) { ConfirmPopup::ShowNotice(text, ConfirmPopupTextStyle::Merriweather); }

// --- opening and closing ---

void InspectOnlineCharacter::OpenUserId(const std::string& uid, bool isLocalPlayer) {
    const auto onAnswer = [this, isLocalPlayer](const Engine::Shared<UserData>& user, const OnlineCharacterDTO& character) {
        GlobalCanvas::Instance->HideLoadingWindow();
        Show(user, character, isLocalPlayer);
    };
    const auto onFailed = [](FailureType, const std::string&) { GlobalCanvas::Instance->HideLoadingWindow(); };
    GlobalCanvas::Instance->ShowLoadingWindow();
    FirebaseWrapper::Instance->GetLatestCharacterAndUserDataForUserID(uid, {this, onAnswer}, {this, onFailed});
}

void InspectOnlineCharacter::CloseButtonPressed() {
    ShowFigure(false);
    Owner().SetActive(false);
}

void InspectOnlineCharacter::OnFrame() {
    if (HasInput() && ::ControllerSupport::GameInput::WasCancelled()) CloseButtonPressed();
}

void InspectOnlineCharacter::Show(Engine::Shared<UserData> user, const OnlineCharacterDTO& character, bool isLocalPlayer) {
    _lastOpenUserData = user;
    _muteButton->Owner().SetActive(!isLocalPlayer);
    _reportButton->Owner().SetActive(!isLocalPlayer);
    _thisIsYouText->Owner().SetActive(isLocalPlayer);
    ShowBlockCaption();

    _nameLabel->SetText(::Util::ExtensionMethods::StringExtensions::NoParse(user->displayName));
    _levelLabel->SetText(_levelLocalizedString.Get(::Character::Experience::GetLevelFromTotalExperience(character.Experience, false)));
    _rankLabel->SetText(_rankLocalizedString.Get(user->lastSeasonRating / 5));
    _seasonWinsLabel->SetText(_winsLocalizedString.Get(user->wins));
    _seasonLossesLabel->SetText(_lossesLocalizedString.Get(user->losses));
    const int fights = user->wins + user->losses;
    _seasonWinRateLabel->SetText(
        _winRateLocalizedString.Get(fights > 0 ? 100 * static_cast<float>(user->wins) / static_cast<float>(fights) : 0.0f));
    _lifetimeWinsAndHoursOnRecordLabel->SetText(_lifetimeWinsLocalizedString.Get(user->totalWins));
    _clanLabel->SetText(_clanLocalizedString.Get(_noneTitleOrClanLocalizedString.Get()));
    ShowTitle(user->activeTitle, _titleLabel);
    _titleLabel->Owner().SetActive(!isLocalPlayer);
    _playerTitleDropdown->Owner().SetActive(isLocalPlayer);
    if (isLocalPlayer) RebuildTitles();

    LoadEquipment(character);
    if (_figure) {
        _figure->HideHelmet = character.HideHelmet;
        _figure->LoadCharacterAppearanceData(character.CharacterAppearanceData);
    }
    ShowFigure(true);
    Owner().SetActive(true);
}

// --- the character ---

void InspectOnlineCharacter::ShowFigure(bool isShown) {
    if (!_figure) return;
    _figure->Owner().SetActive(isShown);
    if (!isShown) return;
    _figure->LeftWeaponSheathed = _figure->RightWeaponSheathed = false;
    _figure->SetLookDirection(::Character::LookDirection::SouthEast);
    ::Util::RuntimeRenderTexture::ApplyTo(*_figureImage, _figure->Owner().FindBelow<::Util::RuntimeRenderTexture>(true)->RenderTexture());
}

void InspectOnlineCharacter::TurnClockwise() { _figure->TurnClockwise(); }
void InspectOnlineCharacter::TurnCounterClockwise() { _figure->TurnCounterClockwise(); }

void InspectOnlineCharacter::LoadEquipment(const OnlineCharacterDTO& character) {
    for (const auto& slot : _equipmentSlots) {
        const auto item = std::find_if(character.Equipment->begin(), character.Equipment->end(),
            [&](const auto& one) { return one->equippedInSlot == slot->ItemSlotType(); });
        slot->SetItem(item == character.Equipment->end() ? nullptr : *item, character.CharacterAppearanceData._gender, nullptr,
            {this, &InspectOnlineCharacter::OnEquippedItemClicked});
        const auto& relics = character.Relics;
        slot->SetVisualsOverridenIconEnabled(relics &&
            std::any_of(relics->begin(), relics->end(), [&](const auto& relic) { return relic->equippedInSlot == slot->ItemSlotType(); }));
    }
}

void InspectOnlineCharacter::OnEquippedItemClicked(Engine::Ref<InventoryItem> icon) {
    const auto popup = ::Services::Instance->UIManager()->CompareItemPopup;
    if (icon->GetItem() && popup)
        popup->InspectItem(icon->GetItem(), ::Character::Player::Current(), CompareEntryContext::GenericInspect, {}, false);
}

// --- titles ---

void InspectOnlineCharacter::ShowTitle(const std::string& title, const Engine::Ref<Engine::UiText>& label) const {
    label->SetText(_titleLocalizedString.Get(title.empty() ? _noneTitleOrClanLocalizedString.Get() : title));
}

void InspectOnlineCharacter::RebuildTitles() {
    _playerTitleDropdown->Close();
    _playerTitleDropdown->OnSelectedLabelChanged = {this, [this](const std::string& title, const Engine::Ref<Engine::UiText>& label) {
                                                        ShowTitle(_playerTitleDropdown->SelectedIndex() < 0 ? "" : title, label);
                                                    }};
    _playerTitleDropdown->OnValueChanged = {this, &InspectOnlineCharacter::ChooseTitle};
    _playerTitleDropdown->RemoveAllDropdownOptions();
    _playerTitleDropdown->AddNoneOption();
    for (const std::string& title : _lastOpenUserData->titles) _playerTitleDropdown->AddDropdownOption(title);
    SelectActiveTitle();
}

void InspectOnlineCharacter::SelectActiveTitle() {
    const auto& titles = _lastOpenUserData->titles;
    const auto active = std::find(titles.rbegin(), titles.rend(), _lastOpenUserData->activeTitle);
    _playerTitleDropdown->SetValueWithoutNotify(static_cast<int>(titles.rend() - active) - 1);
}

void InspectOnlineCharacter::ChooseTitle(int index) {
    const auto user = _lastOpenUserData;
    const std::string title = index < 0 ? "" : user->titles.at(static_cast<std::size_t>(index));
    if (title == user->activeTitle) return;
    const auto onDone = [user, title] {
        user->activeTitle = title;
        GlobalCanvas::Instance->HideLoadingWindow();
    };
    const auto onFailed = [this](FailureType, const std::string& error) {
        GlobalCanvas::Instance->HideLoadingWindow();
        SelectActiveTitle();
        Notice(_failedToSetTitleLocalizedString.Get(error));
    };
    GlobalCanvas::Instance->ShowLoadingWindow(_updatingTitleLocalizedString.Get());
    FirebaseWrapper::Instance->SetActiveTitle(title, {this, onDone}, {this, onFailed});
}

// --- players one would rather not meet ---

static std::string ReportedKey(const UserData& user) { return "reported_player_" + user.uid; }

void InspectOnlineCharacter::ReportPlayerButtonPressed() {
    if (CustomPrefs::GetBool(ReportedKey(*_lastOpenUserData))) return Notice(_canOnlyReportOnceLocalizedString.Get());
    const auto report = [this](bool isSure) {
        if (isSure) Report();
    };
    Popup().QueryInput(_confirmReportPlayerLocalizedString.Get(), {this, report});
}

void InspectOnlineCharacter::Report() {
    const auto onDone = [this, user = _lastOpenUserData] {
        GlobalCanvas::Instance->HideLoadingWindow();
        CustomPrefs::SetBool(ReportedKey(*user), true);
        CustomPrefs::Save();
        Notice(_playerReportedSuccessfullyLocalizedString.Get());
    };
    const auto onFailed = [this](FailureType, const std::string& error) {
        GlobalCanvas::Instance->HideLoadingWindow();
        Notice(_playerReportFailedLocalizedString.Get(error));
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
    const bool isBlocked = BlockedPlayersManager::IsPlayerBlocked(uid);
    const auto change = [this, uid, isBlocked](bool isSure) {
        if (!isSure) return;
        isBlocked ? BlockedPlayersManager::UnblockPlayer(uid) : BlockedPlayersManager::BlockPlayer(uid);
        ShowBlockCaption();
    };
    Popup().QueryInput((isBlocked ? _unblockPlayerLocalizedString : _blockPlayerLocalizedString).Get(), {this, change});
}

}

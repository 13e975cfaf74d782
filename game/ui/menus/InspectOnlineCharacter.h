/*
 * Declares a page that opens for a user id and shows that player's facts, figure, gear and title.
 * OpenUserId, the button handlers and OnFrame are the ways in; the steps behind them are private.
 * OpenPage, ShowFigure and ClosePage return tasks, so work of theirs may still be under way when
 * the page closes, and _visit is the state kept for that case.
 */
#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Task.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/LoadingWindowScope.h"

#include <string>
#include <vector>

class PersistentItem;
namespace Backend {
// A declaration is enough although OpenPage takes this by value, since a function may be declared
// with an incomplete type. Code that defines or calls it needs the full definition.
class OnlineCharacterDTO;
struct UserData;
}
namespace Character {
class HumanoidPuppetController;
class OnlinePlayer;
}
namespace Engine {
class Button;
class Object;
class RawImage;
class UiText;
}

namespace UI {

class InventoryEquipmentSlot;
class InventoryItem;
class SimpleDropdown;

// Who another player is: what he wears, how he fights, his title. He can be challenged, reported, and blocked. For the player himself it
// is where he chooses his title.
class InspectOnlineCharacter : public ControllerSupport::PriorityComponent {
public:
    // Asks the server first; without an answer nothing opens.
    void OpenUserId(const std::string& uid, bool isLocalPlayer, bool canFriendlyChallenge);
    void CloseButtonPressed();
    void ReportPlayerButtonPressed();
    void BlockButtonPressed();
    void FriendlyChallengePressed();
    void TurnClockwise();
    void TurnCounterClockwise();

protected:
    void OnFrame() override;

private:
    // The character comes by value and the user as a shared handle. A task can go on after its
    // caller's locals are gone, so a plain reference could dangle by then.
    Engine::Task<> OpenPage(Engine::Shared<::Backend::UserData> user, ::Backend::OnlineCharacterDTO character, bool isLocalPlayer);
    void ShowFacts(bool isLocalPlayer, int experience);
    Engine::Task<> ShowFigure(::Backend::OnlineCharacterDTO character);
    Engine::Task<> ClosePage();
    Engine::Ref<::Character::HumanoidPuppetController> Figure() const;
    // A reference will do here, unlike in the tasks: this is a plain call that ends before its
    // caller goes on.
    void LoadEquipment(const ::Backend::OnlineCharacterDTO& character);
    void OnEquippedItemClicked(Engine::Ref<InventoryItem> icon);
    void RebuildTitles();
    void SelectActiveTitle();
    void ShowTitle(const std::string& title, const Engine::Ref<Engine::UiText>& label) const;
    void ChooseTitle(int index);
    void Report();
    void ShowBlockCaption();

    Engine::Ref<::Character::OnlinePlayer> _onlinePlayer;
    Engine::Ref<Engine::RawImage> _figureImage;
    // Each slot carries its own ItemSlotType, so a piece can be matched by that rather than by its
    // position in this list.
    std::vector<Engine::Ref<InventoryEquipmentSlot>> _equipmentSlots;
    Engine::Ref<Engine::Button> _muteButton, _reportButton, _friendlyChallengeButton;
    Engine::Ref<Engine::UiText> _muteLabel, _nameLabel, _levelLabel, _rankLabel, _seasonWinsLabel, _seasonLossesLabel, _seasonWinRateLabel,
        _lifetimeWinsAndHoursOnRecordLabel, _titleLabel, _clanLabel, _thisIsYouText;
    Engine::Ref<SimpleDropdown> _playerTitleDropdown;
    Engine::LocalizedString _updatingTitleLocalizedString, _levelLocalizedString, _rankLocalizedString, _winsLocalizedString,
        _lossesLocalizedString, _winRateLocalizedString, _lifetimeWinsLocalizedString, _titleLocalizedString, _clanLocalizedString,
        _noneTitleOrClanLocalizedString, _failedToSetTitleLocalizedString, _canOnlyReportOnceLocalizedString,
        _confirmReportPlayerLocalizedString, _playerReportedSuccessfullyLocalizedString, _playerReportFailedLocalizedString,
        _unblockPlayerLocalizedString, _blockPlayerLocalizedString, _blockLocalizedString, _unblockLocalizedString,
        _canNotSendFriendlyChallengeLocalizedString, _canNotSendFriendlyChallengeInDungeonLocalizedString, _noCharacterLocalizedString;

    Engine::Shared<::Backend::UserData> _lastOpenUserData;
    bool _canFriendlyChallenge = false;
    int _visit = 0;  // whoever closes the page calls off what still loads for it
    LoadingWindowScope _opening;

    REFLECTED
};

}

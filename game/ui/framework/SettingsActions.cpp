// Saving, leaving and the account: the actions of the settings tab.
#include "engine/object/Application.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/backend/FailureType.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/LookDirection.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/core/save/AutomaticBackup.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/IapManager.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/Redeem.h"
#include "game/ui/framework/SettingsView.h"
#include "game/world/areas/MaridMonument.h"

namespace UI {

using ::Core::SaveManager;
using ::World::Dungeons::DungeonManager;
using Engine::DateTime;

static constexpr float LeaveFade = 0.5f;
// Longest wait for the backup in LeaveRoutine. Once it is over the game leaves even if the sending
// is still running.
static constexpr double MostSecondsForBackup = 3;

static ConfirmPopup& Popup() { return *::Services::Instance->UIManager()->ConfirmPopup; }

// While this holds, SaveRoutine refuses to save, SaveAndLeave leaves without trying to, and the
// questions before leaving use their dungeon wording.
bool SettingsView::IsInUnsafeDungeonRoom() { return DungeonManager::IsInDungeon() && !DungeonManager::IsInSafeRoom(); }

// --- saving ---

void SettingsView::SaveGame() {
    // Stops a routine still waiting from an earlier press, which would otherwise put the button's
    // text back in the middle of the new save.
    _saveRoutine.Stop();
    _saveRoutine = StartRoutine(SaveRoutine());
}

Engine::Routine SettingsView::SaveRoutine() {
    if (IsInUnsafeDungeonRoom()) {
        Popup().Tell(_savingInDungeonLocalizedString.Get());
        co_return;
    }
    _saveButtonText->SetText(_savingGameLocalizedString.Get());
    // Gives the "saving" text one frame to be drawn, since SaveData returns its result directly
    // and holds up the frame until it is done.
    co_await Engine::NextFrame();
    if (SaveManager::Instance->SaveData(true, true)) {
        _saveButtonText->SetText(_savedGameLocalizedString.Get());
        // Leaves the success text up for two seconds. A failure skips this wait, as the notice
        // tells the player instead, and the button gets its usual text back at once.
        co_await Engine::Seconds(2);
    } else ConfirmPopup::ShowNotice(_failedToSaveGameLocalizedString.Get(), ConfirmPopupTextStyle::Exocet);  // in place of the manager's
    _saveButtonText->SetText(_saveGameLocalizedString.Get());
}

// --- leaving ---

void SettingsView::GoToMainMenu() {
    // Blocks both buttons once leaving has begun. The flags are set in Leave, after a yes, so a
    // player who answered no can ask again.
    if (_isGoingToMainMenu || _isExitingGame) return;
    const auto& question = IsInUnsafeDungeonRoom() ? _mainMenuInDungeonConfirmLocalizedString : _mainMenuConfirmLocalizedString;
    Popup().QueryInput(question.Get(), {this, [this](bool yes) {
                                            if (yes) Leave(true);
                                        }});
}

void SettingsView::ExitGame() {
    if (_isGoingToMainMenu || _isExitingGame) return;
    const auto& question = IsInUnsafeDungeonRoom() ? _exitGameInDungeonConfirmLocalizedString : _exitGameConfirmLocalizedString;
    Popup().QueryInput(question.Get(), {this, [this](bool yes) {
                                            if (yes) Leave(false);
                                        }});
}

// Covers the screen first and saves when the cover is complete, so the pause of saving is not
// seen. The flag set here stays up until Stay clears it or the game is left.
void SettingsView::Leave(bool toMainMenu) {
    (toMainMenu ? _isGoingToMainMenu : _isExitingGame) = true;
    const auto canvas = GlobalCanvas::Instance;
    Engine::Tween fade = toMainMenu ? canvas->FadeInLoadingScreen(LeaveFade, LeaveFade, 0) : canvas->FadeOut(LeaveFade, LeaveFade);
    fade.OnComplete({this, [this, toMainMenu] { SaveAndLeave(toMainMenu); }});
}

// Nobody loses his progress without being told. The save manager has shown its notice, which lies below the cover.
void SettingsView::SaveAndLeave(bool toMainMenu) {
    // The order of the conditions matters: in an unsafe room no save is tried, and a save that
    // succeeds never touches _hasFailedToLeave. The first failure finds the flag false, sets it
    // and stays in the game. If a later attempt fails too, the flag is already true and the player
    // gets out without a save, so a save that keeps failing cannot lock him in.
    if (!IsInUnsafeDungeonRoom() && !SaveManager::Instance->SaveData(true, false) && !std::exchange(_hasFailedToLeave, true))
        return Stay(toMainMenu);
    ::Services::IsQuittingOrPaused = !toMainMenu;
    ::Util::CoroutineManager::CoroutineManager::StartRoutine(LeaveRoutine(toMainMenu));
}

// Undoes Leave and SaveAndLeave. It needs the same toMainMenu that Leave was given, because the
// loading screen and the plain fade are lifted by different calls.
void SettingsView::Stay(bool toMainMenu) {
    _isGoingToMainMenu = _isExitingGame = ::Services::IsQuittingOrPaused = false;
    const auto canvas = GlobalCanvas::Instance;
    if (toMainMenu) canvas->FadeOutLoadingScreen(LeaveFade, LeaveFade);
    else canvas->FadeIn(LeaveFade, LeaveFade);
}

// He may go on with another phone at once. Who has done so while the game lay open here is asked first where he goes on.
Engine::Routine SettingsView::LeaveRoutine(bool toMainMenu) {
    // Without a backup instance there is nothing to wait for, and the game is left at once.
    if (const auto backup = ::Core::AutomaticBackup::Instance) {
        const auto sending = backup->StartRoutine(backup->SendBeforeEnd());
        // Goes on when the sending has ended or the time is up, whichever comes first. The lambda
        // refers to a local of this coroutine, which stays alive while the coroutine is suspended.
        co_await Engine::Until([&] { return !sending.IsRunning(); }, MostSecondsForBackup);
        // Looked at after the wait, since the sending may be what brings the choice up. Staying
        // lifts the cover, so that the player can answer.
        if (backup->IsChoicePending()) {
            Stay(toMainMenu);
            co_return;
        }
    }
    if (toMainMenu) ::Services::GoToTitle(_startScene);
    else ::Util::HelperMethods::ExitGame();
}

// --- stuck ---

void SettingsView::Unstuck() {
    static constexpr double Cooldown = 60;
    const double elapsed = (DateTime::Now() - SaveManager::Instance->SaveDataDTO->lastUnstuckTime).TotalMinutes();
    // Rounds the remaining minutes up, so a started minute counts as a whole one: after 12.4
    // minutes 47.6 are left and the text says 48.
    if (elapsed <= Cooldown)
        return Popup().Tell(_unstuckCooldownLocalizedString.Get(static_cast<int>(std::ceil(static_cast<float>(Cooldown - elapsed)))));
    // Kept for the answer, so that a yes carries out what the question described.
    const bool isInDungeon = DungeonManager::IsInDungeon();
    const auto& question = isInDungeon ? _unstuckDungeonConfirmationLocalizedString : _unstuckConfirmationLocalizedString;
    Popup().QueryInput(question.Get(),
        {this,
            [this, isInDungeon](bool yes) {
                if (yes) OnUnstuckConfirmed(isInDungeon);
            }},
        ConfirmPopup::YesLocalizedString().Get(), ConfirmPopup::NoLocalizedString().Get());
}

// Closes the character view, moves the player and then starts the cooldown. Asking and answering
// no therefore costs nothing.
void SettingsView::OnUnstuckConfirmed(bool wasInDungeon) {
    const auto services = ::Services::Instance;
    services->UIManager()->CloseView<::CharacterView>();
    if (wasInDungeon) {
        const auto door = DungeonManager::Instance->CurrentDungeon->EntranceDoor;
        services->DungeonPlayer->TeleportTo(door->_entryPoint->Position(), false, door->_entryLookDirection);
    } else {
        // Without a last visited monument the player goes to his spawn point.
        const auto shrine = ::World::MaridMonument::GetLastVisitedMaridMonument();
        services->Player->TeleportTo(
            shrine ? shrine->SpawnPosition() : services->PlayerSpawnPoint->Position(), false, ::Character::LookDirection::None);
    }
    // Goes into the save data in memory; nothing here writes it out.
    SaveManager::Instance->SaveDataDTO->lastUnstuckTime = DateTime::Now();
}

// --- codes, purchases, ids ---

void SettingsView::RedeemCode() {
    // Refused in the whole dungeon, safe rooms included, while saving is refused outside them
    // only.
    if (DungeonManager::IsInDungeon()) return Popup().Tell(_redeemCodeInDungeonConfirmLocalizedString.Get());
    ::Services::Instance->UIManager()->InputPopup->QueryInput({this, &SettingsView::OnCodeEntered}, Engine::CharacterValidation::None, 0,
        _redeemCodeInputPlaceholder.Get(), _redeemCodeInputDescription.Get());
}

void SettingsView::OnCodeEntered(InputPopupResponse response) {
    // A cancelled or empty entry ends here without a message.
    if (!response.wasSubmitted || response.text.empty()) return;
    // Stands while the request is on its way. Success and failure both report through this same
    // popup afterwards.
    Popup().QueryInput(_redeemingCodeLocalizedString.Get(), {}, "", "");
    ::Services::FirebaseWrapper()->RedeemCode(response.text,
        {this,
            [this](Redeem reward) {
                // Grants first and saves second, so that the save already holds the reward. The
                // returned text goes into the success message.
                const std::string message = ::Services::Instance->Player->GrantRewards(reward);
                // With automatic saving off, the reward stays unsaved until something else saves.
                if (SaveManager::AutoSaveEnabled()) SaveManager::Instance->SaveData(true, false);
                Popup().Tell(_redeemCodeSuccessLocalizedString.Get(message));
            }},
        {this, &SettingsView::OnRedeemFailed});
}

// A soft failure passes the backend's message on to the player; a hard one shows a fixed text and
// drops it.
void SettingsView::OnRedeemFailed(::Backend::FailureType type, std::string message) {
    switch (type) {
        case ::Backend::FailureType::Hard: return Popup().Tell(_redeemingCodeFailedHardLocalizedString.Get());
        case ::Backend::FailureType::Soft: return Popup().Tell(_redeemingCodeFailedSoftLocalizedString.Get(message));
    }
    // Reached only by a value outside the two cases, as both of them return.
    throw Engine::OutOfRangeError("failureType");
}

void SettingsView::RestorePurchases() { ::IAP::IapManager::Instance->RestorePurchases(); }

std::string SettingsView::UserIdOrDeviceId() { return ::Backend::FirebaseWrapper::GetUserIdOrDeviceId(); }

void SettingsView::CopyUserIdAndGuidToClipboard() {
    Engine::Application::SetClipboard(UserIdOrDeviceId() + "\n" + SaveManager::Instance->SaveDataDTO->guid);
    // Ends a fade still running from an earlier tap, so that two sequences do not pull at the same
    // label. It finds them by the identity set in the last line.
    Engine::Tween::KillAll(_copiedToClipboardLabel.Get());
    Engine::Sequence sequence;
    // Half a second in, two seconds at full strength and half a second out: three seconds in all.
    sequence.Append(Engine::FadeTo(*_copiedToClipboardLabel, 1, 0.5f));
    sequence.AppendInterval(2);
    sequence.Append(Engine::FadeTo(*_copiedToClipboardLabel, 0, 0.5f));
    sequence.SetLink(&_copiedToClipboardLabel->Owner()).SetIdentity(_copiedToClipboardLabel.Get());
}

}

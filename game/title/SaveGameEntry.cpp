/*
 * One card in the list of saved characters: it shows a slot as empty, corrupted or filled, and
 * turns touches into actions. OnPointerDown notes time and place and starts HeldRoutine; a short,
 * still press loads the game on release, a long one asks whether to delete, and a drag is handed
 * to the scroll view. A confirmed deletion removes the local files, empties the card through
 * SetSaveData and then asks the backend to remove its copy.
 */
#include "game/title/SaveGameEntry.h"

#include "engine/draw/Camera.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/store/Files.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/character/CharacterTables.h"
#include "game/core/Analytics.h"
#include "game/core/save/PendingDeletions.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/util/StringExtensions.h"

REFLECT(StartScene::SaveGameEntry, Engine::Component)
    FIELD(_saveSlot)
    FIELD(_profilePicture)
    FIELD(_levelLabel)
    FIELD(_levelLocalizedString)
    FIELD(_nameLabel)
    FIELD(_nameLocalizedString)
    FIELD(_playtimeLabel)
    FIELD(_playtimeLocalizedString)
    FIELD(_emptySlotLabel)
    FIELD(_scrollRect)
    FIELD(_deletingCharacterLocalizedString)
    FIELD(_deleteCharacterConfirmLocalizedString)
END

namespace StartScene {

using ::Backend::FirebaseWrapper;
using ::Core::SaveManager;
using ::UI::GlobalCanvas;
using Engine::Time;

// In shares of what the camera sees. Fingers are never quite still.
static constexpr float MovementTolerance = 0.05f;

static std::string PlayerName(const ::SaveDataDTO& document, const std::string& otherwise) {
    // The fallback serves a save without strings as well as one without a name. The card passes an
    // empty text, the question before deleting passes "Player".
    return ::Util::ExtensionMethods::StringExtensions::NoParse(
        document.YarnStrings ? document.YarnStrings->Get("$playerName", otherwise) : otherwise);
}

void SaveGameEntry::SetSaveData(const Engine::Shared<::SaveDataDTO>& document, bool shouldHaveSaveData, LoadGameAction loadGameAction) {
    _loadGameAction = std::move(loadGameAction);
    // A save that should be there but is null or carries a fatal error counts as corrupted. This
    // also means that a filled card has a document, which the lines below rely on.
    const bool isCorrupted = shouldHaveSaveData && (!document || document->fatalError);
    const bool isFilled = shouldHaveSaveData && !isCorrupted;
    if (isCorrupted) _nameLabel->SetText("Corrupted");
    if (isFilled) {
        const auto playTime = Engine::TimeSpan::FromSeconds(document->playTime);
        _levelLabel->SetText(_levelLocalizedString.Get(document->playerLevel));
        _nameLabel->SetText(
            _nameLocalizedString.Get(PlayerName(*document, ""), ::Character::LineageExtensionMethods::GetLocalizedName(document->lineage)));
        _playtimeLabel->SetText(_playtimeLocalizedString.Get(playTime.Days(), playTime.Hours(), playTime.Minutes(), playTime.Seconds()));
    }
    // Follows shouldHaveSaveData and not isFilled, because the same label carries the word
    // "Corrupted".
    _nameLabel->Owner().SetActive(shouldHaveSaveData);
    _levelLabel->Owner().SetActive(isFilled);
    _playtimeLabel->Owner().SetActive(isFilled);
    _emptySlotLabel->Owner().SetActive(!shouldHaveSaveData);
    _profilePicture->SetPicture(nullptr);
    _profilePicture->Owner().SetActive(false);
}

// --- fingers ---

static Engine::Vector2 ToViewport(Engine::Vector2 screenPoint) { return Engine::Camera::Main()->ScreenToViewport(screenPoint); }

bool SaveGameEntry::HasMovedTo(Engine::Vector2 viewportPosition) const {
    // In a view 1000 pixels wide, 40 pixels sideways make 0.04 and still count as resting; 60 make
    // 0.06 and count as a move.
    return Engine::Vector2::Distance(viewportPosition, _pointerDownViewportPos) > MovementTolerance;
}

void SaveGameEntry::OnPointerDown(const Engine::PointerEvent& event) {
    _pointerDownTime = Time::UnscaledNow();
    _pointerDownViewportPos = ToViewport(event.Position);
    // A routine left from an earlier press would measure against the new time and place, and two
    // could then ask the same question.
    _heldRoutine.Stop();
    _heldRoutine = StartRoutine(HeldRoutine());
}

Engine::Routine SaveGameEntry::HeldRoutine() {
    // The position is polled each frame, since a resting finger needn't send events. One move
    // beyond the tolerance ends the routine for good, even if the finger returns.
    while (!HasMovedTo(ToViewport(::ControllerSupport::GameInput::MousePosition()))) {
        if (Time::UnscaledNow() - _pointerDownTime > HoldTime) {
            OpenDeletePopup();
            co_return;
        }
        co_await Engine::NextFrame();
    }
}

void SaveGameEntry::OnPointerUp(const Engine::PointerEvent& event) {
    // Letting go before HoldTime is over ends the wait, so the question doesn't open afterwards.
    _heldRoutine.Stop();
    if (HasMovedTo(ToViewport(event.Position))) return;
    // A release after ClickTime loads nothing, even if the finger stayed in place.
    if (Time::UnscaledNow() - _pointerDownTime < ClickTime && _pointerWithinSprite) _loadGameAction(_saveSlot);
}

// A drag that begins on a card scrolls the list.
void SaveGameEntry::OnBeginDrag(const Engine::PointerEvent& event) { _scrollRect->OnBeginDrag(event); }
void SaveGameEntry::OnDrag(const Engine::PointerEvent& event) { _scrollRect->OnDrag(event); }
void SaveGameEntry::OnEndDrag(const Engine::PointerEvent& event) { _scrollRect->OnEndDrag(event); }

// --- deleting ---

void SaveGameEntry::OpenDeletePopup() {
    if (!SaveManager::HasSaveInLocalSlot(_saveSlot)) return;
    // Read from the slot again, as the card doesn't keep its document. An empty or unreadable slot
    // gets no question.
    const auto document = SaveManager::TryToLoadLocalSaveData(_saveSlot);
    if (!document || document->fatalError) return;
    const std::string question = _deleteCharacterConfirmLocalizedString.Get(PlayerName(*document, "Player"), document->playerLevel);
    GlobalCanvas::Instance->ConfirmPopup()->QueryInput(question,
        {this,
            [this, guid = document->guid](bool yes) {
                if (yes) DeleteCharacter(guid);
            }},
        0, ::UI::ConfirmPopupTextStyle::Merriweather);
}

bool SaveGameEntry::TryToDeleteLocalFiles() const {
    if (SaveManager::TryToDeleteLocalSaveData(_saveSlot)) return true;
    // A character may live in the backup alone.
    if (Engine::Files::Exists(SaveManager::GetLocalSaveSlotPath(_saveSlot))) return false;
    // Reached when the slot's main file doesn't exist. While that file is there but can't be
    // deleted, this step leaves the backup alone.
    try {
        return Engine::Files::Delete(SaveManager::GetLocalBackupSaveSlotPath(_saveSlot));
    } catch (const Engine::Error& error) {
        ::Util::Analytics::LogExceptionToCrashlytics(error);
        return false;
    }
}

void SaveGameEntry::DeleteCharacter(std::string guid) {
    const auto backend = FirebaseWrapper::Instance;
    // A guid that is empty or all blanks names nothing in the cloud, and without an account there
    // is no copy to remove. In both cases the deletion stays local.
    const bool isInCloud = guid.find_first_not_of(' ') != guid.npos && backend && backend->IsSignedInWithAccount();
    const std::string userId = isInCloud ? backend->UserID() : "";
    // Noted first: whatever happens from here on, the character doesn't come back from the cloud.
    if (isInCloud) ::Core::PendingDeletions::Add(userId, guid);
    if (!TryToDeleteLocalFiles()) {
        // The character is still on the device, so the note is withdrawn and the card stays as it
        // was.
        if (isInCloud) ::Core::PendingDeletions::Remove(userId, guid);
        return;
    }
    // The card is emptied without waiting for the cloud. The action is passed along because
    // SetSaveData replaces it.
    SetSaveData({}, false, _loadGameAction);
    if (!isInCloud) return;
    // The callbacks are tied to the canvas and capture no member of this card. The user's id is
    // captured too, so the right note is removed even if someone else is signed in by then.
    const auto canvas = GlobalCanvas::Instance;
    canvas->ShowLoadingWindow(_deletingCharacterLocalizedString.Get());
    // The answer counts also when the title is gone by then.
    backend->DeleteCharacterBackup(guid,
        {canvas,
            [canvas, userId, guid] {
                // The note goes only after success. The failure callback hides the window and
                // leaves it in place.
                canvas->HideLoadingWindow();
                ::Core::PendingDeletions::Remove(userId, guid);
            }},
        {canvas, [canvas](::Backend::FailureType, std::string) { canvas->HideLoadingWindow(); }});
}

}

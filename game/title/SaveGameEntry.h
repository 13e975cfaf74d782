#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "engine/text/Localization.h"
#include "engine/ui/PointerEvent.h"

namespace Engine {
class RawImage;
class ScrollView;
class UiText;
}
class SaveDataDTO;

namespace StartScene {

// The card of one save slot in the title's load list. A tap plays the slot, whatever it holds; a finger that stays on it offers to
// delete the character.
class SaveGameEntry : public Engine::Component,
                      public Engine::PointerEnterHandler,
                      public Engine::PointerExitHandler,
                      public Engine::PointerDownHandler,
                      public Engine::PointerUpHandler,
                      public Engine::BeginDragHandler,
                      public Engine::DragHandler,
                      public Engine::EndDragHandler {
public:
    using LoadGameAction = Engine::Callback<void(int)>;  // with the slot

    static constexpr double ClickTime = 0.25, HoldTime = 1;

    int SaveSlot() const { return _saveSlot; }
    bool IsPointedAt() const { return _pointerWithinSprite; }
    // A slot that should have data and has no readable document shows as corrupted.
    void SetSaveData(const Engine::Shared<::SaveDataDTO>& document, bool shouldHaveSaveData, LoadGameAction loadGameAction);
    // Asks first. Nothing for an empty or corrupted slot.
    void OpenDeletePopup();

    void OnPointerEnter(const Engine::PointerEvent&) override { _pointerWithinSprite = true; }
    void OnPointerExit(const Engine::PointerEvent&) override { _pointerWithinSprite = false; }
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnBeginDrag(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnEndDrag(const Engine::PointerEvent& event) override;

private:
    Engine::Routine HeldRoutine();
    bool HasMovedTo(Engine::Vector2 viewportPosition) const;
    void DeleteCharacter(std::string guid);
    bool TryToDeleteLocalFiles() const;

    int _saveSlot = 1;
    Engine::Ref<Engine::RawImage> _profilePicture;
    Engine::Ref<Engine::UiText> _levelLabel;
    Engine::LocalizedString _levelLocalizedString;
    Engine::Ref<Engine::UiText> _nameLabel;
    Engine::LocalizedString _nameLocalizedString;
    Engine::Ref<Engine::UiText> _playtimeLabel;
    Engine::LocalizedString _playtimeLocalizedString;
    Engine::Ref<Engine::UiText> _emptySlotLabel;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    Engine::LocalizedString _deletingCharacterLocalizedString, _deleteCharacterConfirmLocalizedString;

    LoadGameAction _loadGameAction;
    double _pointerDownTime = 0;
    Engine::Vector2 _pointerDownViewportPos;
    bool _pointerWithinSprite = false;
    Engine::RoutineHandle _heldRoutine;

    REFLECTED
};

}

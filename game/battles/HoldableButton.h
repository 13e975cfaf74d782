#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Routine.h"
#include "engine/ui/PointerEvent.h"

#include <string>

namespace Character {
class Player;
}
namespace Engine {
class Selectable;
}

namespace Battles::UI {

// A button of the battle screen: a tap acts, holding it tells about it, and a finger that slides away does neither. One that can't act now
// tells at a tap, too. The control beside it on the same object shows its state.
class HoldableButton : public Engine::Component,
                       public Engine::PointerDownHandler,
                       public Engine::PointerUpHandler,
                       public Engine::PointerEnterHandler,
                       public Engine::PointerExitHandler {
public:
    bool _interactable = true;
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool isInteractable);

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnPointerEnter(const Engine::PointerEvent& /*event*/) override { _pointerWithinSprite = true; }
    void OnPointerExit(const Engine::PointerEvent& /*event*/) override { _pointerWithinSprite = false; }

protected:
    static constexpr float MostMovement = 0.05f;  // in shares of the screen

    void OnDisabled() override;
    virtual float HoldThreshold() const { return 0.25f; }
    virtual void OnTapped() {}
    virtual void OnHeld() {}
    virtual void OnMovedAway() {}
    // Whose abilities and things these are: in a duel another one than the player in the world.
    static Engine::Ref<::Character::Player> Fighter();
    // The action of this turn is chosen already, or the turn is not his.
    static bool HasChosen();
    // On the battle screen's own label.
    void Explain(const std::string& text) const;
    bool IsPointerWithin() const { return _pointerWithinSprite; }

private:
    Engine::Routine HoldRoutine();

    double _pointerDownTime = 0;  // real seconds
    Engine::Vector2 _pointerDownViewportPos;
    bool _pointerWithinSprite = false;
    Engine::RoutineHandle _heldRoutine;

    REFLECTED
};

}

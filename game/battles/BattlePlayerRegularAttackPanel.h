#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Shared.h"
#include "game/battles/HoldableButton.h"
#include "game/items/HeldInHand.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"

#include <optional>

class PersistentItem;
namespace Engine {
class Image;
class UiText;
}
namespace UI {
class InventoryItem;
}

namespace Battles::UI {

// The weapon of one hand, to attack with: a tap strikes, holding it charges the blow with focus. In a combo turn the blow joins the
// queue, where it always costs some. A hand that can't strike now tells about its blow when it is held, as other buttons do.
class BattlePlayerRegularAttackPanel : public HoldableButton {
public:
    static constexpr int LeastComboFocus = 20;

    // How this hand strikes.
    Engine::Asset<::Skills::Abilities::RegularWeaponAttackAbility> Ability;

    // None: the fist.
    void SetItem(Engine::Shared<PersistentItem> item);
    void UpdateInteractable(std::optional<bool> overrideInteractable = {});

    // What holding for so long costs, at most what the player has left.
    virtual int GetClampedFocusCostForHeldTime(float seconds, bool isComboTurn) const;
    // Shows a charge, and holds its focus back.
    virtual void UpdateChargeLabel(int focus);
    virtual void ResetChargeLabel() { UpdateChargeLabel(0); }
    void QueueAttack(float timeHeld);

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;

protected:
    void OnDisabled() override;
    void OnHeld() override;

private:
    Engine::Routine ChargeRoutine();
    float HeldTime() const;
    int QueuedFocus() const;
    void SetLabel(int chargeFocus);
    void ShowIcons();

    Engine::Ref<::UI::InventoryItem> _inventoryItem;
    Engine::Ref<Engine::Object> _fist;
    Engine::Ref<Engine::UiText> _label;
    Engine::Ref<Engine::Image> _damageTypeIcon, _mechanicIcon;
    ::HeldInHand _hand = ::HeldInHand::Right;
    bool _isComboVersion = false;
    Engine::Ref<Engine::UiText> _focusCost;

    Engine::Shared<PersistentItem> _item;
    double _pressTime = 0;
    Engine::RoutineHandle _chargeRoutine;

    REFLECTED
};

}

#pragma once
#include "game/battles/HoldableButton.h"
#include "game/battles/BattleAbilitySorting.h"
#include "game/skills/SkillID.h"
#include "game/ui/framework/PadCursor.h"

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class Sprite;
class UiText;
}
namespace UI {
class SimpleDropdown;
}

namespace Battles::UI {

class BattleAbilitySortingPopup;

// One ability in the player's order. Held, it tells about itself; dragged, it changes places with another one.
class BattleAbilitySortingEntry : public HoldableButton {
public:
    Engine::Asset<::Skills::Abilities::Ability> Ability;  // none for an empty place
    void LoadAbility(Engine::Asset<::Skills::Abilities::Ability> ability);

protected:
    float HoldThreshold() const override { return 0.5f; }
    void OnHeld() override;
    void OnMovedAway() override;

private:
    Engine::Ref<Engine::UiText> _focusLabel;
    Engine::Ref<Engine::Image> _icon;

    REFLECTED
};

// What the player drags: it follows his finger and falls onto the entry that it covers most.
class BattleAbilitySortingDragProxy : public Engine::Component {
public:
    void StartDrag(::Skills::SkillID skill, const Engine::Asset<Engine::Sprite>& icon);
    void StopDrag();

protected:
    void OnFrame() override;

private:
    Engine::Ref<BattleAbilitySortingEntry> Receiver() const;

    Engine::Ref<Engine::Image> _abilityIcon;
    ::Skills::SkillID _skillID{};

    REFLECTED
};

// The player arranges his abilities: by cost, name or use, or as he likes.
class BattleAbilitySortingPopup : public Engine::Component {
public:
    void ResetUsage();
    void StartDragging(const BattleAbilitySortingEntry& entry);
    void OnDropped(::Skills::SkillID skill, const BattleAbilitySortingEntry& droppedOn);
    void Close();
    const std::vector<Engine::Ref<BattleAbilitySortingEntry>>& Entries() const { return _sortingEntries; }

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void UpdateAbilities();
    void SetupDropdown();
    void OnDropdownValueChanged(int value);

    Engine::Ref<::UI::SimpleDropdown> _sortingDropdown;
    Engine::Ref<Engine::Button> _resetUsageButton;
    std::vector<Engine::Ref<BattleAbilitySortingEntry>> _sortingEntries;
    Engine::Ref<Engine::CanvasGroup> _entriesCanvasGroup;
    Engine::Ref<BattleAbilitySortingDragProxy> _dragProxy;
    Engine::Ref<Engine::Object> _noAbilitiesText;

    ::UI::PadCursor _cursor{::UI::PadCursor::Row};
    int _dropdownHighlightIndex = 0;

    REFLECTED
};

}

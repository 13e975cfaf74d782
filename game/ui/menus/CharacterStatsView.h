/*
 * Declares the component that shows the player's character on three pages: overview, details and
 * effects. Each page has a button, a caption for that button, a panel, and a method of its own for
 * moving through it with a gamepad. Explanations have three separate popups, one for the lineage,
 * one for the overview and one for the effects. The explanations of the overview's numbers share
 * one text, so the class also has to remember which stat is being explained.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

// Passed by value in ShowHand only, so this declaration is enough and the header needn't pull in
// the enumerators.
enum class HeldInHand;
namespace Battles::StatusEffects {
class StatusEffect;
}
namespace Battles::UI {
class CharacterBar;
}
namespace Character {
// A scoped enum declared like this already has its size, that of int. That is why the class below
// can hold one by value and start it with empty braces, without knowing a single enumerator.
enum class CharacterStat;
}
namespace Engine {
class Button;
class Image;
class InputAction;
class ScrollView;
class Template;
class UiText;
}
namespace Skills {
class Skill;
}

namespace UI {

class CharacterStatLabelValueText;
class CharacterStatsViewEffectEntry;
class InventoryEquipmentSlot;
class InventoryItem;
class XpBar;

// The player's character in numbers: what his hands deal and how he defends himself, all his stats, and what works on him. A tap
// on a number explains it.
class CharacterStatsView : public Engine::Component {
public:
    bool HasPopupOpen() const;
    void DismissInspectPopup();

    void OpenOverview();
    void OpenDetails();
    void OpenEffects();
    void UpdateDetailsFaders();

    // Each shows its explanation, or hides it again.
    void ToggleInspectArmor();
    void ToggleInspectDodge();
    void ToggleInspectBlock();
    void ToggleInspectCrit();
    void ToggleInspectLineage();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    // What one hand deals, in the texts of its side.
    struct Hand {
        // Bundles the three texts of one side, so that ShowHand is written once and gets the right
        // or the left set. The six handheld references further down are the same three texts for
        // each hand.
        Engine::Ref<Engine::UiText> Damage, Overview, CritDamage;
    };

    void OnEquippedItemClicked(Engine::Ref<InventoryItem> item);
    void LoadEquipment();
    void LoadOverview();
    void ShowHand(::HeldInHand hand, const Hand& texts);
    float BlockChance() const;
    // The parameter has the type of the three panels below, so one method can serve every page.
    void OpenPage(const Engine::Ref<Engine::Object>& page);
    void RefreshEffects();
    void ShowEffect(const std::string& name, const std::string& description);
    // Nothing when this one was open.
    void ToggleInspect(::Character::CharacterStat stat, const std::string& text);

    // --- with a gamepad ---
    void TurnPage(int step);
    void NavigateOverview();
    void NavigateDetails();
    void NavigateEffects();
    void SelectEffect(int index);

    Engine::Ref<::Battles::UI::CharacterBar> _healthBar, _focusBar;
    Engine::Ref<XpBar> _xpBar;
    Engine::Ref<Engine::UiText> _levelText, _nameText;
    Engine::Ref<Engine::Image> _lineageImage;
    Engine::Ref<Engine::Object> _lineageInspectPopup;
    Engine::Ref<Engine::UiText> _lineageInspectText;
    Engine::Ref<Engine::Button> _overviewButton, _detailsButton, _effectsButton;
    Engine::Ref<Engine::Object> _overviewPanel, _detailsPanel, _effectsPanel;
    Engine::Ref<Engine::UiText> _overviewButtonText, _detailsButtonText, _effectsButtonText;
    Engine::Ref<Engine::UiText> _rightHandheldDMG, _leftHandheldDMG, _rightHandheldOverview, _leftHandheldOverview,
        _rightHandheldCritDamage, _leftHandheldCritDamage;
    Engine::Ref<Engine::Object> _overviewInspectPopup;
    Engine::Ref<Engine::UiText> _overviewInspectText;
    // The second one stands in for the first while the player can block.
    Engine::Ref<Engine::Object> _dodgeOverviewRoot, _dodgeAndBlockOverviewRoot, _armorOverviewRoot, _critOverviewRoot;
    Engine::Ref<Engine::UiText> _blockChanceBody;
    Engine::LocalizedString _damageSingleLocalizedString, _damageRangeLocalizedString, _critDamageSingleLocalizedString,
        _critDamageRangeLocalizedString, _blockLocalizedString;
    Engine::Ref<Engine::ScrollView> _detailsScrollRect, _effectsScrollRect;
    Engine::Ref<Engine::Image> _fadeUpper, _fadeLower;
    Engine::Asset<Engine::Template> _effectEntry;
    Engine::Ref<Engine::Object> _effectsContainer, _noEffectsEntry, _effectsInspectPopup;
    Engine::Ref<Engine::UiText> _effectsInspectText;

    std::vector<Engine::Ref<InventoryEquipmentSlot>> _equipmentSlots;
    std::vector<Engine::Ref<CharacterStatLabelValueText>> _statLabels;
    std::vector<Engine::Ref<CharacterStatsViewEffectEntry>> _effectEntries;
    ::Character::CharacterStat _currentlyInspectingStat{};
    // Starts below the first valid index of _effectEntries, so at first no entry is meant. Check
    // the range before using it as an index.
    int _selectedEffectIndex = -1;
    Engine::Shared<Engine::InputAction> _showLineageAction;
    PadCursor _overviewCursor{PadCursor::Row, 1.08f};

    REFLECTED
};

}

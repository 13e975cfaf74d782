/*
 * Declares the wardrobe panel, whose methods are spread over one source file for the shelf and
 * purchases, one for colours and one for keys and gamepads. All of them share the state at the end
 * of the class. The shown tab is read from _tabs, and the open picker and the purchase popup are
 * recognised by whether their objects are active, so there is no second record of these to keep in
 * step. The selection indices and the current zone belong to navigation.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"

#include <array>
#include <string>
#include <vector>

class PersistentItem;
namespace Character {
struct CharacterAppearanceData;
class CharacterCameraController;
class HumanoidPuppetController;
enum class CharacterStat;
}
namespace Engine {
class Button;
class ScrollView;
class SoundEvent;
class Template;
class Toggle;
class UiText;
}

namespace UI {

class InventoryGridItem;
class InventoryItem;
class SimpleDropdown;
enum class CompareItemPopupEntryAction;
struct ButtonAndViewConnection;

// The numbers matter: they serve as the dropdown's option indices and as part of the localization
// keys. A new mode needs a text, a case in SortRelics and, if it goes last, a new end for the loop
// in SetupSortingDropdown.
enum class RelicSorting { Default = 0, Unlocked, Locked, Exclusive, PriceDescending, PriceAscending };

namespace RelicSortingExtensions {
std::string GetLocalizedName(RelicSorting sorting);
}

// The wardrobe: looks that the player wears over his real gear. He sees those that he owns, and those of gear that he has held once,
// which he can try on and buy for gold. Hair, beard and tattoo have their colours here.
class RelicsPanel : public Engine::Component {
public:
    // MinimumEntries is a multiple of Columns, 4 rows of 5. RefreshEntries rounds only the number
    // of relics, so a minimum of 22 would leave a ragged last row.
    static constexpr int MinimumEntries = 20, Columns = 5, ColorPickerColumns = 5;

    // Constructor and destructor are defined in the source file because ButtonAndViewConnection is
    // only declared here, and a vector of it can't be destroyed until the type is complete.
    RelicsPanel();
    ~RelicsPanel() override;

    // What a press on Cancel closes before the menu.
    virtual bool HasColorPickerOpen() const;
    virtual bool HasSortingDropdownOpen() const;
    virtual bool HasPurchaseTransmogPopupOpen() const;

    // --- the shelf ---
    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);
    void RefreshEntries();
    void OnClickItem(Engine::Ref<InventoryItem> item);
    // Acts on the relic that the open purchase popup holds, so it needs no argument and does
    // nothing while the popup is closed.
    void TryBuyTransmog();
    void DismissPurchaseTransmogPopup();
    void ToggleFilterAndSortDropdown();
    static std::string GetTransmogPriceString(int price);

    // --- colours (RelicsPanelColors.cpp) ---
    void ToggleHairColorDropdown() { TogglePicker(Hair); }
    void ToggleBeardColorDropdown() { TogglePicker(Beard); }
    void ToggleTattooColorDropdown() { TogglePicker(Tattoo); }
    void SetHairColor(Engine::Ref<Engine::Button> button);
    void SetBeardColor(Engine::Ref<Engine::Button> button);
    void SetTattooColor(Engine::Ref<Engine::Button> button);
    void OnSynchronizeHairAndBeardColorToggleChanged(bool isOn);
    void OnHideHelmetToggleChanged(bool isOn);

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    using OwnedItem = Engine::Shared<PersistentItem>;
    // The values are indices into the table What in RelicsPanelColors.cpp, and OpenPicker returns
    // them as int, with -1 left free for none. The order must stay the same in both places.
    enum Picker { Hair, Beard, Tattoo };
    enum class RelicsZone { Grid = 0, ColorDropdowns, SortingDropdown };

    // Tells the pages of hair, beard and tattoo from those of gear. It decides the camera, the
    // settings that are shown and whether the grid is sorted.
    bool IsAppearanceTab(int tab) const;
    // Builds new objects for unowned relics at each call, so a relic for sale shouldn't be
    // recognised by its object from one refresh to the next.
    std::vector<OwnedItem> Candidates(int tab) const;
    void SortRelics(std::vector<OwnedItem>& relics) const;
    void ShowPurchaseTransmogPopup(const OwnedItem& relic);
    void InspectItemCallback(CompareItemPopupEntryAction action, OwnedItem item);
    void SetupSortingDropdown();
    void OnSortingChosen(int option);
    // Rebuilding is left to the next OnEnabled, so a panel that is open during the change keeps
    // its old option texts until it is shown again.
    void OnLocaleChanged() { _needsToSetupSortingDropdown = true; }
    void MoveCameraBasedOnTab(bool isLeaving);
    void ShowGold(::Character::CharacterStat stat);

    const std::vector<Engine::Ref<Engine::Button>>& ColorsOf(Picker picker) const;
    const Engine::Ref<Engine::Object>& PanelOf(Picker picker) const;
    void TogglePicker(Picker picker);
    void ClosePickers();
    // The one place that saves a colour, shows it on the figures and marks the swatch; the setters
    // for hair, beard and tattoo all pass through it.
    void SetColor(Picker picker, const Engine::Color& color);
    void RefreshColors(Picker picker);

    // --- keys and gamepads (RelicsPanelNavigation.cpp) ---
    void InitializeControllerNavigation();
    void ClearGridSelection();
    void ShowGridSelection();
    void SwitchTab(int direction);
    void EnterGrid(int index);
    void HighlightZone();
    void NavigateZones(int dx, int dy);
    void Submit();
    void NavigatePicker(int dx, int dy);
    void NavigateSorting(int dy);
    void NavigatePurchase(int dx);
    void HighlightPurchaseButton(int button);
    void SetPurchaseButton(int button);
    int OpenPicker() const;  // -1: none

    // The index of a tab in here selects its row in the table Pages of RelicsPanel.cpp.
    std::vector<ButtonAndViewConnection> _tabs;
    Engine::Asset<Engine::Template> _inventoryGridItem;
    Engine::Ref<Engine::Object> _inventoryGridItemContainer;
    std::vector<Engine::Ref<Engine::Button>> _hairColors, _beardColors, _tattooColors;
    Engine::Ref<Engine::Object> _hairColorDropdown, _beardColorDropdown, _tattooColorDropdown, _filterAndSortDropdown;
    Engine::Ref<Engine::Toggle> _synchronizeHairAndBeardColorToggle, _hideHelmetToggle;
    Engine::Ref<Engine::UiText> _currenciesText, _transmogCounterLabel;
    Engine::Ref<Engine::Object> _transmogSettings, _appearanceSettings;
    Engine::Ref<Engine::Object> _armorHint;  // lies where his head is on the appearance tabs
    Engine::Ref<SimpleDropdown> _sortingDropdown;
    Engine::Ref<Engine::Object> _purchaseTransmogPopup;
    Engine::Ref<InventoryGridItem> _purchaseTransmogPopupItem;
    Engine::Ref<Engine::UiText> _purchaseTransmogPopupDescriptionLabel;
    Engine::Ref<Engine::Button> _purchaseTransmogPopupBuyButton, _purchaseTransmogPopupCancelButton;
    Engine::Ref<Engine::UiText> _purchaseTransmogPopupBuyButtonLabel, _purchaseTransmogPopupCancelButtonLabel;
    Engine::Asset<Engine::SoundEvent> _purchaseTransmogPopupBuySound;

    Engine::Ref<Engine::ScrollView> _gridScrollRect;
    // RefreshEntries adds cells as needed and reuses them. The list may be longer than the number
    // of relics, and the cells beyond that hold a null item.
    std::vector<Engine::Ref<InventoryGridItem>> _inventoryGridItems;  // never fewer
    // Outlives closing the panel: OnEnabled refreshes with the same order, and a rebuilt dropdown
    // is set back to it.
    RelicSorting _sorting = RelicSorting::Default;
    bool _needsToSetupSortingDropdown = false;

    RelicsZone _currentZone = RelicsZone::Grid;
    int _selectedGridIndex = 0, _selectedColorDropdownIndex = 0, _selectedColorIndex = 0, _selectedSortingOptionIndex = 0;
    int _purchaseTransmogPopupSelectedButton = 0;
    bool _rotatedThisFrame = false;

    REFLECTED
};

}

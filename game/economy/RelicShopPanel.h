/*
 * Declares the page and the state its methods share. The tabs, the template and the labels are
 * filled in through reflection, while the store, the scroll view and the entries are found or made
 * each time the page opens. The entries live until the next refresh or until the page closes.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"

#include <vector>

class Item;
class PersistentItem;
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class Button;
class InputAction;
class ScrollView;
class Template;
class UiText;
}

namespace UI {

class IapShopView;
class RelicShopEntry;
struct ButtonAndViewConnection;

// The store's page of relics: looks that the player doesn't own yet, for shards, and his figure that tries them on.
class RelicShopPanel : public Engine::Component {
public:
    RelicShopPanel();
    ~RelicShopPanel() override;

    void ButtonForSubMenuPressed(Engine::Ref<Engine::Button> button);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void ClearEntries();
    void RefreshEntries();
    void ShowWarning(int subTab);
    void UpdateShardsCounter(::Character::CharacterStat stat);
    void MoveCameraBasedOnTab(bool isInstant);

    void OnSelectRelicShopEntry(Engine::Ref<RelicShopEntry> entry);
    void OnInspectRelicShopEntry(Engine::Ref<RelicShopEntry> entry);
    void OnPurchaseRelicShopEntry(Engine::Ref<RelicShopEntry> entry);

    void SwitchToSubTabByIndex(int step);
    void NavigateToEntry(int step);
    void ShowPlaceOfPad();

    // In the order of the sub tabs, as the position of the shown tab decides which relics are
    // listed.
    std::vector<ButtonAndViewConnection> _tabs;
    Engine::Asset<Engine::Template> _relicShopEntry;
    Engine::Ref<Engine::Object> _relicsTabContent, _noMoreRelicsPackagesLabel;
    Engine::Ref<Engine::UiText> _shardsCounter;
    Engine::Ref<Engine::Object> _warningRoot;
    Engine::Ref<Engine::UiText> _warningText;
    Engine::LocalizedString _wingsAndCapesWarningLocalizedString, _hairColorWarningLocalizedString, _tattooColorWarningLocalizedString;

    Engine::Ref<IapShopView> _store;
    // May be null, so it is tested before each use.
    Engine::Ref<Engine::ScrollView> _scrollRect;
    std::vector<Engine::Ref<RelicShopEntry>> _relicEntries;  // as the store lists them; new ones are shown first
    // The relic the figure is trying on, or null. It must be cleared before its entry is
    // destroyed.
    Engine::Ref<RelicShopEntry> _selectedRelicShopEntry;
    // -1 means that the gamepad isn't on an entry yet.
    int _currentSubTabIndex = 0, _selectedEntryIndex = -1;
    bool _rotatedThisFrame = false;

    REFLECTED
};

}

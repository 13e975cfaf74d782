#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/ui/framework/View.h"

class PersistentItem;
namespace Battles::UI {
class CharacterBar;
}
namespace Engine {
class Button;
class CanvasGroup;
class Image;
class UiText;
}

namespace UI {

class CompareItemPopupEntry;
class CraftingItemSelectionPanel;

// The cauldron takes one thing that has come out of tales, and leaves shards: as many as its item level.
class CauldronView : public UI::Views::View {
public:
    static bool Takes(const PersistentItem& item);
    static int GetExtractionYield(const PersistentItem& item);

    void OpenSelectItemPanel();
    void CloseSelectItemPanel();
    void ItemSelected(Engine::Shared<PersistentItem> item);
    void Extract();
    void CloseButtonClicked();

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    Engine::Routine ExtractRoutine();
    void SetIsExtracting(bool isExtracting);
    // Card, yield and remarks: what the chosen item, or none, leaves to see.
    void ShowRemarks(bool atOnce);

    Engine::Ref<Engine::UiText> _header;
    Engine::Ref<Engine::Object> _extractionPanel;
    Engine::Ref<CraftingItemSelectionPanel> _selectItemPanel;
    Engine::Ref<Engine::Object> _inputBlockerDuringExtraction;
    Engine::Ref<Battles::UI::CharacterBar> _shardsCounter;
    Engine::Ref<Engine::CanvasGroup> _selectItemButton;  // while nothing is chosen
    Engine::Ref<Engine::Object> _selectOtherItemButton;  // while something is
    Engine::Ref<Engine::Button> _extractButton;
    Engine::Ref<Engine::Object> _extractKey;  // only while it can be pressed
    Engine::Ref<Engine::Image> _runes;        // light up from below
    Engine::Ref<Engine::CanvasGroup> _extractionCompleteLabel;
    Engine::Ref<CompareItemPopupEntry> _compareItemPopupEntry;
    Engine::Ref<Engine::CanvasGroup> _cardGroup;
    Engine::Ref<Engine::UiText> _extractionYieldLabel;
    Engine::Ref<Engine::UiText> _extractionInfoLabel, _extractionInfoLabel2;  // what it takes, and that it is gone then
    float _extractionAnimationDuration = 2;

    Engine::Shared<PersistentItem> _selectedItem;
    bool _isExtracting = false;
    Engine::RoutineHandle _extractRoutine;

    REFLECTED
};

}

#pragma once
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"
#include "game/ui/framework/View.h"

class PersistentItem;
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

    Engine::Ref<Engine::UiText> _header;
    Engine::Ref<Engine::Object> _extractionPanel;
    Engine::Ref<CraftingItemSelectionPanel> _selectItemPanel;
    Engine::Ref<Engine::Object> _inputBlockerDuringExtraction;
    Engine::Ref<Engine::Object> _selectItemButton;  // while nothing is chosen
    Engine::Ref<Engine::Button> _extractButton;
    Engine::Ref<Engine::Image> _runes;  // light up from below
    Engine::Ref<Engine::CanvasGroup> _extractionCompleteLabel;
    Engine::Ref<CompareItemPopupEntry> _compareItemPopupEntry;
    Engine::Ref<Engine::CanvasGroup> _cardGroup;
    Engine::Ref<Engine::UiText> _extractionYieldLabel;
    float _extractionAnimationDuration = 2;

    Engine::Shared<PersistentItem> _selectedItem;
    bool _isExtracting = false;
    Engine::RoutineHandle _extractRoutine;

    REFLECTED
};

}

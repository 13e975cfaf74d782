#pragma once
#include "engine/object/Asset.h"
#include "game/input/PriorityComponent.h"

#include <vector>

namespace Engine {
class Template;
class UiText;
}

namespace UI {

class LabelValueText;

// A heading above a list of names and values: the numbers of a season, the effects of a bonus. Hiding it empties it.
class LabelValueTextCollectionPopup : public ControllerSupport::PriorityComponent {
public:
    // The remark, if there is one, stands above the list.
    void SetHeader(const std::string& header, const std::string& remark = "");
    void AddEntry(const std::string& label, const std::string& value);
    void ClearEntries();

protected:
    void OnDisabled() override;
    void OnFrame() override;

private:
    Engine::Ref<Engine::UiText> _headerLabel, _remarkLabel;
    Engine::Ref<Engine::Object> _labelValueTextParent;
    Engine::Asset<Engine::Template> _labelValueText;
    std::vector<Engine::Ref<LabelValueText>> _rows;  // made so far; the first ones are in use
    std::size_t _usedRows = 0;

    REFLECTED
};

}

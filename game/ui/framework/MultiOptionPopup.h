#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Object.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Template.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/Highlight.h"
#include "game/ui/framework/PadCursor.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class UiText;
}

namespace UI {

namespace Util {
class UniformTextAutoSize;
}

struct MultiOptionPopupData {
    std::string Title, Body;
};

// One card to choose.
class MultiOptionPopupEntry : public Engine::Component {
public:
    Engine::Ref<Engine::UiText> Title() const { return _title; }
    Engine::Ref<Engine::UiText> Body() const { return _body; }
    void Setup(const MultiOptionPopupData& data, Engine::Callback<void(Engine::Ref<MultiOptionPopupEntry>)> callback);
    void OnClick();
    void SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected); }

private:
    Engine::Ref<Engine::UiText> _title, _body;
    Engine::Callback<void(Engine::Ref<MultiOptionPopupEntry>)> _callback;

    REFLECTED
};

// Asks the player to choose one of several cards. He can't decline.
class MultiOptionPopup : public ControllerSupport::PriorityComponent {
public:
    // The answer is the card's place in the list. Without options nothing happens.
    void QueryInput(const std::string& header, const std::string& message, const std::vector<MultiOptionPopupData>& options,
        Engine::Callback<void(int)> callback);
    // Each question has its own number; 0 when none is shown.
    int CurrentQuery() const { return _entries.empty() ? 0 : _query; }

protected:
    void OnFrame() override;

private:
    void OnEntrySelected(Engine::Ref<MultiOptionPopupEntry> entry);
    void ChooseByNumber();
    void Reset();
    void FitFrame();
    Engine::Routine FitTextsRoutine();

    Engine::Ref<Engine::UiText> _header, _text;
    Engine::Asset<Engine::Template> _entryTemplate;
    Engine::Ref<Engine::Object> _entriesParent;
    Engine::Ref<Engine::RectTransform> _layoutGroup, _frame;
    float _designedWidth = 0;  // of the frame
    Engine::Ref<Util::UniformTextAutoSize> _titleAutoSize, _bodyAutoSize;
    std::vector<Engine::Ref<MultiOptionPopupEntry>> _entries;
    Engine::Callback<void(int)> _callback;
    PadCursor _cursor{PadCursor::Ring};
    int _query = 0;

    REFLECTED
};

}

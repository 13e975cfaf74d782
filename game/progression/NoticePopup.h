#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Callback.h"
#include "game/input/PriorityComponent.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class ScrollView;
class Sprite;
class Template;
class UiText;
}

namespace UI::Noticeboard {

enum class NoticeboardEntryButtonType;

// One notice of the noticeboard, to read. Below it may stand a button for what can be done about it.
class NoticePopup : public ControllerSupport::PriorityComponent {
public:
    // Without a callback there is no button.
    static void Open(const std::vector<std::string>& texts, Engine::Callback<void()> callback = {},
        NoticeboardEntryButtonType buttonType = {}, const std::string& buttonText = {});
    void OnButtonClick();
    void Close();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void Show(const std::vector<std::string>& texts, Engine::Callback<void()> callback, NoticeboardEntryButtonType buttonType,
        const std::string& buttonText);
    void Clear();

    Engine::Asset<Engine::Template> _textTemplate, _separatorTemplate;
    Engine::Ref<Engine::Object> _contentRoot;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _scrollSpeed = 500;
    std::vector<Engine::Asset<Engine::Sprite>> _buttonSprites;  // by NoticeboardEntryButtonType
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::UiText> _buttonLabel;

    std::vector<Engine::Ref<Engine::Object>> _instantiatedObjects;
    Engine::Callback<void()> _callback;

    REFLECTED
};

}

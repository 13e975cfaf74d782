#pragma once
#include "engine/dialogue/DialogueLine.h"
#include "engine/object/Callback.h"
#include "engine/object/Component.h"

namespace Engine {

class UiText;

// One answer that the player may give: a button with its text.
class OptionView : public Component {
public:
    void Show(const DialogueOption& option, Callback<void(int)> choose);

    bool IsInteractable() const;
    const std::string& TextId() const { return _textId; }
    virtual void Choose();

protected:
    void OnCreated() override;

    std::string _textId;

private:
    Ref<UiText> _text;
    int _index = 0;
    Callback<void(int)> _choose;

    REFLECTED
};

}

/*
 * Base for an answer, with a text id and a Choose that does nothing until overridden.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/ui/Selectable.h"

#include <string>

namespace UI {

// One answer that the player may give.
class OptionView : public Engine::Component {
public:
    // Without a Selectable the answer counts as not interactable.
    bool IsInteractable() const { return Owner().Get<Engine::Selectable>() && Owner().Get<Engine::Selectable>()->IsInteractable(); }
    const std::string& TextId() const { return _textId; }
    virtual void Choose() {}

protected:
    std::string _textId;

    REFLECTED
};

}

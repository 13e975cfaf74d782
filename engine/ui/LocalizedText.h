#pragma once
#include "engine/object/Component.h"
#include "engine/text/Localization.h"

namespace Engine {

// Keeps the text on the same object in the player's language:
//
//     UiText: {like: letters}
//     LocalizedText: {_text: Game/Title/Continue}
class LocalizedText : public Component {
public:
    // Shows what the text says now; needed only when its source has changed.
    void Refresh();
    const LocalizedString& Text() const { return _text; }
    void SetText(LocalizedString text);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    LocalizedString _text;
    Ref<Object> _source;  // the text may name its components' properties: "Tier {Tier}"

    REFLECTED
};

}

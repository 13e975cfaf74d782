#pragma once
#include "engine/object/DesignerEvent.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <vector>

namespace Engine {

class Button;
class UiText;

// Shows one of several texts, and all of them in a list to choose from. An open list is the child "Dropdown List", a copy of
// the template; its child "Content" holds a button for each option, copied from "Item" with its "Item Label". A child "Mark" of
// an item shows on the chosen one. A list without room below opens upwards. A tap beside it closes it.
class Dropdown : public Selectable, public PointerClickHandler {
public:
    DesignerEvent<int> Changed;

    const std::vector<std::string>& Options() const { return _options; }
    void SetOptions(std::vector<std::string> options);
    // The index of the chosen option.
    int Value() const { return _value; }
    void SetValue(int index);
    void SetValueWithoutEvent(int index);

    bool IsShown() const { return static_cast<bool>(_list); }
    void Show();
    void Hide();

    // Shows a list over everything else, below its field, or above it where it has no room below. The answer covers the screen behind it,
    // for a tap beside the list, until somebody destroys it.
    static Ref<Button> Unfold(const Ref<RectTransform>& list, const RectTransform& field);

    void OnPointerClick(const PointerEvent& event) override;

protected:
    void OnBuilt() override;
    void OnDisabled() override;

private:
    void ShowCaption();
    void Choose(int index);

    std::vector<std::string> _options;
    int _value = 0;
    Ref<UiText> _caption;
    Ref<RectTransform> _template;
    Ref<Object> _list, _cover;

    REFLECTED
};

}

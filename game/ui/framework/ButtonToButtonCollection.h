/*
 * Declares a switch for one object that holds further buttons, closed along with this component
 * unless _closeOnDisable is off.
 */
#pragma once
#include "engine/object/Component.h"

namespace UI {

// A button that shows further buttons.
class ButtonToButtonCollection : public Engine::Component {
public:
    bool IsOpen() const;
    void Open();
    void Close();
    void Toggle();

protected:
    void OnDisabled() override;

private:
    Engine::Ref<Engine::Object> _collectionParent;
    bool _closeOnDisable = true;

    REFLECTED
};

}

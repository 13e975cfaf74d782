#pragma once
#include "engine/object/Component.h"

namespace Battles::UI {

class BattleStatusEffectPanelEntry;

// To be built: tells about one of the two fighters.
class CharacterPopup : public Engine::Component {
public:
    // A new line for an effect, to be set up by it; and back again.
    Engine::Ref<BattleStatusEffectPanelEntry> AddStatusEffectEntry() { return {}; }
    void RemoveStatusEffectEntry(Engine::Ref<BattleStatusEffectPanelEntry> /*entry*/) {}

    virtual bool HasNavigables() const { return false; }
    virtual void Navigate(int /*x*/, int /*y*/) {}
    virtual void SubmitSelected() {}
    virtual void ClearSelection() {}

    REFLECTED
};

}

#pragma once
#include "engine/object/Component.h"
#include "engine/object/DesignerEvent.h"

namespace UI {

// Stands on every page that belongs to the world: cards, notices, bags, offers, questions. The stage belongs to whoever fights or travels
// between worlds, so the page makes way when that begins, and doesn't open before it is over. What is asked to open meanwhile waits, and
// opens then.
//
//     UI.WorldPage: {_close: [{target: Notice Popup, call: Close}]}      # closed for good: he can open it again himself
//     UI.WorldPage:                                                      # an offer: comes back afterwards
class WorldPage : public Engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnStageChanged(bool isTaken);
    void WaitForStage();
    void ComeBack(bool isTaken);

    Engine::DesignerEvent<> _close;
    bool _opensMeanwhile = false;  // for pages that the chat and the fight itself need, too

    REFLECTED
};

}

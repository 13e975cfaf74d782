#pragma once
#include "engine/object/Component.h"

namespace Engine {
class OptionsListView;
}

namespace UI {

// Stands on the answers. On an upright phone they reach far up the picture of the world: then the camera looks lower, until whoever speaks
// and the player stand above them. There it stays for the rest of the talk, whatever is asked next, unless a script brings it nearer.
class FacesAboveAnswers : public Engine::Component {
protected:
    void OnStarted() override;
    void OnLate() override;
    void OnDisabled() override;

private:
    struct Faces {
        float Feet, Head;  // of all who talk, in pixels of the screen
    };
    static Faces WhoTalks();
    float Missing() const;
    static float RoomAbove();

    Engine::Ref<Engine::OptionsListView> _answers;
    float _wanted = 0;

    REFLECTED
};

}

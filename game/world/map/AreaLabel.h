#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"

namespace Engine {
class SpriteRenderer;
class TextRenderer;
}
namespace World {
enum class AreaID;
}

namespace Map {

// The name of an area on the map, once the player has been there.
class AreaLabel : public Engine::Component {
public:
    AreaLabel();

protected:
    void OnStarted() override;

private:
    Engine::Routine ShowWhenStarted();
    void Write();
    void OnPlayerAreaChanged();

    ::World::AreaID _areaID;
    Engine::Ref<Engine::TextRenderer> _label;
    Engine::Ref<Engine::SpriteRenderer> _background, _underline;  // as wide as the name
    float _labelWidthToBackgroundWidthMultiplier = 1, _backgroundMinimumWidth = 2.8f, _labelWidthToUnderlineWidthMultiplier = 1;

    REFLECTED
};

}

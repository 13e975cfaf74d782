#pragma once
#include "engine/object/Component.h"

namespace Engine {
class RawImage;
}

namespace UI {

// The player's picture between what he wears. Two buttons turn him round.
class EquipmentSlots : public Engine::Component {
public:
    void TurnPuppetClockwise();
    void TurnPuppetCounterClockwise();

    // For the pages of the menu that show him. He stays while the menu turns from one of them to another.
    static void ShowFigure();
    static void HideFigure();
    // One push of the stick turns him once; the caller keeps whether it still leans.
    static void TurnFigureByStick(bool& hasTurned);

protected:
    void OnEnabled() override;

private:
    Engine::Ref<Engine::RawImage> _rawImage;

    REFLECTED
};

}

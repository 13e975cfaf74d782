#pragma once
#include "engine/object/Component.h"

namespace Engine { class RawImage; }

namespace UI {

// The player's picture between what he wears. Two buttons turn him round.
class EquipmentSlots : public Engine::Component {
public:
    void TurnPuppetClockwise();
    void TurnPuppetCounterClockwise();

protected:
    void OnEnabled() override;

private:
    Engine::Ref<Engine::RawImage> _rawImage;

    REFLECTED
};

}

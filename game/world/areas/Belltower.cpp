#include "game/world/areas/Belltower.h"

#include "engine/object/Reflect.h"
#include "game/core/signals/WorldSignals.h"
#include "game/world/areas/BelltowerBuff.h"

REFLECT(World::Belltower, Engine::Component)
    FIELD(_buff)
    OPERATION(RingBell)
END

namespace World {

Belltower::Belltower() : _buff(BelltowerBuff::None) {}

void Belltower::RingBell() {}

void Belltower::SetIsRinging(bool isRinging) {
    _isRinging = isRinging;
    ::Core::Signals::Signals::Get<::Core::Signals::OnBelltowerRingingChanged>().Dispatch(this);
}

}

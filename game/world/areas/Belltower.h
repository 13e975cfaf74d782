#pragma once
#include "engine/object/Component.h"

namespace World {

enum class BelltowerBuff;

// To be built: a bell that the player rings for a blessing. He has one at a time; in a dungeon chance decides which one it is.
class Belltower : public Engine::Component {
public:
    void RingBell();
    bool IsRinging() const { return _isRinging; }
    // Whoever waits for the bell hears of it.
    void SetIsRinging(bool isRinging);
    // The bell has swung once more.
    void AdvanceRingBellRoutine() { _advanceRingBellRoutine = true; }

private:
    BelltowerBuff _buff;
    bool _isRinging = false, _advanceRingBellRoutine = false;

public:
    Belltower();

    REFLECTED
};

}

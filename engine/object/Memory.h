#pragma once

namespace Engine {

// The C library keeps what was freed for the next time. On a phone that memory is missing elsewhere, and the system ends whoever holds
// too much. Where the library has no such settings, nothing happens.
class Memory {
public:
    // From now on large blocks, such as pictures, go back as soon as they are freed.
    static void Install();
    // The small ones do after a change of scene.
    static void GiveBackFreed();
};

}

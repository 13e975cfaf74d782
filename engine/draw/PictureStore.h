#pragma once

namespace Engine {

// Finds sprites and textures by key, "items/sword_rare", on the pages into which the build has packed content/art.
class PictureStore {
public:
    static void Install();
    static void Uninstall();
    // Lets go of pages that were read ahead and not drawn since. They are read again when they are needed.
    static void ForgetUndrawn();
};

}

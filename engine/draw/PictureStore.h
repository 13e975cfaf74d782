#pragma once

namespace Engine {

// Finds sprites and textures by key, "items/sword_rare", on the pages into which the build has packed content/art.
class PictureStore {
public:
    static void Install();
    static void Uninstall();
    // Lets go of pages that were read ahead and not drawn since. They are read again when they are needed.
    static void ForgetUndrawn();
    // Pages stay in memory while textures are cut from them, until this is called: after each frame in which no scene is loading.
    static void ForgetCutPages();
};

}

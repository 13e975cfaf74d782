#pragma once
#include "engine/object/Asset.h"
#include "engine/scene/AssetStore.h"

#include <string>
#include <vector>

namespace Engine {
class Template;
}

namespace Character {

struct TextureFootstep {
    Engine::AssetReference TextureReference;
    Engine::Asset<Engine::Template> FootstepWalk, FootstepRun;
};
struct TagFootstep {
    std::string Tag;
    Engine::Asset<Engine::Template> FootstepWalk, FootstepRun;
};

// How one kind of feet sounds on each ground. Whoever has no running step there makes none when he runs.
class TextureFootsteps : public Engine::AssetObject {
public:
    const std::vector<TextureFootstep>& ByTexture() const { return _footstepsByTexture; }
    const std::vector<TagFootstep>& ByTag() const { return _footstepsByTag; }

private:
    std::vector<TextureFootstep> _footstepsByTexture;
    std::vector<TagFootstep> _footstepsByTag;

    REFLECTED
};

}

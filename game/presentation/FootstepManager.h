/*
 * Offers footsteps to other code through Instance; the caller brings with each step the table that
 * links tags and textures to templates, so walkers can have different ones.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/AssetStore.h"

namespace Engine {
class Template;
}

namespace Character {

class Character;
class TextureFootsteps;

// Lets steps be heard and leave traces, by the ground below the foot.
class FootstepManager : public Engine::Component {
public:
    // Set in OnCreated; a manager created later takes its place.
    static Engine::Ref<FootstepManager> Instance;

    // None on ground that the table doesn't know.
    void AddFootstepAt(Engine::Vector3 position, bool isRunning, Engine::Ref<Character> character,
        const Engine::Asset<TextureFootsteps>& textureFootsteps);
    // Both lookups return an empty asset without a table or a match.
    static Engine::Asset<Engine::Template> GetFootstepFromTag(
        const Engine::Asset<TextureFootsteps>& table, const std::string& tag, bool isRunning);
    static Engine::Asset<Engine::Template> GetFootstepFromTexture(
        const Engine::Asset<TextureFootsteps>& table, const Engine::AssetReference& texture, bool isRunning);

protected:
    void OnCreated() override;

private:
    Engine::Asset<Engine::Template> FindFootstep(Engine::Vector3 position, bool isRunning, const Engine::Asset<TextureFootsteps>& table);

    Engine::LayerMask _surfaceLayers = Engine::LayerMask::Everything();
    // Filled by FindFootstep and walked through while it looks up tags.
    std::vector<Engine::Ref<Engine::Collider>> _surfaces;

    REFLECTED
};

}

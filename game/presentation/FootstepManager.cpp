/*
 * Finds the step template that suits the ground and puts a pooled copy there. AddFootstepAt asks
 * FindFootstep, which first tries the tags of surfaces at the point and then the strongest texture
 * of the terrain below; both lookups read the table that the caller brings. The copy is told whose
 * step it is and then switched on, and looks after itself from there.
 */
#include "game/presentation/FootstepManager.h"

#include "engine/object/Reflect.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "game/core/Services.h"
#include "game/presentation/Footstep.h"
#include "game/presentation/TextureFootsteps.h"
#include "game/util/PoolManager.h"
#include "game/world/environment/FootstepSurface.h"
#include "game/world/environment/SplatTerrain.h"

REFLECT(Character::TextureFootstep)
    FIELD(TextureReference)
    FIELD(FootstepWalk)
    FIELD(FootstepRun)
END
REFLECT(Character::TagFootstep)
    FIELD(Tag)
    FIELD(FootstepWalk)
    FIELD(FootstepRun)
END
REFLECT(Character::TextureFootsteps, Engine::AssetObject)
    FIELD(_footstepsByTexture)
    FIELD(_footstepsByTag)
END
REFLECT(Character::FootstepManager, Engine::Component)
    FIELD(_surfaceLayers)
END

namespace Character {

using Step = Engine::Asset<Engine::Template>;
using Table = Engine::Asset<TextureFootsteps>;

Engine::Ref<FootstepManager> FootstepManager::Instance;

void FootstepManager::OnCreated() {
    Component::OnCreated();
    Instance = this;
}

Step FootstepManager::GetFootstepFromTag(const Table& table, const std::string& tag, bool isRunning) {
    // The first entry with this tag wins; an empty tag never matches, even if the table has an
    // entry without one.
    if (table && !tag.empty())
        for (const TagFootstep& entry : table->ByTag())
            if (entry.Tag == tag) return isRunning ? entry.FootstepRun : entry.FootstepWalk;
    return {};
}

Step FootstepManager::GetFootstepFromTexture(const Table& table, const Engine::AssetReference& texture, bool isRunning) {
    if (table && texture.IsValid())
        for (const TextureFootstep& entry : table->ByTexture())
            if (entry.TextureReference == texture) return isRunning ? entry.FootstepRun : entry.FootstepWalk;
    return {};
}

Step FootstepManager::FindFootstep(Engine::Vector3 position, bool isRunning, const Table& table) {
    Engine::PhysicsQueries::AtPoint(position, {_surfaceLayers, true}, _surfaces);
    for (const auto& collider : _surfaces) {
        const auto surface = collider->Get<::World::FootstepSurface>();
        const Step step = surface ? GetFootstepFromTag(table, surface->FootstepTag(), isRunning) : Step();
        // A tag that the table doesn't know doesn't end the search: the next collider may have one
        // that it does, and after them comes the terrain.
        if (step) return step;
    }
    constexpr float GroundDepth = 10;
    // The terrain is looked for at most 10 units below.
    const auto ground = Engine::PhysicsQueries::FindGround(position, GroundDepth, _surfaceLayers);
    const auto terrain = ground.Object ? ground.Object->Get<::World::SplatTerrain>() : nullptr;
    if (!terrain) return {};
    const auto texture = terrain->GetSplatDataAtUV(ground.TextureCoordinate.X, ground.TextureCoordinate.Y).GetStrongestTexture();
    return texture ? GetFootstepFromTexture(table, *texture, isRunning) : Step();
}

void FootstepManager::AddFootstepAt(Engine::Vector3 position, bool isRunning, Engine::Ref<Character> character, const Table& table) {
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    if (::Services::IsStarting || !pools) return;
    const Step step = FindFootstep(position, isRunning, table);
    // The template must carry a Footstep, or nothing is made.
    const auto prototype = step ? step->Prototype().Get<Footstep>() : nullptr;
    if (!prototype) return;
    const auto made = pools->GetInstance(prototype, position, Engine::Quaternion());
    // Must come before SetActive: switching it on plays the sound chosen here, so otherwise the
    // sound of its earlier use would be heard.
    made->SetCharacter(character);
    made->Owner().SetActive(true);
}

}

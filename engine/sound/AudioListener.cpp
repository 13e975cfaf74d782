/*
 * Keeps the enabled listeners in the order of their enabling and gives the position of the first,
 * or none if there is none.
 */
#include "engine/sound/AudioListener.h"

#include "engine/object/Reflect.h"

REFLECT(Engine::AudioListener, Engine::Component)
END

namespace Engine {

static std::vector<Ref<AudioListener>> active;

std::optional<Vector3> AudioListener::Position() {
    return active.empty() ? std::nullopt : std::optional(active.front()->Owner().Position());
}

void AudioListener::OnEnabled() { active.emplace_back(this); }
void AudioListener::OnDisabled() { std::erase(active, Ref(this)); }

}

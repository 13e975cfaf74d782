/*
 * Keeps one shared list of the enabled components, and AllEnabled hands out the list itself, so
 * none may be enabled or disabled while a caller walks through it.
 */
#include "game/world/characters/ProxyDialogueNpc.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"

REFLECT(Character::ProxyDialogueNpc, Engine::Component)
    FIELD(_name)
    FIELD(_lookAtTransform)
    FIELD(_animator)
    FIELD(_isImportant)
END

namespace Character {

static std::vector<Engine::Ref<ProxyDialogueNpc>> enabled;
const std::vector<Engine::Ref<ProxyDialogueNpc>>& ProxyDialogueNpc::AllEnabled() { return enabled; }

void ProxyDialogueNpc::OnEnabled() {
    Component::OnEnabled();
    enabled.push_back(this);
}

void ProxyDialogueNpc::OnDisabled() {
    std::erase(enabled, this);
    Component::OnDisabled();
}

}

#include "game/battles/BattleEnvironmentController.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Layers.h"
#include "game/presentation/EnvironmentCameraController.h"
#include "game/presentation/PuppetController.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"

#include <algorithm>

REFLECT_ENUM(Battles::BattleEnvironmentHideFlags, None, Environment, CharacterPuppets, All)

REFLECT(Battles::BattleEnvironmentController, Engine::Component)
    FIELD(_environmentCameraController)
    FIELD(_targetEnvironmentAlpha)
END

namespace Battles {

using enum BattleEnvironmentHideFlags;

bool BattleEnvironmentController::Hides(BattleEnvironmentHideFlags flag) const {
    return (static_cast<int>(HideFlags) & static_cast<int>(flag)) != 0;
}

void BattleEnvironmentController::FindThingsToHide(std::vector<Fighter> exclusions) {
    _charactersToExcludeFromEnvironmentHiding = std::move(exclusions);
    _charactersToFadeManually.clear();
    auto& excluded = _charactersToExcludeFromEnvironmentHiding;
    const auto npcs = ::Character::NPCManager::Instance;
    if (HideFlags == All || !npcs) return;
    for (const auto& npc : npcs->AllNpcs()) {
        const bool isVisible = npc && npc->PuppetController() && npc->PuppetController()->IsVisible();
        if (!isVisible || std::ranges::find(excluded, Fighter(npc)) != excluded.end()) continue;
        if (HideFlags == Environment) excluded.push_back(npc);
        if (HideFlags == CharacterPuppets) _charactersToFadeManually.push_back(npc);
    }
}

void BattleEnvironmentController::FadeOutEnvironment(float duration, std::vector<Fighter> exclusions) {
    FindThingsToHide(std::move(exclusions));
    if (Hides(Environment) && _environmentCameraController) {
        MoveToLayer("Battle");
        _environmentCameraController->Owner().SetActive(true);
        _environmentCameraController->Fade(_targetEnvironmentAlpha, duration);
    } else if (Hides(CharacterPuppets)) {
        FadeByHand(0, duration);
    }
}

void BattleEnvironmentController::FadeInEnvironment(float duration) {
    if (Hides(Environment) && _environmentCameraController)
        _environmentCameraController->Fade(1, duration).OnComplete({this, &BattleEnvironmentController::OnEnvironmentIsBright});
    else if (Hides(CharacterPuppets)) FadeByHand(1, duration);
}

void BattleEnvironmentController::OnEnvironmentIsBright() {
    MoveToLayer("Character");
    _environmentCameraController->Owner().SetActive(false);
}

void BattleEnvironmentController::FadeByHand(float alpha, float duration) const {
    for (const Fighter& character : _charactersToFadeManually)
        if (character && character->PuppetController()) character->PuppetController()->Fade(alpha, duration, Engine::Ease::InOutQuad, true);
}

void BattleEnvironmentController::MoveToLayer(const char* layer) const {
    const int number = Engine::Layers::Find(layer);
    for (const Fighter& character : _charactersToExcludeFromEnvironmentHiding)
        if (number >= 0 && character && character->PuppetController())
            character->PuppetController()->Owner().SetLayerWithDescendants(number);
}

}

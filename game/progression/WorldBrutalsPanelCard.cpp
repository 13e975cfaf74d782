/*
 * Dresses one card of the collection from its entry. Setup does all of it at once, from whether
 * the Brutal was discovered, whether he was killed and whether he was the last to fall; nothing
 * here follows later changes, so a new state needs another Setup.
 */
#include "game/progression/WorldBrutalsPanelCard.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"

REFLECT(UI::Brutals::WorldBrutalsPanelCard, Engine::Component)
    FIELD(_normalFrame)
    FIELD(_godFrame)
    FIELD(_frame)
    FIELD(_background)
    FIELD(_backgroundUndiscoveredTint)
    FIELD(_backgroundDiscoveredTint)
    FIELD(_backgroundFillers)
    FIELD(_backgroundFillerUndiscoveredTint)
    FIELD(_backgroundFillerDiscoveredTint)
    FIELD(_backgroundFillerKilledTint)
    FIELD(_portrait)
    FIELD(_portraitUndiscoveredTint)
    FIELD(_portraitDiscoveredTint)
    FIELD(_portraitKilledTint)
    FIELD(_effect)
    FIELD(_redOverlay)
    FIELD(_redFillers)
    FIELD(_outline)
    FIELD(_cross)
    FIELD(_nameLabel)
    OPERATION(OnClick)
END

namespace UI::Brutals {

void WorldBrutalsPanelCard::Setup(const ::World::WorldBrutal& brutal, OnInspect clickCallback) {
    WorldBrutal = &brutal;
    ClickCallback = std::move(clickCallback);
    const bool isDiscovered = brutal.Brutal->Discovered, isKilled = brutal.Brutal->TimesKilled > 0;
    // A kill outranks discovery: with 2 kills the killed tint is taken whatever Discovered says.
    // The name and the background look at discovery alone.
    const auto choose = [&](const Engine::Color& undiscovered, const Engine::Color& discovered, const Engine::Color& killed) {
        return isKilled ? killed : isDiscovered ? discovered : undiscovered;
    };
    _frame->SetPicture(brutal.IsGodBrutal ? _godFrame : _normalFrame);
    _nameLabel->SetText(isDiscovered ? brutal.Brutal->ShownName() : "???");
    _background->SetColor(isDiscovered ? _backgroundDiscoveredTint : _backgroundUndiscoveredTint);
    _redOverlay->SetActive(isKilled);
    for (const auto& filler : _backgroundFillers)
        filler->SetColor(choose(_backgroundFillerUndiscoveredTint, _backgroundFillerDiscoveredTint, _backgroundFillerKilledTint));
    // The effect is optional on a card, and runs just between the first meeting and the first
    // kill.
    if (_effect) _effect->SetEnabled(isDiscovered && !isKilled);
    _portrait->SetColor(choose(_portraitUndiscoveredTint, _portraitDiscoveredTint, _portraitKilledTint));
    const auto hunts = ::World::BrutalManager::Instance;
    // Compared by address, so the card must have been given BrutalManager's own entry and not a
    // copy.
    const bool isLastKill = hunts && hunts->LastKilledWorldBrutal() == &brutal;
    _outline->SetActive(isLastKill);
    _cross->SetActive(isLastKill);
    _currentHandle.Show(_portrait, brutal.AddressablePortrait);
}

void WorldBrutalsPanelCard::OnDisabled() {
    // Setup is what shows the portrait, so after this a card needs another Setup to have one. The
    // panel makes new cards whenever it opens.
    _currentHandle.Release(_portrait);
    Component::OnDisabled();
}

}

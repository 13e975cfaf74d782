/*
 * Fills one day's card from the tiers passed to it, where a null pointer stands for a day with no
 * Brutal to show.
 */
#include "game/progression/DailyBrutalsPanelCard.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Image.h"
#include "game/world/areas/BrutalManager.h"

REFLECT(UI::Brutals::DailyBrutalsPanelCard, Engine::Component)
    FIELD(_questionMark)
    FIELD(_portraitRoot)
    FIELD(_portrait)
    FIELD(_tierIcon)
    FIELD(_notKilledRoot)
    FIELD(_killedRoot)
END

namespace UI::Brutals {

void DailyBrutalsPanelCard::Setup(const ::World::DailyBrutalTiers* tiers, const Engine::Asset<Engine::Sprite>& tierSprite, bool isKilled) {
    _questionMark->SetActive(!tiers);
    _portraitRoot->SetActive(tiers);
    _tierIcon->Owner().SetActive(tiers);
    _tierIcon->SetPicture(tierSprite);
    _notKilledRoot->SetActive(!isKilled);
    _killedRoot->SetActive(isKilled);
    // Null tiers go through Show as well, with an empty reference, so the handle hears of it when
    // a reused card loses its Brutal.
    _currentHandle.Show(_portrait, tiers ? tiers->AddressablePortrait : Engine::AssetReference());
}

}

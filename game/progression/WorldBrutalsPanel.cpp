/*
 * Fills the collection of world Brutals when it opens and empties it when it closes. BrutalManager
 * supplies the entries and totals; MakeCards turns entries into cards, and a click, the pad or
 * SelectFirstCard leads to InspectBrutal, which decides what the detail side shows. The cards keep
 * plain pointers to BrutalManager's entries, so these must stay in place as long as the cards
 * exist.
 */
#include "game/progression/WorldBrutalsPanel.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/progression/WorldBrutalsPanelCard.h"
#include "game/ui/framework/UniformTextAutoSize.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"

REFLECT(UI::Brutals::WorldBrutalsPanel, Engine::Component)
    FIELD(_noBrutalInspectPanel)
    FIELD(_notDiscoveredInspectPanel)
    FIELD(_brutalInspectPanel)
    FIELD(_portrait)
    FIELD(_name)
    FIELD(_description)
    FIELD(_lastKill)
    FIELD(_cardsParent)
    FIELD(_cardTemplate)
    FIELD(_uniformTextAutoSize)
    FIELD(_killCounter)
    FIELD(_bronzeAchievement)
    FIELD(_silverAchievement)
    FIELD(_goldAchievement)
    FIELD(_scrollRect)
END

namespace UI::Brutals {

using ::World::BrutalManager;

// --- opening ---

void WorldBrutalsPanel::OnEnabled() {
    Component::OnEnabled();
    MakeCards();
    const auto hunts = BrutalManager::Instance;
    // With 3 of 12 killed this reads 3/12; without a BrutalManager it reads 0/0. The total counts
    // all entries, also those that MakeCards leaves out.
    _killCounter->SetText("<color=#b43338>" + std::to_string(hunts ? hunts->GetWorldBrutalsKilledCount() : 0) +
        "</color><color=#69655e>/</color>" + std::to_string(hunts ? hunts->WorldBrutals().size() : 0));
    _bronzeAchievement->SetActive(hunts && hunts->HasUnlockedWorldBrutalsBronzeAchievement());
    _silverAchievement->SetActive(hunts && hunts->HasUnlockedWorldBrutalsSilverAchievement());
    _goldAchievement->SetActive(hunts && hunts->HasUnlockedWorldBrutalsGoldAchievement());
    InspectBrutal(nullptr);
    if (hunts) hunts->SetHasUnseenWorldBrutalUpdates(false);
}

void WorldBrutalsPanel::OnDisabled() {
    RemoveCards();
    // Null is the one case in which InspectBrutal releases the portrait, so a closed panel doesn't
    // hold on to it.
    InspectBrutal(nullptr);
    _cursor.Leave();
    Component::OnDisabled();
}

void WorldBrutalsPanel::MakeCards() {
    // Starting from nothing keeps a repeated call from doubling the cards.
    RemoveCards();
    const auto hunts = BrutalManager::Instance;
    if (!hunts) return;
    const bool knowsGods = hunts->HasKilledAllWorldBrutals(false);
    for (const ::World::WorldBrutal& brutal : hunts->WorldBrutals()) {
        if (!brutal.Brutal || (brutal.IsGodBrutal && !knowsGods)) continue;
        const auto card =
            Engine::Instantiate(_cardTemplate, Engine::Ref<Engine::Object>(&_cardsParent->Owner()))->Get<WorldBrutalsPanelCard>();
        card->Setup(brutal, {this, &WorldBrutalsPanel::InspectBrutal});
        _cards.push_back(card);
        _uniformTextAutoSize->AddText(card->NameLabel());
        // Each god moves to the very front, so of two gods the later one in the list stands first.
        if (brutal.IsGodBrutal) card->Owner().SetFirstSibling();
    }
}

void WorldBrutalsPanel::RemoveCards() {
    // The list is emptied before any card is destroyed, so _cards doesn't keep cards that are on
    // their way out. A label leaves the size group while its card still exists.
    for (const auto& card : std::exchange(_cards, {})) {
        if (!card) continue;
        _uniformTextAutoSize->RemoveText(card->NameLabel());
        card->Owner().Destroy();
    }
}

// --- one of them ---

void WorldBrutalsPanel::InspectBrutal(const ::World::WorldBrutal* brutal) {
    // Null counts as undiscovered, so past the early return below there is an entry to read. Its
    // Brutal must be set, which MakeCards sees to for the cards.
    const bool isDiscovered = brutal && brutal->Brutal->Discovered;
    _noBrutalInspectPanel->SetActive(!brutal);
    _notDiscoveredInspectPanel->SetActive(brutal && !isDiscovered);
    _brutalInspectPanel->SetActive(isDiscovered);
    if (!brutal) _currentHandle.Release(_portrait);
    if (!isDiscovered) return;
    _name->SetText(brutal->Brutal->ShownName());
    _description->SetText(brutal->Brutal->TimesKilled > 0 ? brutal->LocalizedDescription.Get() : "<size=30%>???");
    _lastKill->SetActive(BrutalManager::Instance && BrutalManager::Instance->LastKilledWorldBrutal() == brutal);
    _currentHandle.Show(_portrait, brutal->AddressablePortrait);
}

// --- a pad ---

void WorldBrutalsPanel::SelectFirstCard() {
    _cursor.Leave();
    if (!_cards.empty()) InspectBrutal(_cards.front()->WorldBrutal);
}

void WorldBrutalsPanel::OnFrame() {
    Component::OnFrame();
    if (!::ControllerSupport::GameInput::Hears(*this)) return;
    // Only a frame in which the cursor yields a card changes the details; otherwise the last
    // choice stays.
    if (const auto card = _cursor.Navigate(_cards, _scrollRect)) InspectBrutal(card->WorldBrutal);
}

}

#include "game/progression/WorldBrutalsPanel.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiText.h"
#include "game/input/GameInput.h"
#include "game/progression/BrutalsView.h"
#include "game/progression/WorldBrutalsPanelCard.h"
#include "game/ui/framework/UniformTextAutoSize.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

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

using ::ControllerSupport::GameInput;
using ::World::BrutalManager;

// --- opening ---

void WorldBrutalsPanel::OnEnabled() {
    Component::OnEnabled();
    MakeCards();
    const auto hunts = BrutalManager::Instance;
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
    InspectBrutal(nullptr);
    _selectedIndex = 0;
    Component::OnDisabled();
}

void WorldBrutalsPanel::MakeCards() {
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
        if (brutal.IsGodBrutal) card->Owner().SetFirstSibling();
    }
}

void WorldBrutalsPanel::RemoveCards() {
    for (const auto& card : std::exchange(_cards, {})) {
        if (!card) continue;
        _uniformTextAutoSize->RemoveText(card->NameLabel());
        card->Owner().Destroy();
    }
}

// --- one of them ---

void WorldBrutalsPanel::InspectBrutal(const ::World::WorldBrutal* brutal) {
    const bool isDiscovered = brutal && brutal->Brutal->Discovered;
    _noBrutalInspectPanel->SetActive(!brutal);
    _notDiscoveredInspectPanel->SetActive(brutal && !isDiscovered);
    _brutalInspectPanel->SetActive(isDiscovered);
    if (!brutal) _currentHandle.Release(_portrait);
    if (!isDiscovered) return;
    _name->SetText(brutal->Brutal->Name());
    _description->SetText(brutal->Brutal->TimesKilled > 0 ? brutal->LocalizedDescription.Get() : "<size=30%>???");
    _lastKill->SetActive(BrutalManager::Instance && BrutalManager::Instance->LastKilledWorldBrutal() == brutal);
    _currentHandle.Show(_portrait, brutal->AddressablePortrait);
}

// --- a pad ---

void WorldBrutalsPanel::SelectFirstCard() {
    if (_cards.empty()) return;
    SelectCard(0);
    InspectBrutal(_cards.front()->WorldBrutal);
}

void WorldBrutalsPanel::SelectCard(int index) {
    if (index < 0 || index >= std::ssize(_cards)) return;
    if (_selectedIndex < std::ssize(_cards)) _cards[static_cast<std::size_t>(_selectedIndex)]->SetSelected(false);
    _selectedIndex = index;
    const auto& card = _cards[static_cast<std::size_t>(index)];
    card->SetSelected(true);
    ScrollToCard(*card);
}

int WorldBrutalsPanel::Neighbour(int right, int down) const {
    const int last = static_cast<int>(_cards.size()) - 1, lastRow = last / GridColumns;
    const int row = _selectedIndex / GridColumns, column = _selectedIndex % GridColumns;
    if (down != 0) return std::min(std::clamp(row + down, 0, lastRow) * GridColumns + column, last);
    const int lastColumn = row == lastRow ? last - GridColumns * lastRow : GridColumns - 1;
    return row * GridColumns + std::clamp(column + right, 0, lastColumn);
}

// Only as far as needed, in the content's own units.
void WorldBrutalsPanel::ScrollToCard(const WorldBrutalsPanelCard& card) {
    if (!_scrollRect) return;
    const auto content = _scrollRect->Content(), window = _scrollRect->Viewport();
    Engine::Layout::RebuildNow(*content);
    const Engine::Rect place = card.Owner().Get<Engine::RectTransform>()->WorldBounds(), view = window->WorldBounds();
    const float above = place.Top() - view.Top(), below = view.Y - place.Y;
    const float unit = content->WorldBounds().Height / std::max(content->Height(), 1.0f);
    if (above <= 0 && below <= 0) return;
    const Engine::Vector2 offset = _scrollRect->ContentOffset();
    _scrollRect->SetContentOffset({offset.X, offset.Y + (above > 0 ? -above : below) / unit});
}

void WorldBrutalsPanel::OnFrame() {
    Component::OnFrame();
    const auto view = Owner().FindAbove<BrutalsView>();
    if (!GameInput::Instance || !GameInput::IsUsingGamepad() || _cards.empty() || !view || !view->HasInput()) return;
    if (Engine::Vector2 direction; GameInput::Instance->TryGetNavigationDirection(direction)) {
        const auto step = [](float value) { return value > 0.5f ? 1 : value < -0.5f ? -1 : 0; };
        if (const int next = Neighbour(step(direction.X), -step(direction.Y)); next != _selectedIndex) SelectCard(next);
    }
    if (GameInput::WasSubmitted()) InspectBrutal(_cards[static_cast<std::size_t>(_selectedIndex)]->WorldBrutal);
}

}

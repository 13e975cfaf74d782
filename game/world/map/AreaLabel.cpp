/*
 * Shows an area's name once the player has discovered that area, with a background and an
 * underline sized to the text. ShowWhenStarted waits for the services, writes the label and hides
 * it; OnPlayerAreaChanged then checks at each signal until the area is found.
 */
#include "game/world/map/AreaLabel.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/text/TextRenderer.h"
#include "game/character/Player.h"
#include "game/core/CoroutineManager.h"
#include "game/core/Services.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/world/areas/Area.h"
#include "game/world/areas/AreaID.h"

#include <algorithm>

REFLECT(Map::AreaLabel, Engine::Component)
    FIELD(_areaID)
    FIELD(_label)
    FIELD(_background)
    FIELD(_labelWidthToBackgroundWidthMultiplier)
    FIELD(_backgroundMinimumWidth)
    FIELD(_underline)
    FIELD(_labelWidthToUnderlineWidthMultiplier)
END

namespace Map {

using ::Core::Signals::Signals;
using AreaChanged = ::Core::Signals::OnPlayerAreaChanged;

AreaLabel::AreaLabel() : _areaID(::World::AreaID::None) {}

void AreaLabel::OnStarted() {
    Component::OnStarted();
    StartRoutine(ShowWhenStarted());
}

static void SetWidth(const Engine::Ref<Engine::SpriteRenderer>& renderer, float width) {
    if (renderer) renderer->SetSize({width, renderer->Size().Y});
}

void AreaLabel::Write() {
    if (const auto area = ::World::Area::GetArea(_areaID)) _label->SetText(area->Name());
    constexpr float UnitsPerFontSize = 0.01f;
    const float width = _label->PreferredSize().X * UnitsPerFontSize;
    // A preferred width of 200 makes 2 units; times 1.5 that is 3, but a minimum of 4 would win.
    // The underline has no minimum.
    SetWidth(_background, std::max(_backgroundMinimumWidth, width * _labelWidthToBackgroundWidthMultiplier));
    SetWidth(_underline, width * _labelWidthToUnderlineWidthMultiplier);
}

Engine::Routine AreaLabel::ShowWhenStarted() {
    while (::Services::IsStarting) co_await Engine::NextFrame();
    Write();
    // Listens while hidden too, so the label appears in the current language.
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&AreaLabel::Write>(this));
    // No wait follows, so the steps below still run in this same pass.
    Owner().SetActive(false);
    Signals::Get<AreaChanged>().AddListener(Engine::Bind<&AreaLabel::OnPlayerAreaChanged>(this));
    // The area may have been discovered long ago, and then no signal need come for it.
    OnPlayerAreaChanged();
}

void AreaLabel::OnPlayerAreaChanged() {
    const auto player = ::Character::Player::Current();
    // Without a player the label stays hidden and goes on listening.
    if (!player || std::find(player->DiscoveredAreas.begin(), player->DiscoveredAreas.end(), _areaID) == player->DiscoveredAreas.end())
        return;
    Owner().SetActive(true);
    // Nothing here hides the label again, so further signals are of no use.
    Signals::Get<AreaChanged>().RemoveListener(Engine::Bind<&AreaLabel::OnPlayerAreaChanged>(this));
}

}

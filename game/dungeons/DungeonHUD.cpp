/*
 * Keeps the dungeon display in step with the current room. While enabled it listens to two
 * signals: a change of depth refreshes everything, progress in the room only the kill marks. Both
 * handlers read the state from the DungeonManager and do nothing outside a dungeon.
 */
#include "game/dungeons/DungeonHUD.h"

#include "engine/object/Reflect.h"
#include "engine/ui/UiText.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"

REFLECT(UI::Dungeon::DungeonHudKillIndicators)
    FIELD(KillIndicators)
END
REFLECT(UI::Dungeon::DungeonHUD, Engine::Component)
    FIELD(_depthTexts)
    FIELD(_normalRoomRoot)
    FIELD(_treasureRoomRoot)
    FIELD(_bossRoomRoot)
    FIELD(_safeRoomRoot)
    FIELD(_killIndicators)
END

namespace UI::Dungeon {

using ::Core::Signals::Signals;
using ::World::Dungeons::DungeonManager;
using ::World::Dungeons::DungeonRoomType;

void DungeonHUD::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<::Core::Signals::OnDungeonDepthChanged>().AddListener(Engine::Bind<&DungeonHUD::OnDungeonDepthChanged>(this));
    Signals::Get<::Core::Signals::OnDungeonRoomProgression>().AddListener(Engine::Bind<&DungeonHUD::UpdateRoomProgression>(this));
    // Brings the display up to date at once, since changes made while it was disabled weren't
    // heard.
    OnDungeonDepthChanged();
}
void DungeonHUD::OnDisabled() {
    // The bindings must name the same methods as in OnEnabled, so that the listeners are found and
    // removed.
    Signals::Get<::Core::Signals::OnDungeonDepthChanged>().RemoveListener(Engine::Bind<&DungeonHUD::OnDungeonDepthChanged>(this));
    Signals::Get<::Core::Signals::OnDungeonRoomProgression>().RemoveListener(Engine::Bind<&DungeonHUD::UpdateRoomProgression>(this));
    Component::OnDisabled();
}

void DungeonHUD::OnDungeonDepthChanged() {
    if (!DungeonManager::IsInDungeon()) return;
    for (const auto& text : _depthTexts) text->SetText(std::to_string(DungeonManager::Instance->CurrentDungeonDepth()));
    const DungeonRoomType kind = DungeonManager::Instance->CurrentDungeon->DungeonRoomType;
    using enum DungeonRoomType;
    // Exactly the root that matches the room's kind is shown; roots that aren't assigned are
    // passed over.
    for (const auto& [root, itsKind] : {std::pair(_normalRoomRoot, Normal), std::pair(_treasureRoomRoot, Treasure),
             std::pair(_bossRoomRoot, Boss), std::pair(_safeRoomRoot, Safe)})
        if (root) root->SetActive(itsKind == kind);
    UpdateRoomProgression();
}

void DungeonHUD::UpdateRoomProgression() {
    if (!DungeonManager::IsInDungeon()) return;
    const int kills = DungeonManager::Instance->CurrentDungeon->CurrentKills;
    // Each group is lit from its start: with 2 kills, places 0 and 1 are on and the rest off. More
    // kills than marks simply leave all of them lit.
    for (const auto& group : _killIndicators)
        for (int place = 0; place < std::ssize(group.KillIndicators); ++place)
            group.KillIndicators[static_cast<std::size_t>(place)]->SetActive(place < kills);
}

}

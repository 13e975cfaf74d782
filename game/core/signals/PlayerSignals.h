#pragma once
#include "game/core/signals/Signals.h"

class PersistentItem;
namespace QuestSystem {
class Quest;
class QuestPartRequirement;
}
namespace Skills {
enum class SkillID;
}

namespace Core::Signals {

// The player entered or left an area.
class OnPlayerAreaChanged : public ASignal<> {};
// The player began or ended a rest at a shrine.
class OnPlayerRestingAtShrine : public ASignal<> {};
// A level-up improvement was chosen.
class OnPlayerLevelUpImprovementsChanged : public ASignal<> {};
// The level of a skill changed.
class OnPlayerSkillLevelChanged : public ASignal<::Skills::SkillID> {};
// The player's skill points were given back.
class OnPlayerSkillsReset : public ASignal<> {};
// The story turned the player into a vampire.
class OnPlayerBecomeVampire : public ASignal<> {};
// The player got an item or relic.
class OnPlayerItemAdded : public ASignal<Engine::Shared<::PersistentItem>> {};
// An item left the player's inventory.
class OnPlayerItemRemoved : public ASignal<Engine::Shared<::PersistentItem>> {};
// The player put on an item or relic.
class OnPlayerItemEquipped : public ASignal<Engine::Shared<::PersistentItem>> {};
// The player took off an item or relic.
class OnPlayerItemUnequipped : public ASignal<Engine::Shared<::PersistentItem>> {};
// A quest was started, progressed, completed or reset.
class QuestProgressed : public ASignal<Engine::Shared<::QuestSystem::Quest>> {};
// A requirement of a quest part was met, or is no longer met.
class QuestPartRequirementCompletionChanged : public ASignal<Engine::Shared<::QuestSystem::QuestPartRequirement>> {};
// Another side quest is tracked: previous, current.
class ChangedTrackedSideQuest : public ASignal<Engine::Shared<::QuestSystem::Quest>, Engine::Shared<::QuestSystem::Quest>> {};

}

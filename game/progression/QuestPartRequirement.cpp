/*
 * Decides whether one condition of an automatic quest part holds, and wakes the part when that may
 * have changed. Start subscribes to the source that fits Type and enters the requirement in
 * RunningQuestPartRequirements. The handlers filter the news and call
 * QuestPart::EvaluateQuestPart, which comes back through EvaluateQuestPartRequirement for the
 * answer. So a handler is a mere trigger, save for kills, which it also counts. Init must come
 * before Start, and Stop must find the same Type and operands as Start did, or it would remove
 * other listeners.
 */
#include "game/progression/QuestPartRequirement.h"

#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "engine/object/Startup.h"
#include "engine/text/Culture.h"
#include "game/battles/BattleController.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/ContentKinds.h"
#include "game/core/Guarded.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/items/PersistentItem.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestPart.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/FloatExtensions.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/YarnVariableEventsManager.h"

#include <algorithm>
#include <cmath>

REFLECT_ENUM(QuestSystem::QuestPartRequirementType, None, YarnVariableValue, ItemInInventory, ItemEquipped, KilledEnemy, KilledEnemyGlobal)
REFLECT(QuestSystem::QuestPartRequirement, Engine::SharedObject)
    FIELD(id)
    FIELD(requirementText)
    FIELD(Type)
    FIELD(questPartRequirementData1)
    FIELD(questPartRequirementData2)
    FIELD(hasQuestMarker)
    FIELD(guidMarker)
    AFTER_READING(ExpectNames)
END

namespace QuestSystem {

// Whatever kind of name the first operand is.
void QuestPartRequirement::ExpectNames() const {
    using enum QuestPartRequirementType;
    const auto expect = [&](const Engine::NameKind& kind) { Engine::ContentNames::Expect(kind, questPartRequirementData1); };
    switch (Type) {
        case YarnVariableValue: return expect(Engine::VariableNames);
        case ItemInInventory:
        case ItemEquipped: return expect(Content::ItemNames);
        case KilledEnemy:
        case KilledEnemyGlobal: return expect(Content::WordNames<::Character::NpcID>);
        case None: return;
    }
}

using ::Core::SaveManager;
using ::Core::Signals::OnPlayerItemAdded;
using ::Core::Signals::OnPlayerItemEquipped;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThanOrEqualTo;
using enum QuestPartRequirementType;

std::vector<Engine::Shared<QuestPartRequirement>> QuestPartRequirement::RunningQuestPartRequirements;
static const Engine::Startup reset(Engine::StartupWave::Resets, &QuestPartRequirement::InitRunning);

void QuestPartRequirement::Init() {
    // Definitions are shared: what the last character did doesn't count for this one.
    _lastEvaluation = false;
    // Until Start reads the save, a global kill requirement stands at 0, and a positive target
    // isn't met.
    _cachedKilledEnemyGlobalCount = 0;
}

// --- listening ---

bool QuestPartRequirement::IsRunning() const {
    return std::ranges::any_of(RunningQuestPartRequirements, [this](const auto& each) { return each.Get() == this; });
}

void QuestPartRequirement::Start() {
    // A second Start changes nothing, so there is one subscription and one entry in the list per
    // requirement.
    if (IsRunning()) return;
    // Read before the part's first check, so that earlier kills count: with 12 in the save and a
    // target of 10 the requirement holds at once.
    if (Type == KilledEnemyGlobal) _cachedKilledEnemyGlobalCount = GlobalKills();
    Listen(true);
    // The list shares ownership, so a requirement lives at least as long as it listens.
    RunningQuestPartRequirements.push_back(Engine::SharedFromThis(this));
}

void QuestPartRequirement::Stop() {
    if (!IsRunning()) return;
    Listen(false);
    std::erase_if(RunningQuestPartRequirements, [this](const auto& each) { return each.Get() == this; });
}

void QuestPartRequirement::Listen(bool starts) {
    const auto hear = [&](auto& signal, auto handler) { starts ? signal.AddListener(handler) : signal.RemoveListener(handler); };
    using Variables = ::World::ConditionalEvents::YarnVariableEventsManager;
    const std::string& name = questPartRequirementData1;
    switch (Type) {
        case None: return;
        case YarnVariableValue:
            // The form of the second operand picks the listener: "3" hears floats, "false" hears
            // bools, since it only matters that it can be read as one, and other text hears
            // strings. EvaluateYarnVariable tries the forms in the same order; if the two
            // differed, the part would listen for one kind of value and judge by another.
            if (Engine::ParseNumber(questPartRequirementData2)) {
                const auto handler = Engine::Bind<&QuestPartRequirement::OnFloatChanged>(this);
                starts ? Variables::RegisterFloatListener(name, handler) : Variables::RemoveFloatListener(name, handler);
            } else if (Engine::ParseBool(questPartRequirementData2)) {
                const auto handler = Engine::Bind<&QuestPartRequirement::OnBoolChanged>(this);
                starts ? Variables::RegisterBoolListener(name, handler) : Variables::RemoveBoolListener(name, handler);
            } else {
                const auto handler = Engine::Bind<&QuestPartRequirement::OnStringChanged>(this);
                starts ? Variables::RegisterStringListener(name, handler) : Variables::RemoveStringListener(name, handler);
            }
            return;
        case ItemInInventory: return hear(Signals::Get<OnPlayerItemAdded>(), Engine::Bind<&QuestPartRequirement::OnItem>(this));
        case ItemEquipped: return hear(Signals::Get<OnPlayerItemEquipped>(), Engine::Bind<&QuestPartRequirement::OnItem>(this));
        case KilledEnemy:
        case KilledEnemyGlobal:
            return hear(
                Signals::Get<::Core::Signals::OnOpponentsDefeated>(), Engine::Bind<&QuestPartRequirement::OnOpponentsDefeated>(this));
    }
    throw Engine::OutOfRangeError("Type", "no kind of requirement");
}

// Who was removed while news is told still hears it; by then the quest is further on.
void QuestPartRequirement::OnFloatChanged(float value) {
    // Values below the target are dropped here, so they don't wake the part. The check itself
    // reads the variable from the save, not this value.
    const auto target = Engine::ParseNumber(questPartRequirementData2);
    if (IsRunning() && target && ApproximatelyGreaterThanOrEqualTo(value, static_cast<float>(*target))) questPart->EvaluateQuestPart();
}
void QuestPartRequirement::OnBoolChanged(bool value) {
    if (IsRunning() && Engine::ParseBool(questPartRequirementData2) == value) questPart->EvaluateQuestPart();
}
void QuestPartRequirement::OnStringChanged(std::string value) {
    if (IsRunning() && value == questPartRequirementData2) questPart->EvaluateQuestPart();
}
void QuestPartRequirement::OnItem(Engine::Shared<::PersistentItem> item) {
    if (IsRunning() && Engine::ParseInt(questPartRequirementData1) == item->ItemID) questPart->EvaluateQuestPart();
}

void QuestPartRequirement::OnOpponentsDefeated(Engine::Ref<::Battles::BattleController> battle, Defeated defeated) {
    if (!IsRunning() || battle != ::Battles::BattleController::PVEInstance) return;
    const auto enemy = Enemy();
    // Taken before the new kills are counted, since the counts it rests on change below.
    const bool heldBefore = EvaluateKilledEnemy();
    bool hasCounted = false;
    // Each fallen enemy counts by itself, so two wolves in one battle are reported to the save
    // twice. What isn't an NPC is passed over.
    for (const auto& each : defeated) {
        const auto npc = Engine::RefCast<::Character::NPC>(each);
        if (!npc || npc->NpcID() != enemy) continue;
        SaveManager::Instance->DefeatedEnemyForQuest(questPart->quest->id, questPart->id, enemy);
        hasCounted = true;
    }
    if (Type == KilledEnemyGlobal) {
        // The life count may also have grown by kills that aren't in this list. With 4 cached, 5
        // in the save and a target of 5, the old answer is no and the new one yes; for that the
        // cache must be renewed before EvaluateKilledEnemy reads it again.
        hasCounted = hasCounted || GlobalKills() > _cachedKilledEnemyGlobalCount;
        _cachedKilledEnemyGlobalCount = GlobalKills();
    }
    // Once the target was met, further kills bring neither notice nor check. Before that a battle
    // gives one notice, however many fell.
    if (heldBefore || !hasCounted) return;
    // Goes before the check, which may move the quest on.
    NotifyKill();
    if (EvaluateKilledEnemy()) questPart->EvaluateQuestPart();
}

void QuestPartRequirement::NotifyKill() const {
    const Quest& quest = *questPart->quest;
    const auto notices = ::Services::Instance->NotificationsManager;
    if (quest.questType == QuestType::Hidden || !notices) return;
    const std::string text = GetRequirementText();
    notices->AddNotification(
        text.empty() ? LocalizationHelper::GetLocalizedString("Quests/Notifications/EnemyKilled", quest.GetTitle()) : text);
}

// --- evaluating ---

bool QuestPartRequirement::EvaluateQuestPartRequirement(bool silent) {
    const bool holds = Evaluate();
    // The exchange keeps the new answer and yields the old one, so a second true in a row is no
    // news. After Init the first answer is a change only if it holds. It is stored before the
    // listeners run, so one that evaluates again finds it.
    if (std::exchange(_lastEvaluation, holds) != holds && !silent)
        ::Core::Announce<::Core::Signals::QuestPartRequirementCompletionChanged>(Engine::SharedFromThis(this));
    return holds;
}

bool QuestPartRequirement::Evaluate() const {
    const auto item = Engine::ParseInt(questPartRequirementData1);
    const auto player = ::Services::Instance->Player;
    switch (Type) {
        // Start passes over None quietly, but evaluating it raises the error below, so a part with
        // such a requirement fails at its first check.
        case None: break;
        case YarnVariableValue: return EvaluateYarnVariable();
        case ItemInInventory: return item && player->HasItemInInventory(*item);
        case ItemEquipped: return item && player->HasEquippedItem(*item);
        case KilledEnemy:
        case KilledEnemyGlobal: return EvaluateKilledEnemy();
    }
    throw Engine::OutOfRangeError("Type", "no kind of requirement that can be met");
}

bool QuestPartRequirement::EvaluateYarnVariable() const {
    const auto value = SaveManager::Instance->FindValue(questPartRequirementData1);
    // At least the number, with a tolerance for floats: against "3" a variable of 3 or 5 holds,
    // and 2 doesn't. A variable whose value is of another kind than the operand doesn't hold.
    if (const auto number = Engine::ParseNumber(questPartRequirementData2))
        return value.Number() && ApproximatelyGreaterThanOrEqualTo(value.AsFloat(), static_cast<float>(*number));
    if (const auto flag = Engine::ParseBool(questPartRequirementData2)) return value.Bool() && *value.Bool() == *flag;
    return value.Text() && *value.Text() == questPartRequirementData2;
}

bool QuestPartRequirement::EvaluateKilledEnemy() const {
    if (Enemy() == ::Character::NpcID::None) return false;
    const auto target = Engine::ParseInt(questPartRequirementData2);
    // Otherwise a target of 0 would be met without a single kill.
    if (target == 0) return false;
    // The cached number, not the save's, so that OnOpponentsDefeated can tell the answer before a
    // battle from the one after it.
    if (Type == KilledEnemyGlobal) return _cachedKilledEnemyGlobalCount >= target.value_or(0);
    return SaveManager::Instance->HasCompletedEnemyKillTarget(questPart->quest->id, Enemy(), target.value_or(0));
}

::Character::NpcID QuestPartRequirement::Enemy() const {
    return GameExtensions::ParseEnumFromString<::Character::NpcID>(questPartRequirementData1);
}
int QuestPartRequirement::GlobalKills() const {
    const int* count = SaveManager::Instance->SaveDataDTO->defeatedEnemies->Find(Enemy());
    return count ? *count : 0;
}
int QuestPartRequirement::QuestKills() const {
    const auto* active = SaveManager::Instance->SaveDataDTO->activeQuests->Find(questPart->quest->id);
    // A quest that isn't active, or an enemy without an entry, shows 0.
    const int* count = active ? active->DefeatedEnemies->Find(Enemy()) : nullptr;
    return count ? *count : 0;
}

// --- its text ---

std::string QuestPartRequirement::TextName() const { return Engine::Format("Requirement{0}", id); }

std::string QuestPartRequirement::GetRequirementText() const {
    std::string first = questPartRequirementData1, kills;
    if (Type == KilledEnemy || Type == KilledEnemyGlobal) {
        first.clear();
        kills = Engine::Format("{0}", Type == KilledEnemy ? QuestKills() : GlobalKills());
    } else if (Type == YarnVariableValue) {
        const auto value = SaveManager::Instance->FindValue(questPartRequirementData1);
        // Rounded to the nearest whole number, so 2.6 shows as 3; a variable that holds no number
        // shows as 0.
        first = Engine::Format("{0}", value.Number() ? std::lrint(*value.Number()) : 0);
    }
    // The key's tail joins both names, as in Part2/Requirement1.
    return LocalizationHelper::GetLocalizedString(
        questPart->quest->TextKey(questPart->TextName() + "/" + TextName()), first, questPartRequirementData2, kills);
}

}

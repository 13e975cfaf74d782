// Duels out of seeds, each fought twice: as player A's game computes it, and as player B's does. After every turn both must agree.
//
//     LODESTAR_DUELS=300 build/test/test_game --gtest_filter=ManyDuels*        all of them, with how they went
//     LODESTAR_EQUALS=60 ...                                                   so many with gear of their level and with some sense, each
//                                                                              computed once: what season.json is tuned by
//     LODESTAR_FIRST_DUEL=150 ...                                              from this seed on
//     LODESTAR_DUEL=17 ...                                                     the one of this seed, with its turns; both
//                                                                              games' logs lie in the folder for temporary files
#include "engine/object/Enum.h"
#include "engine/object/Loop.h"
#include "engine/object/Random.h"
#include "engine/text/Localization.h"
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/PVPSeasonData.h"
#include "game/backend/UserData.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/battles/statuseffects/StatusEffect.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Lineage.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/items/HandHeldType.h"
#include "game/items/HeldInHand.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillCategory.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/ConsumeConsumable.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/ui/online/ChatView.h"
#include "game/world/areas/BelltowerBuff.h"
#include "server/Season.h"
#include "tests/game/ui/InterfaceTest.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>

using namespace Engine;
using Backend::ActiveMatchMessage, Backend::MatchState, Backend::OnlineCharacterDTO;
using Battles::BattleController, Battles::BattlePhase, Battles::BattleRandom;
using Character::CharacterStat;
using Skills::SkillID;

namespace {

std::string ReadFile(const char* path) {
    // A file that can't be opened gives an empty text and no error.
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}
int NumberFrom(const char* variable, int otherwise) {
    const char* text = std::getenv(variable);
    // A variable that is set to something other than a number gives 0 and not the default.
    return text ? std::atoi(text) : otherwise;
}

}

// Both games run in this one process, one after the other. Prepare makes two fighters out of a
// seed; Play runs the duel as the first phone and writes each turn with its outcome into the
// Fight, then runs it again as the second phone, hands it the same turns and compares.
class ManyDuelsTests : public InterfaceTest {
protected:
    using OwnedItem = Shared<PersistentItem>;
    using Fighter = BattleController::Fighter;

    // What the server would have kept, and what both games must have come to.
    struct Turn {
        std::vector<std::string> Actions;
        int HealthA = 0, HealthB = 0;
        // Filled in when the next turn is reached, as the outcome isn't known before.
        std::string StateAfterwards;
    };
    struct Fight {
        // Two seeds make one pair: 6 and 7 have the same fighters, and A begins with the even one.
        int Seed = 0;
        std::string A, B;  // their characters
        bool ABegins = true;
        std::vector<Turn> Turns;
        // A or B, '-' when the turns ran out, and '?' as long as the first game hasn't come to an
        // end.
        char Winner = '?';
        float Endurance = 1;  // so many times the usual health
        // Beyond this turn Play calls the duel off without a winner.
        int MostTurns = 80;

        int Level() const { return LevelOf(Seed / 2); }
    };
    static int LevelOf(int pair) {
        // The pairs take the levels in turn and start over: pairs 0 and 5 have the same one, as
        // have seeds 0, 1, 10 and 11.
        constexpr std::array Levels{5, 10, 20, 1, 30}, LevelsOfEquals{0, 2, 5, 10, 20};
        return (AreEquals ? LevelsOfEquals : Levels)[static_cast<std::size_t>(pair) % Levels.size()];
    }
    // Has to give enough skill points for a whole tree; the last test checks that.
    static constexpr int LevelOfMasters = 40;
    // What differs between two phones.
    struct Phone {
        bool IsPlayerA;
        // In seconds. The phones differ in it to show whether a result hangs on the number of
        // frames.
        float FrameLength;
        const char* Language;
        bool HasLessParticles;
        // Level of the passive skills that the local player has outside the duel; they must make
        // no difference within it.
        int WorldSkillLevel;
    };

    ManyDuelsTests() {
        StartWorldWithInterface(R"(
  Chat: {template: templates/Chat}
  Fights: {template: templates/Fights}
  Numbers: {template: templates/Numbers}
  Backend: {FirebaseWrapper: }
  Everywhere: {template: templates/GlobalCanvas}
)",
            "ChatView: Chat/Hub");
        SettleWorld();
        const auto hub = Find<UI::Chat::ChatView>();
        hub->Open();
        Frames(20);
        hub->Close();
        // Message puts this id on one side or the other, which tells the game whom it plays.
        Me = Backend::FirebaseWrapper::Instance->UserID();
        Duel = BattleController::PVPInstance;
        // Whatever the game asks of the cloud, the answer is a success, so no duel depends on a
        // server.
        Cloud::Simulated.Answer = [](const std::string&, const Value&) { return Value::MapOf({{"success", true}}); };
    }

    // --- who fights: each seed takes other things from the game's own tables, and all together take all of them ---

    static std::vector<Shared<const Item>> ItemsFor(ItemSlotType slot, int level) {
        // Ordinarily whatever fits the slot comes back, except relics, and the level plays no
        // part. For equals nothing above their level and no shields are taken, and of the rest the
        // six with the highest level.
        std::vector<Shared<const Item>> fitting;
        for (const auto& item : Services::Instance->ItemRepository()->Items())
            if (item->ItemType != ItemType::Relic && PersistentItem(item).CanBeEquippedInSlot(slot) &&
                (!AreEquals || (item->ItemLevel <= level && item->GetHandHeldType() != HandHeldType::Shield)))
                fitting.push_back(item);
        if (!AreEquals) return fitting;
        constexpr std::size_t Choice = 6;  // of the best that he can have found by then
        // Stable, so that items of the same level keep the repository's order and a seed picks the
        // same ones again.
        std::ranges::stable_sort(fitting, std::greater(), &Item::ItemLevel);
        // Without the min a short list would grow, and the new places would hold null.
        fitting.resize(std::min(fitting.size(), Choice));
        return fitting;
    }
    static std::vector<SkillID> LearnedSkills() {
        std::vector<SkillID> skills;
        for (const auto& skill : Skills::SkillRepository::GetInstance()->Skills()) {
            // The plain blow and the consuming are left out, since Choose writes those two itself.
            const bool isOwn = std::dynamic_pointer_cast<const Skills::Abilities::RegularWeaponAttackAbility>(skill.Pointer()) ||
                std::dynamic_pointer_cast<const Skills::Abilities::ConsumeConsumable>(skill.Pointer());
            // Rests on the order of the enum: Thorns is the first of the range, and PreciseHitter
            // the first after it.
            const bool isOfBeasts = skill->SkillID() >= SkillID::Thorns && skill->SkillID() < SkillID::PreciseHitter;
            if (!isOwn && !isOfBeasts) skills.push_back(skill->SkillID());
        }
        return skills;
    }
    // Who masters skills knows no others, and is old enough for them: a duel forgets what a level doesn't give.
    std::string MakeCharacter(int number, RandomGenerator& random, const std::vector<SkillID>& mastered = {}) const {
        // Both fighters of a pair come to the same half: 6 and 7 give pair 3, and so one level.
        const int level = mastered.empty() ? LevelOf(number / 2) : LevelOfMasters;
        // Only the levels of the equals contain a 0. Both sides are then the world's own player,
        // and no luck is drawn.
        if (level == 0) return Services::Instance->Player->GetOnlineCharacterDTO().ToJson();  // a newcomer, too
        OnlineCharacterDTO character;
        character.Name = "Fighter " + std::to_string(number);
        // Taken from the number and not from luck, so that a row of duels surely passes through
        // all six values.
        character.Lineage = static_cast<Character::Lineage>(number % 6);
        character.CharacterArchetype = static_cast<Character::CharacterArchetype>(1);
        character.Experience = Character::Experience::GetCumulativeXpForLevel(level);
        character.BelltowerBuff = static_cast<World::BelltowerBuff>(number % 4);
        character.LevelUpImprovements = NewSaveMap<Character::CharacterLevelUpImprovement, int>();
        for (int i = 0; i < level; ++i) {
            const auto improvements = EnumValues<Character::CharacterLevelUpImprovement>();  // None is the first
            ++(*character
                    .LevelUpImprovements)[improvements[static_cast<std::size_t>(random.Range(1, static_cast<int>(improvements.size())))]];
        }
        character.Skills = NewSaveMap<SkillID, int>();
        // Worked out once, so that the numbers of all fighters point into the same list.
        static const auto skills = LearnedSkills();
        for (const SkillID skill : mastered)
            (*character.Skills)[skill] = Skills::SkillRepository::GetInstance()->GetSkill(skill)->MaxLevel();
        // Level 5 makes 4 + 2 = 6 draws. The same skill can come twice, and then the later level
        // replaces the earlier one. For masters the loop doesn't run at all.
        for (int i = 0; i < 4 + level / 2 && mastered.empty(); ++i) {
            // The first two go by the number: fighter 7 takes places 14 and 15, fighter 8 takes 16
            // and 17, so enough fighters cover the whole list. The others, and those of equals,
            // are luck.
            const auto which = i < 2 && !AreEquals ? number * 2 + i : random.Range(0, static_cast<int>(skills.size()));
            (*character.Skills)[skills[static_cast<std::size_t>(which) % skills.size()]] = random.Range(1, 6);
        }
        character.Equipment = NewSaveList<OwnedItem>();
        for (const ItemSlotType slot : EnumValues<ItemSlotType>()) {
            const auto things = slot == ItemSlotType::None ? std::vector<Shared<const Item>>() : ItemsFor(slot, level);
            // These two are filled whenever something fits; another slot stays empty about one
            // time in three.
            const bool isNeeded = slot == ItemSlotType::HandHeldRight || slot == ItemSlotType::Consumable1;
            // The draw is made only for a slot that could be left empty and has something that
            // fits. Asking in another order would shift the luck and change all that a seed gives
            // afterwards.
            if (things.empty() || (!isNeeded && random.Range(0, 3) == 0)) continue;
            // By number, one fighter after the other gets the next item of the list; otherwise a
            // large number is drawn, and the remainder below fits it to any length.
            const std::size_t which =
                isNeeded && !AreEquals ? static_cast<std::size_t>(number) : static_cast<std::size_t>(random.Range(0, 10'000));
            character.Equipment->push_back(MakeShared<PersistentItem>(things[which % things.size()]));
            character.Equipment->back()->equippedInSlot = slot;
            character.Equipment->back()->SetItemUpgradeLevel(random.Range(0, 4));
        }
        return character.ToJson();
    }
    // Each two meet twice, and each of them begins once: what beginning is worth shows beside who is the stronger one.
    Fight Prepare(int seed, const std::vector<SkillID>& mastered = {}) const {
        const int pair = seed / 2;
        // Seeded with the pair and not with the seed, so that both duels of a pair have the same
        // fighters.
        RandomGenerator random(pair);
        Fight fight;
        fight.Seed = seed;
        // Both draw from the same generator, A first; with the lines exchanged every seed would
        // give other fighters.
        fight.A = MakeCharacter(2 * pair, random, mastered);
        fight.B = MakeCharacter(2 * pair + 1, random, mastered);  // of the same level
        fight.ABegins = seed % 2 == 0;
        return fight;
    }

    // --- what they do: whatever their panels would allow, and now and then what a stranger may send ---

    static std::vector<std::string> Choose(const Fighter& fighter, bool isCombo, RandomGenerator& random) {
        const auto player = RefCast<Character::Player>(fighter);
        const auto below = [&random](int end) { return random.Range(0, end); };
        const auto blow = [&](int focus) {
            const auto strength = [&](HeldInHand hand) {
                const auto weapon = fighter->GetHandHeld(hand);
                return weapon ? weapon->GetWeaponDamage() : 0;
            };
            // An equal uses the stronger hand; an empty one counts 0, and a tie goes to the right.
            // The others toss a coin and may strike with an empty hand as well.
            const bool isLeft = AreEquals ? strength(HeldInHand::Left) > strength(HeldInHand::Right) : below(2) == 0;
            return std::string("RegularWeaponAttack:") + (isLeft ? "Left" : "Right") + ":" + std::to_string(focus);
        };
        // Out of 100 the others skip with 0 to 2, send nonsense with 3 and 4, ask for too much
        // with 5 and 6 and consume with 7 to 14. Equals get just two of these: 10, to consume, one
        // time in three when below half their health, and otherwise 50, an ordinary turn.
        const int fate = !AreEquals ? below(100) : fighter->Health() * 2 < fighter->MaxHealth() && below(3) == 0 ? 10 : 50;
        if (fate < 3) return {"SkipTurn"};
        // Unknown names and a charge of 9999: both games have to make the same of it.
        if (fate < 5) return {"RegularSword", "RegularWeaponAttack:Right:9999", "Nonsense:1"};
        // Two spells and a blow, whether or not he knows the spells, can pay for them or has a
        // combo turn.
        if (fate < 7) return {"BatSwarm", "Smite", blow(0)};
        // With nothing in either slot he goes on to an ordinary turn below.
        if (fate < 15)
            for (const auto slot : {ItemSlotType::Consumable1, ItemSlotType::Consumable2})
                if (player->GetInventoryItemInSlot(slot)) return {"Consume:" + std::string(EnumName(slot))};
        std::vector<std::string> actions;
        // Counted down here while he chooses, as the fighter himself pays nothing until the turn
        // is played.
        int focus = fighter->Focus();
        for (int i = 0; i < (isCombo ? 4 : 1); ++i) {
            // Made anew in each pass, since the focus shrinks. Passive skills fail the cast to
            // Ability and stay out.
            std::vector<std::pair<std::string, int>> spells;
            for (const auto& [id, level] : player->Skills)
                if (const auto skill = std::dynamic_pointer_cast<const Skills::Abilities::Ability>(
                        Skills::SkillRepository::GetInstance()->GetSkill(id).Pointer()))
                    if (const int cost = skill->GetFocusCost(fighter); cost <= focus) spells.emplace_back(EnumName(id), cost);
            // Within a combo even a plain blow takes 20 focus; with less than that and no spell, a
            // pass adds nothing.
            const int least = isCombo ? 20 : 0;
            if (!spells.empty() && below(2) == 0) {
                const auto& [name, cost] = spells[static_cast<std::size_t>(below(static_cast<int>(spells.size())))];
                actions.push_back(name);
                focus -= cost;
            } else if (focus >= least) {
                const bool charges = player->Level() > 0 && below(3) == 0;  // newcomers just strike
                // With 50 focus he draws 0 to 50; in a combo a draw of 12 is raised to 20.
                const int charge = charges ? std::max(least, below(focus + 1)) : least;
                // The least blow of a combo is sent as 0, though its 20 still comes off the focus
                // in the next line.
                actions.push_back(blow(isCombo && charge == least ? 0 : charge));
                focus -= charge;
            }
        }
        // Happens in combos alone: a single turn has a least of 0, so a blow is possible if no
        // spell is taken.
        if (actions.empty()) actions = {"SkipTurn"};
        return actions;
    }

    // --- a game ---

    static std::string Describe(const Fighter& fighter) {
        std::string text = std::to_string(fighter->Health()) + "/" + std::to_string(fighter->MaxHealth()) + " focus " +
            std::to_string(fighter->Focus()) + "/" + std::to_string(fighter->MaxFocus()) + " buildups";
        for (const CharacterStat stat : {CharacterStat::Bleed, CharacterStat::Stun, CharacterStat::Penetrate, CharacterStat::Poison,
                 CharacterStat::Rend, CharacterStat::Weaken})
            text += " " + ToText(fighter->GetCharacterStat(stat));
        // In the order of the list, so the same effects in another order count as a difference,
        // too.
        for (const auto& effect : fighter->StatusEffects()) text += " " + std::string(EnumName(effect->StatusEffectId()));
        return text;
    }
    std::string Describe(const Phone& phone) const {
        const Fighter own = Duel->Player;
        // The state of the luck is compared as well: a roll that only one game makes shows at
        // once, even if it hasn't changed any health yet.
        const auto luck = [] {
            // The state is read while this scope lives; the lambda ends it right afterwards,
            // before the rest of the text is made.
            const BattleRandom::Scope scope;
            return BattleRandom::StateToString(Random::State());
        }();
        // A comes first on both phones, though A is the own player on one and the opponent on the
        // other. So the two texts can be compared as they are.
        return "A " + Describe(phone.IsPlayerA ? own : Duel->Opponent) + "\nB " + Describe(phone.IsPlayerA ? Duel->Opponent : own) +
            "\nluck " + luck;
    }

    Shared<ActiveMatchMessage> Message(const Fight& fight, const Phone& phone, int turnIndex) const {
        const auto match = MakeShared<ActiveMatchMessage>();
        match->id = "duel " + std::to_string(fight.Seed) + (phone.IsPlayerA ? "A" : "B");
        match->randomSeed = fight.Seed + 1;
        match->turnIndex = turnIndex;
        match->matchState = turnIndex == 0 ? MatchState::STARTED : MatchState::ACTIVE;
        // The game that is running is Me on either phone; what changes is the side on which it
        // stands.
        match->playerA.uid = phone.IsPlayerA ? Me : "rival";
        match->playerB.uid = phone.IsPlayerA ? "rival" : Me;
        match->playerA.onlineCharacterDTO = OnlineCharacterDTO::FromJson(fight.A);
        match->playerB.onlineCharacterDTO = OnlineCharacterDTO::FromJson(fight.B);
        // If A begins, the even indices are his, otherwise the odd ones. The message about turn 1
        // has index 1 and so names the one who comes next.
        const bool isTurnOfA = fight.ABegins == (turnIndex % 2 == 0);
        match->currentTurn = isTurnOfA ? match->playerA.uid : match->playerB.uid;
        match->matchType = Backend::MatchType::FRIENDLY;
        // Read once, and by a relative path: the tests have to run from the folder that contains
        // content.
        static const Value season = Value::FromJson(ReadFile("content/backend/season.json"));
        const int experience = Character::Experience::GetCumulativeXpForLevel(fight.Level());
        match->maridHPBuff = fight.Endurance * static_cast<float>(Server::Season::HealthFactor(season, experience));
        return match;
    }

    template <class Condition>
    bool PlayUntil(const Phone& phone, Condition holds) {
        // The limit is game time, not real time: with frames of 0.1 that is about 1200 of them.
        // The condition is asked once more at the end, so false means that the time ran out.
        for (double seconds = 0; seconds < 120 && !holds(); seconds += phone.FrameLength) {
            Clock.Advance(phone.FrameLength);
            Loop::RunFrame();
        }
        return holds();
    }

    void Become(const Phone& phone) {
        Localization::Select(phone.Language);
        Util::CustomPrefs::SetBool("Less Particles", phone.HasLessParticles);
        const auto player = Services::Instance->Player;
        // Both games use the same player object, so the skills of the phone before have to go
        // first.
        player->Skills.Clear();
        for (const SkillID skill : {SkillID::ToughSkin, SkillID::Opportunist, SkillID::HardHitter})
            if (phone.WorldSkillLevel > 0) player->Skills[skill] = phone.WorldSkillLevel;
        // Taken down and then built again from the changed skills, in this order, so that none of
        // the other phone's stay at work.
        player->CleanUpPassiveSkillInstances();
        player->CheckPassiveSkillInstances();
    }

    // The first game makes the turns, the second one gets them. Empty when both agree.
    std::string Play(Fight& fight, const Phone& phone, bool isFirst) {
        // The choices have a generator of their own, apart from the battle's luck; only the first
        // game draws from it.
        RandomGenerator random(fight.Seed * 31 + 7);
        Become(phone);
        Duel->StartPvpFight(Message(fight, phone, 0));
        for (int turn = 1;; ++turn) {
            // Besides a decision, the end of the fight counts too; otherwise the wait after the
            // last blow would use up its whole time and be reported as a missing turn.
            const auto isDeciding = [&] {
                return !Duel->IsBattleScheduled &&
                    (!Duel->IsBattleActive() || Duel->AreBattleEndConditionsMet() ||
                        (Duel->BattlePhase() == BattlePhase::Decision && Duel->TurnManager()->CurrentTurn == turn && !Duel->IsPerforming));
            };
            if (!PlayUntil(phone, isDeciding)) return "turn " + std::to_string(turn) + " never comes";
            const std::string state = Describe(phone);
            // Turns count from 1 and the list from 0, so this is the place of the current turn,
            // and one less is that of the turn whose outcome was just described.
            const std::size_t before = static_cast<std::size_t>(turn) - 1;
            if (before > 0) {
                if (isFirst) fight.Turns[before - 1].StateAfterwards = state;
                else if (fight.Turns[before - 1].StateAfterwards != state)
                    return "after turn " + std::to_string(before) + " " + Join(fight.Turns[before - 1].Actions) + "\n" +
                        fight.Turns[before - 1].StateAfterwards + "\nbut in the other game\n" + state;
            }
            const bool isOver = Duel->AreBattleEndConditionsMet();
            if (isOver || turn > fight.MostTurns) {
                if (isFirst) {
                    const bool ownWins = Duel->Player->Health() > 0;
                    // If the own player lives on A's phone, both sides are true and A has won; if
                    // he is dead there, they differ and B has.
                    fight.Winner = turn > fight.MostTurns ? '-' : ownWins == phone.IsPlayerA ? 'A' : 'B';
                }
                const auto end = Message(fight, phone, turn);
                end->matchState = MatchState::COMPLETED;
                // Without a winner the id stays empty; the message still ends the duel.
                end->winner = fight.Winner == '-' ? "" : fight.Winner == 'A' ? end->playerA.uid : end->playerB.uid;
                Duel->QueueActiveMatchMessage(end);
                return PlayUntil(phone, [&] { return !Duel->IsBattleActive(); }) ? "" : "it never ends";
            }
            const Fighter fighter = Duel->TurnManager()->GetTurnCharacter();
            const auto message = Message(fight, phone, turn);
            if (isFirst) {
                const Fighter own = Duel->Player;
                // Chosen and noted before anything is carried out, so the health is that at the
                // start of the turn, with A first whichever phone it is.
                fight.Turns.push_back({Choose(fighter, Duel->TurnManager()->IsComboTurn(), random),
                    (phone.IsPlayerA ? own : Duel->Opponent)->Health(), (phone.IsPlayerA ? Duel->Opponent : own)->Health(), ""});
            } else if (before >= fight.Turns.size()) return "turn " + std::to_string(turn) + " is one too many";
            const Turn& taken = fight.Turns[before];
            message->turnData.actions = taken.Actions;
            message->turnData.playerAHealthAtStart = taken.HealthA;
            message->turnData.playerBHealthAtStart = taken.HealthB;
            // His own turn is taken directly, and the message follows it; the rival's turn comes
            // by the message alone.
            if (fighter == Duel->Player) Duel->TakeTurnInActivePvpMatch(taken.Actions);
            Duel->QueueActiveMatchMessage(message);
            // The result may be ignored: a turn that got stuck is reported in the next pass as one
            // that never comes.
            PlayUntil(phone, [&] { return Duel->BattlePhase() != BattlePhase::Decision || Duel->TurnManager()->CurrentTurn != turn; });
        }
    }
    // What both games have rolled, to compare.
    void KeepLog(const char* name) const {
        std::filesystem::copy_file(DataFolder / "crash-reports.log", std::filesystem::temp_directory_path() / name,
            std::filesystem::copy_options::overwrite_existing);
        // Emptied after the copy, so that the second game's log doesn't begin with the first
        // one's.
        std::filesystem::resize_file(DataFolder / "crash-reports.log", 0);
    }
    static std::string Join(const std::vector<std::string>& actions) {
        std::string text;
        for (const auto& action : actions) text += action + " ";
        return text;
    }

    // Being set is what counts, whatever the value: even 0 switches it on.
    static inline const bool AreEquals = std::getenv("LODESTAR_EQUALS") != nullptr;
    std::string Me;
    Ref<BattleController> Duel;
};

TEST_F(ManyDuelsTests, BothGamesComputeTheSameFight) {
    constexpr Phone First{true, 0.1f, "en", false, 0}, Second{false, 0.04f, "de", true, 3};
    const int only = NumberFrom("LODESTAR_DUEL", -1);
    const int count = NumberFrom(AreEquals ? "LODESTAR_EQUALS" : "LODESTAR_DUELS", 3);
    struct Sum {
        int Duels = 0, Turns = 0, WonByFirst = 0;
    };
    std::map<int, Sum> sums;  // by level
    // A single duel takes precedence over the seed to start from.
    const int first = only >= 0 ? only : NumberFrom("LODESTAR_FIRST_DUEL", 0);
    for (int seed = first; seed < first + (only >= 0 ? 1 : count); ++seed) {
        Fight fight = Prepare(seed);
        const std::string problem = Play(fight, First, true);
        if (only >= 0) KeepLog("duel-a.log");
        // The second game needs the complete list of turns, so it isn't played when the first one
        // failed. Equals are computed once, for the figures alone.
        const std::string difference = problem.empty() && !AreEquals ? Play(fight, Second, false) : problem;
        if (only >= 0) KeepLog("duel-b.log");
        EXPECT_EQ(difference, "") << "duel " << seed << "; LODESTAR_DUEL=" << seed << " plays it alone";
        if (only >= 0)
            for (const Turn& turn : fight.Turns) std::cout << Join(turn.Actions) << "\n" << turn.StateAfterwards << "\n\n";
        // The broken duel may still be running; it gets time to end, so that the next seed doesn't
        // start into it.
        if (!difference.empty()) PlayUntil(First, [&] { return !Duel->IsBattleActive(); });
        // Duels without a winner stay out of all the sums.
        if (fight.Winner == '-' || fight.Winner == '?') continue;
        Sum& sum = sums[fight.Level()];
        ++sum.Duels;
        sum.Turns += static_cast<int>(fight.Turns.size());
        // Counts for the one who began, and that is B with the odd seeds.
        sum.WonByFirst += fight.Winner == (fight.ABegins ? 'A' : 'B');
    }
    for (const auto& [level, sum] : sums)
        std::cout << "level " << level << ": " << sum.Duels << " duels, "
                  << static_cast<float>(sum.Turns) / 2 / static_cast<float>(sum.Duels) << " turns of each, who began won "
                  << sum.WonByFirst * 100 / sum.Duels << "%\n";
}

// All that a tree teaches, and all that only sets bring, on both sides.
TEST_F(ManyDuelsTests, SoDoTwoWhoKnowAWholeTree) {
    if (AreEquals) GTEST_SKIP() << "equals are fought for the season's balance alone";
    // 25 frames a second against three: the coarse steps have to give the same fight.
    constexpr Phone First{true, 0.04f, "en", false, 0}, Second{false, 1.0f / 3, "de", true, 3};
    for (const auto tree : EnumValues<Skills::SkillCategory>()) {
        std::vector<SkillID> skills;
        int points = 0;
        for (const SkillID id : LearnedSkills())
            if (const auto skill = Skills::SkillRepository::GetInstance()->GetSkill(id); skill->SkillCategory() == tree) {
                skills.push_back(id);
                // Added up at the highest levels, as MakeCharacter teaches them. More than the
                // masters have points for would be forgotten in the duel, and the tree wouldn't be
                // tested whole.
                points += skill->MaxLevel();
            }
        ASSERT_LE(points, Character::Experience::GetTotalSkillPointsFromLevel(LevelOfMasters)) << EnumName(tree);
        // The same even seed for each tree: pair 1, and A begins.
        Fight fight = Prepare(2, skills);
        // With eight times the health nobody should fall within the twelve turns, so that the
        // number of turns below can be exact.
        fight.Endurance = 8;
        fight.MostTurns = 12;
        EXPECT_EQ(Play(fight, First, true), "") << EnumName(tree);
        EXPECT_EQ(Play(fight, Second, false), "") << EnumName(tree);
        // The thirteenth turn is beyond MostTurns and ends the duel before anything is chosen, so
        // just 12 are noted.
        EXPECT_EQ(fight.Turns.size(), 12u) << EnumName(tree);
    }
}

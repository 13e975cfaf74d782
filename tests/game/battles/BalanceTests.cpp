// How long a fight with each enemy of the world takes, what it costs, and what he shows, while auto-battle strikes for a player of his level.
#include "engine/object/Random.h"
#include "engine/object/Time.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "game/battles/AutoBattler.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/BattleTurnManager.h"
#include "game/character/CharacterAppearanceData.h"
#include "game/character/CharacterLevelUpImprovement.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/Settings.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/PersistentItem.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/Ability.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/skills/npc/ConditionalNpcAbility.h"
#include "game/skills/npc/NpcAbilityData.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/ui/menus/SkillsViewEntry.h"
#include "game/ui/menus/SkillsViewInspector.h"
#include "game/world/areas/BrutalManager.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/NpcOverrideData.h"
#include "tests/game/ui/InterfaceTest.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <set>

using Battles::AutoBattler, Battles::BattleController;
using Character::CharacterLevelUpImprovement, Character::Enemy;

// Starts a world in which auto-battle plays for the hero, and measures fights there. The helpers
// that set his level, gear and skills change the one shared player, so they have to run before
// FightWith, which takes him as he is and restores nothing but his health.
class BalanceTests : public InterfaceTest {
protected:
    // A given hero must replace the default before the world starts; an empty string keeps the
    // default.
    explicit BalanceTests(const std::string& hero = {}) {
        if (!hero.empty()) Hero = hero;
        StartWorldWithInterface(R"(
  Fights: {template: templates/Fights}
  Pools: {PoolManager: {_parentlessTransform: Loose}}
  Loose: {active: false}
)");
        SettleWorld();
        // No test gives the player a command in a fight, so both the setting and the stored switch
        // are turned on here.
        Settings::AutoBattle.Set(true);
        Util::CustomPrefs::SetBool(AutoBattler::SwitchKey, true);
        Fight = BattleController::PVEInstance;
        Player = Services::Instance->Player;
    }

    // With a smith's sword, a tunic and breeches of this level, and a choice for each level.
    void BecomeSomebodyOfLevel(int level) {
        // The level comes first, because the choices handed out at the end have to match it.
        Player->SetXP(Character::Experience::GetCumulativeXpForLevel(level));
        for (const auto& [id, slot] :
            {std::pair{0, ItemSlotType::HandHeldRight}, std::pair{24, ItemSlotType::Body}, std::pair{18, ItemSlotType::Legs}}) {
            // One test calls this for many enemies in turn, so the old piece has to leave its slot
            // before the new one comes.
            if (const auto old = Player->GetInventoryItemInSlot(slot)) Player->RemoveItemFromInventory(old);
            // A separate object made from the repository's item, so that setting the level doesn't
            // touch the item others get from there.
            const auto item = Engine::MakeShared<Item>(*Services::Instance->ItemRepository()->GetItem(id));
            item->ItemLevel = level;
            Player->AddItemToInventory(item, slot, true);
        }
        // Clearing frees the choices made for an earlier level. They are then spent in turn, the
        // parity of what is left deciding: with 4 left it goes health, damage, health, damage, and
        // with 3 it goes damage, health, damage. An odd one out goes to damage.
        Player->LevelUpImprovements.clear();
        while (Player->UnspentLevelUpImprovements() > 0)
            Player->AddLevelUpImprovement(Player->UnspentLevelUpImprovements() % 2 == 0 ? CharacterLevelUpImprovement::MaxHealth
                                                                                        : CharacterLevelUpImprovement::MaxDamage);
    }

    // With all his points on one page: what it teaches to do, and then whatever grows around that, a level at a time.
    void LearnTree(const std::string& tree) {
        // Gives back the points spent on a page learned before, so that pages don't add up.
        Player->ResetSkillPoints();
        Player->TryLevelUpSkill(Skills::SkillID::Smite);  // everybody's
        const auto entries =
            Engine::LoadAsset<Engine::Template>("templates/skills/" + tree)->Prototype().FindAllBelow<UI::SkillsViewEntry>(true);
        std::vector<Engine::Asset<Skills::Skill>> passives;
        for (const auto& entry : entries) {
            const auto skill = Skills::SkillRepository::GetInstance()->GetSkill(entry->SkillID());
            // Abilities are unlocked at once and passives are put aside for the points that
            // remain. An ability that already has a level is passed over.
            if (!dynamic_cast<const Skills::Abilities::Ability*>(skill.Get())) passives.push_back(skill);
            else if (Player->Skills.Get(entry->SkillID()) == 0) UI::SkillsViewInspector::RecursivelyUnlockSkill(entry->SkillID());
        }
        // Each round offers one level to each passive whose conditions hold, so the points spread
        // evenly, and a passive that opens up late joins in a later round. The loop ends only when
        // no points are left, so a page must have room for all of them.
        while (Player->GetAvailableSkillPoints() > 0)
            for (const auto& skill : passives)
                if (skill->AreUnlockConditionsMet()) Player->TryLevelUpSkill(skill->SkillID());
    }

    // Cost is a share, so 0.25 means that a quarter of his full health was gone.
    struct Course {
        float Turns = 0, Cost = 0;  // the player's; of all his health
    };
    // The mean of so many fights.
    Course FightWith(const Engine::Asset<Engine::Template>& kind, int times = 4) {
        // Each fight adds its share at once, so the sums are already means: with four fights of 3,
        // 5, 4 and 4 turns, 0.75 + 1.25 + 1 + 1 gives 4.
        const float share = 1 / static_cast<float>(times);
        Course mean;
        Engine::Random::Seed(1);
        for (int time = 0; time < times; ++time) {
            const auto enemy = Engine::Instantiate(kind, Engine::Vector3(2, 1, 0))->Get<Character::NPC>();
            Frames(10);
            Player->SetHealth(Player->MaxHealth());
            Fight->StartFight(Player, enemy);
            // Seeded after the start of the fight, so its rolls begin from a known point whatever
            // was drawn before. The number differs from fight to fight, which makes the mean cover
            // different luck.
            Battles::BattleRandom::SetSeed(time);  // the same luck in each run
            int turn = 0, health = Player->Health();
            // At most 3000 frames, so a fight that gets stuck can't hang the test; the turns
            // counted until then still enter the mean.
            for (int frame = 0; frame < 50 * 60 && Fight->IsBattleActive(); ++frame) {
                Engine::Time::SetScale(4);  // nobody looks
                Frames(1);
                // Once the fight is decided, health is no longer read. It keeps the value from the
                // last undecided frame, and whatever changes it afterwards doesn't enter the cost.
                if (!Fight->IsBattleActive() || Fight->PlayerWon || Fight->OpponentWon) continue;
                health = Player->Health();
                // A turn lasts many frames, so its number is remembered and it counts once.
                if (Fight->TurnManager()->GetTurnCharacter() == Player && turn != Fight->TurnManager()->CurrentTurn) {
                    turn = Fight->TurnManager()->CurrentTurn;
                    mean.Turns += share;
                }
            }
            // With 90 of 120 health left the fight cost 0.25, which adds 0.0625 to the mean of
            // four.
            mean.Cost += (1 - static_cast<float>(health) / static_cast<float>(Player->MaxHealth())) * share;
            // Back to normal speed before the wait below, which gives the old enemy time to go
            // before the next one appears on the same spot.
            Engine::Time::SetScale(1);
            enemy->Owner().Destroy();
            Seconds(2.5);
        }
        return mean;
    }

    Engine::Ref<BattleController> Fight;
    Engine::Ref<Character::Player> Player;
};

TEST_F(BalanceTests, AFightTakesThreeToSixTurnsAndAThirdOfHisHealth) {
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::Template))) {
        if (!key.starts_with("enemies/")) continue;
        const auto kind = Engine::LoadAsset<Engine::Template>(key);
        // Level and type are read from the prototype, so enemies that are passed over never enter
        // the world.
        const auto enemy = kind->Prototype().Get<Enemy>();
        // Bosses may take longer, Brutals need a plan, and rats of the cellar are for bare hands.
        if (!enemy || enemy->Level() == 0 || key == "enemies/Enemy" || key == "enemies/CellarRat") continue;
        if (enemy->EnemyType() == Character::EnemyType::Brutal) continue;
        BecomeSomebodyOfLevel(enemy->Level());
        const Course course = FightWith(kind);
        std::printf("%-22s level %d: %.1f turns, %.0f%% of %d health\n", key.c_str(), enemy->Level(), course.Turns, course.Cost * 100,
            Player->MaxHealth());
        // Eight turns at 60 percent are fine for a boss, but break both upper limits for anybody
        // else. The lower limits are the same for both.
        const bool isGreat = enemy->EnemyType() == Character::EnemyType::Boss;
        EXPECT_GE(course.Turns, 3) << key;
        EXPECT_LE(course.Turns, isGreat ? 9 : 6) << key;
        EXPECT_GE(course.Cost, 0.05f) << key;
        EXPECT_LE(course.Cost, isGreat ? 0.7f : 0.45f) << key;
    }
}

// Neither level nor gear is set here, so he fights as the world made him. There are no lower
// limits, as an easy win is welcome.
TEST_F(BalanceTests, ANewcomersBareHandsAreEnoughForARat) {
    const Course course = FightWith(Engine::LoadAsset<Engine::Template>("enemies/CellarRat"));
    std::printf("bare hands: %.1f turns, %.0f%% of %d health\n", course.Turns, course.Cost * 100, Player->MaxHealth());
    EXPECT_LE(course.Turns, 6);
    EXPECT_LE(course.Cost, 0.4f);
}

// With a figure: who throws needs a hand.
class TreeBalanceTests : public BalanceTests {
protected:
    TreeBalanceTests() : BalanceTests("template: characters/Player") {}
};

TEST_F(TreeBalanceTests, EachIsWorthItsPoints) {
    constexpr int Fights = 12;  // with each; in one of them luck decides
    // Starting values that the first page is meant to replace, both at once.
    float quickest = 100, slowest = 0;
    for (const char* tree : {"Thornbush", "NightTree", "Oak", "Hedge"}) {
        SCOPED_TRACE(tree);
        Course usual;
        for (const char* enemy : {"Cultist", "CultistWoman", "GreaterGhoul"}) {
            // Level and skills are set anew for each enemy, so nothing left over from the last
            // fights counts.
            BecomeSomebodyOfLevel(10);
            LearnTree(tree);
            const Course course = FightWith(Engine::LoadAsset<Engine::Template>(std::string("enemies/") + enemy), Fights);
            // A third for each of the three enemies above, so the divisor has to change with their
            // list. Means of 4, 5 and 6 turns give 5.
            usual.Turns += course.Turns / 3;
            usual.Cost += course.Cost / 3;
        }
        std::printf("%-10s %.1f turns, %.0f%% of the health\n", tree, usual.Turns, usual.Cost * 100);
        EXPECT_GE(usual.Turns, 3);
        EXPECT_LE(usual.Turns, 6);
        EXPECT_GE(usual.Cost, 0.05f);
        EXPECT_LE(usual.Cost, 0.45f);
        quickest = std::min(quickest, usual.Turns);
        slowest = std::max(slowest, usual.Turns);
    }
    // Compares the pages with one another, which the limits above don't: if the quickest takes 3
    // turns, one of 6 fails here, while beside a quickest of 3.5 it passes.
    EXPECT_LT(slowest, 2 * quickest);
}

// Long, but not for ever.
TEST_F(BalanceTests, TheMasterOfTheHouseFallsWithinADozenTurns) {
    // The level is fixed here and not taken from the enemy, so the limits below hold for a player
    // of level 8.
    BecomeSomebodyOfLevel(8);
    const Course course = FightWith(Engine::LoadAsset<Engine::Template>("characters/Blackwin"));
    std::printf("Blackwin: %.1f turns, %.0f%% of %d health\n", course.Turns, course.Cost * 100, Player->MaxHealth());
    EXPECT_GE(course.Turns, 7);
    EXPECT_LE(course.Turns, 14);
    EXPECT_LE(course.Cost, 0.8f);
}

// Every enemy that designers have made, with each skill set that he may have.
class TrickTests : public BalanceTests {
protected:
    TrickTests() : BalanceTests("template: characters/Player") {}

    // One pairing to try out. A kind with several skill sets appears once for each of them.
    struct Fighter {
        Engine::Asset<Engine::Template> Kind;
        Engine::Asset<Skills::Npc::NpcSkillSetScriptableObject> Set;
    };
    static std::vector<Fighter> Everybody() {
        std::vector<Fighter> all;
        for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::Template))) {
            // Takes "characters/Blackwin", but not a key that goes on with a small letter. The
            // prefix is tested first, so the index stays within the string or on its closing zero,
            // and the cast is needed because isupper is undefined for negative values.
            const bool isPerson =
                key.starts_with("characters/") && std::isupper(static_cast<unsigned char>(key[std::strlen("characters/")]));
            if (!isPerson && !key.starts_with("enemies/")) continue;
            const auto kind = Engine::LoadAsset<Engine::Template>(key);
            const auto npc = kind->Prototype().Get<Character::NPC>();
            if (!npc || !npc->SkillSetScriptableObject()) continue;
            all.push_back({kind, npc->SkillSetScriptableObject()});
            // What an enemy learns after a number of kills is listed beside his first set, with
            // the same kind.
            if (const auto enemy = Engine::RefCast<Enemy>(npc))
                for (const auto& later : enemy->SkillSetsBasedOnKills()) all.push_back({kind, later.SkillSet});
        }
        // Hunted enemies bring sets of their own, which their templates alone wouldn't show.
        for (const auto& hunted :
            Engine::LoadAsset<Engine::Template>("world/Hunts")->Prototype().Get<World::BrutalManager>()->DailyBrutals())
            all.push_back({hunted.Kind, hunted.SkillSet});
        return all;
    }
};

TEST_F(TrickTests, NoSkillSetIsForgotten) {
    std::set<std::string> used;
    // The set drops repeated keys, as several kinds may share a skill set. What follows then
    // checks that each stored set has somebody who uses it.
    for (const auto& [kind, set] : Everybody()) used.insert(set->Key());
    for (const std::string& key : Engine::AssetStore::KeysIn("skillsets", Engine::Type::Of<Skills::Npc::NpcSkillSetScriptableObject>()))
        EXPECT_TRUE(used.contains(key)) << key;
}

TEST_F(TrickTests, EachIsSeenAndMostCombosShowOne) {
    using Engine::Time;
    BecomeSomebodyOfLevel(8);
    // Together with the enemy's multiplied health this keeps both alive long enough for six
    // combos, which an even fight might not reach.
    Player->SetCharacterStat(Character::CharacterStat::MaxHealth, 100'000);
    for (const auto& [kind, set] : Everybody()) {
        SCOPED_TRACE(set->Key());
        const auto npc = Engine::Instantiate(kind, Engine::Vector3(2, 1, 0))->Get<Character::NPC>();
        // Replaces the set that the kind came with. Without this, a kind listed several times
        // would show the same tricks each time.
        npc->SetSkillSetAsset(set);
        Character::NpcOverrideData patient;
        patient.HealthMultiplier = 30;
        npc->ApplyNpcOverrides(patient);
        Frames(10);
        // Checks both directions: a weapon in the hand must be visible, and a visible one must
        // really be in the hand.
        for (const auto hand : {HeldInHand::Right, HeldInHand::Left})
            if (const auto& looks = npc->HumanoidAppearanceDataInstance())
                EXPECT_EQ(npc->GetHandHeld(hand, true) != nullptr,
                    bool(hand == HeldInHand::Right ? looks->_rightHandHeldItemVisuals : looks->_leftHandHeldItemVisuals))
                    << "what he shows he fights with";

        Player->SetHealth(Player->MaxHealth());
        Fight->StartFight(Player, npc);
        Battles::BattleRandom::SetSeed(1);
        // Holds each trick once, however often it could be used, so its size can be compared with
        // the number of tricks he has.
        std::set<const Skills::Npc::ConditionalNpcAbility*> possible;
        int combos = 0, withTricks = 0, turn = 0;
        for (int frame = 0; frame < 50 * 60 && Fight->IsBattleActive() && combos < 6; ++frame) {
            Time::SetScale(4);
            Frames(1);
            if (!Fight->IsBattleActive() || Fight->TurnManager()->GetTurnCharacter() != npc) continue;
            // The number is stored only once something is queued, so until then the frames of a
            // turn go on checking conditions, and afterwards the rest of the turn is skipped.
            if (turn == Fight->TurnManager()->CurrentTurn) continue;
            if (Fight->TurnManager()->IsComboTurn())  // when he chooses: what the same turn brings comes too late
                for (const auto& trick : npc->ComboAbilities())
                    if (trick->CanUse()) possible.insert(trick.Get());
            if (Fight->AbilitiesQueue.empty()) continue;
            turn = Fight->TurnManager()->CurrentTurn;
            if (!Fight->TurnManager()->IsComboTurn()) continue;
            // The player is at a third from the second combo until the third is counted, and is
            // refilled at each other one. The enemy drops to a third at the fourth, so conditions
            // on either one's weakness get their chance before the sixth.
            Player->SetHealth(Player->MaxHealth() / (++combos == 2 ? 3 : 1));  // some wait until one of the two is weak
            if (combos == 4) npc->SetHealth(npc->MaxHealth() / 3);
            // Adds one for a combo with anything besides regular weapon attacks in the queue, no
            // matter how many such abilities there are.
            withTricks += std::ranges::any_of(Fight->AbilitiesQueue,
                [](const auto& ability) { return !Engine::SharedCast<Skills::Abilities::RegularWeaponAttackAbility>(ability); });
        }
        Time::SetScale(1);
        for (const auto& trick : npc->ComboAbilities())
            EXPECT_NE(trick->AbilityData()->AbilityType(), Skills::Abilities::AbilityType::None);
        EXPECT_EQ(possible.size(), npc->ComboAbilities().size()) << "some of his conditions never hold";
        // At least half of the combos must show a trick: of six, three are enough, and of five,
        // three are needed.
        EXPECT_GE(2 * withTricks, combos);
        npc->Owner().Destroy();
        Seconds(2.5);
    }
    // Taken after the last enemy, so it is enough that one of them made the sound. Matching the
    // beginning of a name lets numbered or longer variants count too.
    const auto heard = Engine::Sound::TakeLog();
    for (const char* sound : {"HurtMan", "Disarm", "Setup", "Explosion", "Laugh", "Bees", "Curse", "Feast", "WolfHowl"})
        EXPECT_THAT(heard, testing::Contains(testing::HasSubstr(std::string("play sounds/") + sound)));
}

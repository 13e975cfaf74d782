// An enemy's life: whether he is there, what he becomes, and what is remembered of him.
#include "engine/animate/Animator.h"
#include "engine/object/Scene.h"
#include "engine/scene/AssetStore.h"
#include "engine/scene/PersistentGuid.h"
#include "engine/scene/Template.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/NpcID.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/items/Item.h"
#include "game/items/ItemSlotType.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/presentation/rig/WeaponHolder.h"
#include "game/skills/npc/ConditionalNpcAbility.h"
#include "game/skills/npc/NpcSkillSet.h"
#include "game/ui/framework/HUD.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"
#include "tests/game/ui/InterfaceTest.h"

#include <gmock/gmock.h>

using Character::CharacterStat, Character::Enemy, Character::EnemySpawnState;
using Core::SaveManager;

// Puts one wolf into a small world and drives him by the same few moves: a story variable that
// holds or breaks his spawn condition, a kill, and a reset of all enemies. Wolf() looks him up by
// name each time, so no test holds on to a wolf from a world that has since been replaced. The
// state and the object's activity are checked together.
class EnemyTests : public InterfaceTest {
protected:
    // `fields`: more of the wolf's.
    void Enter(const std::string& fields = {}) {
        // The fields are pasted into the wolf's braces after a comma, so they must be plain `key:
        // value` pairs without braces around them; none at all is fine. The guid is fixed so that
        // a wolf in a later world is the same one to the save.
        StartWorld(1,
            R"(
  People: {NPCManager: }
  Scenes: {GenericEnemySpawnCutscene: }
  Wolf:
    position: 3 4
    PersistentGuid: {_guid: 5f0c4a1e-2d1b-4a56-8c37-0a4e7c1d9b21}
    Enemy: {_npcID: Wolf, _characterStats: {_maxHealth: 40}, )" +
                fields + "}\n");
        SettleWorld();
    }
    static Engine::Ref<Enemy> Wolf() { return Find<Enemy>("Wolf"); }
    // The condition is judged again at once: the tests look at the wolf right after this, without
    // a frame between.
    static void Set(const char* variable, bool value) { SaveManager::Instance->SetValue(variable, value); }
    // A whole death in three steps. No health left, then gone without waiting for anybody to look
    // away, then the defeat that is counted in TimesKilled.
    static void Kill() {
        Wolf()->SetHealth(0);
        Wolf()->ForceDespawn();
        Wolf()->OnDefeat();
    }
    static void Reset() { Character::NPCManager::Instance->ResetEnemiesImmediately(false); }
    // Both have to agree; an active object that is still leaving doesn't count as there.
    static bool IsThere() { return Wolf()->Owner().IsActive() && Wolf()->EnemySpawnState() == EnemySpawnState::Spawned; }
};

// A condition to paste among an enemy's fields. As long as nobody has set $night it doesn't hold,
// so the wolf starts out absent.
static const char* const AtNight = "_spawnCondition: {type: YarnBoolCondition, _variableName: $night, _condition: true}";

TEST_F(EnemyTests, HeIsThereWhileHisConditionHolds) {
    Enter(AtNight);
    EXPECT_FALSE(IsThere());
    Reset();
    EXPECT_FALSE(IsThere()) << "a reset doesn't bring him either";
    Set("$night", true);
    EXPECT_TRUE(IsThere());
    // Moves him off his place first, or the check of his position below would prove nothing.
    Wolf()->Owner().SetPosition({9, 9, 0});
    Set("$night", false);
    EXPECT_FALSE(IsThere());
    EXPECT_EQ(Wolf()->Owner().Position(), Engine::Vector3(3, 4, 0)) << "he waits where he belongs";
}

TEST_F(EnemyTests, OnlyWhoMayReturnComesBackFromDeath) {
    // Each round starts a new world, so the second wolf knows nothing of the first one's death.
    for (const bool respawnable : {false, true}) {
        Enter(respawnable ? "_respawnable: true" : "_respawnable: false");
        Kill();
        EXPECT_FALSE(IsThere());
        Reset();
        EXPECT_EQ(IsThere(), respawnable);
        if (respawnable) EXPECT_EQ(Wolf()->Health(), 40);
    }
}

TEST_F(EnemyTests, EachDeathMakesHimStronger) {
    // The growth is counted from three deaths. Health gets 3 * 0.25 on top, so 40 * 1.75 = 70.
    // Size would gain 0.3 but stops at 0.15, and armor would gain 6 but stops at 5.
    Enter(
        "_respawnable: true, _scaleWithKills: true, _healthIncreaseFactorPerKill: 0.25, _sizeIncreasePerKill: 0.1, "
        "_maxSizeIncreaseFromKills: 0.15, _statModifiersPerKill: [{Modification: {CharacterStat: Armor, ModificationType: Additive, "
        "Value: 2}, MinValue: 0, MaxValue: 5}]");
    // Read before the first death, since the gain is measured against whatever armor he has by
    // himself.
    const float armor = Wolf()->GetCharacterStat(CharacterStat::Armor);
    for (int death = 1; death <= 3; ++death) {
        Kill();
        // Brings him back between deaths, so that each kill meets a living wolf.
        Reset();
    }
    EXPECT_EQ(Wolf()->MaxHealth(), 70);
    EXPECT_FLOAT_EQ(Wolf()->GetHealthMultiplier(), 1.75f);
    EXPECT_FLOAT_EQ(Wolf()->Owner().LocalScale().X, 1.15f);
    EXPECT_FLOAT_EQ(Wolf()->GetCharacterStat(CharacterStat::Armor), armor + 5);
}

TEST_F(EnemyTests, TheSaveKeepsHisDeath) {
    Enter();
    Kill();
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    // A new world with the same guid: what he is now can only come from the save.
    Enter();
    EXPECT_FALSE(IsThere());
    EXPECT_EQ(Wolf()->TimesKilled, 1);
    EXPECT_TRUE(Wolf()->Discovered);
    // He isn't marked as respawnable, so a reset leaves him dead after loading as well.
    Reset();
    EXPECT_FALSE(IsThere());
    // Loading and resetting must find his entry again instead of adding a second one.
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->enemySaveData->size(), 1u);
}

// Whoever ends the wait for an entrance gives the player his screen back.
TEST_F(EnemyTests, AnEntranceThatIsBrokenOffLeavesNothingBehind) {
    using World::Cutscenes::GenericEnemySpawnCutscene;
    struct {
        const char* Name;
        // A plain function pointer, so the endings can't capture anything and reach the wolf
        // through the static helpers.
        void (*End)();
    } const cases[] = {
        {"his condition fails", [] { Set("$night", false); }},
        {"everybody is reset", [] { Reset(); }},
        {"he is destroyed", [] { Wolf()->Owner().Destroy(); }},
    };
    for (const auto& c : cases) {
        Enter(std::string(AtNight) + ", _doSpawnCutscene: true");
        Services::Instance->DialogueRunner = Engine::Object::Create("Talks")->Add<GameDialogueRunner>();
        // A scheduled talk holds the entrance back. Without it the cutscene would begin, and there
        // would be no wait to break off.
        Services::Instance->DialogueRunner->IsDialogueScheduled = true;
        Set("$night", true);
        Frames(2);
        EXPECT_TRUE(GenericEnemySpawnCutscene::Instance->IsAboutToPerform) << c.Name;
        c.End();
        Frames(2);
        EXPECT_FALSE(GenericEnemySpawnCutscene::Instance->IsAboutToPerform) << c.Name;
        // Makes the variable false again, so that the next round's wolf finds his condition unmet
        // and has an entrance to wait for.
        Set("$night", false);
    }
}

// What happens to him, in whatever he is just then.
TEST_F(EnemyTests, WhateverHappensHeIsThereOrGoneAndTheScreenIsThePlayers) {
    using Battles::BattleController;
    using World::Cutscenes::Cutscene, World::Cutscenes::GenericEnemySpawnCutscene;
    using enum EnemySpawnState;
    using Step = void (*)();
    // The moves from which the table below is built. None captures anything, so each fits into a
    // Step, and a row can put several in a sequence.
    const Step nothing = [] {}, holds = [] { Set("$night", true); }, fails = [] { Set("$night", false); }, dies = &Kill, isReset = &Reset,
               fights = [] { BattleController::PVEInstance->Opponent = Wolf(); },
               somebodyTalks = [] { Services::Instance->DialogueRunner->IsDialogueScheduled = true; },
               isAwaited =
                   [] {
                       // The order matters. He has to leave first, and the talk has to be
                       // scheduled before his time comes again, or he would enter at once instead
                       // of waiting.
                       Set("$night", false);
                       Services::Instance->DialogueRunner->IsDialogueScheduled = true;
                       Set("$night", true);
                       UIManager::Current()->UpdateHUDVisibility();
                       EXPECT_FALSE(UIManager::Current()->HUD->Owner().IsActive()) << "the screen is cleared for him";
                   },
               worldStarts = [] { Services::IsStarting = true; };
    // One row for each situation and event. Being seen or fighting delays a departure that his
    // condition asks for, but never a death. Once he is leaving he doesn't turn back, even if his
    // condition holds again. A reset brings in at once a wolf who is waiting for his entrance, but
    // not one who is dead or whose time is over.
    const struct {
        const char* Name;
        // Chooses the template with a figure. A wolf without one can't be seen, so he is gone in
        // the same moment.
        bool IsSeen;
        std::vector<Step> Before;
        Step Event;
        EnemySpawnState Then, Later;  // at once, and once nobody sees, fights or talks any more
    } cases[] = {
        {"unseen, his time is over", false, {}, fails, Despawned, Despawned},
        {"seen, his time is over", true, {}, fails, Despawning, Despawned},
        {"seen, he dies", true, {}, dies, Despawned, Despawned},
        {"seen, everybody is reset", true, {}, isReset, Spawned, Spawned},
        {"in a fight, his time is over", false, {fights}, fails, Despawning, Despawned},
        {"in a fight, he dies", false, {fights}, dies, Despawned, Despawned},
        {"leaving, he is wanted again", true, {fails}, holds, Despawning, Despawned},
        {"leaving, everybody is reset", true, {fails}, isReset, Despawned, Despawned},
        {"leaving, he dies", false, {fights, fails}, dies, Despawned, Despawned},
        {"away, his time comes", false, {fails}, holds, Despawned, Spawned},
        {"away, everybody is reset", false, {fails}, isReset, Despawned, Despawned},
        {"dead, his time comes again", false, {dies, fails}, holds, Despawned, Despawned},
        {"dead, everybody is reset", false, {dies}, isReset, Despawned, Despawned},
        {"awaited, the talk ends", false, {isAwaited}, nothing, Despawned, Spawned},
        {"awaited, his time is over", false, {isAwaited}, fails, Despawned, Despawned},
        {"awaited, everybody is reset", false, {isAwaited}, isReset, Spawned, Spawned},
        {"seen while the world starts, his time is over", true, {worldStarts}, fails, Despawned, Despawned},
        {"away while the world starts, his time comes", false, {fails, worldStarts}, holds, Spawned, Spawned},
        {"there, somebody talks", false, {}, somebodyTalks, Spawned, Spawned},
    };
    // Left open on purpose: each template adds its own end and the closing brace.
    const std::string wolf = std::string("Enemy: {_npcID: Wolf, _characterStats: {_maxHealth: 40}, _doSpawnCutscene: true, ") + AtNight;
    AddContent("templates/Unseen.yaml", wolf + "}\n");
    AddContent("templates/Seen.yaml", wolf + ", _puppetController: Figure}\nchildren: {Figure: {template: characters/Person}}\n");
    // Started once for all rows, so each row has to clean up after itself. The interface is there
    // for the HUD, and the camera for the question whether he is seen.
    StartWorldWithInterface(R"(
  People: {NPCManager: }
  Scenes: {GenericEnemySpawnCutscene: }
  Fights: {BattleController: }
  Duels: {BattleController: {_battleType: PVP}}
  View: {VirtualCamera: }
  Eye: {Camera: , CameraController: {_virtualCamera: View, _cameraPresets: [{cameraPresetId: Main}]}}
)");
    SettleWorld();
    Services::Instance->DialogueRunner = Engine::Object::Create("Talks")->Add<GameDialogueRunner>();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        // Set before he is made, so that he stands there from the start and needs no entrance,
        // although his template asks for one.
        Set("$night", true);
        // The template's object needs this name, as Wolf() searches for it.
        Engine::Instantiate(Engine::LoadAsset<Engine::Template>(c.IsSeen ? "templates/Seen" : "templates/Unseen"))->SetName("Wolf");
        Frames(2);
        ASSERT_TRUE(IsThere());
        for (const Step step : c.Before) step();
        c.Event();
        // Before any frame passes, so this is what the event does by itself.
        EXPECT_EQ(Wolf()->EnemySpawnState(), c.Then);
        Frames(2);
        // From here on, all that may hold him is taken away: the start of the world, the talk, the
        // fight and the figure by which he was seen. What is left must be his final state.
        Services::IsStarting = false;
        Services::Instance->DialogueRunner->IsDialogueScheduled = false;
        BattleController::PVEInstance->Opponent = nullptr;
        if (c.IsSeen) Wolf()->Owner().ChildByName("Figure")->Destroy();
        Frames(5);
        // An entrance may take many frames. The limit makes one that never ends fail below instead
        // of hanging the test.
        for (int frame = 0; frame < 800 && Cutscene::AnyCutsceneRunning(); ++frame) Frames(1);
        EXPECT_EQ(Wolf()->EnemySpawnState(), c.Later);
        EXPECT_EQ(Wolf()->Owner().IsActive(), c.Later == Spawned);
        EXPECT_FALSE(GenericEnemySpawnCutscene::Instance->IsAboutToPerform || Cutscene::AnyCutsceneRunning());
        // Whatever the row did, no entrance may be left waiting or running, and the HUD must be
        // back.
        EXPECT_TRUE(UIManager::Current()->HUD->Owner().IsActive());
        // He is removed with a frame to spare, so that the next row's search by name finds the new
        // wolf.
        Wolf()->Owner().Destroy();
        Frames(1);
    }
}

TEST_F(EnemyTests, HisRingGrowsWithWhatDesignersSay) {
    StartWorld(1, "  Rat: {template: enemies/Rat, position: 3 4, scale: 1.5 1.5}\n  Pools: {PoolManager: {_parentlessTransform: Pools}}\n");
    SettleWorld();
    const auto ring = Find<Character::EnemyCircleVisualisation>();
    const float radius = ring->Radius();
    // The second point lies 4 beyond the ring, where it is half as strong as inside. The 0.3 to
    // the side makes the way a hair longer, which the tolerance allows for.
    const auto inside = ring->UpdateVisuals({3, 4}, false), edge = ring->UpdateVisuals({3 + radius + 4, 4.3f}, false);
    EXPECT_TRUE(inside.IsShowing);
    EXPECT_FLOAT_EQ(inside.Alpha, 0.5f);
    EXPECT_NEAR(edge.Alpha, 0.25f, 0.01f);
    EXPECT_FALSE(ring->UpdateVisuals({3 + radius + 9, 4}, false).IsShowing);
    ring->SetOriginalRadius(2);
    // The radius is scaled with the enemy: 2 * 1.5 = 3.
    EXPECT_FLOAT_EQ(ring->Radius(), 3);
    ring->UpdateRadius(-100);
    EXPECT_FLOAT_EQ(ring->Radius(), 3) << "whatever a damaged save tells of the player's stealth";
}

// Works with the enemies from the game's own templates instead of the handmade wolf. The world
// holds only a pool, and each test makes whom it needs.
class KnownEnemyTests : public EnemyTests {
protected:
    KnownEnemyTests() {
        StartWorld(1, "  Pools: {PoolManager: {_parentlessTransform: Pools}}\n");
        SettleWorld();
    }
    static Engine::Ref<Enemy> Make(const std::string& kind) {
        return Engine::Instantiate(Engine::LoadAsset<Engine::Template>(kind), Engine::Vector3(3, 4, 0))->Get<Enemy>();
    }
};

TEST_F(KnownEnemyTests, WhoeverComesBackStandsUpAgain) {
    for (const std::string& key : Engine::AssetStore::Keys(typeid(Engine::Template))) {
        // Goes by key first, so that only templates in the enemies folder are loaded for the
        // second question, whether an Enemy sits on them. New enemies are covered as soon as their
        // template exists.
        const bool isSomebody = key.starts_with("enemies/") && key != "enemies/Enemy";
        if (!isSomebody || !Engine::LoadAsset<Engine::Template>(key)->Prototype().Get<Enemy>()) continue;
        const auto enemy = Make(key);
        Frames(5);
        // Asks for the puppet anew each time, because he may have another one after coming back.
        const auto state = [&] { return enemy->PuppetController()->FrontAnimator()->CurrentState().Hash; };
        enemy->SetHealth(0);
        Seconds(1);
        EXPECT_EQ(state(), Util::AnimatorStrings::Death) << key;
        enemy->ForceDespawn();
        // Health alone isn't enough: the animator must leave the death state as well, or he would
        // fight lying down.
        enemy->ForceRespawn(0);
        Seconds(1);
        EXPECT_NE(state(), Util::AnimatorStrings::Death) << key;
        enemy->Owner().Destroy();
    }
}

TEST_F(KnownEnemyTests, WhoIsHuntedForgetsNothingByDying) {
    const auto wolf = Make("enemies/Wolf");
    // The kills are written straight into the field before SetupAbilities builds the list, which
    // must then hold all three combos.
    wolf->TimesKilled = 3;
    wolf->SetSkillSetAsset(Engine::LoadAsset<Skills::Npc::NpcSkillSetScriptableObject>("skillsets/Greymuzzle"));
    wolf->SetupAbilities();
    EXPECT_EQ(wolf->ComboAbilities().size(), 3u);
}

TEST_F(KnownEnemyTests, AMirrorIsSeenToHoldWhatThePlayerHolds) {
    const auto player = Services::Instance->Player;
    player->AddItemToInventory(0, ItemSlotType::HandHeldRight);
    const auto mirror = Make("enemies/LanternChest");
    Frames(10);
    const auto puppet = Engine::RefCast<Character::HumanoidPuppetController>(mirror->PuppetController());
    // The hand has to be empty beforehand, or a weapon found there later would prove nothing.
    ASSERT_FALSE(puppet->FrontRightWeaponHolder()->Component());
    mirror->TakeWeaponsOf(*player);
    // The weapon shows up on the puppet only some frames after it was taken.
    Frames(10);
    EXPECT_TRUE(puppet->FrontRightWeaponHolder()->Component());
}

// Skills and gear are worth something only where somebody gives them a case.
TEST_F(EnemyTests, OpponentsAskForWhatPlayersCanLearn) {
    using Character::CharacterArchetype, Character::CharacterStat;
    EnterWorld();
    std::set<CharacterArchetype> kinds;
    std::set<Rarity> finds;
    std::ptrdiff_t largestGroup = 0, armoured = 0;
    // Includes those who aren't active, which is why the group count further down asks for that
    // separately.
    for (const auto& npc : Engine::FindAll<Character::NPC>(true)) {
        if (npc->NpcID() != Character::NpcID::None) EXPECT_NE(npc->CharacterArchetype(), CharacterArchetype::None) << npc->Owner().Name();
        // Whoever has no skills doesn't count as an opponent; only the check of his kind applies
        // to him.
        if (!npc->SkillSetScriptableObject()) continue;
        kinds.insert(npc->CharacterArchetype());
        armoured += npc->GetCharacterStat(CharacterStat::Armor) > 0;
        const auto enemy = Engine::RefCast<Character::Enemy>(npc);
        if (!enemy) continue;
        if (enemy->Owner().IsActiveInHierarchy()) {
            const Engine::Vector2 place = enemy->Owner().Position();
            const float radius = enemy->CircleVisualisation()->Radius();  // whoever stands in it joins the fight
            // Counts himself, too, since he stands at distance 0 from his own place. A group of 3
            // is therefore an enemy with two companions within his ring.
            largestGroup = std::max(largestGroup, std::ranges::count_if(Engine::FindAll<Character::Enemy>(), [&](const auto& other) {
                return Engine::Vector2::Distance(place, other->Owner().Position()) < radius;
            }));
        }
        std::vector<Engine::Shared<PersistentItem>> loot;
        // Loot is gathered from inactive enemies as well, because they may still turn up later.
        enemy->GetLoot(loot);
        for (const auto& item : loot) finds.insert(item->item->Rarity);
    }
    using enum CharacterArchetype;
    EXPECT_THAT(kinds, testing::IsSupersetOf({Human, Beast, Spectre, Vampire, Humanoid}));
    EXPECT_GE(armoured, 5);
    EXPECT_GE(largestGroup, 3);
    EXPECT_TRUE(finds.contains(Rarity::Set)) << "SeekerOfSets looks only at what enemies leave";
}

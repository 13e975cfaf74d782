/*
 * Loads the shipped world scene in every test and checks it as a whole: placement of people, quest
 * markers, map, sound, settings, input and saving. A test enters the world through slot 3, moves
 * the player by setting his position, lets game time pass with Seconds or Frames, and then reads
 * the result from the scene and the singletons. Persistence is tested by calling SaveData and
 * entering again, which loads the same slot. Objects of the scene are replaced on such a second
 * entry, so tests look them up anew instead of keeping the old ones.
 */
#include "engine/draw/Camera.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Volume.h"
#include "engine/object/Scene.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/NavigationSurface.h"
#include "engine/scene/SceneLoader.h"
#include "engine/sound/Sound.h"
#include "engine/store/Files.h"
#include "engine/store/Value.h"
#include "game/character/CharacterArchetype.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/CustomPrefs.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/economy/ShrineMenu.h"
#include "game/items/Item.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/MinimapArrowTracker.h"
#include "game/presentation/UIManager.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/progression/QuestPart.h"
#include "game/progression/QuestPartRequirement.h"
#include "game/progression/QuestsInGame.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/util/NavMeshHelper.h"
#include "game/world/areas/AreaID.h"
#include "game/world/areas/Belltower.h"
#include "game/world/areas/BelltowerBuff.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/characters/Enemy.h"
#include "game/world/characters/EnemyCircleVisualisation.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/characters/PatrolRoute.h"
#include "game/world/environment/FadeableBuilding.h"
#include "game/world/map/FastTravelMapManager.h"
#include "game/world/map/GenericMapMarker.h"
#include "game/world/map/MapManager.h"
#include "game/world/objects/Chest.h"
#include "game/world/objects/LootBag.h"
#include "game/world/objects/LootBagManager.h"
#include "game/world/scripting/ActionAction.h"
#include "game/world/scripting/CharacterTrigger.h"
#include "game/world/scripting/InteractableAction.h"
#include "game/world/scripting/InteractionOverlaps.h"
#include "tests/game/WorldTest.h"

#include <gmock/gmock.h>

using Core::SaveManager;

// The world as players get it.
class WorldSceneTests : public WorldTest {
protected:
    // The slot is chosen after the reset and before the load, because the scene takes its
    // character from the slot while it starts. Called twice in one test, this continues the
    // character that SaveData wrote in between.
    void Enter() {
        SaveManager::Instance->Reset();
        SaveManager::Instance->CurrentSaveSlot = 3;
        Engine::SceneLoader::Load("WorldScene");
        Engine::SceneLoader::FinishAll();
        SettleWorld();
    }
    // A newcomer, who has already left the bakery's door.
    void EnterSquare() {
        // The jump to the square needs time afterwards: triggers of areas, music and the camera
        // are updated while frames run, so checks made at once would still see the old place.
        Enter();
        Services::Instance->Player->Owner().SetPosition({0, -1.2f, 0});
        Seconds(1.5);
    }
    // The top entry comes back through the out parameter. Without music the result is an empty
    // string, so a comparison with a key fails plainly instead of reading an unset event.
    static std::string Music() {
        Audio::MusicData top;
        return Audio::MusicManager::Instance->TryGetTopMusicData(top) ? top.SoundEvent->Key() : "";
    }
};

TEST_F(WorldSceneTests, WhereverHeStandsTheButtonMeansOneThing) {
    Enter();
    // The search covers the scene as loaded, and one overlap is enough to fail, since the interact
    // button would then have two things to choose from.
    EXPECT_THAT(World::FindInteractionOverlaps(), testing::IsEmpty());
}

TEST_F(WorldSceneTests, QuestsLeadToPlacesThatExist) {
    Enter();
    EXPECT_EQ(Engine::FindAll<MinimapArrowTracker>().size(), 1u) << "to the first person of the story";
    for (const auto& quest : Engine::LoadAsset<QuestSystem::QuestsInGame>("quests/all")->Quests())
        for (const auto& part : quest->questParts) {
            // The trace adds quest and part to each failure below, which would otherwise say no
            // more than that a condition was false.
            SCOPED_TRACE(testing::Message() << quest->id << ", part " << part->id);
            // Reads as "if it has a marker, then the marker resolves": a part without one passes,
            // and a part with one needs an object in the loaded scene that its guid leads to. The
            // requirements below follow the same rule.
            EXPECT_TRUE(!part->hasQuestMarker || part->guidMarker.Get());
            for (const auto& requirement : part->questPartRequirements)
                EXPECT_TRUE(!requirement->hasQuestMarker || requirement->guidMarker.Get());
        }
}

TEST_F(WorldSceneTests, NobodyStandsInAWallOrBehindAHouse) {
    Enter();
    // Half the width and height of one stop of the loops below, which step by 44 and 32. The stops
    // therefore meet without gaps: six columns by three rows cover x from -154 to 110 and y from
    // -48 to 48.
    const Engine::Vector2 half{22, 16};  // of a place
    const std::size_t signs = Engine::FindAll<Map::GenericMapMarker>().size();
    std::size_t walls = 0;
    for (float x = -132; x <= 88; x += 44)
        for (float y = -32; y <= 32; y += 32) {
            // Scenery depends on where the player is, so he visits each stop, and the colliders
            // are collected anew there.
            Services::Instance->Player->Owner().SetPosition({x, y});
            Seconds(0.6);  // its scenery comes
            EXPECT_EQ(Engine::FindAll<Map::GenericMapMarker>().size(), signs) << "the map shows what is there also from afar";
            std::vector<Engine::Ref<Engine::Collider>> solid, hidden;
            // Triggers block nobody and are left out. So are colliders below a character, because
            // otherwise each person would be found standing inside himself.
            for (const auto& collider : Engine::FindAll<Engine::Collider>())
                if (!collider->IsTrigger() && !collider->Owner().FindAbove<Character::Character>()) solid.push_back(collider);
            for (const auto& building : Engine::FindAll<World::FadeableBuilding>())
                for (const auto& behind : building->Owner().FindAllBelow<Engine::BoxCollider>())  // a tree's crown is round, and hides half
                    if (behind->Owner().Name() == "Behind") hidden.push_back(behind);
            // Adds up over the stops, so a collider that is present at several of them counts
            // several times.
            walls += solid.size();
            const auto check = [&](const Engine::Object& who, Engine::Vector2 at) {
                // Points outside the current stop are skipped, as the scenery around them may not
                // be there yet. Their own stop checks them, and a point exactly on a border is
                // checked from both sides.
                if (std::abs(at.X - x) > half.X || std::abs(at.Y - y) > half.Y) return;
                for (const auto& wall : solid) EXPECT_FALSE(wall->Contains(at)) << who.Path() << " in " << wall->Owner().Path();
                if (who.Name().starts_with("Bat")) return;  // they hang in trees
                for (const auto& place : hidden) EXPECT_FALSE(place->Contains(at)) << who.Path() << ": " << place->Owner().Path();
            };
            // People who are switched off at the moment are passed over; the places on patrol
            // routes are checked below whether or not somebody walks there now.
            for (const auto& npc : Character::NPCManager::Instance->AllNpcs())
                if (npc->Owner().IsActiveInHierarchy()) check(npc->Owner(), npc->Owner().Position());
            for (const auto& route : Engine::FindAll<Character::PatrolRoute>())
                if (!route->Owner().Name().starts_with("Bat"))  // they fly
                    for (const auto& entry : route->PatrolData()) check(route->Owner(), entry.WorldPosition);
        }
    // Keeps the test from passing emptily: if no scenery came, there would be no walls to stand in
    // and every check above would hold.
    EXPECT_GT(walls, 5000u);
}

// Skills and gear are worth something only where somebody gives them a case.
TEST_F(WorldSceneTests, OpponentsAskForWhatPlayersCanLearn) {
    using Character::CharacterArchetype, Character::CharacterStat;
    Enter();
    std::set<CharacterArchetype> kinds;
    std::set<Rarity> finds;
    std::ptrdiff_t largestGroup = 0, armoured = 0;
    // Passing true brings inactive characters too, so those who appear later count for kinds,
    // armour and loot. The size of groups is measured further down for active enemies.
    for (const auto& npc : Engine::FindAll<Character::NPC>(true)) {
        if (!npc->SkillSetScriptableObject()) continue;
        kinds.insert(npc->CharacterArchetype());
        // The comparison adds 1 or 0, so this counts characters with armour and not the sum of
        // their armour.
        armoured += npc->GetCharacterStat(CharacterStat::Armor) > 0;
        // The cast gives null for a character who is no enemy; he has counted for kinds and
        // armour, but has no circle and no loot to look at.
        const auto enemy = Engine::RefCast<Character::Enemy>(npc);
        if (!enemy) continue;
        if (enemy->Owner().IsActiveInHierarchy()) {
            const Engine::Vector2 place = enemy->Owner().Position();
            const float radius = enemy->CircleVisualisation()->Radius();  // whoever stands in it joins the fight
            // The enemy himself is among those counted, at distance 0. A largest group of 3
            // therefore means one enemy with two others inside his circle.
            largestGroup = std::max(largestGroup, std::ranges::count_if(Engine::FindAll<Character::Enemy>(), [&](const auto& other) {
                return Engine::Vector2::Distance(place, other->Owner().Position()) < radius;
            }));
        }
        std::vector<Engine::Shared<PersistentItem>> loot;
        enemy->GetLoot(loot);
        for (const auto& item : loot) finds.insert(item->item->Rarity);
    }
    using enum CharacterArchetype;
    // Other kinds may exist as well; the test fails only if one of these five is missing.
    EXPECT_THAT(kinds, testing::IsSupersetOf({Human, Beast, Spectre, Vampire, Humanoid}));
    EXPECT_GE(armoured, 5);
    EXPECT_GE(largestGroup, 3);
    EXPECT_TRUE(finds.contains(Rarity::Set)) << "SeekerOfSets looks only at what enemies leave";
}

TEST_F(WorldSceneTests, TravellersSeeAllShrines) {
    Enter();
    Engine::Screen::SetAllowedSides({});  // he may hold it upright
    const auto shrines = Engine::FindAll<World::MaridMonument>();
    // Unlocked shrines are the ones that can be travelled to, so all of them have to be unlocked
    // before the map is opened.
    for (const auto& shrine : shrines) shrine->Unlock();
    const auto map = Map::MapManager::Instance;
    struct Shape {
        Engine::Screen::Device Device;
        Engine::Rect Map;  // what the chat leaves of it
    };
    using enum Engine::DeviceOrientation;
    // Three cases: a long phone held sideways with the whole screen for the map, the same phone
    // upright with 34 percent of the height, and a 1200 by 1600 device whose map gets 60 percent
    // of the width and 80 percent of the height. Each is tried from each shrine.
    for (const Shape& shape : {Shape{{1080, 2400, {}, LandscapeLeft}, {0, 0, 1, 1}}, Shape{{1080, 2400, {}, Portrait}, {0, 0, 1, 0.34f}},
             Shape{{1200, 1600, {}, LandscapeLeft}, {0, 0.1f, 0.6f, 0.8f}}})
        for (const auto& shrine : shrines) {
            Engine::Screen::Simulate(shape.Device);
            map->_mapViewCamera->SetViewport(shape.Map);
            // Where he stands decides what is offered: the shrine he is at gets no sign, hence one
            // less than the number of shrines below.
            Services::Instance->Player->Owner().SetPosition(shrine->SpawnPosition());
            // The mode is set before the view opens, because opening is what lays out the signs
            // and fits the camera for it.
            map->MapMode = Map::MapMode::FastTravel;
            map->OnMapViewOpened();
            Frames(1);
            EXPECT_EQ(map->_fastTravelMapManager->_showing.size(), shrines.size() - 1);
            for (const auto& sign : map->_fastTravelMapManager->_showing) {
                const auto camera = map->_mapViewCamera;
                const Engine::Vector2 place = camera->WorldToViewport(sign->Position());
                // The rectangle leaves a margin of 2 percent on each side, from 0.02 to 0.98 of
                // the view, so a sign may not stick to the edge.
                EXPECT_TRUE((Engine::Rect{0.02f, 0.02f, 0.96f, 0.96f}).Contains(place)) << place.X << ", " << place.Y;
                const Engine::Rect touched = sign->Get<Engine::Collider>()->Bounds();
                // Turns the collider's width in the world into pixels through the camera's visible
                // area. A collider 2 units wide in a view 40 units wide and 2400 pixels across
                // gives 2 / 40 * 2400 = 120, which passes the limit of 112.
                EXPECT_GE(touched.Width / camera->WorldArea().Width * static_cast<float>(camera->PixelWidth()), 112) << "a finger's width";
            }
            // Closed before the next round, so that each shape and shrine opens the map afresh.
            map->OnMapViewClosed();
        }
    // Puts the simulated device back to its default after the last shape.
    Engine::Screen::Simulate({});
}

TEST_F(WorldSceneTests, APhoneThatHasToSaveDrawsFewerParticlesEverywhere) {
    Enter();
    Seconds(1);  // the village's scenery comes
    const auto systems = Engine::FindAll<Engine::ParticleSystem>();
    EXPECT_GT(systems.size(), 20u);
    // Runs parallel to systems: limits[i] is what systems[i] allowed before the setting changed.
    std::vector<int> limits;
    for (const auto& system : systems) limits.push_back(system->MaxParticles());
    Util::CustomPrefs::SetBool("Less Particles", true);
    // The preference is merely stored; the signal tells the systems that are already in the scene
    // to apply it.
    Core::Signals::Signals::Get<Core::Signals::OnLessParticlesChanged>().Dispatch();
    const auto camera = Engine::Camera::Main();
    std::size_t hidden = 0;
    for (std::size_t i = 0; i < systems.size(); ++i) {
        // Strictly less, so a system that ignores the signal fails, and its path says which one it
        // is.
        EXPECT_LT(systems[i]->MaxParticles(), limits[i]) << systems[i]->Owner().Path();
        // Counts systems on a layer that the main camera does not draw. This is the second saving
        // besides the lower limits.
        hidden += !camera->Layers().Contains(systems[i]->Owner().Layer());
    }
    EXPECT_GT(hidden, 3u) << "what is mere ornament";
}

TEST_F(WorldSceneTests, TheValleysBellsGiveAllBlessings) {
    Enter();
    const auto player = Services::Instance->Player;
    std::set<World::BelltowerBuff> blessings;
    for (const auto& tower : Engine::FindAll<World::Belltower>()) {
        // One unit below the tower's own position, where somebody ringing the bell would stand.
        player->Owner().SetPosition(tower->Owner().Position() - Engine::Vector3(0, 1, 0));
        player->SetBelltowerBuff(World::BelltowerBuff::None);  // else he is asked whether he wants another one
        tower->RingBell();
        // The blessing comes some time after the ringing, so it is read when ten seconds have
        // passed.
        Seconds(10);
        blessings.insert(player->BelltowerBuff);
    }
    // A set keeps equal values once, so two towers that give the same blessing would leave fewer
    // than five here.
    EXPECT_EQ(blessings.size(), 5u);
}

TEST_F(WorldSceneTests, WhoeverHasWorkIsOnTheMapUntilHeHasGivenIt) {
    Enter();
    // Collects the names of people who have a side quest sign above the ordinary kind or the
    // dungeon kind. The set sorts them, so the expected lists are alphabetical whatever order the
    // scene has.
    const auto givers = [] {
        std::set<std::string> names;
        for (const auto& sign : Engine::FindAll<Map::GenericMapMarker>())
            if (sign->MarkerType() == Map::GenericMapMarkerType::SideQuestAvailable ||
                sign->MarkerType() == Map::GenericMapMarkerType::DungeonSideQuestAvailable)
                names.insert(sign->Owner().FindAbove<Character::NPC>()->Name());
        return names;
    };
    EXPECT_THAT(givers(), testing::ElementsAre("Darmin", "Huur"));
    // Bertram and Pelle hold back their work until these two story variables are set; the signs
    // follow within the next frames.
    for (const char* variable : {"$hasLitGrave", "$heardOfFrog"}) SaveManager::Instance->SetValue(variable, true);
    Frames(2);
    EXPECT_THAT(givers(), testing::ElementsAre("Bertram", "Darmin", "Huur", "Pelle"));
    // Starting a quest is enough to take its giver off the map; it need not be finished. Four
    // quests clear the four names found above.
    for (const int quest : {2001, 2002, 2003, 2004}) Services::Instance->QuestManager->StartQuest(quest);
    Frames(2);
    EXPECT_THAT(givers(), testing::IsEmpty());
}

// Everybody else in the scene keeps quiet.
TEST_F(WorldSceneTests, AnUnreadableCharacterBringsOneNoticeAndThenTheTitle) {
    // Both files are spoilt, because a readable backup could otherwise stand in for the broken
    // save.
    for (const auto& path : {SaveManager::GetLocalSaveSlotPath(3), SaveManager::GetLocalBackupSaveSlotPath(3)})
        Engine::Files::Write(path, "abc");
    // The cover is up before the load, as it is when a player comes from the title, so the notice
    // has to work on top of it.
    UI::GlobalCanvas::Instance->FadeInLoadingScreen(0);
    Enter();
    const auto notice = UI::GlobalCanvas::Instance->ConfirmPopup();
    EXPECT_THAT(notice->Text(), testing::StartsWith("Fatal data corruption"));
    EXPECT_TRUE(notice->IsShown());
    EXPECT_TRUE(notice->HasInput()) << "though the cover never goes";
    // Closing the notice sets off the way back to the title. That load has to be finished before
    // the active scene is asked for its name.
    notice->Cancel();
    Engine::SceneLoader::FinishAll();
    Seconds(2);
    EXPECT_FALSE(notice->IsShown());
    EXPECT_EQ(Engine::Scene::Active().Name(), "StartScene");
}

TEST_F(WorldSceneTests, TheCharacterGoesOnWhereItStopped) {
    Enter();
    // The guid tells this character from a newly made one: equal after the second entry means that
    // the slot was read and not started over.
    const std::string guid = SaveManager::Instance->SaveDataDTO->guid;
    EXPECT_EQ(Services::Instance->Player->Owner().Position(), (Engine::Vector3{-11.4f, 2.3f, 0})) << "before the bakery's door";
    Services::Instance->Player->Owner().SetPosition({6, -1.2f, 0});
    Seconds(5);
    // Counted when the world has settled, to be compared with the count after the second entry. A
    // higher number there would mean objects that survived the load or were made twice.
    const std::size_t things = Engine::AllRoots().size();
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    const double played = SaveManager::Instance->SaveDataDTO->playTime;
    EXPECT_GT(played, 5);

    Enter();
    EXPECT_EQ(Engine::AllRoots().size(), things) << "nothing is left of the first visit";
    EXPECT_EQ(SaveManager::Instance->SaveDataDTO->guid, guid);
    // Play time continues from the saved value; had it begun at zero, the short second visit could
    // not exceed it.
    EXPECT_GT(SaveManager::Instance->SaveDataDTO->playTime, played);
    EXPECT_EQ(Services::Instance->Player->Owner().Position(), (Engine::Vector3{6, -1.2f, 0}));
}

// Saving asks the figure how he looks, and it may not know yet.
TEST_F(WorldSceneTests, HisFaceSurvivesALoadThatBreaksOff) {
    Enter();
    // Asks for the figure at each call, since each load brings another player.
    const auto figure = [] { return Services::Instance->Player->HumanoidPuppetController(); };
    auto look = figure()->GetAppearanceData(false, false);
    look._frontHair = Engine::AssetReference("characters/hair/bun");
    look._height = 181;
    figure()->LoadCharacterAppearanceData(look);
    Seconds(1);
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    // The steps of Enter without its settling at the end, so the save below falls into the moment
    // when the figure may not have its looks yet.
    SaveManager::Instance->Reset();
    SaveManager::Instance->CurrentSaveSlot = 3;
    Engine::SceneLoader::Load("WorldScene");
    Engine::SceneLoader::FinishAll();
    // This early save has to succeed, and is given true first where the settled saves pass false.
    // If it wrote a default look, the next entry would show that.
    ASSERT_TRUE(SaveManager::Instance->SaveData(true, false));
    Enter();
    const auto now = figure()->GetAppearanceData(false, false);
    EXPECT_EQ(now._height, 181);
    EXPECT_EQ(now._frontHair, look._frontHair);
}

// Whatever he did to it: who is dead stays so, without a cry, and nothing is there twice.
TEST_F(WorldSceneTests, TheWorldIsAsHeLeftIt) {
    EnterSquare();
    // Maps the path of each enemy to whether he is active, with inactive ones included. The dead
    // thus stay in the map as false and can be compared after the load.
    const auto enemies = [] {
        std::map<std::string, bool> alive;
        for (const auto& enemy : Engine::FindAll<Character::Enemy>(true)) alive[enemy->Owner().Path()] = enemy->Owner().IsActive();
        return alive;
    };
    // Saves and parses the raw result, so that two states can be compared key by key.
    const auto saved = [] {
        EXPECT_TRUE(SaveManager::Instance->SaveData(false, false));
        return Engine::Value::FromJson(SaveManager::Instance->SaveDataDTO->GetRawJson());
    };
    int deaths = 0;
    for (const auto& enemy : Engine::FindAll<Character::Enemy>()) {
        // Leaves at the fourth enemy, so three are defeated and the others show that the living
        // come back alive.
        if (++deaths > 3) break;
        enemy->SetHealth(0);
        enemy->ForceDespawn();
        enemy->OnDefeat();
        enemy->Discovered = true;
    }
    Engine::FindAll<World::Chest>().at(0)->Open();
    Engine::FindAll<World::MaridMonument>().at(0)->Unlock();
    World::LootBags::LootBagManager::Instance->SpawnLootBag({2, -2}, {.Gold = 7});
    Map::MapManager::Instance->SetPlayerCustomMarker({620, 500});
    Services::Instance->Player->Owner().SetPosition({19.5f, 0, 0});
    Seconds(3);
    // Taken after three seconds, when the deaths and the new position have had their effect. The
    // three snapshots describe the same moment.
    const auto alive = enemies();
    const std::size_t things = Engine::AllRoots().size();
    const Engine::Value left = saved();

    // Empties the log, so what is read after Enter comes from the second visit and not from the
    // defeats above.
    Engine::Sound::TakeLog();
    Enter();
    EXPECT_THAT(Engine::Sound::TakeLog(), testing::Not(testing::Contains(testing::HasSubstr("Death"))));
    EXPECT_EQ(enemies(), alive);
    EXPECT_EQ(Engine::AllRoots().size(), things);
    // One bag was dropped. Two would mean that loading brought it back and something else spawned
    // it again.
    EXPECT_EQ(Engine::FindAll<World::LootBags::LootBag>().size(), 1u);
    const Engine::Value now = saved();
    // These tell the time that has passed, and how somebody just moves.
    const std::set<std::string> goOn{"saveCount", "saveTime", "playTime", "lootBagSaveData", "npcSaveData", "dungeonSaveData"};
    // Goes through the keys of the first save; the excluded ones may differ, and the others have
    // to be equal as JSON text.
    for (const auto& [key, value] : left.EntriesOfMap())
        if (!goOn.contains(key)) EXPECT_EQ(now.Find(key)->ToJson(), value.ToJson()) << key;
}

TEST_F(WorldSceneTests, ItStandsUprightOnlyForWhoWishesIt) {
    for (const bool isWished : {true, false}) {
        // Both rounds begin from the same sides, so the outcome of the first cannot carry over and
        // entering the world has to decide by the preference.
        Engine::Screen::SetAllowedSides({false, false, true, true});  // as the title leaves it
        Util::CustomPrefs::SetBool("Allow Portrait", isWished);
        Enter();
        EXPECT_EQ(Engine::Screen::AllowedSides().Portrait, isWished);
    }
}

TEST_F(WorldSceneTests, ThePlayerStandsInAVillageWithMusicAndWays) {
    EnterSquare();
    const auto player = Services::Instance->Player;
    // In viewport coordinates 0.5 is the middle, so the camera has caught up with the player to
    // within a tenth of the picture.
    const Engine::Vector3 seen = Engine::Camera::Main()->WorldToViewport(player->Owner().Position());
    EXPECT_NEAR(seen.X, 0.5f, 0.1f);
    EXPECT_NEAR(seen.Y, 0.5f, 0.1f);
    EXPECT_EQ(Music(), "music/VillageForceRandomStart");
    EXPECT_EQ(Engine::FindAll<UI::InspectOnlineCharacter>(true).size(), 1u) << "the scene's figure belongs to the template's page";

    // Around the well.
    Util::NavMeshHelper::Instance->RebuildNavMesh(player->Owner().Position());
    Engine::NavigationPath path;
    EXPECT_TRUE(Engine::NavigationSurface::FindPath({3.2f, -0.4f}, {3.2f, 3.6f}, path));
    // A straight way has two corners, start and end. The well lies between these points, so a
    // third corner shows that the path bends around it.
    EXPECT_GT(path.Corners.size(), 2u);

    player->Owner().SetPosition({-24, 4, 0});  // in the forest
    Seconds(0.2);
    EXPECT_EQ(Music(), "music/Wilds");
}

TEST_F(WorldSceneTests, ThePlayerWalksByKeysUntilSomethingIsInHisWay) {
    EnterSquare();
    const auto& player = Services::Instance->Player->Owner();
    const Engine::Vector3 start = player.Position();
    Hold(Engine::Key::D);
    Seconds(0.5);
    // A duration of 0 lets the key go. The half second after it lets him come to rest before he is
    // measured.
    Hold(Engine::Key::D, 0);
    Seconds(0.5);
    EXPECT_GT(player.Position().X, start.X + 1.5f);
    EXPECT_LT(player.Position().X, start.X + 4);
    EXPECT_NEAR(player.Position().Y, start.Y, 0.1f);

    // The well stands above this place, and nobody walks through it.
    Services::Instance->Player->Owner().SetPosition({3.2f, 0, 0});
    Hold(Engine::Key::W);
    // Checked after every frame, because a look at the end alone would miss somebody who had
    // slipped through. The well's middle is at 3.2, 1.8, and he starts 1.8 below it.
    for (int i = 0; i < 100; ++i) {
        Frames(1);
        EXPECT_GT(std::hypot(player.Position().X - 3.2f, player.Position().Y - 1.8f), 0.3f);
    }
    Hold(Engine::Key::W, 0);
}

TEST_F(WorldSceneTests, ThePlayerGoesWhereATapSendsHim) {
    EnterSquare();
    const auto& player = Services::Instance->Player->Owner();
    const Engine::Vector3 goal(-2.5f, 1.5f, 0);
    Tap(Engine::Camera::Main()->WorldToScreen(goal));
    Seconds(0.3);
    // The way is about 3.7 units long. Being still more than 0.5 off after 0.3 seconds shows that
    // he walks and is not put there; two seconds later he has to have arrived.
    EXPECT_GT((player.Position() - goal).Length(), 0.5f);
    Seconds(2);
    EXPECT_LT((player.Position() - goal).Length(), 0.3f);
}

TEST_F(WorldSceneTests, TheVillageIsSafeAndOutsideHeHurries) {
    EnterSquare();
    auto& player = *Services::Instance->Player;
    EXPECT_TRUE(player.IsInSafeArea);
    EXPECT_EQ(player.GetMovementSpeedMultiplier(), 1);
    EXPECT_THAT(player.DiscoveredAreas, testing::ElementsAre(World::AreaID::DuraruruvuVillage));
    player.Owner().SetPosition({19.5f, 0, 0});  // on the road to the next place
    Seconds(0.2);
    EXPECT_FALSE(player.IsInSafeArea);
    EXPECT_GT(player.GetMovementSpeedMultiplier(), 1);
    EXPECT_TRUE(player.CurrentAreas.empty());

    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));
    EnterSquare();
    // Exactly one entry is expected: the area was saved, and entering it a second time does not
    // list it twice.
    EXPECT_THAT(Services::Instance->Player->DiscoveredAreas, testing::ElementsAre(World::AreaID::DuraruruvuVillage));
}

TEST_F(WorldSceneTests, AChestOpensOnceForWhoStandsBeforeIt) {
    // Looks the chest up at each call, as the one from the first visit is gone after the second
    // entry.
    const auto chest = [] { return Engine::FindActiveByName("Sexton's Chest")->Get<World::Chest>(); };
    EnterSquare();
    const auto interface = Services::Instance->UIManager();
    const auto player = Services::Instance->Player;
    player->Owner().SetPosition(chest()->Owner().Position() + Engine::Vector3{0, -0.8f, 0});
    Seconds(0.5);
    // Stops the test here if there is not exactly one action, since the next line takes the first.
    ASSERT_EQ(interface->InteractableActions().size(), 1u);
    EXPECT_EQ(interface->InteractableActions()[0]->GetLocalizedLabel(), "Open");
    interface->InteractPressed();
    Seconds(0.5);
    EXPECT_EQ(player->GetCharacterStat(Character::CharacterStat::PrimaryCurrency), 35);
    EXPECT_TRUE(player->HasItemInInventory(6));
    // The chest withdraws its action once it is open, so it cannot be emptied twice in one visit.
    EXPECT_TRUE(interface->InteractableActions().empty());
    ASSERT_TRUE(SaveManager::Instance->SaveData(false, false));

    EnterSquare();
    EXPECT_TRUE(chest()->HasBeenOpened()) << "for the character's whole life";
    EXPECT_TRUE(chest()->Owner().ChildByName("Opened")->IsActive());
    EXPECT_FALSE(chest()->Owner().ChildByName("Closed")->IsActive());
}

TEST_F(WorldSceneTests, ThePlayerRestsAtTheShrineUntilHeRises) {
    for (const bool savesByItself : {true, false}) {
        // Set before entering, and once each way, so that both kinds of player go through the
        // whole rest.
        Util::CustomPrefs::SetBool("AutoSave", savesByItself);
        EnterSquare();
        const auto interface = Services::Instance->UIManager();
        const auto player = Services::Instance->Player;
        const auto shrine = Engine::FindActiveByName("Shrine")->Get<World::MaridMonument>();
        player->Owner().SetPosition(shrine->SpawnPosition());
        // Low enough that the healing by the rest can be seen below.
        player->SetHealth(7);
        Seconds(0.5);
        ASSERT_FALSE(interface->InteractableActions().empty());
        EXPECT_EQ(interface->InteractableActions().back()->GetLocalizedLabel(), "Rest");
        const int saves = SaveManager::Instance->SaveDataDTO->saveCount;
        interface->InteractPressed();
        // Compares two truths: with automatic saving the count has to grow, and without it the
        // count has to stay.
        EXPECT_EQ(SaveManager::Instance->SaveDataDTO->saveCount > saves, savesByItself);
        EXPECT_EQ(player->Health(), player->MaxHealth());
        EXPECT_TRUE(player->IsRestingAtShrine());
        EXPECT_EQ(World::MaridMonument::GetLastVisitedMaridMonument(), shrine) << "where he comes back to";
        Seconds(1);
        EXPECT_FALSE(interface->InteractButton->IsActive());
        const Engine::Vector3 place = player->Owner().Position();
        // The key that would walk him down is held while he rests, and his position has to stay
        // exactly the same.
        Hold(Engine::Key::S);
        Seconds(0.3);
        Hold(Engine::Key::S, 0);
        EXPECT_EQ(player->Owner().Position(), place);
        // A probe that fails the test when it runs. It is offered while he rests, a tap is made at
        // his place, and it is withdrawn at once so that later steps do not meet it.
        const auto talk = Engine::MakeShared<World::InteractableAction>();
        talk->SetCharacterTrigger(shrine->Owner().ChildByName("Reach")->Get<CharacterTrigger>());
        talk->AddAction(Engine::MakeShared<World::Actions::ActionAction>(
            Engine::Callback<void()>{player, [] { ADD_FAILURE() << "who rests does nothing else"; }}));
        interface->AddInteractableAction(talk);
        Tap(Engine::Camera::Main()->WorldToScreen(place));
        interface->RemoveInteractableAction(talk);

        Press(Engine::Key::Escape);
        EXPECT_FALSE(player->IsRestingAtShrine());
        Seconds(1);
        EXPECT_FALSE(interface->ShrineMenu->Owner().IsActive());
        EXPECT_TRUE(interface->InteractButton->IsActive());
        EXPECT_FALSE(interface->HasOpenView()) << "the same key opens the menu";
        // The same key now moves him, which also proves that the earlier standstill came from the
        // rest and not from a key without effect.
        Hold(Engine::Key::S);
        Seconds(0.3);
        EXPECT_LT(player->Owner().Position().Y, place.Y);
        Hold(Engine::Key::S, 0);
    }
}

TEST_F(WorldSceneTests, ThePictureIsAsBrightAsThePlayerWants) {
    Util::CustomPrefs::SetBool("Increase Brightness", true);
    EnterSquare();
    const auto light = [] { return Engine::Camera::Main()->Look().Exposure; };
    EXPECT_EQ(light(), 0.8f);
    Util::CustomPrefs::SetBool("Increase Brightness", false);
    // A change during play has to be applied by this call; the value set before entering was taken
    // up by the load itself.
    CameraStuff::CameraController::Instance->UpdateBrightness();
    EXPECT_EQ(light(), 0);
}

// The ways between the world and the rooms below it.
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/object/Time.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Sound.h"
#include "game/battles/statuseffects/DungeonStatusEffect.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/PlayerMovementState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/WorldSignals.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonBiome.h"
#include "game/dungeons/DungeonClearRewardType.h"
#include "game/dungeons/DungeonEndScreen.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonManagerData.h"
#include "game/dungeons/DungeonPortalView.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/dungeons/DungeonSaveData.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/online/PvpPanel.h"
#include "game/util/NavMeshHelper.h"
#include "game/world/objects/LootBag.h"

namespace World::Dungeons {

using ::Character::Player;
using ::Character::StateMachine::PlayerMovementState;
using ::Core::Signals::Signals;
using ::Localization::LocalizationHelper;
using ::Util::Analytics;
using CameraStuff::CameraController;

static Engine::Ref<::UIManager> Interface() { return ::Services::Instance->UIManager(); }

// Called after a room has come and after one has gone, as the ground to walk on differs then.
static void MarkGroundChanged() {
    if (const auto ground = ::Util::NavMeshHelper::Instance) ground->IsDirty = true;
}

// Ends a walk along a path before the room around him is exchanged. Whoever is in another state
// than PlayerMovementState stays in it.
static void StopWalking(const Engine::Ref<Player>& player) {
    if (!player || !player->StateMachine()) return;
    const auto walk = Engine::SharedCast<PlayerMovementState>(player->StateMachine()->CurrentState());
    if (!walk) return;
    walk->StopMoveWithPathing();
    player->StateMachine()->SetState<::Character::StateMachine::IdleState>(true);
}

static void Place(Player& player, Engine::Vector3 position, ::Character::LookDirection direction) {
    // Only X and Y come from the target; Z is 0 whatever the door or the exit says.
    player.Owner().SetPosition({position.X, position.Y, 0});
    player.SetLookDirection(direction);
    // Who wakes for the first time begins to walk by himself.
    if (player.StateMachine()) player.StateMachine()->SetState<PlayerMovementState>(false);
}

static void LookAt(const Player& player) {
    const auto camera = CameraController::Instance;
    if (!camera || !camera->VirtualCamera()) return;
    const auto eyes = player.GetLookAtTransform();
    // Without damping the camera is there at once and doesn't glide from the world to the room.
    // EnterRoom and LeaveDungeonRoutine call ResetDamping once they are nearly done.
    camera->SetDamping(0);
    camera->SetFollow(eyes ? eyes : Engine::Ref(&player.Owner()));
}

void DungeonManager::BeginTravel() {
    // Whoever saves on the way saves him as he set out. The dead stay as they were saved, and so does he who hasn't come down yet: what he
    // owns is still with the save.
    const auto diver = ::Services::Instance->DungeonPlayer;
    if (CurrentDungeon && ::Services::Instance->CurrentPlayer == diver && diver->Health() > 0) WriteRun(true);
    // Only after the run was written: from here on SaveData leaves it alone unless SaveNow asks.
    _isLoadingOrLeavingDungeon = true;
    Interface()->UpdateStage();
    _worldInput.Block();
}
void DungeonManager::EndTravel() {
    _isLoadingOrLeavingDungeon = false;
    Interface()->UpdateStage();
    _worldInput.Release();
}

// Remembers the piece, so the same music at the next depth plays on without a break. An empty
// asset only stops what was playing.
void DungeonManager::PlayMusic(const Engine::Asset<Engine::SoundEvent>& music) {
    const auto before = std::exchange(_music, music);
    const auto musicians = ::Audio::MusicManager::Instance;
    if (!musicians || before == music) return;
    if (before) musicians->StopMusic(before, MusicPriority);
    if (music) musicians->PlayMusic(music, MusicPriority);
}

void DungeonManager::SetCurrentPlayer(Engine::Ref<Player> player) {
    if (::Services::Instance->CurrentPlayer == player) return;
    ::Services::Instance->CurrentPlayer = player;
    // Sent after the change, so that listeners who ask for the current player get the new one, and
    // not at all if he was current already.
    Signals::Get<::Core::Signals::OnCurrentPlayerChanged>().Dispatch();
}

// --- into a room ---

Engine::Routine DungeonManager::LoadDungeonRoutine(std::string scene) {
    BeginTravel();
    // C++ allows no co_await inside a catch block, so the outcome is carried out of it and the way
    // back begins below.
    bool isThere = false;
    try {
        co_await EnterRoom(std::move(scene));
        isThere = true;
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    if (isThere) {
        EndTravel();
        co_return;
    }
    // The run waits until the room can be entered, with all that he has won.
    if (CurrentRunData) {
        CurrentRunData->State = DungeonState::Paused;
        // If loading failed before BecomeDungeonPlayer was done, the dungeon character doesn't
        // hold the saved state yet. Writing him then would replace what he owns in the save.
        const bool isHimself = ::Services::Instance->CurrentPlayer == ::Services::Instance->DungeonPlayer;
        Engine::Guard([&] { WriteRun(isHimself); }, [] { return "Saving the run"; });
    }
    // As a pause: nothing is paid, the run stays, and no end screen opens.
    co_await LeaveDungeonRoutine(true);
    ::UI::ConfirmPopup::ShowNotice(
        LocalizationHelper::GetLocalizedString("Dungeon/RoomMissing"), ::UI::ConfirmPopupTextStyle::Merriweather);
}

// Changes rooms behind the splash: it covers the screen, takes the old room away, loads the new
// one, makes the dungeon character current if he isn't yet, saves, and lets the light back in. It
// throws if the room can't be used, and LoadDungeonRoutine then leads him home.
Engine::Routine DungeonManager::EnterRoom(std::string scene) {
    const auto interface = Interface();
    const auto diver = ::Services::Instance->DungeonPlayer;
    const int depth = CurrentDungeonDepth();
    const Engine::Tween splash = interface->FadeInDungeonSplash(1);
    if (Data().DungeonDepthChangeSnapshot) Data().DungeonDepthChangeSnapshot->TransitionTo(1);
    double endOfFall = 0;
    if (const auto biome = GetDungeonBiomeForDungeonDepth(depth, scene)) {
        interface->FadeInText(
            "<color=red>" + biome->Name.Get() + "</color>\n<size=75%>" + LocalizationHelper::GetLocalizedString("Dungeon/Depth", depth), 1,
            Engine::VerticalTextAlignment::Top);
        if (const auto& fall = Data().DungeonDepthChangeSound) {
            // The earliest moment for the light. A sound of 4 seconds begun at 100 gives 104.5; if
            // the two seconds of waiting below are over at 103, another 1.5 follow. Without a
            // sound it stays 0 and holds nobody up.
            endOfFall = Engine::Time::UnscaledNow() + static_cast<double>(fall->Length()) + 0.5;
            Engine::Sound::Play(fall);
        }
    }
    PlayMusic(GetMusicForDepth(depth));
    if (const auto duels = Engine::FindFirst<::UI::PvpPanel>(true)) duels->AbortSearch();
    StopWalking(::Services::Instance->Player);
    StopWalking(diver);
    // The fade has been running since the top; the old room must not go before it is done.
    co_await splash;

    co_await UnloadRoom();
    co_await LoadRoom(std::move(scene));
    // On the way to a deeper room he is current already and keeps his state; loading him again
    // would undo what he has done since.
    if (::Services::Instance->CurrentPlayer != diver) co_await BecomeDungeonPlayer();

    interface->UpdateHUDVisibility();
    Signals::Get<::Core::Signals::OnDungeonEntered>().Dispatch();
    // Before SaveNow, so that the save shows a run under way. LoadSaveData passes over one that is
    // NotInDungeon.
    CurrentRunData->State = DungeonState::InDungeon;
    SaveNow();
    if (_dungeonSaveData && GetDungeonClearRewardTypeForDungeonDepth(depth) == DungeonClearRewardType::Set) {
        _dungeonSaveData->ValidDepthsClearedSinceLastSetChestDropped = 0;
        CurrentRunData->SetChestDepth = depth;
    }
    co_await Engine::Seconds(2);
    co_await Engine::Until([endOfFall] { return Engine::Time::UnscaledNow() >= endOfFall; });

    if (const auto camera = CameraController::Instance) camera->ResetDamping();
    interface->CloseView<::UI::Dungeon::DungeonPortalView>();
    if (Data().DungeonSnapshot) Data().DungeonSnapshot->TransitionTo(1);
    co_await Engine::NextFrame();
    // Both use the same popup, so the weapons are offered only when no boxes wait. The routine
    // isn't awaited, and the light comes back meanwhile.
    if (CurrentRunData->LootBoxesUsedBeforeSave > 0) StartRoutine(ForceOpenLootBoxes());
    else if (depth == 1 && NeedsStartingWeapon()) OfferStartingWeapons();
    interface->FadeIn(1);
    interface->FadeOutText(1);
    co_await interface->FadeOutDungeonSplash(1);
}

// Loads the room beside the world, finds its Dungeon and its entrance, and exchanges the two
// characters. It relies on UnloadRoom having cleared CurrentDungeon; otherwise the search below
// would keep the old one.
Engine::Routine DungeonManager::LoadRoom(std::string scene) {
    const auto diver = ::Services::Instance->DungeonPlayer;
    if (_stagingPosition) diver->Owner().SetPosition(_stagingPosition->Position());
    Analytics::LogToCrashlytics(Engine::Format("Loading scene: dungeon {0}", scene));
    const Engine::SceneHandle loaded = Engine::SceneLoader::Load(scene, Engine::SceneMode::Additional, 100);
    co_await loaded;
    if (!loaded.HasSucceeded())
        throw Engine::InvalidOperationError(Engine::Format("LoadDungeonRoutine failed to load scene: {0} - {1}", scene, loaded.Error()));
    // Noted before anything below can throw, so that UnloadRoom can take the scene away again
    // after a failure.
    _room = loaded;
    co_await Engine::NextFrame();
    // The first root that has a Dungeon wins.
    for (const auto& root : loaded.GetScene()->Roots())
        if (!CurrentDungeon) CurrentDungeon = root->FindBelow<Dungeon>(true);
    if (!CurrentDungeon) throw Engine::InvalidOperationError("No dungeon in scene " + scene);
    CurrentDungeon->Setup();
    const auto door = CurrentDungeon->EntranceDoor;
    if (!door) throw Engine::InvalidOperationError("No door in scene " + scene);
    MarkGroundChanged();
    Signals::Get<::Core::Signals::OnDungeonDepthChanged>().Dispatch();

    // Whoever is switched off stops dressing.
    co_await Engine::Until([player = ::Services::Instance->Player] { return !player->IsRefreshingItemVisuals(); });
    ::Services::Instance->Player->Owner().SetActive(false);
    diver->Owner().SetActive(true);
    Place(*diver, door->EntryPoint(), door->EntryLookDirection());
    // After Place, because the camera takes over his position at once.
    LookAt(*diver);
    co_await Engine::NextFrame();
}

// Fills the dungeon character, either from the save or from the world's player, and makes him the
// current one.
Engine::Routine DungeonManager::BecomeDungeonPlayer() {
    const auto diver = ::Services::Instance->DungeonPlayer;
    const auto player = ::Services::Instance->Player;
    // Before his health is counted.
    using ::Battles::StatusEffects::DungeonStatusEffect;
    if (HasAnyPermanentUpgradesThatRequireDungeonStatusEffect() && !diver->GetStatusEffect<DungeonStatusEffect>())
        diver->AddStatusEffect(Engine::MakeShared<DungeonStatusEffect>(diver, diver));
    // Who was saved goes on as he was, at depth 1 as well.
    const bool wasSaved = !_isNewRun && _dungeonSaveData && _dungeonSaveData->Health > 0;
    // _isNewRun comes first: whoever starts anew is made from the world's player even if the save
    // still has a living character.
    if (wasSaved) co_await diver->LoadFromDungeonSaveData(player, _dungeonSaveData);
    else co_await diver->LoadFromPlayer(player);
    // Only after loading, so that a failed attempt leaves a new run new.
    _isNewRun = false;
    co_await ShowInMenus(diver);
    // Last, so that listeners to the change find him fully loaded.
    SetCurrentPlayer(diver);
}

Engine::Routine DungeonManager::ShowInMenus(Engine::Ref<Player> player) {
    const auto figure = Interface() ? Interface()->UiPlayerPuppet : nullptr;
    if (!figure) co_return;
    const auto look = player->GetCharacterAppearanceData(true, true, false);
    // Without a height there is no look to show, and the figure keeps the one it has.
    if (look._height <= 0) co_return;
    co_await figure->UnloadAssets();
    co_await figure->LoadCharacterAppearanceData(look);
    figure->HideHelmet = player->HideHelmet();
    figure->UpdateHelmetVisibility();
}

// Does nothing much when no room is loaded, as on the first way down, so both directions can call
// it.
Engine::Routine DungeonManager::UnloadRoom() {
    if (CurrentDungeon) CurrentDungeon->CleanUp();
    CurrentDungeon = nullptr;
    // The handle is taken out first. If unloading throws, the next call finds no room and doesn't
    // try the same one again.
    const Engine::SceneHandle room = std::exchange(_room, {});
    if (!room.IsValid()) co_return;
    co_await Engine::SceneLoader::Unload(room);
    MarkGroundChanged();
    co_await Engine::NextFrame();
}

// --- the first weapon ---

bool DungeonManager::NeedsStartingWeapon() const {
    const auto diver = ::Services::Instance->DungeonPlayer;
    return !diver->GetHandHeld(HeldInHand::Left) && !diver->GetHandHeld(HeldInHand::Right);
}

void DungeonManager::OfferStartingWeapons() {
    const auto weapons = GetStartingWeapons();
    const auto popup = Interface()->DungeonLootPopup;
    // The popup shows three side by side; with any other number he goes without an offer.
    if (!popup || weapons.size() != 3) return;
    popup->Open(weapons[0], weapons[1], weapons[2], 0, {this, &DungeonManager::StartingWeaponChosen},
        LocalizationHelper::GetLocalizedString("Dungeons/StartingWeaponHeader"), ::UI::CompareEntryContext::DungeonRollLootEquipOnly);
}

void DungeonManager::StartingWeaponChosen(::UI::CompareItemPopupEntryAction action, Engine::Shared<PersistentItem> item) {
    using enum ::UI::CompareItemPopupEntryAction;
    if (action != Take && action != Equip) return;
    ItemSlotType slot = action == Equip ? ::UI::CompareItemPopup::GetCurrentComparisonSlot() : ItemSlotType::None;
    // A weapon that doesn't fit the compared slot is still added, just without a slot.
    if (slot != ItemSlotType::None && !item->CanBeEquippedInSlot(slot)) slot = ItemSlotType::None;
    Player::Current()->AddItemToInventory(item->item, slot, true);
    SaveNow();  // nothing has happened yet that he could keep by it
}

// --- home ---

Engine::Routine DungeonManager::LeaveDungeonRoutine(bool isPause) {
    BeginTravel();
    const auto interface = Interface();
    const auto sound = ::Audio::AudioManager::Instance;
    // Without an AudioManager this gives an empty tween, so the steps below needn't ask.
    const auto turnTo = [sound](float volume) {
        if (!sound) return Engine::Tween();
        return Engine::Tween::To(
            sound, [sound] { return sound->GetMasterVolumePercent(); }, [sound](float now) { sound->SetMasterVolumePercent(now); }, volume,
            0.5f);
    };
    // Both start here and run side by side, so darkness and silence together take half a second.
    const Engine::Tween dark = interface->FadeOut(0.5f), silence = turnTo(0);
    StopWalking(::Services::Instance->DungeonPlayer);
    co_await dark;
    co_await silence;
    // When it is silent already, so the end of the music isn't heard.
    PlayMusic({});
    try {
        co_await ReturnToWorld(isPause);
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    // Nothing that went wrong keeps him in the dark.
    co_await Engine::Seconds(1);
    if (const auto camera = CameraController::Instance) camera->ResetDamping();
    if (const auto musicians = ::Audio::MusicManager::Instance) musicians->TransitionToIdleLayer(1);
    interface->FadeOutText(0.5f);
    // Still there if the room failed to load, since EnterRoom then never got to its end.
    interface->FadeOutDungeonSplash(0.5f);
    // The 1 stands only for a missing AudioManager, and turnTo doesn't use it then.
    const Engine::Tween light = interface->FadeIn(0.5f), noise = turnTo(sound ? sound->MaxMasterVolumePercent() : 1);
    co_await light;
    co_await noise;
    EndTravel();
}

// Brings the world's player back, and ends the run unless it is a pause. The order carries it:
// record and count while the dungeon character still has everything, exchange the characters, pay,
// drop the run, and save last.
Engine::Routine DungeonManager::ReturnToWorld(bool isPause) {
    try {
        // Has its own try, so a room that won't unload costs him neither his rewards nor the way
        // home.
        co_await UnloadRoom();
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    auto summary = std::make_unique<::UI::Dungeon::DungeonEndScreenData>();
    if (!isPause) {
        UpdateDungeonRecord();
        try {
            summary->depth = CurrentRunData->CurrentDepth;
            summary->kills = CurrentRunData->Kills;
            summary->rewards = CollectRewards(summary->essenceBonus, summary->bonusEventName);
        } catch (...) {
            // What can't be counted can't be paid: the run keeps it, and him alive.
            Analytics::LogCurrentExceptionToCrashlytics();
            const auto diver = ::Services::Instance->DungeonPlayer;
            // BecomeDungeonPlayer takes a health of 0 for nobody saved and would make him anew,
            // without his finds.
            diver->SetHealth(std::max(diver->Health(), 1));
            CurrentRunData->State = DungeonState::Paused;
            // With the player this time, as BeginTravel doesn't write the dead.
            WriteRun(true);
            // Skips pay, EndRun and the end screen below.
            isPause = true;
        }
    }
    // The room is gone, so this writes the run without the character, whose saved state is the one
    // from BeginTravel or from the catch above.
    if (isPause) SaveNow();
    ShowWorldPlayer();
    if (!isPause) {
        // Before EndRun, so that the document never lacks both the run and its money.
        PayOut(summary->rewards);
        EndRun();
    }
    try {
        co_await ShowInMenus(::Services::Instance->Player);
    } catch (...) {
        Analytics::LogCurrentExceptionToCrashlytics();
    }
    if (!isPause)
        Engine::Guard([&] { Interface()->OpenView<::UI::Dungeon::DungeonEndScreen>(summary.get()); }, [] { return "The end of a run"; });
    Signals::Get<::Core::Signals::OnDungeonExited>().Dispatch();
    Analytics::SetSection(Analytics::SectionOverworld);
    Interface()->UpdateHUDVisibility();
    // The run is out of the document and the pay is in, so one save holds both changes.
    if (!isPause) SaveNow();
}

void DungeonManager::ShowWorldPlayer() {
    const auto diver = ::Services::Instance->DungeonPlayer;
    const auto player = ::Services::Instance->Player;
    diver->Owner().SetActive(false);
    if (_stagingPosition) diver->Owner().SetPosition(_stagingPosition->Position());
    // Whatever is still needed of him has to be read before this.
    diver->ResetDungeonPlayer();
    player->Owner().SetActive(true);
    // Without an exit he stays where he stood before the run, but direction and state are set all
    // the same.
    Place(*player, _dungeonExitPosition ? _dungeonExitPosition->Position() : player->Owner().Position(), _dungeonExitLookDirection);
    LookAt(*player);
    SetCurrentPlayer(player);
}

}

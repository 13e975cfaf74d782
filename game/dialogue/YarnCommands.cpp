// What dialogue scripts can do.
#include "engine/object/Enum.h"
#include "game/character/CharacterStat.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/Services.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dialogue/YarnBridge.h"
#include "game/economy/AdManager.h"
#include "game/economy/ShopView.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/characters/NPC.h"
#include "game/world/scripting/MoveCinematicCameraBackToMainCamera.h"
#include "game/world/scripting/MoveCinematicCameraToObjectCutscene.h"
#include "game/world/scripting/YarnEventTriggerManager.h"

using Character::CharacterStat, Character::Player;
using Core::SaveManager;
using Localization::LocalizationHelper;

static Engine::Ref<GameDialogueRunner> Runner() { return Services::Instance->DialogueRunner; }

// --- progress and economy ---

void YarnBridge::SetCharacterStat(std::string name, std::string stat, float value) {
    const auto kind = Engine::ParseEnum<CharacterStat>(stat, true);
    const auto character = kind ? GetCharacterFromName(name) : nullptr;
    if (character) character->SetCharacterStat(*kind, value);
}

static void Spend(ResourceType currency, int amount) {
    Player::Current()->RemoveResource(currency, amount, "Dialogue Choice", "Story Event");
}
void YarnBridge::AddGold(int amount) { Player::Current()->AddResource(ResourceType::Gold, amount, ""); }
void YarnBridge::RemoveGold(int amount) { Spend(ResourceType::Gold, amount); }
void YarnBridge::AddBloodstones(int amount) { Player::Current()->AddResource(ResourceType::BloodStone, amount, ""); }
void YarnBridge::RemoveBloodstones(int amount) { Spend(ResourceType::BloodStone, amount); }
void YarnBridge::AddEssence(int amount) { Player::Current()->AddResource(ResourceType::Essence, amount, ""); }
void YarnBridge::RemoveEssence(int amount) { Spend(ResourceType::Essence, amount); }
void YarnBridge::AddXP(int amount) { Player::Current()->AddResource(ResourceType::XP, amount, ""); }

void YarnBridge::AddItem(int itemId) { AddItems(itemId, 0, 0, 0, 0); }
void YarnBridge::AddItems(int itemId1, int itemId2, int itemId3, int itemId4, int itemId5) {
    std::string names;
    for (const int id : {itemId1, itemId2, itemId3, itemId4, itemId5}) {
        if (id == 0) continue;
        Player::Current()->AddItemToInventory(id, ItemSlotType::None);
        names += (names.empty() ? "" : ", ") + Services::Instance->ItemRepository()->GetItem(id)->GetName();
    }
    if (!names.empty()) Services::Instance->NotificationsManager->AddNotification(names, UI::NotificationType::Rewards);
}
void YarnBridge::RemoveItem(int itemId) { Player::Current()->RemoveItemFromInventory(itemId); }

void YarnBridge::RestockShop(std::string shop) { SaveManager::Instance->SaveDataDTO->shopBoughtInventories->Remove(shop); }
void YarnBridge::RestockAllShops() {
    const auto saveManager = SaveManager::Instance;
    if (saveManager && saveManager->SaveDataDTO) saveManager->SaveDataDTO->shopBoughtInventories->Clear();
}

void YarnBridge::SendStartFunnelEvent(std::string event) {
    if (const auto step = Engine::ParseEnum<Util::Analytics::StartFunnelEvents>(event)) Util::Analytics::SendStartFunnelEvent(*step);
}

// --- the world ---

void YarnBridge::TriggerEvent(std::string event) { Util::YarnEventTriggerManager::Invoke(event); }
Engine::Routine YarnBridge::StartCutscene(std::string event) {
    TriggerEvent(event);
    co_await Engine::Until([] { return !World::Cutscenes::Cutscene::AnyCutsceneRunning(); });
}

static Engine::Ease ReadEase(const std::string& name) {
    const auto ease = Engine::ParseEnum<Engine::Ease>(name);
    if (!ease) throw Engine::ArgumentError("\"" + name + "\" is no way for a camera to move");
    return *ease;
}

static Engine::Routine MoveCamera(
    Engine::Ref<Engine::Object> target, std::optional<float> orthographicSize, float duration, std::string ease) {
    const auto move = World::Cutscenes::GlobalGenericMoveCinematicCameraToObjectCutscene::Instance;
    move->_target = target;
    move->_moveDuration = duration;
    move->_ease = ReadEase(ease);
    move->_useTargetOrthoSize = orthographicSize.has_value();
    move->_targetOrthoSize = orthographicSize.value_or(move->_targetOrthoSize);
    move->StartCutscene();
    co_await Engine::Until([&] { return !move || !move->IsRunning(); });
}

static Engine::Routine MoveCameraTo(
    Engine::Ref<Engine::Object> target, std::optional<float> orthographicSize, float duration, std::string ease) {
    if (!target) co_return;
    const auto camera = CameraStuff::CameraController::Instance;
    if (!YarnBridge::RecordedCinematicCameraDataBeforeMove)
        YarnBridge::RecordedCinematicCameraDataBeforeMove = {camera->Follow(), camera->GetOrthographicSize()};
    const auto character = target->Get<Character::Character>();
    co_await MoveCamera(character ? character->GetLookAtTransform() : target, orthographicSize, duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraToObject(
    std::optional<Engine::Ref<Engine::Object>> target, float duration, std::string ease) {
    co_await MoveCameraTo(target.value_or(nullptr), {}, duration, ease);
}
Engine::Routine YarnBridge::MoveCinematicCameraToObjectWithOrtho(
    std::optional<Engine::Ref<Engine::Object>> target, float orthographicSize, float duration, std::string ease) {
    co_await MoveCameraTo(target.value_or(nullptr), orthographicSize, duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraBackToDefault(float duration, std::string ease) {
    const auto before = std::exchange(RecordedCinematicCameraDataBeforeMove, std::nullopt);
    if (before) co_await MoveCamera(before->Follow, before->OrthographicSize, duration, ease);
    else co_await MoveCinematicCameraToMainCamera(duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraToMainCamera(float duration, std::string ease) {
    const auto move = World::Cutscenes::MoveCinematicCameraBackToMainCamera::Instance;
    move->_moveDuration = duration;
    move->_ease = ReadEase(ease);
    move->StartCutscene();
    RecordedCinematicCameraDataBeforeMove.reset();
    co_await Engine::Until([&] { return !move || !move->IsRunning(); });
}

void YarnBridge::CenterCamera() { Runner()->CenterCameraOnSpeaker = true; }
void YarnBridge::StopCenterCamera() { Runner()->CenterCameraOnSpeaker = false; }
void YarnBridge::SetNpcFacePlayer(bool enabled) { Runner()->NpcFacePlayer = enabled; }
void YarnBridge::SetPlayerFaceNpc(bool enabled) { Runner()->PlayerFaceNpc = enabled; }
void YarnBridge::UseTalkAnimationForSpeaker(bool enabled) { Runner()->UseTalkAnimationForSpeakers = enabled; }

static Engine::Ref<World::MaridMonument> ClosestShrine() {
    return World::MaridMonument::GetClosestUnlockedMaridMonument(Player::Current()->Owner().Position());
}
void YarnBridge::LookAtClosestShrine() {
    if (const auto shrine = ClosestShrine()) Player::Current()->SetLookDirectionByTargetObject(&shrine->Owner());
}
void YarnBridge::SetIsRestingAtShrine(bool isResting) {
    Player::Current()->SetIsRestingAtShrine(isResting);
    const auto shrine = isResting ? ClosestShrine() : nullptr;
    if (shrine) SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument = shrine->ID();
}

Engine::Routine YarnBridge::WaitFrames(int frames) {
    if (frames > 0) co_await Engine::Frames(frames);
}

void YarnBridge::MoveObjectTo(Engine::Ref<Engine::Object> object, Engine::Ref<Engine::Object> target) {
    object->SetPosition(Engine::Vector2(target->Position()));
}
Engine::Routine YarnBridge::TeleportTo(Engine::Ref<Engine::Object> target, bool cameraFollowsPlayer, std::string lookDirection) {
    using Character::LookDirection;
    co_await Player::Current()->TeleportTo(
        target->Position(), cameraFollowsPlayer, Engine::ParseEnum<LookDirection>(lookDirection, true).value_or(LookDirection::None));
}

void YarnBridge::StartFollowingPlayer(std::string name) {
    const auto npc = GetNpcFromName(name);
    if (!npc) return;
    npc->IsFollowingPlayer = true;
    npc->StateMachine()->SetState<Character::StateMachine::NPCFollowPlayerState>(true);
}
void YarnBridge::StopFollowingPlayer(std::string name) {
    const auto npc = GetNpcFromName(name);
    if (!npc) return;
    npc->IsFollowingPlayer = false;
    npc->StateMachine()->SetState<Character::StateMachine::IdleState>(true);
}

Engine::Routine YarnBridge::FadeOut(float duration) { co_await Services::Instance->UIManager()->FadeOut(duration); }
Engine::Routine YarnBridge::FadeIn(float duration) { co_await Services::Instance->UIManager()->FadeIn(duration); }

// --- questions to the player, sounds, advertisements ---

// Nothing for a key of a table that scripts may not use.
static std::optional<std::string> Localize(const std::string& fullKey) {
    std::string table, key;
    if (!LocalizationHelper::SplitFullKeyToTableAndKey(fullKey, table, key)) return {};
    return Engine::LocalizedString(table, key).Get();
}

Engine::Routine YarnBridge::ConfirmationPopup(
    std::string message, std::string variable, std::string confirm, std::string cancel, std::string style) {
    using UI::ConfirmPopup;
    const auto popup = Services::Instance->UIManager()->ConfirmPopup;
    bool isAnswered = false;
    const auto answer = Engine::MakeShared<Engine::SharedObject>();  // ends with the question
    popup->QueryInput(Localize(message).value_or(""),
        {answer,
            [&isAnswered, variable](bool yes) {
                SaveManager::Instance->SetValue(variable, yes);
                isAnswered = true;
            }},
        Localize(confirm).value_or(ConfirmPopup::ConfirmLocalizedString().Get()),
        Localize(cancel).value_or(ConfirmPopup::CancelLocalizedString().Get()),
        Engine::ParseEnum<UI::ConfirmButtonStyle>(style, true).value_or(UI::ConfirmButtonStyle::Green));
    // A more important question may take this one's place; nobody answers it then.
    const int query = popup->CurrentQuery();
    co_await Engine::Until([&] { return isAnswered || !popup || popup->CurrentQuery() != query; });
}

Engine::Routine YarnBridge::MultiOptionPopup(
    std::string header, std::string message, std::string variable, std::vector<std::string> options) {
    if (options.size() % 2 != 0) co_return;
    std::vector<UI::MultiOptionPopupData> cards;
    for (std::size_t i = 0; i < options.size(); i += 2) {
        const auto title = Localize(options[i]), body = Localize(options[i + 1]);
        if (title && body) cards.push_back({*title, *body});
    }
    if (cards.empty()) co_return;
    bool isAnswered = false;
    const auto answer = Engine::MakeShared<Engine::SharedObject>();
    Services::Instance->UIManager()->MultiOptionPopup->QueryInput(Localize(header).value_or(""), Localize(message).value_or(""), cards,
        {answer, [&isAnswered, variable](int index) {
             SaveManager::Instance->SetValue(variable, static_cast<float>(index));
             isAnswered = true;
         }});
    co_await Engine::Until([&] { return isAnswered; });
}

void YarnBridge::OpenChat() { Services::Instance->UIManager()->ChatView->OpenTab(0); }
void YarnBridge::OpenReincarnateEnemyLeaderboard() {
    Services::Instance->UIManager()->Leaderboard->OpenTab(::UI::LeaderboardType::ReincarnateEnemy);
}
void YarnBridge::OpenShop(std::string shop) {
    if (const auto view = Services::Instance->UIManager()->AccessView<UI::ShopView>()) view->OpenShop(shop);
}

void YarnBridge::OpenFarseerBarrel() {
    Ads::AdManager::OpenFarseerBarrel();
    SaveManager::Instance->SetValue("$FarseerBarrelAvailable", false);
}

void YarnBridge::RequestReviewFlow() {
    Util::CoroutineManager::CoroutineManager::StartRoutine(Util::CrossPlatformReviewManager::Instance->RequestReviewFlow());
}
Engine::Routine YarnBridge::LaunchReviewFlow() { co_await Util::CrossPlatformReviewManager::Instance->LaunchReviewFlow(); }

void YarnBridge::PlaySound(std::string sound, std::optional<Engine::Ref<Engine::Object>> target) {
    Audio::SoundEventReferences::PlaySound(sound, target.value_or(nullptr));
}
static const Engine::Asset<Engine::SoundEvent>* FindMusic(const std::string& sound) {
    const auto sounds = Audio::SoundEventReferences::Instance;
    return sounds ? sounds->SoundEvents().Find(sound) : nullptr;
}
void YarnBridge::PlayMusic(std::string sound, int priority) {
    if (const auto* music = FindMusic(sound)) Audio::MusicManager::Instance->PlayMusic(*music, priority);
}
void YarnBridge::StopMusic(std::string sound, int priority) {
    if (const auto* music = FindMusic(sound)) Audio::MusicManager::Instance->StopMusic(*music, priority);
}

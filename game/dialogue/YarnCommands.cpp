// What dialogue scripts can do.
#include "engine/object/Enum.h"
#include "engine/text/Culture.h"
#include "game/battles/BattleController.h"
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/character/CharacterStat.h"
#include "game/character/LookDirection.h"
#include "game/character/Player.h"
#include "game/character/PuppetTransform.h"
#include "game/character/statemachine/IdleState.h"
#include "game/character/statemachine/NPCFollowPlayerState.h"
#include "game/character/statemachine/StateMachine.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/CrossPlatformReviewManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dialogue/YarnBridge.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgradesView.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/IapShopView.h"
#include "game/economy/Purchase.h"
#include "game/economy/ShopView.h"
#include "game/economy/StorageView.h"
#include "game/items/Item.h"
#include "game/items/ItemRepository.h"
#include "game/items/ItemSlotType.h"
#include "game/items/ResourceType.h"
#include "game/presentation/CameraController.h"
#include "game/presentation/CharacterCameraController.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/presentation/UIManager.h"
#include "game/progression/AchievementsManager.h"
#include "game/progression/QuestManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/SkillVisual.h"
#include "game/skills/abilities/AmbushAbility.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/ui/online/LeaderboardType.h"
#include "game/util/CollectionExtensions.h"
#include "game/world/areas/MaridMonument.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/NPCManager.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapView.h"
#include "game/world/scripting/MoveCinematicCameraBackToMainCamera.h"
#include "game/world/scripting/MoveCinematicCameraToObjectCutscene.h"
#include "game/world/scripting/YarnEventTriggerManager.h"

using Battles::BattleController;
using Character::CharacterStat, Character::Player;
using Core::SaveManager;
using Localization::LocalizationHelper;

// Carries out what dialogue scripts order, by turning their words, names and ids into calls on the
// current player, the save and the game's managers. Plain commands return at once, while the ones
// that return a routine can hold the talk until the cutscene, popup, view, fade or advertisement
// they started is over. Words that name no enum member are mostly skipped or replaced by a
// default, but an unknown camera ease throws. Camera moves share one record of the view before the
// first move, and the answers to popups reach the script through variables in the save.
static Engine::Ref<GameDialogueRunner> Runner() { return Services::Instance->DialogueRunner; }

// --- progress and economy ---

void YarnBridge::SetCharacterStat(Person name, Word<CharacterStat> stat, float value) {
    const auto kind = Engine::ParseEnum<CharacterStat>(stat.Get(), true);
    // The person is looked up only once the stat word has been understood. An unknown stat or an
    // unknown name leaves everything as it was.
    const auto character = kind ? GetCharacterFromName(name) : nullptr;
    if (character) character->SetCharacterStat(*kind, value);
}

// The three Remove commands for currencies all pass through here, so that they carry the same two
// labels. The amount goes on as given. For gold, a script can ask CanAfford beforehand.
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

// Uses the rule of AddItems that an id of 0 is an empty place, so four of the five are skipped.
void YarnBridge::AddItem(ItemId itemId) { AddItems(itemId, 0, 0, 0, 0); }
// Gives up to five items and announces them together. With the ids 7, 0, 9, 0, 0 the player gets
// items 7 and 9, and one notification shows both names with a comma between them.
void YarnBridge::AddItems(ItemId itemId1, ItemId itemId2, ItemId itemId3, ItemId itemId4, ItemId itemId5) {
    std::string names;
    for (const int id : {itemId1, itemId2, itemId3, itemId4, itemId5}) {
        const auto item = id == 0 ? nullptr : FindItem(id);
        // Skips empty places as well as ids that the lookup does not know, so one bad id does not
        // keep the other items from the player.
        if (!item) continue;
        Player::Current()->AddItemToInventory(id, ItemSlotType::None);
        // The comma goes in front of each name but the first, so the list needs no trimming at its
        // end.
        names += (names.empty() ? "" : ", ") + item->GetName();
    }
    // Nothing is announced if no item was given, since the notification would be blank.
    if (!names.empty()) Services::Instance->NotificationsManager->AddNotification(names, UI::NotificationType::Rewards);
}
void YarnBridge::RemoveItem(ItemId itemId) { Player::Current()->RemoveItemFromInventory(itemId); }

static Engine::Ref<QuestSystem::QuestManager> Quests() { return Services::Instance->QuestManager; }
// Scripts give the quality as text. The parser returns a plain value and not an optional, so its
// result is checked for being a real member. Text that fits none counts as NotAnEnding.
static QuestSystem::QuestSolutionQuality ReadQuality(const std::string& quality) {
    const auto parsed = GameExtensions::ParseEnumFromString<QuestSystem::QuestSolutionQuality>(quality);
    return Engine::IsEnumMember(parsed) ? parsed : QuestSystem::QuestSolutionQuality::NotAnEnding;
}
void YarnBridge::StartQuest(QuestId questId) { Quests()->StartQuest(questId); }
void YarnBridge::ProgressQuest(QuestId questId, QuestEnding quality) { Quests()->ProgressQuest(questId, ReadQuality(quality)); }
// Moves the quest to a part that the script names, instead of leaving the choice of the part to
// the quest manager. Such a step carries no ending quality.
void YarnBridge::ProgressQuestToId(QuestId questId, QuestPartId questPartId) {
    Quests()->ProgressQuest(questId, QuestSystem::QuestSolutionQuality::NotAnEnding, questPartId.Get());
}
void YarnBridge::CompleteQuest(QuestId questId, QuestEnding quality) { Quests()->CompleteQuest(questId, ReadQuality(quality)); }
void YarnBridge::AbandonQuests(std::vector<std::string> questIds) {
    // The ids arrive as text because the command takes a list of any length. An entry that is no
    // number is passed over and the rest are still abandoned.
    for (const std::string& text : questIds)
        if (const auto id = Engine::ParseInt(text)) Quests()->AbandonQuest(*id);
}

// Shops are restocked by forgetting what was bought: only the record of this one shop is removed,
// and those of the others stay.
void YarnBridge::RestockShop(Shop shop) { SaveManager::Instance->SaveDataDTO->shopBoughtInventories->Remove(shop); }
void YarnBridge::RestockAllShops() {
    const auto saveManager = SaveManager::Instance;
    // Without a manager or a loaded save there are no purchases to forget, so the command does
    // nothing.
    if (saveManager && saveManager->SaveDataDTO) saveManager->SaveDataDTO->shopBoughtInventories->Clear();
}

void YarnBridge::EvaluateAchievement(Word<Achievements::Achievement> achievement) {
    if (const auto parsed = Engine::ParseEnum<Achievements::Achievement>(achievement.Get()))
        Achievements::AchievementsManager::EvaluateAchievement(*parsed);
}
void YarnBridge::SendStartFunnelEvent(Word<Util::Analytics::StartFunnelEvents> event) {
    if (const auto step = Engine::ParseEnum<Util::Analytics::StartFunnelEvents>(event.Get())) Util::Analytics::SendStartFunnelEvent(*step);
}

// --- fights ---

void YarnBridge::AddBattleBehaviour(Word<Battles::Behaviours::BattleBehaviourType> behaviour) {
    using Battles::Behaviours::BattleBehaviourType;
    const auto type = Engine::ParseEnum<BattleBehaviourType>(behaviour.Get());
    // The behaviour is only noted for the battle controller here, no fight starts. None is kept
    // out because it stands for the lack of a behaviour.
    if (type && *type != BattleBehaviourType::None) BattleController::Instance->BattleBehavioursToLoad.insert(*type);
}

void YarnBridge::FightLastNpc() {
    // Stops before StartFight is reached, with a message that tells the script's writer what is
    // lacking: somebody must have spoken in this talk before the command can be used.
    if (!Runner()->LastSpeakingNpc)
        throw Engine::NullReferenceError("Dialogue Runner's Last Speaking NPC was null! Can't start fight with null NPC.");
    BattleController::Instance->StartFight(Player::Current(), Runner()->LastSpeakingNpc);
}

// Fights several people in one battle. For the names A, B, A, C the list becomes A, B, C: A starts
// the fight, then B is queued with 1 and C with 2.
void YarnBridge::FightNpcs(std::vector<Person> names) {
    std::vector<Engine::Ref<Character::NPC>> fighters;
    for (const std::string& name : names) {
        const auto npc = GetNpcFromName(name);
        // Names that lead to nobody are dropped, and so are repeats, also when two different names
        // lead to the same NPC. Otherwise one NPC could be queued against the player twice.
        if (npc && std::find(fighters.begin(), fighters.end(), npc) == fighters.end()) fighters.push_back(npc);
    }
    // The list must not be empty below, as front() of an empty vector is undefined. The case is
    // logged and the talk goes on without a fight.
    if (fighters.empty()) return Util::Analytics::LogErrorToCrashlytics("Nobody whom the talk names is there to fight.");
    const auto battle = BattleController::Instance;
    battle->StartFight(Player::Current(), fighters.front());
    // Starts at 1 because the first fighter is already in the battle. StartFight has to come
    // first, so that there is a battle to queue for.
    for (std::size_t i = 1; i < fighters.size(); ++i) battle->QueueOpponent({fighters[i], static_cast<float>(i)});
}

// --- the world ---

void YarnBridge::TriggerEvent(Event event) { Util::YarnEventTriggerManager::Invoke(event); }
Engine::Routine YarnBridge::StartCutscene(Event event) {
    TriggerEvent(event);
    // Waits until no cutscene at all is running, not just the one of this event. The event
    // therefore has to start its cutscene while it is being triggered, or the wait can end too
    // early. An event without a cutscene adds no wait of its own.
    co_await Engine::Until([] { return !World::Cutscenes::Cutscene::AnyCutsceneRunning(); });
}

// Throws on an unknown word instead of choosing a default, so a misspelt ease in a script shows
// itself at once.
static Engine::Ease ReadEase(const std::string& name) {
    const auto ease = Engine::ParseEnum<Engine::Ease>(name);
    if (!ease) throw Engine::ArgumentError("\"" + name + "\" is no way for a camera to move");
    return *ease;
}

// Fills in the one shared cutscene object and runs it to its end. Since that object is used for
// every move of this kind, each setting is written anew before StartCutscene, or values of an
// earlier move would carry over. The parameters are taken by value because a coroutine may go on
// after the caller's own variables are gone.
static Engine::Routine MoveCamera(
    Engine::Ref<Engine::Object> target, std::optional<float> orthographicSize, float duration, std::string ease) {
    const auto move = World::Cutscenes::GlobalGenericMoveCinematicCameraToObjectCutscene::Instance;
    move->_target = target;
    move->_moveDuration = duration;
    move->_ease = ReadEase(ease);
    move->_useTargetOrthoSize = orthographicSize.has_value();
    // Without a size the old number stays in the field, which does no harm because the flag above
    // says that it is not to be used.
    move->_targetOrthoSize = orthographicSize.value_or(move->_targetOrthoSize);
    move->StartCutscene();
    // Also ends if the cutscene object goes away during the move, for instance with its scene, as
    // it would otherwise never report that it has stopped.
    co_await Engine::Until([&] { return !move || !move->IsRunning(); });
}

static Engine::Routine MoveCameraTo(
    Engine::Ref<Engine::Object> target, std::optional<float> orthographicSize, float duration, std::string ease) {
    // A missing target ends the command before anything is recorded, so the camera and the stored
    // view both stay as they are.
    if (!target) co_return;
    const auto camera = CameraStuff::CameraController::Instance;
    // Only the first move of a series records the view. If the camera follows the player at size 5
    // and is sent to A and then to B, the record still holds the player and 5, and the way back
    // leads there and not to A.
    if (!YarnBridge::RecordedCinematicCameraDataBeforeMove)
        YarnBridge::RecordedCinematicCameraDataBeforeMove = {camera->Follow(), camera->GetOrthographicSize()};
    const auto character = target->Get<Character::Character>();
    // A character is shown by its look-at point, which need not be the origin of its object.
    // Anything else is aimed at directly.
    co_await MoveCamera(character ? character->GetLookAtTransform() : target, orthographicSize, duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraToObject(std::optional<Engine::Ref<Engine::Object>> target, float duration, Ease ease) {
    // The empty second argument means that no size is asked for, so MoveCamera leaves the zoom
    // setting switched off.
    co_await MoveCameraTo(target.value_or(nullptr), {}, duration, ease);
}
Engine::Routine YarnBridge::MoveCinematicCameraToObjectWithOrtho(
    std::optional<Engine::Ref<Engine::Object>> target, float orthographicSize, float duration, Ease ease) {
    co_await MoveCameraTo(target.value_or(nullptr), orthographicSize, duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraBackToDefault(float duration, Ease ease) {
    // Takes the record and clears it in one step, before any waiting. The next move away then
    // records a fresh view. The way back itself calls MoveCamera and not MoveCameraTo, so it
    // leaves no record behind.
    const auto before = std::exchange(RecordedCinematicCameraDataBeforeMove, std::nullopt);
    // If no move was recorded there is no view to go back to, and the main camera serves as the
    // default.
    if (before) co_await MoveCamera(before->Follow, before->OrthographicSize, duration, ease);
    else co_await MoveCinematicCameraToMainCamera(duration, ease);
}

Engine::Routine YarnBridge::MoveCinematicCameraToMainCamera(float duration, Ease ease) {
    const auto move = World::Cutscenes::MoveCinematicCameraBackToMainCamera::Instance;
    move->_moveDuration = duration;
    move->_ease = ReadEase(ease);
    move->StartCutscene();
    // Once the camera is on its way to the main camera, the stored view is out of date. If it were
    // kept, the next move would not record its own starting view and a later return would lead to
    // the wrong place.
    RecordedCinematicCameraDataBeforeMove.reset();
    co_await Engine::Until([&] { return !move || !move->IsRunning(); });
}

// This and the next four commands only set flags on the dialogue runner. They move nothing
// themselves, and a flag keeps its value here until another command changes it.
void YarnBridge::CenterCamera() { Runner()->CenterCameraOnSpeaker = true; }
void YarnBridge::StopCenterCamera() { Runner()->CenterCameraOnSpeaker = false; }
void YarnBridge::SetNpcFacePlayer(bool enabled) { Runner()->NpcFacePlayer = enabled; }
void YarnBridge::SetPlayerFaceNpc(bool enabled) { Runner()->PlayerFaceNpc = enabled; }
void YarnBridge::UseTalkAnimationForSpeaker(bool enabled) { Runner()->UseTalkAnimationForSpeakers = enabled; }

// Measured from where the player stands now. There may be no unlocked shrine, so both callers test
// the result.
static Engine::Ref<World::MaridMonument> ClosestShrine() {
    return World::MaridMonument::GetClosestUnlockedMaridMonument(Player::Current()->Owner().Position());
}
void YarnBridge::LookAtClosestShrine() {
    if (const auto shrine = ClosestShrine()) Player::Current()->SetLookDirectionByTargetObject(&shrine->Owner());
}
void YarnBridge::SetIsRestingAtShrine(bool isResting) {
    Player::Current()->SetIsRestingAtShrine(isResting);
    // The shrine is looked up only when the rest begins. Getting up gives null here and so keeps
    // the last visited shrine in the save.
    const auto shrine = isResting ? ClosestShrine() : nullptr;
    if (shrine) SaveManager::Instance->SaveDataDTO->lastVisitedMaridMonument = shrine->ID();
}

Engine::Routine YarnBridge::WaitFrames(int frames) {
    // Zero or a negative number ends the command at once, without giving up a frame.
    if (frames > 0) co_await Engine::Frames(frames);
}

void YarnBridge::MoveObjectTo(Engine::Ref<Engine::Object> object, Engine::Ref<Engine::Object> target) {
    // The position is cut down to two dimensions, so the depth of the target is not handed over.
    object->SetPosition(Engine::Vector2(target->Position()));
}
Engine::Routine YarnBridge::TeleportTo(
    Engine::Ref<Engine::Object> target, bool cameraFollowsPlayer, Word<Character::LookDirection> lookDirection) {
    using Character::LookDirection;
    // A word that is no direction becomes None and does not stop the teleport.
    co_await Player::Current()->TeleportTo(
        target->Position(), cameraFollowsPlayer, Engine::ParseEnum<LookDirection>(lookDirection.Get(), true).value_or(LookDirection::None));
}

void YarnBridge::StartFollowingPlayer(Person name) {
    const auto npc = GetNpcFromName(name);
    if (!npc) return;
    // The flag and the state are changed together, here and in StopFollowingPlayer. The flag is
    // what scripts read back through IsFollowingPlayer, so a change of state alone would give them
    // a wrong answer.
    npc->IsFollowingPlayer = true;
    npc->StateMachine()->SetState<Character::StateMachine::NPCFollowPlayerState>(true);
}
void YarnBridge::StopFollowingPlayer(Person name) {
    const auto npc = GetNpcFromName(name);
    if (!npc) return;
    npc->IsFollowingPlayer = false;
    npc->StateMachine()->SetState<Character::StateMachine::IdleState>(true);
}

void YarnBridge::SpawnAmbushVisual(Engine::Ref<Engine::Object> target, float scale) {
    const auto character = target->Get<Character::Character>();
    // On a character the effect sits at the centre of the puppet, on any other object at its own
    // position.
    const auto place = (character ? character->GetTransform(Character::PuppetTransform::Center) : target)->Position();
    const auto ambush =
        Skills::SkillRepository::GetInstance()->GetSkill<Skills::Abilities::Physical::AmbushAbility>(Skills::SkillID::Ambush);
    // Only the look of the ambush skill is borrowed, the skill itself is not used on anyone. There
    // may be no visual to show, and then there is nothing to scale.
    if (const auto smoke = Skills::SkillVisual::Show(ambush->SkillVisual(), {}, {}, place))
        smoke->Owner().SetLocalScale(smoke->Owner().LocalScale() * scale);
}

Engine::Routine YarnBridge::ResetEnemiesOverTime(float duration, bool waits) {
    // Also for a talk that is broken off: nobody stays invisible.
    const auto reset = Util::CoroutineManager::CoroutineManager::StartRoutine(
        Character::NPCManager::Instance->ResetEnemiesOverTimeRoutine(duration, false));
    // The reset runs as a routine of the coroutine manager, so this one merely watches it. With
    // waits set to false the command ends while the reset is still going on.
    if (waits) co_await Engine::Until([reset] { return !reset.IsRunning(); });
}

Engine::Routine YarnBridge::FastTravel() {
    const auto interface = Services::Instance->UIManager();
    // The mode is set before the view opens, so that the map already finds it when it is shown.
    Map::MapManager::Instance->MapMode = Map::MapMode::FastTravel;
    interface->OpenView<UI::MapView>();
    const auto map = interface->AccessView<UI::MapView>();
    // Holds the talk until the map is closed, whether or not the player chose a place to travel
    // to.
    co_await Engine::Until([map] { return !map || !map->IsOpen(); });
}

Engine::Routine YarnBridge::FadeOut(float duration) { co_await Services::Instance->UIManager()->FadeOut(duration); }
Engine::Routine YarnBridge::FadeIn(float duration) { co_await Services::Instance->UIManager()->FadeIn(duration); }

// --- questions to the player, sounds, advertisements ---

static constexpr int HeightPrice = 10;  // shards

static void ChangeHeight(float height) {
    const auto player = Services::Instance->Player;
    // Payment comes first. If it fails, the player is offered shards and neither the save nor a
    // puppet has been touched.
    if (!UI::Purchase{ResourceType::Shards, HeightPrice, "Height"}.Pay()) return UI::IapShopView::OfferShards();
    SaveManager::Instance->SaveDataDTO->characterAppearanceData._height = height;
    const auto menuFigure = Services::Instance->UIManager()->UiPlayerPuppet;
    // The height shows on two figures, the one in the world and the one in the menus. Either can
    // be missing, and the new height is in the save by then in any case.
    for (const auto& puppet : {Engine::RefCast<Character::HumanoidPuppetController>(player->PuppetController()), menuFigure})
        if (puppet) puppet->SetHeight(height);
    // The camera of the menu figure is set up for a certain height, so it has to be moved along
    // with the change.
    if (const auto camera = menuFigure ? menuFigure->Owner().FindBelow<Character::CharacterCameraController>(true) : nullptr)
        camera->MoveCameraDefault(height, true);
}

void YarnBridge::OpenHeightChangePopup() {
    using Cameras = Character::CharacterCameraController;
    const float now = SaveManager::Instance->SaveDataDTO->characterAppearanceData._height;
    const std::string price = std::to_string(HeightPrice);
    // Decides only whether the price is shown in red. Whether the player can really pay is settled
    // in ChangeHeight, after the answer.
    const bool canPay = Services::Instance->Player->PremiumCurrency() >= HeightPrice;
    const auto interface = Services::Instance->UIManager();
    interface->SliderPopup->QueryInput({interface,
                                           [now](UI::SliderPopupResponse answer) {
                                               // Charges only for a real change. If the height is
                                               // 1.0 when the popup opens, an answer of 1.005
                                               // differs by less than 0.01 and costs nothing, while
                                               // 1.05 is a change if it lies within the limits.
                                               const bool isChange = answer.wasSubmitted && answer.value >= Cameras::MinHeight &&
                                                   answer.value <= Cameras::MaxHeight && std::abs(answer.value - now) > 0.01f;
                                               if (isChange) ChangeHeight(answer.value);
                                           }},
        Cameras::MinHeight, Cameras::MaxHeight, now, true,
        LocalizationHelper::GetLocalizedString("ChangeHeight/ConfirmText", canPay ? price : "<color=red>" + price + "</color>"),
        UI::ConfirmPopup::CancelLocalizedString().Get(), LocalizationHelper::GetLocalizedString("ChangeHeight/Description", HeightPrice),
        UI::ConfirmButtonStyle::Gray);
}

// Nothing for a key of a table that scripts may not use.
static std::optional<std::string> Localize(const std::string& fullKey) {
    std::string table, key;
    // The caller chooses what takes the place of a refused text: messages and headers become
    // empty, buttons get their standard label, and an option is left out.
    if (!LocalizationHelper::SplitFullKeyToTableAndKey(fullKey, table, key)) return {};
    return Engine::LocalizedString(table, key).Get();
}

// A question must be answered. One that is refused, or loses its place to a more important one, is asked again as soon as the popup is
// free. `ask` answers for the popup's number of the question.
template <class Popup, class Ask>
static Engine::Routine AskUntilAnswered(Engine::Ref<Popup> popup, std::shared_ptr<bool> isAnswered, Ask ask) {
    // Ends without an answer only if the popup itself is gone. The script's variable then keeps
    // the value it had.
    while (popup && !*isAnswered) {
        while (Battles::BattleController::IsDuelUnderWay()) co_await Engine::NextFrame();  // the talk has stepped aside
        // The number before and after asking shows whether the question was taken. If another
        // question has number 4 and it is still 4 afterwards, ours was refused. If it is now 5,
        // ours is on show.
        const int other = popup->CurrentQuery();
        ask();
        const int query = popup->CurrentQuery();
        // Leaves the wait on an answer, but also when the number changes, which means that another
        // question has pushed ours aside.
        if (query != other) co_await Engine::Until([&] { return *isAnswered || !popup || popup->CurrentQuery() != query; });
        // Number 0 means that the popup is free. Waiting for it lets the other question be
        // finished before the loop asks ours again.
        co_await Engine::Until([&] { return *isAnswered || !popup || popup->CurrentQuery() == 0; });
    }
}

Engine::Routine YarnBridge::ConfirmationPopup(
    TextKey message, Engine::BoolVariableName variable, TextKey confirm, TextKey cancel, Word<UI::ConfirmButtonStyle> style) {
    using UI::ConfirmPopup;
    const auto popup = Services::Instance->UIManager()->ConfirmPopup;
    // Shared between this routine and the callback, so the flag stays valid for as long as either
    // of them holds it.
    const auto isAnswered = std::make_shared<bool>(false);
    const auto answer = Engine::MakeShared<Engine::SharedObject>();  // ends with the question
    co_await AskUntilAnswered(popup, isAnswered, [=] {
        popup->QueryInput(Localize(message).value_or(""),
            {answer,
                [isAnswered, variable](bool yes) {
                    // The answer is stored before the flag is set, because the flag lets the talk
                    // go on and the script may read the variable right away.
                    SaveManager::Instance->SetValue(variable, yes);
                    *isAnswered = true;
                }},
            Localize(confirm).value_or(ConfirmPopup::ConfirmLocalizedString().Get()),
            Localize(cancel).value_or(ConfirmPopup::CancelLocalizedString().Get()),
            Engine::ParseEnum<UI::ConfirmButtonStyle>(style.Get(), true).value_or(UI::ConfirmButtonStyle::Green));
    });
}

Engine::Routine YarnBridge::MultiOptionPopup(
    TextKey header, TextKey message, Engine::NumberVariableName variable, std::vector<TextKey> options) {
    // Options come in pairs of title and body, so four keys make two cards. An odd number means
    // that a pair is broken, and nothing is asked.
    if (options.size() % 2 != 0) co_return;
    std::vector<UI::MultiOptionPopupData> cards;
    for (std::size_t i = 0; i < options.size(); i += 2) {
        const auto title = Localize(options[i]), body = Localize(options[i + 1]);
        // A card needs both texts. If the key of either one is refused, the whole pair is left
        // out.
        if (title && body) cards.push_back({*title, *body});
    }
    // With no cards the player would have nothing to choose, and the question could never be
    // answered. The variable stays unchanged.
    if (cards.empty()) co_return;
    const auto popup = Services::Instance->UIManager()->MultiOptionPopup;
    const auto isAnswered = std::make_shared<bool>(false);
    const auto answer = Engine::MakeShared<Engine::SharedObject>();
    co_await AskUntilAnswered(popup, isAnswered, [=] {
        popup->QueryInput(Localize(header).value_or(""), Localize(message).value_or(""), cards,
            {answer, [isAnswered, variable](int index) {
                 // Numbers in scripts are floats, hence the cast. As with the yes-or-no question,
                 // the value is stored before the flag lets the talk go on.
                 SaveManager::Instance->SetValue(variable, static_cast<float>(index));
                 *isAnswered = true;
             }});
    });
}

void YarnBridge::OpenChat() { Services::Instance->UIManager()->ChatView->OpenTab(0); }
// Duels have no view of their own here, they are the second tab of the chat view.
void YarnBridge::OpenPvp() { Services::Instance->UIManager()->ChatView->OpenTab(1); }
void YarnBridge::OpenStorage() { Services::Instance->UIManager()->OpenView<UI::StorageView>(); }
void YarnBridge::OpenIapSpecials() { UI::IapShopView::OpenAt(UI::IapShopView::Specials); }
void YarnBridge::OpenDungeonPermanentUpgrades() { Services::Instance->UIManager()->OpenView<UI::Dungeon::DungeonPermanentUpgradesView>(); }
void YarnBridge::PerformDungeonLootRoll() { Services::Instance->UIManager()->DungeonLootPopup->PerformRoll(); }
void YarnBridge::EnterDungeon() { World::Dungeons::DungeonManager::Instance->EnterDungeon(); }
void YarnBridge::OpenReincarnateEnemyLeaderboard() {
    Services::Instance->UIManager()->Leaderboard->OpenTab(::UI::LeaderboardType::ReincarnateEnemy);
}
void YarnBridge::OpenShop(Shop shop) {
    if (const auto view = Services::Instance->UIManager()->AccessView<UI::ShopView>()) view->OpenShop(shop);
}

Engine::Routine YarnBridge::ShowAd() {
    const auto wasWatched = Engine::MakeShared<bool>(false);
    const auto ads = Ads::AdManager::Instance;
    // The callback holds just a bare pointer to the flag, which is why the owner of the flag is
    // handed over beside it.
    co_await ads->TryShowAdRoutine(
        Ads::AdPlacement::FarseerBarrel, {wasWatched, [watched = wasWatched.Get()](bool toTheEnd) { *watched = toTheEnd; }});
    // The talk should not go on behind an advertisement that is still on screen, so this waits for
    // the end of the showing as well.
    co_await Engine::Until([ads] { return !ads || !ads->IsShowingAd(); });
    // An advertisement that was broken off or never shown leaves the flag false. The variable and
    // the HUD are then left alone.
    if (!*wasWatched) co_return;
    SaveManager::Instance->SetValue(Ads::AdManager::BarrelVariable, true);
    // Comes after the variable has been set, so that the HUD is refreshed with the new state.
    Services::Instance->UIManager()->HUD->UpdateBarrelAd();
}
void YarnBridge::OpenFarseerBarrel() { Ads::AdManager::OpenFarseerBarrel(); }

void YarnBridge::RequestReviewFlow() {
    // Started on the coroutine manager and not awaited, so the talk goes on while the request is
    // under way. LaunchReviewFlow, in contrast, holds the talk until it is done.
    Util::CoroutineManager::CoroutineManager::StartRoutine(Util::CrossPlatformReviewManager::Instance->RequestReviewFlow());
}
Engine::Routine YarnBridge::LaunchReviewFlow() { co_await Util::CrossPlatformReviewManager::Instance->LaunchReviewFlow(); }

void YarnBridge::PlaySound(Sound sound, std::optional<Engine::Ref<Engine::Object>> target) {
    Audio::SoundEventReferences::PlaySound(sound, target.value_or(nullptr));
}
// Gives a pointer into the table of sounds, which the caller does not own and should use at once.
// It is null if the table is not there or does not know the name, and PlayMusic and StopMusic then
// do nothing.
static const Engine::Asset<Engine::SoundEvent>* FindMusic(const std::string& sound) {
    const auto sounds = Audio::SoundEventReferences::Instance;
    return sounds ? sounds->SoundEvents().Find(sound) : nullptr;
}
void YarnBridge::PlayMusic(Sound sound, int priority) {
    if (const auto* music = FindMusic(sound)) Audio::MusicManager::Instance->PlayMusic(*music, priority);
}
void YarnBridge::StopMusic(Sound sound, int priority) {
    if (const auto* music = FindMusic(sound)) Audio::MusicManager::Instance->StopMusic(*music, priority);
}

/*
 * Keeps the world display in step with the game. Signals about the player, area, quests, items,
 * day and screen arrive at handlers that refresh their own part, while UpdateHudVisibility decides
 * what is seen as a whole. Fades are named after the thing they move, and a new one kills the old
 * by that name first, so that a late completion can't switch off something just shown. Whoever
 * changes a state that UpdateHudVisibility reads must call it afterwards, as SetHideHudCounter
 * does. The shine routines run on the CoroutineManager and are stopped in OnDestroyed.
 */
#include "game/ui/framework/HUD.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleController.h"
#include "game/battles/CharacterBar.h"
#include "game/character/DungeonPlayer.h"
#include "game/core/Analytics.h"
#include "game/core/CoroutineManager.h"
#include "game/core/LocalizationHelper.h"
#include "game/core/Services.h"
#include "game/core/save/SaveDataDTO.h"
#include "game/core/save/SaveManager.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/DaySignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/Dungeon.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/AdManager.h"
#include "game/economy/AdPlacement.h"
#include "game/economy/CraftingPanel.h"
#include "game/items/PersistentItem.h"
#include "game/presentation/CharacterView.h"
#include "game/presentation/UIManager.h"
#include "game/progression/KnownQuests.h"
#include "game/progression/Quest.h"
#include "game/progression/QuestManager.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/menus/XpBar.h"
#include "game/util/FloatExtensions.h"
#include "game/util/RuntimeRenderTexture.h"
#include "game/world/areas/Area.h"
#include "game/world/map/MapManager.h"
#include "game/world/map/MapView.h"
#include "game/world/scripting/GenericEnemySpawnCutscene.h"

REFLECT(UI::HUD, ControllerSupport::PriorityComponent)
    FIELD(_questButtonImage)
    FIELD(_inventoryButtonImage)
    FIELD(_healthBar)
    FIELD(_focusBar)
    FIELD(_xpBar)
    FIELD(_primaryCurrencyBar)
    FIELD(_barrelAdButton)
    FIELD(_barrelFreeButtonText)
    FIELD(_iapShopButton)
    FIELD(_levelUpButton)
    FIELD(_chatButton)
    FIELD(_levelUpButtonHolder)
    FIELD(_levelUpLabel)
    FIELD(_newSkillLabel)
    FIELD(_craftingPanel)
    FIELD(_areaNotificationText)
    FIELD(_areaNotificationGroup)
    FIELD(_minimapImage)
    FIELD(_minimapArrows)
    FIELD(_minimapCaveImage)
    FIELD(_topLeft)
    FIELD(_topMiddle)
    FIELD(_topRight)
    FIELD(_bottomRight)
    FIELD(_craftingGroup)
    FIELD(_unsorted)
    OPERATION(TryOpenMap)
    OPERATION(TryOpenLevelUp)
    OPERATION(TryShowBarrelAd)
END

namespace UI {

using ::Character::CharacterStat;
using ::Core::Signals::Signals;
using ::Util::CoroutineManager::CoroutineManager;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;

static constexpr int BarrelQuest = KnownQuests::WhatMends;  // from its end on the barrel is offered

// Without a dialogue runner this counts as no dialogue.
static bool IsDialogueRunning() {
    const auto runner = ::Services::Instance->DialogueRunner;
    return runner && runner->IsDialogueRunning();
}

void HUD::OnCreated() {
    PriorityComponent::OnCreated();
    // The prompts take their images before the listeners are added, since a shine routine waits
    // for as long as its prompt has no image.
    _questPrompt.Image = _questButtonImage;
    _inventoryPrompt.Image = _inventoryButtonImage;
    // The signal tells of later changes, so a player who is already there is taken up by this
    // direct call.
    OnCurrentPlayerChanged();
    if (_levelUpButton) _levelUpButton->Clicked.Add(Engine::Bind<&HUD::OnLevelUpButtonClicked>(this));
    ListenToPlayers(true);
    Signals::Get<::Core::Signals::OnCurrentPlayerChanged>().AddListener(Engine::Bind<&HUD::OnCurrentPlayerChanged>(this));
    Signals::Get<::Core::Signals::QuestProgressed>().AddListener(Engine::Bind<&HUD::OnQuestProgressed>(this));
    Signals::Get<::Core::Signals::OnPlayerAreaChanged>().AddListener(Engine::Bind<&HUD::OnPlayerAreaChanged>(this));
    // A new language needs the area's name written again, which the area handler does anyway.
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&HUD::OnPlayerAreaChanged>(this));
    Signals::Get<::Core::Signals::OnPlayerItemAdded>().AddListener(Engine::Bind<&HUD::OnPlayerItemAdded>(this));
    Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&HUD::OnScreenChanged>(this));
    Signals::Get<::Core::Signals::OnNewDay>().AddListener(Engine::Bind<&HUD::UpdateBarrelAd>(this));
    UpdateBarrelAd();
    const auto map = ::Map::MapManager::Instance;
    const auto minimap =
        map && map->_minimapCamera ? map->_minimapCamera->Get<::Util::RuntimeRenderTexture>() : Engine::Ref<::Util::RuntimeRenderTexture>();
    if (minimap && _minimapImage) ::Util::RuntimeRenderTexture::ApplyTo(*_minimapImage, minimap->RenderTexture());
}

void HUD::OnDestroyed() {
    if (!::Services::IsQuittingOrPaused) ListenToPlayers(false);
    for (ShinePrompt* prompt : {&_questPrompt, &_inventoryPrompt}) {
        // These routines don't belong to the HUD's object and hold a reference to its prompts, so
        // they have to end before it goes.
        CoroutineManager::StopRoutine(prompt->Wait);
        prompt->Shake.Kill();
    }
    PriorityComponent::OnDestroyed();
}

// Listens to the world player and the dungeon player alike, so a change of the current player
// needs no new listeners. Adding and removing walk the same stats; a stat added to the list is
// covered both ways.
void HUD::ListenToPlayers(bool isOn) {
    const auto services = ::Services::Instance;
    if (!services) return;
    const auto listener = Engine::Bind<&HUD::OnPlayerStatChanged>(this);
    for (const Engine::Ref<::Character::Player>& player : {services->Player, Engine::Ref<::Character::Player>(services->DungeonPlayer)}) {
        if (!player) continue;
        for (const auto stat :
            {CharacterStat::Experience, CharacterStat::Health, CharacterStat::PrimaryCurrency, CharacterStat::PremiumCurrency}) {
            if (isOn) player->AddListenerOnCharacterStatChanged(stat, listener);
            else player->RemoveListenerOnCharacterStatChanged(stat, listener);
        }
    }
}

// --- when it is there ---

void HUD::UpdateHudVisibility() {
    const auto services = ::Services::Instance;
    const auto spawn = ::World::Cutscenes::GenericEnemySpawnCutscene::Instance;
    // Battles, open views and a coming enemy scene switch the whole object off at once, without a
    // fade. The alphas stay as they were until the next call that gets past this point.
    if (::Battles::BattleController::IsAnyBattleActive() || (services->UIManager() && services->UIManager()->HasOpenView()) ||
        (spawn && spawn->IsAboutToPerform))
        return Owner().SetActive(false);
    const auto player = services->CurrentPlayer;
    const bool isResting = player && player->IsRestingAtShrine();
    // The counter lets several scripts hide the display together: at 2, the first to finish brings
    // it to 1 and the display stays hidden until the second is done.
    const bool isVisible = !IsDialogueRunning() && !isResting && _hideHudCounter <= 0;
    // Ends a running DOFade, which would otherwise go on writing the alpha of the same groups.
    Engine::Tween::KillAll(this);
    for (const auto& group : {_topLeft, _topMiddle, _topRight, _bottomRight}) ShowGroup(group, isVisible);
    // Below the gate nobody brews, and the store doesn't open.
    const bool isBelow = ::World::Dungeons::DungeonManager::IsInDungeon();
    // Crafting stays usable during a rest at a shrine. There isVisible is false and isResting
    // true, so the other groups fade out and this one stays, unless the player is in a dungeon.
    ShowGroup(_craftingGroup, !isBelow && (isVisible || isResting));
    if (_iapShopButton) _iapShopButton->Owner().SetActive(!isBelow);
    ShowGroup(_unsorted, isVisible);
    UpdateLevelUpButton();
    Owner().SetActive(true);
}

void HUD::ShowGroup(const Engine::Ref<Engine::CanvasGroup>& group, bool isShown) {
    if (!group) return;
    Engine::Tween::KillAll(group.Get());
    Engine::FadeTo(*group, isShown ? 1 : 0, TweenDuration);
    // Input follows the wanted state at once, so a group that is fading out can't be pressed
    // during its last half second.
    group->SetInteractable(isShown);
    group->SetBlocksHits(isShown);
}

void HUD::SetHideHudCounter(int count) {
    _hideHudCounter = count;
    UpdateHudVisibility();
}

// Moves six groups with one tween, which is why their own fades must end first. It changes alpha
// alone: whether the groups take input remains as UpdateHudVisibility left it.
Engine::Tween HUD::DOFade(float endAlpha, float duration) {
    for (const auto& group : {_topLeft, _topMiddle, _topRight, _bottomRight, _craftingGroup, _unsorted})
        Engine::Tween::KillAll(group.Get());
    Engine::Tween::KillAll(this);
    return Engine::Tween::To(
        this, [this] { return GetHudAlpha(); }, [this](float alpha) { SetHudAlpha(alpha); }, endAlpha, duration)
        .SetLink(&Owner())
        .SetIdentity(this);
}

void HUD::SetHudAlpha(float alpha) {
    for (const auto& group : {_topLeft, _topMiddle, _topRight, _bottomRight, _craftingGroup, _unsorted}) group->SetAlpha(alpha);
}

// One group speaks for the others. If they differ when DOFade begins, they jump to this value:
// during a rest the top middle is at 0 and crafting at 1, so a fade to 1 takes crafting up from 0
// as well.
float HUD::GetHudAlpha() const { return _topMiddle->Alpha(); }

// --- the player ---

void HUD::OnCurrentPlayerChanged() {
    const auto player = ::Services::Instance->CurrentPlayer;
    for (const auto& bar : {_healthBar, _focusBar, _primaryCurrencyBar})
        if (bar) bar->SetCharacter(player);
    if (_xpBar) _xpBar->SetCharacter(player);
    UpdateLevelUpButton();
    OnPlayerAreaChanged();
    // Comes last because the new player may be resting, which changes what is shown.
    UpdateHudVisibility();
}

void HUD::OnPlayerAreaChanged() {
    const auto player = ::Services::Instance->CurrentPlayer;
    if (!player) return;
    if (_areaNotificationGroup) {
        Engine::Ref<::World::Area> shown;
        // Searched from the back, so the latest entry that wants a notice wins. With areas A, B,
        // C, where C doesn't notify, B is shown. Ids without an area are passed over.
        for (auto id = player->CurrentAreas.rbegin(); id != player->CurrentAreas.rend() && !shown; ++id)
            if (const auto area = ::World::Area::GetArea(*id); area && area->Notify()) shown = area;
        // Without this, the end of an earlier fade-out would switch off the name that is shown
        // next.
        Engine::Tween::KillAll(_areaNotificationGroup.Get());
        if (shown) {
            _areaNotificationText->SetText(shown->Name());
            _areaNotificationGroup->Owner().SetActive(true);
            Engine::FadeTo(*_areaNotificationGroup, 1, TweenDuration);
        } else
            Engine::FadeTo(*_areaNotificationGroup, 0, TweenDuration).OnComplete({this, [this] {
                                                                                      _areaNotificationGroup->Owner().SetActive(false);
                                                                                  }});
    }
    if (!_minimapArrows || !_minimapCaveImage) return;
    // The sequence moves two objects, so it goes by a name of its own and is killed as a whole.
    Engine::Tween::KillAll(&_minimapId);
    Engine::Sequence sequence;
    // Arrows and cave image trade places: where there is no map, the arrows go to 0 while the cave
    // image comes to 1.
    sequence.Append(Engine::FadeTo(*_minimapArrows, player->IsInNoMapArea ? 0 : 1, TweenDuration));
    sequence.Join(Engine::FadeTo(*_minimapCaveImage, player->IsInNoMapArea ? 1 : 0, TweenDuration));
    sequence.SetLink(&_minimapArrows->Owner()).SetIdentity(&_minimapId);
}

void HUD::OnPlayerStatChanged(CharacterStat stat) {
    if (stat == CharacterStat::Experience) UpdateLevelUpButton();
    FlashBarsInDialogue();
}

// What a talk gives or takes is seen, though the display is hidden.
void HUD::FlashBarsInDialogue() {
    // Outside a dialogue the closing fade to 0 would take away bars that should stay.
    if (!IsDialogueRunning()) return;
    // A second gain during the flash starts it over. One flash lasts 0.5 + 2 + 0.5 = 3 seconds,
    // counted from the latest change.
    Engine::Tween::KillAll(_topMiddle.Get());
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*_topMiddle, 1, TweenDuration));
    sequence.AppendInterval(2);
    sequence.Append(Engine::FadeTo(*_topMiddle, 0, TweenDuration));
    sequence.SetLink(&_topMiddle->Owner()).SetIdentity(_topMiddle.Get());
}

// At an aspect of 1.78 the chat button is there, at 0.56 it goes. A square screen counts as wide.
void HUD::OnScreenChanged(::Util::ScreenChangeType) {
    // Held upright, the chat is always there.
    if (_chatButton) _chatButton->Owner().SetActive(FloatExtensions::ApproximatelyGreaterThanOrEqualTo(Engine::Screen::Aspect(), 1));
}

// --- buttons ---

void HUD::TryOpenMap() {
    const auto services = ::Services::Instance;
    if (!services->CurrentPlayer->IsInNoMapArea) return services->UIManager()->OpenView<MapView>();
    services->NotificationsManager->AddNotification(::Localization::LocalizationHelper::GetLocalizedString("Map/NotAvailable"));
    using ::World::Dungeons::DungeonManager;
    // IsInDungeon is asked first, so that the current dungeon is reached for only inside one. With
    // the exit open, the player is also told the way on.
    if (DungeonManager::IsInDungeon() && DungeonManager::Instance->CurrentDungeon->IsExitOpen())
        DungeonManager::Instance->CurrentDungeon->TellWayOn();
}

void HUD::UpdateLevelUpButton() {
    const auto player = ::Services::Instance->CurrentPlayer;
    if (!_levelUpButtonHolder || !player) return;
    // Unspent improvements come before skill points, in the label here and in
    // OnLevelUpButtonClicked; the two must agree, or the button would open something other than it
    // says.
    const bool hasGrown = player->UnspentLevelUpImprovements() > 0;
    const bool isAvailable = (hasGrown || player->GetAvailableSkillPoints() > 0) && !IsDialogueRunning();
    // The labels are left alone when nothing is on offer, so the text doesn't change while the
    // button fades out.
    if (isAvailable && _levelUpLabel) _levelUpLabel->SetActive(hasGrown);
    if (isAvailable && _newSkillLabel) _newSkillLabel->SetActive(!hasGrown);
    _levelUpButtonHolder->SetInteractable(isAvailable);
    _levelUpButtonHolder->SetBlocksHits(isAvailable);
    // A pending fade-out would switch the button off at its end, so it is killed before the button
    // is made active.
    Engine::Tween::KillAll(_levelUpButtonHolder.Get());
    if (isAvailable) _levelUpButton->Owner().SetActive(true);
    Engine::FadeTo(*_levelUpButtonHolder, isAvailable ? 1 : 0, TweenDuration).OnComplete({this, [this, isAvailable] {
                                                                                              if (!isAvailable)
                                                                                                  _levelUpButton->Owner().SetActive(false);
                                                                                          }});
}

bool HUD::IsLevelUpAvailable() const {
    // Being active isn't enough: during its fade-out the button is still active, but its holder no
    // longer takes input.
    return _levelUpButton && _levelUpButton->Owner().IsActive() && _levelUpButtonHolder->Interactable();
}

void HUD::TryOpenLevelUp() {
    if (IsLevelUpAvailable()) OnLevelUpButtonClicked();
}

void HUD::OnLevelUpButtonClicked() {
    ::Util::Analytics::OnLevelUpButtonClicked();
    const auto services = ::Services::Instance;
    // With 1 improvement and 2 skill points the popup opens. Once the improvement is spent, the
    // same button leads to the skill tree.
    if (services->CurrentPlayer->UnspentLevelUpImprovements() > 0) return OpenLevelUpPopup();
    if (services->CurrentPlayer->GetAvailableSkillPoints() > 0) ::CharacterView::OpenSkillTree();
}

void HUD::OpenLevelUpPopup() { ::Services::Instance->UIManager()->LevelUpPopup->Open(); }

void HUD::TryShowBarrelAd() {
    // Asks the whole hierarchy, so the barrel can't be opened while the display itself is switched
    // off.
    if (!_barrelAdButton || !_barrelAdButton->Owner().IsActiveInHierarchy()) return;
    // Hidden before the barrel opens, so a second call stops at the check above until
    // UpdateBarrelAd shows the button again.
    _barrelAdButton->Owner().SetActive(false);
    OnShowAdResult(true);
}

static Engine::Routine CallAfterAMinute(Engine::Ref<HUD> hud) {
    co_await Engine::Seconds(60);
    // The display may be gone after a minute, for instance with its scene, so the reference is
    // checked after the wait.
    if (hud) hud->UpdateBarrelAd();
}

void HUD::OnShowAdResult(bool wasEarned) {
    if (wasEarned) ::Ads::AdManager::OpenFarseerBarrel();
    // Runs whether or not the barrel was earned, so the button gets its next chance either way.
    CoroutineManager::StartRoutine(CallAfterAMinute(this));
}

void HUD::UpdateBarrelAd() {
    if (!_barrelAdButton) return;
    const auto saves = ::Core::SaveManager::Instance;
    // Without loaded save data the chain stops here, before ads and quests are asked, and the
    // button stays hidden.
    const bool isShown = saves && saves->SaveDataDTO && ::Ads::AdManager::MayPlayAdToday(::Ads::AdPlacement::FarseerBarrelHUD) &&
        ::QuestSystem::QuestManager::IsQuestCompleted(BarrelQuest);
    _barrelAdButton->Owner().SetActive(isShown);
    if (_barrelFreeButtonText) _barrelFreeButtonText->Owner().SetActive(isShown);
}

// --- buttons that ask to be looked at ---

void HUD::OnQuestProgressed(Engine::Shared<::QuestSystem::Quest> quest) {
    // Has to stand before the check below, which returns for a completed quest, and completion is
    // just what brings the barrel.
    if (quest->id == BarrelQuest) UpdateBarrelAd();
    // While a routine waits, further progress starts no other: three steps during one dialogue
    // make one shine.
    if (_questPrompt.Wait.IsRunning() || ::QuestSystem::QuestManager::IsQuestCompleted(quest->id) ||
        quest->questType == ::QuestSystem::QuestType::Hidden)
        return;
    _questPrompt.Wait = CoroutineManager::StartRoutine(ShineRoutine(&HUD::_questPrompt));
}

void HUD::OnPlayerItemAdded(Engine::Shared<::PersistentItem> item) {
    if (_inventoryPrompt.Wait.IsRunning() || item->HasBeenSeen) return;
    _inventoryPrompt.Wait = CoroutineManager::StartRoutine(ShineRoutine(&HUD::_inventoryPrompt));
}

Engine::Routine HUD::ShineRoutine(ShinePrompt HUD::* which) {
    ShinePrompt& prompt = this->*which;
    // Waits until the button can really be seen: its image active and the top left group faded in
    // fully. Progress made in a dialogue is therefore shown after it.
    co_await Engine::Until([this, &prompt] {
        return prompt.Image && prompt.Image->Owner().IsActiveInHierarchy() && FloatExtensions::ApproximatelyEqual(_topLeft->Alpha(), 1);
    });
    co_await Engine::Seconds(1);
    Shine(prompt);
}

void HUD::Shine(ShinePrompt& prompt) {
    // A shake that is still running is left to finish.
    if (!prompt.Image || prompt.Shake.IsPlaying()) return;
    if (const auto shine = prompt.Image->Get<Engine::ShineEffect>()) shine->Play();
    // The first shake is kept after its end by KeepWhenComplete, so later calls replay it instead
    // of building another.
    if (prompt.Shake.Exists()) return prompt.Shake.Restart();
    Engine::Shake shake;
    shake.Duration = 0.666f;
    shake.Strength = {10, 10, 0};
    prompt.Shake = Engine::ShakeAnchoredPosition(prompt.Image->Rectangle(), shake).KeepWhenComplete();
}

}

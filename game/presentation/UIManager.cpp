/*
 * Runs the parts of the interface that concern the whole screen: the dark cover and the dungeon
 * splash, a line of text, the interact button, the HUD, and the closing of views when a journey or
 * a talk needs the screen. Signals, cutscene and language events and opened or closed views call
 * in, and the button's state is worked out anew each time. Both images share one fade method, each
 * with its own counter. The fader also bears on the button, since CanInteract refuses while it is
 * up.
 */
#include "game/presentation/UIManager.h"

#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/dungeons/DungeonLootPopup.h"
#include "game/dungeons/DungeonManager.h"
#include "game/economy/CurrencyExchangePopup.h"
#include "game/economy/LootBagPopup.h"
#include "game/economy/PremiumChestPopup.h"
#include "game/economy/ShrineMenu.h"
#include "game/presentation/HumanoidPuppetController.h"
#include "game/progression/NoticePopup.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/DiceRollPopup.h"
#include "game/ui/framework/HUD.h"
#include "game/ui/framework/InputPopup.h"
#include "game/ui/framework/MultiOptionPopup.h"
#include "game/ui/framework/NewContentPopup.h"
#include "game/ui/framework/SliderPopup.h"
#include "game/ui/menus/CompareItemPopup.h"
#include "game/ui/menus/InspectOnlineCharacter.h"
#include "game/ui/menus/LevelUpPopup.h"
#include "game/ui/online/ChatView.h"
#include "game/ui/online/Leaderboard.h"
#include "game/world/scripting/Cutscene.h"
#include "game/world/scripting/InteractableAction.h"

REFLECT(UIManager, UI::Views::ViewManager)
    FIELD(_faderImage)
    FIELD(_dungeonSplashImage)
    FIELD(HUD)
    FIELD(InteractButton)
    FIELD(InteractButtonText)
    FIELD(InteractButtonKey)
    FIELD(Joystick)
    FIELD(SliderPopup)
    FIELD(InputPopup)
    FIELD(ConfirmPopup)
    FIELD(MultiOptionPopup)
    FIELD(LevelUpPopup)
    FIELD(CompareItemPopup)
    FIELD(LootBagPopup)
    FIELD(PremiumChestPopup)
    FIELD(DungeonLootPopup)
    FIELD(DiceRollPopup)
    FIELD(NoticePopup)
    FIELD(InspectOnlineCharacter)
    FIELD(ShrineMenu)
    FIELD(ScaledWithChatRoot)
    FIELD(GenericNewContentPopup)
    FIELD(CurrencyExchangePopup)
    FIELD(Leaderboard)
    FIELD(Text)
    FIELD(ChatView)
    FIELD(UiPlayerPuppet)
    OPERATION(InteractPressed)
    OPERATION(OnConversationStart)
    OPERATION(OnConversationEnd)
    OPERATION(ForceShowHUD)
END

using ::Core::Signals::Signals;

// Empty while there are no Services, so callers have to test it.
Engine::Ref<UIManager> UIManager::Current() { return ::Services::Instance ? ::Services::Instance->UIManager() : Engine::Ref<UIManager>(); }

void UIManager::OnStarted() {
    ViewManager::OnStarted();
    // Brings the button in line with the current state before the first signal arrives.
    UpdateInteractButton();
    Signals::Get<::Core::Signals::OnJoystickTypeChanged>().AddListener(Engine::Bind<&UIManager::OnJoystickTypeChanged>(this));
    Signals::Get<::Core::Signals::OnBattlePhaseChanged>().AddListener(Engine::Bind<&UIManager::OnBattlePhaseChanged>(this));
    // The label is localized text that was copied into the button, so a new language has to set it
    // again.
    Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&UIManager::UpdateInteractButton>(this));
    ::World::Cutscenes::Cutscene::OnCutsceneStarted.Add(Engine::Bind<&UIManager::UpdateInteractButton>(this));
    ::World::Cutscenes::Cutscene::OnCutsceneStopped.Add(Engine::Bind<&UIManager::UpdateInteractButton>(this));
}

// --- covers ---

// The fade that starts last owns the picture. An older one runs on for whoever waits for it, but changes nothing any more.
Engine::Tween UIManager::Fade(const Engine::Ref<Engine::Image>& image, int& lastFade, float alpha, float duration) {
    // Without an image the caller gets an empty tween and the counter stays as it is.
    if (!image) return {};
    const auto own = std::make_shared<int>(0);  // set when it starts: it may be part of a sequence
    int* const last = &lastFade;                // lives as long as this component, as do the callbacks
    const auto from = std::make_shared<float>(0.0f);
    const auto begin = [=] {
        *own = ++*last;
        *from = image->Alpha();
        if (alpha > 0) image->Owner().SetActive(true);
    };
    // Without time it is dark before this frame is drawn.
    if (duration <= 0) {
        begin();
        image->SetAlpha(alpha);
        if (alpha == 0) image->Owner().SetActive(false);
    }
    // A fade without time returns a tween too, so callers can wait for it or chain it in the same
    // way.
    return Engine::Tween::Progress(
        this,
        [=](float progress) {
            // Say fade 1 runs when fade 2 starts: the counter becomes 2, fade 1 still holds 1 and
            // no longer touches the image. Fade 2 goes on from the alpha it found: from 0.6 to 0,
            // half way gives 0.6 + (0 - 0.6) * 0.5 = 0.3.
            if (*own == *last) image->SetAlpha(*from + (alpha - *from) * progress);
        },
        duration)
        .OnStart({this,
            [=] {
                // A fade without time has already begun above; beginning twice would take a second
                // number and read the starting alpha again.
                if (duration > 0) begin();
            }})
        .OnComplete({this,
            [=] {
                // An overtaken fade to 0 must not switch off an image that a later one is bringing
                // up.
                if (*own == *last && alpha == 0) image->Owner().SetActive(false);
            }})
        .SetLink(&image->Owner());
}

// Out and in are meant for the scene behind: FadeOut raises the cover to 1, FadeIn clears it to 0.
// For the splash below the image itself is meant, so the numbers are the other way round.
Engine::Tween UIManager::FadeOut(float duration) { return Fade(_faderImage, _lastFaderFade, 1, duration); }
Engine::Tween UIManager::FadeIn(float duration) { return Fade(_faderImage, _lastFaderFade, 0, duration); }
// Asks whether the cover is switched on, not how dense it is: true from the start of a fade-out
// until the fade-in after it is complete.
bool UIManager::IsDark() const { return _faderImage && _faderImage->Owner().IsActive(); }
Engine::Tween UIManager::FadeInDungeonSplash(float duration) { return Fade(_dungeonSplashImage, _lastSplashFade, 1, duration); }
Engine::Tween UIManager::FadeOutDungeonSplash(float duration) { return Fade(_dungeonSplashImage, _lastSplashFade, 0, duration); }

Engine::Tween UIManager::FadeInText(const std::string& text, float duration, Engine::VerticalTextAlignment alignment) {
    // Ends earlier fades of the text, so that two do not drive its alpha at once.
    Engine::Tween::KillAll(Text.Get());
    Text->SetVerticalAlignment(alignment);
    Text->SetText(text);
    Text->Owner().SetActive(true);
    return Engine::FadeTo(*Text, 1, duration);
}

Engine::Tween UIManager::FadeOutText(float duration) {
    Engine::Tween::KillAll(Text.Get());
    // Switched off only at the end, or the fade would not be seen.
    return Engine::FadeTo(*Text, 0, duration).OnComplete({this, [this] { Text->Owner().SetActive(false); }});
}

// --- the interact button ---

void UIManager::AddInteractableAction(Engine::Shared<::World::InteractableAction> action) {
    // An action that is added again moves to the back instead of standing there twice, and the
    // back is the one on offer. With A and B in the list, adding A gives B, A and offers A;
    // removing A then offers B again.
    std::erase(_interactableActions, action);
    _interactableActions.push_back(action);
    UpdateInteractButton();
}

void UIManager::RemoveInteractableAction(Engine::Shared<::World::InteractableAction> action) {
    std::erase(_interactableActions, action);
    UpdateInteractButton();
}

// The first test also keeps InteractPressed from calling back() on an empty list. The last one
// stops a press right after a talk from setting off an action.
bool UIManager::CanInteract() const { return !_interactableActions.empty() && !IsDark() && !GameDialogueRunner::HasJustEnded(); }

void UIManager::InteractPressed() {
    if (CanInteract()) _interactableActions.back()->Invoke();
}

void UIManager::UpdateInteractButton() {
    if (!InteractButton) return;
    if (!_interactableActions.empty()) InteractButtonText->SetText(_interactableActions.back()->GetLocalizedLabel());
    // Who talks, rests or watches a scene does nothing else.
    const auto services = ::Services::Instance;
    const bool isTalking = GameDialogueRunner::IsAnyDialogueRunning();
    const bool isResting = services && services->CurrentPlayer && services->CurrentPlayer->IsRestingAtShrine();
    const bool isWatching = ::World::Cutscenes::Cutscene::AnyCutsceneRunning();
    // The fader is not asked here: in the dark the button may still be shown, and CanInteract
    // turns the press down.
    InteractButton->SetActive(!_interactableActions.empty() && !isTalking && !isResting && !isWatching);
}

void UIManager::OnJoystickTypeChanged(Engine::JoystickMode mode) {
    if (Joystick) Joystick->SetMode(mode);
}

// --- the stage ---

void UIManager::OnBattlePhaseChanged(Engine::Ref<::Battles::BattleController>, ::Battles::BattlePhase) { UpdateStage(); }

void UIManager::UpdateStage() {
    const bool isTravelling = ::World::Dungeons::DungeonManager::IsLoadingOrUnloadingDungeon();
    const bool isTaken = isTravelling || ::Battles::BattleController::IsAnyBattleActive();
    // Only a change goes further. The phases within one fight, or a fight that begins while a
    // dungeon still loads, leave the stage taken and tell nobody.
    if (_isStageTaken == isTaken) return;
    // Remembered before views close and listeners run, so a call that comes back here from one of
    // them ends at the comparison above.
    _isStageTaken = isTaken;
    // The fight's own view covers the others. Whoever arrives in another world is somebody else there, with other things.
    if (isTravelling)
        while (HasOpenView()) CloseTopView();
    // Listeners hear that the stage is free before the top view opens again.
    StageChanged.Invoke(isTaken);
    if (!isTaken) OpenTopView();
}

// --- the HUD ---

// Somebody speaks to the player, who may have opened a page just before: it would hide the talk and take its keys.
void UIManager::OnConversationChanged() {
    // In a fight the views stay open, even if somebody talks.
    if (GameDialogueRunner::IsAnyDialogueRunning() && !::Battles::BattleController::IsAnyBattleActive())
        while (HasOpenView()) CloseTopView();
    // Needed even when no view was closed: the end of a talk comes through here too, and the
    // button depends on it.
    UpdateHUDVisibility();
}

void UIManager::UpdateHUDVisibility() {
    if (HUD) HUD->UpdateHudVisibility();
    UpdateInteractButton();
}

void UIManager::ForceShowHUD(bool show) { HUD->Owner().SetActive(show); }

void UIManager::OnViewOpened() {
    ViewManager::OnViewOpened();
    UpdateHUDVisibility();
}

void UIManager::OnViewClosed() {
    ViewManager::OnViewClosed();
    UpdateHUDVisibility();
}

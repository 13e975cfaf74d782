#include "game/economy/ShrineMenu.h"

#include "engine/animate/Animator.h"
#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiTweens.h"
#include "game/character/Player.h"
#include "game/core/Services.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/core/save/SaveManager.h"
#include "game/dialogue/YarnBridge.h"
#include "game/input/GameInput.h"
#include "game/ui/framework/NotificationsManager.h"
#include "game/util/AnimatorStrings.h"
#include "game/util/InputExtensions.h"

REFLECT(UI::ShrineMenu, ControllerSupport::PriorityComponent)
    FIELD(_canvasGroup)
    FIELD(_shrineNotificationLocalizedString)
    OPERATION(Leave)
END

namespace UI {

using ::Core::SaveManager;
using ControllerSupport::GameInput;

bool ShrineMenu::HasNavigationFocus = false;

static constexpr float FadeDuration = 0.5f;

void ShrineMenu::OnEnabled() {
    PriorityComponent::OnEnabled();
    _openAndCloseRoutine.Stop();
    _openAndCloseRoutine = StartRoutine(Open());
}

void ShrineMenu::Leave() {
    SetIsResting(false);
    _openAndCloseRoutine.Stop();
    _openAndCloseRoutine = StartRoutine(Close());
}

void ShrineMenu::SetIsResting(bool isResting) {
    YarnBridge::SetIsRestingAtShrine(isResting);
    if (isResting) YarnBridge::LookAtClosestShrine();
    ::Character::Player::Current()->SetAnimatorBool(::Util::AnimatorStrings::Kneel, isResting);
}

void ShrineMenu::Rest() {
    const auto services = ::Services::Instance;
    services->CurrentPlayer->SetHealth(services->Player->MaxHealth());
    SaveManager::Instance->SetValue("$maridRested", true);
    ::Audio::SoundEventReferences::PlaySound("ShrineHeal");
    services->NotificationsManager->AddNotification(_shrineNotificationLocalizedString.Get(), NotificationType::NormalMerriweather);
    if (SaveManager::AutoSaveEnabled()) SaveManager::Instance->SaveData(true, false);
}

Engine::Routine ShrineMenu::Open() {
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksHits(false);
    SetIsResting(true);
    Rest();
    co_await Engine::FadeTo(*_canvasGroup, 1, FadeDuration);
    _canvasGroup->SetBlocksHits(true);
}

Engine::Routine ShrineMenu::Close() {
    _canvasGroup->SetBlocksHits(false);
    co_await Engine::FadeTo(*_canvasGroup, 0, FadeDuration);
    Owner().SetActive(false);
}

void ShrineMenu::OnFrame() {
    if (!HasInput() || !_canvasGroup->BlocksHits() || !GameInput::WasCancelled()) return;
    ::Util::ExtensionMethods::InputExtensions::Consume(GameInput::Instance->UICancelAction());
    Leave();
}

}

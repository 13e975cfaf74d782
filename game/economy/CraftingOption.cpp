/*
 * Shows one craftable thing with its time and amount, and slides it out of its slot and back. Open
 * and Close both go through Slide, which moves and fades together and settles the final state in a
 * callback. OpenPlace serves both the slide and the gamepad's search for a neighbour, so that
 * search doesn't depend on how far a slide has come.
 */
#include "game/economy/CraftingOption.h"

#include "engine/object/Object.h"
#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"
#include "game/character/Player.h"
#include "game/core/save/SaveManager.h"
#include "game/skills/SkillID.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/ScreenChecker.h"
#include "game/util/TimeExtensions.h"

#include <cmath>

REFLECT(UI::Crafting::CraftingOption, Engine::Component)
    FIELD(_openOffset)
    FIELD(_openPlaceUpright)
    FIELD(_tweenDuration)
    FIELD(_label)
    FIELD(_amountLabel)
    FIELD(_canvasGroup)
    FIELD(_craftingData)
END

namespace UI::Crafting {

int CraftingOption::GetDurationInSeconds() const {
    const int duration = _craftingData.CraftDurationInSeconds;
    if (_craftingData.CraftingType != CraftingType::BloodStone) return duration;
    // The bonus is a fraction of the time saved. At 0.5, a duration of 45 gives 22.5, which
    // nearbyint turns into 22 under the default rounding, as halves go to the even number.
    const float reduction = ::Skills::Passives::PassiveBonus(::Character::Player::Current(), ::Skills::SkillID::BloodDiamonds);
    return static_cast<int>(std::nearbyint((1 - reduction) * static_cast<float>(duration)));
}

bool CraftingOption::IsUnlocked() const {
    if (_craftingData.CraftingType != CraftingType::BloodStone) return true;
    bool isUnlocked = false;
    const auto saves = ::Core::SaveManager::Instance;
    // Counts as locked when there is no save manager, no such key, or a stored false.
    return saves && saves->TryGetValue("$bloodstoneCraftingUnlocked", isUnlocked) && isUnlocked;
}

void CraftingOption::OnEnabled() {
    Component::OnEnabled();
    UpdateUI();
}

void CraftingOption::UpdateUI() {
    _label->SetText(
        ::Util::ExtensionMethods::TimeSpanExtensions::ToColonSeparatedString(Engine::TimeSpan::FromSeconds(GetDurationInSeconds())));
    _amountLabel->SetText("<size=75%>x</size>" + std::to_string(_craftingData.Amount));
    _amountLabel->Owner().SetActive(_craftingData.Amount > 1);
}

void CraftingOption::Slide(Engine::Vector2 place, float alpha, bool isOpen) {
    // A slide still running the other way would otherwise reach its callback and, after a quick
    // reopening, switch this option off.
    Engine::Tween::KillAll(&Owner());
    Engine::Sequence()
        .Append(Engine::AnchoredMoveTo(*Get<Engine::RectTransform>(), place, _tweenDuration))
        .Join(Engine::FadeTo(*_canvasGroup, alpha, _tweenDuration))
        .AppendCallback({this,
            [this, isOpen] {
                // Touch is allowed only once the option has arrived, and the object goes inactive
                // only after it has faded out.
                if (isOpen) _canvasGroup->SetInteractable(true);
                else Owner().SetActive(false);
            }})
        .SetLink(&Owner())
        .SetIdentity(&Owner());
}

Engine::Vector2 CraftingOption::OpenPlace() const {
    const bool isUpright = ::Util::ScreenChecker::GetScreenAspectRatioType() == ::Util::ScreenAspectRatioType::Portrait;
    return isUpright ? _openPlaceUpright : Engine::Vector2(0, _openOffset);
}

void CraftingOption::Open() {
    Owner().SetActive(true);
    Slide(OpenPlace(), 1, true);
}

void CraftingOption::Close() {
    // Takes effect at once, so the option can't be chosen while it slides away.
    _canvasGroup->SetInteractable(false);
    Slide({}, 0, false);
}

}

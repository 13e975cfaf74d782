/*
 * Checks the answers of a talk before the base list shows them, and outside battles turns the
 * camera to the player and starts his talk animation when the runner's flags ask for it. The
 * animation ends with the choice, or at the latest with the dialogue. The runner's completion
 * event also clears the last seen line.
 */
#include "game/dialogue/CustomOptionsListView.h"

#include "engine/animate/Animator.h"
#include "engine/object/Format.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/character/Player.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/util/AnimatorStrings.h"

REFLECT(UI::CustomOptionsListView, Engine::OptionsListView)
END

namespace UI {

static Engine::Ref<GameDialogueRunner> Runner() { return GameDialogueRunner::Current(); }

void CustomOptionsListView::OnStarted() {
    OptionsListView::OnStarted();
    if (const auto runner = Runner()) runner->DialogueComplete.Add(Engine::Bind<&CustomOptionsListView::ResetLastLine>(this));
}

void CustomOptionsListView::SetIsTalking(bool isTalking) {
    if (const auto player = ::Character::Player::Current()) player->SetAnimatorBool(::Util::AnimatorStrings::IsTalking, isTalking);
}

bool CustomOptionsListView::RunOptions(const std::vector<Engine::DialogueOption>& options, Engine::Callback<void(int)> choose) {
    const auto available = std::count_if(options.begin(), options.end(), [](const auto& option) { return option.IsAvailable; });
    // Only available options count: five with one unavailable make four and pass, while five
    // available ones raise the error.
    if (available > MaxOptions)
        throw Engine::OutOfRangeError(
            Engine::Format("Dialogue Options had {0} entries,  more than the max allowed entries of {1}.", options.size(), MaxOptions));
    if (available == 0) throw Engine::OutOfRangeError("Dialogue Options had no available entries.");
    // The choice is passed on first, and only then does the talk animation stop.
    OptionsListView::RunOptions(options, {this, [this, choose = std::move(choose)](int index) {
                                              choose(index);
                                              OnOptionSelected();
                                          }});
    const auto runner = Runner();
    // During a battle neither the camera nor the animation is touched; without a runner the
    // options still show.
    if (runner && !::Battles::BattleController::IsAnyBattleActive()) {
        if (runner->CenterCameraOnSpeaker) runner->MoveCameraTo(::Character::Player::Current()->GetLookAtTransform());
        if (runner->UseTalkAnimationForSpeakers) SetIsTalking(true);
    }
    return true;
}

void CustomOptionsListView::DialogueComplete() {
    SetIsTalking(false);
    OptionsListView::DialogueComplete();
}

}

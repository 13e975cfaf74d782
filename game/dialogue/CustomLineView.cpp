/*
 * Shows a line through the base view and, as the dialogue runner's switches ask, points camera,
 * player and speaker at each other and plays the talk animation. RunLine remembers whom it set
 * talking; InterruptLine, DismissLine and DialogueComplete stop them before the base view goes on.
 * One of these must come before the next RunLine, which overwrites the memory.
 */
#include "game/dialogue/CustomLineView.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
#include "game/core/audio/SoundEventReferences.h"
#include "game/character/Player.h"
#include "game/dialogue/GameDialogueRunner.h"
#include "game/util/AnimatorStrings.h"
#include "game/world/characters/NPC.h"
#include "game/world/characters/ProxyDialogueNpc.h"

REFLECT(UI::CustomLineView, Engine::LineView)
END

namespace UI {

using ::Util::AnimatorStrings;

void CustomLineView::RunLine(const Engine::DialogueLine& line, Done done) {
    LineView::RunLine(line, std::move(done));
    const auto runner = GameDialogueRunner::Current();
    if (!runner ||
        !(runner->PlayerFaceNpc || runner->NpcFacePlayer || runner->CenterCameraOnSpeaker || runner->UseTalkAnimationForSpeakers ||
            runner->DefaultCameraFocusToNpc))
        return;
    auto [npc, proxy, npcDistance, proxyDistance] = GameDialogueRunner::FindSpeaker(line.Speaker);
    if (!npc && !proxy) return;
    // With both found, the nearer one counts: an NPC at 5 and a proxy at 3 leave the proxy, while
    // a tie keeps the NPC.
    if (npc && proxy && proxyDistance < npcDistance) npc = nullptr;
    runner->LastSpeakingNpc = npc;

    // A battle keeps camera and looks as they are; the talk animation below still runs.
    if (!::Battles::BattleController::IsAnyBattleActive()) {
        const auto player = ::Character::Player::Current();
        if (runner->CenterCameraOnSpeaker) runner->MoveCameraTo(npc ? npc->GetLookAtTransform() : proxy->LookAtTransform());
        if (runner->PlayerFaceNpc) player->SetLookDirectionByTargetPosition(npc ? npc->Owner().Position() : proxy->Owner().Position());
        if (runner->NpcFacePlayer && npc && npc->_shouldTurnToPlayer) npc->SetLookDirectionByTargetPosition(player->Owner().Position());
    }
    if (!runner->UseTalkAnimationForSpeakers) return;
    _talkingNpc = npc;
    _talkingThing = proxy ? proxy->Animator() : nullptr;
    SetIsTalking(true);
}

// Exactly those whom the line set talking: they may be switched off by now, and others may have their name.
void CustomLineView::SetIsTalking(bool isTalking) {
    if (_talkingNpc) _talkingNpc->SetAnimatorBool(AnimatorStrings::IsTalking, isTalking);
    if (_talkingThing) _talkingThing->SetBool(AnimatorStrings::IsTalking, isTalking);
    // Forgetting them makes a second stop harmless, as when DismissLine is followed by
    // DialogueComplete.
    if (isTalking) return;
    _talkingNpc = nullptr;
    _talkingThing = nullptr;
}

void CustomLineView::InterruptLine(const Engine::DialogueLine& line, Done done) {
    // Stops first, since the base view receives done, and calling that may start the next line.
    SetIsTalking(false);
    LineView::InterruptLine(line, std::move(done));
}
void CustomLineView::DismissLine(Done done) {
    SetIsTalking(false);
    LineView::DismissLine(std::move(done));
}
void CustomLineView::UserRequestedAdvance() {
    // Asked before the base call, which may change the answer.
    if (IsWaitingForPlayer()) ::Audio::SoundEventReferences::PlaySound("Tick");
    LineView::UserRequestedAdvance();
}
void CustomLineView::DialogueComplete() {
    SetIsTalking(false);
    LineView::DialogueComplete();
}

}

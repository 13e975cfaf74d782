#include "game/dialogue/CustomLineView.h"

#include "engine/animate/Animator.h"
#include "engine/object/Reflect.h"
#include "game/battles/BattleController.h"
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
    if (npc && proxy && proxyDistance < npcDistance) npc = nullptr;
    runner->LastSpeakingNpc = npc;

    if (!::Battles::BattleController::IsAnyBattleActive()) {
        const auto player = ::Character::Player::Current();
        if (runner->CenterCameraOnSpeaker) runner->MoveCameraTo(npc ? npc->GetLookAtTransform() : proxy->LookAtTransform());
        if (runner->PlayerFaceNpc) player->SetLookDirectionByTargetPosition(npc ? npc->Owner().Position() : proxy->Owner().Position());
        if (runner->NpcFacePlayer && npc && npc->_shouldTurnToPlayer) npc->SetLookDirectionByTargetPosition(player->Owner().Position());
    }
    if (!runner->UseTalkAnimationForSpeakers) return;
    if (npc) npc->SetAnimatorBool(AnimatorStrings::IsTalking, true);
    if (proxy && proxy->Animator()) proxy->Animator()->SetBool(AnimatorStrings::IsTalking, true);
}

void CustomLineView::StopIsTalking(const Engine::DialogueLine& line) {
    const auto speaker = GameDialogueRunner::FindSpeaker(line.Speaker);
    if (speaker.Npc) speaker.Npc->SetAnimatorBool(AnimatorStrings::IsTalking, false);
    if (speaker.Proxy && speaker.Proxy->Animator()) speaker.Proxy->Animator()->SetBool(AnimatorStrings::IsTalking, false);
}

void CustomLineView::InterruptLine(const Engine::DialogueLine& line, Done done) {
    StopIsTalking(CurrentLine());
    LineView::InterruptLine(line, std::move(done));
}
void CustomLineView::DismissLine(Done done) {
    StopIsTalking(CurrentLine());
    LineView::DismissLine(std::move(done));
}
void CustomLineView::DialogueComplete() {
    StopIsTalking(CurrentLine());
    LineView::DialogueComplete();
}

}

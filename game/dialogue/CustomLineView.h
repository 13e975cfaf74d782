#pragma once
#include "engine/dialogue/LineView.h"

namespace Character {
class NPC;
}
namespace Engine {
class Animator;
}

namespace UI {

// Shows what somebody says, while he turns to the player and moves as he talks.
class CustomLineView : public Engine::LineView {
public:
    void RunLine(const Engine::DialogueLine& line, Done done) override;
    void InterruptLine(const Engine::DialogueLine& line, Done done) override;
    void DismissLine(Done done) override;
    void DialogueComplete() override;
    void UserRequestedAdvance() override;

private:
    void SetIsTalking(bool isTalking);

    Engine::Ref<::Character::NPC> _talkingNpc;
    Engine::Ref<Engine::Animator> _talkingThing;

    REFLECTED
};

}

#pragma once
#include "engine/routine/Routine.h"
#include "game/battles/BattlePhase.h"
#include "game/battles/statuseffects/IStatusEffect.h"
#include "game/battles/behaviours/StoryBattleBehaviours.h"
#include "game/items/HeldInHand.h"

class PersistentItem;

namespace Battles::Behaviours {

// A fight that teaches: talks tell the lessons, and only the buttons of the present one work. The number of the turn alone chooses it, so
// the player must act first. Nobody dies, and nobody wins.
class BattleTutorial : public StoryBattleBehaviour {
public:
    void Init() override;
    void CleanUp() override;
    void ShowRules() override;
    bool ShouldOpponentSkipTurn() const;

protected:
    bool ShouldInterrupt(BattlePhase) const override { return false; }
    Engine::Routine Interrupt() override { co_return; }
    bool IsProtectedFromAttacks(const Engine::Ref<::Character::Character>& character) const override;

private:
    void OnBattlePhaseChanged(Engine::Ref<BattleController> controller, BattlePhase phase);
    void OnStatusEffectAdded(Engine::Shared<StatusEffects::IStatusEffect> effect);
    // None: only potions.
    void AllowOnly(::HeldInHand hand, bool allowsSkipping);
    static void TellAbout(::HeldInHand hand);
    static Engine::Routine TalkTwice(std::string first, std::string second);
    static Engine::Routine LastLesson();
    static void HideFocusBars(bool isHidden);
    static void SetUseAlternatives(bool uses);

    bool _cachedUseAlternatives = false;
};

}

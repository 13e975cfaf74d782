#pragma once
#include "engine/object/Vector.h"
#include "game/ui/framework/HiddenHud.h"
#include "game/world/scripting/Cutscene.h"

namespace Character {
class Character;
}

namespace World::Cutscenes {

// What comes after Alaric. The player wakes up in the dark; a stranger kneels beside him and speaks, and he rises as something else.
// A rat is there for his first bite. Then he stands before a door that he knows.
class PostAlaricBattleCutscene : public Cutscene {
public:
    std::vector<std::string> EventNames() const override { return {_yarnEventTriggerName, _ratBiteEventTriggerName}; }

protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    using Who = Engine::Ref<::Character::Character>;
    using Place = Engine::Ref<Engine::Object>;

    Engine::Routine Play();
    Engine::Routine StrangerComes();
    Engine::Routine StrangerSpeaks();
    Engine::Routine RatComes();
    Engine::Routine FirstBite();
    Engine::Routine BackToDuraruruvu();
    void DoRatBite();

    static void StartWalk(const Who& who, const Place& place, float seconds);
    static Engine::Routine EndOfWalk(Who who);
    static Engine::Routine Talk(std::string node);
    Engine::Routine Darken(float seconds);
    void Lighten(float seconds);
    void KeepStranger(bool keeps);
    void PutTalksOnTop(bool onTop);
    void SetDamped(bool isDamped);

    std::string _alaricSpawnYarnBool = "$mq3AlaricSpawn";
    Place _playerWakeUpTargetPosition;
    Who _stranger, _rat;
    Place _strangerMoveTargetPosition, _ratMoveTargetPosition;
    float _strangerMovementDuration = 3, _ratMovementDuration = 3;
    float _delayBeforeFadeInAfterFight = 2, _fadeInAfterFightDuration = 1;
    float _timeAfterKneelStartToStartDialogue = 2;
    std::string _strangerDialogueToStartOnArrival = "mq1003_stranger";
    float _fadeOutAfterStrangerDialogueDuration = 1, _timeAfterHopeDialogueToFadeIn = 1, _timeToFadeInAfterFadeOut = 1;
    float _timeAfterRatWalkToStartDialogue = 0;
    std::string _ratDialogueToStartOnArrival = "mq1003_awaken";
    std::string _ratBiteEventTriggerName = "BiteAlaricRat";
    int _ratBiteVignetteIntensity = 50;
    Engine::Color _ratBiteVignetteColor{1, 0, 0, 1};
    float _ratBiteVignetteInSeconds = 1, _ratBiteVignetteStaySeconds = 1, _ratBiteVignetteOutSeconds = 1;
    float _timeAfterRatDialogueBeforeTeleportToDuraruruvu = 1, _timeToFadeOutBeforeTeleportToDuraruruvu = 1;
    Place _teleportToDuraruruvuPosition;
    float _delayBeforeFadeInAfterTeleportToDuraruruvu = 1, _timeToFadeInAfterTeleportToDuraruruvu = 1;
    Place _playerWalkToTargetAtDuraruruvu;
    float _playerWalkToTargetAtDuraruruvuDuration = 3;
    std::string _dialogueToStartAfterTeleportToDuraruruvu = "mq100304_milena";
    int _questIdToProgress = 0;

    // What the scene holds, and gives back however it ends.
    ::UI::HiddenHud _hud;
    bool _isDark = false, _keepsStranger = false, _isUndamped = false;
    bool _hasSentAlaricAway = false;  // until the quest has moved on
    std::optional<int> _talksOrder;

    REFLECTED
};

}

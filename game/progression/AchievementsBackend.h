#pragma once
#include "engine/object/Shared.h"
#include "game/progression/Achievement.h"

namespace Achievements {

// The platform's service for achievements. None is attached so far.
class AchievementsBackend : public Engine::SharedObject {
public:
    bool IsReady = false;

    virtual void Init() = 0;
    virtual bool GetAchievement(Achievement achievement) const = 0;  // it is unlocked
    virtual void UnlockAchievement(Achievement achievement) = 0;
    virtual void UploadState() = 0;
    virtual void ResetAchievement(Achievement achievement) = 0;
    virtual void ResetAchievements() = 0;
};

}

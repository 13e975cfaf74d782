#pragma once
#include "game/util/PooledObject.h"
#include "game/world/map/QuestTarget.h"

// An arrow at the edge of the small map that points to something farther away.
class MinimapArrowTracker : public Util::Pooling::PooledObject {
public:
    void SetQuest(const Map::QuestTarget& target);
    // Anything else; perhaps it stands on the map itself.
    void SetCustomTarget(Engine::Ref<Engine::Object> target, bool isMapWorldPosition);

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Object> arrow, exclamationMark, questionMark;
    bool hideIfCloseToTarget = true;
    float distanceToTargetToHide = 10;
    Engine::Ref<Engine::Object> _target;
    bool _isMapWorldPosition = false;

    REFLECTED
};

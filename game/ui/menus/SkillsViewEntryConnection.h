#pragma once
#include "engine/object/Component.h"
#include "game/skills/SkillID.h"

namespace UI {

class SkillsViewEntry;

// The twig between a skill and one that it unlocks. It is bright once both can be learned.
class SkillsViewEntryConnection : public Engine::Component {
public:
    void Setup(Engine::Ref<SkillsViewEntry> lhs, Engine::Ref<SkillsViewEntry> rhs);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // From the edge of one to the edge of the other.
    void Connect();
    void OnSkillLevelChanged(::Skills::SkillID /*skill*/) { UpdateHighlight(); }
    void UpdateHighlight();

    Engine::Ref<Engine::Object> _highlight, _learnedHighlight;
    float _passiveRadius = 65, _activeRadius = 104;
    Engine::Ref<SkillsViewEntry> _lhs, _rhs;

    REFLECTED
};

}

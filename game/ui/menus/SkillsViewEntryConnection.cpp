/*
 * Draws the line between two entries of the skill tree and lights it by the state of their skills.
 * Setup gives it both ends, lays it from edge to edge and sets the highlights, which signals then
 * keep current while the line is enabled. The places are read only in Setup, so an entry moved
 * later leaves its line behind.
 */
#include "game/ui/menus/SkillsViewEntryConnection.h"

#include "engine/object/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/core/signals/PlayerSignals.h"
#include "game/skills/Skill.h"
#include "game/ui/menus/SkillsViewEntry.h"

#include <cmath>
#include <numbers>

REFLECT(UI::SkillsViewEntryConnection, Engine::Component)
    FIELD(_highlight)
    FIELD(_learnedHighlight)
    FIELD(_passiveRadius)
    FIELD(_activeRadius)
    FIELD(_lhs)
    FIELD(_rhs)
END

namespace UI {

using namespace ::Core::Signals;

void SkillsViewEntryConnection::Setup(Engine::Ref<SkillsViewEntry> lhs, Engine::Ref<SkillsViewEntry> rhs) {
    _lhs = lhs;
    _rhs = rhs;
    Connect();
    UpdateHighlight();
}

void SkillsViewEntryConnection::Connect() {
    const auto place = [](const SkillsViewEntry& entry) { return entry.Get<Engine::RectTransform>()->AnchoredPosition(); };
    const auto radius = [this](const SkillsViewEntry& entry) { return entry.IsAbility() ? _activeRadius : _passiveRadius; };
    const Engine::Vector2 from = place(*_lhs), way = place(*_rhs) - from;
    const float length = std::hypot(way.X, way.Y);
    // Two entries on the same spot give no direction, and the length is a divisor below.
    if (length <= 0) return;
    // From (0, 0) to (300, 400) the length is 500. With radii of 50 and 100 the line starts at
    // (30, 40) and ends at (240, 320), so its middle is (135, 180) and it is 500 - 150 = 350 long.
    const Engine::Vector2 start = from + way * (radius(*_lhs) / length), end = from + way * (1 - radius(*_rhs) / length);
    const auto rectangle = Get<Engine::RectTransform>();
    rectangle->SetAnchoredPosition((start + end) * 0.5f);
    // Entries that overlap would give a negative length, hence the 0. The thickness stays that of
    // the template.
    rectangle->SetSizeDelta({std::max(length - radius(*_lhs) - radius(*_rhs), 0.0f), rectangle->SizeDelta().Y});
    Owner().SetLocalRotation(Engine::Quaternion::AboutZ(std::atan2(way.Y, way.X) * 180 / std::numbers::pi_v<float>));
    Owner().SetName(_lhs->Name() + " -> " + _rhs->Name());
}

void SkillsViewEntryConnection::OnEnabled() {
    Component::OnEnabled();
    Signals::Get<OnPlayerSkillLevelChanged>().AddListener(Engine::Bind<&SkillsViewEntryConnection::OnSkillLevelChanged>(this));
    Signals::Get<OnPlayerSkillsReset>().AddListener(Engine::Bind<&SkillsViewEntryConnection::UpdateHighlight>(this));
    Signals::Get<OnCurrentPlayerChanged>().AddListener(Engine::Bind<&SkillsViewEntryConnection::UpdateHighlight>(this));
    // What happened meanwhile it has missed.
    UpdateHighlight();
}

void SkillsViewEntryConnection::OnDisabled() {
    Signals::Get<OnPlayerSkillLevelChanged>().RemoveListener(Engine::Bind<&SkillsViewEntryConnection::OnSkillLevelChanged>(this));
    Signals::Get<OnPlayerSkillsReset>().RemoveListener(Engine::Bind<&SkillsViewEntryConnection::UpdateHighlight>(this));
    Signals::Get<OnCurrentPlayerChanged>().RemoveListener(Engine::Bind<&SkillsViewEntryConnection::UpdateHighlight>(this));
    Component::OnDisabled();
}

void SkillsViewEntryConnection::UpdateHighlight() {
    // The line may be enabled before Setup has given it its ends, so these are tested first. Both
    // skills unlocked light the first highlight; the other also needs _rhs to be learned.
    const bool isOpen = _lhs && _rhs && _lhs->Skill() && _rhs->Skill() && _lhs->Skill()->AreUnlockConditionsMet() &&
        _rhs->Skill()->AreUnlockConditionsMet();
    _highlight->SetActive(isOpen);
    if (_learnedHighlight) _learnedHighlight->SetActive(isOpen && _rhs->IsLearned());
}

}

/*
 * Declares the kinds of daily challenge, each bound by a template argument to the signal that
 * reports a change of its counter. CounterChallenge does the subscribing, and the signal then
 * calls UpdateState; the subclasses only say how far the count is, what it is called and what it
 * pays.
 */
#pragma once
#include "game/core/signals/DaySignals.h"
#include "game/progression/Challenge.h"

// Declared without an underlying type, these enumerations are int, and their full definitions have
// to agree with that.
enum class HandHeldType;
namespace Character {
enum class CharacterArchetype;
}
namespace Skills {
enum class SkillID;
}

// What can be asked of a day.
namespace Challenges {

// One that follows one of the day's counters.
template <class Signal>
class CounterChallenge : public Challenge {
protected:
    void Listen(bool starts) override {
        auto& signal = ::Core::Signals::Signals::Get<Signal>();
        // The handler is built anew on each call from the same method and object, so the one
        // removed matches the one added. Each start needs its stop before the challenge is
        // destroyed, as the handler is bound to this object.
        const auto handler = Engine::Bind<&CounterChallenge::UpdateState>(this);
        starts ? signal.AddListener(handler) : signal.RemoveListener(handler);
    }
};

class ArchetypeKillsChallenge : public CounterChallenge<::Core::Signals::OnDailyArchetypeKillsChanged> {
public:
    ArchetypeKillsChallenge();

protected:
    int Progress() const override;  // humans are humanoid, too
    std::string Counted() const override;
    std::vector<Pay> PaySets() const override;

private:
    ::Character::CharacterArchetype _characterArchetype;

    REFLECTED
};

class WeaponKillsChallenge : public CounterChallenge<::Core::Signals::OnDailyHandHeldKillsChanged> {
public:
    WeaponKillsChallenge();

protected:
    int Progress() const override;
    std::string Counted() const override;
    std::vector<Pay> PaySets() const override;

private:
    HandHeldType _handHeldType;

    REFLECTED
};

class SkillKillsChallenge : public CounterChallenge<::Core::Signals::OnDailySkillKillsChanged> {
public:
    SkillKillsChallenge();

protected:
    int Progress() const override;
    std::string Counted() const override;
    std::vector<Pay> PaySets() const override;

private:
    ::Skills::SkillID _skillId;

    REFLECTED
};

class QuestsCompletedChallenge : public CounterChallenge<::Core::Signals::OnDailyQuestsCompletedChanged> {
public:
    // Other kinds here keep the inherited answer; this one can run out, since finished quests
    // don't come back into the count of those left.
    bool CanBeDone() const override;

protected:
    int Progress() const override;
    std::vector<Pay> PaySets() const override;
};
class PvpCompletedChallenge : public CounterChallenge<::Core::Signals::OnDailyPvpParticipationsChanged> {
protected:
    int Progress() const override;
    std::vector<Pay> PaySets() const override;
};
class PvpWinChallenge : public CounterChallenge<::Core::Signals::OnDailyPvpWinsChanged> {
protected:
    int Progress() const override;
    std::vector<Pay> PaySets() const override;
};

}

#pragma once
#include "engine/object/Ref.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

#include <string>
#include <utility>
#include <vector>

namespace Backend {
enum class ActiveMatchComplaint;
struct ActiveMatchMessage;
struct TurnData;
}
namespace Character {
class Character;
}
namespace Skills::Abilities {
class Ability;
}

namespace Battles {

class BattleController;

// What two games and the server tell each other of a match. Who acts sends what he has chosen, and both games perform what comes back from
// the server, the sender's too. What another game sends is done only if its fighter is able to.
//
// The fight owns its Duel and keeps the match; who plays it, and where, is the fight's own affair.
class Duel : public Engine::SharedObject {
public:
    using Fighter = Engine::Ref<::Character::Character>;

    explicit Duel(Engine::Ref<BattleController> fight) : _fight(std::move(fight)) {}

    static std::string LocalUserId();
    // Player A's fighter, and player B's: the same on both phones.
    std::pair<Fighter, Fighter> Sides() const;

    // From the choice, here or on the other phone, to the deeds that come back.
    Engine::Routine DecideTurn(Fighter fighter, bool isStunned);
    // Until the server has it, or the turn is over.
    void SendTurn(const std::vector<std::string>& actions);
    void LogTurn() const;

    bool IsCompleted() const;
    // Each game says what it has seen; the server believes whoever says that he has lost.
    Engine::Routine AwaitResult();

private:
    using Ability = Engine::Shared<::Skills::Abilities::Ability>;
    using Complaint = ::Backend::ActiveMatchComplaint;
    using Match = Engine::Shared<::Backend::ActiveMatchMessage>;

    void Send(const std::string& matchId, const ::Backend::TurnData& turn, int attempt);
    Engine::Routine SendAgain(std::string matchId, ::Backend::TurnData turn, int attempt);

    Engine::Routine DecideOwnTurn(bool isStunned);
    Engine::Routine AwaitOpponentsTurn(bool isStunned);
    Engine::Routine ShowOpponentsPatience();
    Engine::Routine AwaitVerdict();

    Match TakeMessage();
    Engine::Routine HandleMessages(Fighter fighter, bool isStunned);
    void Cancel();
    // Each answers what is wrong with the turn, and does nothing then.
    Complaint Perform(const ::Backend::ActiveMatchMessage& match, const Fighter& fighter, bool isStunned);
    Complaint PerformConsumption(const std::string& action, const Fighter& fighter);
    Complaint PerformAbilities(const std::vector<std::string>& actions, const Fighter& fighter);
    Ability GetAbility(const std::string& action, const Fighter& fighter) const;

    const Engine::Ref<BattleController> _fight;
    Match _ownTurn;  // as it will come back once the server has it
};

}

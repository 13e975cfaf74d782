/*
 * Gives a turn only to the newest request, and remembers it weakly, so that it ends when the
 * caller lets go.
 */
#include "game/util/LoadTurns.h"

namespace Util {

LoadTurns::Turn LoadTurns::TurnWait::Result() const {
    if (_number != _state->Newest) return {};
    auto turn = std::make_shared<const int>(_number);
    _state->Running = turn;
    return turn;
}

}

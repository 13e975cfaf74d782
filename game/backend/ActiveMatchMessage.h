#pragma once
#include "engine/object/DateTime.h"
#include "engine/object/Shared.h"
#include "game/backend/MatchState.h"
#include "game/backend/MatchType.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/backend/TurnData.h"

#include <cstdint>
#include <string>

namespace Engine {
struct DocumentChange;
}

namespace Backend {

// One side of a duel.
struct ActiveMatchPlayer {
    std::string uid;
    int rating = 0, gearScore = 0, level = 0;
    OnlineCharacterDTO onlineCharacterDTO;
};

// A duel as it stands on the server. It changes with every turn.
struct ActiveMatchMessage {
    // Raises an error when a needed field is missing or of another type.
    static Engine::Shared<ActiveMatchMessage> FromDocument(const Engine::DocumentChange& document);

    std::string id;
    std::string winner;       // user id; empty until the server has decided, and when the match was cancelled
    std::string currentTurn;  // whose turn it is
    int turnIndex = 0;
    TurnData turnData;  // the last turn taken
    MatchType matchType = MatchType::RANKED;
    MatchState matchState = MatchState::STARTED;
    Engine::DateTime createdAt;
    std::int64_t createdAtUnix = 0;  // milliseconds
    int randomSeed = 0;
    ActiveMatchPlayer playerA, playerB;
    float maridHPBuff = 0;  // above 0 it takes the season's place
};

}

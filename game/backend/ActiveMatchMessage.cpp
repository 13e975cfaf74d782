/*
 * Builds a fresh ActiveMatchMessage from a changed document, so a message handed out earlier isn't
 * altered. Each side goes through ReadPlayer, and the enums go through Named, which puts a
 * fallback in place of a name it doesn't know.
 */
#include "game/backend/ActiveMatchMessage.h"

#include "engine/object/Reflect.h"
#include "game/backend/ReplyReading.h"

// onlineCharacterDTO isn't listed here, since ReadPlayer fills it through its own FromJson.
REFLECT(Backend::ActiveMatchPlayer)
    FIELD(uid)
    FIELD(rating)
    FIELD(gearScore)
    FIELD(level)
END

namespace Backend {

using Engine::Value;

static ActiveMatchPlayer ReadPlayer(const Value& section) {
    auto player = Read<ActiveMatchPlayer>(section);
    // A player without a character, or with a null one, keeps a default OnlineCharacterDTO.
    const Value* character = section.Find("onlineCharacterDTO");
    if (character && !character->IsNull()) player.onlineCharacterDTO = OnlineCharacterDTO::FromJson(character->ToJson());
    return player;
}

template <class E>
static E Named(const std::string& name, E otherwise) {
    // Parsing alone isn't enough: a value that parses but is no member of E also gives the
    // fallback.
    const auto value = Engine::ParseEnum<E>(name, true);
    return value && Engine::IsEnumMember(*value) ? *value : otherwise;
}

Engine::Shared<ActiveMatchMessage> ActiveMatchMessage::FromDocument(const Engine::DocumentChange& document) {
    const DocumentFields fields(document);
    const auto match = Engine::MakeShared<ActiveMatchMessage>();
    match->id = document.Id;
    match->playerA = ReadPlayer(fields.Needed("playerA"));
    match->playerB = ReadPlayer(fields.Needed("playerB"));
    match->createdAt = fields.Time("createdAt");
    match->createdAtUnix = fields.OptionalInteger("createdAtUnix");
    match->currentTurn = fields.TextIfAny("currentTurn");
    match->turnIndex = static_cast<int>(fields.OptionalInteger("turnIndex"));
    match->randomSeed = static_cast<int>(fields.OptionalInteger("randomSeed"));
    match->matchType = Named(fields.TextIfAny("matchType"), MatchType::RANKED);
    const bool isNew = document.Change == Engine::DocumentChange::Kind::Added;
    // Without a known state, a document just added counts as STARTED and one with any other change
    // as ACTIVE.
    match->matchState = Named(fields.TextIfAny("matchState"), isNew ? MatchState::STARTED : MatchState::ACTIVE);
    match->turnData = Read<TurnData>(fields.Needed("turnData"));
    match->winner = fields.TextIfAny("winner");
    match->maridHPBuff = fields.NumberIfAny("maridHPBuff");
    return match;
}

}

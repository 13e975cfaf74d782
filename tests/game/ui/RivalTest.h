#pragma once
#include "engine/cloud/CloudBackend.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/OnlineCharacterDTO.h"
#include "game/character/Player.h"
#include "game/core/Services.h"

#include <memory>

// For tests in which another player takes part, whom the same town knows: he does by hand what his game would ask for.
class RivalTest {
protected:
    static std::int64_t TownTime() {
        return Backend::FirebaseWrapper::GetCurrentUnixTimestampMillis() + Engine::Cloud::Simulated.ServerAhead;
    }
    // The folder is that of the game's own backend.
    void OpenTown(const std::string& folder) {
        _town = std::make_unique<Engine::CloudBackend>(Engine::CloudBackend::Settings{folder, {"content"}, &TownTime});
        AnotherRivalComes();
    }
    // Two whose duel came to nothing don't meet again at once.
    void AnotherRivalComes() {
        _rival = _town->SignInAnonymously();
        Call("clientInitChatAndPVP", Character());
    }
    Engine::Value Call(const char* function, Engine::Value payload = {}) const { return _town->Call(_rival.Token, function, payload); }
    static Engine::Value Character() {
        return Engine::Value::MapOf({{"characterDataJson", Services::Instance->Player->GetOnlineCharacterDTO().ToJson()}});
    }
    std::string RivalId() const { return _rival.UserId; }
    std::string Me() const { return Backend::FirebaseWrapper::Instance->UserID(); }
    std::string Challenge() const {
        return *Call("challengeFriendlyMatch", Engine::Value::MapOf({{"opponentId", Me()}})).Find("matchId")->Text();
    }
    Engine::Document LastChallenge() const {
        return _town->Data().Find(Engine::CloudQuery("FriendlyChallenges").OrderBy("timestamp", true)).at(0);
    }
    // The last one first.
    std::vector<Engine::Document> Matches() const {
        return _town->Data().Find(Engine::CloudQuery("ActiveMatches").OrderBy("createdAtUnix", true));
    }
    bool HasNoMatch() const { return Matches().empty(); }
    Engine::Document Match() const { return Matches().at(0); }
    std::string LastMatch() const { return Match().Id; }

    std::unique_ptr<Engine::CloudBackend> _town;

private:
    Engine::CloudBackend::Session _rival;
};

#pragma once
#include "engine/object/Component.h"
#include "engine/object/DateTime.h"
#include "game/backend/FailureType.h"

#include <string>
#include <vector>

class Redeem;
class SaveDataDTO;

namespace Backend {

struct CharacterBackupSummaryDTO;

// The game's way to everything beyond the network. Each call answers exactly once, in a later frame.
class FirebaseWrapper : public Engine::Component {
public:
    static Engine::Ref<FirebaseWrapper> Instance;
    using OnFailure = Engine::Callback<void(FailureType, std::string)>;

    // The first sign-in state has been handled.
    bool Initialized() const { return false; }
    const std::string& UserID() const { return _userId; }          // empty when nobody is signed in
    // Initialised, and signed in with more than a guest's identity.
    bool IsSignedInWithAccount() const { return false; }
    static std::string GetUserIdOrDeviceId();

    void GetServerTimeInLocalTime(Engine::Callback<void(Engine::DateTime)> onSuccess, OnFailure onFailure);
    void SaveCharacterBackup(const Engine::Shared<::SaveDataDTO>& document, Engine::Callback<void(std::string)> onSuccess, OnFailure onFailure);
    void GetCharacterBackup(const std::string& guid, Engine::Callback<void(Engine::Shared<::SaveDataDTO>)> onSuccess, OnFailure onFailure);
    void ListCharacterBackups(Engine::Callback<void(std::vector<CharacterBackupSummaryDTO>)> onSuccess, OnFailure onFailure);
    void RedeemCode(const std::string& code, Engine::Callback<void(Redeem)> onSuccess, OnFailure onFailure);
    void UnsubscribeFromEverything() {}

private:
    std::string _userId;

    REFLECTED
};

}

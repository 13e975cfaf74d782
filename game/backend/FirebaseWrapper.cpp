#include "game/backend/FirebaseWrapper.h"

#include "engine/object/Reflect.h"
#include "game/ui/framework/Redeem.h"
#include "game/backend/CharacterBackupSummaryDTO.h"
#include "game/core/CoroutineManager.h"
#include "game/core/HelperMethods.h"
#include "game/core/save/SaveDataDTO.h"

REFLECT(Backend::FirebaseWrapper, Engine::Component)
END

namespace Backend {

Engine::Ref<FirebaseWrapper> FirebaseWrapper::Instance;

static void FailLater(FirebaseWrapper::OnFailure onFailure) {
    const auto kept = Engine::MakeShared<FirebaseWrapper::OnFailure>(std::move(onFailure));
    ::Util::CoroutineManager::CoroutineManager::ExecuteInFrames({kept.Pointer(), [kept] { (*kept)(FailureType::Hard, "No network connection."); }});
}

std::string FirebaseWrapper::GetUserIdOrDeviceId() { return Instance && !Instance->_userId.empty() ? Instance->_userId : ::Util::HelperMethods::GetDeviceId(); }

void FirebaseWrapper::GetServerTimeInLocalTime(Engine::Callback<void(Engine::DateTime)>, OnFailure onFailure) { FailLater(std::move(onFailure)); }
void FirebaseWrapper::SaveCharacterBackup(const Engine::Shared<::SaveDataDTO>&, Engine::Callback<void(std::string)>, OnFailure onFailure) { FailLater(std::move(onFailure)); }
void FirebaseWrapper::GetCharacterBackup(const std::string&, Engine::Callback<void(Engine::Shared<::SaveDataDTO>)>, OnFailure onFailure) { FailLater(std::move(onFailure)); }
void FirebaseWrapper::ListCharacterBackups(Engine::Callback<void(std::vector<CharacterBackupSummaryDTO>)>, OnFailure onFailure) { FailLater(std::move(onFailure)); }

void FirebaseWrapper::RedeemCode(const std::string&, Engine::Callback<void(Redeem)>, OnFailure onFailure) { onFailure(FailureType::Hard, ""); }

}

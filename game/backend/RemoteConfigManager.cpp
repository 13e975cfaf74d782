#include "game/backend/RemoteConfigManager.h"

#include "engine/object/Reflect.h"

REFLECT(Backend::RemoteConfigManager, Engine::Component)
END

namespace Backend {

Engine::Ref<RemoteConfigManager> RemoteConfigManager::Instance;

}

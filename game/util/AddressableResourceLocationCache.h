#pragma once
#include "engine/routine/Task.h"
#include "engine/scene/AssetStore.h"

#include <optional>
#include <string>

namespace Util {

// Where the assets of a reference lie. Each key is looked up once; all who ask share the answer, a failure included.
class AddressableResourceLocationCache {
public:
    using Location = std::optional<Engine::AssetStore::Location>;
    // None, at once, for a reference that names nothing.
    static Engine::Task<Location> GetLocation(const Engine::AssetReference& reference);
    static Engine::Task<Location> GetLocation(const std::string& runtimeKey);
    static void Init();
};

}

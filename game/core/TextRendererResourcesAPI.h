#pragma once
#include "engine/object/Asset.h"
#include "engine/routine/Routine.h"
#include "engine/scene/AssetRequest.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {
enum class TextResource;
}

namespace Util {

// Gives texts their fonts, outlines and pictures. All are loaded once while the game boots; what isn't there then doesn't exist,
// so that no text ever waits for the disk. The large script fonts come when they are needed: see LocaleFontFallbacks.
class TextRendererResourcesAPI : public Engine::SharedObject {
public:
    // Where they lie below content/.
    static constexpr const char* Root = "typography/";

    Engine::Asset<Engine::AssetObject> Load(const std::string& path, Engine::TextResource kind);
    Engine::Routine PreloadAssets();
    void ReleaseOperations();
    bool IsPreloaded() const { return _isPreloaded; }

private:
    Engine::Asset<Engine::AssetObject> LoadAddress(const std::string& address, const std::string& path, Engine::TextResource kind);

    std::unordered_map<std::string, Engine::Asset<Engine::AssetObject>> _preloadedAssets;
    std::vector<Engine::AssetRequest> _operations;  // keep what was loaded
    bool _isPreloaded = false, _isLoading = false;
};

// Installs the above before anything is drawn.
class TextRendererInitializer {
public:
    static void InitializeRuntime();
    static Engine::Routine PreloadAssets();
};

}

#include "game/world/scripting/GenericEnemySpawnCutscene.h"

#include "engine/object/Reflect.h"

REFLECT(World::Cutscenes::GenericEnemySpawnCutscene, World::Cutscenes::Cutscene)
END

namespace World::Cutscenes {

Engine::Ref<GenericEnemySpawnCutscene> GenericEnemySpawnCutscene::Instance;

void GenericEnemySpawnCutscene::OnCreated() {
    Cutscene::OnCreated();
    Instance = this;
}

}

#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "game/util/PooledObject.h"

#include <vector>

namespace Engine {
class Template;
class TextRenderer;
}
namespace World {
class MaridMonument;
}

namespace Map {

// The sign of a shrine that a tap travels to, with the name of its place. That stays on the screen, and clear of quests' titles.
class FastTravelMapEntry : public Util::Pooling::PooledObject {
public:
    Engine::Ref<::World::MaridMonument> MaridMonument;

    void Setup(Engine::Ref<::World::MaridMonument> shrine);

protected:
    void OnCreated() override;
    void OnLate() override;

private:
    Engine::Ref<Engine::TextRenderer> _label;
    Engine::Vector3 _usualPlace;

    REFLECTED
};

// The shrines that the player can travel to: all that he has found but the one where he is.
class FastTravelMapManager : public Engine::Component {
public:
    // Those on the map now.
    std::vector<Engine::Ref<Engine::Object>> _showing;

    void Show();
    void Hide();

private:
    Engine::Asset<Engine::Template> _prefab;

    REFLECTED
};

}

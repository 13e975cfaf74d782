#pragma once
#include "engine/object/Component.h"
#include "engine/object/Object.h"
#include "engine/object/OrderedMap.h"
#include "engine/sound/SoundEvent.h"

namespace Audio {

struct SoundEventPair {
    std::string Key;
    Engine::Asset<Engine::SoundEvent> SoundEvent;
};

// Sounds by name, for code and dialogue scripts that have none of their own: "LevelUp", "ShopBuy". Each finds its sound in
// content/sounds or content/music by itself; a pair gives a name to another one. Unknown names are silent.
class SoundEventReferences : public Engine::Component {
public:
    static Engine::Ref<SoundEventReferences> Instance;

    // From the target's place, wherever it goes; for everybody without one.
    static void PlaySound(const std::string& key, Engine::Ref<Engine::Object> target = {});
    const Engine::OrderedMap<std::string, Engine::Asset<Engine::SoundEvent>>& SoundEvents() const { return _table; }

protected:
    void OnCreated() override;

private:
    std::vector<Engine::Asset<Engine::SoundEvent>> _sounds;
    std::vector<SoundEventPair> _soundEvents;
    Engine::OrderedMap<std::string, Engine::Asset<Engine::SoundEvent>> _table;

    REFLECTED
};

}

#pragma once
#include "engine/object/Asset.h"
#include "engine/object/DesignerEvent.h"
#include "engine/object/Ref.h"
#include "engine/scene/PersistentGuid.h"
#include "game/core/Analytics.h"
#include "game/world/scripting/CustomAction.h"

namespace Engine {
class SoundEvent;
}

namespace World::Actions {

// Whatever operations of scene objects can do.
class UnityEventAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::DesignerEvent<> unityEvent;

    REFLECTED
};

// From the target's place, or for everybody.
class PlaySoundEventAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Asset<Engine::SoundEvent> _soundEvent;
    Engine::Ref<Engine::Object> _target;
    bool _doNotPlayDuringGameStart = true;

    REFLECTED
};

// Smoke, as if somebody stepped out of it.
class SpawnAmbushSkillVisualAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    Engine::Ref<Engine::Object> _target;
    float _scale = 1;

    REFLECTED
};

// Closed again, with everything in them, also those that aren't loaded.
class ResetChestsAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    std::vector<Engine::GuidReference> chestGuids;

    REFLECTED
};

// A setting of this device, for all characters; "{YEAR}" in the key as in CustomPrefsBoolCondition.
class SetCustomPrefsBoolAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    std::string _key, _cachedKey;
    bool _value = false;

    REFLECTED
};

// A flag that lasts until the player returns to the title.
class SetTempBoolAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    std::string _key;
    bool _value = false;

    REFLECTED
};

// How far a new player has come, for the makers.
class SendStartFunnelEventAction : public CustomAction {
protected:
    void InvokeInternal() override;

private:
    ::Util::Analytics::StartFunnelEvents funnelEvent{};

    REFLECTED
};

// Advertisements load by themselves; older scenes still ask for it.
class LoadAdAction : public CustomAction {
protected:
    void InvokeInternal() override {}

private:
    bool _forceLoad = false;

    REFLECTED
};

}

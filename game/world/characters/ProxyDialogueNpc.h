#pragma once
#include "engine/object/Component.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
}

namespace Character {

// Somebody who speaks though he is no character: a sign, a voice, a thing.
class ProxyDialogueNpc : public Engine::Component {
public:
    const std::string& Name() const { return _name; }
    // Where the camera and the player look.
    Engine::Ref<Engine::Object> LookAtTransform() const {
        return _lookAtTransform ? _lookAtTransform : Engine::Ref<Engine::Object>(&Owner());
    }
    Engine::Ref<Engine::Animator> Animator() const { return _animator; }
    bool IsImportant() const { return _isImportant; }

    // A talk asks for them in every frame.
    static const std::vector<Engine::Ref<ProxyDialogueNpc>>& AllEnabled();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string _name;
    Engine::Ref<Engine::Object> _lookAtTransform;
    Engine::Ref<Engine::Animator> _animator;
    bool _isImportant = true;

    REFLECTED
};

}

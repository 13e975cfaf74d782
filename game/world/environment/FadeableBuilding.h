#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Tween.h"

#include <vector>

class CharacterTrigger;
namespace Character {
class Character;
}
namespace Engine {
class Renderer;
}

namespace World {

// A building through which one sees the player who stands behind it.
class FadeableBuilding : public Engine::Component {
public:
    // Leaves only this share of it to be seen, whoever stands behind.
    void Thin(float share, float duration);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnCharacterEnter(Engine::Ref<::Character::Character> character);
    void OnCharacterExit(Engine::Ref<::Character::Character> character);
    bool IsAboutPlayer(const Engine::Ref<::Character::Character>& character) const;
    void FadeTo(float alpha);
    void SetAlpha(float alpha);

    struct Part {
        Engine::Ref<Engine::Renderer> Renderer;
        float Alpha = 1;  // as it was drawn
    };

    float _targetAlphaValue = 0.6f, _fadeTime = 0.4f;
    bool _smoothLerp = false;
    bool _stayFadedOut = false;                       // for good
    Engine::Ref<CharacterTrigger> _characterTrigger;  // that beside it
    std::vector<Part> _renderers;
    float _alpha = 1, _share = 1;
    Engine::Tween _fade, _thinning;

    REFLECTED
};

}

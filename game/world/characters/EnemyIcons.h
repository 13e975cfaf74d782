#pragma once
#include "game/util/PooledObject.h"

namespace Engine {
class ParticleSystem;
class SpriteRenderer;
}

namespace Character {

class Enemy;

// What floats above an enemy near the screen: what kind of enemy he is, and whether he has noticed the player. That sign stays a
// moment after the last time somebody showed it, and fades.
class EnemyIcons : public Util::Pooling::PooledObject {
public:
    static constexpr float TimeToStay = 1, TimeToFade = 0.5f;

    // Whose they are; Reset before they go back.
    void SetEnemy(Engine::Ref<Enemy> enemy);
    void Reset();
    // Above his head, whatever his size.
    void Reposition();
    // Of who shows his kind the sign is brighter.
    void SetAggroAlpha(float alpha);
    bool ShouldShowEnemyTypeIcon() const;

protected:
    void OnFrame() override;

private:
    void FadeAggroIcon();
    void UpdateTypeIcon();

    Engine::Vector3 _offsetFromReference;
    Engine::Ref<Engine::SpriteRenderer> _bossIcon, _brutalIcon, _aggroIcon;
    Engine::Ref<Engine::ParticleSystem> _bossParticles, _brutalParticles;

    Engine::Ref<Enemy> _enemy;
    float _fromAggroAlpha = 0;
    double _fromAggroAlphaTime = 0;
    Engine::Ref<Engine::SpriteRenderer> _enemyTypeIcon;  // none for most
    Engine::Ref<Engine::ParticleSystem> _enemyTypeParticles;
    double _fadeEnemyTypeIconStartTime = 0;
    bool _shouldShowEnemyTypeIcon = false;

    REFLECTED
};

}

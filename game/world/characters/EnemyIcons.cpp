/*
 * Fades two signs above an enemy: one for his kind, one for having noticed the player. SetEnemy
 * picks the icon and particles for his kind, and Reset lets go of them before the object serves
 * somebody else. Between the two, others call for the position and the aggro alpha, while OnFrame
 * does the fading by comparing the time with remembered starting moments. The aggro sign switches
 * itself off when it has faded; the sign of his kind stays active even at alpha 0, because its
 * update must notice when it is wanted again.
 */
#include "game/world/characters/EnemyIcons.h"

#include "engine/draw/ParticleSystem.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/routine/Ease.h"
#include "game/battles/BattleController.h"
#include "game/character/PuppetTransform.h"
#include "game/util/FloatExtensions.h"
#include "game/world/characters/Enemy.h"

#include <algorithm>

REFLECT(Character::EnemyIcons, Util::Pooling::PooledObject)
    FIELD(_offsetFromReference)
    FIELD(_bossIcon)
    FIELD(_bossParticles)
    FIELD(_brutalIcon)
    FIELD(_brutalParticles)
    FIELD(_aggroIcon)
END

namespace Character {

using ::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan;

// Softly from one alpha to another, within the time of a fade.
static float FadeBetween(float from, float to, double seconds) {
    // Negative seconds count as 0, so a caller can subtract a waiting time and gets the starting
    // alpha until it is over.
    const auto progress = static_cast<float>(std::clamp(seconds / EnemyIcons::TimeToFade, 0.0, 1.0));
    return from + (to - from) * Engine::Evaluate(Engine::Ease::InOutSine, progress);
}

void EnemyIcons::SetEnemy(Engine::Ref<Enemy> enemy) {
    _enemy = enemy;
    const bool isBrutal = enemy->EnemyType() == EnemyType::Brutal, isBoss = enemy->EnemyType() == EnemyType::Boss;
    _enemyTypeIcon = isBrutal ? _brutalIcon : isBoss ? _bossIcon : nullptr;
    _enemyTypeParticles = isBrutal ? _brutalParticles : isBoss ? _bossParticles : nullptr;
    if (!_enemyTypeIcon) return;
    _enemyTypeIcon->SetAlpha(0);  // until its first frame
    _enemyTypeIcon->Owner().SetActive(true);
}

void EnemyIcons::Reset() {
    // The objects are switched off before the references to them are cleared below.
    if (_enemyTypeIcon) _enemyTypeIcon->Owner().SetActive(false);
    if (_aggroIcon) _aggroIcon->Owner().SetActive(false);
    _enemy = nullptr;
    _enemyTypeIcon = nullptr;
    _enemyTypeParticles = nullptr;
    _shouldShowEnemyTypeIcon = false;
}

void EnemyIcons::Reposition() {
    if (!_enemy) return;
    const Engine::Vector3 size = _enemy->Owner().WorldScale();
    // Cancels his own scaling: at a world scale of 2 the icons get 0.5. No axis of his scale may
    // be 0, as it is a divisor.
    Owner().SetLocalScale({1 / size.X, 1 / size.Y, 1 / size.Z});
    Owner().SetPosition(_enemy->GetTransform(PuppetTransform::Above)->Position() + _offsetFromReference);
}

void EnemyIcons::SetAggroAlpha(float alpha) {
    if (!_aggroIcon) return;
    // An alpha of 0.5 becomes 1 beside an active sign of his kind. It is doubled before it is
    // stored, so that the later fade begins at the alpha that was shown.
    if (_enemyTypeIcon && _enemyTypeIcon->Owner().IsActive()) alpha *= 2;
    _aggroIcon->SetAlpha(alpha);
    _aggroIcon->Owner().SetActive(ApproximatelyGreaterThan(alpha, 0));
    _fromAggroAlpha = alpha;
    _fromAggroAlphaTime = Engine::Time::Now();
}

bool EnemyIcons::ShouldShowEnemyTypeIcon() const {
    return _enemyTypeIcon && !::Battles::BattleController::IsAnyBattleActive() && _enemy && _enemy->Health() > 0;
}

void EnemyIcons::OnFrame() {
    PooledObject::OnFrame();
    if (_aggroIcon && _aggroIcon->Owner().IsActive()) FadeAggroIcon();
    if (_enemyTypeIcon && _enemyTypeIcon->Owner().IsActive()) UpdateTypeIcon();
}

void EnemyIcons::FadeAggroIcon() {
    const double passed = Engine::Time::Now() - _fromAggroAlphaTime;
    if (passed <= TimeToStay) return;
    // Each call of SetAggroAlpha restarts the clock. Set to 0.5 and left alone, the sign stays so
    // for 1 second, is at 0.25 after 1.25 seconds, and is gone after 1.5.
    _aggroIcon->SetAlpha(FadeBetween(_fromAggroAlpha, 0, passed - TimeToStay));
    _aggroIcon->Owner().SetActive(ApproximatelyGreaterThan(_aggroIcon->Alpha(), 0));
}

void EnemyIcons::UpdateTypeIcon() {
    const bool isWanted = ShouldShowEnemyTypeIcon();
    // The clock restarts only when the wish changes; restarting it in each frame would hold the
    // fade at its beginning.
    if (isWanted != _shouldShowEnemyTypeIcon) _fadeEnemyTypeIconStartTime = Engine::Time::Now();
    _shouldShowEnemyTypeIcon = isWanted;
    const double passed = Engine::Time::Now() - _fadeEnemyTypeIconStartTime;
    // Coming begins at once, going waits for TimeToStay first. When a battle starts, the icon
    // stays full for 1 second and then fades within half a second.
    const float alpha = isWanted ? FadeBetween(0, 1, passed) : FadeBetween(1, 0, passed - TimeToStay);
    _enemyTypeIcon->SetAlpha(alpha);
    if (!_enemyTypeParticles) return;
    if (isWanted != _enemyTypeParticles->IsEmitting()) isWanted ? _enemyTypeParticles->Play() : _enemyTypeParticles->StopEmitting();
    // Stopping the emission doesn't dim the particles that already exist, so they get the icon's
    // alpha one by one, by reference.
    for (Engine::Particle& particle : _enemyTypeParticles->Particles()) particle.StartColor.A = alpha;
}

}

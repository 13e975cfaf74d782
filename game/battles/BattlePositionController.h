#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <unordered_map>

namespace Character {
class Character;
}

namespace Battles {

// The stage of a fight. It is moved to where the fight begins, and knows where everybody stands, strikes and came from.
class BattlePositionController : public Engine::Component {
public:
    using Fighter = Engine::Ref<::Character::Character>;

    // Holds the fighters in place while they fight.
    Engine::Ref<Engine::Object> CollidersRoot() const { return _collidersRoot; }
    Engine::Ref<Engine::Object> PlayerAnchor() const { return _battlePlayerPos; }
    Engine::Ref<Engine::Object> OpponentAnchor() const { return _battleOpponentPos; }
    Engine::Ref<Engine::Object> PvpPlayerStart() const { return _pvpPlayerStartPos; }
    Engine::Ref<Engine::Object> PvpOpponentStart() const { return _pvpOpponentStartPos; }
    Engine::Ref<Engine::Object> CameraTarget() const { return _cameraTarget; }

    void RepositionBetweenCharacters(const Fighter& first, const Fighter& second);
    Engine::Vector3 GetBasePosition(const Fighter& character, bool useYFromCharacter) const;
    // Where he stands to strike his target, a little further off by the offset.
    Engine::Vector3 GetFrontalAttackPosition(const Fighter& character, const Fighter& target, float offset) const;
    Engine::Vector3 GetBackstabAttackPosition(const Fighter& character, const Fighter& target, float offset) const;
    // Just outside the picture.
    Engine::Vector3 GetOpponentRunInPosition() const { return GetRunInPosition(1); }
    Engine::Vector3 GetPlayerRunInPosition() const { return GetRunInPosition(-1); }
    // The shrine where the player rested last.
    Engine::Vector3 GetRespawnPosition() const;

    // Where each one stood before the fight.
    void CacheOriginalPosition(const Fighter& character);
    Engine::Vector3 GetOriginalPosition(const Fighter& character) const;
    void ClearCachedPositions() { _originalPositions.clear(); }

    // One shake at a time. Without numbers: that of a heavy blow.
    void ShakeCameraTarget(float duration = 0.5f, float strength = 0.5f, int vibrato = 30);

private:
    Engine::Vector3 GetAttackPosition(const Fighter& character, const Fighter& target, float offset, bool fromItsLeft) const;
    Engine::Vector3 GetRunInPosition(float side) const;

    Engine::Ref<Engine::Object> _collidersRoot, _battlePositionsRoot;
    Engine::Ref<Engine::Object> _pvpPlayerStartPos, _pvpOpponentStartPos, _battlePlayerPos, _battleOpponentPos, _cameraTarget;
    std::unordered_map<Fighter, Engine::Vector3, Engine::RefHash, Engine::SameRef> _originalPositions;

    REFLECTED
};

}

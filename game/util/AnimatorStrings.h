/*
 * Hashes the names of animation states and parameters once, so that the rest of the game passes
 * plain numbers around. AnimatorStateData stores such numbers in saves, so a text must keep giving
 * the same number from one run to the next. The quoted text is what counts: a member can be
 * renamed freely, but a changed text gives another number, which fits neither the animations nor
 * older saves. Being static inline, each number exists once in the program, however many sources
 * include it.
 */
#pragma once
#include "engine/object/Random.h"

namespace Util {

// The names by which animation states and parameters are addressed, as the numbers that the animation system and the saves use.
struct AnimatorStrings {
    // A number doesn't tell the kind of its parameter. Whoever uses one must know whether SetBool,
    // SetFloat or SetInt belongs to it.
    static inline const int MovementSpeed = Engine::StableHash("movementSpeed"),
                            MovementDirection = Engine::StableHash("movementDirection"), Flying = Engine::StableHash("flying"),
                            IsTalking = Engine::StableHash("isTalking"), InBattle = Engine::StableHash("inBattle"),
                            IsDead = Engine::StableHash("isDead"), UseAlternatives = Engine::StableHash("useAlternatives"),
                            SheatheWeapons = Engine::StableHash("sheatheWeapons"),
                            UnsheatheWeapons = Engine::StableHash("unsheatheWeapons");
    // Also the state in which a fresh AnimatorStateData begins.
    static inline const int Idle = Engine::StableHash("Idle");
    static inline const int BattleIdle = Engine::StableHash("BattleIdle");
    static inline const int Death = Engine::StableHash("Death");
    // From here on each weapon has one name per hand, so code chooses the hand by choosing the
    // number.
    static inline const int PunchLeft = Engine::StableHash("PunchLeft");
    static inline const int PunchRight = Engine::StableHash("PunchRight");
    static inline const int MaceLeft = Engine::StableHash("MaceLeft");
    static inline const int MaceRight = Engine::StableHash("MaceRight");
    static inline const int DaggerLeft = Engine::StableHash("DaggerLeft");
    static inline const int DaggerRight = Engine::StableHash("DaggerRight");
    static inline const int SwordLeft = Engine::StableHash("SwordLeft");
    static inline const int SwordRight = Engine::StableHash("SwordRight");
    static inline const int AxeLeft = Engine::StableHash("AxeLeft");
    static inline const int AxeRight = Engine::StableHash("AxeRight");
    static inline const int RapierLeft = Engine::StableHash("RapierLeft");
    static inline const int RapierRight = Engine::StableHash("RapierRight");
    static inline const int SpearLeft = Engine::StableHash("SpearLeft");
    static inline const int SpearRight = Engine::StableHash("SpearRight");
    static inline const int KatanaLeft = Engine::StableHash("KatanaLeft");
    static inline const int KatanaRight = Engine::StableHash("KatanaRight");
    static inline const int ShieldLeft = Engine::StableHash("ShieldLeft");
    static inline const int ShieldRight = Engine::StableHash("ShieldRight");
    static inline const int HammerLeft = Engine::StableHash("HammerLeft");
    static inline const int HammerRight = Engine::StableHash("HammerRight");
    static inline const int SpellCast = Engine::StableHash("SpellCast");
    static inline const int Buff = Engine::StableHash("Buff");
    static inline const int Dodge = Engine::StableHash("Dodge");
    static inline const int BlockLeft = Engine::StableHash("BlockLeft");
    static inline const int BlockRight = Engine::StableHash("BlockRight");
    static inline const int GetHit = Engine::StableHash("GetHit");
    // Drinking, eating and using each have a second name for battle; the two numbers are
    // unrelated, and neither can be computed from the other.
    static inline const int DrinkPotion = Engine::StableHash("DrinkPotion");
    static inline const int DrinkPotionBattle = Engine::StableHash("DrinkPotionBattle");
    static inline const int EatConsumable = Engine::StableHash("EatConsumable");
    static inline const int EatConsumableBattle = Engine::StableHash("EatConsumableBattle");
    static inline const int UseConsumable = Engine::StableHash("UseConsumable");
    static inline const int UseConsumableBattle = Engine::StableHash("UseConsumableBattle");
    // The text begins in lower case, unlike its neighbours. Adapting it to the member's name would
    // change the number.
    static inline const int Kneel = Engine::StableHash("kneel");
    static inline const int VampireBiteAttack = Engine::StableHash("VampireBiteAttack");
};

}

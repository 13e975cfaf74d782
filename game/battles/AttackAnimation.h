/*
 * Names the movements an attack can be shown with; most of the names are themselves hashed to find
 * an animator state, so renaming one changes what plays.
 */
#pragma once

namespace Battles {

// The movements with which an attack is shown.
enum class AttackAnimation {
    None = 0,
    PunchRight,
    PunchLeft,
    DaggerLeft,
    DaggerRight,
    MaceLeft,
    MaceRight,
    SwordLeft,
    SwordRight,
    SpellCast,
    Buff,
    AxeLeft,
    AxeRight,
    RapierLeft,
    RapierRight,
    SpearLeft,
    SpearRight,
    KatanaLeft,
    KatanaRight,
    ShieldLeft,
    ShieldRight,
    HammerLeft,
    HammerRight,
    SpecterPunchRight,
    SpecterPunchLeft,
    VampireBite,
};

}

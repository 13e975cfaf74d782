#pragma once

namespace Character {

// The occasions on which a character makes a sound.
enum class CharacterSoundType {
    None = 0,
    GetHit,
    SlashingImpact,
    BluntImpact,
    PiercingImpact,
    Death,
    UnarmedAttack,
    TakeFlight,
    ArcaneImpact,
    HolyImpact,
    DarkImpact,
};

}

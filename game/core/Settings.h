#pragma once
#include "game/core/CustomPrefs.h"

// What the player sets, and what holds until he does. The words stand in the preferences of all players: never change one.
//
//     if (Settings::Notifications.IsOn()) ...
namespace Settings {

struct Switch {
    const char* Word;
    bool Default = false;

    bool IsOn() const { return ::Util::CustomPrefs::GetBool(Word, Default); }
    void Set(bool isOn) const { ::Util::CustomPrefs::SetBool(Word, isOn); }
    // For a default that the server knows.
    bool IsChosen() const { return ::Util::CustomPrefs::HasKey(Word); }
};

struct Volume {
    const char* Word;

    float Get() const { return ::Util::CustomPrefs::GetFloat(Word, 1); }
    void Set(float share) const { ::Util::CustomPrefs::SetFloat(Word, share); }
};

inline constexpr Switch Music{"Music Enabled", true}, Effects{"SFX Enabled", true}, Notifications{"Notifications Enabled", true},
    FriendlyChallenges{"Allow Friendly Challenges", true}, TapToMove{"TapToMove", true}, AutoBattle{"Auto Battle Setting"},
    Portrait{"Allow Portrait"}, SixtyFrames{"Unlock 60 FPS"}, Brightness{"Increase Brightness"}, AcceptedTerms{"Accepted Terms"},
    ChosenLanguage{"has-chosen-locale"};
inline constexpr Volume MusicVolume{"Music Volume"}, EffectsVolume{"SFX Volume"};

}

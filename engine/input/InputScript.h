#pragma once
#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct _SDL_Joystick;

namespace Engine {

// Taps, keys and pad buttons by frame: plays a game by itself, for tests and for looking at a screen. One line each, "#"
// for remarks:
//
//     scene StartScene         waits until this scene is open; frames count from there (before: from the first one)
//     wait Menu                waits until an object of this name is active; frames count from there
//     play newcomer.txt        the lines of another script, beside this one
//     every 60 key K           again and again, until what the next of the lines above waits for is there
//     30 tap 960 540           touches this pixel of the picture; "tap 960 540 60" holds on for 60 frames
//     45 drag 960 540 960 100  over 15 frames, or as many as a fifth number says
//     50 click 960 540         the same with a mouse; "point 960 540" only moves it there
//     60 key Return            SDL's names for keys; a number behind holds it
//     75 pad a                 SDL's names for a pad's buttons, triggers and sticks ("-rightx" is to the left); likewise
//     80 unplug                the pad's battery ends
//     85 call 60               the phone shows something else for 60 frames
//     88 turn                  the player turns his phone upright, or back
//     90 text Milena           typed text
//     99 picture name.png      saves what the screen showed last
//     99 vanish                ends the game as a phone does that runs out of power
//
// The events go the way of real ones, through SDL.
class InputScript {
public:
    // An error names the line. `folder`: where other scripts are.
    explicit InputScript(std::string_view text, std::string folder = ".");
    static InputScript Load(const std::string& path);
    ~InputScript();
    InputScript(const InputScript&) = delete;
    InputScript& operator=(const InputScript&) = delete;

    // Sends the events of the frame that is about to run.
    void Play();
    bool HasEnded() const;

private:
    enum class Kind {
        TouchDown,
        TouchMove,
        TouchUp,
        MouseMove,
        MouseDown,
        MouseUp,
        KeyDown,
        KeyUp,
        PadPress,
        PadPush,
        Unplug,
        Leave,
        Return,
        Turn,
        Text,
        Picture,
        Vanish
    };
    struct Action {
        int Frame;
        Kind What;
        float X = 0, Y = 0;
        int Code = 0;
        std::string Text = {};
    };
    struct Refrain {
        int Interval;
        std::vector<Action> Actions;
    };
    // What follows a "scene" or "wait" line.
    struct Act {
        std::string Scene, Object;
        bool CanBegin() const;
        std::vector<Action> Actions;
        std::vector<Refrain> Refrains;
    };

    void ReadLines(std::string_view text);
    void Read(std::string_view line);
    void AttachPad();
    void DetachPad();
    void Send(const Action& action);

    std::string _folder;
    int _depth = 0;  // of scripts that play others
    std::vector<Act> _acts{1};
    std::size_t _act = 0, _next = 0;
    int _frame = 0;
    std::optional<std::chrono::steady_clock::time_point> _waitsSince;  // real time: scenes load on real threads
    bool _needsPad = false;
    _SDL_Joystick* _pad = nullptr;
    int _padIndex = -1;
};

}

/*
 * Reads a script into acts, each a list of actions sorted by frame, and sends them as the game
 * runs. The constructor reads everything, so mistakes show before the first frame; Play then has
 * to be called once per frame, as it does the counting. An act gives way to the next when all its
 * actions are sent and the scene or object that the next one names is there. Most actions become
 * SDL events, while pad actions set a virtual joystick that exists from the first Play until it is
 * unplugged or the script is destroyed.
 */
#include "engine/input/InputScript.h"

#include "engine/draw/Screen.h"
#include "engine/object/Application.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Scene.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace Engine {

static constexpr int TapFrames = 4;  // a quick touch of a finger
static constexpr int DragFrames = 15;
static constexpr std::chrono::minutes LongestWait(3);  // what isn't there by then won't be

// The sort has to be stable: the last move of a drag and its release share a frame, and the
// release must stay behind. Refrains aren't sorted, since Play goes through all of their actions
// each frame.
InputScript::InputScript(std::string_view text, std::string folder) : _folder(std::move(folder)) {
    ReadLines(text);
    // Releases of long presses lie between later lines.
    for (Act& act : _acts)
        std::stable_sort(act.Actions.begin(), act.Actions.end(), [](const Action& a, const Action& b) { return a.Frame < b.Frame; });
}

static std::string ReadScript(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw ArgumentError("there is no file " + path);
    std::ostringstream text;
    text << file.rdbuf();
    return std::move(text).str();
}

// The script's own folder goes along, so that "play" lines find their files beside it.
InputScript InputScript::Load(const std::string& path) {
    return InputScript(ReadScript(path), std::filesystem::path(path).parent_path().string());
}

InputScript::~InputScript() {
    // The index stays set after an unplug, so the subsystem is still shut down once, while the pad
    // itself is detached only if it is still there.
    if (_padIndex < 0) return;
    if (_pad) DetachPad();
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void InputScript::ReadLines(std::string_view text) {
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        try {
            // Whatever follows the first "#" is gone before the line is read, so a typed text
            // can't contain one.
            Read(std::string_view(line).substr(0, line.find('#')));
        } catch (const Error& error) {
            throw FormatError(Format("input script, line {0}: {1}", number, error.what()));
        }
    }
}

// The rest of the line with its inner spaces, so names and texts may have several words. Empty
// when nothing is left. The "\r" comes from files with Windows line ends, which are read as
// binary.
static std::string Rest(std::istringstream& words) {
    std::string text;
    std::getline(words >> std::ws, text);
    while (text.ends_with(' ') || text.ends_with('\r')) text.pop_back();
    return text;
}

void InputScript::Read(std::string_view line) {
    std::istringstream words{std::string(line)};
    std::string first, verb;
    if (!(words >> first)) return;
    if (first == "scene") {
        if (!(words >> verb)) throw FormatError("which scene?");
        // All later lines go to the last act. The one that is there from the start has no
        // condition and takes the lines before any "scene" or "wait".
        _acts.push_back({verb, {}, {}, {}});
        return;
    }
    if (first == "wait") {
        const std::string name = Rest(words);
        if (name.empty()) throw FormatError("wait for which object?");
        _acts.push_back({{}, name, {}, {}});
        return;
    }
    if (first == "every") {
        int interval = 0;
        if (!(words >> interval) || interval <= 0) throw FormatError("every needs a number of frames");
        // The act's actions are set aside so that the inner Read writes into an empty list, which
        // becomes the refrain; then they are put back. "every 60 key K" is read as "1 key K": down
        // at 1 and up at 5, so Play sends them in frames such as 61 and 65, then 121 and 125.
        auto single = std::exchange(_acts.back().Actions, {});
        Read("1 " + Rest(words));
        _acts.back().Refrains.push_back({interval, std::exchange(_acts.back().Actions, std::move(single))});
        return;
    }
    if (first == "play") {
        if (_depth > 10) throw FormatError("these scripts play each other");
        const auto script = std::filesystem::path(_folder) / Rest(words);
        // While the other script is read, its folder is the current one, so its own "play" lines
        // start from there. Its lines join the same acts: a "scene" inside it also holds for what
        // follows the "play" line here. The depth stops scripts that play each other in a circle.
        const std::string folder = std::exchange(_folder, script.parent_path().string());
        ++_depth;
        ReadLines(ReadScript(script.string()));
        --_depth;
        _folder = folder;
        return;
    }
    // A word that is no number gives 0 and ends in the error below.
    const int frame = std::atoi(first.c_str());
    if (frame <= 0) throw FormatError("a line begins with the number of a frame, or with scene, wait, play or every");
    words >> verb;
    auto& actions = _acts.back().Actions;
    // Takes the next number if there is one, so it may be called only after the places have been
    // read. At least 1, which keeps a release out of the frame of its press.
    const auto lengthOr = [&](int usual) {
        int length;
        return words >> length ? std::max(length, 1) : usual;
    };
    if (verb == "tap" || verb == "drag") {
        float x, y, endX, endY;
        if (!(words >> x >> y)) throw FormatError(verb + " needs a place: 960 540");
        endX = x, endY = y;
        if (verb == "drag" && !(words >> endX >> endY)) throw FormatError("drag needs two places: 960 540 960 100");
        const int length = lengthOr(verb == "tap" ? TapFrames : DragFrames);
        actions.push_back({frame, Kind::TouchDown, x, y});
        if (verb == "drag")
            for (int i = 1; i <= length; ++i) {
                // The last step has part 1 and lands on the end exactly. "45 drag 960 540 960 100"
                // moves in frames 46 to 60, first to a Y of about 510.7, and lifts in 60.
                const float part = static_cast<float>(i) / static_cast<float>(length);
                actions.push_back({frame + i, Kind::TouchMove, x + (endX - x) * part, y + (endY - y) * part});
            }
        actions.push_back({frame + length, Kind::TouchUp, endX, endY});
    } else if (verb == "click" || verb == "point") {
        float x, y;
        if (!(words >> x >> y)) throw FormatError(verb + " needs a place: 960 540");
        // The pointer moves there first, in the same frame. "50 click 960 540" moves and presses
        // in 50 and lets go in 54.
        actions.push_back({frame, Kind::MouseMove, x, y});
        if (verb == "point") return;
        actions.push_back({frame, Kind::MouseDown, x, y});
        actions.push_back({frame + lengthOr(TapFrames), Kind::MouseUp, x, y});
    } else if (verb == "key") {
        std::string name;
        words >> name;
        std::replace(name.begin(), name.end(), '_', ' ');  // "Left_Shift"
        const int code = SDL_GetScancodeFromName(name.c_str());
        if (code == SDL_SCANCODE_UNKNOWN) throw FormatError("there is no key \"" + name + "\"");
        const int length = lengthOr(TapFrames);
        actions.push_back({frame, Kind::KeyDown, 0, 0, code});
        actions.push_back({frame + length, Kind::KeyUp, 0, 0, code});
    } else if (verb == "pad") {
        std::string name;
        words >> name;
        const int code = SDL_GameControllerGetButtonFromString(name.c_str()), axis = SDL_GameControllerGetAxisFromString(name.c_str());
        const int length = lengthOr(TapFrames);
        // Noted while reading, so that Play can attach the pad at its first call, however late its
        // first button comes.
        _needsPad = true;
        if (axis != SDL_CONTROLLER_AXIS_INVALID) {
            const bool isTrigger = axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT || axis == SDL_CONTROLLER_AXIS_TRIGGERRIGHT;
            actions.push_back({frame, Kind::PadPush, name.front() == '-' ? -1.0f : 1.0f, 0, axis});
            // A trigger at rest is at the low end of its axis, a stick in the middle.
            actions.push_back({frame + length, Kind::PadPush, isTrigger ? -1.0f : 0.0f, 0, axis});
            return;
        }
        if (code == SDL_CONTROLLER_BUTTON_INVALID) throw FormatError("there is no button \"" + name + "\"");
        actions.push_back({frame, Kind::PadPress, SDL_PRESSED, 0, code});
        actions.push_back({frame + length, Kind::PadPress, SDL_RELEASED, 0, code});
    } else if (verb == "text" || verb == "picture") {
        const std::string text = Rest(words);
        if (text.empty()) throw FormatError(verb + " needs a text");
        actions.push_back({frame, verb == "text" ? Kind::Text : Kind::Picture, 0, 0, 0, text});
    } else if (verb == "call") {
        actions.push_back({frame, Kind::Leave});
        actions.push_back({frame + lengthOr(60), Kind::Return});
    } else if (verb == "unplug") actions.push_back({frame, Kind::Unplug});
    else if (verb == "turn") actions.push_back({frame, Kind::Turn});
    else if (verb == "vanish") actions.push_back({frame, Kind::Vanish});
    else
        throw FormatError(
            "there is no \"" + verb + "\"; there are tap, drag, click, point, key, pad, unplug, call, turn, text, picture and vanish");
}

// It is there from the first frame, since the game takes no buttons of a pad that it hasn't met.
void InputScript::AttachPad() {
    // A hidden screen never has the focus.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    _padIndex = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    _pad = SDL_JoystickOpen(_padIndex);
    if (!_pad) throw Error(Format("there can be no pad: {0}", SDL_GetError()));
}

void InputScript::DetachPad() {
    // The handle is closed before the device goes. _padIndex is kept, because the destructor tells
    // by it that the subsystem was started.
    SDL_JoystickClose(_pad);
    SDL_JoystickDetachVirtual(_padIndex);
    _pad = nullptr;
}

bool InputScript::Act::CanBegin() const {
    // An act without a scene's name comes from a "wait" line.
    return Scene.empty() ? static_cast<bool>(FindActiveByName(Object)) : Engine::Scene::Find(Scene) != nullptr;
}

// Refrains don't count: when the last act has nothing else, the script has ended as soon as that
// act begins.
bool InputScript::HasEnded() const { return _act + 1 == _acts.size() && _next == _acts[_act].Actions.size(); }

void InputScript::Play() {
    if (_needsPad && !_pad) AttachPad();
    ++_frame;
    // Comes before the check for the next act, so that refrains go on while that one is awaited.
    // Equal remainders repeat an action every `interval` frames.
    for (const auto& [interval, refrain] : _acts[_act].Refrains)
        for (const Action& action : refrain)
            if (action.Frame % interval == _frame % interval) Send(action);
    // A loop, as an act without actions is over at once and the next may begin in the same frame.
    while (_next == _acts[_act].Actions.size() && _act + 1 < _acts.size()) {
        const Act& next = _acts[_act + 1];
        if (!next.CanBegin()) {
            const auto now = std::chrono::steady_clock::now();
            // Set at the first failed check only, and cleared when the act begins, so each act has
            // the whole time to itself.
            if (!_waitsSince) _waitsSince = now;
            if (now - *_waitsSince > LongestWait)
                throw InvalidOperationError(
                    (next.Scene.empty() ? "there never was an active " + next.Object : "the scene " + next.Scene + " never opened"));
            return;
        }
        ++_act;
        _next = 0;
        // The frame in which the condition is met is already the first of the new act, and its
        // actions for frame 1 are sent below.
        _frame = 1;
        _waitsSince.reset();
    }
    const auto& actions = _acts[_act].Actions;
    for (; _next < actions.size() && actions[_next].Frame <= _frame; ++_next) Send(actions[_next]);
}

// The window is no phone: whatever its size, from here on it shows one.
static void TurnPhone() {
    // Width gets the shorter side whichever way the phone is held; Held alone tells the direction.
    // A window of 1920 by 1080 becomes a phone of 1080 by 1920 held upright.
    const auto [shorter, longer] = std::minmax({Screen::Width(), Screen::Height()});
    const bool wasUpright = Screen::Height() > Screen::Width();
    Screen::Simulate(Screen::Device{
        .Width = shorter, .Height = longer, .Held = wasUpright ? DeviceOrientation::LandscapeLeft : DeviceOrientation::Portrait});
}

void InputScript::Send(const Action& action) {
    SDL_Event event{};
    switch (action.What) {
        case Kind::TouchDown:
        case Kind::TouchMove:
        case Kind::TouchUp:
            event.type = action.What == Kind::TouchDown ? SDL_FINGERDOWN : action.What == Kind::TouchUp ? SDL_FINGERUP : SDL_FINGERMOTION;
            event.tfinger.touchId = 1;
            // SDL gives fingers as fractions of the window, so 960 in a picture 1920 wide becomes
            // 0.5. The finger's own number stays 0, so all touches of a script are the same
            // finger.
            event.tfinger.x = action.X / static_cast<float>(Application::PictureWidth());
            event.tfinger.y = action.Y / static_cast<float>(Application::PictureHeight());
            event.tfinger.pressure = action.What == Kind::TouchUp ? 0 : 1;
            break;
        case Kind::MouseMove:
            event.type = SDL_MOUSEMOTION;
            event.motion.x = static_cast<int>(action.X);
            event.motion.y = static_cast<int>(action.Y);
            break;
        case Kind::MouseDown:
        case Kind::MouseUp:
            event.type = action.What == Kind::MouseDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
            event.button.button = SDL_BUTTON_LEFT;
            event.button.x = static_cast<int>(action.X);
            event.button.y = static_cast<int>(action.Y);
            break;
        case Kind::KeyDown:
        case Kind::KeyUp:
            event.type = action.What == Kind::KeyDown ? SDL_KEYDOWN : SDL_KEYUP;
            event.key.state = action.What == Kind::KeyDown ? SDL_PRESSED : SDL_RELEASED;
            event.key.keysym.scancode = static_cast<SDL_Scancode>(action.Code);
            event.key.keysym.sym = SDL_GetKeyFromScancode(event.key.keysym.scancode);
            break;
        // No event is pushed for the pad: SDL makes its own from the state of the virtual
        // joystick.
        case Kind::PadPress: SDL_JoystickSetVirtualButton(_pad, action.Code, static_cast<Uint8>(action.X)); return;
        case Kind::PadPush: SDL_JoystickSetVirtualAxis(_pad, action.Code, static_cast<Sint16>(action.X * SDL_JOYSTICK_AXIS_MAX)); return;
        case Kind::Unplug:
            // Without this the next Play would attach a new pad.
            _needsPad = false;
            if (_pad) DetachPad();
            return;
        case Kind::Leave: event.type = SDL_APP_WILLENTERBACKGROUND; break;
        case Kind::Return: event.type = SDL_APP_DIDENTERFOREGROUND; break;
        case Kind::Turn: return TurnPhone();
        case Kind::Text:
            event.type = SDL_TEXTINPUT;
            // One event takes 31 bytes; it never ends inside a character.
            for (std::size_t at = 0; at < action.Text.size();) {
                // After 30 plain letters and an "é" of two bytes, `end` is 31, in the middle of
                // the "é", and steps back to 30. The pieces have 30 and 2 bytes.
                std::size_t end = std::min(at + sizeof event.text.text - 1, action.Text.size());
                while (end < action.Text.size() && (action.Text[end] & 0xC0) == 0x80) --end;
                const std::string piece = action.Text.substr(at, end - at);
                // The ending zero is copied too, since the same event still holds the longer piece
                // before it.
                std::copy_n(piece.c_str(), piece.size() + 1, event.text.text);
                SDL_PushEvent(&event);
                at = end;
            }
            return;
        case Kind::Picture: return Application::SavePicture(action.Text);
        // This signal can't be caught, so no destructor runs and nothing more is saved.
        case Kind::Vanish: std::raise(SIGKILL); return;
    }
    SDL_PushEvent(&event);
}

}

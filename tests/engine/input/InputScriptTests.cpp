/*
 * Plays input scripts frame by frame and compares the SDL events they send with lists of short
 * texts. A script's lines give a frame and an action, or wait for a scene or an object, after
 * which the frames count from 1 again. The fixture's Play advances the script by one step, empties
 * SDL's queue and notes what it finds, so an event is listed under the frame that sent it. The
 * last test checks that bad scripts are refused while they are read.
 */
#include "engine/input/InputScript.h"

#include "engine/draw/Screen.h"
#include "engine/object/Application.h"
#include "engine/object/Error.h"
#include "engine/object/Scene.h"
#include "tests/fixture/GameTest.h"

#include <SDL2/SDL.h>

#include <fstream>

using namespace Engine;

class InputScriptTests : public GameTest {
protected:
    InputScriptTests() {
        SDL_InitSubSystem(SDL_INIT_EVENTS);
        // SDL gives finger positions as fractions of the picture. With a size of 1000 x 500, Play
        // can turn them back into the numbers of the script.
        Application::SetPictureSource({[] { return 1000; }, [] { return 500; }, nullptr});
    }
    // SDL counts the starts of a subsystem, so this takes back just the one from the constructor.
    ~InputScriptTests() override { SDL_QuitSubSystem(SDL_INIT_EVENTS); }

    // "3 key Return down" for each event that a frame sends.
    std::vector<std::string> Play(InputScript& script, int frames) {
        std::vector<std::string> sent;
        // The numbers begin at 1 in each call, while the script goes on from where it was. After 8
        // frames, the script's frame 9 is listed as 1.
        for (int frame = 1; frame <= frames; ++frame) {
            script.Play();
            SDL_Event event;
            // The queue must be emptied in each frame, or events would be listed under a later
            // one.
            while (SDL_PollEvent(&event)) {
                const std::string number = std::to_string(frame);
                const auto at = [&] {
                    return " " + std::to_string(std::lround(event.tfinger.x * 1000)) + " " +
                        std::to_string(std::lround(event.tfinger.y * 500));
                };
                switch (event.type) {
                    case SDL_FINGERDOWN: sent.push_back(number + " down" + at()); break;
                    case SDL_FINGERMOTION: sent.push_back(number + " move" + at()); break;
                    case SDL_FINGERUP: sent.push_back(number + " up" + at()); break;
                    case SDL_MOUSEMOTION:
                        sent.push_back(number + " point " + std::to_string(event.motion.x) + " " + std::to_string(event.motion.y));
                        break;
                    case SDL_MOUSEBUTTONDOWN:
                        sent.push_back(number + " click " + std::to_string(event.button.x) + " " + std::to_string(event.button.y));
                        break;
                    case SDL_MOUSEBUTTONUP: sent.push_back(number + " unclick"); break;
                    case SDL_KEYDOWN: sent.push_back(number + " press " + SDL_GetScancodeName(event.key.keysym.scancode)); break;
                    case SDL_KEYUP: sent.push_back(number + " release " + SDL_GetScancodeName(event.key.keysym.scancode)); break;
                    case SDL_TEXTINPUT: sent.push_back(number + " text " + event.text.text); break;
                    case SDL_CONTROLLERBUTTONDOWN:
                        sent.push_back(number + " pad " +
                            SDL_GameControllerGetStringForButton(static_cast<SDL_GameControllerButton>(event.cbutton.button)));
                        break;
                    case SDL_CONTROLLERDEVICEREMOVED: sent.push_back(number + " no pad"); break;
                    case SDL_APP_WILLENTERBACKGROUND: sent.push_back(number + " leave"); break;
                    case SDL_APP_DIDENTERFOREGROUND: sent.push_back(number + " return"); break;
                    // SDL sends the buttons of a pad only once it is opened. Nothing is listed for
                    // this event.
                    case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(event.cdevice.which); break;
                    default: break;
                }
            }
        }
        return sent;
    }
};

TEST_F(InputScriptTests, SendsEventsInTheirFrames) {
    InputScript script(
        "2 key W 3   # a longer press\n"
        "3 tap 500 250 1\n"
        "\n"
        "6 drag 0 0 100 50 2\n"
        "9 text Märta\n"
        "10 click 7 8 1\n");
    EXPECT_EQ(Play(script, 8),
        (std::vector<std::string>{
            "2 press W", "3 down 500 250", "4 up 500 250", "5 release W", "6 down 0 0", "7 move 50 25", "8 move 100 50", "8 up 100 50"}));
    EXPECT_FALSE(script.HasEnded());
    EXPECT_EQ(Play(script, 3), (std::vector<std::string>{"1 text Märta", "2 point 7 8", "2 click 7 8", "3 unclick"}));
    EXPECT_TRUE(script.HasEnded());
}

TEST_F(InputScriptTests, GoesOnPressingUntilWhatItWaitsForIsThere) {
    InputScript script("every 10 key K 1\n25 key G 1\nscene Village\n1 key A 1\n");
    // K comes in frames 1, 11, 21 and 31. The script has reached the line that waits for the scene
    // by then, yet the repeated key goes on.
    EXPECT_EQ(Play(script, 32),
        (std::vector<std::string>{"1 press K", "2 release K", "11 press K", "12 release K", "21 press K", "22 release K", "25 press G",
            "26 release G", "31 press K", "32 release K"}));
    Scene::Add("Village");
    // Once the scene is there the repeating ends, so 20 more frames bring no K, and A's frame 1
    // counts from here.
    EXPECT_EQ(Play(script, 20), (std::vector<std::string>{"1 press A", "2 release A"}));
}

TEST_F(InputScriptTests, WaitsForAScene) {
    InputScript script("scene Village\n1 key A 1\n");
    EXPECT_TRUE(Play(script, 50).empty());
    Scene::Add("Village");
    EXPECT_EQ(Play(script, 2), (std::vector<std::string>{"1 press A", "2 release A"}));
}

TEST_F(InputScriptTests, PlaysAnotherScriptAndWaitsForAnObject) {
    std::filesystem::create_directory(DataFolder / "ways");
    // File names may hold spaces, and the second one is looked for beside this file, not beside
    // the first script.
    std::ofstream(DataFolder / "ways/way in.txt") << "2 key A 1\nplay to the menu.txt\n";
    std::ofstream(DataFolder / "ways/to the menu.txt") << "wait Start Menu\n1 key B 1\n";
    std::ofstream(DataFolder / "visit.txt") << "play ways/way in.txt\n3 key C 1\n";
    InputScript script = InputScript::Load((DataFolder / "visit.txt").string());
    const auto menu = Object::Create("Start Menu");
    // An object that exists but is inactive doesn't end the wait.
    menu->SetActive(false);
    EXPECT_EQ(Play(script, 50), (std::vector<std::string>{"2 press A", "3 release A"}));
    menu->SetActive(true);
    // C's frame 3 counts from the end of the wait, although that wait is in a script played from
    // within.
    EXPECT_EQ(Play(script, 4), (std::vector<std::string>{"1 press B", "2 release B", "3 press C", "4 release C"}));
}

TEST_F(InputScriptTests, BringsAPadAndTakesIt) {
    InputScript script("2 pad a\n9 unplug\n");
    // The pad's button is also let go, perhaps, but Play lists only presses of pad buttons.
    EXPECT_EQ(Play(script, 20), (std::vector<std::string>{"2 pad a", "9 no pad"}));
}

TEST_F(InputScriptTests, CallsThePlayerAway) {
    InputScript script("2 call 3\n");
    // The player is away for 3 frames: 2 + 3 = 5.
    EXPECT_EQ(Play(script, 8), (std::vector<std::string>{"2 leave", "5 return"}));
}

TEST_F(InputScriptTests, TurnsThePhone) {
    InputScript script("1 turn\n2 turn\n");
    const Vector2 lying = Screen::Size();
    Play(script, 1);
    // One turn swaps width and height, and the second, in the script's frame 2, swaps them back.
    EXPECT_EQ(Screen::Size(), Vector2(lying.Y, lying.X));
    Play(script, 1);
    EXPECT_EQ(Screen::Size(), lying);
}

TEST_F(InputScriptTests, NamesTheBadLine) {
    for (const char* text :
        {"\n1 jump", "\ntap 3 4", "\n1 tap 3", "\n1 key Nonsense", "\n1 pad x9", "\nscene", "\nwait", "\nplay nothing.txt"}) {
        try {
            InputScript script(text);
            // Getting here means the constructor took the text. The failure is noted and the loop
            // goes on to the other texts.
            ADD_FAILURE() << text;
        } catch (const FormatError& error) {
            EXPECT_NE(std::string(error.what()).find("line 2"), std::string::npos) << error.what();
        }
    }
}

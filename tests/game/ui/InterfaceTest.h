/*
 * Puts a simulated square screen and an input object with its controls enabled under each
 * interface test, and offers helpers that tap the middle of an object. Objects are looked up by
 * type or name across the scene. A failed search throws, so a test stops at the missing object
 * instead of going on with an empty reference.
 */
#pragma once
#include "engine/draw/Screen.h"
#include "engine/object/Format.h"
#include "engine/object/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "game/input/GameInput.h"
#include "tests/game/WorldTest.h"

// A screen of 1000 x 1000 pixels with keys and pads.
class InterfaceTest : public WorldTest {
protected:
    InterfaceTest() {
        Engine::Screen::Simulate(Engine::Screen::Device{1000, 1000, {}, Engine::DeviceOrientation::Portrait});
        const auto input = Engine::Object::Create("Input")->Add<ControllerSupport::GameInput>();
        // A test that loads another scene keeps its controls this way.
        input->Owner().SurviveSceneLoads();
        input->EnableAll();
    }

    // From then on the player holds a gamepad.
    void TakeGamepad() { Press(Engine::PadControl::RightStickClick); }  // which does nothing outside of fights
    static Engine::Vector2 PlaceOf(const Engine::Ref<Engine::Object>& thing) {
        return thing->Get<Engine::RectTransform>()->WorldBounds().Center();
    }
    void TapOn(const Engine::Ref<Engine::Object>& thing) {
        Tap(PlaceOf(thing));
        // The interface gets three frames to answer before the test looks at it.
        Frames(3);
    }
    template <class T>
    static Engine::Ref<T> Find(std::string_view name = {}) {
        // Without a name the first T will do; where several share a name, the first one met is
        // returned.
        for (const auto& found : Engine::FindAll<T>(true))
            if (name.empty() || found->Owner().Name() == name) return found;
        throw Engine::ArgumentError("the scene has no " + std::string(name));
    }
    static Engine::Ref<Engine::Object> Thing(std::string_view name) {
        for (const auto& root : Engine::AllRoots())
            for (const auto& transform : root->FindAllBelow<Engine::Component>(true))
                if (transform->Owner().Name() == name) return &transform->Owner();
        throw Engine::ArgumentError("the scene has no " + std::string(name));
    }
};

/*
 * Gives interface tests a simulated screen with one canvas on it, and helpers to place elements
 * and to touch them. The constructor sets the screen and then makes the canvas, whose rectangle is
 * Root. Element hangs a new rectangle below Root or a given parent, and Feed and Tap send inputs
 * through UiEvents.
 */
#pragma once
#include "engine/draw/Screen.h"
#include "engine/object/Format.h"
#include "engine/object/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiEvents.h"
#include "tests/fixture/GameTest.h"

// A canvas of 1000 x 1000 pixels, one unit each, and fingers to touch it with.
class UiTest : public GameTest {
protected:
    UiTest() {
        SetScreen(1000, 1000);
        Root = &Engine::Object::Create("Canvas")->Add<Engine::Canvas>()->Rectangle();
    }

    // May be called again in a test to see how the canvas follows.
    static void SetScreen(int width, int height) {
        Engine::Screen::Simulate(Engine::Screen::Device{width, height, {}, Engine::DeviceOrientation::Portrait});
    }
    // An element whose lower left corner stands at x, y of its parent.
    Engine::Ref<Engine::RectTransform> Element(std::string name, Engine::Rect place, Engine::Ref<Engine::RectTransform> parent = {}) {
        const auto object = Engine::Object::Create(std::move(name), parent ? &parent->Owner() : &Root->Owner());
        auto rectangle = object->Add<Engine::RectTransform>();
        rectangle->SetAnchors({0, 0}, {0, 0});
        rectangle->SetPivot({0, 0});
        rectangle->SetAnchoredPosition(place.Position());
        rectangle->SetSizeDelta(place.Size());
        return rectangle;
    }

    // Runs a frame after the input, so its handlers have been called on return. UiEvents::Feed
    // alone just queues it.
    void Feed(Engine::PointerAction action, Engine::Vector2 position, int pointer = 0) {
        Engine::UiEvents::Feed({pointer, action, position, {}});
        Frames(1);
    }
    // Takes two frames, one with the finger down and one with it up.
    void Tap(Engine::Vector2 position, int pointer = 0) {
        Feed(Engine::PointerAction::Down, position, pointer);
        Feed(Engine::PointerAction::Up, position, pointer);
    }

    Engine::Ref<Engine::RectTransform> Root;
};

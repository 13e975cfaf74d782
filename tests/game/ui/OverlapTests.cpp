#include "engine/draw/Screen.h"
#include "engine/text/Localization.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiWalk.h"
#include "game/core/LocaleFontFallbacks.h"
#include "tests/game/ui/PageTour.h"

using namespace Engine;

// Screens that are nearly square have the least room: a tablet held upright, and an unfolded phone lying. There, too, nothing lies over what
// answers a tap, with the longest words. With LODESTAR_PAGES=folder a picture of each page is saved there.
struct Shape {
    const char* Name;
    Screen::Device Device;
};

class OverlapTests : public PageTour, public testing::WithParamInterface<Shape> {
protected:
    OverlapTests() : PageTour(SavesPictures() ? Display::Offscreen : Display::None) {
        Localization::Select("de");
        Util::LocaleFontFallbacks::Register();
        BeginAt(12);
        Screen::SetAllowedSides({});
        Screen::Simulate(GetParam().Device);
        Frames(30);
    }

    void ExpectFree(const std::string& page, const Ref<Object>& root) {
        Frames(30);
        SavePicture(std::string(GetParam().Name) + " " + page);
        SCOPED_TRACE(page);
        UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
            const Object& owner = graphic.Owner();
            if (!owner.IsBelow(*root) || context.Alpha < 0.05f || !context.TakesHits || !graphic.IsHitTarget() || !Answers(owner)) return;
            const Rect place = RectTransform::Of(owner)->WorldBounds();
            for (const Vector2 part : {Vector2{0.5f, 0.5f}, {0.5f, 0.2f}, {0.5f, 0.8f}, {0.15f, 0.5f}, {0.85f, 0.5f}}) {
                const Vector2 point = place.Position() + place.Size() * part;
                if (!context.Clip.Contains(point)) continue;
                const Object* const who = WhoAnswersAt(point);
                EXPECT_TRUE(!who || who == &owner || who->IsBelow(owner)) << who->Path() << "\nlies over " << owner.Path();
            }
        });
    }
};

TEST_P(OverlapTests, WhatAnswersATapLiesFree) {
    const Look look = [this](const auto& page, const auto& root) { ExpectFree(page, root); };
    VisitPages(look);
    VisitPopups(look);
}

INSTANTIATE_TEST_SUITE_P(On, OverlapTests,
    testing::Values(Shape{"Tablet", {1620, 2160, {}, DeviceOrientation::Portrait}},
        Shape{"UnfoldedPhone", {1812, 2176, {}, DeviceOrientation::LandscapeLeft}}),
    [](const auto& shape) { return std::string(shape.param.Name); });

/*
 * Measures pages, popups, the fight and the shrine on three nearly square devices. The constructor
 * gives the world the shape of the test's parameter, PageTour opens one thing after another, and
 * ExpectFree walks the graphics below its root and asks who would answer at several points of
 * them.
 */
#include "engine/draw/Screen.h"
#include "engine/text/Localization.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiWalk.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattleView.h"
#include "game/core/LocaleFontFallbacks.h"
#include "game/presentation/UIManager.h"
#include "game/ui/framework/ConfirmPopup.h"
#include "game/ui/framework/GlobalCanvas.h"
#include "game/ui/online/ChatView.h"
#include "tests/game/ui/PageTour.h"

using namespace Engine;

// Screens that are nearly square have the least room: a tablet held upright or lying beside the chat, and an unfolded phone lying. There,
// too, what answers a tap is on the screen and nothing lies over it, with the longest words. With LODESTAR_PAGES=folder a picture of each
// page is saved there.
struct Shape {
    const char* Name;
    Screen::Device Device;
    bool IsChatOpen = false;
};

class OverlapTests : public PageTour, public testing::WithParamInterface<Shape> {
protected:
    // Drawing costs time, so there is an offscreen display only when pictures are to be saved; the
    // measuring itself works without one.
    OverlapTests() : PageTour(SavesPictures() ? Display::Offscreen : Display::None) {
        Localization::Select("de");
        Util::LocaleFontFallbacks::Register();
        BeginAt(12);
        Screen::SetAllowedSides({});
        Screen::Simulate(GetParam().Device);
        Frames(30);
        if (!GetParam().IsChatOpen) return;
        Interface().ChatView->Open();
        Frames(5);
        ::UI::GlobalCanvas::Instance->ConfirmPopup()->FinishInput(true);
    }

    // Waits for the layout to settle, saves the picture, then checks the graphics below root that
    // are visible, take hits and belong to something that answers a tap.
    void ExpectFree(const std::string& page, const Ref<Object>& root) {
        Frames(30);
        SavePicture(std::string(GetParam().Name) + " " + page);
        SCOPED_TRACE(page);
        const auto besideChat = Interface().ScaledWithChatRoot;
        // What stands below the part scaled beside the chat must fit into that part's bounds;
        // everything else has the whole screen.
        const Rect room = root->IsBelow(besideChat->Owner()) ? besideChat->WorldBounds() : Rect{0, 0, Screen::Size().X, Screen::Size().Y};
        UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
            const Object& owner = graphic.Owner();
            if (!owner.IsBelow(*root) || context.Alpha < 0.05f || !context.TakesHits || !graphic.IsHitTarget() || !Answers(owner)) return;
            const Rect place = RectTransform::Of(owner)->WorldBounds();
            // Middle, two points above and below it, and two beside it. For a place at 100, 200
            // with a size of 200 by 50 these are (200, 225), (200, 210), (200, 240), (130, 225)
            // and (270, 225).
            for (const Vector2 part : {Vector2{0.5f, 0.5f}, {0.5f, 0.2f}, {0.5f, 0.8f}, {0.15f, 0.5f}, {0.85f, 0.5f}}) {
                const Vector2 point = place.Position() + place.Size() * part;
                // A point outside the clip, such as one scrolled out of a list, cannot be tapped
                // there and is no failure.
                if (!context.Clip.Contains(point)) continue;
                EXPECT_TRUE(room.Contains(point)) << owner.Path() << "\nis cut off";
                const Object* const who = WhoAnswersAt(point);
                // Nobody answering is accepted, and so is something inside the owner, such as a
                // smaller button on a large one.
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

TEST_P(OverlapTests, AFightShowsAllChoicesAndHowHeIs) {
    BeginFight();
    const auto view = ::Battles::BattleController::View();
    ExpectFree("Fight", &view->Owner());
    const auto placeOf = [&](const char* part) { return RectTransform::Of(*view->Owner().ChildByName(part))->WorldBounds(); };
    EXPECT_FALSE(placeOf("By Itself").Overlaps(placeOf("Fighters/Player/Health")));
    // The two panels belong to different turns, so the first goes away before the second is
    // measured.
    view->ShowPlayerTurnPanel(false);
    Frames(30);
    view->ShowComboTurnPanel(true);
    ExpectFree("Combo", &view->Owner());
}

TEST_P(OverlapTests, AShrineShowsAllItOffers) {
    const auto menu = Part("Safe/Shrine Menu");
    menu->SetActive(true);
    Seconds(1);
    // All offers are switched on together, which gives the menu its fullest layout.
    for (const auto& offer : menu->ChildByName("Options")->Children()) offer->SetActive(true);
    ExpectFree("Shrine", menu);
}

// Three shapes with three tests make nine runs, each named after its shape. The width is 0.75 of
// the height on the tablets and about 0.83 on the phone.
INSTANTIATE_TEST_SUITE_P(On, OverlapTests,
    testing::Values(Shape{"Tablet", {1620, 2160, {}, DeviceOrientation::Portrait}},
        Shape{"UnfoldedPhone", {1812, 2176, {}, DeviceOrientation::LandscapeLeft}},
        Shape{"TabletBesideChat", {1536, 2048, {}, DeviceOrientation::LandscapeLeft}, true}),
    [](const auto& shape) { return std::string(shape.param.Name); });

/*
 * Checks which objects hear of a pointer and in what order. Panels are laid out on the test
 * canvas, and witness components on them write the object's name and the kind of event into one
 * shared list. Inputs are fed in, a frame or UiEvents::Deliver hands them out, and TakeHeard
 * returns the list and empties it for the next step. Handlers that close or destroy their own
 * object, selection and the PointerTrigger are tried in the same way.
 */
#include "engine/object/Reflect.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "engine/ui/PointerTrigger.h"
#include "tests/engine/ui/UiTest.h"

using namespace Engine;

namespace {

// Shared by all witnesses, so its order is the order of the calls across objects. It outlives a
// single test.
std::vector<std::string> heard;

// One component for each kind of event, so that a test chooses what an object handles.
#define WITNESS(KIND, HANDLER, METHOD)                                                     \
    class KIND##Witness : public Component, public HANDLER {                               \
        void METHOD(const PointerEvent&) override { heard.push_back(Name() + " " #KIND); } \
        REFLECTED                                                                          \
    };
// Each line makes a class such as EnterWitness that handles just this one kind. The second half of
// an entry is the word given here, as in "Button Enter".
WITNESS(Enter, PointerEnterHandler, OnPointerEnter)
WITNESS(Exit, PointerExitHandler, OnPointerExit)
WITNESS(Down, PointerDownHandler, OnPointerDown)
WITNESS(Up, PointerUpHandler, OnPointerUp)
WITNESS(Click, PointerClickHandler, OnPointerClick)
WITNESS(PotentialDrag, PotentialDragHandler, OnPotentialDrag)
WITNESS(BeginDrag, BeginDragHandler, OnBeginDrag)
WITNESS(Drag, DragHandler, OnDrag)
WITNESS(EndDrag, EndDragHandler, OnEndDrag)
WITNESS(Scroll, ScrollHandler, OnScroll)

class Closer : public Component {
public:
    // The two ways differ in time: a destroyed object goes at the end of the step, while an
    // inactive one is closed as soon as the call returns.
    void Close() { Owner().Destroy(); }
    void CloseAtOnce() { Owner().SetActive(false); }
    REFLECTED
};

}

#define REFLECT_WITNESS(KIND)                 \
    REFLECT(KIND##Witness, Engine::Component) \
    END
REFLECT_WITNESS(Enter)
REFLECT_WITNESS(Exit)
REFLECT_WITNESS(Down)
REFLECT_WITNESS(Up)
REFLECT_WITNESS(Click)
REFLECT_WITNESS(PotentialDrag)
REFLECT_WITNESS(BeginDrag)
REFLECT_WITNESS(Drag)
REFLECT_WITNESS(EndDrag)
REFLECT_WITNESS(Scroll)
REFLECT(Closer, Engine::Component)
END

class UiEventsTests : public UiTest {
protected:
    // Entries of the test before would otherwise count in this one.
    UiEventsTests() { heard.clear(); }

    using Heard = std::vector<std::string>;
    // Taking empties the list, so each expectation covers just what came since the one before.
    Heard TakeHeard() { return std::exchange(heard, {}); }

    Ref<Object> Panel(std::string name, Rect place, Ref<Object> parent = {}) {
        auto element = Element(std::move(name), place, parent ? parent->Get<RectTransform>() : Ref<RectTransform>());
        // The graphic is what a pointer hits. A panel without witnesses still covers what lies
        // below it.
        element->Owner().Add<Graphic>();
        return &element->Owner();
    }
    // Adds the components in the order given, and may be called again for the same object. Two
    // witnesses of one kind then write two entries.
    template <class... Witnesses>
    void Watch(Ref<Object> object) {
        (object->Add<Witnesses>(), ...);
    }
};

TEST_F(UiEventsTests, AFingertipMeetsSmallButtonsAndAMouseMustHitThem) {
    // On a screen whose short side is a thousand wide, a fingertip reaches 52 around a button's middle.
    auto page = Panel("Page", {0, 0, 600, 600});
    for (const auto& [name, place] : {std::pair("Small", Rect{100, 100, 40, 40}), std::pair("Beside", Rect{170, 100, 40, 40})})
        Watch<ClickWitness>(Panel(name, place, page));
    Watch<ClickWitness>(Panel("Covered", {400, 400, 40, 40}, page));
    Panel("Cover", {380, 380, 200, 200});
    // The middles are at 120, 120 and 190, 120. The point 120, 168 is 48 away from Small and
    // counts, while 120, 176 is 56 away and doesn't. In the gap between the two the nearer middle
    // wins: from 158 it is 38 to Small and 32 to Beside, from 152 the other way round. Around
    // Covered 420, 450 is just 30 away, but Cover lies on top there.
    struct Case {
        Vector2 Point;
        Heard ByFinger;
    };
    const Case cases[] = {
        {{120, 168}, {"Small Click"}}, {{120, 176}, {}}, {{158, 120}, {"Beside Click"}}, {{152, 120}, {"Small Click"}}, {{420, 450}, {}}};
    for (const Case& each : cases)
        for (const int pointer : {1, UiEvents::Mouse}) {
            UiEvents::Feed({pointer, PointerAction::Down, each.Point});
            UiEvents::Feed({pointer, PointerAction::Up, each.Point});
            // Hands out what was fed at once, without running a frame.
            UiEvents::Deliver();
            EXPECT_EQ(TakeHeard(), pointer == 1 ? each.ByFinger : Heard()) << each.Point.X << " " << each.Point.Y;
        }
}

TEST_F(UiEventsTests, GoToTheNearestThatHandlesTheKindAndThereToAll) {
    auto popup = Panel("Popup", {0, 0, 500, 500});
    Watch<ClickWitness, DownWitness, UpWitness, ScrollWitness>(popup);
    // Neither this one nor the label below handles anything. For each kind of event the way leads
    // up through the parents to the first object with a handler for it.
    Panel("Text", {0, 0, 100, 100}, popup);
    auto button = Panel("Button", {100, 0, 100, 100}, popup);
    Watch<DownWitness, ClickWitness>(button);
    Panel("Label", {0, 0, 100, 100}, button);
    // The second of its kind on the same object: all handlers there are called, not just the
    // first.
    Watch<ClickWitness>(button);

    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), (Heard{"Popup Down", "Popup Up", "Popup Click"})) << "a text passes it on";
    Tap({150, 50});
    // The popup does handle Up, but Up belongs to the object that got Down, and the button has no
    // handler for it.
    EXPECT_EQ(TakeHeard(), (Heard{"Button Down", "Button Click", "Button Click"})) << "the popup hears nothing of its button";
    // The button doesn't handle scrolling, so the wheel gets past it to the popup although clicks
    // don't.
    UiEvents::Feed({UiEvents::Mouse, PointerAction::Scroll, {150, 50}, {0, 1}});
    Frames(1);
    EXPECT_EQ(TakeHeard(), (Heard{"Popup Scroll"}));
}

TEST_F(UiEventsTests, AClickIsDownAndUpOnOneHandlerWithoutADrag) {
    auto list = Panel("List", {0, 0, 500, 500});
    Watch<PotentialDragWitness, BeginDragWitness, DragWitness, EndDragWitness>(list);
    auto entry = Panel("Entry", {0, 0, 200, 200}, list);
    Watch<DownWitness, UpWitness, ClickWitness>(entry);
    auto other = Panel("Other", {600, 0, 200, 200});
    Watch<DownWitness, UpWitness, ClickWitness>(other);

    // Five units of movement are still a tap, forty are a drag. When the drag begins, the entry
    // gets its Up before the list gets BeginDrag, and no click follows although the finger comes
    // back to the entry. The first Drag belongs to the move that began it, the second to the way
    // back to 50, 50. In the third case Up comes over Entry, but Other was pressed, so Other gets
    // Up and nobody a click.
    struct Case {
        const char* Name;
        std::vector<std::pair<PointerAction, Vector2>> Inputs;
        Heard Expected;
    } cases[] = {
        {"a finger is never quite still", {{PointerAction::Down, {50, 50}}, {PointerAction::Move, {55, 50}}, {PointerAction::Up, {55, 52}}},
            {"Entry Down", "List PotentialDrag", "Entry Up", "Entry Click"}},
        {"a drag cancels the click, and the entry comes up at once",
            {{PointerAction::Down, {50, 50}}, {PointerAction::Move, {90, 50}}, {PointerAction::Up, {50, 50}}},
            {"Entry Down", "List PotentialDrag", "Entry Up", "List BeginDrag", "List Drag", "List Drag", "List EndDrag"}},
        {"up goes to who got down", {{PointerAction::Down, {650, 50}}, {PointerAction::Up, {50, 50}}}, {"Other Down", "Other Up"}},
        {"nobody there", {{PointerAction::Down, {900, 900}}, {PointerAction::Up, {50, 50}}}, {}},
    };
    for (const Case& c : cases) {
        // This Feed runs a frame after each input, so every step here is handled by itself.
        for (const auto& [action, position] : c.Inputs) Feed(action, position);
        EXPECT_EQ(TakeHeard(), c.Expected) << c.Name;
    }
    // All within one frame.
    UiEvents::Feed({0, PointerAction::Down, {650, 50}});
    // Both inputs wait in the queue until the next frame, and neither may swallow the other.
    UiEvents::Feed({0, PointerAction::Up, {650, 50}});
    Frames(1);
    EXPECT_EQ(TakeHeard(), (Heard{"Other Down", "Other Up", "Other Click"}));
}

// Who acts when a finger comes up over him must not do so for a phone call.
TEST_F(UiEventsTests, AFingerThatTheSystemTakesAwayLeavesBeforeItComesUp) {
    auto button = Panel("Button", {0, 0, 200, 200});
    Watch<DownWitness, UpWitness, ClickWitness, ExitWitness>(button);
    for (const int pointer : {0, UiEvents::Mouse}) {
        Feed(PointerAction::Down, {50, 50}, pointer);
        Feed(PointerAction::Cancel, {50, 50}, pointer);
        // Exit comes before Up, so a handler that acts on Up can know by then that the pointer has
        // left. No click follows.
        EXPECT_EQ(TakeHeard(), (Heard{"Button Down", "Button Exit", "Button Up"})) << pointer;
    }
}

TEST_F(UiEventsTests, UpComesEvenWhenThePanelNoLongerTakesHits) {
    auto panel = Panel("Panel", {0, 0, 500, 500});
    auto group = panel->Add<CanvasGroup>();
    auto button = Panel("Attack", {0, 0, 100, 100}, panel);
    Watch<DownWitness, UpWitness, ClickWitness>(button);
    Feed(PointerAction::Down, {50, 50});
    // From here on a search at 50, 50 no longer finds the button. Up still reaches it because the
    // pressed object is remembered, but a click needs the pointer to be over it as well.
    group->SetBlocksHits(false);
    Feed(PointerAction::Up, {50, 50});
    EXPECT_EQ(TakeHeard(), (Heard{"Attack Down", "Attack Up"}));
}

TEST_F(UiEventsTests, HitsRespectOrderGroupsAndMasks) {
    auto below = Panel("Below", {0, 0, 100, 100});
    auto above = Panel("Above", {0, 0, 100, 100});
    auto group = above->Add<CanvasGroup>();
    // Asks for the topmost object at one fixed point, without any input or frame in between, so
    // every change has to count at once.
    const auto hit = [] {
        const auto object = UiEvents::ObjectAt({50, 50});
        return object ? object->Name() : "none";
    };
    EXPECT_EQ(hit(), "Above");
    // Unseen or not interactable, the group still catches the finger. Letting it through is a
    // setting of its own.
    group->SetAlpha(0);
    group->SetInteractable(false);
    EXPECT_EQ(hit(), "Above") << "neither lets a finger through";
    group->SetBlocksHits(false);
    EXPECT_EQ(hit(), "Below");
    group->SetBlocksHits(true);
    above->SetFirstSibling();
    EXPECT_EQ(hit(), "Below") << "the order of siblings counts at once";

    // Both canvases have the order they were made with, and the later one lies above.
    auto sheet = Object::Create("Sheet")->Add<Canvas>();
    Panel("Cover", {0, 0, 100, 100}, &sheet->Owner());
    EXPECT_EQ(hit(), "Cover");
    sheet->SetSortingOrder(-1);
    EXPECT_EQ(hit(), "Below");
    // A higher order lies above a lower one, whatever the order in which the canvases were made.
    sheet->SetSortingOrder(32767);
    EXPECT_EQ(hit(), "Cover");
    sheet->SetEnabled(false);
    EXPECT_EQ(hit(), "Below");

    // The mask limits its children: Inner reaches to 300, but Below ends at 100.
    auto mask = below->Add<Mask>();
    Panel("Inner", {0, 0, 300, 300}, below);
    EXPECT_EQ(UiEvents::ObjectAt({200, 200}), nullptr) << "cut off";
    EXPECT_EQ(hit(), "Inner");
    // An inset of 60 leaves 40 of the 100, so the middle at 50 is outside. Below itself is cut as
    // well as Inner, which is why the hit falls through to Above.
    mask->SetInsets({0, 60, 0, 0});
    EXPECT_EQ(hit(), "Above");
}

TEST_F(UiEventsTests, ThePointerIsOverTheInterfaceUntilItsLastFrameIsOver) {
    auto popup = Panel("Popup", {0, 0, 100, 100});
    auto button = popup->Add<Button>();
    auto closer = popup->Add<Closer>();
    // The binding holds a bare pointer. The closer sits on the same object as the button that
    // calls it.
    button->Clicked.Add(Bind<&Closer::CloseAtOnce>(closer.Get()));
    Feed(PointerAction::Down, {50, 50}, 3);
    Feed(PointerAction::Down, {500, 500}, 4);
    EXPECT_TRUE(UiEvents::IsPointerOver(3));
    EXPECT_FALSE(UiEvents::IsPointerOver(4));
    // Without an argument the question is about one default pointer, and neither 3 nor 4 is that
    // one.
    EXPECT_FALSE(UiEvents::IsPointerOver());
    Feed(PointerAction::Up, {50, 50}, 3);
    EXPECT_FALSE(popup->IsActive());
    // The world may ask after the interface has handled the Up, when the popup is already gone.
    // The answer therefore holds for the rest of this frame and lapses with the next.
    EXPECT_TRUE(UiEvents::IsAnyPointerOver()) << "the tap that closed the popup is no tap on the world";
    Frames(1);
    EXPECT_FALSE(UiEvents::IsAnyPointerOver());
}

TEST_F(UiEventsTests, AHandlerMayDestroyItsOwnObject) {
    auto popup = Panel("Popup", {0, 0, 100, 100});
    auto button = popup->Add<Button>();
    // The button comes before the witness on the object, and so destroys it before the witness
    // hears its click.
    button->Clicked.Add(Bind<&Closer::Close>(popup->Add<Closer>().Get()));
    Watch<ClickWitness, ExitWitness>(popup);
    Tap({50, 50});
    // The reference turns false once the object is gone.
    EXPECT_FALSE(popup);
    EXPECT_EQ(TakeHeard(), (Heard{"Popup Click", "Popup Exit"})) << "it lives to the end of the step";
    // Nothing is left at this place, so a second tap finds no handler.
    Tap({50, 50});
    EXPECT_TRUE(TakeHeard().empty());
}

TEST_F(UiEventsTests, EnterAndExitFollowThePointerAndWhatMovesBelowIt) {
    auto left = Panel("Left", {0, 0, 100, 100});
    auto right = Panel("Right", {100, 0, 100, 100});
    Watch<EnterWitness, ExitWitness>(left);
    Watch<EnterWitness, ExitWitness>(right);
    Feed(PointerAction::Move, {50, 50}, UiEvents::Mouse);
    EXPECT_EQ(TakeHeard(), (Heard{"Left Enter"}));
    Feed(PointerAction::Move, {150, 50}, UiEvents::Mouse);
    EXPECT_EQ(TakeHeard(), (Heard{"Left Exit", "Right Enter"}));
    // The pointer stays where it is and no input is fed. The frame alone has to notice that the
    // panel went away below it.
    right->SetPosition({500, 0});
    Frames(1);
    EXPECT_EQ(TakeHeard(), (Heard{"Right Exit"}));
}

TEST_F(UiEventsTests, AtMostOneIsSelectedAndNothingIsPressedByItself) {
    auto first = Panel("First", {0, 0, 100, 100})->Add<Button>();
    auto second = Panel("Second", {100, 0, 100, 100})->Add<Button>();
    Watch<ClickWitness>(&second->Owner());
    Tap({50, 50});
    EXPECT_EQ(UiEvents::Selected(), &first->Owner());
    second->Select();
    // A finger that was lifted doesn't hover, so nothing but the selection had kept the first
    // button from being Normal.
    EXPECT_EQ(first->State(), SelectableState::Normal);
    EXPECT_EQ(second->State(), SelectableState::Selected);
    // The second button was selected by code and never pressed. Submitting it mustn't reach its
    // click handlers.
    UiEvents::Submit(&second->Owner());
    EXPECT_TRUE(TakeHeard().empty());
    // A tap on empty ground clears the selection, and so does switching off the selected object
    // further down.
    Tap({500, 500});
    EXPECT_FALSE(UiEvents::Selected());
    second->Select();
    second->Owner().SetActive(false);
    EXPECT_FALSE(UiEvents::Selected());
}

TEST_F(UiEventsTests, TriggersPassOnWhatTheyHaveNoCallFor) {
    auto popup = Panel("Popup", {0, 0, 500, 500});
    Watch<ClickWitness>(popup);
    auto icon = Panel("Icon", {0, 0, 100, 100}, popup);
    auto trigger = icon->Add<PointerTrigger>();
    // The call names its target, the method and the argument as text. All other lists of the
    // trigger stay empty.
    trigger->DragBegan.Calls = {{popup, "SetActive", "false", {}, {}}};
    Tap({50, 50});
    // The trigger could take a click, but it has no call for it, so the click goes on to the
    // parent as if the trigger weren't there.
    EXPECT_EQ(TakeHeard(), (Heard{"Popup Click"}));
    Feed(PointerAction::Down, {50, 50});
    // Forty units are enough to begin a drag, for which there is a call.
    Feed(PointerAction::Move, {90, 50});
    EXPECT_FALSE(popup->IsActive());
}

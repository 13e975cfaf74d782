/*
 * Turns queued pointer input into enter, exit, press, click, drag and scroll calls on interface
 * objects, and keeps the one selected object. Feed only stores input; Deliver first looks again
 * under the known pointers and then handles the stored input in order. Handle moves the pointer,
 * which finds what lies under it, before it presses, scrolls or releases. The calls go out through
 * Tell, and state is mostly switched before them, because a handler may select or destroy things.
 */
#include "engine/ui/UiEvents.h"

#include "engine/draw/Screen.h"
#include "engine/object/Component.h"
#include "engine/object/Guard.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerTrigger.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiWalk.h"

namespace Engine {

namespace {

struct Pointer {
    PointerEvent Event;
    Ref<Object> Entered;    // who got "enter"
    Ref<Object> Clickable;  // who gets the click, if the pointer comes up there
    bool IsDown = false;
    // Set by a press and lost as soon as a drag begins.
    bool MayClick = false;
    bool IsOver = false;
    bool IsGone = false;  // a finger that left the screen
};

// Held by shared_ptr, so adding a pointer doesn't move one that a caller has a reference to.
std::vector<std::shared_ptr<Pointer>> pointers;
std::vector<PointerInput> pending;
Ref<Object> selected;

// The components on this object that handle a kind of event.
template <class Handler>
std::vector<std::pair<Ref<Component>, Handler*>> HandlersOn(const Object& object) {
    std::vector<std::pair<Ref<Component>, Handler*>> handlers;
    if (!object.IsActiveInHierarchy()) return handlers;
    for (Component* component : object.Components()) {
        auto* handler = component->IsEnabled() ? dynamic_cast<Handler*>(component) : nullptr;
        if (!handler) continue;
        const auto* trigger = dynamic_cast<const PointerTrigger*>(component);
        // A PointerTrigger counts only for the kinds of event it says it handles; otherwise it
        // would stop the climb in NearestHandler for the rest.
        if (!trigger || trigger->Handles(typeid(Handler))) handlers.emplace_back(component, handler);
    }
    return handlers;
}

template <class Handler>
Ref<Object> NearestHandler(Ref<Object> object) {
    // Climbs through the parents, so a click on a label inside a button reaches the button.
    for (; object; object = object->Parent())
        if (!HandlersOn<Handler>(*object).empty()) return object;
    return {};
}

// Any of them may destroy its object or change the scene.
template <class Handler, class... Arguments>
bool Tell(Ref<Object> object, void (Handler::*method)(Arguments...), const std::type_identity_t<Arguments>&... arguments) {
    if (!object) return false;
    // The list is made before the first call, and each component is checked again at its turn, as
    // an earlier handler may have destroyed it.
    const auto handlers = HandlersOn<Handler>(*object);
    for (const auto& [component, handler] : handlers)
        if (component)
            Guard([&, handler = handler] { (handler->*method)(arguments...); },
                [&, component = component] { return PlaceOf(*component, "interface event"); });
    return !handlers.empty();
}

Pointer& PointerOf(int id) {
    for (const auto& pointer : pointers)
        if (pointer->Event.Pointer == id) return *pointer;
    pointers.push_back(std::make_shared<Pointer>());
    pointers.back()->Event.Pointer = id;
    return *pointers.back();
}

void Enter(Pointer& pointer, Ref<Object> hit) {
    // Someone who handles only one of the two still needs it.
    auto entered = NearestHandler<PointerEnterHandler>(hit);
    // The deeper of the two is taken: an object that handles only exit, inside one that handles
    // enter, becomes the entered one.
    if (const auto exited = NearestHandler<PointerExitHandler>(hit); exited && (!entered || exited->IsBelow(*entered))) entered = exited;
    if (entered == pointer.Entered) return;
    // Switched before the calls, so a handler that leads back here doesn't cause the same exit
    // twice.
    const auto left = std::exchange(pointer.Entered, entered);
    Tell(left, &PointerExitHandler::OnPointerExit, pointer.Event);
    Tell(entered, &PointerEnterHandler::OnPointerEnter, pointer.Event);
}

// A fingertip covers 7 mm, on a phone about a tenth of the screen's short side. What can be pressed and is smaller is met by everything
// within that width and height around its middle, unless something else lies there that can be pressed.
Ref<Graphic> GraphicUnderFinger(Vector2 point) {
    const Ref<Graphic> hit = UiWalk::GraphicAt(point);
    if (hit && NearestHandler<PointerClickHandler>(&hit->Owner())) return hit;
    // Half the fingertip, as it is measured from the middle: a short side of 1080 pixels gives
    // about 56 each way.
    const float reach = std::min(Screen::Size().X, Screen::Size().Y) * 0.052f;
    Graphic* nearest = nullptr;
    float least = 0;
    UiWalk::Visit([&](Graphic& graphic, const UiContext& context) {
        if (hit == &graphic) nearest = nullptr;  // all before lies beneath it
        if (!context.TakesHits || !graphic.IsHitTarget()) return;
        const Rect bounds = graphic.Rectangle().WorldBounds();
        const Vector2 away = point - bounds.Center();
        // A graphic larger than the reach is met within its own bounds: one 40 wide is met up to
        // 56 from its middle, one 200 wide up to 100.
        if (std::abs(away.X) > std::max(reach, bounds.Width / 2) || std::abs(away.Y) > std::max(reach, bounds.Height / 2)) return;
        // A middle outside the clip rules out what has been scrolled from view. The handler must
        // be on the graphic's own object, not on a parent.
        if (!context.Clip.Contains(bounds.Center()) || HandlersOn<PointerClickHandler>(graphic.Owner()).empty()) return;
        if (nearest && away.SquaredLength() >= least) return;
        nearest = &graphic;
        least = away.SquaredLength();
    });
    return nearest ? Ref<Graphic>(nearest) : hit;
}

void LookUnder(Pointer& pointer) {
    // A mouse is exact, and a drag in progress needs what truly lies under the finger.
    const bool mayTap = pointer.Event.Pointer != UiEvents::Mouse && !pointer.Event.IsDragging;
    const auto graphic = mayTap ? GraphicUnderFinger(pointer.Event.Position) : UiWalk::GraphicAt(pointer.Event.Position);
    pointer.Event.Hit = graphic ? &graphic->Owner() : nullptr;
    pointer.IsOver = static_cast<bool>(graphic);
    Enter(pointer, pointer.Event.Hit);
}

void Move(Pointer& pointer, Vector2 position) {
    PointerEvent& event = pointer.Event;
    event.Delta = position - event.Position;
    event.Position = position;
    LookUnder(pointer);
    // With nobody to drag, MayClick stays set however far the pointer moves, and the click depends
    // on where it comes up.
    if (!pointer.IsDown || !event.Dragged || event.Delta == Vector2{}) return;
    if (!event.IsDragging) {
        // A finger is never quite still: about 1 % of the screen's short side is no drag yet.
        const Vector2 screen = Screen::Size();
        // Measured from the press, not from the last move, so slow movement adds up. A short side
        // of 1080 pixels gives 10.8.
        if (Vector2::Distance(position, event.PressPosition) < std::min(screen.X, screen.Y) * 0.01f) return;
        event.IsDragging = true;
        pointer.MayClick = false;
        // A button inside a list comes up when the list begins to move.
        if (event.Pressed != event.Dragged) Tell(std::exchange(event.Pressed, nullptr), &PointerUpHandler::OnPointerUp, event);
        Tell(event.Dragged, &BeginDragHandler::OnBeginDrag, event);
    }
    // Also follows OnBeginDrag at once, with the delta of this move only, not the whole way from
    // the press.
    Tell(event.Dragged, &DragHandler::OnDrag, event);
}

void Press(Pointer& pointer) {
    PointerEvent& event = pointer.Event;
    pointer.IsDown = pointer.MayClick = true;
    event.PressPosition = event.Position;
    event.IsDragging = false;
    const auto hit = event.Hit;
    // Done before OnPointerDown, in which a control may select itself. A press inside the selected
    // object leaves the selection alone.
    if (NearestHandler<SelectHandler>(hit) != selected) UiEvents::Select(nullptr);
    pointer.Clickable = NearestHandler<PointerClickHandler>(hit);
    event.Dragged = NearestHandler<DragHandler>(hit);
    // Whichever handler lies deeper gets the drag, even if it handles only its beginning.
    if (const auto begins = NearestHandler<BeginDragHandler>(hit); begins && (!event.Dragged || begins->IsBelow(*event.Dragged)))
        event.Dragged = begins;
    const auto pressed = NearestHandler<PointerDownHandler>(hit);
    // An object that handles clicks but no press stands in here, so it still gets OnPointerUp if
    // it handles that.
    event.Pressed = pressed ? pressed : pointer.Clickable;
    Tell(pressed, &PointerDownHandler::OnPointerDown, event);
    Tell(NearestHandler<PotentialDragHandler>(hit), &PotentialDragHandler::OnPotentialDrag, event);
}

void Release(Pointer& pointer) {
    // Releasing a pointer that isn't down does nothing.
    if (!std::exchange(pointer.IsDown, false)) return;
    PointerEvent& event = pointer.Event;
    // Looked up before OnPointerUp, whose handler may change the objects. It must match the object
    // found at the press: going down on one button and up on another clicks neither.
    const auto clicked = pointer.MayClick ? NearestHandler<PointerClickHandler>(event.Hit) : nullptr;
    Tell(event.Pressed, &PointerUpHandler::OnPointerUp, event);
    if (clicked && clicked == pointer.Clickable) Tell(clicked, &PointerClickHandler::OnPointerClick, event);
    if (event.IsDragging) Tell(event.Dragged, &EndDragHandler::OnEndDrag, event);
    event.IsDragging = false;
    event.Pressed = event.Dragged = pointer.Clickable = nullptr;
}

void Handle(const PointerInput& input) {
    Pointer& pointer = PointerOf(input.Pointer);
    const bool isNew = !pointer.IsDown && input.Pointer != UiEvents::Mouse && input.Action == PointerAction::Down;
    // A new finger has no earlier place; without this its first delta would be the jump from the
    // old or default position.
    if (isNew) pointer.Event.Position = input.Position;
    // The same finger number may come back before Deliver has removed the pointer that left.
    pointer.IsGone = false;
    Move(pointer, input.Position);
    switch (input.Action) {
        case PointerAction::Move: return;
        case PointerAction::Down: return Press(pointer);
        case PointerAction::Scroll:
            pointer.Event.Scroll = input.Scroll;
            Tell(NearestHandler<ScrollHandler>(pointer.Event.Hit), &ScrollHandler::OnScroll, pointer.Event);
            // Cleared, as the same event is passed on to later calls.
            pointer.Event.Scroll = {};
            return;
        case PointerAction::Cancel:
            // It has left everything before it comes up: nobody must take that for the player's wish.
            pointer.Event.Hit = nullptr;
            Enter(pointer, nullptr);
            [[fallthrough]];
        case PointerAction::Up:
            Release(pointer);
            // A mouse still rests over things when its button comes up; a finger is gone and must
            // leave them.
            if (input.Pointer == UiEvents::Mouse) return;
            // The entry stays until the next Deliver, so IsPointerOver can still answer for a
            // finger just lifted.
            pointer.IsGone = true;
            Enter(pointer, nullptr);
    }
}

}

void UiEvents::Feed(const PointerInput& input) { pending.push_back(input); }

void UiEvents::Deliver() {
    std::erase_if(pointers, [](const auto& pointer) { return pointer->IsGone; });
    // Things move under a pointer that rests.
    const auto resting = pointers;
    // Goes over a copy, which keeps the pointers alive if a handler changes the list.
    for (const auto& pointer : resting) {
        pointer->Event.Delta = {};
        LookUnder(*pointer);
    }
    // The queue is emptied first, so input fed by a handler waits for the next Deliver.
    for (const PointerInput& input : std::exchange(pending, {})) Handle(input);
}

Ref<Object> UiEvents::Selected() { return selected; }

void UiEvents::Select(Ref<Object> object) {
    if (object == selected) return;
    // Switched before the calls, so OnDeselected already sees the new selection through Selected.
    const auto before = std::exchange(selected, object);
    Tell(before, &SelectHandler::OnDeselected);
    // A listener may have selected something else meanwhile.
    if (selected == object) Tell(object, &SelectHandler::OnSelected);
}

// True if the object had a handler for it, whatever that handler did.
bool UiEvents::Submit(Ref<Object> object) { return Tell(object, &SubmitHandler::OnSubmit); }
bool UiEvents::Cancel(Ref<Object> object) { return Tell(object, &CancelHandler::OnCancel); }

bool UiEvents::IsPointerOver(int id) {
    return std::any_of(
        pointers.begin(), pointers.end(), [id](const auto& pointer) { return pointer->Event.Pointer == id && pointer->IsOver; });
}

bool UiEvents::IsAnyPointerOver() {
    return std::any_of(pointers.begin(), pointers.end(), [](const auto& pointer) { return pointer->IsOver; });
}

Ref<Object> UiEvents::ObjectAt(Vector2 screenPoint) {
    const auto graphic = UiWalk::GraphicAt(screenPoint);
    return graphic ? &graphic->Owner() : nullptr;
}

void UiEvents::Reset() {
    // No exit, up or deselect is sent; the state is simply dropped.
    pointers.clear();
    pending.clear();
    selected = nullptr;
}

Vector2 PointerEvent::ViewportPosition() const {
    const Vector2 screen = Screen::Size();
    // A fraction of the screen: X 540 on a width of 1080 gives 0.5.
    return {Position.X / screen.X, Position.Y / screen.Y};
}

}

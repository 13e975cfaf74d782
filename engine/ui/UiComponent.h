#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

namespace Engine {

class Canvas;
class Graphic;
struct PictureLook;
class RectTransform;

enum class Axis { Horizontal, Vertical };

// What holds for an element because of itself and all that stands above it.
struct UiContext {
    float Alpha = 1;
    bool IsInteractable = true;
    bool TakesHits = true;
    float PixelsPerUnit = 1;    // of the canvas, whatever moves or grows on it
    float SmallestLetters = 0;  // that can be read there
    // Nothing outside is drawn or hit; in screen pixels.
    Rect Clip{-1e9f, -1e9f, 2e9f, 2e9f};
};

// How much room an element wants along one axis. A number below 0 is no opinion; the higher priority is heard first.
struct RoomWish {
    float Minimum = -1, Preferred = -1, Flexible = -1;
    int Priority = 0;
};

// A part of the interface: a component on an object with a rectangle, which is added by itself when it is missing. The engine
// asks it about drawing, hits and layout; a part overrides what concerns it.
class UiComponent : public Component {
public:
    RectTransform& Rectangle() const { return *_rectangle; }
    // False in a template, whose objects never come to life.
    bool IsBuilt() const { return static_cast<bool>(_rectangle); }
    // What groups and masks above, and those on this object, allow.
    UiContext Context() const;

protected:
    friend class Layout;
    friend class RectTransform;
    friend class UiWalk;

    void OnBuilt() override;  // a derived class calls its base's first

    // The rectangle's size or pivot changed.
    virtual void OnRectChanged() {}
    // A group above was switched, or the object was moved below another parent.
    virtual void OnContextChanged() {}
    // Changes what holds for this object and all below it.
    virtual void Narrow(UiContext& /*context*/) const {}

    // Changes how the picture on the same object is drawn.
    virtual void ChangeLook(PictureLook& /*look*/) const {}
    virtual const Canvas* AsCanvas() const { return nullptr; }
    virtual Graphic* AsGraphic() { return nullptr; }

    // Layout, one axis after the other, so that a height may depend on a width. Children have been measured before. Only asked of
    // elements with a part that needs layout.
    virtual void Measure(Axis) {}
    virtual RoomWish Wish(Axis) const { return {}; }
    // Sets the size of its own rectangle.
    virtual void FitItself(Axis) {}
    // Places the children; the own size is final.
    virtual void Arrange(Axis) {}
    virtual bool ArrangesChildren() const { return false; }
    // Has something to do in a layout pass.
    virtual bool NeedsLayout() const { return ArrangesChildren(); }
    // True for an element that its parent's group leaves alone.
    virtual bool StandsOutsideLayout() const { return false; }

    // Asks for a new layout of everything that depends on this element.
    void MarkLayout();
    // What Narrow says has changed.
    void TellContextChanged();

private:
    Ref<RectTransform> _rectangle;
};

}

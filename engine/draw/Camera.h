#pragma once
#include "engine/draw/Volume.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "engine/scene/LayerMask.h"

namespace Engine {

class DrawList;
class RenderTexture;
struct Matrix;

// Looks at the world from its object's place and draws what it sees, onto the screen or into a texture. Three kinds of points:
// of the world; of the screen, in pixels from the lower left corner; of the viewport, 0..1 across what this camera draws.
class Camera : public Component {
public:
    // Half the height that it sees, in world units.
    float OrthographicSize() const { return _orthographicSize; }
    void SetOrthographicSize(float size) { _orthographicSize = size; }
    // The part of the screen, or of its texture, that it fills: 0..1.
    const Rect& Viewport() const { return _viewport; }
    void SetViewport(const Rect& viewport) { _viewport = viewport; }
    // The same in pixels.
    Rect PixelArea() const;
    int PixelWidth() const { return static_cast<int>(PixelArea().Width); }
    int PixelHeight() const { return static_cast<int>(PixelArea().Height); }
    float Aspect() const;
    // The part of the world that it sees, if it stands upright.
    Rect WorldArea() const;

    // What it draws.
    LayerMask Layers() const { return _layers; }
    void SetLayers(LayerMask layers) { _layers = layers; }
    // Cameras with lower numbers draw first.
    int Order() const { return _order; }
    void SetOrder(int order) { _order = order; }
    Color Background() const { return _background; }
    void SetBackground(const Color& color) { _background = color; }
    // None: the screen.
    const Shared<RenderTexture>& Target() const { return _target; }
    void SetTarget(Shared<RenderTexture> target);

    // The depth of viewport and screen points is the distance from the camera.
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 point) const;
    Vector3 ViewportToScreen(Vector3 point) const;

    // Virtual cameras place it, also while it is switched off.
    bool FollowsVirtualCameras() const { return _followsVirtualCameras; }
    void SetFollowsVirtualCameras(bool follows) { _followsVirtualCameras = follows; }
    static std::vector<Ref<Camera>> Followers();

    // Takes on what its volumes say now; it does so by itself when it is switched on.
    void RefreshVolumes();
    const CameraLook& Look() const { return _look; }

    // Draws, whether it is switched on or not; also from a listener of BeforeDrawing. In a hidden game textures are drawn when somebody
    // needs them, at the latest before their camera goes.
    void Render();
    // Before each camera draws; also without a screen.
    static Event<Ref<Camera>> BeforeDrawing;

    // The first one switched on whose object has the tag "MainCamera"; none without one.
    static Ref<Camera> Main();
    // Those switched on, in drawing order: first those that draw textures for the others.
    static std::vector<Ref<Camera>> InDrawingOrder();

protected:
    void OnBuilt() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDeactivating() override { DrawOwed(); }

private:
    friend class Drawing;
    friend class Graphics;
    bool TellListeners();
    void DrawOwed();
    static void DrawAllOwed();
    void Draw();
    Matrix View() const;
    void DrawWithLook(DrawList& list, const RenderTexture& target, const Rect& pixels);

    float _orthographicSize = 5;
    Rect _viewport{0, 0, 1, 1};
    LayerMask _layers = LayerMask::Everything();
    int _order = 0;
    Color _background = Color::Black;
    bool _keepsBackground = false;  // draws over what is there already
    bool _followsVirtualCameras = false;
    bool _owesPicture = false;
    Shared<RenderTexture> _target;
    CameraLook _look;
    Shared<RenderTexture> _rawPicture;  // before its look is put on

    REFLECTED
};

}

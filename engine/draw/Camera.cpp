/*
 * Turns an object's place and turn into a view of the world, converts points between world,
 * viewport and screen, and draws what the view holds. Render tells the listeners first and then
 * draws, or only notes in _owesPicture that a texture is still to be drawn. Owed textures are made
 * up for when a watched picture is drawn, when the target changes or when the camera goes. Draw
 * collects the scene in a DrawList and sends it straight to the target, or through DrawWithLook if
 * the volumes ask for a look.
 */
#include "engine/draw/Camera.h"

#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Material.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/SceneView.h"
#include "engine/draw/Screen.h"
#include "engine/object/Guard.h"
#include "engine/object/JobPool.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Engine::Camera, Engine::Component)
    FIELD(_orthographicSize)
    FIELD(_viewport)
    FIELD(_layers)
    FIELD(_order)
    FIELD(_background)
    FIELD(_keepsBackground)
    FIELD(_followsVirtualCameras)
END

namespace Engine {

static std::vector<Ref<Camera>> cameras;  // those switched on
static std::vector<Ref<Camera>> allCameras;

Event<Ref<Camera>> Camera::BeforeDrawing;

void Camera::OnBuilt() {
    // Cameras that are gone leave empty references behind, which are swept out only here. Whoever
    // walks through allCameras must therefore test each one.
    std::erase_if(allCameras, [](const auto& camera) { return !camera; });
    allCameras.emplace_back(this);
}
void Camera::OnEnabled() {
    cameras.emplace_back(this);
    RefreshVolumes();
}
void Camera::OnDisabled() {
    DrawOwed();
    std::erase(cameras, Ref<Camera>(this));
}
void Camera::SetTarget(Shared<RenderTexture> target) {
    // Draw reads _target, so a picture owed to the old texture has to be drawn before the new one
    // takes its place.
    if (target != _target) DrawOwed();
    _target = std::move(target);
}

std::vector<Ref<Camera>> Camera::Followers() {
    std::vector<Ref<Camera>> followers;
    for (const auto& camera : allCameras)
        if (camera && camera->_followsVirtualCameras) followers.push_back(camera);
    return followers;
}

Ref<Camera> Camera::Main() {
    const auto found =
        std::find_if(cameras.begin(), cameras.end(), [](const auto& camera) { return camera->Owner().Tag() == "MainCamera"; });
    return found != cameras.end() ? *found : Ref<Camera>();
}

std::vector<Ref<Camera>> Camera::InDrawingOrder() {
    auto sorted = cameras;
    // False sorts before true, so a camera with a texture comes before those for the screen,
    // whatever their orders. Equal keys keep the order in which the cameras were switched on.
    const auto key = [](const auto& camera) { return std::pair(!camera->_target, camera->_order); };
    std::stable_sort(sorted.begin(), sorted.end(), [&](const auto& a, const auto& b) { return key(a) < key(b); });
    return sorted;
}

// --- areas and points ---

Rect Camera::PixelArea() const {
    const Vector2 whole = _target ? _target->Size() : Screen::Size();
    // The edges are rounded, not the size, so neighbouring viewports meet without gap or overlap.
    // With 1001 pixels, the left half runs from 0 to 501 and the right half from 501 to 1001, 500
    // wide.
    const float left = std::round(_viewport.X * whole.X), bottom = std::round(_viewport.Y * whole.Y);
    return {left, bottom, std::round(_viewport.Right() * whole.X) - left, std::round(_viewport.Top() * whole.Y) - bottom};
}

float Camera::Aspect() const {
    const Rect area = PixelArea();
    return area.Height > 0 ? area.Width / area.Height : 1;
}

Rect Camera::WorldArea() const {
    const Vector2 center = Owner().Position();
    const Vector2 half{_orthographicSize * Aspect(), _orthographicSize};
    return {center.X - half.X, center.Y - half.Y, half.X * 2, half.Y * 2};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
    // Moves 0..1 to -1..1 and stretches it to the seen half sizes. With size 5 and aspect 1.6, the
    // point (1, 1) lies 8 to the right of the camera and 5 above it, before its rotation is
    // applied.
    const Vector3 seen{(point.X * 2 - 1) * _orthographicSize * Aspect(), (point.Y * 2 - 1) * _orthographicSize, point.Z};
    return Owner().Position() + Owner().Rotation() * seen;
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    // Undoes ViewportToWorld in reverse order: first the position, then the rotation, then the
    // scale.
    const Vector3 seen = Owner().Rotation().Inverse() * (point - Owner().Position());
    return {(seen.X / (_orthographicSize * Aspect()) + 1) / 2, (seen.Y / _orthographicSize + 1) / 2, seen.Z};
}

Vector3 Camera::ScreenToViewport(Vector3 point) const {
    const Rect area = PixelArea();
    return {(point.X - area.X) / area.Width, (point.Y - area.Y) / area.Height, point.Z};
}

Vector3 Camera::ViewportToScreen(Vector3 point) const {
    const Rect area = PixelArea();
    return {area.X + point.X * area.Width, area.Y + point.Y * area.Height, point.Z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const { return ViewportToWorld(ScreenToViewport(point)); }
Vector3 Camera::WorldToScreen(Vector3 point) const { return ViewportToScreen(WorldToViewport(point)); }

// --- drawing ---

Matrix Camera::View() const {
    // The object's own scale is left out, so that scaling it doesn't change what the camera sees.
    // The factors below then bring the seen half width and half height to 1.
    const Matrix toCamera = Matrix::Of(Owner().Position(), Owner().Rotation(), {1, 1, 1}).Inverse();
    return Matrix{{1 / (_orthographicSize * Aspect()), 0, 0}, {0, 1 / _orthographicSize, 0}, {0, 0, 1}, {}} * toCamera;
}

bool Camera::TellListeners() {
    // A listener may destroy this camera. The reference shows it afterwards, and Render must then
    // touch no member any more.
    const Ref<Camera> self(this);
    Guard([&] { BeforeDrawing.Invoke(self); }, [] { return "a listener of Camera::BeforeDrawing"; });
    return static_cast<bool>(self);
}

void Camera::Render() {
    if (!TellListeners()) return;
    if (_target && !Screen::Picture().IsWatched()) _owesPicture = true;
    else Draw();
}

void Camera::DrawOwed() {
    if (_owesPicture) Draw();
}

void Camera::DrawAllOwed() {
    for (const auto& camera : allCameras)
        if (camera) camera->DrawOwed();
}

// Nobody runs an eighth of a screen in less time; what is farther away would take memory for nothing.
static constexpr int FramesBetweenLooksAhead = 10;

void Camera::Draw() {
    // Returns before the flag is cleared, so an owed picture stays owed until the graphics are up.
    if (!Graphics::IsUp()) return;
    const RenderTexture& target = _target ? *_target : Screen::Picture();
    // Cleared before DrawAllOwed, which would otherwise come back to this same camera without end.
    _owesPicture = false;
    // The scene may show textures that other cameras still owe. This has to happen before the
    // shared list below is filled, since those cameras use the same one.
    if (target.IsWatched()) DrawAllOwed();
    const Rect pixels = PixelArea();
    if (pixels.Width < 1 || pixels.Height < 1 || _orthographicSize <= 0) return;
    // What a turned camera sees lies inside the upright rectangle around it.
    Vector2 low = ViewportToWorld({0, 0}), high = low;
    for (const Vector3 corner : {Vector3{1, 0}, Vector3{0, 1}, Vector3{1, 1}}) {
        const Vector2 point = ViewportToWorld(corner);
        low = {std::min(low.X, point.X), std::min(low.Y, point.Y)};
        high = {std::max(high.X, point.X), std::max(high.Y, point.Y)};
    }
    // Shared by all cameras and kept between frames, so that its memory is used again.
    static DrawList list;
    list.Clear();
    const Rect seen{low.X, low.Y, high.X - low.X, high.Y - low.Y};
    SceneView::Draw(list, seen, _layers);
    if (_look != CameraLook{} && target.IsWatched()) DrawWithLook(list, target, pixels);
    else {
        if (!_keepsBackground) Graphics::Clear(target, pixels, _background);
        Graphics::Draw(list, View(), target, pixels);
    }
    list.Clear();
    // Looking ahead is for the screen only, on every tenth frame, and only if there are threads.
    // The wider area reaches an eighth of the seen width beyond it: 2 units if 16 are seen.
    if (_target || !JobPool::HasThreads() || Time::FrameNumber() % FramesBetweenLooksAhead != 0) return;
    SceneView::DrawAround(list, seen, seen.Width / 8, _layers);
    Graphics::Expect(list, View(), pixels);
    list.Clear();
}

// --- its look ---

void Camera::RefreshVolumes() { _look = Volume::LookOf(*this); }

// The table is as high as it has steps and as wide as their square: 16 steps make 256 by 16
// texels. A blue of 0.5 then falls at 7.5, halfway between the squares 7 and 8, which are mixed.
// The vignette starts at 0.3 of the way from the middle to a corner and is strongest in the
// corners: an intensity of 0.5 gives 0.8 of its colour there.
static constexpr const char* LookCode = R"(
uniform float _Exposure, _Vignette, _TableSize, _TableShare;
uniform vec4 _VignetteColor;
uniform sampler2D _Table;

// The table holds a square for each of its steps of blue, side by side; red runs to the right in each, green upwards.
vec3 InTable(vec3 color) {
    vec3 place = clamp(color, 0.0, 1.0) * (_TableSize - 1.0);
    float slice = floor(place.b);
    vec2 at = vec2((slice * _TableSize + place.r + 0.5) / (_TableSize * _TableSize), (place.g + 0.5) / _TableSize);
    vec2 next = at + vec2(slice < _TableSize - 1.0 ? 1.0 / _TableSize : 0.0, 0.0);
    return mix(texture(_Table, at).rgb, texture(_Table, next).rgb, place.b - slice);
}

vec4 Shade(vec2 source, vec4 color) {
    vec4 texel = texture(_MainTex, source);
    vec3 light = texel.rgb * _Exposure;
    if (_TableShare > 0.0) light = mix(light, InTable(light) * texel.a, _TableShare);
    float edge = smoothstep(0.3, 1.0, length(source - 0.5) * 1.4142);
    return vec4(mix(light, _VignetteColor.rgb * texel.a, clamp(edge * _Vignette * 1.6, 0.0, 1.0)), texel.a);
}
)";

void Camera::DrawWithLook(DrawList& list, const RenderTexture& target, const Rect& pixels) {
    const int width = static_cast<int>(pixels.Width), height = static_cast<int>(pixels.Height);
    // Made anew only when the size in pixels changes, not for each frame.
    if (!_rawPicture || _rawPicture->Width() != width || _rawPicture->Height() != height)
        _rawPicture = std::make_shared<RenderTexture>(width, height);
    const Rect whole{0, 0, pixels.Width, pixels.Height};
    // With a kept background the raw picture starts empty, so that what the target already holds
    // shows through where nothing was drawn.
    Graphics::Clear(*_rawPicture, whole, _keepsBackground ? Color::Clear : _background);
    Graphics::Draw(list, View(), *_rawPicture, whole);

    static const Asset<Shader> shader(std::make_shared<Shader>(LookCode));
    Material material(shader);
    // Exposure counts steps of light, while colours are stored as the eye sees them.
    material.SetFloat("_Exposure", std::exp2(_look.Exposure / 2.2f));
    material.SetFloat("_Vignette", _look.VignetteIntensity);
    material.SetColor("_VignetteColor", _look.VignetteColor);
    material.SetTexture("_Table", _look.Table);
    material.SetFloat("_TableSize", _look.Table ? static_cast<float>(_look.Table->Height()) : 0);
    material.SetFloat("_TableShare", _look.Table ? _look.TableContribution : 0);
    // The scene is in the raw picture by now; the same list carries just the one quad from here
    // on.
    list.Clear();
    // The list keeps only a pointer to this local material. Draw clears the list right after this
    // method returns, which drops it.
    list.SetMaterial(&material);
    // From -1 to 1 both ways, the range to which View brings the seen area, so the quad fills all
    // of it.
    list.AddQuad(_rawPicture.Get(), {-1, -1, 2, 2}, {0, 0, 1, 1}, Color::White);
    if (!_keepsBackground) Graphics::Clear(target, pixels, Color::Clear);
    Graphics::Draw(list, {}, target, pixels);
}

}

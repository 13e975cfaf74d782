/*
 * Runs the drawing phase of a frame and the upkeep after it. DrawFrame blackens the screen
 * picture, lets the cameras render, paints the registered painters on top, shows the result, ends
 * the card's frame and then looks for pictures to let go. Install has to come first, since it
 * empties the list that AddPainter fills and hooks DrawFrame into the loop.
 */
#include "engine/draw/Drawing.h"

#include "engine/draw/Camera.h"
#include "engine/draw/CullingGroup.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/FogOfWar.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/PictureStore.h"
#include "engine/draw/Screen.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Guard.h"
#include "engine/object/Loop.h"
#include "engine/object/Memory.h"
#include "engine/object/Scene.h"
#include "engine/object/Time.h"
#include "engine/scene/SceneLoader.h"

namespace Engine {

static std::vector<Drawing::Painter> painters;

static void ClearScreen() { Graphics::Clear(Screen::Picture(), {0, 0, Screen::Size().X, Screen::Size().Y}, Color::Black); }

static void PaintOverCameras() {
    static DrawList list;
    list.Clear();
    for (const auto painter : painters) Guard([painter] { painter(list); }, [] { return "a painter"; });
    const Vector2 size = Screen::Size();
    // Maps pixels to the card's range of -1 to 1: on a screen 1920 wide, x = 960 becomes 960 * 2 /
    // 1920 - 1 = 0.
    Graphics::Draw(list, {{2 / size.X, 0}, {0, 2 / size.Y}, {}, {-1, -1}}, Screen::Picture(), {0, 0, size.X, size.Y});
    list.Clear();
}

// Much of what a new scene names is never seen, or not before a menu opens; some is asked for later, and not seen either.
static void ForgetWhatIsntSeen() {
    static constexpr double SecondsToBeDrawn = 3, SecondsBetweenLooks = 10;
    static double nextLook = 0;
    const double now = Time::RealSinceStart();
    // Each frame of loading puts the next look three seconds ahead. If loading ends at second 20,
    // the looks come at about 23, 33 and 43.
    if (SceneLoader::IsLoading()) nextLook = now + SecondsToBeDrawn;
    else PictureStore::ForgetCutPages();
    if (now < nextLook) return;
    nextLook = now + SecondsBetweenLooks;
    PictureStore::ForgetUndrawn();
    // It takes some frames' time: once for each world, not with every piece of scenery that comes beside it.
    static const Scene* tidied;
    if (tidied != &Scene::Active()) {
        Graphics::ReleaseCompiler();
        Memory::GiveBackFreed();
    }
    tidied = &Scene::Active();
}

void Drawing::DrawFrame() {
    ClearScreen();
    // Listeners may switch cameras off.
    for (const auto& camera : Camera::InDrawingOrder())
        if (camera && camera->IsActiveAndEnabled()) Guard([&] { camera->Render(); }, [] { return "a camera"; });
    // The cameras are asked to render even without a card; the rest of the frame is skipped then.
    if (!Graphics::IsUp()) return;
    PaintOverCameras();
    Screen::Show();
    Graphics::EndFrame();
    ForgetWhatIsntSeen();
}

// Unlike DrawFrame, it repeats the layout first, leaves out cameras that have a target, and
// neither shows the picture nor ends the frame.
void Drawing::Redraw() {
    Loop::Repeat(Phase::Layout);
    ClearScreen();
    for (const auto& camera : Camera::InDrawingOrder())
        if (!camera->Target()) camera->Draw();
    PaintOverCameras();
}

void Drawing::AddPainter(Painter painter) { painters.push_back(painter); }

void Drawing::Install() {
    painters.clear();
    Camera::BeforeDrawing.Clear();
    Screen::Install();
    PictureStore::Install();
    VirtualCamera::Install();
    ParticleSystem::Install();
    CullingGroup::Install();
    FogTeam::Install();
    Loop::AddStep(Phase::Draw, &DrawFrame);
}

void Drawing::Uninstall() {
    painters.clear();
    PictureStore::Uninstall();
    Screen::Uninstall();
}

}

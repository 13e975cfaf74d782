#include "engine/draw/Drawing.h"

#include "engine/draw/Camera.h"
#include "engine/draw/CullingGroup.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/PictureStore.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Screen.h"
#include "engine/draw/VirtualCamera.h"
#include "engine/object/Guard.h"
#include "engine/object/Loop.h"

namespace Engine {

static std::vector<Drawing::Painter> painters;

static void DrawFrame() {
    const RenderTexture& screen = Screen::Picture();
    const Rect whole{0, 0, Screen::Size().X, Screen::Size().Y};
    Graphics::Clear(screen, whole, Color::Black);
    // Listeners may switch cameras off.
    for (const auto& camera : Camera::InDrawingOrder())
        if (camera && camera->IsActiveAndEnabled()) camera->Render();
    if (!Graphics::IsUp()) return;

    static DrawList list;
    list.Clear();
    for (const auto painter : painters) Guard([painter] { painter(list); }, [] { return "a painter"; });
    const Matrix pixels{{2 / whole.Width, 0}, {0, 2 / whole.Height}, {}, {-1, -1}};
    Graphics::Draw(list, pixels, screen, whole);
    list.Clear();

    Screen::Show();
    Graphics::EndFrame();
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
    Loop::AddStep(Phase::Draw, &DrawFrame);
}

void Drawing::Uninstall() {
    painters.clear();
    PictureStore::Uninstall();
    Screen::Uninstall();
}

}

/*
 * Puts a loaded picture on the sprite renderer and takes it off again. Loads queue in _loads,
 * while _change numbers whatever is put on or taken off; after each wait the number is compared,
 * so that only the latest step touches the picture.
 */
#include "game/presentation/rig/ClothingPieceRenderer.h"

#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Error.h"
#include "engine/object/Guard.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"

REFLECT(Rig::ClothingPieceRenderer, Rig::AddressableRigPart)
    FIELD(_renderer)
END

namespace Rig {

void ClothingPieceRenderer::OnBuilt() {
    AddressableRigPart::OnBuilt();
    if (!_renderer) _renderer = Get<Engine::SpriteRenderer>();
}

void ClothingPieceRenderer::SetAlpha(float alpha) {
    if (_renderer) _renderer->SetAlpha(alpha);
}

Engine::Task<> ClothingPieceRenderer::LoadAssetReference(Reference assetReference, bool enableAfterLoad) {
    const auto turn = co_await _loads.Take();
    if (!turn || !_renderer) co_return;
    if (!assetReference || !assetReference->IsValid()) {
        UnloadAsset(true);
        co_return;
    }
    // Clothes that are changed for others stay on until those are there.
    const bool isChange = _renderer->Picture() && enableAfterLoad && lastHiddenDuringFrame == Engine::Time::FrameNumber();
    // Hide notes its frame, so an unload and a load within one frame count as a change, and the
    // old picture is shown again while the new one loads.
    if (isChange) Show();
    else Hide();
    // If this load is 5 and an unload makes it 6, the picture that arrives for 5 is dropped.
    const int number = ++_change;
    const auto request = assetReference->Request<Engine::Sprite>();
    co_await request;
    // Taken off before it came, it isn't worn any more.
    if (!_renderer || number != _change) co_return;
    _renderer->SetPicture(request.Result());
    if (!request.HasSucceeded())
        Engine::Errors::Report(Engine::ArgumentError(request.Error()), Engine::PlaceOf(*this, "LoadAssetReference"));
    if (enableAfterLoad && request.HasSucceeded()) Show();
    else Hide();
}

Engine::Task<> ClothingPieceRenderer::UnloadAsset(bool hide) {
    if (hide) Hide();
    // Stops the loads that still wait for a turn; the new number below outdates the one already
    // under way.
    _loads.CallOff();
    const int number = ++_change;
    const auto above = Owner().Parent();
    // Nobody sees the clothes of a figure that lies in its pool.
    if (above && above->IsActiveInHierarchy()) co_await Engine::Delay(1000);
    // A load that began during the delay has raised _change, and its picture must stay.
    if (_renderer && number == _change) _renderer->SetPicture(nullptr);
}

}

/*
 * Passes colour, opacity and drawing order on to the sprite renderers that make up small pieces of
 * a figure. The base class applies colour and alpha to whatever list a subclass returns from
 * Pictures(), while each subclass hands out the orders in its own SetupSorting. Empty references
 * are skipped on both paths.
 */
#include "game/presentation/rig/RigVisuals.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/object/Reflect.h"

REFLECT(Rig::RigVisual, Engine::Component)
END
REFLECT(Rig::BeardVisual, Rig::RigVisual)
    FIELD(_beard)
END
REFLECT(Rig::EyesVisual, Rig::RigVisual)
    FIELD(_eyes)
    FIELD(_iris)
END
REFLECT(Rig::FaceVisual, Rig::RigVisual)
    FIELD(_face)
END
REFLECT(Rig::HairVisual, Rig::RigVisual)
    FIELD(_behindHead)
    FIELD(_aboveHead)
END
REFLECT(Rig::MouthVisual, Rig::RigVisual)
    FIELD(_mouth)
END
REFLECT(Rig::NoseVisual, Rig::RigVisual)
    FIELD(_nose)
END
REFLECT(Rig::ScarVisual, Rig::RigVisual)
    FIELD(_scar)
END
REFLECT(Rig::WaistDetailsVisual, Rig::RigVisual)
    FIELD(_sprites)
END

namespace Rig {

void RigVisual::SetColor(const Engine::Color& color) {
    for (const auto& picture : Pictures())
        if (picture) picture->SetColor(color);
}
void RigVisual::SetAlpha(float alpha) {
    for (const auto& picture : Pictures())
        if (picture) picture->SetAlpha(alpha);
}

// Looked up anew on each call and never stored, so the field itself stays empty. The result is
// still null when there is no renderer beside it, which is why callers test it.
RigVisual::Picture RigVisual::Only(const Picture& field) const { return field ? field : Get<Engine::SpriteRenderer>(); }
void RigVisual::Sort(const Picture& picture, int order) {
    if (picture) picture->SetSortingOrder(order);
}

void EyesVisual::SetupSorting(int eyesOrder, int irisOrder) {
    Sort(_eyes, eyesOrder);
    Sort(_iris, irisOrder);
}
// Hides the one-colour SetColor of the base for whoever holds an EyesVisual. Called through a
// RigVisual, that one still paints eyes and iris alike.
void EyesVisual::SetColor(const Engine::Color& skinColor, const Engine::Color& irisColor) {
    SetSkinColor(skinColor);
    SetIrisColor(irisColor);
}
void EyesVisual::SetSkinColor(const Engine::Color& color) {
    if (_eyes) _eyes->SetColor(color);
}
void EyesVisual::SetIrisColor(const Engine::Color& color) {
    if (_iris) _iris->SetColor(color);
}

// Orders count up from each start: three pictures from 10 get 10, 11 and 12. An empty entry uses
// up its number too, so a long list behind the head needs a wide enough gap before the next order
// in use.
void HairVisual::SetupSorting(int behindHeadOrder, int aboveHeadOrder) {
    for (const auto& picture : _behindHead) Sort(picture, behindHeadOrder++);
    for (const auto& picture : _aboveHead) Sort(picture, aboveHeadOrder++);
}
// Works on a copy, so joining the two lists leaves the fields as they were.
std::vector<RigVisual::Picture> HairVisual::Pictures() const {
    auto pictures = _behindHead;
    pictures.insert(pictures.end(), _aboveHead.begin(), _aboveHead.end());
    return pictures;
}

void WaistDetailsVisual::SetupSorting(int order) {
    for (const auto& picture : _sprites) Sort(picture, order);
}

}

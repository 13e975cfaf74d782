/*
 * Binds each place on the head or body to its kind of visual and to its sorting orders. The
 * template base loads the visual and calls Sort after each load, and Sort passes the holder's
 * numbers on. So the orders belong to the place and outlast whatever hangs there.
 */
#pragma once
#include "game/presentation/rig/AddressablePrefabHolder.h"
#include "game/presentation/rig/RigVisuals.h"

namespace Rig {

// Where hair and the parts of a face hang on the rig, each with its place in the order of the figure's pictures.
class BeardHolder : public AddressablePrefabHolder<BeardVisual> {
private:
    // Runs again for each new visual, which therefore needs no order of its own.
    void Sort(BeardVisual& visual) const override { visual.SetupSorting(_beardOrder); }
    int _beardOrder = 0;

    REFLECTED
};

class EyesHolder : public AddressablePrefabHolder<EyesVisual> {
public:
    // Hides the SetColor with one colour that the base offers: eyes take skin and iris separately.
    // Sorting is renewed after a load but colours aren't, so they have to be given again once new
    // eyes are there.
    void SetColor(const Engine::Color& skinColor, const Engine::Color& irisColor) {
        if (Component()) Component()->SetColor(skinColor, irisColor);
    }
    void SetSkinColor(const Engine::Color& color) {
        if (Component()) Component()->SetSkinColor(color);
    }
    void SetIrisColor(const Engine::Color& color) {
        if (Component()) Component()->SetIrisColor(color);
    }

private:
    // Both are plain ints, so the compiler wouldn't notice if they were swapped.
    void Sort(EyesVisual& visual) const override { visual.SetupSorting(_eyesOrder, _irisOrder); }
    int _eyesOrder = 0, _irisOrder = 0;

    REFLECTED
};

// Also for tattoos.
class FaceHolder : public AddressablePrefabHolder<FaceVisual> {
private:
    void Sort(FaceVisual& visual) const override { visual.SetupSorting(_faceOrder); }
    int _faceOrder = 0;

    REFLECTED
};

class HairHolder : public AddressablePrefabHolder<HairVisual> {
private:
    // Hair takes two orders because one part of it is drawn behind the head and another above it.
    void Sort(HairVisual& visual) const override { visual.SetupSorting(_behindHeadOrder, _aboveHeadOrder); }
    int _behindHeadOrder = 0, _aboveHeadOrder = 0;

    REFLECTED
};

class MouthHolder : public AddressablePrefabHolder<MouthVisual> {
private:
    void Sort(MouthVisual& visual) const override { visual.SetupSorting(_mouthOrder); }
    int _mouthOrder = 0;

    REFLECTED
};

class NoseHolder : public AddressablePrefabHolder<NoseVisual> {
private:
    void Sort(NoseVisual& visual) const override { visual.SetupSorting(_noseOrder); }
    int _noseOrder = 0;

    REFLECTED
};

class ScarHolder : public AddressablePrefabHolder<ScarVisual> {
private:
    void Sort(ScarVisual& visual) const override { visual.SetupSorting(_scarOrder); }
    int _scarOrder = 0;

    REFLECTED
};

class WaistDetailsHolder : public AddressablePrefabHolder<WaistDetailsVisual> {
private:
    void Sort(WaistDetailsVisual& visual) const override { visual.SetupSorting(_order); }
    int _order = 0;

    REFLECTED
};

}

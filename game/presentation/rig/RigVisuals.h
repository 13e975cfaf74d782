#pragma once
#include "engine/object/Component.h"
#include "engine/object/Vector.h"

#include <vector>

namespace Engine {
class SpriteRenderer;
}

namespace Rig {

// What the small templates of hair and faces have at their root: pictures that get a colour and a place within the figure. One that
// has a single picture may leave its field out, and takes the renderer beside it.
class RigVisual : public Engine::Component {
public:
    void SetColor(const Engine::Color& color);
    void SetAlpha(float alpha);

protected:
    using Picture = Engine::Ref<Engine::SpriteRenderer>;
    virtual std::vector<Picture> Pictures() const = 0;
    // The field, or the renderer beside it.
    Picture Only(const Picture& field) const;
    static void Sort(const Picture& picture, int order);

    REFLECTED
};

class BeardVisual : public RigVisual {
public:
    void SetupSorting(int beardOrder) { Sort(Only(_beard), beardOrder); }

private:
    std::vector<Picture> Pictures() const override { return {Only(_beard)}; }
    Picture _beard;

    REFLECTED
};

class EyesVisual : public RigVisual {
public:
    void SetupSorting(int eyesOrder, int irisOrder);
    void SetColor(const Engine::Color& skinColor, const Engine::Color& irisColor);
    void SetSkinColor(const Engine::Color& color);
    void SetIrisColor(const Engine::Color& color);

private:
    std::vector<Picture> Pictures() const override { return {_eyes, _iris}; }
    Picture _eyes, _iris;

    REFLECTED
};

// Also a tattoo.
class FaceVisual : public RigVisual {
public:
    void SetupSorting(int faceOrder) { Sort(Only(_face), faceOrder); }

private:
    std::vector<Picture> Pictures() const override { return {Only(_face)}; }
    Picture _face;

    REFLECTED
};

// Each picture lies above the one before.
class HairVisual : public RigVisual {
public:
    void SetupSorting(int behindHeadOrder, int aboveHeadOrder);

private:
    std::vector<Picture> Pictures() const override;
    std::vector<Picture> _behindHead, _aboveHead;

    REFLECTED
};

class MouthVisual : public RigVisual {
public:
    void SetupSorting(int mouthOrder) { Sort(Only(_mouth), mouthOrder); }

private:
    std::vector<Picture> Pictures() const override { return {Only(_mouth)}; }
    Picture _mouth;

    REFLECTED
};

class NoseVisual : public RigVisual {
public:
    void SetupSorting(int noseOrder) { Sort(Only(_nose), noseOrder); }

private:
    std::vector<Picture> Pictures() const override { return {Only(_nose)}; }
    Picture _nose;

    REFLECTED
};

class ScarVisual : public RigVisual {
public:
    void SetupSorting(int scarOrder) { Sort(Only(_scar), scarOrder); }

private:
    std::vector<Picture> Pictures() const override { return {Only(_scar)}; }
    Picture _scar;

    REFLECTED
};

// What hangs from somebody's belt. It has its own colours.
class WaistDetailsVisual : public RigVisual {
public:
    void SetupSorting(int order);

private:
    std::vector<Picture> Pictures() const override { return _sprites; }
    std::vector<Picture> _sprites;

    REFLECTED
};

}

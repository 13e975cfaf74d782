#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"

namespace Engine {

class Sprite;

// A picture that texts name: `<sprite="Gold" index=0>`. As high as a line's letters, by its own scale.
class TextPicture : public AssetObject {
public:
    const Asset<Engine::Sprite>& Sprite() const { return _sprite; }
    float Scale() const { return _scale; }
    float Rise() const { return _rise; }
    // Width by height.
    float Proportion() const;

private:
    Asset<Engine::Sprite> _sprite;
    float _scale = 1;
    float _rise = 0;                // of its height

    REFLECTED
};

}

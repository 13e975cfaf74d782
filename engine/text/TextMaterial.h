#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Reflected.h"
#include "engine/object/Vector.h"

namespace Engine {

// What a tag may put around letters: `<font="..." material="Light Outline">`.
class TextMaterial : public AssetObject {
public:
    Color OutlineColor = Color::Clear;

    REFLECTED
};

}

#pragma once
#include "engine/draw/Sprite.h"
#include "engine/scene/AssetStore.h"
#include "engine/ui/Image.h"

namespace Engine {

// Fills the image beside it only while that can be seen. For large pictures that are seldom shown: until then they take no memory.
class LateImage : public Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    AssetReference _picture;
    NewestAsset<Sprite> _request;

    REFLECTED
};

}

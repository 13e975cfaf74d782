#pragma once
#include "engine/object/Ref.h"
#include "engine/scene/AssetStore.h"

namespace Engine {
class Image;
class Sprite;
}

namespace UI::Brutals {

// The picture of a Brutal, which is loaded while somebody looks at it. Of several that are asked for the last one shows.
class BrutalPortrait {
public:
    // Nothing is seen until it has come, nor when there is none.
    void Show(Engine::Ref<Engine::Image> image, const Engine::AssetReference& picture);
    void Release(const Engine::Ref<Engine::Image>& image) { Show(image, {}); }

private:
    Engine::NewestAsset<Engine::Sprite> _picture;
};

}

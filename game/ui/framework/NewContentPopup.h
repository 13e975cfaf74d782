#pragma once
#include "engine/object/Object.h"
#include "engine/routine/Task.h"
#include "engine/scene/AssetStore.h"
#include "game/input/PriorityComponent.h"

#include <vector>

namespace Engine {
class Image;
class ScrollView;
class Sprite;
class UiText;
}
namespace Util {
class NewContentData;
}

namespace UI {

// Announces a feature, an unlocked piece of content or an event, with a picture that is loaded for it and let go afterwards.
class NewContentPopup : public ControllerSupport::PriorityComponent {
public:
    // Over once the popup is shown, or was closed before it could be.
    Engine::Task<> Open(Engine::Shared<::Util::NewContentData> data);
    void Close();
    static bool IsAnyOpen();
    bool IsOpenOrOpening() const { return _isOpenOrOpening; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    std::vector<Engine::Ref<Engine::Object>> _headers;  // one for each Util::NewContentType
    Engine::Ref<Engine::Image> _feature;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _scrollSpeed = 500;
    Engine::Ref<Engine::UiText> _titleAndBodyText;

    bool _isOpenOrOpening = false;
    int _opening = 0;  // only the newest one may show its picture
    Engine::AssetHandle<Engine::Sprite> _handle;

    REFLECTED
};

}

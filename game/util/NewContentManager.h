#pragma once
#include "engine/object/Component.h"
#include "engine/object/Shared.h"

#include <vector>

namespace Util {

class NewContentData;

// Everything that the game announces while its world is open.
class NewContentManager : public Engine::Component {
public:
    const std::vector<Engine::Shared<NewContentData>>& Entries() const { return _newContentData; }

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    std::vector<Engine::Shared<NewContentData>> _newContentData;

    REFLECTED
};

}

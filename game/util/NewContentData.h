#pragma once
#include "engine/object/Reflected.h"
#include "engine/routine/Routine.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Localization.h"

#include <vector>

namespace World::Actions {
class CustomAction;
}
namespace World::ConditionalEvents {
class Condition;
}

namespace Util {

enum class NewContentType { NewContent = 0, ContentUnlocked, Event };

// Something new that is announced to the player in a quiet moment, each time when its condition is asked and holds. To be told only
// once it takes its own reason away, in the actions that run when it opens.
class NewContentData : public Engine::SharedObject {
public:
    NewContentType _contentType = NewContentType::NewContent;
    Engine::LocalizedString _title, _body;
    Engine::AssetReference _featureAssetReference;  // its picture

    void Setup();
    void CleanUp();

private:
    void ReevaluateCondition();
    void ShowPopup();
    Engine::Routine ShowNewContentPopupRoutine();

    Engine::Shared<::World::ConditionalEvents::Condition> _condition;
    std::vector<Engine::Shared<::World::Actions::CustomAction>> _customActionsOnOpen;
    Engine::RoutineHandle _newContentPopupRoutine;  // one at most

    REFLECTED
};

}

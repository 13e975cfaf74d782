/*
 * Sets its announcements up when it starts and cleans them up when it is destroyed. Both loops
 * need every entry to be set.
 */
#include "game/util/NewContentManager.h"

#include "engine/object/Reflect.h"
#include "game/util/NewContentData.h"

REFLECT(Util::NewContentManager, Engine::Component)
    FIELD(_newContentData)
END

namespace Util {

void NewContentManager::OnStarted() {
    Component::OnStarted();
    for (const auto& entry : _newContentData) entry->Setup();
}
void NewContentManager::OnDestroyed() {
    Component::OnDestroyed();
    for (const auto& entry : _newContentData) entry->CleanUp();
}

}

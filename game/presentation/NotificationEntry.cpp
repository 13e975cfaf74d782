#include "game/presentation/NotificationEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"

REFLECT(NotificationEntry, Engine::Component)
    FIELD(titleText)
    FIELD(canvasGroup)
    FIELD(_shine)
END

void NotificationEntry::OnEnabled() {
    Component::OnEnabled();
    if (_shine) _shine->Play();
}

/*
 * Opens and closes a group of buttons by switching their parent object on and off. That object's
 * active state is the only record of being open, so changes made to it elsewhere count as well.
 */
#include "game/ui/framework/ButtonToButtonCollection.h"

#include "engine/object/Reflect.h"
#include "game/core/Services.h"

REFLECT(UI::ButtonToButtonCollection, Engine::Component)
    FIELD(_collectionParent)
    FIELD(_closeOnDisable)
    OPERATION(Open)
    OPERATION(Close)
    OPERATION(Toggle)
END

namespace UI {

bool ButtonToButtonCollection::IsOpen() const { return _collectionParent->IsActive(); }
void ButtonToButtonCollection::Open() { _collectionParent->SetActive(true); }
void ButtonToButtonCollection::Close() { _collectionParent->SetActive(false); }
void ButtonToButtonCollection::Toggle() { _collectionParent->SetActive(!IsOpen()); }

void ButtonToButtonCollection::OnDisabled() {
    // Leaves the group alone while the game quits or pauses, and when the parent object is already
    // gone.
    if (_closeOnDisable && !::Services::IsQuittingOrPaused && _collectionParent) Close();
    Component::OnDisabled();
}

}

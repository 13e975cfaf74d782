/*
 * Tells the view to look again at everything below a group that is switched on or off, and finds
 * an object's group by walking up through its parents.
 */
#include "engine/draw/SortingGroup.h"

#include "engine/draw/SceneView.h"
#include "engine/object/Reflect.h"

REFLECT(Engine::SortingGroup, Engine::Component)
    FIELD(_sortingLayer)
    FIELD(_sortingOrder)
END

namespace Engine {

void SortingGroup::OnEnabled() { SceneView::TouchBelow(Owner()); }
void SortingGroup::OnDisabled() { SceneView::TouchBelow(Owner()); }

SortingGroup* SortingGroup::Above(const Object* object) {
    // Types are compared for identity, so a component of a class derived from SortingGroup would
    // not be found.
    static const Type& type = Type::Of<SortingGroup>();
    for (; object; object = object->Parent().Get())
        for (Component* component : object->Components())
            if (&component->GetType() == &type && component->IsActiveAndEnabled()) return static_cast<SortingGroup*>(component);
    return nullptr;
}

}

/*
 * Starts the sign at an anchored place, moves it to the target with its depth held at 0, and
 * returns it to its pool when the move completes.
 */
#include "game/battles/FloatingBuildup.h"

#include "engine/object/Reflect.h"
#include "engine/routine/Tween.h"
#include "engine/ui/RectTransform.h"

REFLECT(Battles::UI::FloatingBuildup, Util::Pooling::PooledObject)
    FIELD(_tweenTime)
    FIELD(_ease)
END

namespace Battles::UI {

void FloatingBuildup::PerformFloatingBuildup(Engine::Vector2 from, Engine::Vector3 to) {
    Get<Engine::RectTransform>()->SetAnchoredPosition(from);
    Engine::MoveTo(Owner(), {to.X, to.Y, 0}, _tweenTime).SetEase(_ease).OnComplete({this, [this] { Return(); }});
    Owner().SetActive(true);
}

}

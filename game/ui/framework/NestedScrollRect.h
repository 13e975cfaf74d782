#pragma once
#include "engine/ui/ScrollView.h"

namespace UI {

// A scroll view inside another one: movements across its own direction belong to the outer one. A drag stays with whom it began.
class NestedScrollRect : public Engine::ScrollView {
public:
    void OnPotentialDrag(const Engine::PointerEvent& event) override;
    void OnBeginDrag(const Engine::PointerEvent& event) override;
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnEndDrag(const Engine::PointerEvent& event) override;
    void OnScroll(const Engine::PointerEvent& event) override;

protected:
    void OnCreated() override;

private:
    bool BelongsToParent(Engine::Vector2 movement) const;

    Engine::Ref<Engine::ScrollView> _parentScrollRect;
    bool _routeToParent = false;

    REFLECTED
};

}

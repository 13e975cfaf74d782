#pragma once
#include "engine/object/Component.h"
#include "game/progression/BrutalPortrait.h"
#include "game/ui/framework/Highlight.h"

namespace World {
class DailyBrutalTiers;
}

namespace UI::Brutals {

// A day of the hunters' week: whom it brought, how strong he was, and whether he fell. A day to come is a question mark.
class DailyBrutalsPanelCard : public Engine::Component {
public:
    void Setup(const ::World::DailyBrutalTiers* tiers, const Engine::Asset<Engine::Sprite>& tierSprite, bool isKilled);
    void SetSelected(bool isSelected) { Highlight::Show(&Owner(), isSelected); }

private:
    Engine::Ref<Engine::Object> _questionMark, _portraitRoot;
    Engine::Ref<Engine::Image> _portrait, _tierIcon;
    Engine::Ref<Engine::Object> _notKilledRoot, _killedRoot;
    BrutalPortrait _currentHandle;

    REFLECTED
};

}

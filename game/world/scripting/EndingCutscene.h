#pragma once
#include "engine/object/Asset.h"
#include "game/ui/framework/HiddenHud.h"
#include "game/world/scripting/Cutscene.h"

namespace Engine {
class Template;
}

namespace UI {
class OutroController;
}

namespace World::Cutscenes {

// The story is over: the epilogue for him or for her, until the player stands in the world again.
class EndingCutscene : public Cutscene {
protected:
    std::optional<Engine::Sequence> StartCinematicSequence() override;
    void OnStopped() override;

private:
    Engine::Routine Play();

    Engine::Asset<Engine::Template> _outroPrefabMale, _outroPrefabFemale;
    Engine::Ref<Engine::Object> _continuePosition;
    Engine::Ref<::UI::OutroController> _outro;
    ::UI::HiddenHud _hud;

    REFLECTED
};

}

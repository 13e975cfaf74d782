/*
 * Declares the panel that lists the world's Brutals as cards and shows the details of one.
 * InspectBrutal is the common way in for clicks, pad and outside callers; the protected hooks
 * build the cards on enabling and drop them on disabling.
 */
#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "game/progression/BrutalPortrait.h"
#include "game/ui/framework/PadCursor.h"

#include <vector>

namespace Engine {
class RectTransform;
class ScrollView;
class Template;
class UiText;
}
namespace UI::Util {
class UniformTextAutoSize;
}
namespace World {
struct WorldBrutal;
}

namespace UI::Brutals {

class WorldBrutalsPanelCard;

// A collection of the world's Brutals: who is known, who fell, and what is told of them. The gods join it once all others fell.
class WorldBrutalsPanel : public Engine::Component {
public:
    void InspectBrutal(const ::World::WorldBrutal* brutal);  // or none
    void SelectFirstCard();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void MakeCards();
    void RemoveCards();

    // InspectBrutal leaves exactly one of these three active: the first for null, the second for a
    // Brutal not yet met, the third for one that was.
    Engine::Ref<Engine::Object> _noBrutalInspectPanel, _notDiscoveredInspectPanel, _brutalInspectPanel;
    Engine::Ref<Engine::Image> _portrait;
    Engine::Ref<Engine::UiText> _name, _description;
    Engine::Ref<Engine::Object> _lastKill;
    Engine::Ref<Engine::RectTransform> _cardsParent;
    Engine::Asset<Engine::Template> _cardTemplate;
    Engine::Ref<Util::UniformTextAutoSize> _uniformTextAutoSize;
    Engine::Ref<Engine::UiText> _killCounter;
    Engine::Ref<Engine::Object> _bronzeAchievement, _silverAchievement, _goldAchievement;
    Engine::Ref<Engine::ScrollView> _scrollRect;

    // Filled by MakeCards, in BrutalManager's order, and emptied by RemoveCards.
    std::vector<Engine::Ref<WorldBrutalsPanelCard>> _cards;
    BrutalPortrait _currentHandle;
    PadCursor _cursor{4};

    REFLECTED
};

}

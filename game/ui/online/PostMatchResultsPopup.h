#pragma once
#include "engine/object/Asset.h"
#include "engine/routine/Routine.h"
#include "engine/routine/Tween.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"
#include "game/ui/framework/ScreenRecords.h"

#include <string>
#include <vector>

namespace Engine {
class RectTransform;
class SoundEvent;
}

namespace UI {

// What a ranked duel has changed: teeth fill or empty one by one, then the new rank slides in. A lower rank is the better one.
class PostMatchResultsPopup : public ControllerSupport::PriorityComponent {
public:
    // Says who has won, before the teeth do: at the border of a rank a victory takes four of them away.
    void SetTitle(const std::string& title);
    void ShowResults(int previousRating, int newRating);
    void Close();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Engine::Routine Animate(int previousRating, int newRating);
    void ChangeTooth(const ImageAndEffect& tooth, bool isFilled);

    Engine::Ref<Engine::RectTransform> _frame;
    Engine::Ref<Engine::RectTransform> _rankPanel;  // the three ranks below each other, of which one is seen
    Engine::Ref<Engine::UiText> _titleLabel, _rankUp, _currentRank, _rankDown;
    std::vector<ImageAndEffect> _teeth;
    Engine::Asset<Engine::SoundEvent> _teethGainedSound, _rankUpSound;
    Engine::LocalizedString _rankLocalizedString;

    std::vector<Engine::Tween> _movements;  // of teeth and ranks

    REFLECTED
};

}

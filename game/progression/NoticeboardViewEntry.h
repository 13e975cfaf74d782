#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/object/Vector.h"
#include "game/input/ControllerSelectableState.h"

#include <string>
#include <vector>

namespace Challenges {
class Challenge;
enum class ChallengeState;
}
namespace Engine {
class Button;
class Image;
class Sprite;
class UiText;
}
namespace World::Noticeboards {
class NoticeboardData;
class NoticeboardNoticeData;
}

namespace UI::Noticeboard {

enum class NoticeboardEntryButtonType;

// A paper on the noticeboard. What fits on it is written there; of a longer text it shows the title, and who taps it reads the rest.
class NoticeboardViewEntry : public Engine::Component, public ControllerSupport::IControllerSelectable {
public:
    // The seed says which paper it is written on, and where on the board that hangs.
    void Setup(Engine::Asset<::World::Noticeboards::NoticeboardData> data, int seed);
    void Read();
    // Pays for a challenge, or does what the notice offers.
    void CustomAction();
    void TryCustomAction();  // if its button is there
    void SetSelectableState(ControllerSupport::ControllerSelectableState state, bool instant) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // What can be done about the paper; without a caption nothing.
    struct Offer {
        std::string Caption;
        NoticeboardEntryButtonType Look{};
    };
    Offer CurrentOffer() const;
    const ::World::Noticeboards::NoticeboardNoticeData* Notice() const;
    Engine::Shared<::Challenges::Challenge> Challenge() const;
    // A line for each, in this form.
    std::string RewardLines(const char* before, const char* behind) const;
    void UpdateUI();
    void OnChallengeStateChanged(
        Engine::Shared<::Challenges::Challenge>, ::Challenges::ChallengeState /*before*/, ::Challenges::ChallengeState /*now*/) {
        UpdateUI();
    }
    void OnChallengeRewardsChanged(Engine::Shared<::Challenges::Challenge>) { UpdateUI(); }

    std::vector<Engine::Asset<Engine::Sprite>> _backgrounds;
    Engine::Ref<Engine::Image> _background;
    Engine::Ref<Engine::Object> _simpleTaskRoot;
    Engine::Ref<Engine::UiText> _headerAndBodyLabel, _rewards;
    Engine::Ref<Engine::Object> _complexTaskRoot;
    Engine::Ref<Engine::UiText> _headerLabel;
    std::vector<Engine::Asset<Engine::Sprite>> _buttonTypes;  // by NoticeboardEntryButtonType
    Engine::Ref<Engine::Button> _customButton;
    Engine::Ref<Engine::UiText> _customButtonLabel;
    Engine::Ref<Engine::Image> _claimedIcon;
    Engine::Vector2 _anchorSize{1, 1};  // as a part of the board
    Engine::Ref<Engine::Object> _controllerSubmitIcon, _controllerReadIcon;

    Engine::Asset<::World::Noticeboards::NoticeboardData> _noticeboardData;

    REFLECTED
};

}

#pragma once
#include "engine/draw/Sprite.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/routine/Tween.h"
#include "engine/scene/AssetStore.h"
#include "engine/text/Localization.h"
#include "game/ui/framework/Slide.h"

#include <vector>

namespace Engine {
class SoundEvent;
}

namespace UI {

using OutroEntry = Slide;

// The epilogue: the world goes dark, a picture and a few lines, the credits. Meanwhile the player comes back into the world, and in the
// end he is thanked. It takes itself away.
class OutroController : public Engine::Component {
public:
    // Where the player goes on.
    void Init(Engine::Vector3 continuePosition) { _continuePosition = continuePosition; }
    // He stands in the world again; the last darkness may still be on its way out.
    bool IsDone = false;

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    Engine::Routine Play();
    Engine::Routine Tell();
    Engine::Routine ShowPicture();
    void ReturnPlayer();
    void ThankPlayer();
    void StopMusic();
    Engine::Ref<Engine::UiText> GetTmpText(std::size_t index) const { return index % 2 == 0 ? _text1 : _text2; }

    Engine::AssetReference _backgroundReference;
    Engine::Asset<Engine::SoundEvent> _music, _voiceOver;
    Engine::Ref<Engine::Image> _blackBackground, _background;
    Engine::Ref<Engine::UiText> _text1, _text2;  // in turn
    std::vector<OutroEntry> _entries;
    float _fadeToBlackDuration = 3, _backgroundFadeInDelay = 1, _backgroundFadeInDuration = 2, _backgroundEndScale = 1.2f;
    float _backgroundFadeOutDuration = 90, _showCreditsDelay = 0;  // as long as the lines take
    Engine::Asset<Engine::SoundEvent> _creditsMusic;
    Engine::LocalizedString _creditsText;
    float _creditsDuration = 90, _delayAfterCreditsBeforeFadeIn = 1, _fadeInDuration = 5;
    Engine::LocalizedString _thanksForPlayingLocalizedString;

    Engine::Vector3 _continuePosition;
    Engine::NewestAsset<Engine::Sprite> _handle;
    Engine::Tween _credits;

    REFLECTED
};

}

/*
 * Declares the component that keeps a group of texts at one size: the list, the switches for the
 * events that ask for a new size, and the mark those events share. The setters only store their
 * value; none of them asks for a resize.
 */
#pragma once
#include "engine/object/Component.h"
#include "engine/routine/Routine.h"
#include "game/util/ScreenChecker.h"

#include <vector>

namespace Engine {
class UiText;
}

namespace UI::Util {

// Gives a group of texts one size: the largest at which all of them fit their boxes. It follows the screen, the language and the texts.
class UniformTextAutoSize : public Engine::Component {
public:
    void AddText(Engine::Ref<Engine::UiText> text);
    void RemoveText(Engine::Ref<Engine::UiText> text);
    // Now. Usually it happens by itself at the end of a frame.
    void SetFontSizeToOptimum();

    bool ResizeOnEnable() const { return _resizeOnEnable; }
    // Read at each enabling, so it counts from the next one.
    void SetResizeOnEnable(bool isOn) { _resizeOnEnable = isOn; }
    ::Util::ScreenChangeType ResizeOnScreenChange() const { return _resizeOnScreenChange; }
    // If this is None when the component starts, OnStarted doesn't subscribe. Changes between
    // other values are read at each signal.
    void SetResizeOnScreenChange(::Util::ScreenChangeType change) { _resizeOnScreenChange = change; }
    bool ResizeOnChatSizeChange() const { return _resizeOnChatSizeChange; }
    // Read in OnStarted, so it has to be set before then to count.
    void SetResizeOnChatSizeChange(bool isOn) { _resizeOnChatSizeChange = isOn; }
    bool ResizeOnPropertyChange() const { return _resizeOnPropertyChange; }
    // Read every frame, so it takes effect at once.
    void SetResizeOnPropertyChange(bool isOn) { _resizeOnPropertyChange = isOn; }
    bool ResizeOnLocaleChange() const { return _resizeOnLocaleChange; }
    // Like the chat switch, this is read in OnStarted.
    void SetResizeOnLocaleChange(bool isOn) { _resizeOnLocaleChange = isOn; }

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnLate() override;
    void OnDestroyed() override;

private:
    void MarkResize() { _needsResize = true; }
    void OnScreenChanged(::Util::ScreenChangeType change);
    void OnChatSizeChanged(float /*share*/) { MarkResize(); }
    void Hook(const Engine::Ref<Engine::UiText>& text);
    void Unhook(const Engine::Ref<Engine::UiText>& text);
    Engine::Routine ResizeAgainRoutine();

    std::vector<Engine::Ref<Engine::UiText>> _texts;
    // Limits only the measuring; inactive texts still receive the result.
    bool _onlyCalculateForEnabledTexts = true;
    bool _resizeOnEnable = true;
    bool _resizeOnTextEnable = true;
    ::Util::ScreenChangeType _resizeOnScreenChange = static_cast<::Util::ScreenChangeType>(7);
    bool _resizeOnChatSizeChange = true, _resizeOnPropertyChange = false, _resizeOnLocaleChange = true;
    // Cleared by OnLate after its pass, so many events in a frame cost no more than one.
    bool _needsResize = false;

    REFLECTED
};

}

/*
 * Measures a group of texts and gives them all the smallest size that came out. Events don't
 * resize by themselves: they set _needsResize, and OnLate turns all marks of a frame into one
 * pass, with a second in the next frame. OnStarted subscribes as the switches stand at that
 * moment, while OnEnabled and OnFrame read theirs each time they run.
 */
#include "game/ui/framework/UniformTextAutoSize.h"

#include "engine/object/Reflect.h"
#include "engine/text/Localization.h"
#include "engine/ui/UiText.h"
#include "game/core/signals/ScreenSignals.h"
#include "game/util/LifetimeEvents.h"

REFLECT(UI::Util::UniformTextAutoSize, Engine::Component)
    FIELD(_texts)
    FIELD(_onlyCalculateForEnabledTexts)
    FIELD(_resizeOnEnable)
    FIELD(_resizeOnTextEnable)
    FIELD(_resizeOnScreenChange)
    FIELD(_resizeOnChatSizeChange)
    FIELD(_resizeOnPropertyChange)
    FIELD(_resizeOnLocaleChange)
    OPERATION(SetFontSizeToOptimum)
END

namespace UI::Util {

using ::Core::Signals::OnChatViewportSpaceChanged, ::Core::Signals::Signals;

void UniformTextAutoSize::OnStarted() {
    Component::OnStarted();
    if (_resizeOnTextEnable)
        for (const auto& text : _texts) Hook(text);
    if (_resizeOnScreenChange != ::Util::ScreenChangeType::None)
        Signals::Get<::Core::Signals::OnScreenChanged>().AddListener(Engine::Bind<&UniformTextAutoSize::OnScreenChanged>(this));
    if (_resizeOnChatSizeChange)
        Signals::Get<OnChatViewportSpaceChanged>().AddListener(Engine::Bind<&UniformTextAutoSize::OnChatSizeChanged>(this));
    if (_resizeOnLocaleChange) Engine::Localization::SelectedLocaleChanged.Add(Engine::Bind<&UniformTextAutoSize::MarkResize>(this));
}

// The switches may have changed since: take back everything.
void UniformTextAutoSize::OnDestroyed() {
    // Goes by the list and not by the switch, so texts hooked earlier are unhooked even if the
    // switch is off by now.
    for (const auto& text : _texts) Unhook(text);
    Component::OnDestroyed();
}

void UniformTextAutoSize::OnEnabled() {
    Component::OnEnabled();
    if (_resizeOnEnable) MarkResize();
}

void UniformTextAutoSize::OnScreenChanged(::Util::ScreenChangeType change) {
    if (::Util::ScreenChangeTypeExtensions::HasAnyFlag(change, _resizeOnScreenChange)) MarkResize();
}

void UniformTextAutoSize::Hook(const Engine::Ref<Engine::UiText>& text) {
    // Removing before adding keeps one listener per text, even if AddText hooked it before
    // OnStarted does so again.
    if (text)
        text->Owner().GetOrAdd<::Util::LifetimeEvents>()->OnEnable().AddAfterRemoving(Engine::Bind<&UniformTextAutoSize::MarkResize>(this));
}

void UniformTextAutoSize::Unhook(const Engine::Ref<Engine::UiText>& text) {
    // Looks the component up without adding it, so a text that was never hooked stays unchanged.
    const auto events = text ? text->Get<::Util::LifetimeEvents>() : Engine::Ref<::Util::LifetimeEvents>();
    if (events) events->OnEnable().Remove(Engine::Bind<&UniformTextAutoSize::MarkResize>(this));
}

void UniformTextAutoSize::AddText(Engine::Ref<Engine::UiText> text) {
    _texts.push_back(text);
    MarkResize();
    if (_resizeOnTextEnable) Hook(text);
}

void UniformTextAutoSize::RemoveText(Engine::Ref<Engine::UiText> text) {
    // Takes out every entry of this text, so one Unhook is enough. The text keeps the size it last
    // got.
    std::erase_if(_texts, [&](const auto& one) { return Engine::SameRef()(one, text); });
    MarkResize();
    Unhook(text);
}

void UniformTextAutoSize::OnFrame() {
    if (!_resizeOnPropertyChange) return;
    for (const auto& text : _texts) {
        if (!text || !text->HasChanged()) continue;
        // Clearing the flag makes one change count once. The loop goes on after the first hit
        // because each text has its own flag to clear.
        text->SetHasChanged(false);
        MarkResize();
    }
}

void UniformTextAutoSize::OnLate() {
    if (!_needsResize) return;
    SetFontSizeToOptimum();
    // The second pass calls SetFontSizeToOptimum directly and sets no mark, otherwise each pass
    // would start another one.
    StartRoutine(ResizeAgainRoutine());
    _needsResize = false;
}

// Some texts get their place only in this frame.
Engine::Routine UniformTextAutoSize::ResizeAgainRoutine() {
    co_await Engine::NextFrame();
    SetFontSizeToOptimum();
}

void UniformTextAutoSize::SetFontSizeToOptimum() {
    std::optional<float> optimum;
    for (const auto& text : _texts) {
        if (!text || (_onlyCalculateForEnabledTexts && !text->Owner().IsActiveInHierarchy())) continue;
        // The order matters: automatic sizing must be on during the layout for FontSize to hold
        // the fitted value, and off again before the common size is set.
        text->SetAutoSized(true);
        text->LayOutNow();
        const float size = text->FontSize();
        text->SetAutoSized(false);
        // The first text sets the value and later ones can only lower it: 24, 18 and 30 give 18.
        optimum = std::min(optimum.value_or(size), size);
    }
    // Nobody was asked: the next one that is shown will be.
    if (!optimum) return;
    // Texts left out of the measuring get the size too, so a hidden one already matches when it
    // appears.
    for (const auto& text : _texts)
        if (text) text->SetFontSize(*optimum);
}

}

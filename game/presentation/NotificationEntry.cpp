/*
 * Plays the shine and lets the icon appear when a notice is enabled. The icon's sequence is built
 * once and then reused: paused on disabling, restarted on enabling, killed on destruction.
 */
#include "game/presentation/NotificationEntry.h"

#include "engine/object/Reflect.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiEffect.h"
#include "engine/ui/UiText.h"
#include "engine/ui/UiTweens.h"

REFLECT(NotificationEntry, Engine::Component)
    FIELD(titleText)
    FIELD(canvasGroup)
    FIELD(_shine)
    FIELD(shinyIcon)
END

void NotificationEntry::OnEnabled() {
    Component::OnEnabled();
    if (_shine) _shine->Play();
    if (!shinyIcon) return;
    if (_shinyIconSequence.Exists()) return _shinyIconSequence.Restart();
    Engine::Object& icon = shinyIcon->Owner();
    // The tweens run from the values found here, so the starting state is set first.
    shinyIcon->SetAlpha(0);
    icon.SetLocalScale({0.01f, 0.01f, 0.01f});
    icon.SetLocalRotation({});
    Engine::Sequence sequence;
    sequence.Append(Engine::FadeTo(*shinyIcon, 1, 0.5f).SetEase(Engine::Ease::InOutSine));
    sequence.Join(Engine::ScaleTo(icon, {1, 1, 1}, 0.5f).SetEase(Engine::Ease::InOutSine));
    // Joined to the others, it begins with them: the icon is fully there after half a second and
    // goes on turning until the fifth.
    sequence.Join(Engine::RotateLocalTo(icon, Engine::Quaternion::AboutZ(-180), 5).SetEase(Engine::Ease::InOutSine));
    sequence.SetLink(&icon);
    // A finished sequence has to remain, or there would be nothing to restart.
    sequence.KeepWhenComplete();
    _shinyIconSequence = sequence;
}

void NotificationEntry::OnDisabled() {
    if (_shinyIconSequence.Exists()) _shinyIconSequence.Pause();
    Component::OnDisabled();
}
void NotificationEntry::OnDestroyed() {
    _shinyIconSequence.Kill();
    Component::OnDestroyed();
}

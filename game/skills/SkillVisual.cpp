/*
 * Show makes an object from a template, places it and hands it to Setup, which may move it to a
 * fighter, mirrors it if the source stands on the right, and only then makes it active. Once the
 * component has started, a routine waits _timeToDestroy seconds and destroys the whole object.
 * PlaySoundEvent sounds from wherever the visual is at that moment.
 */
#include "game/skills/SkillVisual.h"

#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "game/character/Character.h"
#include "game/character/PuppetTransform.h"
#include "game/util/FloatExtensions.h"
#include "game/util/PoolManager.h"

REFLECT(Skills::SkillVisual, Engine::Component)
    FIELD(_timeToDestroy)
    FIELD(_spawnOnTarget)
    FIELD(_spawnOnSource)
    FIELD(_targetPosition)
    OPERATION(PlaySoundEvent)
END

namespace Skills {

using Who = Engine::Ref<::Character::Character>;

SkillVisual::SkillVisual() : _targetPosition(::Character::PuppetTransform::Center) {}

Engine::Ref<SkillVisual> SkillVisual::Show(
    const Engine::Asset<Engine::Template>& visual, Who source, Who target, std::optional<Engine::Vector3> place) {
    if (!visual) return {};
    const auto pools = ::Util::Pooling::PoolManager::Instance;
    const auto object = Engine::Instantiate(visual, pools ? pools->ParentlessTransform() : Engine::Ref<Engine::Object>());
    // Provisional: Setup moves the object again when one of its spawn flags applies and that
    // fighter exists.
    if (place) object->SetPosition(*place);
    // Around a fight the world is dark.
    if (const int bright = ::Character::Character::BattleLayer(); bright >= 0) object->SetLayerWithDescendants(bright);
    const auto shown = object->Get<SkillVisual>();
    // Without this component the object is still made active, but it is neither mirrored nor
    // removed by TakeAway.
    if (shown) shown->Setup(source, target);
    else object->SetActive(true);
    return shown;
}

void SkillVisual::Setup(Who source, Who target) {
    // With both flags set the target wins, and the source serves only when the target is empty.
    if (_spawnOnTarget && target) Owner().SetPosition(GetPuppetPosition(target));
    else if (_spawnOnSource && source) Owner().SetPosition(GetPuppetPosition(source));
    const Engine::Vector3 size = Owner().LocalScale();
    // Source at X 3, target at X -3: a scale of (2, 2, 2) becomes (-2, 2, 2). At equal X nothing
    // is turned.
    if (source && target && source->Owner().Position().X > target->Owner().Position().X) Owner().SetLocalScale({-size.X, size.Y, size.Z});
    Owner().SetActive(true);
}

Engine::Vector3 SkillVisual::GetPuppetPosition(const Who& character) const { return character->GetTransform(_targetPosition)->Position(); }

void SkillVisual::PlaySoundEvent(Engine::Asset<Engine::AssetObject> sound) {
    const Engine::Asset<Engine::SoundEvent> event(std::dynamic_pointer_cast<const Engine::SoundEvent>(sound.Pointer()));
    if (event) Engine::Sound::PlayAt(event, Owner().Position());
}

Engine::Routine SkillVisual::TakeAway() {
    co_await Engine::Seconds(_timeToDestroy);
    Owner().Destroy();
}

void SkillVisual::OnStarted() {
    Component::OnStarted();
    if (::Util::ExtensionMethods::FloatExtensions::ApproximatelyGreaterThan(_timeToDestroy, 0)) StartRoutine(TakeAway());
}

}

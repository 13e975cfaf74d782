/*
 * Hurts characters that a trigger reports. Enabling, entering and leaving lead to
 * CheckDamageRoutine, which lets one routine run while the hazard is continuous and somebody is
 * inside; without continuous damage an entry deals a single blow. Both ways ask CanHurt first and
 * then go through DealDamageToCharacter, where TakeHealth lowers the health and ShowHit plays the
 * reaction. Who is hurt on a tick is read from the trigger's own list, so no second list has to be
 * kept in step with it.
 */
#include "game/world/environment/EnvironmentHazard.h"

#include "engine/animate/Animator.h"
#include "engine/object/Pooled.h"
#include "engine/object/Random.h"
#include "engine/object/Reflect.h"
#include "engine/object/Time.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleController.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/PuppetTransform.h"
#include "game/core/InputBlocking.h"
#include "game/core/Services.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonPermanentUpgrade.h"
#include "game/dungeons/DungeonPermanentUpgradeExtensions.h"
#include "game/items/TypeTables.h"
#include "game/presentation/PuppetController.h"
#include "game/skills/npc/ValueSource.h"
#include "game/util/FloatExtensions.h"
#include "game/world/scripting/CharacterTrigger.h"

REFLECT(World::EnvironmentHazard, Engine::Component)
    FIELD(_trigger)
    FIELD(_damageSource)
    FIELD(_damageType)
    FIELD(_continuousDamage)
    FIELD(_secondsBetweenDamageTicks)
    FIELD(_playImpactSounds)
    FIELD(_soundToPlayEachDamageTick)
END

namespace World {

using ::Battles::BattleController;
using ::Character::CharacterSoundType;

EnvironmentHazard::EnvironmentHazard() : _damageType(DamageType::None) {}

void EnvironmentHazard::OnCreated() {
    Component::OnCreated();
    // A trigger set in the data wins over the one found here. One of the two must exist, since
    // OnEnabled uses it unchecked.
    if (!_trigger) _trigger = Get<CharacterTrigger>();
}

void EnvironmentHazard::OnEnabled() {
    Component::OnEnabled();
    _trigger->AddListenerOnCharacterEnter(Engine::Bind<&EnvironmentHazard::OnCharacterEnter>(this));
    _trigger->AddListenerOnCharacterExit(Engine::Bind<&EnvironmentHazard::OnCharacterExit>(this));
    // Somebody may already be listed in the trigger, and no enter call need come for him.
    CheckDamageRoutine();
}

void EnvironmentHazard::OnDisabled() {
    // The handle is emptied as well as stopped, so that the check in OnEnabled can start a new
    // routine.
    StopRoutine(std::exchange(_damageRoutine, {}));
    if (_trigger) {
        _trigger->RemoveListenerOnCharacterEnter(Engine::Bind<&EnvironmentHazard::OnCharacterEnter>(this));
        _trigger->RemoveListenerOnCharacterExit(Engine::Bind<&EnvironmentHazard::OnCharacterExit>(this));
    }
    Component::OnDisabled();
}

// --- when ---

void EnvironmentHazard::OnCharacterEnter(Who character) {
    // A newcomer joins the running rhythm: with ticks every 2 seconds, one who enters 0.5 seconds
    // after a tick is first hurt 1.5 seconds later.
    if (_continuousDamage) CheckDamageRoutine();
    else if (CanHurt()) DealDamageToCharacter(character);
}

void EnvironmentHazard::CheckDamageRoutine() {
    if (!_continuousDamage) return;
    const bool isSomebodyThere = !_trigger->CharactersInTrigger().empty();
    // Goes on only if the routine and the trigger disagree. A second character who enters
    // therefore doesn't restart the clock, and one who leaves doesn't stop it for the rest.
    if (isSomebodyThere == _damageRoutine.IsRunning()) return;
    if (isSomebodyThere) _damageRoutine = StartRoutine(DamageRoutine());
    else StopRoutine(std::exchange(_damageRoutine, {}));
}

// Has no end of its own; CheckDamageRoutine or OnDisabled must stop it.
Engine::Routine EnvironmentHazard::DamageRoutine() {
    while (true) {
        // Asked anew on each tick. A tick that falls into a fight or a talk is dropped, not made
        // up for later.
        if (CanHurt()) DealDamageToAllCharactersInTrigger();
        // Zero or less means once a frame. The loop has to wait in either case, or it would never
        // give control back.
        if (_secondsBetweenDamageTicks > 0) co_await Engine::Seconds(_secondsBetweenDamageTicks);
        else co_await Engine::NextFrame();
    }
}

bool EnvironmentHazard::CanHurt() {
    constexpr double Truce = 2;  // after a talk or fight
    const auto services = ::Services::Instance;
    // The test of services comes first because the last term reads through it. If a talk ended at
    // second 100, damage is possible only after second 102, counted in unscaled time.
    return services && !::Util::InputBlocking::ShouldBlockInput(false) && !BattleController::IsAnyBattleActive() &&
        Engine::Time::UnscaledNow() - services->LastDialogueEndOrBattleEndTime > Truce;
}

// --- how much ---

void EnvironmentHazard::DealDamageToAllCharactersInTrigger() const {
    // A blow may send somebody away.
    const auto characters = _trigger->CharactersInTrigger();
    for (const auto& character : characters)
        if (character) DealDamageToCharacter(character);
}

void EnvironmentHazard::DealDamageToCharacter(const Who& character) const {
    // At 1 health nothing more is taken, but the hit is still shown and heard.
    if (character->Health() > 1) TakeHealth(character);
    ShowHit(*character);
}

void EnvironmentHazard::TakeHealth(const Who& character) const {
    using namespace Dungeons;
    // The range is asked for with two characters; the hazard isn't one, so the victim fills both
    // places.
    const auto [least, most] = _damageSource->GetValueRange(character, character);
    int damage = Engine::Random::Range(least, most + 1);
    if (DungeonManager::IsInDungeon()) {
        constexpr auto Upgrade = DungeonPermanentUpgrade::ReduceEnvironmentHazardDamage;
        const float spared =
            DungeonPermanentUpgradeExtensions::GetValue(Upgrade, DungeonManager::Instance->GetDungeonPermanentUpgradeLevel(Upgrade));
        // The upgrade's value is a share: 0.25 turns 8 damage into 6, and 0 leaves it whole.
        damage = ::Util::ExtensionMethods::FloatExtensions::RoundToInt((1 - spared) * static_cast<float>(damage));
    }
    const int before = character->Health();
    // Health stops at 1: from 10 a damage of 4 leaves 6, while from 3 a damage of 3 or 5 leaves 1.
    character->SetHealth(damage < before ? before - damage : 1);
    // The number shown is what was really lost, read back after the change: 3 health and 5 damage
    // show 2. A loss of 0 shows none.
    if (const int lost = before - character->Health(); lost > 0)
        ::Battles::DamageNumbersManager::DoDamageNumber(static_cast<float>(lost), _damageType, ::Util::DamageEffectiveness::Neutral, 0,
            HandHeldMechanicType::None, false, character->GetTransform(::Character::PuppetTransform::Above)->Position());
}

static CharacterSoundType ImpactOf(DamageType type) {
    switch (type) {
        case DamageType::Blunt: return CharacterSoundType::BluntImpact;
        case DamageType::Piercing: return CharacterSoundType::PiercingImpact;
        case DamageType::Slashing: return CharacterSoundType::SlashingImpact;
        case DamageType::Arcane: return CharacterSoundType::ArcaneImpact;
        case DamageType::Dark: return CharacterSoundType::DarkImpact;
        case DamageType::Holy: return CharacterSoundType::HolyImpact;
        // Damage types without a case of their own have no impact sound; a new type needs one here
        // to be heard.
        default: return CharacterSoundType::None;
    }
}

void EnvironmentHazard::ShowHit(::Character::Character& character) const {
    const auto center = character.GetTransform(::Character::PuppetTransform::Center);
    if (const auto& voice = character.CharacterSounds()) {
        const Engine::PooledList<Engine::Asset<Engine::SoundEvent>> sounds;
        // The switch governs only the sound of the damage type; the GetHit sound is asked for
        // regardless.
        if (_playImpactSounds) voice->GetSoundEvent(character.Gender, ImpactOf(_damageType), *sounds);
        voice->GetSoundEvent(character.Gender, CharacterSoundType::GetHit, *sounds);
        Engine::Sound::PlayAll(*sounds, center);
    }
    // Stands outside the block above, so it also plays for characters without sounds. It plays per
    // character hit, so three victims in one tick start it three times.
    if (_soundToPlayEachDamageTick) Engine::Sound::PlayAt(_soundToPlayEachDamageTick, center);
    constexpr int Drops = 50;
    if (const auto puppet = character.PuppetController()) puppet->PlayBlood(Drops);
    character.PlayAnimation("GetHit");
}

}

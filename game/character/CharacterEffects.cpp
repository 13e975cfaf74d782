/*
 * Carries out damage, healing and death, and keeps the two lists of effects on a character. Damage
 * and healing both write through SetHealth, and a changed value comes back by way of SetWholeStat
 * to AfterHealthChanged, where death may still be averted and otherwise clears effects away.
 * Buildups are looked up by mechanic and made at the first fill, while other effects are told
 * apart as objects, so several with one id can stand side by side. A list is changed before its
 * signals go out, so listeners find the new state. Loops that call out to effects walk over
 * copies, because that work can change the lists.
 */
#include "engine/object/Enum.h"
#include "engine/object/Error.h"
#include "engine/object/Format.h"
#include "engine/object/Pooled.h"
#include "engine/sound/Sound.h"
#include "game/battles/BattleRandom.h"
#include "game/battles/DamageNumbersManager.h"
#include "game/battles/StatusEffectId.h"
#include "game/battles/StatusEffectType.h"
#include "game/battles/statuseffects/BuildupStatusEffect.h"
#include "game/battles/statuseffects/CharacterStatStatusEffect.h"
#include "game/battles/statuseffects/StunnedStatusEffect.h"
#include "game/character/Character.h"
#include "game/character/CharacterSoundType.h"
#include "game/character/CharacterTables.h"
#include "game/character/Damage.h"
#include "game/character/DungeonPlayer.h"
#include "game/character/GenderedCharacterSounds.h"
#include "game/character/PuppetTransform.h"
#include "game/core/Analytics.h"
#include "game/core/Guarded.h"
#include "game/core/HelperMethods.h"
#include "game/core/Services.h"
#include "game/core/signals/AttackSignals.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/CharacterSignals.h"
#include "game/dungeons/DungeonManager.h"
#include "game/dungeons/DungeonRunData.h"
#include "game/items/TypeTables.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/passives/NumberPassives.h"
#include "game/util/FloatExtensions.h"

#include <algorithm>

namespace Character {

using namespace ::Battles::StatusEffects;
using namespace ::Battles::StatusEffects::BuildupStatusEffects;
using ::Core::Signals::RunPipeline;
using ::Core::Signals::Signals;
using ::Skills::SkillID;
using ::Util::Analytics;
using namespace ::Util::ExtensionMethods::FloatExtensions;

// --- health ---

Damage Character::TakeDamage(Damage damage) {
    // Each step gets the damage as it first came in, along with what the earlier steps have made
    // of it. The captured variable is overwritten only once the whole pipeline is done.
    damage = RunPipeline<::Core::Signals::OnCharacterTakeDamage>(
        damage, [&damage](const auto& step, const Damage& current) { return step(damage, current); }, damage);
    // Death, or the escape from it, is worked out inside this call, so listeners of the signal
    // below find it already settled. The damage returned is what the pipeline made, not the health
    // that was lost.
    SetHealth(Health() - damage.Value);
    Signals::Get<::Core::Signals::OnCharacterTookDamage>().Dispatch(damage);
    return damage;
}

int Character::Heal(int healAmount, bool canRevive, bool doFloatingTip) {
    const int before = Health();
    // Whoever is at 0 health can only be healed by a caller that allows revival.
    if (!canRevive && before == 0) return 0;
    SetHealth(healAmount + before);
    // Measured from the health read back: if only 10 of 25 points fit, 10 is shown and returned.
    const int gained = Health() - before;
    if (gained > 0 && doFloatingTip)
        ::Battles::DamageNumbersManager::DoHealNumber(static_cast<float>(gained), GetTransform(PuppetTransform::Above)->Position());
    // Only a rise from 0 counts as a revival. Dodging Death heals with canRevive as well, so being
    // spared by it passes through here and adds to TimesRevived too.
    if (canRevive && before == 0 && gained > 0) {
        using ::Skills::Passives::Items::StalwartRevive;
        if (GetSkillLevel(SkillID::StalwartRevive) > 0)
            ::Skills::SkillRepository::GetInstance()->GetSkill<StalwartRevive>(SkillID::StalwartRevive)->SetupStatusEffect(this);
        const auto dungeons = ::World::Dungeons::DungeonManager::Instance;
        const auto services = ::Services::Instance;
        // Counts only for the dungeon's own player and only during a run; others may revive
        // without being counted.
        if (dungeons && dungeons->CurrentRunData && services && services->DungeonPlayer.Get() == this)
            ++dungeons->CurrentRunData->TimesRevived;
    }
    return gained;
}

// SetWholeStat calls this after the new health is stored, with the value from before.
void Character::AfterHealthChanged(int before) {
    using ::Skills::Passives::Defensive::DodgingDeath;
    const bool wasAlive = before > 0;
    // Only a fall from above 0 gets a roll. The Heal below leads back into this method with 0 as
    // the earlier health, so that inner call can't roll again.
    if (const int level = GetSkillLevel(SkillID::DodgingDeath); wasAlive && Health() == 0 && level > 0) {
        const auto passive = ::Skills::SkillRepository::GetInstance()->GetSkill<DodgingDeath>(SkillID::DodgingDeath);
        const bool isSpared = [&] {
            const ::Battles::BattleRandom::Scope random;
            // The chance grows evenly with the level: 0.05 per point at level 3 makes 0.15.
            return ::Util::HelperMethods::RollChance(passive->_chancePerPoint * static_cast<float>(level), "Dodging Death");
        }();
        if (isSpared) {
            // Revival must be allowed here, since health is already 0 and Heal would otherwise
            // return at once. A share of 0.2 with a maximum of 150 gives back 30.
            Heal(RoundToInt(passive->_healthPercentToRestore * static_cast<float>(MaxHealth())), true, false);
            ::Battles::DamageNumbersManager::DoNameMiddle(passive->GetName());
        }
    }
    // Read anew, because the Heal above may have lifted health from 0.
    const bool isDead = Health() == 0;
    SetIsDead(isDead);
    // The animator's flag is set in any case, but the sound and the clearing belong to a real
    // death: not to the setting up of a character, and not to one who was dead before.
    if (!_isInitialized || !isDead || !wasAlive) return;
    if (_characterSounds) {
        const Engine::PooledList<Engine::Asset<Engine::SoundEvent>> sounds;
        _characterSounds->GetSoundEvent(Gender, CharacterSoundType::Death, *sounds);
        Engine::Sound::PlayAll(*sounds, GetTransform(PuppetTransform::Center));
    }
    // All buildups go, while the effects cleared next may say that they outlast a battle or a
    // death.
    ResetBuildUps();
    ClearAllSelfOwnedStatusEffects(true, true);
}

// --- buildups ---

Engine::Shared<BuildupStatusEffect> Character::GetBuildupStatusEffect(HandHeldMechanicType mechanic) const {
    for (const auto& buildup : _buildupStatusEffects)
        if (buildup->HandHeldMechanicType() == mechanic) return buildup;
    return {};
}

// A fraction of the threshold rather than a number up to 100: a fill of 30 with a threshold of 120
// gives 0.25.
float Character::GetBuildupPercent(HandHeldMechanicType mechanic) const {
    const auto buildup = GetBuildupStatusEffect(mechanic);
    return buildup ? buildup->GetFillAmount() / HandHeldMechanicTypeExtensions::GetThreshold(mechanic) : 0;
}

// Only these six mechanics can build up; AddBuildup throws if it has to make one for another.
static Engine::Shared<BuildupStatusEffect> MakeBuildup(HandHeldMechanicType mechanic, Engine::Ref<Character> target) {
    switch (mechanic) {
        case HandHeldMechanicType::Bleed: return Engine::MakeShared<BleedBuildup>(target);
        case HandHeldMechanicType::Stun: return Engine::MakeShared<StunBuildup>(target);
        case HandHeldMechanicType::Penetrate: return Engine::MakeShared<PenetrateBuildup>(target);
        case HandHeldMechanicType::Poison: return Engine::MakeShared<PoisonBuildup>(target);
        case HandHeldMechanicType::Rend: return Engine::MakeShared<RendBuildup>(target);
        case HandHeldMechanicType::Weaken: return Engine::MakeShared<WeakenBuildup>(target);
        default: throw Engine::OutOfRangeError("handHeldMechanicType", static_cast<long long>(mechanic));
    }
}

// Returns true only when the fill has reached a buildup. Death, a fill of about 0, immunity or a
// listener that removes the new buildup all give false.
bool Character::AddBuildup(Engine::Ref<Character> source, HandHeldMechanicType mechanic, float effectValue, float fillAmount) {
    if (Health() == 0) return false;
    // Steps see the fill first asked for beside the current one. The effect value doesn't pass
    // through them.
    const float fill = RunPipeline<::Core::Signals::OnModifyBuildupFillAmount>(
        fillAmount, [&](const auto& step, float current) { return step(source, this, mechanic, fillAmount, current); });
    // Tested before anything is made, so a fill that comes to nothing leaves no empty buildup in
    // the list.
    if (ApproximatelyEqual(fill, 0) ||
        CharacterArchetypeExtensions::IsImmuneTo(CharacterArchetype(), HandHeldMechanicTypeExtensions::GetStatusEffectId(mechanic)))
        return false;
    auto buildup = GetBuildupStatusEffect(mechanic);
    if (!buildup) {
        buildup = MakeBuildup(mechanic, this);
        // Listed before the signals go out, so listeners that look it up by its mechanic find it.
        _buildupStatusEffects.push_back(buildup);
        Signals::Get<::Core::Signals::OnStatusEffectAdded>().Dispatch(buildup);
        Signals::Get<::Core::Signals::OnStatusEffectCountChanged>().Dispatch(this);
        Analytics::LogToCrashlytics(Engine::Format("Added {0} to {1}", Engine::EnumName(buildup->StatusEffectId()), Name()));
        // Whoever heard of it may have taken it away at once.
        if (GetBuildupStatusEffect(mechanic) != buildup) return false;
    }
    buildup->AddFillAmount(source, effectValue, fill);
    return true;
}

void Character::ResetBuildup(HandHeldMechanicType mechanic) {
    const auto buildup = GetBuildupStatusEffect(mechanic);
    if (!buildup) return;
    // Must come before the news below: GetCharacterStat reads the fill from this list and gives a
    // stored 0 once the buildup is gone. The local pointer keeps the object alive until the end.
    std::erase(_buildupStatusEffects, buildup);
    OnCharacterStatChanged(HandHeldMechanicTypeExtensions::GetCharacterStat(mechanic));
    // The buildup itself isn't emptied, so its last fill still serves as the old value.
    Signals::Get<::Core::Signals::OnBuildupFillAmountChanged>().Dispatch(buildup, buildup->GetFillAmount(), 0);
    Signals::Get<::Core::Signals::OnStatusEffectCountChanged>().Dispatch(this);
    Analytics::LogToCrashlytics(Engine::Format("Removed {0} from {1}", Engine::EnumName(buildup->StatusEffectId()), Name()));
}

void Character::ResetBuildUps() {
    // ResetBuildup erases from the member list, so the walk needs a copy.
    for (const auto buildups = _buildupStatusEffects; const auto& buildup : buildups) ResetBuildup(buildup->HandHeldMechanicType());
}

// --- other effects ---

void Character::AddStatusEffect(Engine::Shared<StatusEffect> effect) {
    // The dead and those being torn down take no effects, and this isn't logged as an error.
    if (_isBeingDestroyed || !Lives()) return;
    // Compares objects, not ids: the same object can't be added twice, but another effect with the
    // same id can.
    const bool isNew = std::find(_statusEffects.begin(), _statusEffects.end(), effect) == _statusEffects.end();
    if (!effect || effect->StatusEffectTarget() != this || !isNew) {
        Analytics::LogErrorToCrashlytics("Attempted to add an invalid status effect to a character");
        return;
    }
    // Comes after the null test because it reads the effect's id. Immunity is an ordinary outcome,
    // so nothing is logged.
    if (CharacterArchetypeExtensions::IsImmuneTo(CharacterArchetype(), effect->StatusEffectId())) return;
    // Listed before Setup and the signals, so whatever they call can already find the effect.
    _statusEffects.push_back(effect);
    effect->Setup();
    Signals::Get<::Core::Signals::OnStatusEffectAdded>().Dispatch(effect);
    Signals::Get<::Core::Signals::OnStatusEffectCountChanged>().Dispatch(this);
    Analytics::LogToCrashlytics(
        Engine::Format("Added StatusEffect {0} to {1}", Engine::EnumName(effect->StatusEffectId()), Owner().Name()));
}

void Character::RemoveStatusEffect(const Engine::Shared<StatusEffect>& effect) {
    // Removing an effect twice is harmless: the second call finds nothing and sends no signal.
    // Pass a pointer of your own, not an element of _statusEffects, because the reference is still
    // read after the erase.
    if (std::erase(_statusEffects, effect) == 0) return;
    Signals::Get<::Core::Signals::OnStatusEffectCountChanged>().Dispatch(this);
    Analytics::LogToCrashlytics(
        Engine::Format("Removed StatusEffect {0} from {1}", Engine::EnumName(effect->StatusEffectId()), Owner().Name()));
    // Comes after the erase, so stats that are worked out anew no longer find this effect.
    if (const auto stats = Engine::SharedCast<CharacterStatStatusEffect>(effect)) stats->UpdateStats();
}

void Character::ClearAllSelfOwnedStatusEffects(bool canPreserveStatusEffects, bool isDeathClear) {
    if (_statusEffects.empty()) return;
    for (const auto effects = _statusEffects; const auto& effect : effects) {
        // An effect that outlasts the battle also outlasts death, while DoNotCleanUpAtDeath helps
        // only when isDeathClear is set. Without canPreserveStatusEffects neither of them matters
        // and all are removed.
        const bool survives = effect->DoNotCleanUpAtEndOfBattle() || (isDeathClear && effect->DoNotCleanUpAtDeath());
        if (!canPreserveStatusEffects || !survives) effect->ForceRemoveStatusEffect();
    }
    Signals::Get<::Core::Signals::OnStatusEffectCountChanged>().Dispatch(this);
}

// With several of one id, the one added first is returned. Buildups aren't searched, though
// GetStatusEffectCount does count them.
Engine::Shared<StatusEffect> Character::GetStatusEffect(StatusEffectId id) const {
    const auto found =
        std::find_if(_statusEffects.begin(), _statusEffects.end(), [id](const auto& effect) { return effect->StatusEffectId() == id; });
    return found == _statusEffects.end() ? Engine::Shared<StatusEffect>() : *found;
}

int Character::GetStatusEffectCount(StatusEffectId id) const {
    const auto isIt = [id](const auto& effect) { return effect->StatusEffectId() == id; };
    return static_cast<int>(std::count_if(_statusEffects.begin(), _statusEffects.end(), isIt) +
        std::count_if(_buildupStatusEffects.begin(), _buildupStatusEffects.end(), isIt));
}

std::vector<Engine::Shared<IStatusEffect>> Character::GetAllStatusEffectsOfType(StatusEffectType type, bool onlyRemovable) const {
    std::vector<Engine::Shared<IStatusEffect>> effects(_buildupStatusEffects.begin(), _buildupStatusEffects.end());
    effects.insert(effects.end(), _statusEffects.begin(), _statusEffects.end());
    // For None the whole of both lists comes back, buildups first, and onlyRemovable is not looked
    // at.
    if (type != StatusEffectType::None)
        std::erase_if(
            effects, [&](const auto& effect) { return effect->StatusEffectType() != type || (onlyRemovable && !effect->IsRemovable()); });
    return effects;
}

// With the flag set, a stun that has already triggered no longer counts.
bool Character::IsStunned(bool checkIfAlreadyTriggered) const {
    const auto stunned = GetStatusEffect<StunnedStatusEffect>();
    return stunned && !(checkIfAlreadyTriggered && stunned->HasTriggered());
}
bool Character::IsRooted() const { return GetStatusEffectCount(StatusEffectId::Root) > 0; }
bool Character::IsSilenced() const { return GetStatusEffectCount(StatusEffectId::Silence) > 0; }

static Engine::Routine Tick(Engine::Shared<IStatusEffect> effect, Engine::Routine work) {
    return ::Core::Guarded(std::move(work), Engine::Format("Tick of {0}", Engine::EnumName(effect->StatusEffectId())));
}

Engine::Routine Character::TickStatusEffects() {
    // Effects come and go while others work.
    for (const auto buildups = _buildupStatusEffects; const auto& buildup : buildups) co_await Tick(buildup, buildup->Tick());
    // This copy is taken after the buildups have ticked, so an effect that they add still ticks in
    // this round. One added by another status effect waits for the next call.
    for (const auto effects = _statusEffects; const auto& effect : effects) co_await Tick(effect, effect->TickTurns());
}

}

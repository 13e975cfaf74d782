/*
 * Scales a duel's numbers by the factors of the current season. Init fetches the season and, if
 * there is one, puts health effects on both contestants and hooks the listeners; CleanUp unhooks
 * the same list. When a signal asks who wants to change a value, Offer hands in a step bound to
 * this object, and that step later gets the running value and returns it multiplied, or untouched
 * if the characters aren't in the duel. The steps read _season without checking it, so they may be
 * hooked only once it is set.
 */
#include "game/battles/behaviours/PvpMaridsEffectsBattleBehaviour.h"

#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/PVPSeasonData.h"
#include "game/battles/BattleController.h"
#include "game/battles/statuseffects/PvpMaridsStatusEffects.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterTables.h"
#include "game/character/ModificationType.h"
#include "game/character/Player.h"
#include "game/items/HandHeldMechanicType.h"
#include "game/presentation/UIManager.h"
#include "game/ui/online/ChatView.h"

#include <algorithm>

namespace Battles::Behaviours {

using namespace ::Core::Signals;
using ::Character::CharacterStat, ::Character::ModificationType;
using StatusEffects::PvpMaridsGoingSecondStatusEffect, StatusEffects::PvpMaridsStatusEffect;

void PvpMaridsEffectsBattleBehaviour::Init() {
    const auto interface = UIManager::Current();
    // A missing interface or chat view leaves _season empty, and then Init ends before any effect
    // is added or any step is hooked.
    if (interface && interface->ChatView) _season = interface->ChatView->PvpSeasonData();
    if (!_season) return;
    StrengthenBoth();
    ListenToAll(true);
}

void PvpMaridsEffectsBattleBehaviour::StrengthenBoth() {
    const auto duel = BattleController::PVPInstance;
    const auto match = duel->ActiveMatch();
    // The buff of the match goes before that of the season, but only above zero: a match that
    // carries 0 falls back to the season.
    const float health = match && match->maridHPBuff > 0 ? match->maridHPBuff : _season->MaridHPBuff;
    const Who first = duel->GetCharacter(Contestant::First), second = duel->GetCharacter(Contestant::Second);
    // The cast gives nothing if the first contestant isn't a Player. He then counts as level 0,
    // and the second gets the minimum extra.
    const auto player = Engine::RefCast<::Character::Player>(first);
    // The further the first one has come, the more an early blow of his is worth.
    const float progress = std::clamp(
        static_cast<float>(player ? player->Level() : 0) / static_cast<float>(::Character::Experience::GetMaxLevel()), 0.0f, 1.0f);
    // With 0.1 as minimum, 0.3 as maximum and a level halfway to the highest, the extra is 0.2.
    // The clamp above keeps it between the two ends.
    const float extra = std::lerp(_season->MaridGoingSecondMinHealthPercent, _season->MaridGoingSecondMaxHealthPercent, progress);
    const auto times = [](float factor) {
        return PvpMaridsStatusEffect::Modifications{{CharacterStat::MaxHealth, ModificationType::Multiplicative, factor}};
    };
    first->AddStatusEffect(Engine::MakeShared<PvpMaridsStatusEffect>(first, first, times(health), _season));
    second->AddStatusEffect(Engine::MakeShared<PvpMaridsGoingSecondStatusEffect>(
        second, second, times(health + extra), times(health), _season, _season->MaridGoingSecondTurns));
}

// Without a duel the answer is false, so the steps below pass their values through unchanged.
bool PvpMaridsEffectsBattleBehaviour::IsInDuel(const Who& character) {
    const auto duel = BattleController::PVPInstance;
    return duel && duel->IsCharacterPartOfBattle(character, false);
}

// --- factors ---

template <auto Factor>
float PvpMaridsEffectsBattleBehaviour::OfBoth(Who source, Who target, float /*original*/, float current) {
    // Works on the running value, not the original, so what earlier steps did is kept: 0.2 with a
    // factor of 1.5 becomes 0.3. Both characters must belong to the duel.
    return IsInDuel(source) && IsInDuel(target) ? current * (*_season).*Factor : current;
}
// The same for pipelines that know only one character.
template <auto Factor>
float PvpMaridsEffectsBattleBehaviour::OfOne(Who character, float /*original*/, float current) {
    return IsInDuel(character) ? current * (*_season).*Factor : current;
}
float PvpMaridsEffectsBattleBehaviour::StunBuildup(Who source, Who target, ::HandHeldMechanicType mechanic, float original, float current) {
    return mechanic == ::HandHeldMechanicType::Stun ? OfBoth<&Season::MaridStunChance>(source, target, original, current) : current;
}
// Takes the potion only because the pipeline's signature has one; the factor doesn't depend on it.
float PvpMaridsEffectsBattleBehaviour::Potion(Who character, Engine::Shared<::PersistentItem> /*potion*/, float original, float current) {
    return OfOne<&Season::MaridPotionEfficiency>(character, original, current);
}

template <class Function, auto Work>
void PvpMaridsEffectsBattleBehaviour::Offer(Collector<::Util::PriorityDelegate<Function>> collect) {
    // Place matters for a multiplication. An addition of 0.1 made before a factor of 1.5 turns 0.2
    // into 0.45, one made after it into 0.4.
    constexpr std::int32_t AfterTheOthers = 666;
    collect({AfterTheOthers, ::Util::Step<Work>(this)});
}

// Function and Work are part of the bound method, so switching off must name the same three
// arguments as switching on.
template <class Signal, class Function, auto Work>
void PvpMaridsEffectsBattleBehaviour::Listen(bool isOn) {
    Signals::Hear<Signal>(isOn, Engine::Bind<&PvpMaridsEffectsBattleBehaviour::Offer<Function, Work>>(this));
}

// One list serves both directions, so a line added here is hooked by Init and unhooked by CleanUp
// alike. Function has to fit the signature of Work.
void PvpMaridsEffectsBattleBehaviour::ListenToAll(bool isOn) {
    using Rules = PvpMaridsEffectsBattleBehaviour;
    Listen<OnModifyCriticalHitChance, ModifyChanceFunc, &Rules::OfBoth<&Season::MaridCritChance>>(isOn);
    Listen<OnModifyCriticalHitDamageModifier, ModifyChanceFunc, &Rules::OfBoth<&Season::MaridCritDamage>>(isOn);
    Listen<OnModifyBlockChance, ModifyChanceFunc, &Rules::OfBoth<&Season::MaridBlock>>(isOn);
    Listen<OnModifyDodgeChance, ModifyChanceFunc, &Rules::OfBoth<&Season::MaridDodge>>(isOn);
    Listen<OnModifyBuildupFillAmount, ModifyBuildupFillAmountFunc, &Rules::StunBuildup>(isOn);
    Listen<OnModifyWeaponAttackDamage, ModifyWeaponAttackDamageFunc, &Rules::OfOne<&Season::MaridDamage>>(isOn);
    Listen<OnModifyPotionEfficiency, ModifyPotionEfficiencyFunc, &Rules::Potion>(isOn);
    Listen<OnModifyAfterlifeHealPercent, ModifyHealPercentFunc, &Rules::OfOne<&Season::MaridAfterlifeHealEfficiency>>(isOn);
    Listen<OnModifyBiteHealPercent, ModifyHealPercentFunc, &Rules::OfOne<&Season::MaridBiteHealEfficiency>>(isOn);
}

}

/*
 * Makes the numbers and words that float up in the world for blows, healing, focus, loot and
 * messages. The static Do methods build the text and go through Say or Change to Spawn, which
 * takes the look from the one Instance; DoDamageNumber picks its look by damage type and calls
 * SpawnFrom itself. SpawnFrom places the number and sets layer, drift and push offset, and the
 * callers then add texts and colour. Without an Instance, a camera or a look the result is an
 * empty Number, so whoever changes it further has to check it first.
 */
#include "game/battles/DamageNumbersManager.h"

#include "engine/draw/Camera.h"
#include "engine/object/Error.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"
#include "engine/text/FloatingNumber.h"
#include "game/battles/BattleController.h"
#include "game/battles/BattlePositionController.h"
#include "game/character/Character.h"
#include "game/character/CharacterStat.h"
#include "game/character/CharacterStatExtensions.h"
#include "game/character/Damage.h"
#include "game/core/LocalizationHelper.h"
#include "game/items/ResourceType.h"
#include "game/items/TypeTables.h"
#include "game/util/FloatExtensions.h"

REFLECT(Battles::DamageNumberByDamageType)
    FIELD(DamageType)
    FIELD(Number)
END
REFLECT(Battles::DamageNumbersManager, Engine::Component)
    FIELD(_damageNumbers)
    FIELD(_focusNumber)
    FIELD(_healNumber)
    FIELD(_dodged)
    FIELD(_blocked)
    FIELD(_stunned)
    FIELD(_immune)
    FIELD(_goldLoot)
    FIELD(_shardLoot)
    FIELD(_bloodstoneLoot)
    FIELD(_essenceLoot)
    FIELD(_xpLoot)
    FIELD(_genericText)
    FIELD(_genericTextExcocetMiddle)
END

namespace Battles {

using ::Character::CharacterStat;
using ::Localization::LocalizationHelper;
using ::Util::DamageEffectiveness;
namespace FloatExtensions = ::Util::ExtensionMethods::FloatExtensions;
namespace StatNames = ::Character::CharacterStatExtensions;

static constexpr Engine::Color CriticalColor{1, 235 / 255.0f, 4 / 255.0f, 1};
// PushPerLine is counted once for each line of text a number has, and AboveLoot lifts loot above
// the place it is given.
static constexpr float Drift = 0.4f, PushPerLine = 0.4f, AboveLoot = 0.5f;

Engine::Ref<DamageNumbersManager> DamageNumbersManager::Instance;

void DamageNumbersManager::OnCreated() {
    Component::OnCreated();
    // The manager created last is the one the static methods use. Until one is created they give
    // back empty numbers.
    Instance = this;
}

// --- every number ---

DamageNumbersManager::Number DamageNumbersManager::SpawnFrom(
    const Look& look, Place position, bool keepOriginalY, std::optional<float> number) {
    // The camera is needed to find the side of the screen, so without one nothing is spawned.
    const auto camera = Engine::Camera::Main();
    if (!look || !camera) return {};
    const auto fight = BattleController::Instance;
    // Side by side they can be read best.
    if (!keepOriginalY && fight && fight->IsBattleActive()) position.Y = camera->ViewportToWorld({0, ViewportPositionY, 0}).Y;
    const Number made = Engine::FloatingNumber::Spawn(look, position, number);
    // The layer is optional: when it isn't found, the number keeps the one it has.
    if (const int bright = Engine::Layers::Find("Numbers"); bright >= 0) made->SetLayer(bright);
    // Towards the middle, where there is room.
    const float place = camera->WorldToViewport(position).X;
    // The viewport runs from 0 at the left to 1 at the right. A number at 0.3 drifts by 0 to 0.4
    // to the right, one at 0.7 by as much to the left. Between 0.49 and 0.51 no drift is set, so
    // small differences around the centre don't push a number to one side.
    if (FloatExtensions::ApproximatelyLessThan(place, 0.49f)) {
        made->SetDrift(0, Drift);
        made->SetSpamGroup("Left");
    } else if (FloatExtensions::ApproximatelyGreaterThan(place, 0.51f)) {
        made->SetDrift(-Drift, 0);
        made->SetSpamGroup("Right");
    } else made->SetSpamGroup("Middle");
    // One line for the number itself and one each for the texts above and below: with both it is 3
    // * 0.4 = 1.2. Whoever switches a text on or off later has to set this again.
    made->SetPushOffset(PushPerLine * static_cast<float>(1 + (made->IsTopTextEnabled() ? 1 : 0) + (made->IsBottomTextEnabled() ? 1 : 0)));
    return made;
}

DamageNumbersManager::Number DamageNumbersManager::Spawn(
    Look DamageNumbersManager::* look, Place position, bool keepOriginalY, std::optional<float> number) {
    // The look comes as a pointer to a member, so callers can name it without touching Instance,
    // which may still be empty.
    return Instance ? SpawnFrom(Instance.Get()->*look, position, keepOriginalY, number) : Number();
}

DamageNumbersManager::Number DamageNumbersManager::Say(
    Look DamageNumbersManager::* look, const std::string& text, Place position, bool keepOriginalY) {
    // No number is passed on, so what is said stands in the left text alone.
    const Number made = Spawn(look, position, keepOriginalY);
    if (!made) return {};
    made->SetLeftText(text);
    made->EnableLeftText(true);
    return made;
}

// --- blows ---

DamageNumbersManager::Number DamageNumbersManager::DoAttackResult(
    const ::Util::AttackResult& result, const ::Character::Damage& damage, Place position, bool keepOriginalY) {
    // Each known result returns from its case, so the exception below is met just by a value that
    // isn't named here.
    switch (result.AttackResultType()) {
        case ::Util::AttackResultType::Hit:
            // The crit flag goes in twice: once for text and colour, once to allow the shaking of
            // the camera. A caller of DoDamageNumber can so show a critical hit without the shake.
            return DoDamageNumber(static_cast<float>(damage.Value), result.damageType, result.damageEffectiveness,
                result.handHeldMechanicBuildup, result.handHeldMechanicType, result.isCrit, position, keepOriginalY, result.isCrit);
        case ::Util::AttackResultType::Dodged: return DoDodged(position, keepOriginalY);
        case ::Util::AttackResultType::Blocked: return DoBlocked(position, keepOriginalY);
    }
    throw Engine::OutOfRangeError("result", static_cast<long long>(result.AttackResultType()));
}

// A mechanic together with a buildup of 0 means the damage comes from the mechanic itself, so its
// sign is used. A hit that adds to a buildup, say 12 of bleeding, keeps the sign of its damage
// type. Types that are neither physical nor magical get none.
static std::string SignOf(DamageType damageType, float buildUp, HandHeldMechanicType mechanic) {
    // What a bleeding or a poison does shows its own sign.
    if (mechanic != HandHeldMechanicType::None && FloatExtensions::ApproximatelyEqual(buildUp, 0))
        return HandHeldMechanicTypeExtensions::GetSpriteAsset(mechanic);
    if (DamageTypeExtensions::IsPhysical(damageType)) return DamageTypeExtensions::GetSpriteAsset(damageType);
    if (DamageTypeExtensions::IsMagical(damageType)) return DamageTypeExtensions::GetSpriteAsset(damageType, 135, -0.15f);
    return "";
}

DamageNumbersManager::Number DamageNumbersManager::DoDamageNumber(float damage, DamageType damageType, DamageEffectiveness resistance,
    float buildUp, HandHeldMechanicType mechanic, bool isCrit, Place position, bool keepOriginalY, bool shakeCameraOnCrit) {
    // Asked here as well, because the table of looks is read straight from Instance without going
    // through Spawn.
    if (!Instance) return {};
    const auto& looks = Instance->_damageNumbers;
    // The first row with the type wins. A type without a row is an error and throws, while a row
    // with an empty look just gives an empty number.
    const auto look = std::find_if(looks.begin(), looks.end(), [&](const auto& one) { return one.DamageType == damageType; });
    if (look == looks.end())
        throw Engine::InvalidOperationError("there is no number for damage of the type " + Engine::EnumName(damageType));
    const Number made = SpawnFrom(look->Number, position, keepOriginalY, damage);
    if (!made) return {};
    // The text is set in either case, but seen just for critical hits.
    made->SetTopText(LocalizationHelper::GetLocalizedString("DamageNumber/Critical"));
    made->EnableTopText(isCrit);
    // SpawnFrom measured this before the top text was switched, so it is counted again: a critical
    // hit without a bottom text gets 2 * 0.4 = 0.8.
    made->SetPushOffset(PushPerLine * static_cast<float>(1 + (isCrit ? 1 : 0) + (made->IsBottomTextEnabled() ? 1 : 0)));
    made->SetColor(isCrit ? CriticalColor : Engine::Color::White);
    const auto fight = BattleController::Instance;
    // The shake is left out when no fight or no position controller is there; the number appears
    // all the same.
    if (isCrit && shakeCameraOnCrit && fight && fight->PositionController()) fight->PositionController()->ShakeCameraTarget();
    // A green arrow up for effective damage, a red one down for ineffective, and nothing for the
    // rest.
    const std::string arrow = resistance == DamageEffectiveness::Effective ? "<sprite=\"ArrowUp\" index=0 color=#00FF00FF>"
        : resistance == DamageEffectiveness::Ineffective                   ? "<sprite=\"ArrowDown\" index=0 color=#FF0000FF>"
                                                                           : "";
    const std::string sign = SignOf(damageType, buildUp, mechanic);
    // The space belongs to the sign, so without a sign none is left hanging behind the arrow.
    made->SetRightText(arrow + (sign.empty() ? "" : " " + sign));
    return made;
}

DamageNumbersManager::Number DamageNumbersManager::DoBleed(
    int damage, DamageEffectiveness resistance, bool isCrit, Place position, bool keepOriginalY) {
    // Uses the look of slashing damage. The buildup of 0 makes SignOf choose the sign of bleeding
    // over that of slashing.
    return DoDamageNumber(static_cast<float>(damage), DamageType::Slashing, resistance, 0, HandHeldMechanicType::Bleed, isCrit, position,
        keepOriginalY, isCrit);
}

DamageNumbersManager::Number DamageNumbersManager::DoDodged(Place position, bool keepOriginalY) {
    // There is no text of its own for this: the word is the localized name of the dodge stat, so a
    // new wording there shows up here too.
    const std::string text = StatNames::GetLocalizedName(CharacterStat::DodgeChance) + " <sprite=\"Dodge\" index=0>";
    return Say(&DamageNumbersManager::_dodged, text, position, keepOriginalY);
}

DamageNumbersManager::Number DamageNumbersManager::DoBlocked(Place position, bool keepOriginalY) {
    const std::string text = LocalizationHelper::GetLocalizedString("Battle/FloatingTip/Blocked") + " <sprite=\"Block\" index=0>";
    return Say(&DamageNumbersManager::_blocked, text, position, keepOriginalY);
}

DamageNumbersManager::Number DamageNumbersManager::DoStunned(Place position, bool keepOriginalY) {
    const std::string text = LocalizationHelper::GetLocalizedString("StatusEffects/Name/Stunned") + " <sprite=\"Stun\" index=0>";
    return Say(&DamageNumbersManager::_stunned, text, position, keepOriginalY);
}

DamageNumbersManager::Number DamageNumbersManager::DoImmune(Place position, bool keepOriginalY) {
    return Say(
        &DamageNumbersManager::_immune, LocalizationHelper::GetLocalizedString("Battle/FloatingTip/Immune"), position, keepOriginalY);
}

// --- what is gained and lost ---

DamageNumbersManager::Number DamageNumbersManager::Change(
    Look DamageNumbersManager::* look, float change, const std::string& what, Place position, bool keepOriginalY) {
    // The number is made without its sign, which goes in front as the left text: a change of -12
    // becomes "-" and 12. A change of about 0 gets a plus.
    const Number made = Spawn(look, position, keepOriginalY, std::abs(change));
    if (!made) return {};
    made->SetLeftText(FloatExtensions::ApproximatelyLessThan(change, 0) ? "-" : "+");
    made->EnableLeftText(true);
    // These numbers have no line above them, whatever the look brings along.
    made->EnableTopText(false);
    made->SetRightText(" " + what);
    return made;
}

DamageNumbersManager::Number DamageNumbersManager::DoFocusNumber(float focus, Place position, bool keepOriginalY) {
    return Change(
        &DamageNumbersManager::_focusNumber, focus, StatNames::GetLocalizedShortHand(CharacterStat::Focus), position, keepOriginalY);
}

DamageNumbersManager::Number DamageNumbersManager::DoHealNumber(float health, Place position, bool keepOriginalY) {
    return Change(
        &DamageNumbersManager::_healNumber, health, StatNames::GetLocalizedShortHand(CharacterStat::Health), position, keepOriginalY);
}

// Here the amount is part of the text, unlike in Change, and the plus is fixed, so it suits gains
// and not losses. What follows is joined without a space; a caller who wants one brings it along.
static std::string Gain(int amount, const std::string& what) { return "+" + std::to_string(amount) + what; }
static std::string Gain(int amount, ResourceType type) { return Gain(amount, ResourceTypeExtensions::GetSpriteAsset(type)); }

DamageNumbersManager::Number DamageNumbersManager::DoGoldLoot(int amount, Place position, bool keepOriginalY) {
    // The lift takes effect where the height is kept. In an active battle without keepOriginalY,
    // SpawnFrom replaces Y and the lift is lost; the same goes for the other kinds of loot.
    return Say(&DamageNumbersManager::_goldLoot, Gain(amount, ResourceType::Gold), position + Place{0, AboveLoot, 0}, keepOriginalY);
}
DamageNumbersManager::Number DamageNumbersManager::DoShardLoot(int amount, Place position, bool keepOriginalY) {
    return Say(&DamageNumbersManager::_shardLoot, Gain(amount, ResourceType::Shards), position + Place{0, AboveLoot, 0}, keepOriginalY);
}
DamageNumbersManager::Number DamageNumbersManager::DoBloodstoneLoot(int amount, Place position, bool keepOriginalY) {
    return Say(
        &DamageNumbersManager::_bloodstoneLoot, Gain(amount, ResourceType::BloodStone), position + Place{0, AboveLoot, 0}, keepOriginalY);
}
DamageNumbersManager::Number DamageNumbersManager::DoEssenceLoot(int amount, Place position, bool keepOriginalY) {
    return Say(&DamageNumbersManager::_essenceLoot, Gain(amount, ResourceType::Essence), position + Place{0, AboveLoot, 0}, keepOriginalY);
}
DamageNumbersManager::Number DamageNumbersManager::DoXPLoot(int amount, Place position, bool keepOriginalY) {
    // Experience has no resource sign, so the short hand of the stat stands behind the number,
    // with its own space in front.
    const std::string text = Gain(amount, " " + StatNames::GetLocalizedShortHand(CharacterStat::Experience));
    return Say(&DamageNumbersManager::_xpLoot, text, position + Place{0, AboveLoot, 0}, keepOriginalY);
}

// --- words ---

DamageNumbersManager::Number DamageNumbersManager::DoGenericText(const std::string& text, Place position, bool keepOriginalY) {
    return Say(&DamageNumbersManager::_genericText, text, position, keepOriginalY);
}

// Meant for a number one of the Do methods has given back; an empty number or heading changes
// nothing. The push offset grows to two lines, 0.8, to make room for the heading above the text.
void DamageNumbersManager::SetHeading(const Number& number, const std::string& heading) {
    if (!number || heading.empty()) return;
    number->SetTopText("<uppercase>" + heading + "</uppercase>");
    number->EnableTopText(true);
    number->SetPushOffset(2 * PushPerLine);
}

DamageNumbersManager::Number DamageNumbersManager::DoGenericTextMiddle(const std::string& text) {
    const auto camera = Engine::Camera::Main();
    // Checked here as well, because the place is worked out with the camera before SpawnFrom gets
    // to its own check.
    if (!camera) return {};
    // Half of the width lies between the two limits in SpawnFrom, so this text gets no drift and
    // belongs to the "Middle" group.
    return Say(&DamageNumbersManager::_genericTextExcocetMiddle, text, camera->ViewportToWorld({0.5f, 0.5f, 0}), false);
}

}

/*
 * Lays out a card for each skill and keeps a fight going in which touched abilities are performed.
 * Cards and fight meet in _wanted alone: Show writes it, and FightForEver takes it out once the
 * fight is in its decision phase. Perform then plays the ability between the two signals, and the
 * loop waits again. Services must offer a SkillRepository before this component starts.
 */
#include "game/skills/SkillGallery.h"

#include "engine/draw/Sprite.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiText.h"
#include "game/battles/BattleController.h"
#include "game/character/CharacterStat.h"
#include "game/character/Player.h"
#include "game/core/signals/BattleSignals.h"
#include "game/core/signals/Signals.h"
#include "game/items/HeldInHand.h"
#include "game/items/ItemSlotType.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillID.h"
#include "game/skills/SkillRepository.h"
#include "game/skills/abilities/RegularWeaponAttackAbility.h"
#include "game/world/characters/NPC.h"

#include <algorithm>

REFLECT(Skills::SkillGallery, Engine::Component)
    FIELD(_player)
    FIELD(_opponent)
    FIELD(_weapons)
    FIELD(_sheet)
    FIELD(_card)
    OPERATION(Show)
END

namespace Skills {

using ::Battles::BattleController, ::Battles::BattlePhase;
using ::Character::CharacterStat;
using ::Core::Signals::Signals;

// Plain blows have no picture, and passives nothing to look at.
static bool IsToSee(const Engine::Asset<Skill>& skill) {
    return skill->Icon() && dynamic_cast<const Abilities::Ability*>(skill.Get()) != nullptr;
}

void SkillGallery::OnStarted() {
    Component::OnStarted();
    // A copy, so that sorting leaves the repository alone; its places refer to the original order.
    // The partition is stable, so both halves keep that order.
    auto skills = SkillRepository::GetInstance()->Skills();
    std::ranges::stable_partition(skills, &IsToSee);
    for (const auto& skill : skills) AddCard(skill);
    StartRoutine(FightForEver());
}

void SkillGallery::AddCard(const Engine::Asset<Skill>& skill) {
    const auto card = Engine::Instantiate(*_card, _sheet);
    // Show parses this name back into the id, so it must stay the exact enumeration name.
    card->SetName(Engine::EnumName(skill->SkillID()));
    card->ChildByName("Name")->Get<Engine::UiText>()->SetText(skill->GetName());
    card->ChildByName("Text")->Get<Engine::UiText>()->SetText(skill->GetDescription(_player, 1));
    card->ChildByName("Picture")->SetActive(static_cast<bool>(skill->Icon()));
    card->ChildByName("Picture")->Get<Engine::Image>()->SetPicture(skill->Icon());
    // Passives can't be touched, since Show asks the repository for an ability and that raises an
    // error for anything else.
    card->Get<Engine::Button>()->SetInteractable(dynamic_cast<const Abilities::Ability*>(skill.Get()) != nullptr);
    card->SetActive(true);
}

void SkillGallery::Show(Engine::Ref<Engine::Button> card) {
    const auto skill = static_cast<SkillID>(*Engine::EnumTypeOf<SkillID>().Parse(card->Name()));
    // There is room for one wish: a second touch before the fight takes it replaces the first.
    _wanted = SkillRepository::GetInstance()->GetSkill<Abilities::Ability>(skill);
}

Engine::Routine SkillGallery::FightForEver() {
    co_await Engine::Seconds(1);
    // The first id goes to the right hand and the second to the left; further ones are ignored,
    // and an empty list adds nothing.
    for (std::size_t hand = 0; hand < _weapons.size() && hand < 2; ++hand)
        _player->AddItemToInventory(_weapons[hand], hand == 0 ? ItemSlotType::HandHeldRight : ItemSlotType::HandHeldLeft);
    const auto fight = BattleController::PVEInstance;
    fight->StartFight(_player, _opponent);
    while (true) {
        co_await Engine::Until([this, fight] { return _wanted && fight->BattlePhase() == BattlePhase::Decision; });
        // Taking the wish out makes a touch count once. A touch during the performance is kept for
        // the next round.
        const auto wanted = std::exchange(_wanted, {});
        // Both start each performance afresh, so what earlier ones cost in health or focus doesn't
        // pile up.
        Refresh(_player);
        Refresh(_opponent);
        // Weapon blows get their instance from the fight, which is told the hand; other abilities
        // generate their own data. ConsumeConsumable is dropped without being performed.
        if (dynamic_cast<const Abilities::RegularWeaponAttackAbility*>(wanted.Get()))
            co_await Perform(fight->GetRegularWeaponAttackInstance(_player, _opponent, ::HeldInHand::Right, 0, 0, true));
        else if (wanted->SkillID() != SkillID::ConsumeConsumable)
            co_await Perform(wanted->GetInstance(wanted->GenerateAbilityData(_player)));
    }
}

// As in a turn, which never ends here.
Engine::Routine SkillGallery::Perform(Engine::Shared<Abilities::Ability> ability) {
    const auto fight = BattleController::PVEInstance;
    // The source comes from the instance data, so this needs an instance made for a fighter, not
    // the repository's template.
    const auto source = ability->InstanceData()->Source, opponent = fight->GetOpponentTo(source);
    if (ability->UseAttackPosition()) co_await fight->MoveToAttackPosition(source, opponent, ability);
    Signals::Get<::Core::Signals::PrePerformAbility>().Dispatch(ability);
    co_await ability->PerformAbilityRoutine();
    Signals::Get<::Core::Signals::PostPerformAbility>().Dispatch(ability);
    // Under the same condition as the way there, so whoever stepped forward also returns before
    // the effects tick.
    if (ability->UseAttackPosition()) co_await fight->MoveBackToBattlePosition(source, opponent);
    co_await opponent->TickStatusEffects();
    co_await source->TickStatusEffects();
}

void SkillGallery::Refresh(const Engine::Ref<::Character::Character>& fighter) {
    // Asks for the whole maximum rather than the missing part: at 30 of 100 it still heals by 100.
    fighter->Heal(fighter->MaxHealth(), true, false);
    fighter->SetCharacterStat(CharacterStat::Focus, static_cast<float>(fighter->MaxFocus()));
}

}

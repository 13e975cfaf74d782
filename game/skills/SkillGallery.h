#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"
#include "engine/object/Shared.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Character {
class Character;
class NPC;
class Player;
}

namespace Engine {
class Button;
}

namespace Skills {

namespace Abilities {
class Ability;
}
class Skill;

// Shows every skill with its picture, name and text, and two in a fight without end, who perform the ability that is touched. For those
// who make skills: open the scene SkillGallery after a change of the table, its texts, pictures or effects.
class SkillGallery : public Engine::Component {
public:
    // The card of an ability was touched.
    void Show(Engine::Ref<Engine::Button> card);

protected:
    void OnStarted() override;

private:
    void AddCard(const Engine::Asset<Skill>& skill);
    Engine::Routine FightForEver();
    static Engine::Routine Perform(Engine::Shared<Abilities::Ability> ability);
    static void Refresh(const Engine::Ref<::Character::Character>& fighter);

    Engine::Ref<::Character::Player> _player;
    Engine::Ref<::Character::NPC> _opponent;
    std::vector<int> _weapons;  // of the player: right and left
    Engine::Ref<Engine::Object> _sheet, _card;
    Engine::Asset<Abilities::Ability> _wanted;

    REFLECTED
};

}

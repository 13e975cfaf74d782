#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

namespace Engine {
class Image;
class Sprite;
class UiEffect;
class UiText;
}
namespace Skills {
class Skill;
enum class SkillID;
}

namespace UI {

// A leaf or fruit of the skill tree: one skill, with the level that the player bought.
class SkillsViewEntry : public Engine::Component {
public:
    ::Skills::SkillID SkillID() const { return _skillID; }
    const Engine::Asset<::Skills::Skill>& Skill() const { return _skill; }  // none for a place that is kept free
    bool IsAbility() const;
    bool IsLearned() const;
    Engine::Asset<Engine::Sprite> Sprite() const;
    void InspectSkill();
    // A pad stands on it.
    void SetSelected(bool isSelected);

protected:
    void OnCreated() override;
    void OnStarted() override;

private:
    void OnSkillLevelChanged(::Skills::SkillID skill);
    void Refresh();
    void UpdateLevelText();
    void UpdateLock();
    void ShowPictures(bool isUnlocked);
    void ShowWhetherItWaits();

    ::Skills::SkillID _skillID{};
    Engine::Asset<::Skills::Skill> _skill;
    Engine::Ref<Engine::Object> _levelRoot, _glow, _waits;
    Engine::Ref<Engine::UiText> _levelText, _lockText;
    Engine::Ref<Engine::Image> _icon, _secondIcon;  // a picture may have two parts
    Engine::Ref<Engine::UiEffect> _grayscaleEffect, _secondGrayscaleEffect;

    REFLECTED
};

}

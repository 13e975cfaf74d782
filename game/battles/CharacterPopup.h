#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Component.h"

#include <vector>

namespace Character {
class Character;
}
namespace Engine {
class Image;
class RectTransform;
class ScrollView;
class UiText;
}
namespace Skills {
class Skill;
}
namespace UI {
class CharacterStatLabelValueText;
class LabelValueText;
}

namespace Battles::UI {

class BattleStatusEffectPanelEntry;

// What a gamepad can stand on in there.
class ICharacterPopupNavigable {
public:
    virtual Engine::Ref<Engine::RectTransform> RectTransform() const = 0;
    virtual void SetSelected(bool isSelected) = 0;
    virtual void ShowInformation() = 0;

protected:
    ~ICharacterPopupNavigable() = default;
};

// A passive skill of an opponent.
class CharacterPopupSkillEntry : public Engine::Component, public ICharacterPopupNavigable {
public:
    void Setup(Engine::Ref<::Character::Character> character, Engine::Asset<::Skills::Skill> skill, int level);
    Engine::Ref<Engine::RectTransform> RectTransform() const override;
    void SetSelected(bool isSelected) override;
    void ShowInformation() override;

private:
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<::Character::Character> _character;
    Engine::Asset<::Skills::Skill> _skill;
    int _level = 0;

    REFLECTED
};

// Tells about one of the two fighters: his numbers, what he knows, and what works on him. The effects bring their lines along, also
// while it is closed.
class CharacterPopup : public Engine::Component {
public:
    void Open(Engine::Ref<::Character::Character> character);
    void Close();

    // A new line for an effect, to be set up by it; and back again.
    Engine::Ref<BattleStatusEffectPanelEntry> AddStatusEffectEntry();
    void RemoveStatusEffectEntry(Engine::Ref<BattleStatusEffectPanelEntry> entry);

    // --- with a gamepad ---
    virtual bool HasNavigables() const { return !_navigables.empty(); }
    virtual void Navigate(int x, int y);
    void Select(int index);
    virtual void SubmitSelected();
    virtual void ClearSelection();

protected:
    void OnFrame() override;

private:
    using Navigable = Engine::Ref<ICharacterPopupNavigable>;
    void ShowSkills(const Engine::Ref<::Character::Character>& character);
    void ShowStatusEffects();
    void ShowChances(const Engine::Ref<::Character::Character>& character);
    void FindNavigables();

    Engine::Ref<Engine::UiText> _nameLabel;
    Engine::Ref<Engine::ScrollView> _scrollRect;
    float _scrollSpeed = 500;
    std::vector<Engine::Ref<::UI::CharacterStatLabelValueText>> _entries;
    Engine::Ref<::UI::LabelValueText> _dodgeChanceEntry, _blockChanceEntry;
    Engine::Ref<CharacterPopupSkillEntry> _skillEntry;  // the template
    Engine::Ref<Engine::Object> _skillsHeader, _skillsContainer;
    Engine::Ref<BattleStatusEffectPanelEntry> _statusEffectEntry;  // the template
    Engine::Ref<Engine::Object> _statusEffectsHeader, _statusEffectsContainer;

    std::vector<Engine::Ref<CharacterPopupSkillEntry>> _skillEntries;
    std::vector<Engine::Ref<BattleStatusEffectPanelEntry>> _statusEffectEntries;
    std::vector<Navigable> _navigables;
    int _selectedIndex = -1;

    REFLECTED
};

}

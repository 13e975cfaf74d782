#pragma once
#include "engine/object/Asset.h"
#include "engine/object/Shared.h"
#include "engine/text/Localization.h"
#include "game/input/PriorityComponent.h"

#include <vector>

namespace Backend {
class EventEntry;
}
namespace Character {
enum class CharacterStat;
}
namespace Engine {
class SoundEvent;
class UiText;
}
namespace World {
enum class PremiumChestType;
namespace LootBags {
struct LootBagContent;
}
}

namespace UI {

struct Purchase;

// How one kind of premium chest looks, sounds and is praised.
struct PremiumChestLook {
    ::World::PremiumChestType Type{};
    Engine::LocalizedString Header, Contents;
    Engine::Ref<Engine::Object> Image;
    Engine::Asset<Engine::SoundEvent> AppearSound, LoopSound, OpenSound;
};

// Offers a chest that is opened for shards; what was in it lies in a bag beside the player. An offer that is closed is gone.
class PremiumChestPopup : public ControllerSupport::PriorityComponent {
public:
    PremiumChestPopup();

    void OpenChest(::World::PremiumChestType type);
    // Common and rare ones cost nothing.
    bool IsOfferFree() const;
    void TryPayOpen();
    void QueryDestroyChest();
    void infoButtonPressed();
    void OpenStore();
    void Close();
    // In shards, also of those that open for nothing.
    static int GetCost(::World::PremiumChestType type);

    // For whoever shows a chest elsewhere: its arrival with the sound of its waiting, and its opening.
    void PlayAppearance(::World::PremiumChestType type);
    void PlayOpening(::World::PremiumChestType type);
    void StopLoops();

    // --- what is in it (PremiumChestLoot.cpp) ---

    static constexpr int AbyssalWeaponsLevelRequirement = 30, BloodstoneAmount = 100;
    static constexpr float AbyssalWeaponsChance = 0.05f;

    // The next chest of a kind always holds the same for the same character: it depends on what he owns and wears.
    static ::World::LootBags::LootBagContent GetLoot(::World::PremiumChestType type);
    // At certain times mythic chests hide abyssal weapons more often; none at others.
    static Engine::Shared<::Backend::EventEntry> GetAbyssalWeaponEvent();
    static float GetAbyssalWeaponChance();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void UpdateUI();
    void UpdateShards(::Character::CharacterStat stat);
    void TryPay(int cost);
    void PayAndOpen(const Purchase& chest);
    const PremiumChestLook& LookOf(::World::PremiumChestType type) const;
    static bool IsLessonExplaining();
    void Select(int row, int column);

    Engine::Ref<Engine::UiText> _headerLabel, _contentsLabel, _shardsLabel, _costLabel, _eventLabel;
    Engine::Ref<Engine::Object> _costRoot, _freeCaption, _eventRoot, _infoButton;
    std::vector<PremiumChestLook> _chests;
    Engine::LocalizedString _droppedAbyssalMythicLocalizedString, _abyssalMythicContentLocalizedString;
    Engine::Asset<Engine::SoundEvent> _destroySound;
    std::vector<Engine::Ref<Engine::Object>> _buttons;  // two rows of two

    ::World::PremiumChestType _premiumChestType;
    int _selectedRow = 0, _selectedCol = 0;
    Engine::Ref<Engine::Object> _selectedButton;
    double _timeOpened = 0;

    REFLECTED
};

}

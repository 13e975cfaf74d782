#pragma once
#include "game/battles/behaviours/BattleBehaviour.h"
#include "game/core/signals/AttackSignals.h"

namespace Backend {
class PVPSeasonData;
}

namespace Battles::Behaviours {

// The season's rules for duels: factors on health, luck, damage and healing of both. Without a season there are none.
class PvpMaridsEffectsBattleBehaviour : public BattleBehaviour {
public:
    void Init() override;
    void CleanUp() override { ListenToAll(false); }

private:
    using Who = Engine::Ref<::Character::Character>;
    using Season = ::Backend::PVPSeasonData;

    void StrengthenBoth();
    void ListenToAll(bool isOn);
    template <class Signal, class Function, auto Work>
    void Listen(bool isOn);
    template <class Function, auto Work>
    void Offer(::Core::Signals::Collector<::Util::PriorityDelegate<Function>> collect);

    // The work of each pipeline.
    template <auto Factor>
    float OfBoth(Who source, Who target, float original, float current);
    template <auto Factor>
    float OfOne(Who character, float original, float current);
    float StunBuildup(Who source, Who target, ::HandHeldMechanicType mechanic, float original, float current);
    float Potion(Who character, Engine::Shared<::PersistentItem> potion, float original, float current);
    static bool IsInDuel(const Who& character);

    Engine::Shared<Season> _season;
};

}

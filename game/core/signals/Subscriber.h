/*
 * Keeps a record for each listener that a derived object adds, so that one call can take them all
 * off again. On, OnStat and OnHands bind a method to the object, add it to a signal or character,
 * and store the matching End function with the data it needs. EndSubscriptions runs these records.
 * The derived class must call it before it dies, as no destructor here does so.
 */
#pragma once
#include "game/character/Character.h"
#include "game/core/signals/Signals.h"

#include <vector>

namespace Core::Signals {

// For plain objects that listen while something lasts. What they began to hear ends with one call, so nothing can be forgotten:
//
//     On<OnBattlePhaseChanged, &Snowball::OnBattlePhaseChanged>();
class Subscriber {
public:
    Subscriber() = default;
    // A copy hears nothing yet.
    Subscriber(const Subscriber&) {}
    // Assignment could overwrite records whose listeners are still added, and nobody could end
    // them.
    Subscriber& operator=(const Subscriber&) = delete;

protected:
    template <class Signal, auto Method>
    void On() {
        Signals::Get<Signal>().AddListener(Engine::Bind<Method>(Self<Method>(*this)));
        _subscriptions.push_back({&EndSignal<Signal, Method>, {}, {}});
    }
    // One stat of one character.
    template <auto Method>
    void OnStat(const Engine::Ref<::Character::Character>& character, ::Character::CharacterStat stat) {
        character->AddListenerOnCharacterStatChanged(stat, Engine::Bind<Method>(Self<Method>(*this)));
        _subscriptions.push_back({&EndStat<Method>, character, stat});
    }
    // A hand takes up its weapon, or loses it.
    template <auto Method>
    void OnHands(const Engine::Ref<::Character::Character>& character) {
        character->AddListenerOnHandHeldEnabledChanged(Engine::Bind<Method>(Self<Method>(*this)));
        _subscriptions.push_back({&EndHands<Method>, character, {}});
    }
    void EndSubscriptions() {
        // The list is emptied before the first End runs, so a second call finds nothing, and a
        // subscription made meanwhile goes into the new list and stays.
        for (const Subscription& subscription : std::exchange(_subscriptions, {})) subscription.End(*this, subscription);
    }

private:
    struct Subscription {
        // A plain function pointer is enough, because each template instance has its signal or
        // method built in.
        void (*End)(Subscriber& self, const Subscription& subscription);
        Engine::Ref<::Character::Character> Character;
        ::Character::CharacterStat Stat;
    };

    template <auto Method>
    static auto* Self(Subscriber& self) {
        return static_cast<typename Engine::Detail::MethodTraits<decltype(Method)>::Class*>(&self);
    }
    template <class Signal, auto Method>
    static void EndSignal(Subscriber& self, const Subscription&) {
        Signals::Get<Signal>().RemoveListener(Engine::Bind<Method>(Self<Method>(self)));
    }
    template <auto Method>
    static void EndStat(Subscriber& self, const Subscription& from) {
        // An empty character reference is passed over, whereas OnStat needs a valid one.
        if (from.Character) from.Character->RemoveListenerOnCharacterStatChanged(from.Stat, Engine::Bind<Method>(Self<Method>(self)));
    }
    template <auto Method>
    static void EndHands(Subscriber& self, const Subscription& from) {
        if (from.Character) from.Character->RemoveListenerOnHandHeldEnabledChanged(Engine::Bind<Method>(Self<Method>(self)));
    }

    std::vector<Subscription> _subscriptions;
};

}

#pragma once
#include "engine/object/Event.h"

#include <memory>
#include <string>
#include <type_traits>
#include <typeindex>
#include <unordered_map>

namespace Core::Signals {

// The base of every event that one part of the game announces to the others.
class ABaseSignal {
public:
    virtual ~ABaseSignal() = default;
    // The full name of the class, for example "Core.Signals.OnNewDay".
    virtual const std::string& Hash() const;

private:
    mutable std::string _hash;
};

// An event with its payload types. Each event is a class of its own that derives from this and adds nothing:
// `class OnNewDay : public ASignal<> {};`
template <class... Payload>
class ASignal : public ABaseSignal {
public:
    using Handler = Engine::Handler<Payload...>;

    // A handler that listens already moves to the end of the order, unless it may listen several times.
    void AddListener(Handler handler, bool allowAddingMultipleTimes = false) {
        if (allowAddingMultipleTimes) _callback.Add(std::move(handler));
        else _callback.AddAfterRemoving(std::move(handler));
    }
    void RemoveListener(const Handler& handler) { _callback.Remove(handler); }
    // Calls every listener at once, in order. An error in one of them ends the dispatch and reaches the caller.
    void Dispatch(Payload... payload) const { _callback.Invoke(std::forward<Payload>(payload)...); }

private:
    Engine::Event<Payload...> _callback;
};

// Holds the one instance of each signal class, made when somebody first asks for it.
class SignalHub {
public:
    template <class SType>
    SType& Get() {
        static_assert(std::is_base_of_v<ABaseSignal, SType>);
        auto& signal = signals[typeid(SType)];
        if (!signal) signal = std::make_unique<SType>();
        return static_cast<SType&>(*signal);
    }
    // Only signals that exist already are found; the last two ignore all others, and signals with a payload.
    ABaseSignal* GetSignalByHash(const std::string& signalHash) const;
    void AddListenerToHash(const std::string& signalHash, const Engine::Handler<>& handler);
    void RemoveListenerFromHash(const std::string& signalHash, const Engine::Handler<>& handler);

private:
    std::unordered_map<std::type_index, std::unique_ptr<ABaseSignal>> signals;
};

// How the whole game reaches the hub. Ask anew at every use:
//     Signals::Get<OnNewDay>().AddListener(Engine::Bind<&Shop::OnNewDay>(this));
class Signals {
public:
    template <class SType>
    static SType& Get() {
        return hub->Get<SType>();
    }
    // For whoever begins and ends to listen in one place: Signals::Hear<OnNewDay>(isOn, Engine::Bind<&Shop::OnNewDay>(this));
    template <class SType>
    static void Hear(bool isOn, const typename SType::Handler& handler) {
        if (isOn) Get<SType>().AddListener(handler);
        else Get<SType>().RemoveListener(handler);
    }
    static void AddListenerToHash(const std::string& signalHash, const Engine::Handler<>& handler);
    static void RemoveListenerFromHash(const std::string& signalHash, const Engine::Handler<>& handler);
    // At the start of the application: a new, empty hub.
    static void Init();

private:
    static std::unique_ptr<SignalHub> hub;
};

}

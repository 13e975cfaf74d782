/*
 * Finds signals by the text of their class name and adds or removes plain handlers on them, for
 * callers that hold only a string. The static calls of Signals pass on to the current hub, which
 * looks through the signals made so far and compares each Hash. Startup puts a fresh hub in place.
 */
#include "game/core/signals/Signals.h"

#include "engine/object/Startup.h"

#include <cxxabi.h>

#include <cstdlib>

namespace Core::Signals {

std::unique_ptr<SignalHub> Signals::hub = std::make_unique<SignalHub>();

const std::string& ABaseSignal::Hash() const {
    if (_hash.empty()) {
        int status = 0;
        const std::unique_ptr<char, decltype(&std::free)> name(
            abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, &status), &std::free);
        // The demangled name has two colons between scopes: the first becomes a dot and the second
        // is skipped, so Core::Signals::OnNewDay gives Core.Signals.OnNewDay.
        for (const char* c = name.get(); *c; ++c) {
            _hash += *c == ':' ? '.' : *c;
            if (*c == ':') ++c;
        }
    }
    return _hash;
}

ABaseSignal* SignalHub::GetSignalByHash(const std::string& signalHash) const {
    for (const auto& [type, signal] : signals)
        if (signal->Hash() == signalHash) return signal.get();
    return nullptr;
}

void SignalHub::AddListenerToHash(const std::string& signalHash, const Engine::Handler<>& handler) {
    if (auto* signal = dynamic_cast<ASignal<>*>(GetSignalByHash(signalHash))) signal->AddListener(handler);
}

void SignalHub::RemoveListenerFromHash(const std::string& signalHash, const Engine::Handler<>& handler) {
    if (auto* signal = dynamic_cast<ASignal<>*>(GetSignalByHash(signalHash))) signal->RemoveListener(handler);
}

void Signals::AddListenerToHash(const std::string& signalHash, const Engine::Handler<>& handler) {
    hub->AddListenerToHash(signalHash, handler);
}

void Signals::RemoveListenerFromHash(const std::string& signalHash, const Engine::Handler<>& handler) {
    hub->RemoveListenerFromHash(signalHash, handler);
}

// The old hub dies with its signals and listeners, so a reference kept from Get dangles.
void Signals::Init() { hub = std::make_unique<SignalHub>(); }
static const Engine::Startup reset(Engine::StartupWave::Resets, &Signals::Init);

}

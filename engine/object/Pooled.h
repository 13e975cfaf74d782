#pragma once
#include <memory>
#include <vector>

namespace Engine {

// A list or set for a moment: it comes empty and goes back with its memory when this ends, also by an error, so that what runs
// many times a frame allocates nothing. Whoever asks for one while another is in use gets his own. Main thread only.
//
//     Engine::PooledList<Ability*> abilities;
//     abilities->push_back(ability);
//     for (Ability* each : *abilities) ...
template <class Container>
class Pooled {
public:
    Pooled() {
        if (Pool().empty()) {
            _container = std::make_unique<Container>();
        } else {
            _container = std::move(Pool().back());
            Pool().pop_back();
        }
    }
    ~Pooled() {
        if (!_container) return;
        _container->clear();
        Pool().push_back(std::move(_container));
    }
    // Hands it over, to a routine for instance; the old owner has none then.
    Pooled(Pooled&&) noexcept = default;
    Pooled& operator=(Pooled&& other) noexcept {
        std::swap(_container, other._container);
        return *this;
    }

    Container& operator*() const { return *_container; }
    Container* operator->() const { return _container.get(); }

private:
    static std::vector<std::unique_ptr<Container>>& Pool() {
        static std::vector<std::unique_ptr<Container>> pool;
        return pool;
    }
    std::unique_ptr<Container> _container;
};

template <class T>
using PooledList = Pooled<std::vector<T>>;

}

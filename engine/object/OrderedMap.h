#pragma once
#include <cstddef>
#include <functional>
#include <initializer_list>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

// A map that keeps the order of insertion, so that saves, random draws and handlers run the same everywhere. Assigning to a
// key keeps its place. A new key takes the place that was freed last, else the end.
// Pointers and iterators hold until the next insertion.
template <class K, class V, class Hash = std::hash<K>>
class OrderedMap {
public:
    using value_type = std::pair<const K, V>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries) (*this)[key] = value;
    }
    OrderedMap(const OrderedMap& other) { *this = other; }
    OrderedMap(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(const OrderedMap& other) {
        if (this == &other) return *this;
        Clear();
        _places.reserve(other._places.size());
        for (const auto& place : other._places) {
            if (place) _places.emplace_back(std::in_place, place->first, place->second);
            else _places.emplace_back();
        }
        _index = other._index;
        _free = other._free;
        return *this;
    }

    template <bool IsConst>
    class Iterator {
    public:
        using Places = std::conditional_t<IsConst, const std::vector<std::optional<value_type>>, std::vector<std::optional<value_type>>>;
        using reference = std::conditional_t<IsConst, const value_type&, value_type&>;
        using value_type = OrderedMap::value_type;
        using difference_type = std::ptrdiff_t;
        using iterator_category = std::forward_iterator_tag;
        using pointer = std::remove_reference_t<reference>*;

        Iterator() = default;
        Iterator(Places* places, std::size_t at) : _places(places), _at(at) { SkipFree(); }
        reference operator*() const { return *(*_places)[_at]; }
        pointer operator->() const { return &**this; }
        Iterator& operator++() { ++_at; SkipFree(); return *this; }
        Iterator operator++(int) { auto old = *this; ++*this; return old; }
        bool operator==(const Iterator& other) const { return _at == other._at; }

    private:
        void SkipFree() { while (_at < _places->size() && !(*_places)[_at]) ++_at; }
        Places* _places = nullptr;
        std::size_t _at = 0;
    };
    using iterator = Iterator<false>;
    using const_iterator = Iterator<true>;

    iterator begin() { return {&_places, 0}; }
    iterator end() { return {&_places, _places.size()}; }
    const_iterator begin() const { return {&_places, 0}; }
    const_iterator end() const { return {&_places, _places.size()}; }

    std::size_t Count() const { return _index.size(); }
    std::size_t size() const { return _index.size(); }
    bool IsEmpty() const { return _index.empty(); }
    bool Contains(const K& key) const { return _index.contains(key); }

    // Finds or adds.
    V& operator[](const K& key) {
        if (V* value = Find(key)) return *value;
        std::size_t place;
        if (_free.empty()) {
            place = _places.size();
            _places.emplace_back(std::in_place, key, V());
        } else {
            place = _free.back();
            _free.pop_back();
            _places[place].emplace(key, V());
        }
        _index.emplace(key, place);
        return _places[place]->second;
    }
    V* Find(const K& key) {
        const auto found = _index.find(key);
        return found == _index.end() ? nullptr : &_places[found->second]->second;
    }
    const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    // The value, or a default one. Adds nothing.
    V Get(const K& key, V otherwise = V()) const {
        const V* value = Find(key);
        return value ? *value : otherwise;
    }
    // False when the key is there already; its value then stays.
    bool TryAdd(const K& key, V value) {
        if (Contains(key)) return false;
        (*this)[key] = std::move(value);
        return true;
    }
    bool Remove(const K& key) {
        const auto found = _index.find(key);
        if (found == _index.end()) return false;
        _places[found->second].reset();
        _free.push_back(found->second);
        _index.erase(found);
        return true;
    }
    void Clear() {
        _places.clear();
        _index.clear();
        _free.clear();
    }
    bool operator==(const OrderedMap& other) const {
        if (Count() != other.Count()) return false;
        for (auto a = begin(), b = other.begin(); a != end(); ++a, ++b)
            if (!(a->first == b->first && a->second == b->second)) return false;
        return true;
    }

private:
    std::vector<std::optional<value_type>> _places;
    std::unordered_map<K, std::size_t, Hash> _index;
    std::vector<std::size_t> _free;
};

}

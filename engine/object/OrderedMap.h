#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {

// Tells an OrderedMap at which places keys of a certain hash stand. No template: a hash table for each kind of key would
// cost every file that has maps a second to compile.
class PlaceIndex {
public:
    static constexpr std::uint32_t None = ~0u;

    std::uint32_t First(std::size_t hash) const { return _heads.empty() ? None : Matching(_heads[Bucket(hash)], hash); }
    std::uint32_t Next(std::uint32_t place) const { return Matching(_entries[place].Next, _entries[place].Hash); }
    // A freed place, or the one behind all others when none is free.
    void Add(std::size_t hash, std::size_t place);
    void Remove(std::size_t place);
    void Clear();

private:
    struct Entry {
        std::size_t Hash = 0;
        std::uint32_t Next = None;  // in the same bucket
    };
    std::size_t Bucket(std::size_t hash) const { return (hash * 0x9E3779B97F4A7C15u >> 32) & (_heads.size() - 1); }
    std::uint32_t Matching(std::uint32_t place, std::size_t hash) const {
        while (place != None && _entries[place].Hash != hash) place = _entries[place].Next;
        return place;
    }
    void Link(std::size_t place);

    std::vector<Entry> _entries;        // by place
    std::vector<std::uint32_t> _heads;  // of the buckets, whose number is a power of two
};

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
    OrderedMap(const OrderedMap&) = default;
    OrderedMap(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(const OrderedMap& other) { return *this = OrderedMap(other); }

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
        Iterator& operator++() {
            ++_at;
            SkipFree();
            return *this;
        }
        Iterator operator++(int) {
            auto old = *this;
            ++*this;
            return old;
        }
        bool operator==(const Iterator& other) const { return _at == other._at; }

    private:
        void SkipFree() {
            while (_at < _places->size() && !(*_places)[_at]) ++_at;
        }
        Places* _places = nullptr;
        std::size_t _at = 0;
    };
    using iterator = Iterator<false>;
    using const_iterator = Iterator<true>;

    iterator begin() { return {&_places, 0}; }
    iterator end() { return {&_places, _places.size()}; }
    const_iterator begin() const { return {&_places, 0}; }
    const_iterator end() const { return {&_places, _places.size()}; }

    std::size_t Count() const { return _places.size() - _free.size(); }
    std::size_t size() const { return Count(); }
    bool IsEmpty() const { return Count() == 0; }
    bool Contains(const K& key) const { return PlaceOf(key) != PlaceIndex::None; }

    // Finds or adds.
    V& operator[](const K& key) {
        if (V* value = Find(key)) return *value;
        std::size_t place = _places.size();
        if (_free.empty()) {
            _places.emplace_back();
        } else {
            place = _free.back();
            _free.pop_back();
        }
        _places[place].emplace(key, V());
        _index.Add(Hash()(key), place);
        return _places[place]->second;
    }
    V* Find(const K& key) {
        const std::uint32_t place = PlaceOf(key);
        return place == PlaceIndex::None ? nullptr : &_places[place]->second;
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
        const std::uint32_t place = PlaceOf(key);
        if (place == PlaceIndex::None) return false;
        _places[place].reset();
        _free.push_back(place);
        _index.Remove(place);
        return true;
    }
    void Clear() {
        _places.clear();
        _index.Clear();
        _free.clear();
    }
    bool operator==(const OrderedMap& other) const {
        if (Count() != other.Count()) return false;
        for (auto a = begin(), b = other.begin(); a != end(); ++a, ++b)
            if (!(a->first == b->first && a->second == b->second)) return false;
        return true;
    }

private:
    std::uint32_t PlaceOf(const K& key) const {
        std::uint32_t place = _index.First(Hash()(key));
        while (place != PlaceIndex::None && !(_places[place]->first == key)) place = _index.Next(place);
        return place;
    }

    std::vector<std::optional<value_type>> _places;
    PlaceIndex _index;
    std::vector<std::size_t> _free;
};

}

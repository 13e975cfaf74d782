/*
 * Stores listeners in the order they came, and beside a long list an index from hash to position.
 * Snapshots share the list with its owner, and Own copies it before a change when anybody else
 * holds it, so a running walk keeps its entries. With the index in use, a removal leaves a hole
 * instead of shifting the positions behind it.
 */
#include "engine/object/Event.h"

#include <algorithm>
#include <unordered_map>

namespace Engine {

// A long list finds its listeners by their hash, so that a thousand of them can leave one by one.
struct ListenerEntries {
    static constexpr std::size_t Long = 32;

    std::vector<AnyHandler> Entries;  // with holes in a long list, until it is tidied
    // Either empty, which means that searches walk Entries, or holding the position of every entry
    // that is not a hole.
    std::unordered_multimap<std::size_t, std::size_t> Places;
    // Doubling spreads the cost of tidying: with 32 living entries the next Add tidies, builds the
    // index and sets this to 64.
    std::size_t TidyAt = Long;

    // Uses only what operator== compares too, so equal listeners share a hash.
    static std::size_t HashOf(const AnyHandler& listener) {
        return std::hash<const void*>()(listener.Tag()) * 31 + std::hash<const void*>()(listener.Object());
    }

    ListenerEntries() = default;
    ListenerEntries(const ListenerEntries& other) : Entries(other.Entries) { Tidy(); }

    // Drops holes, and all whose component is gone.
    void Tidy() {
        std::erase_if(Entries, [](const AnyHandler& listener) { return !listener.Lives(); });
        Places.clear();
        TidyAt = std::max(Long, Entries.size() * 2);
        if (Entries.size() < Long) return;
        for (std::size_t i = 0; i < Entries.size(); ++i) Places.emplace(HashOf(Entries[i]), i);
    }

    void Add(AnyHandler listener) {
        // Has to come before the position is taken, since tidying moves entries.
        if (Entries.size() >= TidyAt) Tidy();
        if (!Places.empty()) Places.emplace(HashOf(listener), Entries.size());
        Entries.push_back(std::move(listener));
    }

    // Behind the end when there is none.
    std::size_t FindLast(const AnyHandler& listener) const {
        if (Places.empty()) {
            const auto found = std::find(Entries.rbegin(), Entries.rend(), listener);
            // base() of a reverse iterator lies one behind its element: for a match at index 2 it
            // gives 3, and after next it gives 2.
            return found == Entries.rend() ? Entries.size() : static_cast<std::size_t>(std::next(found).base() - Entries.begin());
        }
        std::size_t last = Entries.size();
        // Equal hashes come in no useful order, so the highest position is searched for.
        for (auto [place, end] = Places.equal_range(HashOf(listener)); place != end; ++place)
            if (Entries[place->second] == listener && (last == Entries.size() || place->second > last)) last = place->second;
        return last;
    }

    void RemoveAt(std::size_t index) {
        if (Places.empty()) {
            Entries.erase(Entries.begin() + static_cast<std::ptrdiff_t>(index));
            return;
        }
        auto [place, end] = Places.equal_range(HashOf(Entries[index]));
        Places.erase(std::find_if(place, end, [&](const auto& each) { return each.second == index; }));
        Entries[index] = {};
        // Only holes are left now. They must go, because an empty index means a list without
        // holes.
        if (Places.empty()) Entries.clear();
    }
};

ListenerEntries& ListenerList::Own() {
    if (!_list) _list = std::make_shared<ListenerEntries>();
    else if (_list.use_count() > 1) _list = std::make_shared<ListenerEntries>(*_list);
    return *_list;
}

void ListenerList::Add(AnyHandler listener) { Own().Add(std::move(listener)); }

void ListenerList::Remove(const AnyHandler& listener) {
    if (!Contains(listener)) return;
    ListenerEntries& own = Own();  // a copy has other places
    // Copying drops listeners whose component is gone, so the one found above may be missing here.
    if (const std::size_t index = own.FindLast(listener); index < own.Entries.size()) own.RemoveAt(index);
}

bool ListenerList::Contains(const AnyHandler& listener) const { return _list && _list->FindLast(listener) < _list->Entries.size(); }

std::size_t ListenerList::Count() const {
    if (!_list) return 0;
    return static_cast<std::size_t>(
        std::count_if(_list->Entries.begin(), _list->Entries.end(), [](const auto& each) { return each.Lives(); }));
}

const AnyHandler* ListenerList::Snapshot::begin() const { return _list ? _list->Entries.data() : nullptr; }
const AnyHandler* ListenerList::Snapshot::end() const { return _list ? _list->Entries.data() + _list->Entries.size() : nullptr; }

}

/*
 * Chains the places of each bucket through indices instead of pointers: `_heads` holds the place
 * linked last, and each entry names the next.
 */
#include "engine/object/OrderedMap.h"

#include <algorithm>

namespace Engine {

void PlaceIndex::Link(std::size_t place) {
    std::uint32_t& head = _heads[Bucket(_entries[place].Hash)];
    _entries[place].Next = std::exchange(head, static_cast<std::uint32_t>(place));
}

void PlaceIndex::Add(std::size_t hash, std::size_t place) {
    if (place == _entries.size()) _entries.emplace_back();
    _entries[place].Hash = hash;
    // The first place makes 8 buckets and the ninth 16, so entries never outnumber buckets.
    if (_entries.size() <= _heads.size()) return Link(place);
    // There is no free place now, so all of them are linked anew.
    _heads.assign(std::max<std::size_t>(8, _heads.size() * 2), None);
    for (std::size_t each = 0; each < _entries.size(); ++each) Link(each);
}

void PlaceIndex::Remove(std::size_t place) {
    // The place must be linked, since the walk doesn't stop at None.
    std::uint32_t* link = &_heads[Bucket(_entries[place].Hash)];
    while (*link != place) link = &_entries[*link].Next;
    *link = _entries[place].Next;
}

void PlaceIndex::Clear() {
    _entries.clear();
    _heads.clear();
}

}

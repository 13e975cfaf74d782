#pragma once
#include "engine/object/OrderedMap.h"
#include "engine/object/Shared.h"

#include <vector>

// Containers of the save document. They may be none, as in files of old versions, until the loader has filled them in; whoever
// copies one shares it.
template <class T>
using SaveList = Engine::Shared<std::vector<T>>;
template <class K, class V>
using SaveMap = Engine::Shared<Engine::OrderedMap<K, V>>;

template <class T>
SaveList<T> NewSaveList(std::initializer_list<T> entries = {}) {
    return Engine::MakeShared<std::vector<T>>(entries);
}
template <class K, class V>
SaveMap<K, V> NewSaveMap() {
    return Engine::MakeShared<Engine::OrderedMap<K, V>>();
}

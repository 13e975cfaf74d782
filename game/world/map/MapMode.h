#pragma once

namespace Map {

// What a tap on the map means.
enum class MapMode { Normal = 0, FastTravel, Belltower };

}

#pragma once

namespace Character {

// Where numbers, effects and cameras attach to a character.
enum class PuppetTransform { None = 0, Above, Center, Bottom };

}

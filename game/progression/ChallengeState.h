#pragma once

namespace Challenges {

// Of the day: an inactive one has to wait, as another one of its group was drawn.
enum class ChallengeState { None = 0, Ongoing, Completed, Claimed, Inactive };

}

#pragma once

namespace Engine {

// Runs at the end of its scope, however that comes: `const Finally leave{[&] { Leave(); }};`
template <class Action>
struct Finally {
    Action Run;
    ~Finally() { Run(); }
};
template <class Action>
Finally(Action) -> Finally<Action>;

}

#pragma once

namespace Engine {

class Object;

// For the part of the engine that remembers what stands above a thing: told once an object, with all below it, has come under another
// parent.
struct ParentWatch {
    static void (*Changed)(const Object& object);
};

}

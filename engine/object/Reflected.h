#pragma once

namespace Engine {
template <class T>
class TypeBuilder;
template <class T>
struct TypeAccess;
template <class T>
void DescribeType(TypeBuilder<T>& type);
}

// Stands last in a class whose private fields or protected callbacks the registry reads. The fields themselves are listed
// once in the .cpp, with REFLECT.
#define REFLECTED                                                               \
    template <class ReflectedClass>                                             \
    friend void ::Engine::DescribeType(::Engine::TypeBuilder<ReflectedClass>&); \
    template <class ReflectedClass>                                             \
    friend struct ::Engine::TypeAccess;

#pragma once

namespace Engine {

// The text form of a small value that files write as one word or a few numbers. Specialise it beside the type:
//     template <> struct TextForm<T> { static std::string ToText(const T&); static T FromText(std::string_view); };
template <class T>
struct TextForm;

}

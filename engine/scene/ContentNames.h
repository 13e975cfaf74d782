#pragma once
#include "engine/object/TextForm.h"

#include <concepts>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A kind of name by which content speaks of things in other files: items, quests, nodes of talks.
struct NameKind {
    const char* What;                               // as messages say it: there is no item "77"
    std::vector<std::string> (*Known)() = nullptr;  // all there are; else whoever reads them tells with ContentNames::Define
    const NameKind* Of = nullptr;                   // a quest's part is known as "2001/3", by the quest named in the same record or line
};

// Finds the names that nothing has. As a name may stand in a file that is read later, all are asked for at the end:
//
//     ContentNames::Check check;
//     ... read everything ...
//     check.Report();
//
// Fields and the parameters of script commands take part by their type, ContentName.
class ContentNames {
public:
    // While one lives names are remembered; a game that is played doesn't pay for it.
    class Check {
    public:
        Check();
        ~Check();
        Check(const Check&) = delete;
        Check& operator=(const Check&) = delete;
        // Each with file, line and what was probably meant.
        void Report() const;
    };

    static void Define(const NameKind& kind, std::string name);
    // There is one, but it couldn't be read, which is told elsewhere.
    static void Excuse(const NameKind& kind, std::string name);
    // Empty ones and 0 name nothing.
    static void Expect(const NameKind& kind, std::string name);
    // Where the next names stand. Those of one group, a record or a line, belong together.
    static void SetPlace(std::string_view file, int line, const void* group);
};

// What scene objects are called.
inline constexpr NameKind ObjectNames{"object"};
// Those that a scene or another template names.
inline constexpr NameKind PlacedTemplates{"scene that names the template"};

// A number or a text that must name something of that kind; otherwise like the value itself:
//
//     inline constexpr Engine::NameKind ItemNames{"item", &AllItemIds};
//     using ItemId = Engine::ContentName<int, ItemNames>;
template <class Value, const NameKind& Kind>
class ContentName {
public:
    ContentName() = default;
    ContentName(Value value) : _value(std::move(value)) {}
    ContentName(const char* value)
        requires std::same_as<Value, std::string>
        : _value(value) {}
    operator const Value&() const { return _value; }
    const Value& Get() const { return _value; }

private:
    Value _value{};
};

int ReadWholeNumber(std::string_view text);

template <class Value, const NameKind& Kind>
struct TextForm<ContentName<Value, Kind>> {
    static std::string ToText(const ContentName<Value, Kind>& name) {
        if constexpr (std::same_as<Value, int>) return std::to_string(name.Get());
        else return name.Get();
    }
    static ContentName<Value, Kind> FromText(std::string_view text) {
        ContentNames::Expect(Kind, std::string(text));
        if constexpr (std::same_as<Value, int>) return ReadWholeNumber(text);
        else return Value(text);
    }
};

}

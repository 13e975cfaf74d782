/*
 * Compares the names that content uses with those that are defined, at the end, so that a use may
 * be read before its definition. A Check opens the memory and its destruction closes it; in
 * between, Define, Excuse and Expect collect, and without one they do nothing. SetPlace must come
 * before the Expect calls whose place it gives.
 */
#include "engine/scene/ContentNames.h"

#include "engine/object/Format.h"
#include "engine/object/Guard.h"
#include "engine/scene/ContentNode.h"

#include <charconv>
#include <map>
#include <memory>

namespace Engine {

namespace {

struct Use {
    const NameKind* Kind;
    std::string Name;
    // Points into Memory::Files, whose entries don't move, so one file has one address and
    // comparing pointers is enough.
    const std::string* File;
    int Line;
    const void* Group;
};
struct Memory {
    std::map<const NameKind*, std::set<std::string>> Defined, Excused;
    std::vector<Use> Uses;
    std::set<std::string, std::less<>> Files;
    // Starts at an empty name, so it is never null. Files has to be declared above it, as it is
    // filled here.
    const std::string* File = &*Files.emplace().first;
    int Line = 0;
    const void* Group = nullptr;
};
std::unique_ptr<Memory> memory;

// The quest of a part stands in the same record, before it or behind it.
const std::string* FindOwner(const std::vector<Use>& uses, std::size_t at) {
    const auto belongs = [&](const Use& use) { return use.Group == uses[at].Group && use.File == uses[at].File; };
    const auto isOwner = [&](const Use& use) { return use.Kind == uses[at].Kind->Of; };
    // Nearest first, backwards and then forwards, and only as far as group and file stay the same.
    // From index 3 this looks at 2, 1 and 0.
    for (std::size_t i = at; i-- > 0 && belongs(uses[i]);)
        if (isOwner(uses[i])) return &uses[i].Name;
    for (std::size_t i = at + 1; i < uses.size() && belongs(uses[i]); ++i)
        if (isOwner(uses[i])) return &uses[i].Name;
    return nullptr;
}

}

ContentNames::Check::Check() { memory = std::make_unique<Memory>(); }
ContentNames::Check::~Check() { memory = nullptr; }

void ContentNames::Define(const NameKind& kind, std::string name) {
    if (memory) memory->Defined[&kind].insert(std::move(name));
}
void ContentNames::Excuse(const NameKind& kind, std::string name) {
    if (memory) memory->Excused[&kind].insert(std::move(name));
}
void ContentNames::Expect(const NameKind& kind, std::string name) {
    // An empty name and "0" aren't recorded, so they are never reported.
    if (memory && !name.empty() && name != "0") memory->Uses.push_back({&kind, std::move(name), memory->File, memory->Line, memory->Group});
}
void ContentNames::SetPlace(std::string_view file, int line, const void* group) {
    if (!memory) return;
    if (*memory->File != file) memory->File = &*memory->Files.emplace(file).first;
    memory->Line = line;
    memory->Group = group;
}

void ContentNames::Check::Report() const {
    // Taken out, so a second Report doesn't repeat the same mistakes.
    const auto uses = std::exchange(memory->Uses, {});
    std::set<const NameKind*> asked;
    for (std::size_t i = 0; i < uses.size(); ++i) {
        const Use& use = uses[i];
        auto& known = memory->Defined[use.Kind];
        // Each kind is asked for its known names once, and only if something uses it.
        if (asked.insert(use.Kind).second && use.Kind->Known)
            for (std::string& name : use.Kind->Known()) known.insert(std::move(name));
        if (!use.Kind->Of && (known.contains(use.Name) || memory->Excused[use.Kind].contains(use.Name))) continue;
        std::string name = use.Name;
        if (use.Kind->Of) {
            const std::string* const owner = FindOwner(uses, i);
            // Without one, or with an unknown one, that is the mistake, and told already.
            if (!owner || !memory->Defined[use.Kind->Of].contains(*owner)) continue;
            // Owned names are defined together with their owner: part "2" of the quest "Raven" is
            // looked up as "Raven/2".
            name = *owner + "/" + name;
        }
        if (known.contains(name)) continue;
        Errors::Report(ContentError(*use.File, use.Line,
                           Format("there is no {0} \"{1}\"{2}", use.Kind->What, name, DidYouMean(name, {known.begin(), known.end()}))),
            "content");
    }
}

int ReadWholeNumber(std::string_view text) {
    int number = 0;
    const auto [after, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up: "-3" is read, while "12a", " 12", "+5", an empty text and a
    // number too big for int raise the error.
    if (error != std::errc() || after != text.data() + text.size()) throw FormatError("\"" + std::string(text) + "\" is no whole number");
    return number;
}

}

#pragma once
#include "engine/cloud/CloudBackend.h"

#include <initializer_list>
#include <string>

// The functions that the backend offers to the game, inside it and in a town. Whatever comes from a client is checked; who calls is known from
// the session, never from what was sent. A Refusal is answered with its text, which players read.
namespace Server {

using Engine::CloudQuery;
using Engine::Value;
using Engine::Document;
using Refusal = Engine::CloudBackend::Refusal;
using Request = Engine::CloudBackend::Request;
using Access = Engine::CloudBackend::Access;
using Whose = Engine::CloudBackend::Whose;

// Lists by what documents are looked for, also before the game begins: {"ChatMessages", "channel"}, {"Claims", "", "due"}.
struct Indexes {
    Indexes(std::initializer_list<Engine::DocumentIndex> indexes);
};

// Lists functions that go on when the town's disk is full: what has begun can be ended, and players can tell each other about it.
struct Urgent {
    Urgent(std::initializer_list<const char*> functions);
};

// Lists what players may watch, and nothing else: documents with a text at this path, by a time of theirs. In those that are only his own it
// is the player's id.
struct Queries {
    struct Query {
        const char *Collection, *Path, *Time;
        Engine::CloudBackend::Whose Whose = Whose::Own;
    };
    Queries(std::initializer_list<Query> queries);
};

// Lists functions by name before the game begins: `static const Functions functions{{"getUserData", &GetUserData}};`
struct Functions {
    Functions(std::initializer_list<std::pair<const char*, Engine::CloudBackend::Function>> functions, Access access = Access::SignedIn,
        std::size_t longestRequest = Engine::CloudBackend::LongRequest);
};

// A member that may be missing or of another type. "playerA.uid" goes into maps within maps.
using Engine::TextOf;
std::int64_t IntegerOf(const Value& map, std::string_view path);
bool IsTrue(const Value& map, std::string_view key);
// Among others in a list.
bool HasText(const Value& map, std::string_view key, std::string_view text);

// The number of a question that is answered with a gift, to be kept as "question" with what was given; empty without one.
std::string NumberOfQuestion(const Request& request);
// Whether it is the question that was answered so. Then he hasn't heard the answer, and gets the same again.
bool IsAskedAgain(const Request& request, const Value& given);

// A JSON text of the payload that must hold a map, neither too large nor too deep to be read again wherever it is stored. All others wait while it
// is read: many small values take far longer than their text.
Value ReadMap(const Request& request, std::string_view key, std::size_t mostBytes, std::size_t mostValues = 10'000);
// How long a request may be that has such a text: on its way each of its quotation marks is written as two.
constexpr std::size_t RequestWith(std::size_t mostBytes) { return Engine::CloudBackend::LongRequest + 2 * mostBytes; }
// The same on every machine would be no help here: not the game's random numbers.
std::int64_t RandomBelow(std::int64_t end);

}

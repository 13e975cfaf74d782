#pragma once
#include "engine/store/Value.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

struct DocumentSnapshot;

// Which documents of a collection are meant. Paths are dotted: "playerA.uid".
class CloudQuery {
public:
    explicit CloudQuery(std::string collection) : _collection(std::move(collection)) {}

    CloudQuery& Equal(std::string path, std::string text);
    CloudQuery& AtLeast(std::string path, std::int64_t number);
    // A time in milliseconds since 1970 that lies at most this long before the moment the query opens, by the backend's own
    // clock: the device's may be wrong.
    CloudQuery& NotOlderThan(std::string path, std::int64_t milliseconds);
    CloudQuery& OrderBy(std::string path, bool isDescending = false);

    const std::string& Collection() const { return _collection; }

    // As it goes through the network. Reading raises a FormatError for anything else.
    Value ToValue() const;
    static CloudQuery FromValue(const Value& value);

    // The backend's part.
    std::vector<std::pair<std::string, std::string>> WantedTexts() const;  // by path
    // Whether all the rest, times and order, is about this text of the documents.
    bool IsOtherwiseAbout(const std::string& path) const;
    // The query was meant to open so many milliseconds ago.
    void AskedBefore(std::int64_t milliseconds);
    void FixTimes(std::int64_t now);
    bool Matches(const Value& document) const;
    bool IsBefore(const Value& a, const Value& b) const;
    bool IsOrdered() const { return !_orderBy.empty(); }
    // Only the first ones of those with the texts, by a number of theirs; a missing one counts as 0. With an index they are found at once.
    CloudQuery& First(int count, std::string path, bool isDescending = false);
    struct Limit {
        int Count = 0;  // none: all
        std::string Path;
        bool IsDescending = false;
    };
    const Limit& FirstOnes() const { return _first; }
    std::string Order() const { return _orderBy + (_isDescending ? " down" : ""); }
    void Sort(DocumentSnapshot& snapshot) const;

private:
    enum class Test { Equal, AtLeast, NotOlderThan };
    struct Filter {
        std::string Path;
        Test Kind;
        Value Wanted;
    };
    std::string _collection;
    std::vector<Filter> _filters;
    std::string _orderBy;
    bool _isDescending = false;
    Limit _first;
};

struct DocumentChange {
    enum class Kind { Added = 0, Modified = 1, Removed = 2 };

    Kind Change = Kind::Added;
    std::string Id;
    Value Document;  // of a removed one what it was last
};

// What changed since the last snapshot. The first one has all documents there are, as added.
struct DocumentSnapshot {
    std::vector<DocumentChange> Changes;
    bool IsFromCache = false;

    Value ToValue() const;
    static DocumentSnapshot FromValue(const Value& value);
};

}

#pragma once
#include "engine/cloud/CloudDatabase.h"
#include "engine/cloud/CloudQuery.h"

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Engine {

// What several watches see alike.
struct WatchedChanges {
    std::vector<int> Watches;
    DocumentSnapshot Snapshot;
    bool IsFirst = false;  // it has all documents there are
};

// Which watch sees which change. A change costs only those whom it concerns, however many others watch.
class LiveQueries {
public:
    // What a new watch sees first: the documents there are.
    WatchedChanges Begin(int number, CloudQuery query, const std::vector<Document>& documents);
    void End(int number);

    std::vector<std::string> Collections() const;
    // What was written since, each document once; deleted ones are null.
    std::vector<WatchedChanges> Compare(const std::string& collection, const std::vector<Document>& changed);

private:
    using Watches = std::set<int>;
    struct Interest {
        LiveQueries::Watches Watches;
        std::unordered_set<std::string> Documents;  // by id; once nobody watches, they are forgotten
    };
    struct Collection {
        // By the path where the text stands that they want, and by that text. Each watch wants one.
        std::map<std::string, std::unordered_map<std::string, Interest>> Wanted;
        // What somebody sees, as it was last. As JSON: a document of many small values takes ten times as much memory.
        std::unordered_map<std::string, std::string> Seen;
        std::vector<Interest*> InterestsIn(const Value& document);
        Watches WhoMayWant(const Value& document);
        void See(const std::string& id, const Value& document);
        // What it was last; null when nobody has seen it.
        Value Forget(const std::string& id);
    };
    std::unordered_map<int, CloudQuery> _queries;
    std::map<std::string, Collection> _collections;
};

}

// What others change while the game runs: chat, matches, challenges.
#include "game/backend/ActiveMatchMessage.h"
#include "game/backend/ChatMessage.h"
#include "game/backend/FirebaseWrapper.h"
#include "game/backend/FriendlyChallengeData.h"
#include "game/core/Analytics.h"

namespace Backend {

using Engine::CloudQuery;
using Engine::DocumentChange;
using Engine::DocumentSnapshot;
using Engine::QueryRegistration;
using Engine::Shared;
using ::Util::Analytics;

namespace {

// What a listener does with a document is his affair: an error is reported, and the next one comes.
template <class... Arguments>
void Deliver(const Engine::Callback<void(Arguments...)>& callback, const Arguments&... arguments) {
    // Catching here keeps a listener's error away from Listen, which would take it for an
    // unreadable document and might drop the rest of the snapshot.
    try {
        callback(arguments...);
    } catch (const std::exception& error) {
        Analytics::LogExceptionToCrashlytics(error);
    }
}

// The list is emptied as well, so that a later subscription starts from none and a second stop
// finds nothing to do.
void StopAll(std::vector<QueryRegistration>& registrations) {
    for (auto& registration : registrations) registration.Stop();
    registrations.clear();
}

}

// A document that can't be read is reported and left out, and what comes after it in the same snapshot as well if told so.
struct FirebaseWrapper::SnapshotRules {
    // StopsAtBadDocument ends only the snapshot at hand; the subscription goes on.
    bool SkipsCache = false, StopsAtBadDocument = false;
};

// `handle` raises an error for a document that it can't read.
QueryRegistration FirebaseWrapper::Listen(const CloudQuery& query, SnapshotRules rules, std::function<void(const DocumentChange&)> handle) {
    // The handler needs the registration to see whether it was stopped, but Listen returns it only
    // after taking the handler. So the handler holds a shared slot, which the assignment below
    // fills.
    const auto registration = std::make_shared<QueryRegistration>();
    *registration = _firestore->Listen(query, {this, [registration, rules, handle = std::move(handle)](const DocumentSnapshot& snapshot) {
                                                   if (snapshot.IsFromCache && rules.SkipsCache) return;
                                                   for (const DocumentChange& change : snapshot.Changes) {
                                                       if (!*registration) return;  // a listener has heard enough
                                                       try {
                                                           handle(change);
                                                       } catch (const std::exception& error) {
                                                           Analytics::LogExceptionToCrashlytics(error);
                                                           if (rules.StopsAtBadDocument) return;
                                                       }
                                                   }
                                               }});
    return *registration;
}

QueryRegistration FirebaseWrapper::SubscribeToMessages(const std::string& channel, OnSuccess<Shared<ChatMessage>> onMessage) {
    const auto query = CloudQuery("ChatMessages").Equal("channel", channel).NotOlderThan("timestamp", 0).OrderBy("timestamp", true);
    return _listener = Listen(query, {}, [onMessage](const DocumentChange& change) {
        // Only new messages are passed on; changes and removals are ignored. FromDocument runs
        // before Deliver is entered, so its errors reach Listen and count as an unreadable
        // document.
        if (change.Change == DocumentChange::Kind::Added) Deliver(onMessage, ChatMessage::FromDocument(change));
    });
}
void FirebaseWrapper::UnsubscribeFromMessages() { _listener.Stop(); }

// The player can be on either side, and the conditions of one query must all hold, so each side
// has its own listener. Both are added to those already there: subscribing again without
// unsubscribing first has changes told twice.
void FirebaseWrapper::SubscribeToMatchStarted(const std::string& userId, OnMatch onStarted, OnMatch onChanged, std::int64_t longestAgo) {
    for (const char* side : {"playerA.uid", "playerB.uid"}) {
        const auto query = CloudQuery("ActiveMatches").Equal(side, userId).NotOlderThan("createdAtUnix", longestAgo);
        // With the second flag set, one unreadable match also holds back those after it in the
        // same snapshot.
        _activeMatchesListeners.push_back(Listen(query, {skipCacheValues, true}, [onStarted, onChanged](const DocumentChange& change) {
            if (change.Change == DocumentChange::Kind::Removed) return;
            Deliver(change.Change == DocumentChange::Kind::Added ? onStarted : onChanged, ActiveMatchMessage::FromDocument(change));
        }));
    }
}
void FirebaseWrapper::UnsubscribeFromActiveMatchListeners() { StopAll(_activeMatchesListeners); }

// Uses two listeners as the matches do, but an unreadable challenge doesn't hold back the ones
// after it. Removals are passed on too, so whoever listens has to look at the kind of change.
void FirebaseWrapper::SubscribeToFriendlyChallenges(
    const std::string& userId, OnSuccess<Shared<FriendlyChallengeData>, DocumentChange::Kind> onChanged) {
    for (const char* side : {"challenger.uid", "opponent.uid"}) {
        const auto query = CloudQuery("FriendlyChallenges").Equal(side, userId).NotOlderThan("timestamp", JustNow);
        _friendlyChallengesListeners.push_back(Listen(query, {skipCacheValues},
            [onChanged](const DocumentChange& change) { Deliver(onChanged, FriendlyChallengeData::FromDocument(change), change.Change); }));
    }
}
void FirebaseWrapper::UnsubscribeFromFriendlyChallengeListeners() { StopAll(_friendlyChallengesListeners); }

}

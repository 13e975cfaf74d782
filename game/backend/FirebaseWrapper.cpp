/*
 * Starts the cloud services, signs the player in and keeps the identity that the requests use.
 * Once the dependencies are there, Init listens for the first sign-in report, which either takes
 * over the existing user or signs in as a guest. Sign-in, token refresh and logout all go through
 * SetUser, which keeps the flag, the user id and the crash reporter in step.
 */
#include "game/backend/FirebaseWrapper.h"

#include "engine/device/CrashReports.h"
#include "engine/object/Reflect.h"
#include "game/backend/ClientBootstrapData.h"
#include "game/core/HelperMethods.h"

REFLECT(Backend::FirebaseWrapper, Engine::Component)
    FIELD(skipCacheValues)
END

namespace Backend {

using Engine::CloudResult;
using Engine::CloudUser;
using Engine::Shared;

Engine::Ref<FirebaseWrapper> FirebaseWrapper::Instance;

void FirebaseWrapper::OnCreated() {
    Component::OnCreated();
    Instance = this;
    Init();
}

void FirebaseWrapper::OnDestroyed() {
    UnsubscribeFromEverything();
    // The events' routines would otherwise go on announcing changes after this component is gone.
    if (_cachedBootstrapData) _cachedBootstrapData->CleanUp();
    Component::OnDestroyed();
}

void FirebaseWrapper::Init() {
    Engine::Cloud::CheckDependencies({this, [this](bool isAvailable) {
                                          _isUnavailable = !isAvailable;
                                          // The three services stay null on such a device, and
                                          // _isInitialized stays false.
                                          if (!isAvailable) return;
                                          _auth = Engine::Cloud::Authentication();
                                          _functions = Engine::Cloud::Functions();
                                          _firestore = Engine::Cloud::Documents();
                                          _firestore->SetPersistence(false);
                                          _auth->AddStateListener(Engine::Bind<&FirebaseWrapper::OnAuthStateChanged>(this));
                                      }});
}

// Only the first report counts: from then on this class itself signs in and out.
void FirebaseWrapper::OnAuthStateChanged() {
    if (_isInitialized) return;
    EnsureAuthenticated();
    // Set last: whoever sees it true finds either a user in place or _isSigningIn already raised.
    _isInitialized = true;
}

void FirebaseWrapper::EnsureAuthenticated() {
    const auto user = _auth->CurrentUser();
    if (user && user->IsValid()) SetUser(user);
    else SignInAnonymously({});
}

// The crash reporter always knows the player, or at least the device.
void FirebaseWrapper::SetUser(const Shared<CloudUser>& user) {
    _isAuthenticated = static_cast<bool>(user);
    _userId = user ? user->Id() : "";
    // Without a user the device id takes the place of the empty _userId.
    Engine::CrashReports::Get().SetUser(user ? _userId : ::Util::HelperMethods::GetDeviceId());
}

bool FirebaseWrapper::IsSignedInWithAccount() const {
    // _auth may still be null before initialisation, so the flag is looked at first.
    const auto user = _isInitialized ? _auth->CurrentUser() : nullptr;
    return user && !user->IsAnonymous();
}

void FirebaseWrapper::SignInAnonymously(OnSuccess<> onEnd) {
    _isSigningIn = true;
    _auth->SignInAnonymously({this, [this, onEnd](const CloudResult<Shared<CloudUser>>& result) {
                                  // Takes whatever user the result holds; without one nobody is
                                  // signed in. Flag and user are settled before onEnd, so the
                                  // callback sees the final state.
                                  SetUser(result.Value);
                                  _isSigningIn = false;
                                  onEnd();
                              }});
}

void FirebaseWrapper::SignInWithEmailAndPassword(const std::string& email, const std::string& password, OnSuccess<bool> onEnd) {
    _isSigningIn = true;
    _auth->SignIn(email, password, {this, [this, onEnd](const CloudResult<Shared<CloudUser>>& result) {
                                        // Unlike the guest's sign-in, a failure falls back to the
                                        // user that the service still has.
                                        SetUser(result.IsDone() ? result.Value : _auth->CurrentUser());
                                        _isSigningIn = false;
                                        onEnd(result.IsDone());
                                    }});
}

// Asks for the token first without force, and only if that fails a second time with force. onEnd
// gets no result: it is called after success and failure alike, and at once when there is no valid
// user.
void FirebaseWrapper::RefreshTokenIfNeeded(OnSuccess<> onEnd) {
    const auto user = _isInitialized ? _auth->CurrentUser() : nullptr;
    if (!user || !user->IsValid()) return onEnd();
    user->GetToken(false, {this, [this, user, onEnd](const CloudResult<std::string>& result) {
                               if (result.IsDone()) return HandleTokenRefreshResult(result, onEnd);
                               user->GetToken(true, {this, [this, onEnd](const CloudResult<std::string>& forced) {
                                                         HandleTokenRefreshResult(forced, onEnd);
                                                     }});
                           }});
}

// Perhaps only the network is away, so a failure changes nothing. Somebody else may have signed in meanwhile.
void FirebaseWrapper::HandleTokenRefreshResult(const CloudResult<std::string>& result, const OnSuccess<>& onEnd) {
    // Looks up the current user again instead of using the one the token was asked for.
    if (result.IsDone()) SetUser(_auth->CurrentUser());
    onEnd();
}

void FirebaseWrapper::OnApplicationPaused(bool paused) {
    Component::OnApplicationPaused(paused);
    // On return to the game the token may have run out while it was paused.
    if (!paused && _isInitialized) RefreshTokenIfNeeded({});
}

void FirebaseWrapper::Logout() {
    if (!_auth) return;
    _auth->SignOut();
    // After initialisation OnAuthStateChanged ignores reports, so a logout doesn't lead to a new
    // guest sign-in here.
    SetUser(nullptr);
}

std::string FirebaseWrapper::GetUserIdOrDeviceId() {
    // An id of nothing but blanks counts as none.
    const bool hasUser = Instance && Instance->_userId.find_first_not_of(" \t\r\n") != std::string::npos;
    return hasUser ? Instance->_userId : ::Util::HelperMethods::GetDeviceId();
}

void FirebaseWrapper::UnsubscribeFromEverything() {
    // Must name the same method and object as the registration in Init, so that the listener can
    // be matched. _auth is null if the services never started.
    if (_auth) _auth->RemoveStateListener(Engine::Bind<&FirebaseWrapper::OnAuthStateChanged>(this));
    UnsubscribeFromMessages();
    UnsubscribeFromActiveMatchListeners();
    UnsubscribeFromFriendlyChallengeListeners();
}

}

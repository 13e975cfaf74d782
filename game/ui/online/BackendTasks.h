#pragma once
// For this folder's .cpp files: requests to wait for.
#include "engine/routine/Task.h"
#include "game/backend/FirebaseWrapper.h"

namespace UI {

// `send` gets the two callbacks of a request. A failure becomes the task's error, with the failure's text.
template <class Result, class Send>
Engine::Task<Result> AskBackend(Send send) {
    const Engine::TaskSource<Result> answer;
    using Client = ::Backend::FirebaseWrapper;
    const auto owner = Client::Instance;
    send(typename Client::OnSuccess<Result>(owner, [answer](const Result& result) { answer.SetResult(result); }),
        typename Client::OnFailure(owner,
            [answer](::Backend::FailureType, const std::string& text) { answer.SetError(std::make_exception_ptr(Engine::Error(text))); }));
    return answer.GetTask();
}

// For routines, which aren't told of errors: false when there is no result.
template <class Result>
bool WasAnswered(const Engine::Task<Result>& task) {
    return !task.Error() && task.IsDone();
}

}

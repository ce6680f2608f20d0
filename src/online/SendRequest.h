#pragma once

#include "backend/client/IRequest.h"
#include "engine/App.h"
#include "online/OrbituneManager.h"

#include <functional>
#include <string>
#include <utility>

namespace Kwy {

template <typename T>
Task SendAndTell(Larkvane::Orbitune::RequestPtr<T> request, Callback<void(T)> onSuccess,
                 ErrorCallback onFail) {
    co_await request->Send();
    if (request->IsSuccessful())
        onSuccess(request->Result());
    else
        OrbituneManager::Instance().HandleErrors(request->Error(), onFail);
}

// Prepares a request and sends it on the runner that outlives all scenes. One of the callbacks
// runs; errors pass HandleErrors first, also those of arguments that make no sense.
template <typename T, typename Prepare>
void SendRequest(Prepare prepare, Callback<void(T)> onSuccess, ErrorCallback onFail) {
    Larkvane::Orbitune::RequestPtr<T> request;
    try {
        request = prepare();
    } catch (const Error& error) {
        OrbituneManager::Instance().HandleErrors(error.Share(), onFail);
        return;
    }
    App::Current().Runner().Start(
        SendAndTell<T>(std::move(request), std::move(onSuccess), std::move(onFail)));
}

// A change to properties that replaces what was there. The backend refuses one that arrives after a
// later one, so each has a rising number, the same for all its tries. If this phone hears of a
// refusal, only its clock was slow, and it sends the change again.
void SendSave(std::function<Larkvane::Orbitune::RequestPtr<bool>()> prepare,
              Callback<void(bool)> onSuccess, ErrorCallback onFail);

} // namespace Kwy

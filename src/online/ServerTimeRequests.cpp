#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"
#include "online/Neighbours.h"
#include "runtime/ServerTime.h"

// Asks the backend for the time, and sets the clock of game rules by it.
namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

namespace {

constexpr int RETRIES = 5;
constexpr float RETRY_SECONDS = 5;

struct Asking {
    bool isProcessing = false;
    int retryCounter = RETRIES; // requests that may still start beside one without an answer
    float retryTimer = RETRY_SECONDS;
};
const PerRun<Asking> asking;

void StartRetriesAnew() {
    asking->retryCounter = RETRIES;
    asking->retryTimer = RETRY_SECONDS;
}

Task AskForTime() {
    const auto request = Registry::UtilsRequestFactory().PrepareGetServerTimeRequest();
    co_await request->Send();
    if (request->IsSuccessful()) {
        ServerTime::SetTime(request->Result());
    } else {
        Log::Error("Get network time error: " +
                   (request->Error() ? request->Error()->FullText() : "NULL"));
        ServerTime::SetIsUpdated(false);
    }
    asking->isProcessing = false;
    StartRetriesAnew();
}

} // namespace

void ServerTime::GetNetworkTime() {
    asking->isProcessing = true;
    App::Current().Runner().Start(AskForTime());
}

void ServerTime::InvalidateServerTime() {
    SetIsUpdated(false);
    StartRetriesAnew();
}

void ServerTime::Update() {
    if (!Registry::IsConfigured())
        return;
    if (!asking->isProcessing) {
        asking->retryTimer = RETRY_SECONDS;
        if (!IsUpdated())
            GetNetworkTime();
        return;
    }
    if (asking->retryTimer > 0) {
        asking->retryTimer -= RealFrameSeconds();
        return;
    }
    asking->retryTimer = RETRY_SECONDS;
    if (asking->retryCounter < 1) {
        Neighbours::ShowServerErrorInMenu();
        Log::Error("ServerTime::Update - retry timer reached 0 but retry counter is already 0 - "
                   "stopping execution");
        return;
    }
    --asking->retryCounter;
    Log::Error("ServerTime::Update - retry timer reached 0 - starting new coroutine to get server "
               "time! Retry counter: " +
               std::to_string(asking->retryCounter));
    GetNetworkTime();
}

} // namespace Kwy

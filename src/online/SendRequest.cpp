#include "online/SendRequest.h"

#include "backend/model/Errors.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "runtime/ServerTime.h"

#include <algorithm>

namespace Kwy {

using namespace Larkvane::Orbitune;

constexpr int TRIES_OF_A_SAVE = 3;
static const PerRun<std::int64_t> lastSave{0};

static Task SendNumbered(std::function<RequestPtr<bool>()> prepare, Callback<void(bool)> onSuccess,
                         ErrorCallback onFail) {
    ErrorPtr error;
    for (int tries = TRIES_OF_A_SAVE; tries > 0; --tries) {
        RequestPtr<bool> request;
        try {
            request = prepare();
        } catch (const Error& refused) {
            error = refused.Share();
        }
        if (!request)
            break;
        *lastSave = std::max(ServerTime::UtcNow().ticks, *lastSave + 1);
        request->Handler()->RequestHeaders[HttpConstants::IdempotencyHeader] =
            std::to_string(*lastSave);
        co_await request->Send();
        if (request->IsSuccessful()) {
            onSuccess(request->Result());
            co_return;
        }
        error = request->Error();
        const auto* overtaken = dynamic_cast<const PreconditionFailedException*>(error.get());
        if (!overtaken)
            break;
        *lastSave = std::max(*lastSave, TryParseLong(overtaken->Details.value_or("")).value_or(0));
    }
    OrbituneManager::Instance().HandleErrors(error, onFail);
}

void SendSave(std::function<RequestPtr<bool>()> prepare, Callback<void(bool)> onSuccess,
              ErrorCallback onFail) {
    App::Current().Runner().Start(
        SendNumbered(std::move(prepare), std::move(onSuccess), std::move(onFail)));
}

} // namespace Kwy

#include "integration/SendRequest.h"

#include "backend/model/Errors.h"
#include "base/Ids.h"
#include "base/PerRun.h"

#include <map>

namespace Kwy {

using namespace Larkvane::Orbitune;

static const PerRun<std::map<std::string, std::string>> openOrders;

std::string OpenOrderId(const std::string& order) {
    std::string& id = (*openOrders)[order];
    if (id.empty())
        id = NewId();
    return id;
}

void CloseOrder(const std::string& order) {
    openOrders->erase(order);
}

// The end of a session and a cancelled request say nothing about the order, nor does a 404: an
// answer that was promised for later is gone after a restart of the backend.
bool IsAnswered(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const HttpException*>(error.get());
    return answer && answer->StatusCode >= 400 && answer->StatusCode < 500 &&
           answer->StatusCode != 404 && !IsA<IllegalAccessException>(error) &&
           !IsA<RequestAbortedException>(error);
}

} // namespace Kwy

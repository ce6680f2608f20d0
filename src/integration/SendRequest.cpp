#include "integration/SendRequest.h"

#include "backend/model/Errors.h"
#include "base/Ids.h"
#include "base/PerRun.h"

#include <map>

namespace Kwy {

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

bool IsAnswered(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const Larkvane::Orbitune::HttpException*>(error.get());
    return answer && answer->StatusCode >= 400 && answer->StatusCode < 500;
}

} // namespace Kwy

#include "team/Spending.h"

#include "base/Texts.h"
#include "engine/Phone.h"

namespace Kwy {

void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId) {
    // Currency names have no underscores there.
    Phone::Current().analytics->Resource(Analytics::Flow::SINK, ReplaceAll(currencyKey, "_", ""),
                                         amount, itemType, itemId);
}

} // namespace Kwy

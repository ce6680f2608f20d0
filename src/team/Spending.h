#pragma once // open to all folders

#include "backend/model/ItemsCollection.h"
#include "engine/Task.h"

#include <string>

namespace Kwy {

// Takes the price of what the player has been given already. It is owed under the name of that
// thing: paid once, however often it is asked for, and also when the first answer is lost. Throws a
// FailedAnswer where the backend refuses it.
Task PayFor(std::string thing, ItemsCollection price);

// Tells the analytics what the player has spent, and on what. Soon after a purchase for money it is
// told a second time, under a name of its own: what do those buy who pay?
void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId, const std::string& nameAfterPurchase = "");

} // namespace Kwy

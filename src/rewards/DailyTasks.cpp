#include "rewards/DailyTasks.h"

namespace Kwy::DailyTasks {

void Count(DailyTaskType, int) {}
void CountItems(const ItemsCollection&) {}

} // namespace Kwy::DailyTasks

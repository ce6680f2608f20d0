#include "integration/Neighbours.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "integration/PlayerSide.h"

#include <map>

// Answers for features that are not built yet. Each moves to its feature when that comes.
namespace Kwy {

namespace PlayerSide {

static const PerRun<std::map<std::string, std::string>> relations;

std::string ProfileId() {
    return "";
}
void SetStepDone(const std::string&) {}
std::string GetRelationId(const std::string& relationTypeName) {
    return (*relations)[relationTypeName];
}
void SetRelationId(const std::string& relationTypeName, const std::string& relationId,
                   Callback<> onSuccess, ErrorCallback) {
    (*relations)[relationTypeName] = relationId;
    onSuccess();
}

} // namespace PlayerSide

namespace Neighbours {

void WriteServerLog(const std::string& text) {
    Log::Warning(text);
}
void CheckMaintenanceInMenu() {}
void ShowServerErrorInMenu() {}

} // namespace Neighbours

} // namespace Kwy

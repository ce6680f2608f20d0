#pragma once

#include "base/Database.h"
#include "base/Dates.h"
#include "localbackend/Backend.h"
#include "localbackend/Catalogue.h"
#include "localbackend/RisingClock.h"
#include "localbackend/Secrets.h"

#include <memory>
#include <string>

namespace Kwy::LocalBackend {

struct Call;
struct Reason;
struct Route;

// The backend as it should work: answers one request after the other. Backend simulates what can go
// wrong on the way to a server.
class Core {
public:
    explicit Core(Options options);
    ~Core();

    Response Answer(const Request& request);

    const Route* RouteOf(const Request& request) const; // null when nothing is there
    std::string NewId();

    Database db;
    const Signer signer;
    DateTime maintenanceBegin, maintenanceEnd;

private:
    Call NewCall(const Request& request);
    Response Perform(const Route& route, Call& call, const Request& request);
    std::string PerformOnce(const Route& route, Call& call, const Request& request);

    const Options options;
    const std::shared_ptr<Random> random;
    Catalogue catalogue;
    RisingClock time;
};

Response Json(int status, std::string body);
Response Refuse(const Reason& reason, const std::string& details);

} // namespace Kwy::LocalBackend

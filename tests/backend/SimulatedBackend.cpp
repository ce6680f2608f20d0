#include "backend/SimulatedBackend.h"

#include "base/Database.h"
#include "localbackend/Tables.h"
#include "localbackend/TestBackend.h"

#include <fmt/format.h>

#include <filesystem>
#include <unistd.h>

namespace Kwy {

using LocalBackend::FaultKind;

SimulatedBackend::SimulatedBackend(const std::string& name, std::uint64_t seed)
    : random(seed), ids(std::make_shared<Random>(seed + 1)),
      database(std::filesystem::temp_directory_path() /
               fmt::format("kwy-{}-{}-{}.db", name, getpid(), seed)) {
    DeleteDatabase();
    Open();
}

SimulatedBackend::~SimulatedBackend() {
    backend.reset();
    DeleteDatabase();
}

void SimulatedBackend::Open() {
    LocalBackend::Options options = LocalBackend::TestOptions(LocalBackend::TestBackend::Content());
    options.database = database;
    options.clock = [this] { return now; };
    options.random = ids;
    backend = std::make_unique<LocalBackend::Backend>(std::move(options));
}

LocalBackend::Response SimulatedBackend::Answer(const LocalBackend::Request& request) {
    if (!backend && now < downUntil)
        return {};
    if (!backend)
        Open();
    try {
        return backend->Handle(request);
    } catch (const Killed&) {
        Note("the backend dies");
        backend.reset();
        downUntil = now + TimeSpan::FromSeconds(random.Between(0, 20));
        return {};
    }
}

LocalBackend::Player SimulatedBackend::NewPlayer(const std::string& properties) {
    const auto ask = [&](const std::string& target, const Value& body, const std::string& session) {
        return ParseJson(backend
                             ->Handle({"POST",
                                       target,
                                       {{"Authorization", session}},
                                       body.IsNone() ? "" : WriteJson(body)})
                             .body);
    };
    const Value account = ask("/accounts/tmp", {}, "");
    LocalBackend::Player player{account["id"].Text(), account["email_address"].Text(),
                                account["password"].Text(), "", ""};
    const Value session = ask("/sessions",
                              LocalBackend::Object({{"email_address", player.email},
                                                    {"password", player.password},
                                                    {"application_id", LocalBackend::APPLICATION}}),
                              "");
    player.profile = ask("/profiles",
                         LocalBackend::Object({{"account_id", player.account},
                                               {"profile_template", "default_profile"},
                                               {"properties", ParseJson(properties)}}),
                         session["id"].Text())["id"]
                         .Text();
    return player;
}

void SimulatedBackend::AddTrouble() {
    if (!backend || !random.Chance(0.05))
        return;
    const auto kind = FaultKind(random.Between(0, int(FaultKind::LATE)));
    areAnyLate |= kind == FaultKind::LATE;
    backend->AddFault({kind, random.Between(1, 3), "", random.Between(0.1f, 12.0f)});
    Note(fmt::format("the wire has fault {}", int(kind)));
}

void SimulatedBackend::DieInTheNextOrder() {
    if (backend)
        backend->KillAtStep(random.Between(0, 15));
}

void SimulatedBackend::Mend() {
    if (backend) {
        backend->ClearFaults();
        backend->KillAtStep(-1);
    }
    downUntil = now;
}

std::string SimulatedBackend::Sign(const std::string& identity) {
    const bool isDead = !backend;
    if (isDead)
        Open();
    const std::string signature = backend->Sign(identity);
    if (isDead)
        backend.reset();
    return signature;
}

std::vector<std::string> SimulatedBackend::OrdersOf(const std::string& profile) {
    backend.reset();
    return Database(database, LocalBackend::Tables::Form())
        .Texts("SELECT id FROM request_ids WHERE profile = ?", {profile});
}

std::string SimulatedBackend::Steps() const {
    return fmt::format("{}", fmt::join(log, "\n"));
}

void SimulatedBackend::DeleteDatabase() const {
    LocalBackend::DeleteDatabase(database);
}

} // namespace Kwy

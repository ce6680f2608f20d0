#pragma once

#include "engine/Task.h"

#include <memory>
#include <string>

namespace Kwy {

namespace LocalBackend {
class Backend;
class Server;
} // namespace LocalBackend

// The backend that a run of the game uses.
struct BackendPlace {
    std::string address;        // "https://backend.example.com"
    std::string applicationKey; // identifies this game there
    std::string maintenance;    // the folder of the maintenance file; empty: the backend's own
    std::string cacheFolder;    // for what can be downloaded again; empty: the phone's
    bool isShared = false;      // other phones of the player reach it, too
};

// Points this run's client at a backend. Throws an ArgumentError unless the addresses are https, or
// http on this very machine. With `tellsAll` the log shows every exchange, without secrets.
void ConfigureBackendClient(const BackendPlace& place, const std::string& cacheFolder,
                            bool tellsAll = false);

// The backend that the game brings along, used when the settings name no other one.
class HomeBackend {
public:
    // Progress is in the database file; without one it ends with this object. Port 0 means the port
    // of the last run, or else a free one. May be called from any thread.
    HomeBackend(std::string applicationKey, std::string database, int port = 0,
                std::string language = "");
    ~HomeBackend();

    static std::string DatabaseOfPlayer(); // the file with the player's progress
    static std::string ShippedContent();   // the folder with all content that it serves

    BackendPlace Place() const;
    // Proves an identity to this backend: "facebook/USER".
    std::string Sign(const std::string& identity) const;
    bool IsNew() const; // it has no accounts yet, since its file was missing or damaged
    void Wait();        // until the process is killed

private:
    std::string applicationKey;
    std::unique_ptr<LocalBackend::Backend> backend;
    std::unique_ptr<LocalBackend::Server> server;
};

// Finds the backend: the one that the settings name, or the one that the game brings along, which
// `home` then holds. `home` must be destroyed after the App, since it waits until the App's
// connections are closed.
TaskOf<BackendPlace> FindBackend(std::unique_ptr<HomeBackend>& home, std::string database);

} // namespace Kwy

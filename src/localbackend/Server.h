#pragma once

#include <memory>
#include <string>

namespace Kwy::LocalBackend {

class Backend;

// Serves a backend to the programs of this machine, from construction to destruction.
class Server {
public:
    // Port 0 takes a free one. An Error when the port is taken.
    explicit Server(Backend& backend, int port = 0);
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    int Port() const;
    std::string Address() const; // "http://127.0.0.1:4711"
    void Wait();                 // until the process is ended

private:
    struct Data;
    std::unique_ptr<Data> data;
};

} // namespace Kwy::LocalBackend

#pragma once

#include "backend/client/IRequest.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "localbackend/TestBackend.h"

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace Kwy {

// Passes a client's requests to a backend in this process, without sockets and threads. Answers
// come a frame later; a lost one never comes, so the exchange runs into its time limit.
class DirectHttp : public Http {
public:
    using Backend = std::function<LocalBackend::Response(const LocalBackend::Request&)>;
    explicit DirectHttp(Backend backend) : backend(std::move(backend)) {}

    std::shared_ptr<HttpExchange> Send(HttpRequest request) override;
    void RunFrame() override;

    std::vector<std::string> sent; // "POST /transactions/buy", with each retry
    bool isOut = false;            // the backend is down: all requests fail at once
    int answeredInARow = 0;        // the longest chain of requests, each sent after an answer

private:
    struct Exchange;
    Backend backend;
    std::vector<std::shared_ptr<Exchange>> underWay;
};

// A phone with the backend client on it. Several can share a backend; each is a run of its own, and
// requests are prepared inside `RunScope scope(client.run)`.
class TestClient {
public:
    explicit TestClient(DirectHttp::Backend backend, std::shared_ptr<SilentPhone> phone = nullptr);

    void Frame(double seconds) { app.Frame(seconds); }
    void Run(Task task); // to its end
    // Sends a request and returns its answer; a refusal is thrown with its text.
    template <typename T>
    T Ask(const Larkvane::Orbitune::RequestPtr<T>& request) {
        Run(request->Send());
        if (request->Error())
            throw std::runtime_error(request->Error()->FullText());
        return request->Result();
    }
    template <typename T>
    ErrorPtr Refusal(const Larkvane::Orbitune::RequestPtr<T>& request) {
        Run(request->Send());
        return request->Error();
    }
    std::vector<std::string>& Sent() { return http->sent; }

    std::shared_ptr<SilentPhone> phone;
    std::shared_ptr<DirectHttp> http;
    std::function<void(double)> onTime = [](double) {}; // told the length of each step of Run

private:
    App app;

public:
    Kwy::Run& run = app.OwnRun();
};

} // namespace Kwy

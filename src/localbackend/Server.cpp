#include "localbackend/Server.h"

#include "base/Errors.h"
#include "localbackend/Backend.h"

#include <httplib.h>

#include <chrono>
#include <limits>
#include <thread>

namespace Kwy::LocalBackend {

constexpr const char* HOST = "127.0.0.1";
constexpr const char* ANY_PATH = "[^]*";
constexpr int THREADS = 32; // each open connection keeps one
constexpr int IDLE_SECONDS = 30;
constexpr std::size_t LONGEST_BODY = 1 << 20;
// Nobody waits longer for an answer that was lost.
constexpr std::chrono::seconds LOST{15};

struct Server::Data {
    explicit Data(Backend& backend) : backend(backend) {}

    void Answer(const httplib::Request& request, httplib::Response& response);

    Backend& backend;
    httplib::Server http;
    int port = 0;
    std::thread thread;
};

// Takes the address as it was sent: the library's own reading would turn "+" into a blank and
// "%2F" into a separator before anybody has looked.
void Server::Data::Answer(const httplib::Request& request, httplib::Response& response) {
    Request asked{request.method, request.target, {}, request.body};
    asked.headers.assign(request.headers.begin(), request.headers.end());
    const Response answer = backend.Handle(asked);
    std::this_thread::sleep_for(
        answer.status == 0 ? LOST : std::chrono::duration<double>(answer.delaySeconds));
    response.status = answer.status == 0 ? 504 : answer.status;
    for (const auto& [name, value] : answer.headers)
        response.set_header(name, value);
    response.body = answer.body;
}

Server::Server(Backend& backend, int port) : data(std::make_unique<Data>(backend)) {
    httplib::Server& http = data->http;
    http.new_task_queue = [] { return new httplib::ThreadPool(THREADS); };
    // Without it an answer on a kept connection waits 40 ms for more to send.
    http.set_tcp_nodelay(true);
    // The library would share a taken port with whoever has it.
    http.set_socket_options([](int socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
    });
    http.set_keep_alive_max_count(std::numeric_limits<std::size_t>::max());
    http.set_keep_alive_timeout(IDLE_SECONDS);
    http.set_payload_max_length(LONGEST_BODY);
    const auto answer = [data = data.get()](const httplib::Request& request,
                                            httplib::Response& response) {
        data->Answer(request, response);
    };
    // The library would wait seconds for a body that no header announces, as `curl -X POST` does.
    http.set_pre_routing_handler(
        [answer](const httplib::Request& request, httplib::Response& response) {
            using Response = httplib::Server::HandlerResponse;
            if (request.has_header("Content-Length") || request.has_header("Transfer-Encoding"))
                return Response::Unhandled;
            answer(request, response);
            return Response::Handled;
        });
    http.Get(ANY_PATH, answer)
        .Post(ANY_PATH, answer)
        .Put(ANY_PATH, answer)
        .Delete(ANY_PATH, answer);

    data->port = port == 0                       ? http.bind_to_any_port(HOST)
                 : http.bind_to_port(HOST, port) ? port
                                                 : -1;
    if (data->port <= 0)
        throw Error("The backend cannot use port " + std::to_string(port));
    data->thread = std::thread([&http] { http.listen_after_bind(); });
    while (!http.is_running())
        std::this_thread::yield();
}

Server::~Server() {
    data->http.stop();
    if (data->thread.joinable())
        data->thread.join();
}

int Server::Port() const {
    return data->port;
}

std::string Server::Address() const {
    return "http://" + std::string(HOST) + ":" + std::to_string(data->port);
}

void Server::Wait() {
    data->thread.join();
}

} // namespace Kwy::LocalBackend

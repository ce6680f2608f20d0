#include "localbackend/Server.h"

#include "base/Errors.h"
#include "localbackend/Backend.h"

#include <httplib.h>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <limits>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

constexpr const char* HOST = "127.0.0.1";
constexpr const char* ANY_PATH = "[^]*";
constexpr int IDLE_SECONDS = 30;
constexpr std::size_t LONGEST_BODY = 1 << 20;
// For so long the connection of a lost answer stays open. Clients wait longer only for files.
constexpr std::chrono::seconds LOST{15};

namespace {

// Newer versions of the library ask whether there was room for the job; there always is.
using Enqueued = decltype(std::declval<httplib::TaskQueue&>().enqueue({}));

// An open connection keeps its thread, also while it is silent. So a job that finds no idle thread
// gets a new one: in a pool, one connection more than it holds would wait until another closes.
class Threads : public httplib::TaskQueue {
public:
    Enqueued enqueue(std::function<void()> job) override {
        {
            const std::lock_guard lock(mutex);
            jobs.push_back(std::move(job));
            if (jobs.size() > idle)
                threads.emplace_back([this] { Work(); });
        }
        change.notify_one();
        return Enqueued(true);
    }

    void shutdown() override {
        {
            const std::lock_guard lock(mutex);
            isOver = true;
        }
        change.notify_all();
        for (std::thread& thread : threads)
            thread.join();
    }

private:
    void Work() {
        std::unique_lock lock(mutex);
        while (true) {
            ++idle;
            change.wait(lock, [this] { return isOver || !jobs.empty(); });
            --idle;
            if (jobs.empty())
                return;
            const std::function<void()> job = std::move(jobs.front());
            jobs.pop_front();
            lock.unlock();
            job();
            lock.lock();
        }
    }

    std::mutex mutex;
    std::condition_variable change;
    std::deque<std::function<void()>> jobs;
    std::size_t idle = 0;
    bool isOver = false;
    std::vector<std::thread> threads; // only the listening thread adds and joins them
};

} // namespace

struct Server::Data {
    explicit Data(Backend& backend) : backend(backend) {}

    void Answer(const httplib::Request& request, const std::string& body,
                httplib::Response& response);

    Backend& backend;
    httplib::Server http;
    int socket = -1;
    int port = 0;
    std::thread thread;
};

// Takes the address as it was sent: the library's own reading would turn "+" into a blank and
// "%2F" into a separator before anybody has looked.
void Server::Data::Answer(const httplib::Request& request, const std::string& body,
                          httplib::Response& response) {
    Request asked{request.method, request.target, {}, body};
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
    http.new_task_queue = [] { return new Threads; };
    // Without it an answer on a kept connection waits 40 ms for more to send.
    http.set_tcp_nodelay(true);
    // The library would share a taken port with the program that has it.
    http.set_socket_options([data = data.get()](int socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
        data->socket = socket;
    });
    http.set_keep_alive_max_count(std::numeric_limits<std::size_t>::max());
    http.set_keep_alive_timeout(IDLE_SECONDS);
    http.set_payload_max_length(LONGEST_BODY);
    const auto answer = [data = data.get()](const httplib::Request& request,
                                            httplib::Response& response) {
        data->Answer(request, "", response);
    };
    // Left to itself, the library refuses more than 8 KB of what `curl -d` sends.
    const auto readAndAnswer = [data = data.get()](const httplib::Request& request,
                                                   httplib::Response& response,
                                                   const httplib::ContentReader& read) {
        std::string body;
        // The library's own limit counts packed bytes.
        const auto append = [&](const char* bytes, std::size_t count) {
            if (body.size() + count > LONGEST_BODY)
                return false;
            body.append(bytes, count);
            return true;
        };
        if (read(append)) // else the library has set the status
            data->Answer(request, body, response);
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
        .Post(ANY_PATH, readAndAnswer)
        .Put(ANY_PATH, readAndAnswer)
        .Delete(ANY_PATH, readAndAnswer);

    data->port = port == 0                       ? http.bind_to_any_port(HOST)
                 : http.bind_to_port(HOST, port) ? port
                                                 : -1;
    if (data->port <= 0)
        throw Error("The backend cannot use port " + std::to_string(port));
    // The library listens with room for five callers. The game opens more connections at once, and
    // one that finds no room is only tried again a second later.
    listen(data->socket, SOMAXCONN);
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

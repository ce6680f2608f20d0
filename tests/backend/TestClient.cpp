#include "backend/TestClient.h"
#include "TestSeed.h"

#include "app/startup/BackendPlace.h"
#include "base/Clock.h"
#include "engine/OtherThreads.h"

#include <filesystem>
#include <limits>

#include <unistd.h>

namespace Kwy {

constexpr const char* HOST = "http://127.0.0.1:80";
constexpr double NEVER = std::numeric_limits<double>::infinity();
constexpr double STEP = 1.0 / 16; // seconds between two frames
constexpr double PATIENCE = 60;   // real seconds for a task

struct DirectHttp::Exchange : HttpExchange {
    bool IsFinished() const override { return finished; }
    void Abort() override { finished = true; }
    float Progress() const override { return finished ? 1.0f : 0.0f; }

    LocalBackend::Request request;
    LocalBackend::Response answer;
    bool arrived = false, finished = false;
    double due = NEVER, limit = NEVER;
    std::size_t longestAnswer = 0;
    int placeInRow = 0;
};

std::shared_ptr<HttpExchange> DirectHttp::Send(HttpRequest request) {
    auto exchange = std::make_shared<Exchange>();
    const std::string target = request.address.substr(request.address.find('/', 8));
    sent.push_back(request.method + " " + target);
    exchange->request = {request.method, target, std::move(request.headers),
                         request.body.value_or("")};
    exchange->request.headers.emplace_back("Host", "127.0.0.1:80");
    exchange->longestAnswer = request.longestAnswer;
    exchange->placeInRow = answeredInARow + 1;
    if (request.timeLimit > 0)
        exchange->limit = App::Current().RealTime() + request.timeLimit;
    underWay.push_back(exchange);
    return exchange;
}

void DirectHttp::RunFrame() {
    const double now = App::Current().RealTime();
    for (const auto& exchange : std::exchange(underWay, {})) {
        if (exchange->finished)
            continue;
        if (isOut) {
            exchange->finished = true;
            exchange->errorText = "nobody listens";
            continue;
        }
        if (!exchange->arrived) {
            exchange->arrived = true;
            exchange->answer = backend(exchange->request);
            if (exchange->answer.status)
                exchange->due = now + exchange->answer.delaySeconds;
        }
        if (now >= exchange->limit) {
            exchange->timedOut = exchange->finished = true;
            exchange->errorText = "no answer in time";
        } else if (now >= exchange->due && exchange->answer.body.size() > exchange->longestAnswer) {
            exchange->tooLong = exchange->finished = true;
            exchange->errorText = "the answer is too long";
        } else if (now >= exchange->due) {
            exchange->status = exchange->answer.status;
            exchange->headers = std::move(exchange->answer.headers);
            exchange->bytes = std::move(exchange->answer.body);
            exchange->finished = true;
            answeredInARow = std::max(answeredInARow, exchange->placeInRow);
        } else {
            underWay.push_back(exchange);
        }
    }
}

TestClient::TestClient(DirectHttp::Backend backend, std::shared_ptr<SilentPhone> onPhone)
    : phone(onPhone ? std::move(onPhone) : std::make_shared<SilentPhone>()),
      http(std::make_shared<DirectHttp>(std::move(backend))), app([this] {
          phone->http = http;
          return App::Options{{2048, 1536}, nullptr, phone, 1 + TestSeed()};
      }()) {
    const RunScope scope(run);
    *HAS_NO_OTHER_THREADS = true;
    const auto cache =
        std::filesystem::temp_directory_path() / ("kwy-cache-" + std::to_string(getpid()));
    std::filesystem::create_directories(cache);
    ConfigureBackendClient({HOST, LocalBackend::APPLICATION, ""}, cache.string());
}

void TestClient::Run(Task task) {
    TaskHandle handle;
    {
        const RunScope scope(run);
        app.Runner().Start(handle, std::move(task));
    }
    const double begin = MeasuredSeconds();
    while (handle.IsRunning()) {
        if (MeasuredSeconds() - begin > PATIENCE)
            throw std::runtime_error("a task of the client never ends");
        onTime(STEP);
        app.Frame(STEP);
    }
}

} // namespace Kwy

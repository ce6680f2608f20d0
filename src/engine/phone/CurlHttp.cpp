#include "engine/phone/CurlHttp.h"

#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Texts.h"

#include <curl/curl.h>

#include <algorithm>
#include <vector>

namespace Kwy {

namespace {

constexpr long CONNECT_SECONDS = 10;
constexpr long SILENT_SECONDS = 30; // after which a connection counts as dead
constexpr std::size_t LONGEST_HEADERS = 256u << 10;

struct CurlExchange : HttpExchange {
    ~CurlExchange() override { Close(); }

    bool IsFinished() const override { return finished; }
    void Abort() override {
        if (finished)
            return;
        status = 0;
        errorText = "aborted";
        bytes.clear();
        finished = true;
        Close();
    }
    float Progress() const override {
        curl_off_t total = 0;
        if (finished)
            return status != 0 ? 1 : 0;
        curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
        return total > 0 ? std::min(1.0f, float(double(bytes.size()) / double(total))) : 0;
    }

    void Fail(std::string reason) {
        errorText = std::move(reason);
        finished = true;
    }
    void Close() {
        if (!handle)
            return;
        curl_multi_remove_handle(multi.get(), handle);
        curl_easy_cleanup(handle);
        curl_slist_free_all(headerList);
        handle = nullptr;
        headerList = nullptr;
    }

    std::shared_ptr<CURLM> multi; // outlives its exchanges
    CURL* handle = nullptr;
    curl_slist* headerList = nullptr;
    HttpRequest request; // libcurl reads from it, so it must not move
    std::size_t headerBytes = 0;
    bool hasAllHeaders = false, finished = false;
};

std::size_t TakeBytes(char* data, std::size_t one, std::size_t count, void* to) {
    auto& exchange = *static_cast<CurlExchange*>(to);
    if (exchange.bytes.size() + one * count > exchange.request.longestAnswer) {
        exchange.errorText = "the answer is too long";
        exchange.tooLong = true;
        return 0; // ends the exchange
    }
    exchange.bytes.append(data, one * count);
    return one * count;
}

std::size_t TakeHeader(char* data, std::size_t one, std::size_t count, void* to) {
    auto& exchange = *static_cast<CurlExchange*>(to);
    const std::string_view line(data, one * count);
    if ((exchange.headerBytes += line.size()) > LONGEST_HEADERS)
        return 0;
    if (line.starts_with("HTTP/")) { // of the next answer, after a redirect
        exchange.headers.clear();
        exchange.bytes.clear();
        exchange.hasAllHeaders = false;
    } else if (Trim(line).empty()) {
        exchange.hasAllHeaders = true;
    } else if (const std::size_t colon = line.find(':'); colon != std::string_view::npos) {
        exchange.headers.emplace_back(Trim(line.substr(0, colon)), Trim(line.substr(colon + 1)));
    }
    return line.size();
}

bool BreaksLine(std::string_view text) {
    return text.find_first_of(std::string_view("\r\n\0", 3)) != std::string_view::npos;
}

class CurlHttp : public Http {
public:
    CurlHttp() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        ASSERT(ready == CURLE_OK, "libcurl cannot be used");
        multi = {curl_multi_init(), &curl_multi_cleanup};
    }

    std::shared_ptr<HttpExchange> Send(HttpRequest request) override {
        auto exchange = std::make_shared<CurlExchange>();
        exchange->multi = multi;
        exchange->request = std::move(request);
        if (const std::string refusal = Refusal(exchange->request); !refusal.empty()) {
            exchange->Fail(refusal);
            return exchange;
        }
        exchange->handle = curl_easy_init();
        SetUp(*exchange);
        curl_multi_add_handle(multi.get(), exchange->handle);
        underWay.push_back(exchange);
        int running = 0;
        curl_multi_perform(multi.get(), &running); // sends it now, not with the next frame
        return exchange;
    }

    void RunFrame() override {
        if (underWay.empty())
            return;
        int running = 0;
        curl_multi_perform(multi.get(), &running);
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi.get(), &left)) {
            if (message->msg != CURLMSG_DONE)
                continue;
            const auto done = std::ranges::find_if(underWay, [message](const auto& one) {
                const auto exchange = one.lock();
                return exchange && exchange->handle == message->easy_handle;
            });
            if (done != underWay.end())
                Finish(*done->lock(), message->data.result);
        }
        std::erase_if(underWay,
                      [](const auto& one) { return one.expired() || one.lock()->finished; });
    }

    void AwaitAnswer(double seconds) override {
        if (!underWay.empty())
            curl_multi_poll(multi.get(), nullptr, 0, int(seconds * 1000), nullptr);
    }

private:
    static std::string Refusal(const HttpRequest& request) {
        try {
            WebAddress::Parse(request.address);
        } catch (const Error& error) {
            return "the address cannot be used: " + error.Message();
        }
        if (BreaksLine(request.address) || BreaksLine(request.method) ||
            BreaksLine(request.contentType))
            return "the request holds a line break";
        for (const auto& [name, value] : request.headers)
            if (BreaksLine(name) || BreaksLine(value))
                return "the header " + RepairUtf8(FirstCharacters(name, 40)) +
                       " holds a line break";
        return "";
    }

    static void SetUp(CurlExchange& exchange) {
        CURL* const handle = exchange.handle;
        const HttpRequest& request = exchange.request;
        const auto set = [handle](CURLoption option, auto value) {
            curl_easy_setopt(handle, option, value);
        };
        set(CURLOPT_URL, request.address.c_str());
        // The game's own backend is on this machine: the system's proxy must not be used for it.
        if (WebAddress::Parse(request.address).IsLoopback())
            set(CURLOPT_PROXY, "");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, request.redirects > 0 ? 1L : 0L);
        set(CURLOPT_MAXREDIRS, long(request.redirects));
        set(CURLOPT_CONNECTTIMEOUT, CONNECT_SECONDS);
        set(CURLOPT_TIMEOUT_MS, long(request.timeLimit * 1000));
        set(CURLOPT_LOW_SPEED_LIMIT, 1L); // bytes a second
        set(CURLOPT_LOW_SPEED_TIME, SILENT_SECONDS);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_PATH_AS_IS, 1L);
        set(CURLOPT_WRITEFUNCTION, &TakeBytes);
        set(CURLOPT_WRITEDATA, &exchange);
        set(CURLOPT_HEADERFUNCTION, &TakeHeader);
        set(CURLOPT_HEADERDATA, &exchange);

        const bool sends = request.body || request.method == "POST" || request.method == "PUT";
        if (sends) { // also without a body the length is stated: 0
            const std::string& body = request.body ? *request.body : EMPTY;
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
            set(CURLOPT_POSTFIELDS, body.c_str());
        }
        set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        if (request.method == "HEAD")
            set(CURLOPT_NOBODY, 1L);

        const auto add = [&exchange](const std::string& line) {
            exchange.headerList = curl_slist_append(exchange.headerList, line.c_str());
        };
        add("Expect:"); // no question before a long body
        add(request.contentType.empty() ? "Content-Type:" : "Content-Type: " + request.contentType);
        for (const auto& [name, value] : request.headers)
            add(value.empty() ? name + ";" : name + ": " + value);
        set(CURLOPT_HTTPHEADER, exchange.headerList);
    }

    static void Finish(CurlExchange& exchange, CURLcode result) {
        if (result == CURLE_OK && !exchange.hasAllHeaders) {
            exchange.errorText = "the answer ended within its headers";
            exchange.bytes.clear();
            exchange.headers.clear();
        } else if (result == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(exchange.handle, CURLINFO_RESPONSE_CODE, &status);
            exchange.status = int(status);
        } else {
            if (exchange.errorText.empty())
                exchange.errorText = curl_easy_strerror(result);
            exchange.timedOut = result == CURLE_OPERATION_TIMEDOUT;
            exchange.bytes.clear();
            exchange.headers.clear();
        }
        exchange.finished = true;
        exchange.Close();
    }

    static inline const std::string EMPTY;
    std::shared_ptr<CURLM> multi;
    std::vector<std::weak_ptr<CurlExchange>> underWay;
};

} // namespace

std::shared_ptr<Http> MakeCurlHttp() {
    return std::make_shared<CurlHttp>();
}

} // namespace Kwy

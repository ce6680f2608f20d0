#include "base/Clock.h"
#include "base/Formats.h"
#include "engine/phone/CurlHttp.h"

#include <curl/curl.h>
#include <gtest/gtest.h>
#include <httplib.h>

#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

#undef REFUSED // the network's headers define a macro of this name

namespace Kwy {

namespace {

// A web server with good and bad answers.
struct HttpTest : testing::Test {
    HttpTest() {
        server.Get("/page", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_header("X-Mood", "fine");
            answer.set_content("hello", "text/plain");
        });
        server.Post("/length", [](const httplib::Request& request, httplib::Response& answer) {
            answer.body = request.get_header_value("Content-Length") + "," +
                          request.get_header_value("Content-Type");
        });
        server.Get("/endless", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_chunked_content_provider(
                "text/plain", [](std::size_t, httplib::DataSink& sink) {
                    return sink.write(std::string(1 << 16, 'x').data(), 1 << 16);
                });
        });
        server.Get("/bomb", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_header("Content-Encoding", "gzip");
            answer.body = Gzip(std::string(8 << 20, ' '));
        });
        server.Get("/slow", [](const httplib::Request&, httplib::Response& answer) {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            answer.body = "late";
        });
        server.Get("/away", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_redirect("/page");
        });
        server.Get("/circle", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_redirect("/circle");
        });
        server.Get("/passwords", [](const httplib::Request&, httplib::Response& answer) {
            answer.set_redirect("file:///etc/passwd");
        });
        server.set_keep_alive_max_count(1); // else it would wait for more requests at its end
        address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running())
            std::this_thread::yield();
    }
    ~HttpTest() override {
        server.stop();
        thread.join();
    }

    std::shared_ptr<HttpExchange> Ask(HttpRequest request) {
        const auto exchange = http->Send(std::move(request));
        for (const double begin = MeasuredSeconds();
             !exchange->IsFinished() && MeasuredSeconds() - begin < 20;) {
            http->RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(exchange->IsFinished());
        return exchange;
    }

    httplib::Server server;
    std::string address;
    std::thread thread;
    std::shared_ptr<Http> http = MakeCurlHttp();
};

} // namespace

TEST_F(HttpTest, BringsAnswersWithTheirHeaders) {
    const auto page = Ask({.address = address + "/page"});
    EXPECT_EQ(page->status, 200);
    EXPECT_EQ(page->bytes, "hello");
    ASSERT_NE(page->Header("x-mood"), nullptr);
    EXPECT_EQ(*page->Header("x-mood"), "fine");
    EXPECT_EQ(Ask({.address = address + "/away"})->status, 302);
    EXPECT_EQ(Ask({.address = address + "/away", .redirects = 5})->bytes, "hello");
    // Without a body the length is still sent, but no content type.
    EXPECT_EQ(Ask({.method = "POST", .address = address + "/length"})->bytes, "0,");
}

TEST_F(HttpTest, EndsWithAReasonWhateverTheServerDoes) {
    struct Case {
        HttpRequest request;
        const char* reason; // with which the text begins
    };
    const Case CASES[] = {
        {{.address = address + "/endless", .longestAnswer = 1 << 16}, "the answer is too long"},
        {{.address = address + "/bomb", .longestAnswer = 1 << 16}, "the answer is too long"},
        {{.address = address + "/slow", .timeLimit = 0.3},
         curl_easy_strerror(CURLE_OPERATION_TIMEDOUT)},
        {{.address = address + "/circle", .redirects = 5},
         curl_easy_strerror(CURLE_TOO_MANY_REDIRECTS)},
        {{.address = address + "/passwords", .redirects = 5},
         curl_easy_strerror(CURLE_UNSUPPORTED_PROTOCOL)},
        {{.address = "file:///etc/passwd"}, "the address cannot be used"},
        {{.address = address + "/page", .headers = {{"A", "b\r\nC: d"}}}, "the header A holds a"},
        {{.address = "http://127.0.0.1:1/"}, curl_easy_strerror(CURLE_COULDNT_CONNECT)},
    };
    for (const Case& c : CASES) {
        const auto exchange = Ask(c.request);
        EXPECT_EQ(exchange->status, 0);
        EXPECT_TRUE(exchange->bytes.empty());
        EXPECT_TRUE(exchange->errorText.starts_with(c.reason)) << exchange->errorText;
    }
}

// A server that stops within the headers has not answered, however well the connection ends.
TEST_F(HttpTest, TakesNoHalfOfTheHeadersForAnAnswer) {
    const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in own{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof own;
    ASSERT_EQ(::bind(listener, reinterpret_cast<sockaddr*>(&own), size), 0);
    ASSERT_EQ(::listen(listener, 1), 0);
    ::getsockname(listener, reinterpret_cast<sockaddr*>(&own), &size);
    std::thread server([listener] {
        const int client = ::accept(listener, nullptr, nullptr);
        char asked[1024];
        (void)!::read(client, asked, sizeof asked);
        constexpr std::string_view CUT = "HTTP/1.1 200 OK\r\nX: 1\r\n";
        (void)!::write(client, CUT.data(), CUT.size());
        ::close(client);
    });
    // A proxy of the system is never asked for this machine.
    ::setenv("http_proxy", "http://127.0.0.1:1", 1);
    const auto exchange =
        Ask({.address = "http://127.0.0.1:" + std::to_string(ntohs(own.sin_port)) + "/"});
    ::unsetenv("http_proxy");
    server.join();
    ::close(listener);
    EXPECT_EQ(exchange->status, 0);
    EXPECT_EQ(exchange->errorText, "the answer ended within its headers");
}

} // namespace Kwy

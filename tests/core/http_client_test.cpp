// Requests to a real server on this machine.
#include "core/http_client.h"
#include "http_server.h"
#include <gtest/gtest.h>

using kit::HttpServer;

// The prefix keeps an unexpected answer apart from an error text, so a request that succeeds can't
// match an expected failure.
static QString Failure(const HttpRequest& request)
{
    try {
        return "answered: " + SendHttp(request);
    } catch (const Error& error) {
        return error.Text();
    }
}

TEST(HttpClient, SaysWhatTheServerAnswersAndWhyItDidNot)
{
    const QByteArray large(3'000'000, 'x');
    // The path includes the query. Paths without a rule, "/slow" after its pause among them, get
    // the method and the body back, which shows what really arrived. `large` is declared before
    // the server because the handler refers to it until the server is gone.
    HttpServer server([&](const HttpServer::Request& request) -> HttpServer::Answer {
        if (request.path == "/large") return {large};
        if (request.path == "/refused?key=secret") return {"<fault/>", 500};
        if (request.path == "/moved") return {{}, 302};
        if (request.path == "/broken") return {large, 200, HttpServer::Answer::Broken};
        if (request.path == "/silent") return {{}, 200, HttpServer::Answer::None};
        if (request.path == "/slow") std::this_thread::sleep_for(std::chrono::milliseconds(600));
        return {request.method + " " + request.body};
    });
    const QString host = server.Address().mid(7);
    EXPECT_EQ(SendHttp({server.Address() + "/a"}), "GET ");
    // A body makes the request a POST; without one it was a GET.
    EXPECT_EQ(SendHttp({server.Address() + "/a", "text/xml", large, {{"SOAPAction", "x/y"}}}), "POST " + large);
    EXPECT_TRUE(server.Requests().back().headers.contains("SOAPAction: x/y\r\n")) << server.Requests().back().headers.toStdString();
    EXPECT_EQ(SendHttp({server.Address() + "/large"}), large);
    try {
        SendHttp({server.Address() + "/refused?key=secret"});
        ADD_FAILURE();
    } catch (const HttpRefusal& refusal) {
        EXPECT_EQ(refusal.Text(), host + ": Server odpověděl chybou 500."); // the address holds what only the server may know
        EXPECT_EQ(refusal.answer, "<fault/>");
    }
    // A redirection is reported like a refusal and not followed.
    EXPECT_EQ(Failure({server.Address() + "/moved", "text/plain", "x"}), host + ": Server odpověděl chybou 302.");
    EXPECT_EQ(Failure({server.Address() + "/broken"}), host + ": Server přerušil spojení."); // half a file is none
    EXPECT_EQ(Failure({.url = server.Address() + "/slow", .timeout = 100}), host + ": Server neodpověděl včas.");
    // The server takes the request and gives no answer. The count may grow by one only: a client
    // that tried again would do the same thing twice.
    const size_t before = server.Requests().size();
    EXPECT_THROW(SendHttp({server.Address() + "/silent", "text/plain", "x"}), HttpAnswerLost) << "it may have been done";
    EXPECT_EQ(server.Requests().size(), before + 1) << "what was sent once must not arrive twice";
    // Nothing is expected to listen on port 1, so connecting itself fails.
    EXPECT_EQ(Failure({"http://127.0.0.1:1/"}), "127.0.0.1:1: Server neodpovídá.");
}

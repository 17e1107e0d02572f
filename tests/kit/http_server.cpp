#include "http_server.h"
#include <QTcpServer>
#include <QTcpSocket>
#include <gtest/gtest.h>

namespace kit {

constexpr int kRoundMs = 20, kPatienceMs = 5000;

HttpServer::HttpServer(std::function<Answer(const Request&)> answer)
    : answer_(std::move(answer))
    , thread_([this](std::stop_token stop) { Serve(stop); })
{
    port_.wait(0);
    EXPECT_GT(port_, 0) << "the server didn't start";
}

std::vector<HttpServer::Request> HttpServer::Requests()
{
    const std::lock_guard guard(lock_);
    return requests_;
}

static HttpServer::Request Read(QTcpSocket& socket)
{
    QByteArray text;
    const auto more = [&] {
        const bool came = socket.waitForReadyRead(kPatienceMs);
        text += socket.readAll();
        return came;
    };
    while (!text.contains("\r\n\r\n") && more()) { }
    const qsizetype end = text.indexOf("\r\n\r\n"), line = text.indexOf("\r\n");
    HttpServer::Request request;
    request.headers = text.mid(line + 2, end - line);
    const QList<QByteArray> words = text.left(line).split(' ');
    if (words.size() < 2) return {};
    request.method = words[0];
    request.path = words[1];
    qsizetype length = 0;
    for (const QByteArray& header : request.headers.split('\n'))
        if (header.toLower().startsWith("content-length:")) length = header.mid(15).trimmed().toLongLong();
    while (text.size() < end + 4 + length && more()) { }
    request.body = text.mid(end + 4);
    return request;
}

void HttpServer::Serve(std::stop_token stop)
{
    QTcpServer server;
    port_ = server.listen(QHostAddress::LocalHost) ? server.serverPort() : -1;
    port_.notify_all();
    while (!stop.stop_requested()) {
        if (!server.waitForNewConnection(kRoundMs)) continue;
        const std::unique_ptr<QTcpSocket> socket(server.nextPendingConnection());
        const Request request = Read(*socket);
        {
            const std::lock_guard guard(lock_);
            requests_.push_back(request);
        }
        const Answer answer = answer_(request);
        if (answer.end != Answer::None) {
            socket->write("HTTP/1.1 " + QByteArray::number(answer.status) + (answer.status < 300 ? " OK" : " Refused")
                + "\r\nConnection: close\r\nContent-Length: " + QByteArray::number(answer.body.size()) + "\r\n\r\n");
            socket->write(answer.end == Answer::Broken ? answer.body.left(answer.body.size() / 2) : answer.body);
        }
        socket->disconnectFromHost();
        if (socket->state() != QAbstractSocket::UnconnectedState) socket->waitForDisconnected(kPatienceMs);
    }
}

}

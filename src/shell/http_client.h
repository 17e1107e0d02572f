// A request to another program over HTTP. It waits while this one goes on painting.
#pragma once
#include <QByteArray>
#include <QString>
#include <vector>

struct HttpRequest {
    QString url;
    QByteArray contentType = {}, body = {}; // with a type it is a POST
    std::vector<std::pair<QByteArray, QByteArray>> headers = {};
    int timeout = 0; // milliseconds; 0: as long as the server goes on answering
};
QByteArray SendHttp(const HttpRequest& request); // throws Error with the reason

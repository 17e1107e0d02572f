#include "mail/smtp_client.h"
#include "mail/connection_error.h"
#include "mail/message.h"
#include <QUrl>
#include <cstring>
#include <curl/curl.h>
#include <future>

namespace {

constexpr long kConnectSeconds = 20, kReplySeconds = 60; // the latter twice: a silent server is also told goodbye
constexpr std::chrono::milliseconds kBetweenBreaths(20);
constexpr int kFirstErrorReply = 400;
constexpr int kLoginGoesOn = 334;
constexpr QLatin1String kFirstStep("MailFrom");

struct Upload {
    const QByteArray& bytes;
    qsizetype position = 0;
};

size_t ReadUpload(char* buffer, size_t size, size_t count, void* data)
{
    Upload& upload = *static_cast<Upload*>(data);
    const qsizetype length = std::min<qsizetype>(qsizetype(size * count), upload.bytes.size() - upload.position);
    std::memcpy(buffer, upload.bytes.constData() + upload.position, size_t(length));
    upload.position += length;
    return size_t(length);
}

}

struct SmtpClient::Connection {
    SmtpServer server;
    CURL* curl = curl_easy_init();
    char error[CURL_ERROR_SIZE] = {};
    QString step = {}; // of the message, by the last command
    QString refusal = {}; // as the server puts it
    bool loggingIn = false;

    ~Connection() { curl_easy_cleanup(curl); }
    void SetUp();
    CURLcode Try(); // in a thread of its own: looking for a server's name holds up whoever does it
    void Perform(); // throws SmtpError
    static int Listen(CURL*, curl_infotype kind, char* text, size_t size, void* connection);
    void Sent(const QString& line);
    void Received(const QString& line);
    void Log(const QString& line) const
    {
        if (server.log) server.log(line);
    }
};

int SmtpClient::Connection::Listen(CURL*, curl_infotype kind, char* text, size_t size, void* data)
{
    auto& connection = *static_cast<Connection*>(data);
    const QString line = QString::fromUtf8(text, qsizetype(size)).trimmed();
    if (kind == CURLINFO_HEADER_OUT) connection.Sent(line);
    if (kind == CURLINFO_HEADER_IN) connection.Received(line);
    return 0;
}

void SmtpClient::Connection::Sent(const QString& line)
{
    const QString command = line.section(' ', 0, 0).toUpper();
    if (command != QLatin1String("QUIT")) refusal.clear();
    if (loggingIn) return Log(QStringLiteral("> ***"));
    if (command == QLatin1String("AUTH")) {
        loggingIn = true;
        return Log("> AUTH " + line.section(' ', 1, 1) + (line.count(' ') > 1 ? " ***" : ""));
    }
    if (command == QLatin1String("MAIL")) step = kFirstStep;
    if (command == QLatin1String("RCPT")) step = "MailTo(" + line.section('<', 1).section('>', 0, 0) + ')';
    if (command == QLatin1String("DATA")) step = QStringLiteral("MailData");
    Log("> " + line);
}

void SmtpClient::Connection::Received(const QString& line)
{
    const int code = line.left(3).toInt();
    if (code != kLoginGoesOn) loggingIn = false;
    if (code >= kFirstErrorReply) refusal += (refusal.isEmpty() ? "" : " ") + line;
    Log("< " + line);
}

void SmtpClient::Connection::SetUp()
{
    QUrl url;
    url.setScheme(QStringLiteral("smtp"));
    url.setHost(server.host.trimmed());
    url.setPort(server.port);
    if (!curl || url.host().isEmpty()) throw SmtpError(ConnectionErrorText(CURLE_COULDNT_RESOLVE_HOST), {});
    curl_easy_reset(curl); // keeps the connection
    curl_easy_setopt(curl, CURLOPT_URL, url.toEncoded().constData());
    curl_easy_setopt(curl, CURLOPT_NOPROXY, "*");
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    curl_easy_setopt(curl, CURLOPT_SERVER_RESPONSE_TIMEOUT, kReplySeconds);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, error);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // a late answer of the name server holds nobody up
    curl_easy_setopt(curl, CURLOPT_VERBOSE, 1L);
    curl_easy_setopt(curl, CURLOPT_DEBUGFUNCTION, Listen);
    curl_easy_setopt(curl, CURLOPT_DEBUGDATA, this);
    curl_easy_setopt(curl, CURLOPT_USE_SSL,
        long(server.tls == MailTls::Required         ? CURLUSESSL_ALL
                : server.tls == MailTls::WhenOffered ? CURLUSESSL_TRY
                                                     : CURLUSESSL_NONE));
    if (!server.trustedRoots.isEmpty()) curl_easy_setopt(curl, CURLOPT_CAINFO, server.trustedRoots.toUtf8().constData());
    if (server.login.isEmpty()) return;
    curl_easy_setopt(curl, CURLOPT_LOGIN_OPTIONS, "AUTH=LOGIN;AUTH=PLAIN");
    curl_easy_setopt(curl, CURLOPT_USERNAME, server.login.toUtf8().constData());
    curl_easy_setopt(curl, CURLOPT_PASSWORD, server.password.toUtf8().constData());
}

CURLcode SmtpClient::Connection::Try()
{
    step.clear();
    refusal.clear();
    loggingIn = false;
    error[0] = 0;
    auto result = std::async(std::launch::async, [this] { return curl_easy_perform(curl); });
    while (result.wait_for(kBetweenBreaths) != std::future_status::ready)
        if (server.breathe) server.breathe();
    return result.get();
}

void SmtpClient::Connection::Perform()
{
    CURLcode result = Try();
    long connects = 0;
    curl_easy_getinfo(curl, CURLINFO_NUM_CONNECTS, &connects);
    // The server may have hung up since the last message, which shows only now.
    const bool mayHaveHungUp = result != CURLE_OK && result != CURLE_OPERATION_TIMEDOUT;
    if (mayHaveHungUp && connects == 0 && step == kFirstStep) result = Try();
    if (result == CURLE_OK) return;
    const bool isCut = result == CURLE_SEND_ERROR || result == CURLE_RECV_ERROR; // also after a refusal
    const QString reason = isCut && !refusal.isEmpty() ? QString() : ConnectionErrorText(result);
    if (reason.isEmpty() && refusal.isEmpty()) throw SmtpError(QString::fromUtf8(error[0] ? error : curl_easy_strerror(result)), step);
    throw SmtpError(reason.isEmpty() ? refusal : refusal.isEmpty() ? reason : reason + " (" + refusal + ')', step);
}

SmtpClient::SmtpClient(const SmtpServer& server)
    : connection_(new Connection{server})
{
}

SmtpClient::~SmtpClient() = default;

void SmtpClient::Connect()
{
    connection_->SetUp();
    curl_easy_setopt(connection_->curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(connection_->curl, CURLOPT_CUSTOMREQUEST, "NOOP"); // a connection made only to connect could send no message
    connection_->Perform();
}

void SmtpClient::Send(const QString& from, const QStringList& recipients, const QByteArray& message)
{
    connection_->SetUp();
    CURL* curl = connection_->curl;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> list(nullptr, curl_slist_free_all);
    for (const QString& recipient : recipients) {
        const QByteArray address = StripAddressList(recipient).toUtf8();
        if (!address.isEmpty()) list.reset(curl_slist_append(list.release(), address.constData()));
    }
    if (!list) throw SmtpError(QStringLiteral("Chybí adresa příjemce."), QStringLiteral("MailTo()"));
    Upload upload{message};
    curl_easy_setopt(curl, CURLOPT_MAIL_FROM, StripAddressList(from).toUtf8().constData());
    curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, list.get());
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_READFUNCTION, ReadUpload);
    curl_easy_setopt(curl, CURLOPT_READDATA, &upload);
    curl_easy_setopt(curl, CURLOPT_INFILESIZE_LARGE, curl_off_t(message.size()));
    connection_->Perform();
}

#include "mail/connection_error.h"
#include <curl/curl.h>

QString ConnectionErrorText(int curlResult)
{
    switch (curlResult) {
    case CURLE_COULDNT_RESOLVE_HOST: return QStringLiteral("Server nebyl nalezen.");
    case CURLE_COULDNT_CONNECT: return QStringLiteral("Server neodpovídá.");
    case CURLE_OPERATION_TIMEDOUT: return QStringLiteral("Server neodpověděl včas.");
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR: return QStringLiteral("Server přerušil spojení.");
    case CURLE_LOGIN_DENIED: return QStringLiteral("Server odmítl přihlášení.");
    case CURLE_USE_SSL_FAILED: return QStringLiteral("Server nenabízí šifrované spojení (TLS).");
    case CURLE_PEER_FAILED_VERIFICATION: return QStringLiteral("Certifikát serveru není důvěryhodný.");
    default: return {};
    }
}

// gateway [taken|refused|page|silence]: the tests' gateway, so that people can file by hand. It opens each document and shows it; all
// certificates are made anew and gone with it.
#include <QCoreApplication>
#include <QTextStream>
#include <filing_gateway.h>

namespace {

using Answer = kit::HttpServer::Answer;

constexpr char kRefusal[] =
    "<GovTalkMessage><Qualifier>error</Qualifier><Number>2000</Number><Text>Podání má chybu.</Text></GovTalkMessage>";

Answer AnswerAs(const QString& mood, const kit::FilingGateway::Filing& filing, const QByteArray& number)
{
    if (mood == "refused") return {kRefusal};
    if (mood == "page") return {"<html><body>Údržba</body></html>"};
    if (mood == "silence") return {"", 200, Answer::None};
    return kit::FilingGateway::Taken(filing, number);
}

}

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const QString mood = app.arguments().value(1);
    QTextStream out(stdout);
    const kit::FilingGateway gateway([&](const kit::FilingGateway::Filing& filing, const QByteArray& number) {
        out << "\n== " << number << ' ' << filing.filingClass << ' ' << filing.documentType << '\n'
            << (filing.document.isEmpty() ? QStringLiteral("It can't be opened, or the clerk didn't sign it.") : filing.document)
            << Qt::flush;
        return AnswerAs(mood, filing, number);
    });
    out << "Log in as the administrator.\n"
        << "Settings, test address for filings:        " << gateway.Address() << '\n'
        << "Into the folder authorities beside DB.ini: " << gateway.At("root.pem") << '\n'
        << "In the export dialog, \"Přidat…\":           " << gateway.At("clerk.p12") << " (password heslo), " << gateway.At("office.pem")
        << '\n'
        << "Enter ends it.\n"
        << Qt::flush;
    QTextStream(stdin).readLine();
    return 0;
}

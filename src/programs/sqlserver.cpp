// sqlserver FOLDER [PORT]: the tests' database server, so that people can try the program on one by hand. Its databases are the files of
// the folder; an empty one is made for newdb.
#include "data/engine_file.h"
#include <QCoreApplication>
#include <QFile>
#include <QTextStream>
#include <sql_server.h>

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const QStringList arguments = app.arguments();
    if (arguments.size() < 2 || arguments[1].startsWith('-')) {
        QTextStream(stderr) << "sqlserver FOLDER [PORT]\n";
        return 2;
    }
    const QString file = arguments[1] + "/Korvat_server.db";
    try {
        if (!QFile::exists(file)) OpenEngineFile(file, {.create = true});
    } catch (const Error& error) {
        QTextStream(stderr) << error.Text() << '\n';
        return 1;
    }
    const kit::SqlServer server({.folder = arguments[1], .password = "heslo", .port = arguments.value(2).toInt()});
    QTextStream(stdout) << "KORVAT_SERVER_PASSWORD=heslo tools/newdb Korvat_server --server " << server.Host() << " --login "
                        << server.Settings().login << " --sample\nEnter ends it.\n"
                        << Qt::flush;
    QTextStream(stdin).readLine();
    return 0;
}

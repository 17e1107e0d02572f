// A database in a file, and one on a server: the same tests for both.
#pragma once
#include "data/server_database.h"
#include <QTemporaryDir>
#include <sql_server.h>
#include <testkit.h>

enum class Place { File, Server };
// GoogleTest calls this to show the parameter as a word and not as bytes.
inline void PrintTo(Place place, std::ostream* out) { *out << (place == Place::File ? "File" : "Server"); }

// Both variants work on the same file a.db: it is opened directly, or by a server that has its
// folder and knows it as database a. The file is created before either of them opens it.
class BothPlaces : public testing::TestWithParam<Place> {
protected:
    BothPlaces()
        : server_({.folder = folder_.path()})
    {
        OpenEmbeddedDatabase(folder_.filePath("a.db"), {.create = true});
        database_ = Open();
    }
    std::unique_ptr<Database> Open(bool forSession = false)
    {
        if (GetParam() == Place::File) return OpenEmbeddedDatabase(folder_.filePath("a.db"), {.sessions = forSession});
        return OpenServerDatabase({.host = server_.Host(),
            .database = "a",
            .login = server_.Settings().login,
            .password = server_.Settings().password,
            .application = "test",
            .certificates = {},
            .scripts = {},
            .forSession = forSession});
    }
    // The order matters: members are destroyed from the last to the first, so the connection
    // closes before the server stops, and the folder is deleted at the end.
    QTemporaryDir folder_;
    kit::SqlServer server_;
    std::unique_ptr<Database> database_;
};

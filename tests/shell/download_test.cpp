/*
 * Checks that a download cancelled from its progress callback reports failure, creates no target
 * file and sends the server no request.
 */
#include "http_server.h"
#include "shell/download.h"
#include <shell_test.h>

TEST_F(ShellTest, CancelledDownloadsLeaveTheFileAsItWas)
{
    kit::HttpServer server([&](const kit::HttpServer::Request&) -> kit::HttpServer::Answer {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        return {"new"};
    });
    TfwDownLoadURL download;
    download.URL = server.Address();
    download.FileName = folder.filePath("target");
    // Cancels at the first report, which has to come before the request goes out.
    download.OnDownloadProgress = [](const TfwDownLoadURL::Progress&, bool& cancel) { cancel = true; };
    EXPECT_FALSE(download.DownloadFile());
    EXPECT_FALSE(QFile::exists(download.FileName));
    EXPECT_TRUE(server.Requests().empty()) << "nothing was asked for";
}

// Why a mail or web server couldn't be reached, or stopped answering.
#pragma once
#include <QString>

QString ConnectionErrorText(int curlResult); // empty for what is no fault of the connection

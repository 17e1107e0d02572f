// No error leaves an event handler: it is shown, unless the user knows of it already.
#pragma once
#include "base/error.h"
#include "core/observer.h"

template <typename Work> void Guarded(const Work& work)
{
    try {
        work();
    } catch (const SilentAbort&) {
    } catch (const std::exception& error) {
        FwMessageDlg(QString::fromUtf8(error.what()), DialogType::Error);
    }
}

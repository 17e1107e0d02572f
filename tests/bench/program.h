// The program on the sample company, and how long somebody waits in it.
#pragma once
#include "controls/look.h"
#include "forms/forms_impl.h"
#include "sample_company.h"
#include "shell/main_window.h"
#include "shell/shell_observer.h"
#include <QApplication>

// Starts the application, logs in to the sample company and shows the main window on request. The
// constructor must run before anything uses the database or widgets, and ShowWindow fails with an
// Error when the window cannot start. Measure then times work together with the events it leaves
// behind.
class BenchProgram {
public:
    BenchProgram(int& argc, char** argv)
        : app_(Offscreen(argc), argv)
    {
        SetUpLook(app_);
        SetObserver(&observer_);
        company_.LogIn();
    }
    TfrmKorvatMain& ShowWindow() // once its packages are registered
    {
        window_ = std::make_unique<TfrmKorvatMain>(ProgramParts{.screens = CreateFormRegistry, .reportManager = {}}, observer_);
        if (!window_->InitMainWindow([](const QString&) {})) throw Error("No window");
        window_->resize(1280, 800);
        window_->ShowFirst();
        return *window_;
    }

private:
    // Called while app_ is being initialised, because QApplication picks its platform as it is
    // constructed.
    static int& Offscreen(int& argc) // unless somebody wants to look
    {
        if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
        return argc;
    }
    QApplication app_;
    const SampleCompany company_;
    ShellObserver observer_;
    // Declared last, so it is destroyed before the observer and the application it uses.
    std::unique_ptr<TfrmKorvatMain> window_;
};

template <typename Work> void Measure(const char* name, const Work& work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    QCoreApplication::processEvents(); // painted
    std::printf("%-40s %8.1f ms\n", name, double(timer.nsecsElapsed()) / 1e6);
}

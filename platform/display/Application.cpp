#include "platform/display/Application.h"

#include <QApplication>
#include <QStringList>
#include <QTemporaryFile>

#include <clocale>
#include <cmath>
#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <thread>

#include <unistd.h>

#include "platform/display/Copying.h"
#include "platform/display/DisplayThread.h"
#include "platform/display/Requests.h"
#include "platform/gdi/Surface.h"
#include "platform/system/Process.h"

namespace display {
namespace {

std::atomic<bool> g_running{false};
std::atomic<void (*)()> g_emergencySave{nullptr};

// "offscreen" complains each time a window is raised or has a web page.
QtMessageHandler g_saysQt = nullptr;
void DropComplaints(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (!text.startsWith("This plugin does not support") && !text.startsWith("No suitable graphics backend"))
        g_saysQt(type, context, text);
}

// Without a display Qt offers a screen of 800 x 800; tests and pictures want a real one.
void GiveOffscreenItsSize(QTemporaryFile& file) {
    if (qgetenv("QT_QPA_PLATFORM") != "offscreen" || !file.open())
        return;
    file.write(R"({"synchronousWindowSystemEvents": false, "windowFrameMargins": false, "screens": [)"
               R"({"name": "Screen", "x": 0, "y": 0, "width": 1920, "height": 1080,)"
               R"( "logicalDpi": 96, "logicalBaseDpi": 96, "dpr": 1}]})");
    file.flush();
    qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + file.fileName().toUtf8());
    g_saysQt = qInstallMessageHandler(DropComplaints);
}

// Our pictures are enlarged dot by dot; a part of a step would smear every line and letter.
void ScaleInWholeSteps() {
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
    // What the environment says Qt takes as it stands: "1.5", or "HDMI-1=2;DP-1=1.25".
    for (const char* name : {"QT_SCALE_FACTOR", "QT_SCREEN_SCALE_FACTORS"}) {
        QStringList factors = qEnvironmentVariable(name).split(';', Qt::SkipEmptyParts);
        for (QString& factor : factors) {
            const qsizetype start = factor.lastIndexOf('=') + 1;
            factor =
                factor.left(start) + QString::number(qBound(1.0, std::floor(factor.mid(start).toDouble() + 0.25), 4.0));
        }
        if (factors.isEmpty() || qgetenv("QT_QPA_PLATFORM") == "offscreen")
            qunsetenv(name);
        else
            process::SetOwnVariable(name, factors.join(';').toStdString());
    }
}

// Qt ends the process when the X server goes. The program gets a moment to save; nothing else may run any more.
void SaveBeforeTheEnd() {
    if (!g_running)
        return;
    if (void (*save)() = g_emergencySave) {
        struct Done {
            std::mutex lock;
            std::condition_variable wake;
            bool done = false;
        };
        auto& state = *new Done;
        std::thread([&state, save] {
            save();
            std::lock_guard guard(state.lock);
            state.done = true;
            state.wake.notify_all();
        }).detach();
        std::unique_lock lock(state.lock);
        state.wake.wait_for(lock, std::chrono::seconds(3), [&] { return state.done; });
    }
    _exit(1);
}

}  // namespace

void SetEmergencySave(void (*save)()) {
    g_emergencySave = save;
}

int RunApplication(int argc, char** argv, const std::function<int()>& program) {
    ScaleInWholeSteps();
    gdi::PrepareFonts();
    QTemporaryFile offscreenFile;
    GiveOffscreenItsSize(offscreenFile);

    int result = 0;
    {
        QApplication application(argc, argv);
        if (!offscreenFile.fileName().isEmpty()) {
            qputenv("QT_QPA_PLATFORM", "offscreen");  // programs that we start find no such file
            offscreenFile.remove();                   // now: not every end of the process comes back here
        }
        QApplication::setQuitOnLastWindowClosed(false);
        setlocale(LC_NUMERIC, "C");  // or 1.5 prints as 1,5 on some desktops
        StartRequests();
        WatchClipboard();
        static const int s_registered = atexit(SaveBeforeTheEnd);
        (void)s_registered;
        // Statics of modules loaded later would die before that, under running threads; a thread's own go first.
        thread_local const struct Guard {
            ~Guard() { SaveBeforeTheEnd(); }
        } t_guard;
        g_running = true;
        std::thread thread([&] {
            result = program();
            // Not quit(): that asks every window first, and ours never agree. Behind all requests: a web page that is
            // still there would be the end of the browser.
            OnDisplay([] { QApplication::exit(); });
        });
        QApplication::exec();
        thread.join();
        g_running = false;
        StopRequests();
    }
    return result;
}

}  // namespace display

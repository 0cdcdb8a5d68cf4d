// A key in the middle of a formula of 1000 lines, until its colours and the completion list are shown. The aim is 5 ms.
#include <benchmark/benchmark.h>

#include "formula/dialogs/ScintillaEdit.h"
#include "formula/service/FormulaCore.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/display/Application.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// Parent window of the editor. It passes each added character on to OnCharAdded, so the work done
// there counts in the time of a key.
struct Host : CWnd {
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override {
        const auto& notice = *reinterpret_cast<codeedit::Notice*>(lParam);
        if (reinterpret_cast<NMHDR*>(lParam)->code == codeedit::CharAdded)
            edit.OnCharAdded(notice.value);
        return TRUE;
    }

    CScintillaEdit edit;
};

void KeyInALongFormula(benchmark::State& state, const char* typed) {
    Host host;
    host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 800, 600, nullptr, nullptr);
    host.edit.Create(codeedit::c_className, nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 800, 600), &host, 1);
    host.edit.ApplySettings(*GetFormulaCore());
    CString source;
    for (int line = 0; line < 1000; ++line)
        source.AppendFormat("均线%03d:MA(CLOSE,%03d)+REF(HIGH,1); {注释}\r\n", line, line);
    host.edit.SetText(source);
    // The click comes first, to give the editor the focus that typed keys need. The caret then
    // goes to the middle, so about half of the text lies behind it.
    hand::Click(host.edit.m_hWnd);
    host.edit.SetSel(source.GetLength() / 2, source.GetLength() / 2);
    for (auto _ : state) {
        hand::Type(typed);
        state.PauseTiming();
        // Text longer than the source shows that the key arrived. Backspace then takes it out
        // again, so each pass starts from the same length; both steps stay out of the measured
        // time.
        const bool arrived = host.edit.SendMessage(codeedit::GetLength) > source.GetLength();
        hand::Key(VK_BACK);
        state.ResumeTiming();
        if (!arrived)
            state.SkipWithError("the key did not reach the editor");
    }
    host.DestroyWindow();
}
BENCHMARK_CAPTURE(KeyInALongFormula, Sign, "+")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(KeyInALongFormula, LetterWithCompletion, "M")->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    return display::RunApplication(argc, argv, [] {
        const TemporaryInstallation installation;
        const bool ran = benchmark::RunSpecifiedBenchmarks();
        // The core goes while the temporary installation still exists, as that is destroyed only
        // when this body ends. A filter that matches no benchmark makes the exit code 1.
        DeleteFormulaCore();
        return ran ? 0 : 1;
    });
}

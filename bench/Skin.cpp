/*
 * Times three uses of the skin library: loading and unloading a folder, opening and destroying a
 * dialog of 60 controls, and paging through a long list. Each benchmark loads the skin and calls
 * UnstallFacette itself, so none depends on what another left behind. Dialog and ScrollList share
 * OpenDialog, which also paints before it returns. They need the display, so main runs them inside
 * RunApplication.
 */
#include <benchmark/benchmark.h>

#include <vector>

#include "BuildFolders.h"
#include "platform/display/Application.h"
#include "platform/user/Controls.h"
#include "platform/user/User.h"
#include "skin/Facette.h"

// Aims: loading in 100 ms, a dialog of 60 controls in 30 ms, a frame of a scrolling list of 10 000 rows in 8 ms.
namespace {

constexpr const char* c_folder = VELMORA_INSTALLATION "/skin/KZRSkins";

// The template borrows the items, so the vector has to outlive the call that creates the window.
// RDW_UPDATENOW paints the dialog and its children before returning; otherwise the painting would
// wait for messages and escape the measurement.
HWND OpenDialog(const std::vector<DialogItem>& items) {
    DialogTemplate dialog("测试", 0, 0, 420, 300, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE);
    dialog.items = items.data();
    dialog.count = static_cast<int>(items.size());
    const HWND window = CreateDialogIndirectParam(nullptr, &dialog, nullptr, nullptr, 0);
    RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    return window;
}

void Load(benchmark::State& state) {
    for (auto _ : state) {
        if (!Facette_LoadSkinResourceFromFolder(c_folder))
            state.SkipWithError("no skin");
        UnstallFacette();
    }
}

void Dialog(benchmark::State& state) {
    Facette_LoadSkinResourceFromFolder(c_folder);
    std::vector<DialogItem> items;
    // Twelve rows of five controls make the 60. Row 2 takes the ids 120 to 123, so the steps of 10
    // keep the rows apart; the labels share -1.
    for (int row = 0; row < 12; ++row) {
        const int y = 8 + 22 * row, id = 100 + 10 * row;
        items.insert(items.end(), {{"Static", "证券代码：", -1, 8, y, 50, 8},
                                   {"Edit", "600000", id, 60, y, 70, 12, WS_BORDER},
                                   {"ComboBox", "", id + 1, 140, y, 70, 60, CBS_DROPDOWNLIST},
                                   {"Button", "显示均价线", id + 2, 220, y, 70, 10, BS_AUTOCHECKBOX},
                                   {"Button", "恢复缺省", id + 3, 300, y, 50, 14}});
    }
    for (auto _ : state)
        DestroyWindow(OpenDialog(items));
    UnstallFacette();
}

void ScrollList(benchmark::State& state) {
    Facette_LoadSkinResourceFromFolder(c_folder);
    const HWND dialog = OpenDialog({{WC_LISTVIEW, "", 100, 4, 4, 412, 292, WS_BORDER | LVS_REPORT}});
    const HWND list = GetDlgItem(dialog, 100);
    char text[] = "浦发银行 600000";
    LVCOLUMN column{LVCF_WIDTH | LVCF_TEXT, 0, 140, text};
    for (int i = 0; i < 4; ++i)
        SendMessage(list, LVM_INSERTCOLUMN, i, reinterpret_cast<LPARAM>(&column));
    // Counts cells, not rows: i = 5 is row 1, column 1. Column 0 has to come first, as it inserts
    // the row whose other columns are then set.
    for (int i = 0; i < 4 * 10000; ++i) {
        LVITEM item{LVIF_TEXT, i / 4, i % 4, 0, 0, text};
        SendMessage(list, i % 4 ? LVM_SETITEM : LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    }
    int frame = 0;
    for (auto _ : state) {
        // 399 rounds go a page down and the 400th returns to the top, so that a long run does not
        // stay at the end of the list, where nothing would move.
        SendMessage(list, WM_VSCROLL, ++frame % 400 ? SB_PAGEDOWN : SB_TOP, 0);
        // Paints at once. No message loop runs between the rounds, so a pending paint would not be
        // measured.
        UpdateWindow(list);
    }
    DestroyWindow(dialog);
    UnstallFacette();
}

BENCHMARK(Load)->Unit(benchmark::kMillisecond);
BENCHMARK(Dialog)->Unit(benchmark::kMillisecond);
BENCHMARK(ScrollList)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    // Takes the benchmark's own flags out of the arguments before RunApplication gets to see them.
    benchmark::Initialize(&argc, argv);
    return display::RunApplication(argc, argv, [] {
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}

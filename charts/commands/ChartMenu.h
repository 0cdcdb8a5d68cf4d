#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/mfc/Menu.h"

// A context menu of a chart, put together from entries of the language library's menu. Entries that lead nowhere
// are left out, and the separators and pop-ups that have nothing left with them.
class CChartMenu {
public:
    enum Part { ofIndicator = 0, ofPrices = 1, ofChart = 2, ofSelection = 3 };
    static constexpr int separator = 0;
    static constexpr int popup = 0x100000;  // the whole pop-up that holds this command

    // Command -> MF_CHECKED, MF_GRAYED, neither, or absent.
    static constexpr UINT absent = ~0u;
    using State = std::function<UINT(int)>;

    CChartMenu(Part part, const std::vector<int>& entries, const State& stateOf);
    CChartMenu(HMENU from, const std::vector<int>& entries, const State& stateOf);
    HMENU GetMenu() const { return m_menu; }

private:
    static void Fill(HMENU to, HMENU from, const std::vector<int>& entries, const State& stateOf);
    static bool AppendEntry(HMENU to, HMENU from, int command, const State& stateOf);
    static bool AppendPopup(HMENU to, HMENU from, int command, const State& stateOf);

    CMenu m_menu;
};

// At a point of the window, else at the pointer. Returns the chosen command or 0.
int TrackChartMenu(HMENU menu, HWND window, std::optional<CPoint> point = {});

#include "charts/commands/ChartMenu.h"

#include "charts/data/Texts.h"
#include "lang/Lexicana.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/user/User.h"
#include "skin/Facette.h"

namespace {

HMENU LoadMenus() {
    constexpr int c_menus = 3040, c_menusOfEdition5 = 3041;
    auto* language = FindService<ILexicana>("Lexicana.CLexicana");
    if (!language)
        return nullptr;
    return language->LoadMenu(IVersionDefine::instance()->GetEdition() == 5 ? c_menusOfEdition5 : c_menus);
}

CString TextOf(HMENU menu, UINT at, UINT flags) {
    char text[128] = "";
    GetMenuString(menu, at, text, sizeof text, flags);
    return text;
}

}  // namespace

CChartMenu::CChartMenu(Part part, const std::vector<int>& entries, const State& stateOf) {
    CMenu all;
    all.Attach(LoadMenus());
    m_menu.CreatePopupMenu();
    if (all)
        Fill(m_menu, ::GetSubMenu(all, part), entries, stateOf);
}

CChartMenu::CChartMenu(HMENU from, const std::vector<int>& entries, const State& stateOf) {
    m_menu.CreatePopupMenu();
    Fill(m_menu, from, entries, stateOf);
}

void CChartMenu::Fill(HMENU to, HMENU from, const std::vector<int>& entries, const State& stateOf) {
    bool separated = false;
    for (const int entry : entries) {
        const int place = GetMenuItemCount(to);
        if (entry == separator) {
            separated = place > 0;
            continue;
        }
        const bool added =
            entry & popup ? AppendPopup(to, from, entry & ~popup, stateOf) : AppendEntry(to, from, entry, stateOf);
        if (added && separated) {
            ::InsertMenu(to, place, MF_BYPOSITION | MF_SEPARATOR, 0, nullptr);
            separated = false;
        }
    }
}

bool CChartMenu::AppendEntry(HMENU to, HMENU from, int command, const State& stateOf) {
    constexpr int c_hideIndicators = 32904, c_showIndicators = 32905;
    const CString text = command == c_hideIndicators   ? ChartText(c_hideIndicatorsText)
                         : command == c_showIndicators ? ChartText(c_showIndicatorsText)
                                                       : TextOf(from, command, MF_BYCOMMAND);
    const UINT state = stateOf(command);
    return !text.IsEmpty() && state != absent && ::AppendMenu(to, MF_STRING | state, command, text);
}

bool CChartMenu::AppendPopup(HMENU to, HMENU from, int command, const State& stateOf) {
    for (int i = 0; i < GetMenuItemCount(from); ++i) {
        const HMENU inner = ::GetSubMenu(from, i);
        if (!inner || TextOf(inner, command, MF_BYCOMMAND).IsEmpty())
            continue;
        std::vector<int> entries;
        for (int j = 0; j < GetMenuItemCount(inner); ++j)
            entries.push_back(GetMenuItemID(inner, j));  // 0 is a separator
        const HMENU copy = CreatePopupMenu();
        Fill(copy, inner, entries, stateOf);
        if (GetMenuItemCount(copy) > 0)
            return ::AppendMenu(to, MF_POPUP, reinterpret_cast<UINT_PTR>(copy), TextOf(from, i, MF_BYPOSITION));
        DestroyMenu(copy);
    }
    return false;
}

int TrackChartMenu(HMENU menu, HWND window, std::optional<CPoint> point) {
    if (GetMenuItemCount(menu) == 0)
        return 0;
    POINT at = point.value_or(CPoint());
    point ? ClientToScreen(window, &at) : GetCursorPos(&at);
    Facette_Menu_EnableSkin(1);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_LEFTALIGN, at.x, at.y, 0, window, nullptr);
    Facette_Menu_EnableSkin(0);
    return chosen;
}

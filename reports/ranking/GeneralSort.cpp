#include "reports/ranking/GeneralSort.h"

#include <algorithm>
#include <span>

#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/Paper.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/text/ValueFormat.h"
#include "keyboard/KeyCommands.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"
#include "reports/Services.h"
#include "reports/ranking/RankingRow.h"
#include "reports/table/CellText.h"

using common::TableQuote;

struct RankingKindEntry {
    int label;
    common::FieldType field;
    common::SortDirection direction;
    double TableQuote::*measure;
    unsigned format;
};

namespace {

enum : int {
    c_allAText = 10023,
    c_smeText = 10026,
    c_starText = 10035,
    c_shanghaiAText = 10042,
    c_shanghaiBText = 10043,
    c_shortShanghaiAText = 10044,
    c_shortShanghaiBText = 10045,
    c_shanghaiBondsText = 10046,
    c_shortShanghaiBondsText = 10047,
    c_shanghaiFundsText = 10049,
    c_shenzhenAText = 10062,
    c_shenzhenBText = 10063,
    c_shortShenzhenAText = 10064,
    c_shortShenzhenBText = 10065,
    c_shenzhenBondsText = 10066,
    c_shortShenzhenBondsText = 10067,
    c_shenzhenFundsText = 10069,
    c_rankingText = 10129,
    c_riseText = 10130,
    c_fallText = 10131,
    c_amplitudeText = 10132,
    c_volumeRatioText = 10133,
    c_orderRatioFirstText = 10134,
    c_orderRatioLastText = 10135,
    c_amountText = 10136,
    c_todayText = 10137,
    c_quickText = 10138,
    c_minutesText = 10139,
    c_gridText = 10140,
    c_columnText = 10141,
};

using enum common::FieldType;
using enum common::SortDirection;

constexpr RankingKindEntry c_rise{c_riseText, FieldType_ChangeRate, SORT_DESCENDING, &TableQuote::changeRate,
                                  VF_PERCENT};
constexpr RankingKindEntry c_fall{c_fallText, FieldType_ChangeRate, SORT_ASCENDING, &TableQuote::changeRate,
                                  VF_PERCENT};
constexpr RankingKindEntry c_quickRise{c_riseText, FieldType_RiseSpeed, SORT_DESCENDING, &TableQuote::riseSpeed,
                                       VF_PERCENT};
constexpr RankingKindEntry c_volumeRatio{c_volumeRatioText, FieldType_VolumeRatio, SORT_DESCENDING,
                                         &TableQuote::volumeRatio, VF_ZERO_DASH};
constexpr RankingKindEntry c_amount{c_amountText, FieldType_Amount, SORT_DESCENDING, &TableQuote::amount,
                                    VF_AUTO_UNIT | VF_ZERO_DASH};

// Column by column, from the top.
constexpr RankingKindEntry GridRankingKinds[] = {
    c_rise,
    c_fall,
    {c_amplitudeText, FieldType_Amplitude, SORT_DESCENDING, &TableQuote::amplitude, VF_PERCENT},
    c_quickRise,
    {c_fallText, FieldType_RiseSpeed, SORT_ASCENDING, &TableQuote::riseSpeed, VF_PERCENT},
    c_volumeRatio,
    {c_orderRatioFirstText, FieldType_OrderRatio, SORT_DESCENDING, &TableQuote::orderRatio, VF_PERCENT},
    {c_orderRatioLastText, FieldType_OrderRatio, SORT_ASCENDING, &TableQuote::orderRatio, VF_PERCENT},
    c_amount,
};
// The last one is for lists without speeds.
constexpr RankingKindEntry ColumnRankingKinds[] = {c_rise, c_fall, c_quickRise, c_volumeRatio, c_amount};

constexpr struct {
    int first, count;
    const char* list;
    int name;
} c_types[] = {
    {KEYCMD_RANKING_SH_A, 1, "999006", c_shanghaiAText},
    {KEYCMD_RANKING_SH_B, 1, "999007", c_shanghaiBText},
    {KEYCMD_RANKING_SZ_A, 1, "999008", c_shenzhenAText},
    {KEYCMD_RANKING_SZ_B, 1, "999009", c_shenzhenBText},
    {KEYCMD_RANKING_SH_BONDS, 1, "999029", c_shanghaiBondsText},
    {KEYCMD_RANKING_SZ_BONDS, 1, "999030", c_shenzhenBondsText},
    {KEYCMD_RANKING_SME, 1, "999010", c_smeText},
    {KEYCMD_RANKING_ALL_A, 1, "999001", c_allAText},
    {KEYCMD_RANKING_SH_FUNDS, 1, "999023", c_shanghaiFundsText},
    {KEYCMD_RANKING_SZ_FUNDS, 1, "999024", c_shenzhenFundsText},
    {KEYCMD_SPEED_ALL_A, c_speedSpans, "999001", c_allAText},
    {KEYCMD_SPEED_SH_A, c_speedSpans, "999006", c_shortShanghaiAText},
    {KEYCMD_SPEED_SH_B, c_speedSpans, "999007", c_shortShanghaiBText},
    {KEYCMD_SPEED_SZ_A, c_speedSpans, "999008", c_shortShenzhenAText},
    {KEYCMD_SPEED_SZ_B, c_speedSpans, "999009", c_shortShenzhenBText},
    {KEYCMD_SPEED_SH_BONDS, c_speedSpans, "999029", c_shortShanghaiBondsText},
    {KEYCMD_SPEED_SZ_BONDS, c_speedSpans, "999030", c_shortShenzhenBondsText},
    {KEYCMD_SPEED_SME, c_speedSpans, "999010", c_smeText},
    {KEYCMD_SPEED_STAR, c_speedSpans, "999012", c_starText},
};

constexpr int c_rows = 22;
constexpr WORD c_titleFont = 1, c_informationColor = 128;

constexpr std::string_view c_bondLists[] = {"999029", "999030"};  // servers send no speeds for them

// Servers rank by the last five minutes only, whatever span was asked for.
CString MinutesText() {
    return FillIn(QuoteText(c_minutesText), "5");
}

CString LabelOf(const RankingKindEntry& kind, bool byMinutes) {
    const CString span = kind.field != FieldType_RiseSpeed ? QuoteText(c_todayText)
                         : byMinutes                       ? MinutesText()
                                                           : QuoteText(c_quickText);
    return span + QuoteText(kind.label);
}

}  // namespace

CDrawQuoteGeneralSort::CDrawQuoteGeneralSort() : m_title(QuoteText(c_rankingText)) {
    SetStyle(1 | TABLE_SHARE_WIDTH | TABLE_SHARE_HEIGHT);
}

int CDrawQuoteGeneralSort::Create(IDrawBaseParam*) {
    SetMode(grid);
    return 1;
}

BOOL CDrawQuoteGeneralSort::SetRect(CRect rect) {
    if (m_rect.IsRectEmpty() && !rect.IsRectEmpty())
        m_bVisible = TRUE;
    FitRankingFigures(*this, rect.Width() / max(GetColCount(), 1));
    return CDrawTableBase::SetRect(rect);
}

void CDrawQuoteGeneralSort::SetVisible(BOOL visible) {
    CDrawTableBase::SetVisible(visible);
    if (!visible)
        m_feed.Cancel();
}

int CDrawQuoteGeneralSort::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    Resubscribe();
    return 1;
}

void CDrawQuoteGeneralSort::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LINKAGE_GENERAL_SORT && param) {
        ApplySortType(param->GetInt("type", 0));
        SetMode(m_mode);
        Resubscribe();
    } else if (id == LAYOUT_SETTINGS_CHANGED && RenewColors()) {
        InValidate(nullptr, FALSE);
    }
}

// A type that names no list leaves the shown one, which at first is all A shares.
void CDrawQuoteGeneralSort::ApplySortType(int type) {
    const auto found = std::ranges::find_if(
        c_types, [&](const auto& row) { return type >= row.first && type < row.first + row.count; });
    if (found == std::end(c_types)) {
        if (m_list.code.empty())
            ApplySortType(KEYCMD_RANKING_ALL_A);
        return;
    }
    m_list = {common::TYPE_BLOCK, common::MARKET_OTHER, found->list};
    m_byMinutes = found->count > 1 && !std::ranges::count(c_bondLists, found->list);
    m_title = QuoteText(found->name) + (m_byMinutes ? MinutesText() : CString()) + QuoteText(c_rankingText);
}

void CDrawQuoteGeneralSort::ChooseRankings() {
    const bool hasSpeeds = !std::ranges::count(c_bondLists, m_list.code);
    const size_t places = m_mode == grid ? 9 : 4;
    m_rankings.clear();
    const auto choose = [&](std::span<const RankingKindEntry> kinds) {
        for (const RankingKindEntry& kind : kinds) {
            if (m_rankings.size() < places && (hasSpeeds || kind.field != FieldType_RiseSpeed))
                m_rankings.push_back(&kind);
        }
    };
    m_mode == grid ? choose(GridRankingKinds) : choose(ColumnRankingKinds);
}

void CDrawQuoteGeneralSort::SetMode(Mode mode) {
    m_mode = mode;
    m_cellCodes.clear();
    m_selectedCell = -1;
    ChooseRankings();
    const int count = mode == grid ? 3 : 4;
    RemoveAllCell();
    SetColCount(count);
    SetRowCount(c_rows);
    SetFixRowCount(1);
    auto ranking = m_rankings.begin();
    for (int column = 0; column < count; ++column) {
        const CString top = column == 1           ? m_title
                            : column == count - 1 ? QuoteText(mode == grid ? c_gridText : c_columnText)
                                                  : "";
        CreateCell(top, COLOR_HEADER, c_titleFont, ITEM_CENTER, 0, 0, -1);
        for (int row = 1; row < c_rows; ++row) {
            if (IsTitleRow(row))
                CreateCell(ranking == m_rankings.end() ? CString() : LabelOf(**ranking++, m_byMinutes), COLOR_LEVEL,
                           c_titleFont, ITEM_CENTER, CELL_LINE_RIGHT | CELL_LINE_TOP | CELL_LINE_BOTTOM, 0, -1);
            else
                CreateRankingCell(*this, mode == grid ? 0.3 : 0.36, 0.3, CELL_LINE_RIGHT);
        }
    }
    FitRankingFigures(*this, m_rect.Width() / count);
    CalCulateSize();
    InValidate(nullptr, FALSE);
}

void CDrawQuoteGeneralSort::Resubscribe() {
    m_feed.Cancel();
    m_rankingOf.clear();
    for (int i = 0; i < std::ssize(m_rankings) && !m_list.code.empty(); ++i) {
        const RankingKindEntry& kind = *m_rankings[i];
        m_rankingOf[m_feed.SubscribeTable({kind.direction, kind.field, {m_list}, ListLength(), 0, nullptr})] = i;
    }
}

void CDrawQuoteGeneralSort::onRealTimeQuoteTable(int id, const common::Result&, const std::vector<TableQuote>& rows) {
    if (std::ssize(rows) <= ListLength())
        FillRankingList(rows, m_rankingOf.at(id));
}

void CDrawQuoteGeneralSort::FillRankingList(const std::vector<TableQuote>& rows, int ranking) {
    const RankingKindEntry& kind = *m_rankings[ranking];
    const int perColumn = m_mode == grid ? 3 : 1;
    const int first = PointToIndex(ranking / perColumn, 2 + ranking % perColumn * (ListLength() + 1));
    const common::CodeID selected = SelectedCode();
    int cell = first;
    for (const TableQuote& quote : rows) {
        const double measure = quote.*kind.measure;
        WriteNameAndPrice(*this, cell, quote);
        SetCellText(cell, RANKING_MEASURE, (NumberText(measure, 1, 2, kind.format) + " ").c_str(),
                    kind.field == FieldType_Amount ? WORD(COLOR_RISE) : ColorAgainst(measure, 0), 0, 0, 0, 0);
        m_cellCodes[cell++] = quote.code;
    }
    if (!selected.code.empty() && SelectedCode() != selected) {  // it follows its security while that is ranked
        const auto now = std::ranges::find(rows, selected, &TableQuote::code);
        Select(now == rows.end() ? -1 : first + static_cast<int>(now - rows.begin()));
    }
    InValidate(nullptr, FALSE);
}

BOOL CDrawQuoteGeneralSort::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    if (cell.y != 0 || (cell.x != 1 && cell.x != GetColCount() - 1))
        return FALSE;
    const CString text = GetTipText(cell, item);
    const CRect table = GetTableRect();
    const int third = table.Width() / 3;
    dc->SelectClipRgn(nullptr);  // the thirds of the top row are not its cells
    dc->SetBkMode(TRANSPARENT);
    if (CFont* font = DrawTool::GetFont(c_titleFont, false))
        dc->SelectObject(font);
    CRect place(table.left + third, rect.top, table.left + 2 * third, rect.bottom);
    if (cell.x == 1) {
        dc->SetTextColor(InkOf(*dc, DrawTool::GetColor(COLOR_HEADER)));
        dc->DrawText(text, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    } else {
        DrawModeSwitch(dc, text, place + CPoint(third, 0));
    }
    return TRUE;
}

void CDrawQuoteGeneralSort::DrawModeSwitch(CDC* dc, const CString& text, const CRect& row) {
    const auto draw = [&](const CString& name, int left, Mode mode) {
        CRect place(left, row.top, left + dc->GetTextExtent(name).cx, row.bottom);
        dc->SetTextColor(InkOf(*dc, DrawTool::GetColor(mode == m_mode ? c_informationColor : WORD(COLOR_HEADER))));
        dc->DrawText(name, &place, DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
        return place;
    };
    const int dash = text.Find('-');
    m_gridSwitch = draw(text.Left(dash), row.left, grid);
    m_columnsSwitch = draw(text.Mid(dash + 1), row.CenterPoint().x, columns);
}

CString CDrawQuoteGeneralSort::GetTipText(CPoint cell, int item) {
    CString text;
    GetCellText(PointToIndex(cell.x, cell.y), item, text);
    return text;
}

int CDrawQuoteGeneralSort::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    const Mode wanted = m_gridSwitch.PtInRect(point) ? grid : m_columnsSwitch.PtInRect(point) ? columns : m_mode;
    if (wanted == m_mode) {
        SelectAt(point);
        return 1;
    }
    SetMode(wanted);
    Resubscribe();
    return 1;
}

// The first click has chosen: another security may stand under the mouse by now.
int CDrawQuoteGeneralSort::MouseDBDown(UINT, CPoint, qxRefMouseMsg*) {
    if (ShowSelected())
        HidePanel("general_sort");
    return 1;
}

void CDrawQuoteGeneralSort::SelectAt(CPoint point) {
    CDrawTableBase::MouseMove(0, point, nullptr);
    const int row = GetRow(GetActiveCellID());
    Select(row > 0 && !IsTitleRow(row) ? GetActiveCellID() : -1);
    ShowSelected();
}

void CDrawQuoteGeneralSort::Select(int cell) {
    SetCellType(m_selectedCell, 0, CELL_HIGHLIGHT);
    SetCellType(m_selectedCell = cell, CELL_HIGHLIGHT, 0);
    InValidate(nullptr, FALSE);
}

common::CodeID CDrawQuoteGeneralSort::SelectedCode() const {
    const auto selected = m_cellCodes.find(m_selectedCell);
    return selected == m_cellCodes.end() ? common::CodeID() : selected->second;
}

bool CDrawQuoteGeneralSort::ShowSelected() {
    const common::CodeID selected = SelectedCode();
    if (selected.code.empty() || !m_pRegionNode)
        return false;
    CodeList shown;
    for (const auto& [cell, code] : m_cellCodes) {
        if (!std::ranges::count(shown, code))
            shown.push_back(code);
    }
    m_pRegionNode->SetStockList(PropertiesOf(shown));
    OpenSecurity(m_pRegionNode, selected, "", false);
    return true;
}

int CDrawQuoteGeneralSort::OnKey(UINT key, UINT, UINT) {
    if (key == VK_LEFT || key == VK_RIGHT || key == VK_UP || key == VK_DOWN) {
        MoveSelection((key == VK_RIGHT) - (key == VK_LEFT), (key == VK_DOWN) - (key == VK_UP));
    } else if (key == VK_RETURN || key == VK_ESCAPE) {
        if (key == VK_RETURN)
            ShowSelected();
        HidePanel("general_sort");
    } else {
        // The main view acts on what it shows, and the arrow keys select here without showing.
        if (key == VK_F1 || key == VK_F2 || key == VK_F9 || key == VK_F10)
            ShowSelected();
        CDrawBaseParam param;
        param.SetInt("keydown_value", key);
        if (key == VK_F5) {  // whether it opens the chart or swaps it depends on what is shown until then
            param.SetInt("diagram_msg_id", LAYOUT_CHART_KIND);
            param.SetCodeID(SelectedCode());
        }
        PostToHost(m_pRegionNode, LINKAGE_KEY, &param);
    }
    return 1;
}

// Down goes on in the next column, right in the next row of rankings; after the last comes the first.
void CDrawQuoteGeneralSort::MoveSelection(int right, int down) {
    if (m_selectedCell < 0)
        return Select(PointToIndex(0, 2));
    const int count = GetColCount(), cells = count * c_rows;
    if (down != 0) {
        int cell = m_selectedCell;
        do
            cell = (cell + down + cells) % cells;
        while (GetRow(cell) == 0 || IsTitleRow(GetRow(cell)));
        return Select(cell);
    }
    CPoint at = IndexToPoint(m_selectedCell);
    at.x += right;
    if (at.x < 0 || at.x >= count) {
        constexpr int listRows = c_rows - 1;
        at.y = (at.y - 1 + right * (ListLength() + 1) + listRows) % listRows + 1;
    }
    Select(PointToIndex((at.x + count) % count, at.y));
}

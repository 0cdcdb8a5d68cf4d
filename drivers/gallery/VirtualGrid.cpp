/*
 * Shows a grid of a million rows without storing them. The grid asks for what it is about to show
 * through OnNotify, and TextAt computes the answer from the row number unless the user has written
 * something there. Edits go into m_written and ticks into m_watched, which are consulted at the
 * next request. The page deletes itself when its window is destroyed, so it has to be created with
 * new.
 */
#include "drivers/gallery/VirtualGrid.h"

#include <map>
#include <set>

#include "controls/VirtualGridCtrl.h"

namespace {

// These are the column numbers of the grid, so they must follow the order of the AddColumn calls.
enum Column { Number, Watched, Name, Market, Price, Change, Note };

// A million rows that are computed; only what the user changed is kept.
class CVirtualGridPage : public CWnd {
public:
    explicit CVirtualGridPage(HWND page) {
        SubclassWindow(page);
        m_grid.Create(CRect(8, 8, 552, 322), this, c_grid);
        AddColumns();
        GroupTitles();
        AddImages();
        m_grid.SetFixedCount(1);
        m_grid.SetRowHeight(20);
        m_grid.SetCheckBoxes(true);
        m_grid.SetAllowEdit(true);
        m_grid.SetRowCount(1000000);
        AddChoice(m_raised, "立体表头", 8, c_raised);
        AddChoice(m_dotted, "虚线", 108, c_dotted);
        AddChoice(m_rows, "整行选择", 208, c_rows);
    }

private:
    static constexpr UINT c_grid = 1, c_raised = 2, c_dotted = 3, c_rows = 4;

    void AddChoice(CButton& button, const char* text, int x, UINT id) {
        button.Create(text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_AUTOCHECKBOX, CRect(x, 330, x + 90, 352), this, id);
        button.SetFont(m_grid.GetFont());
    }

    void AddColumns() {
        m_grid.GetHeader()->SetFullSynchronizing(true);
        m_grid.GetHeader()->SetSectionHeight(20);
        m_grid.AddColumn("序号", 64, vgrid::AlignRight);
        m_grid.AddColumn("自选", 44);
        m_grid.AddColumn("名称", 96);
        m_grid.AddColumn("市场", 70);
        m_grid.AddColumn("现价", 64, vgrid::AlignRight);
        m_grid.AddColumn("涨幅", 64, vgrid::AlignRight);
        m_grid.AddColumn("备注", 150);
        m_grid.GetColumn(Watched)->SetCheckKind(GridCheckKind::CheckBox);
        m_grid.GetColumn(Watched)->SetReadOnly(true);
        m_grid.GetColumn(Note)->SetEditStyle(VGridEditStyle::Ellipsis);
        CStringArray markets;
        for (const char* market : {"上海", "深圳", "北京"})
            markets.Add(market);
        m_grid.GetColumn(Market)->SetEditStyle(VGridEditStyle::PickList);
        m_grid.GetColumn(Market)->SetPickList(markets);
    }

    // The sections follow the columns: two plain ones for Number and Watched, then a group over
    // Name and Market and one over Price and Change.
    void GroupTitles() {
        CVGridHeaderSections titles;
        const auto group = [&](const char* caption) {
            CVGridHeaderSection* section = titles.Add();
            section->SetCaption(caption);
            section->SetAlignment(vgrid::AlignCentre);
            section->Add(), section->Add();
        };
        titles.Add(), titles.Add();
        group("证券");
        group("行情");
        m_grid.GetHeader()->SetSections(titles);
    }

    // An arrow up and one down.
    void AddImages() {
        constexpr int c_side = 12;
        constexpr COLORREF c_mask = RGB(255, 0, 255);
        CClientDC window(this);
        CDC dc;
        CBitmap strip;
        dc.CreateCompatibleDC(&window);
        strip.CreateCompatibleBitmap(&window, 2 * c_side, c_side);
        CBitmap* old = dc.SelectObject(&strip);
        dc.FillSolidRect(0, 0, 2 * c_side, c_side, c_mask);
        for (int line = 0; line < c_side / 2; ++line) {
            dc.FillSolidRect(5 - line, 4 + line, 2 * line + 1, 1, RGB(210, 0, 0));
            dc.FillSolidRect(c_side + 5 - line, 9 - line, 2 * line + 1, 1, RGB(0, 140, 0));
        }
        // The strip has to leave the device context before the image list reads it, since a bitmap
        // that is selected cannot be used reliably elsewhere.
        dc.SelectObject(old);
        m_images.Create(c_side, c_side, ILC_COLOR32 | ILC_MASK, 2, 0);
        m_images.Add(&strip, c_mask);
        m_grid.SetImageList(&m_images);
    }

    // Hundredths of a percent, from -900 to 999. Row 0 gives -900, shown as -9.00%, and row 25
    // gives 925 - 900 = 25, shown as 0.25%. The product stays below 37 million for a million rows,
    // so it fits an int.
    static int ChangeOf(int row) { return row * 37 % 1900 - 900; }

    CString TextAt(int col, int row) const {
        // What the user wrote wins over the computed text, even if it is empty.
        if (const auto written = m_written.find({col, row}); written != m_written.end())
            return written->second;
        CString text;
        if (col == Number || col == Name)
            text.Format(col == Name ? "样本证券%d" : "%d", row + 1);
        else if (col == Price || col == Change)
            text.Format(col == Price ? "%.2f" : "%.2f%%",
                        (col == Price ? 500 + row * 13 % 9000 : ChangeOf(row)) / 100.0);
        else if (col == Market)
            text = row % 2 ? "深圳" : "上海";
        else if (col == Note && row % 4 == 0)
            text = "这一条备注比它的格子长，停留可以看到全文";
        return text;
    }

    BOOL OnNotify(WPARAM id, LPARAM record, LRESULT* result) override {
        if (id != c_grid)
            return CWnd::OnNotify(id, record, result);
        // The binding is a reference, so setting a field of item answers the grid directly. Each
        // request is matched by its exact mask. For Change, the image number is 0, the red arrow
        // up, for zero or a rise, and 1, the green arrow down, for a fall.
        auto& [header, item] = *reinterpret_cast<VG_DISPINFO*>(record);
        if (header.code == VGN_GETDISPINFO && item.mask == vgrid::WantText)
            item.text = TextAt(item.col, item.row);
        else if (header.code == VGN_GETDISPINFO && item.mask == vgrid::WantTextColors && item.col == Change)
            item.dc->SetTextColor(ChangeOf(item.row) < 0 ? RGB(0, 140, 0) : RGB(210, 0, 0));
        else if (header.code == VGN_GETDISPINFO && item.mask == vgrid::WantImage && item.col == Change)
            item.image = ChangeOf(item.row) < 0;
        else if (header.code == VGN_SETDISPINFO)
            m_written[{item.col, item.row}] = item.text.Trim();
        else if (header.code == VGN_GETCHECKSTATE)
            item.checkState = m_watched.contains(item.row);
        else if (header.code == VGN_CHECKCLICK)
            Toggle(item.row);
        else if (header.code == VGN_EDITBUTTON)
            m_grid.GetEdit()->SetWindowText("长期持有");
        return TRUE;
    }

    void Toggle(int row) {
        // erase returns 0 if the row was not watched, and then it is added. The cell is redrawn
        // and asks for its check state again.
        if (!m_watched.erase(row))
            m_watched.insert(row);
        m_grid.InvalidateCheck({Watched, row});
    }

    // The three choices are applied together whichever was clicked. The boxes have already changed
    // their own marks by then, so GetCheck gives the new state.
    BOOL OnCommand(WPARAM, LPARAM) override {
        m_grid.GetHeader()->SetFlat(!m_raised.GetCheck());
        m_grid.GetFixed()->SetFlat(!m_raised.GetCheck());
        m_grid.SetGridStyle(vgrid::HorzLines | vgrid::VertLines | (m_dotted.GetCheck() ? vgrid::DotLines : 0u));
        m_grid.SetRowSelect(m_rows.GetCheck());
        return TRUE;
    }

    void PostNcDestroy() override { delete this; }

    // The key is column first, then row.
    std::map<std::pair<int, int>, CString> m_written;
    // Rows count from 0, so the ones shown as 2 and 3 start out watched.
    std::set<int> m_watched{1, 2};
    // The grid gets a pointer to this list. Declared before m_grid, the list is destroyed after
    // it.
    CImageList m_images;
    CVirtualGridCtrl m_grid;
    CButton m_raised, m_dotted, m_rows;
};

}  // namespace

void VirtualGridPage(HWND page) {
    new CVirtualGridPage(page);
}

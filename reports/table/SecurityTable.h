#pragma once

#include <map>
#include <optional>

#include "diagram/foundation/DrawTableBase.h"
#include "helpers/window/Mailbox.h"
#include "reports/Services.h"
#include "reports/table/ColumnCatalogue.h"
#include "reports/table/Columns.h"
#include "reports/table/Selection.h"

// A drawn table with a security in each row and columns of the registry. Its selection belongs to the securities, and
// the other diagrams of the page follow it. It asks for nothing: reports fill it.
// Everything happens on the user-interface thread: other threads hand their answers to the mailbox.
// Row 0 is a header, so the first security stands in row 1 or below.
class CSecurityTable : public CDrawTableBase {
public:
    CSecurityTable();

    int UpdateParam(IDrawBaseParam* param) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL SetActiveRow(int row) override;
    BOOL RemoveActiveRow(int row) override;
    BOOL RemoveAllActiveRow() override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;

    virtual bool GetSelectedCode(common::CodeID& out);

    bool GetRowCode(int row, common::CodeID& out) const;
    bool FindRowOfCode(const common::CodeID& code, int& row) const;
    CodeList GetSelectedCodes() const;  // from the top down
    int GetColumnIndex(int id) const;   // -1: not shown
    int GotoKLineOrFenShi(const common::CodeID& code);

protected:
    static constexpr int c_rowHeight = 22;

    void ReadSwitches(IDrawBaseParam& param);

    // Columns
    void CreateFrame(const CString& title, int headerRows);
    bool InitColInfo(const CString& colInfo);
    void AddColumn(int index, int id, const CString& title, int width, DWORD align, DWORD cellFlags);
    void RemoveAllColumns();
    void IndexColumns();  // after columns came, went or moved
    int ColumnIdAt(int index);
    void WriteCell(int cell, const CellText& text);

    // Rows
    void ScrollTo(int top);
    void SelectOnly(int row);
    void SelectFirst();      // until the next answer, or the user, selects
    void SelectNothing();    // until he does
    void FollowSelection();  // after the securities have moved
    bool HasSelection() const { return !m_selection.rows.empty(); }
    bool IsInSight(int row) const;
    bool ShowSelection();            // false when it was out of sight
    virtual void SeekSelection() {}  // shows one that no known row has
    // Whether the list has it, also where no row shows it.
    virtual bool IsListed(const common::CodeID&) const { return true; }
    int PageRows() const { return GetShowRowCount() - GetFixRowCount(); }

    // What is drawn here
    bool IsCutOff(CPoint cell, const CRect& shown);
    bool DrawOverlongFigure(CDC* dc, const CDrawItem& item, CRect rect);
    void DrawSortedHeader(CDC* dc, const CDrawItem& item, CRect rect, int direction);

    bool GetClickedCode(common::CodeID& out) const;  // a double click is about what its first click hit
    void ForgetClick() { m_clickedCode = {}; }       // the list that was clicked has gone

    // The page and its neighbours
    virtual void LeadNeighbours() {}  // tells those that follow the selected row
    CodeList ShownList() const;
    void OpenOnPage(const common::CodeID& code, const CString& page);
    HWND HostWindow() { return m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr; }
    void Redraw() { InValidate(nullptr, FALSE); }

    CMailbox m_mailbox;
    CodeList m_codeList;                       // the securities, unsorted
    std::map<int, common::CodeID> m_rowCodes;  // where replies have put them; empty: as in the list
    std::map<int, int> m_columnIndex;          // by column id
    Selection m_selection;
    double m_fontScale = 1;
    bool m_fixSelect = false;
    int m_topBefore = 0;  // where the rows stood when the columns were removed
    bool m_horScroll = false;

private:
    void TurnPage(int direction);

    common::CodeID m_clickedCode;
};

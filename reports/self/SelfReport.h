#pragma once

#include "reports/DrawQuoteReportSelfBlock.h"
#include "reports/table/MiniQuoteReport.h"

class CPopupMenu;
class CWnd;

// The report of the user's own groups: named sets of columns, marks, and commands for the selected securities.
class CDrawQuoteReportSelfBlock : public CDrawMiniQuoteReport, public IDrawQuoteReportSelfBlock {
public:
    // One report serves all pages and the list of groups beside it; Release leaves it alone.
    static CDrawQuoteReportSelfBlock& Shared();
    static void EndShared();  // pages may still hold it, but it asks and hears nothing any more

    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMessage(UINT message, LPARAM) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int Release() override;
    void SetVisible(BOOL visible) override;
    BOOL MoveCol(int from, int to) override;
    CString GetTipText(CPoint cell, int item) override;
    void OnFontScaleChanged() override;

    BOOL SetColumnSet(const CString& name) override;
    void SwitchGroup(const CString& group) override;
    virtual BOOL InsertColumn(int id, int width);  // width 0: the registry's

    void SetMarkType(UINT command, const CodeList& codes);
    void EditMarkText(const CodeList& codes);
    void CancelMark(const CodeList& codes);
    void RunMarkCommand(UINT command, const CodeList& codes);
    bool DeleteFromGroup(const CString& group, const CodeList& codes);
    void AddToSelfGroups(const CodeList& codes, CWnd* parent);
    void SwitchCodeGroup(const CString& from, const CString& to, const CodeList& codes);

protected:
    void SetUpTable();
    // An empty name keeps the shown set, or takes the first of the kind.
    virtual void ApplyColumnSet(CString name, bool reset);
    bool LoadColumnSet(const CString& kind, const CString& name);
    void SaveColumnLayout();
    void OpenColumnSettings();
    std::vector<CString> TabCaptions() const;  // the sets of columns that can be chosen, then their settings
    virtual void RebuildColumnGroupTabs();     // those of the page
    void ChooseTab(const CString& caption);
    void ToggleFinanceSet();
    void EnsureColumn(int id);
    void SortByChangeRate();
    bool HasCommandSettings(IDrawBaseParam* param);

    CString m_columnSet;  // empty: the built-in list of columns, or those of the page document
    CString m_previousColumnSet;

private:
    void ShowPage(IDrawBaseParam* param);
    void VisitSettings();
    void ReloadColumnSet(CString name);
    bool ShowsSelfGroup() const { return IsSelfGroupPage() && IsSelfGroup(m_groupName); }
    CString EditedGroup() const;                // the shown one, else the default group
    int TopRowOf(const CodeList& codes) const;  // 0: no row shows any
    bool OnControlKey(UINT key);
    void RenewTip();
    void OpenSelfPage();
    UINT TrackRowMenu(HWND view, CPoint point, const common::CodeID& current, const CodeList& selected);
    void AddSortMenu(CPopupMenu& menu, UINT text, int direction);
    bool IsSortedBy(int column, int direction) const;
    void SortByMenu(int column, int direction);
    void RunCommand(UINT command, const CString& group, const common::CodeID& current, const CodeList& selected);
    void GotoDblClickLayout(const common::CodeID& code);
    void OpenBulkOperation();
    void ExportShownRows();

    ColumnWidths m_storedColumns;  // of the set, as they were last read or saved here
    bool m_created = false;
    bool m_asksSettings = false;  // the page is that of the column settings, whose dialog is due or open
};

#pragma once

#include <memory>
#include <set>
#include <tuple>

#include "reports/table/FinanceFigures.h"
#include "reports/table/PageInfo.h"
#include "reports/table/PageRequests.h"
#include "reports/table/SecurityTable.h"

class CImageList;

// A live table of securities. The server sorts and pages; the report asks for the page that is on screen.
class CDrawMiniQuoteReport : public CSecurityTable {
public:
    CDrawMiniQuoteReport();
    ~CDrawMiniQuoteReport() override;

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* property) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

    BOOL SetActiveRow(int row) override;
    int Draw(CDC* dc) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    BOOL MoveRow(int from, int to) override;
    void OnFixedRowClick() override;
    BOOL IScrollNotify_SetPosition(int position, int vertical, int redraw) override;
    void OnTitleBtnClick(int id) override;

    virtual void OnFontScaleChanged();
    virtual void ClearRowMap();
    virtual void ReloadData(bool requestNow);
    virtual int BuildCodeList();
    virtual void BuildRequest();

    int ColumnToSortType(int id) const;
    bool SetSort(int column, int direction, bool force);
    bool IsSelfGroupPage() const;

protected:
    BOOL CreateSelf(const CString& title, const CString& marketInfo, const CString& pageType, const CString& colInfo);
    void ApplyFontScale();

    // Rows
    void RebuildRows(int top);
    void FillRows();  // with codes and names, but no figures
    void RefillRows();
    bool FillRow(int row, const TableQuoteEx& quote, int watchState);
    bool IsRowFilled(int row) const { return m_filledRows.contains(row); }
    void WriteNameFlags(int row, const common::CodeID& code, bool draggable);
    bool CanDragRows() const;
    void RefreshMarks();
    void AppendBlockStocks(const common::CodeID& block);

    void subscribeData();

    // The page and its neighbours
    static bool RefreshGroupName(CString& name);
    void ReloadWhenGroupDiffers() { ReloadGroup(false); }
    void ReloadGroup(bool always);
    virtual void OnSelfGroupsChanged() { ReloadWhenGroupDiffers(); }  // by anybody, while the report is shown
    void LeadNeighbours() override;
    void LeadNeighboursTo(const common::CodeProperty& block);  // without a code: to none
    void NotifySelfGroupEdited();

    CPageRequests m_requests;
    CFinanceFigures m_finance;
    PageInfo m_page;
    common::CodeID m_codeParam;
    CString m_groupName;
    PageRequest m_nextRequest;
    CString m_colInfo;

private:
    class GroupListener;

    // The server decides what is in a list of the market, here or there with securities that the code tables lack.
    bool IsWholeList() const;
    bool IsListed(const common::CodeID& code) const override;
    void SeekSelection() override;
    void KeepOrder(bool knewAll);

    void ReadMarkets(const CString& marketInfo);
    void Resume();
    void FillShownRows();
    void RefillRowOf(const common::CodeID& code);
    void handleTableQuote();
    void SelectByAnswer(int rowBefore);
    CodeList CodesOfReply() const;
    void PlaceCodes(int first, const CodeList& codes);
    int RowOfReply(size_t place) const;  // 0: none
    void FillReplyRows();
    void RenewNames();
    void ShowBlock(IDrawBaseParam& param);
    void LeadTitleWith(const CString& name);
    void EditWatch(const common::CodeID& code);

    std::unique_ptr<GroupListener> m_groupListener;
    std::shared_ptr<CImageList> m_markPictures;
    CString m_titleButtonText;
    CString m_toolBarId;
    CString m_titleRemainder;                              // what stands behind the name of a block or stock
    std::set<int> m_filledRows;                            // the others get their placeholders when they come on screen
    std::tuple<int, common::CodeID, CString> m_shownList;  // kind of page, block, and name or group
    bool m_orderIsNew = true;                              // no reply since the last sort or reload
    bool m_hidden = false;
    int m_renewals = 0;                    // of the names, when the rows were written
    std::vector<TableQuoteEx> m_lastRows;  // of the last answer: a reload shows them until the next one
    int m_lastRowsDate = 0;
};

#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

#include "diagram/foundation/DrawTableBase.h"
#include "helpers/quotes/QuoteTableRelay.h"
#include "helpers/window/Mailbox.h"
#include "reports/Services.h"
#include "reports/table/CellText.h"
#include "reports/table/Columns.h"
#include "reports/table/FinanceFigures.h"
#include "reports/table/PageInfo.h"

class CImageList;

// One sorted page of a list, as the server is asked for it.
struct PageRequest {
    int pageSize = 50;
    int pageIndex = -1;
    int sortField = common::FieldType_Unsorted;  // while it is this, nothing is asked for
    int direction = common::SORT_KEEP;
    CodeList codes;

    bool operator==(const PageRequest&) const = default;
    void Cover(int top, int rows);  // the smallest page that holds all these data rows
};

// A live table of securities. The server sorts and pages; the report asks for the page that is on screen.
// Everything happens on the user-interface thread: other threads hand their answers to the mailbox.
// Row 0 is the header, so the first security stands in row 1.
class CDrawMiniQuoteReport : public CDrawTableBase, public IQuoteWrapperCallBacker {
public:
    CDrawMiniQuoteReport();
    ~CDrawMiniQuoteReport() override;

    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* property) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

    BOOL SetActiveRow(int row) override;
    BOOL RemoveActiveRow(int row) override;
    BOOL RemoveAllActiveRow() override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    BOOL MoveRow(int from, int to) override;
    void OnFixedRowClick() override;
    BOOL IScrollNotify_SetPosition(int position, int vertical, int redraw) override;
    void OnTitleBtnClick(int id) override;
    void onQuoteRTableQuoteEx(int id, const common::Result&, const std::vector<TableQuoteEx>& rows) override;

    virtual void OnFontScaleChanged();
    virtual bool GetSelectedCode(common::CodeID& out);
    virtual void ClearRowMap();
    virtual void ReloadData(bool requestNow);
    virtual int BuildCodeList();
    virtual void BuildRequest();

    bool GetRowCode(int row, common::CodeID& out) const;
    bool FindRowOfCode(const common::CodeID& code, int& row) const;
    CodeList GetSelectedCodes() const;  // from the top down
    int GetColumnIndex(int id) const;   // -1: not shown
    int ColumnToSortType(int id) const;
    bool SetSort(int column, int direction, bool force);
    bool IsSelfGroupPage() const;
    int GotoKLineOrFenShi(const common::CodeID& code);

protected:
    bool IsCutOff(CPoint cell, const CRect& shown);
    bool DrawOverlongFigure(CDC* dc, const CDrawItem& item, CRect rect);
    static constexpr int c_rowHeight = 22;

    // Columns
    BOOL CreateSelf(const CString& title, const CString& marketInfo, const CString& pageType, const CString& colInfo);
    bool InitColInfo(const CString& colInfo);
    void AddColumn(int index, int id, const CString& title, int width, DWORD align, DWORD cellFlags);
    void RemoveAllColumns();
    void IndexColumns();  // after columns came, went or moved
    int ColumnIdAt(int index);
    void ApplyFontScale();

    // Rows
    void RebuildRows();
    void FillRows();  // with codes and names, but no figures
    bool FillRow(int row, const TableQuoteEx& quote, int watchState);
    bool IsRowFilled(int row) const { return m_filledRows.contains(row); }
    void WriteCell(int cell, const CellText& text);
    void WriteNameFlags(int row, const common::CodeID& code, bool draggable);
    bool CanDragRows() const;
    void RefreshMarks();
    void AppendBlockStocks(const common::CodeID& block);
    void ScrollTo(int top);
    void SelectOnly(int row);
    int PageRows() const { return GetShowRowCount() - GetFixRowCount(); }

    // Requests
    void subscribeData();
    void StopRequests();

    // The page and its neighbours
    static bool RefreshGroupName(CString& name);
    void ReloadWhenGroupDiffers();
    virtual void OnSelfGroupsChanged() { ReloadWhenGroupDiffers(); }  // by anybody, while the report is shown
    int PublishStockList();
    void OpenOnPage(const common::CodeID& code, const CString& page);
    void NotifySelfGroupEdited();
    HWND HostWindow() { return m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr; }
    void Redraw() { InValidate(nullptr, FALSE); }
    void DrawSortedHeader(CDC* dc, const CDrawItem& item, CRect rect, int direction);

    CMailbox m_mailbox;
    CFinanceFigures m_finance;
    PageInfo m_page;
    common::CodeID m_codeParam;
    CString m_groupName;
    CodeList m_codeList;                       // the page's securities, unsorted
    std::map<int, common::CodeID> m_rowCodes;  // where replies have put them
    std::map<int, int> m_columnIndex;          // by column id
    common::CodeID m_selectedCode;             // of the row that was selected last
    PageRequest m_nextRequest;
    CString m_colInfo;
    double m_fontScale = 1;
    bool m_firstSelect = false;
    bool m_fixSelect = false;
    bool m_horScroll = false;
    bool m_dblClickDisabled = false;

private:
    class GroupListener;
    struct Reply {
        int id;
        std::vector<TableQuoteEx> rows;
    };

    void ReadSwitches(IDrawBaseParam& param);
    void ReadMarkets(const CString& marketInfo);
    void FillShownRows();
    void RefillRowOf(const common::CodeID& code);
    void CancelRequests();
    void TakeReplies();
    void handleTableQuote(std::vector<TableQuoteEx> rows);
    void PlaceCodes(int first, const CodeList& codes);
    void FillReplyRows();
    void FollowAfterHours(const CodeList& codes);
    void TakeAfterHours();
    void FollowSelection();
    void AnnounceRow(bool hasCode);
    void ShowBlock(IDrawBaseParam& param);
    void LeadTitleWith(const CString& name);
    void TurnPage(int direction);
    void EditWatch(const common::CodeID& code);

    std::shared_ptr<IQuoteWrapper> m_quoteWrapper = IQuoteWrapper::create();
    std::shared_ptr<QuoteTableRelay> m_relay = std::make_shared<QuoteTableRelay>(this);
    std::unique_ptr<GroupListener> m_groupListener;
    std::shared_ptr<CImageList> m_markPictures;
    CString m_titleButtonText;
    CString m_toolBarId;
    CString m_titleRemainder;                   // what stands behind the name of a block or stock
    std::map<int, common::CodeID> m_selection;  // by row; no code while the row has none
    std::set<int> m_filledRows;                 // the others get their placeholders when they come on screen
    std::optional<PageRequest> m_lastRequest;   // none: the next one is sent whatever it asks
    int m_requestId = -1;
    int m_afterHoursRequestId = -1;
    int m_replyRow = 1;  // where the page of that request begins
    std::vector<TableQuoteEx> m_reply;
    std::set<common::CodeID> m_lastReplyCodes;
    bool m_orderIsNew = true;  // no reply since the last sort or reload
    bool m_hidden = false;

    std::mutex m_dataMutex;
    std::vector<Reply> m_pending;  // the newest of each request
};

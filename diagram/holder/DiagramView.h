#pragma once

#include "diagram/holder/DiagramViewBase.h"
#include "tools/Utilane.h"

// The main quote area: the page of charts and reports, led by keys, the keyboard wizard, the tool bar and the messages
// of other windows.
class CDiagramView : public CDiagramViewBase, public IPrintFrameNotify {
public:
    BOOL CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) override;
    void InitView() override;
    void ActivateView(BOOL active) override;

    // Every change of the current security is told to the other windows.
    void SetStockList(const CCodePropertyArray& list) override;
    void LoadStockList(const common::CodeProperty& stock, BOOL reload) override;
    common::CodeProperty SelectStockAt(int index) override;
    BOOL SetCurStockIndex(int index, BOOL request) override;
    BOOL SetCurStock(const common::CodeProperty& stock, BOOL request) override;

    BOOL GetKeyboardContext(KeyboardAttachInfo* info) override;
    BOOL OnKeyboardCommand(WPARAM kind, LPARAM value) override;
    BOOL OnKeyboardStock(const common::CodeProperty* stock) override;
    void OnLinkageMsg(CLinkageParam* event) override;
    void OnPrintDraw(CDC* dc) override;
    CSize GetPrintSize() override;
    CString GetPrintTitle() override;

private:
    // Keyboard and paging (DiagramView.cpp)
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()
    void OnShortcutCode(WPARAM kind, int code);
    void RunShortcutCommand(int code);
    void OnPrev(int steps) { Step(-steps); }
    void OnNext(int steps) { Step(steps); }
    void Step(int steps);
    void OnBack();

    // Commands (ViewCommands.cpp)
    Layer OpenPage(const CString& name, const common::CodeProperty& stock, BOOL force = FALSE);
    void ShowQuoteDiagramPanel();
    bool SyncCurStockFromLayer();  // takes over what is selected in a list; false: there is no current security
    bool FindStockToShow();        // the same; before the user has chosen one, the market's index
    bool IsSteppableLayer() const;
    void OpenDetail(const CString& page);
    void OpenDealDetail() { OpenDetail("DealDetail"); }
    void OpenPriceBook() { OpenDetail("PriceBook"); }
    void OpenIndex(const common::CodeID& code);
    void ToggleChartKind();
    void SwapChartLayer();
    int OpenSelfBlock();
    int ForwardKey(UINT key, UINT flags = 0);
    void OpenStockDetailsPage();
    void OpenF10Info();
    void TellCompany(const common::CodeProperty& stock);
    void OpenGeneralSort(int type);
    void OpenBlockMonitor(int command);
    BOOL OpenDefaultPage(int page);
    void OpenWebPage(const CString& id, const CString& option, const CString& module);
    int ShownChartKind() const;  // of the detail pages: 1 intraday, 2 K-line
    void Notify(UINT id, std::initializer_list<std::pair<const char*, CString>> params, const CString& sender = "");

    // Buttons (ToolBarButtons.cpp)
    void OnToolBarButton(CLinkageParam* event);
    void OpenChartPage(const CString& name);
    void OnCompositionButton(const CString& name, const CString& kind);
    void OnMarketButton(CLinkageParam& event);
    void OnTurningPointButton(CLinkageParam& event);
    void OnStatisticButton();
    void OnAnalysisButton(CLinkageParam& event);
    void OnProductInfoButton();
    void OnServiceButton();
    void OpenExtendedLayout(CLinkageParam& event);

    // Messages (ViewLinkage.cpp)
    void OnKeyElsewhere(CLinkageParam* event);
    void OnOpenLayout(CLinkageParam* event);
    void OpenWithoutStock(const CString& name);
    void ShowGroup(const CString& name);
    void NoteExposure(CLinkageParam* event, const common::CodeProperty& stock);
    void OnStockLinkage(CLinkageParam* event);
    CString GetTargetLayoutName(CLinkageParam* event) const;
    void Print(const CString& kind);

    common::CodeID m_typedIntoCell;  // of many charts: the keyboard wizard asks for its chart next
};

int GeneralSortTypeOf(const CString& name);

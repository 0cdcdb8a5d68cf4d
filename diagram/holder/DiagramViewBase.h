#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "diagram/foundation/DrawBase.h"
#include "diagram/holder/LayerCache.h"
#include "diagram/holder/StockList.h"
#include "keyboard/Keyboard.h"
#include "platform/mfc/Mfc.h"
#include "platform/user/WheelSteps.h"

class CDiagramLayer;
class CLinkageParam;
class CQXBizDialog;

inline constexpr UINT WM_VIEW_FOCUS = 2084;  // to the parent: wParam 1 gained, 0 lost; lParam the window
inline constexpr UINT WM_UNUSED_KEY = 2085;  // to the parent: a key that no diagram took
inline constexpr UINT WM_UNUSED_SYSKEY = 2086;

// Pages that show lists, not one security.
bool IsListLayout(const CString& name);

// The window that shows pages of diagrams, one at a time. It knows the securities that paging steps through and the
// pages by which the user came.
class CDiagramViewBase : public CView {
public:
    using Layer = std::shared_ptr<CDiagramLayer>;

    CDiagramViewBase();
    ~CDiagramViewBase() override;

    // FALSE: there is nothing to show. The window may exist already.
    virtual BOOL CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) = 0;
    virtual void InitView() {}
    virtual void ActivateView(BOOL active);  // while its panel is closed, a view asks for nothing

    // Null when there is no such page or the shown one does not want to be left. With `record` going back leads here.
    Layer SwitchLayer(const CString& name, const common::CodeProperty& stock, BOOL record);
    void RequestStockData(const common::CodeProperty& stock, BOOL force);
    void RefreshLayer();

    const common::CodeProperty& GetCurStock() const;  // an empty code when there is none
    int GetStockList(CCodePropertyArray& list) const;
    virtual void SetStockList(const CCodePropertyArray& list);
    // Makes the security current; with `reload` all of its kind become the list.
    virtual void LoadStockList(const common::CodeProperty& stock, BOOL reload);
    virtual common::CodeProperty SelectStockAt(int index);  // an empty code: it was current before
    virtual BOOL SetCurStockIndex(int index, BOOL request);
    virtual BOOL SetCurStock(const common::CodeProperty& stock, BOOL request);

    virtual BOOL GetKeyboardContext(KeyboardAttachInfo* info);  // FALSE: no wizard here
    virtual BOOL OnKeyboardCommand(WPARAM kind, LPARAM value);
    virtual BOOL OnKeyboardStock(const common::CodeProperty*) { return FALSE; }
    virtual void OnLinkageMsg(CLinkageParam*) {}

    void SetWindowCapture(ICaptureSink* sink);
    BOOL ReleaseWindowCapture();
    // The line that follows a dragged separator, in client points.
    void ShowDragLine(CPoint from, CPoint to) { MoveDragLine(DragLine{from, to}); }
    void HideDragLine();

    CQXBizDialog* GetHost() const { return m_host; }
    const CDiagramLayer* GetLayer() const { return m_pLayout.get(); }
    int GetActivationGroup() const { return m_activationGroup; }

protected:
    virtual CRect PageRect();  // where the page stands in the window
    BOOL CreateWindowIn(CQXBizDialog* host, UINT id, DWORD style);
    void RegisterLinkages(std::initializer_list<int> messages);
    bool IsCurrentLayer(const CString& name) const;
    bool LeaveLayer();  // false: it does not want to be left
    void ShowLayer(const Layer& layer);
    void TakeDiagramsBack();  // shared ones moved to a page that was built or asked for, but not shown
    void PushBackList(const Layer& left, const CString& entered);
    void SendLayerNotify(CLinkageParam* bag);  // under the message's "diagram_msg_id"
    void SendLayerNotify(CLinkageParam* bag, UINT id);
    bool HandOnNews(CLinkageParam* event);  // false: no news that concerns every page
    void NotifyCurStock();  // tells the other windows
    void RecordExposure(const common::CodeProperty& stock);
    int IndexOf(const common::CodeID& code) const;  // in the stock list; -1

    void OnDraw(CDC* dc) override;
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonUp(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnRButtonDown(UINT flags, CPoint point);
    afx_msg BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    afx_msg void OnSetFocus(CWnd* lost);
    afx_msg void OnKillFocus(CWnd* gained);
    DECLARE_MESSAGE_MAP()

    Layer m_pLayout;
    CQXBizDialog* m_host = nullptr;
    CLayerCache m_layers{this};
    StockList m_stocks;
    std::vector<Layer> m_backList;  // oldest first, each page once
    CString m_lastChartLayout = "FenShiChart";
    CString m_homeLayout;        // leads to an empty back list
    int m_activationGroup = -1;  // docked views of one group follow each other; -1: none
    CString m_exposureSource;
    CString m_exposurePolicy;
    CWheelSteps m_wheel;  // through the securities of the list

private:
    struct DragLine {
        CPoint from;
        CPoint to;
    };
    void MoveDragLine(std::optional<DragLine> line);
    void InvertDragLine(CDC* dc);

    ICaptureSink* m_captureSink = nullptr;
    std::optional<DragLine> m_dragLine;
    bool m_isHidden = false;
    CSize m_lastSize{-1, -1};
};

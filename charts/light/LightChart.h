#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "charts/kline/ChartKind.h"
#include "charts/kline/DrawBottom.h"
#include "charts/kline/DrawBox.h"
#include "charts/panes/TechKLineImp.h"
#include "charts/series/ChartSeries.h"

// A small chart of one security without tool bar and tabs: prices above, volumes below, a time axis and a cross cursor.
// Like the big one it lives on its window's thread, and takes the newest snapshot of its series when it is painted.
class CLightChart : public CDrawBase, public CManagerBase {
public:
    enum Mode {
        normal,  // follows the security of its page
        single,  // follows the row that a table of its page has selected
        cell,    // one of a composition, which selects it
    };

    ~CLightChart() override;

    // LightChart.cpp: life, data and drawing
    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int DrawOverlay(CDC* dc) override;

    void SetWindow(HWND window) { m_window = window; }  // for one that stands in no region
    void SetCode(const common::CodeProperty& code);     // an empty one clears the chart; asks for nothing
    bool HasCode() const { return !m_codeProperty.code.code.empty(); }
    virtual void RequestData(bool again);
    virtual void CancelData() { m_series.Cancel(); }
    void TakeSnapshot();
    int OpenFullChart();

    // LightChartCursor.cpp: mouse and keys
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    BOOL MoveCursorToPoint(int x, int y, int position) override;
    void SetSelected(bool selected);
    bool IsSelected() const { return m_bSelected; }
    bool HitTestPanes(CPoint point) const;

    // What the panes ask.
    const common::CodeProperty* GetCodeProperty() override { return CDrawBase::GetCodeProperty(); }
    IRegionNode* GetRegionNode() override { return CDrawBase::GetRegionNode(); }
    HWND GetHWnd() override { return m_pRegionNode ? m_pRegionNode->GetHWnd() : m_window.load(); }
    void InvalidateRect(CRect rect) override;
    CRect GetMainPaneRect() override { return m_panes.empty() ? CRect() : Main().GetRect(); }
    void GetValueRange(double* max, double* min, double* base) override;
    int GetBarX(int position) override { return m_panes.empty() ? -1 : Main().GetBarX(position, -1); }
    int GetPaneBarCapacity() override { return m_panes.empty() ? -1 : Main().GetBarCapacity(); }
    int GetCursorBar() override { return m_view.cursor; }
    int GetDateMarkText(int first, CString* text, short period) override;
    CString GetTipText(int index, short period, int x) override { return Kind().TipText(*this, index, period, x); }
    void NotifyPeriodChange(int) override { PostOpenChart(CHART_FENSHI); }

protected:
    CLightChart(Mode mode, std::shared_ptr<IQuoteWrapper> quotes, const std::string& thread);

    virtual void CreatePanes(IDrawBaseParam* param) = 0;  // the price pane first, the lower one last
    virtual void CompleteWish(ChartWish&) {}
    virtual void DrawAxesAndMarks(CDC* dc) = 0;
    virtual void Zoom(bool /*in*/) {}
    virtual void ReloadSettings();

    const IChartKind& Kind() { return IChartKind::Of(GetChartType()); }
    CTechKLineImp& Main() const { return *m_panes.front(); }
    ChartWish MakeWish();
    void ClearData();
    void ResetCursor();
    void PlaceCursor(int position, int y);

    const Mode m_mode;
    std::vector<std::shared_ptr<CTechKLineImp>> m_panes;
    std::unique_ptr<CDrawBottom> m_pBottom;  // null before Create
    bool m_bSelected = false;

private:
    void Repaint();  // from any thread
    void FollowLinkedCode(IDrawBaseParam* param);
    void PostOpenChart(short techType);
    void StepCursor(bool forward);
    void MoveCursorToEdge(bool newest);
    void FollowCursorBar();
    void DrawCrossCursor(CDC* dc);
    bool IsDrawBoxShown() const { return m_pDrawBox && m_bCursorShown && m_ptCursor.x >= 0; }

    std::atomic<HWND> m_window = nullptr;
    std::unique_ptr<CDrawBox> m_pDrawBox;
    bool m_bIsBlock = false;
    bool m_isJustShown = false;  // and not painted yet
    DWORD m_dwCodeTick = 0;      // of the last change of the security
    CPoint m_ptLastMouse{-1, -1};

protected:
    CChartSeries m_series;
};

// Opens the page that a button of the main tool bar stands for: "fenshi", "tech" or "f10".
void PostOpenPageOfButton(IRegionNode* node, const common::CodeID& code, const CString& button);

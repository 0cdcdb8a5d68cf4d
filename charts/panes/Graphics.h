#pragma once

#include <vector>

#include "charts/data/AxisScale.h"
#include "charts/drawing/BaseDC.h"
#include "charts/drawing/ChartColors.h"
#include "charts/panes/TitleItem.h"
#include "platform/text/CString.h"

class CManagerBase;

enum PaneKind { PANE_PRICE = 1, PANE_INDICATOR = 2, PANE_OVERLAY_STOCK = 4 };

// What a scale asks of the pane that it belongs to.
class IScaleOwner {
public:
    virtual CManagerBase* GetManager() = 0;
    virtual int GetPaneKind() = 0;
    virtual BOOL IsPricePane() = 0;
    virtual BOOL IsTimeShare() = 0;
    virtual BOOL IsAlternateMode() { return FALSE; }
    virtual CRect GetBandRect() { return {}; }                       // painted behind the plot
    virtual std::vector<CRect> GetSpecialIntervals() { return {}; }  // the same
    virtual std::vector<int> GetVerticalLines() { return {}; }
    // Where the title line stands, for the mouse. `continues`: the piece before it belongs to the same pane.
    virtual void SetTitleItemRect(const CRect&, bool /*continues*/) {}
    virtual void SetExtraRect(const CRect&) {}  // of the help icon
    virtual BOOL IsRiseBar(int /*bar*/) { return TRUE; }

protected:
    ~IScaleOwner() = default;
};

enum GraphicsStyle : DWORD {
    GS_LEFT_TEXTS = 0x10,
    GS_RIGHT_TEXTS = 0x40,
    GS_BOTTOM_TEXTS = 0x80,
    GS_TITLE = 0x100,         // a title band; the topmost value is written
    GS_LOWEST_VALUE = 0x200,  // the lowest one too
    GS_TREND = 0x400,         // values coloured above and below a middle line
    GS_FILL = 0x800,
    GS_FRAME = 0x1000,
    GS_ZERO_LINE = 0x2000,
    GS_HOURS = 0x4000,
    GS_TIMES = 0x8000,  // the bottom texts are times
    GS_LEFT_MARGIN = 0x10000,
    GS_TOP_MARGIN = 0x20000,
    GS_RIGHT_MARGIN = 0x40000,
    GS_BOTTOM_MARGIN = 0x80000,
    GS_SELECTED = 0x400000,  // the value axis is outlined
    GS_NO_FIRST_LABEL = 0x800000,
    GS_NO_LAST_LABEL = 0x1000000,
    GS_AXIS_RIGHT = 0x2000000,
    GS_LABELS_END = 0x4000000,
    GS_DAY_BAND = 0x8000000,
    GS_DAY_LABELS = 0x10000000,
    GS_THICK_TOP = 0x20000000,
};

// The scale of a value axis and how its values read.
struct AxisValues {
    double min = 0;
    double max = 0;
    double base = 0;  // percentages and differences are against it
    int unit = 1;     // values are divided by it
    int decimals = 0;
};

// The frame of a pane: margins, scale, grid, axis texts and title. Data series are CQXLinear's.
class CGraphics {
public:
    explicit CGraphics(IScaleOwner* owner);
    virtual ~CGraphics() = default;
    CGraphics(const CGraphics&) = delete;
    CGraphics& operator=(const CGraphics&) = delete;

    // Layout: measure, then give the rectangle of the pane.
    void ModifyStyle(DWORD add, DWORD remove) { m_nStyle = (m_nStyle | add) & ~remove; }
    void SetStyle(DWORD style) { m_nStyle = style; }
    DWORD GetStyle() const { return m_nStyle; }
    CRect CalcMargins(CDC* dc);  // the four widths; with a context the texts are measured first
    CRect GetStripSizes() const { return {m_nLeftAxisWidth, m_nTitleHeight, m_nRightAxisWidth, m_nBottomAxisHeight}; }
    void SetRect(const CRect& pane);
    const CRect& GetPlot() const { return m_rcPlot; }
    const CRect& GetPane() const { return m_rcPane; }
    CRect GetEdgeRect(DWORD margin) const;  // GS_LEFT_MARGIN, GS_TOP_MARGIN ...

    // Values.
    void SetValueRange(const AxisValues& values, int scaleMode = SCALE_PLAIN);
    const AxisValues& GetValues() const { return m_axisY; }
    // Lines at round values, `step` apart; or so many sections of equal height.
    void SetRoundLines(int64_t step) { m_nValueStep = step; }
    void SetSections(int sections) { m_nValueStep = 0, m_nSections = max(sections, 1); }
    int ValueToPixel(double value) const { return m_scale.PixelOf(value); }  // above the plot's bottom
    int ValueToY(double value) const;                                        // inside the plot, without its edges
    double YToValue(int y) const;
    bool ValueTextAtPoint(CString& text, CPoint point) const;

    // A drawing pass.
    void BeginDraw(CQXBaseDC* dc);
    void DrawGrid(bool timeGrid);
    void DrawAxes();
    void SetTitleEnd(int right) { m_nTitleEnd = right; }  // where something else begins; -1: at the plot's edge
    void DrawTitleItems(const TitleItems& items);
    bool HasRoomFor(const TitleItems& items);
    void DrawAnchoredText(int x, int y, const CString& text, int horizontal, int vertical);  // DT_LEFT ..., DT_TOP ...
    void EndDraw();
    CQXBaseDC* GetDC() const { return m_pDC; }
    IScaleOwner* GetOwner() const { return m_pOwner; }

    static CString FormatValue(double value, int decimals);
    // At most as wide as the sample: with a unit word where it must.
    static CString FormatValueWithUnit(double value, int decimals, int width);
    // Short, but never the same for two lines that stand `step` apart.
    static CString FormatAxisValue(double value, int decimals, double step);

    int m_nSelectedLine = -1;
    static constexpr int c_selectedKLine = 241;

protected:
    struct GridLine {
        int y;
        double value;
        bool edge;  // of the plot: only a text
    };
    std::vector<GridLine> GridLines() const;  // from the top
    std::vector<GridLine> RoundLines(double highest, double step) const;

    IScaleOwner* m_pOwner;
    DWORD m_nStyle = GS_LEFT_TEXTS | GS_LEFT_MARGIN | GS_RIGHT_MARGIN;
    CRect m_rcPane;
    CRect m_rcPlot;
    AxisValues m_axisY;
    ValueScale m_scale;
    int64_t m_nValueStep = 0;
    int m_nSections = 2;
    CQXBaseDC* m_pDC = nullptr;

private:
    void MeasureAxisTexts(CDC* dc);
    void DrawBackground();
    void DrawAxisLines();
    void DrawTimeGrid();
    void DrawHorizontalGrid();
    CString AxisText(double value) const;
    void DrawAxisTexts();
    void DrawTrendAxisTexts();
    void DrawTrendText(const GridLine& line, int middle, const CString& text, int x, int horizontal);
    int TextHeight() const;
    void DrawBottomAxisText();
    void DrawDayLabels();
    bool DrawTitleItem(const CToptextType& item, int& x, bool continues);
    int WidthOf(const CToptextType& item);
    int TitleEnd() const { return m_nTitleEnd >= 0 ? m_nTitleEnd : int(m_rcPlot.right); }

    int m_nTitleEnd = -1;
    int m_nSavedBkMode = 0;
    int m_nLeftAxisWidth = 66;
    int m_nTitleHeight = 20;
    int m_nRightAxisWidth = 50;
    int m_nBottomAxisHeight = 23;
};

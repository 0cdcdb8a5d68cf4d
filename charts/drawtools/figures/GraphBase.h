#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "charts/data/KLineData.h"
#include "charts/drawtools/Drawing.h"
#include "charts/drawtools/ToolArea.h"
#include "charts/drawtools/ToolCursors.h"

class CQXBaseDC;
class IDrawToolHost;

inline constexpr int c_colorOfDrawings = 1;  // among the line colours

// One figure on a pane: a drawing, where it stands now, and how the mouse and the keys move it. A drag runs a message
// loop: whoever starts one holds the figure, whose chart may be gone afterwards.
class CGraphBase {
public:
    virtual ~CGraphBase() = default;
    static std::shared_ptr<CGraphBase> CreateGraph(const Drawing& drawing, IDrawToolHost* host);

    Drawing m_drawing;
    bool m_bSelected = false;

    // Looks the bars up by their times.
    void SyncAnchors(const CToolArea& area);
    void Hide() { m_bVisible = false; }
    bool IsVisible() const { return m_bVisible; }
    void Detach() { m_pHost = nullptr, m_bVisible = false; }
    bool IsAttached() const { return m_pHost != nullptr; }
    bool IsDragged() const { return m_bDragged; }
    const CToolArea& GetArea() const { return m_area; }
    int GetBar(int anchor) const { return m_bars[anchor]; }  // -1: not loaded
    CPoint GetPoint(int anchor) const { return m_points[anchor]; }
    int CountAnchors() const { return HasSecondAnchor() ? 2 : 1; }
    void SetAnchor(int anchor, int bar, double price);

    virtual bool HasSecondAnchor() const { return true; }
    virtual int CountNeededAnchors() const { return CountAnchors(); }  // with loaded bars, or it is not visible
    // Neither shown nor kept as it is now: its ends have changed places, or its text is empty.
    virtual bool IsReversed() const { return false; }
    virtual bool HitTest(CPoint point) const;
    int HandleAt(CPoint point) const;  // the anchor, or -1
    void Draw(CQXBaseDC& dc);

    virtual bool TrackCreate(CPoint point);  // false: nothing was drawn
    void PlaceParallel(const CGraphBase& source, CPoint point);
    void BeginMovePoint(int anchor, CPoint point);
    void BeginMove(CPoint point);
    bool OnKey(UINT key);

protected:
    struct Stroke {
        PixelLine line;
        bool dotted;
    };
    struct Strokes : std::vector<Stroke> {
        void Add(const std::optional<PixelLine>& line, bool dotted = false) {
            if (line)
                push_back({*line, dotted});
        }
    };

    virtual Strokes GetStrokes() const { return {}; }  // its straight parts inside the plot
    virtual void DrawShape(CQXBaseDC& dc);             // with a thin pen, its colour and font selected
    virtual bool HasHandles() const { return true; }
    virtual void OnDragged() {}
    virtual CSize GetShift() const { return {0, 0}; }  // how far beside its place it is seen, for want of room there

    std::optional<PixelLine> ClipAnchorSegment() const { return m_area.ClipSegment(m_points[0], m_points[1]); }
    bool RunsBackwards() const { return m_bars[0] >= m_bars[1]; }
    void PutAnchorAt(int anchor, CPoint point);
    const CKLineData::Bars& GetBars() const;
    void DrawStroke(CQXBaseDC& dc, const PixelLine& line) const;  // of its width, with the thin pen that is selected

    CToolArea m_area;
    int m_bars[2] = {-1, -1};
    CPoint m_points[2];
    int m_nPenStyle = PS_SOLID;
    bool m_bDragged = false;  // just now

private:
    int FindBar(uint64_t time) const;
    int XWithoutBar(uint64_t time) const;
    int OldestBar() const;
    int LimitShift(const int (&bars)[2], int shift) const;
    int LimitMove(const int (&bars)[2], int shift) const;
    void SetAnchors(CSize offset, const Drawing& start);
    static CSize FromSeenPlace(CSize offset, CSize shift);
    void Track(ToolCursor cursor, CPoint press, const std::function<void(CPoint)>& moved);
    CRect GetHandleRect(int anchor) const;
    void DrawLabel(CQXBaseDC& dc) const;

    IDrawToolHost* m_pHost = nullptr;
    bool m_bVisible = false;
};

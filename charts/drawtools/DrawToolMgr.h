#pragma once

#include <map>
#include <memory>
#include <vector>

#include "charts/drawtools/Drawing.h"
#include "platform/system/Clock.h"

class CDC;
class CDialogDrawTool;
class CGraphBase;
class CGraphConfig;
class CStringEdit;
class IDrawToolHost;

// The user's drawings on a chart of bars: the figures of its security, made from the store that all charts share.
// Drags, menus and dialogs run loops in which the chart may end or turn to another security. Its figures are detached
// then: a figure that is still attached afterwards shows that the manager is there too.
class CDrawToolMgr {
public:
    explicit CDrawToolMgr(IDrawToolHost* chart);
    ~CDrawToolMgr();

    // For the chart. 1: taken
    int OnMouseDown(UINT flags, CPoint point);
    int OnDoubleClick(UINT flags, CPoint point);
    int UpdateCursor(CPoint point);
    int OnContextMenu(UINT flags, CPoint point, HWND view);
    int OnKey(UINT key, UINT repeat, UINT flags);        // while a text is written
    int OnObjectKey(UINT key, UINT repeat, UINT flags);  // for the selected drawing
    void Draw(CDC* dc);                                  // after the panes, whose scales it uses
    void Abandon();                                      // the chart is going to show something else
    void FollowSettings();                               // the names of panes there
    int CountNeededBars();                               // back to the oldest anchor that they can reach
    bool HasBarsSince(const CTime& date);                // false: they are on their way
    long OldestDateInReach() const;
    void ShowPalette();
    void ClosePalette();
    void FollowChart(bool visible);  // the palette comes and goes with it

    // For the palette.
    struct PaletteState {
        bool hasParallelSource = false, hasFigures = false;
        ToolType tool = TOOL_NONE;
        bool operator==(const PaletteState&) const = default;
    };
    PaletteState GetPaletteState() const;
    void SelectTool(ToolType tool);
    void DeleteDrawings();
    void SaveDrawings();

private:
    using Figure = std::shared_ptr<CGraphBase>;

    // DrawToolMgr.cpp: figures, store and picture
    CGraphConfig& Store();
    void LoadFigures();
    void PlaceObjects();
    double BarsSince(long date) const;
    void RefreshPalette();
    void Commit(const Figure& figure);
    void Delete(const std::vector<Figure>& figures);
    Figure FindSelected() const;
    Figure FindParallelSource() const;
    void Select(const Figure& figure);

    // DrawToolInput.cpp
    Figure FigureAt(CPoint point, bool withHandles) const;
    Figure BindToPane(CPoint point);
    bool CreateByType(CPoint point);
    HCURSOR CursorAt(CPoint point);
    void BeginEditing(const Figure& figure);
    void EndEditing();

    // DrawToolMenu.cpp
    void EditProperties(const Figure& figure);
    void PlaceTypedDates();
    bool PlaceDates(const Figure& figure, const std::map<int, CTime>& dates);  // false: their bars are on the way
    void ChooseColor(const Figure& figure);
    void ChooseWidth(const Figure& figure);
    bool IsLabelUsed(const Figure& figure, const CString& label) const;

    IDrawToolHost* const m_pChart;
    std::shared_ptr<CGraphConfig> m_pStore;
    common::CodeID m_code;
    bool m_bStale = true;           // the store has changed
    std::vector<Figure> m_figures;  // of all periods and panes
    Figure m_pPending;              // new, and not yet in the store
    Figure m_pEdited;
    struct TypedDates {
        Drawing drawing;             // as it was then
        std::map<int, CTime> dates;  // by its end
    };
    std::map<std::pair<ToolType, int>, TypedDates> m_typed;  // by type and id
    ToolType m_nTool = TOOL_NONE;
    bool m_bOwnCursor = false;
    std::unique_ptr<CStringEdit> m_pEdit;
    std::unique_ptr<CDialogDrawTool> m_pPalette;
};

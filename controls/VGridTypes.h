#pragma once

#include "platform/mfc/Containers.h"
#include "platform/mfc/Wnd.h"

class CVGridHeaderSection;

struct CVirtualGridCell {
    CVirtualGridCell() = default;
    CVirtualGridCell(int col, int row) : Col(col), Row(row) {}
    bool operator==(const CVirtualGridCell&) const = default;
    bool IsEmpty() const { return Col < 0 || Row < 0; }

    int Col = 0;
    int Row = 0;
};

enum class GridCheckKind { None, CheckBox, RadioButton, Custom };  // Custom: the room is kept, nothing is drawn
enum class GridCheckStyle { Normal, Flat };
enum class VGridEditStyle { Simple, Ellipsis, PickList, DataList };
enum class GridSortDirection { None };
enum class GridCursorOffset {
    Left,
    Right,
    Up,
    Down,
    PageUp,
    PageDown,
    Home,
    End,
    GridHome,
    GridEnd,
    Select,
    First,
    Next,
    Prev
};

namespace vgrid {

enum Alignment { AlignLeft, AlignRight, AlignCentre };
enum Style : UINT {
    HorzLines = 0x01,
    VertLines = 0x02,
    FullHorzLines = 0x04,
    FullVertLines = 0x08,
    FillLines = 0x10,
    DotLines = 0x20
};
enum CursorKeys : UINT { KeyMoves = 0x01, TabMoves = 0x02, MouseMoves = 0x08 };
enum Wanted : UINT { WantText = 1, WantImage = 2, WantTextColors = 4 };
enum Side : UINT { SideLeft = 1, SideTop = 2, SideRight = 4, SideBottom = 8, AllSides = 15 };

}  // namespace vgrid

inline constexpr UINT VGN_GETDISPINFO = -150, VGN_SETDISPINFO = -151, VGN_ACCEPTCURSOR = -160, VGN_GETEDITSTYLE = -161,
                      VGN_GETREADONLY = -162, VGN_EDITBUTTON = -163, VGN_GETEDITLIST = -164, VGN_ACCEPTKEY = -165,
                      VGN_EDITCANCELED = -166, VGN_GETTEXTINDENT = -167, VGN_DRAWCELL = -168, VGN_GETIMAGEINDENT = -169,
                      VGN_HEADERCLICKING = -171, VGN_HEADERCLICK = -172, VGN_GETCHECKKIND = -174,
                      VGN_GETCHECKSTATE = -175, VGN_GETHEADERIMAGE = -176, VGN_CHECKCLICK = -177, VGN_RCLICK = -181,
                      VGN_DBLCLICK = -182;

// A question comes with its answer preset: an owner changes only what it wants otherwise.
struct VGITEM {
    UINT mask = 0;  // vgrid::Wanted, with VGN_GETDISPINFO
    int col = 0;
    int row = 0;
    CString text;
    int image = -1;
    BOOL allow = FALSE;
    BOOL readOnly = FALSE;
    BOOL acceptKey = FALSE;
    BOOL defaultDraw = TRUE;
    VGridEditStyle editStyle = VGridEditStyle::Simple;
    CStringArray pickList;
    int indentX = 0;
    int indentY = 0;
    CRect cellRect;
    CDC* dc = nullptr;
    GridCheckKind checkKind = GridCheckKind::None;
    int checkState = 0;  // 1 checked, 2 greyed
    CVGridHeaderSection* section = nullptr;
};

// A grid has one of these: an owner that asks the grid something while it answers overwrites its own question.
struct VG_DISPINFO {
    NMHDR hdr{};
    VGITEM item;
};

#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Types.h"

#pragma pack(push, 1)
// How callers describe an item of a new cell.
struct ItemConstructionStruct {
    char text[256];
    WORD color;
    WORD font;
    DWORD itemFlags;
    double share;  // of the cell's width; the last item takes the rest
    int64_t extent;
};
#pragma pack(pop)

struct ColInfoStruct {
    int width;
    int id;
};

enum CellFlag : DWORD {
    CELL_LINE_LEFT = 0x1,
    CELL_LINE_RIGHT = 0x2,
    CELL_LINE_TOP = 0x4,
    CELL_LINE_BOTTOM = 0x8,
    CELL_SIZES_COLUMN = 0x10,  // header: the left border drags the width of the column before it
    CELL_MOVES_COLUMN = 0x20,
    CELL_MOVES_ROW = 0x40,
    CELL_HIGHLIGHT = 0x80,
    CELL_TIP = 0x100,
    CELL_DOTTED_HORIZONTAL = 0x1000,
    CELL_DOTTED_VERTICAL = 0x2000,
};

enum ItemFlag : DWORD {
    ITEM_LEFT = 0x1,  // with an indent; tested before the next two
    ITEM_CENTER = 0x2,
    ITEM_RIGHT = 0x4,
    ITEM_SELECTABLE = 0x8,  // a press highlights the text
    ITEM_KIND_1 = 0x10,
    ITEM_KIND_2 = 0x20,
    ITEM_KIND_3 = 0x40,
    ITEM_KIND_4 = 0x40000,
    ITEM_KIND_5 = 0x20000,
    ITEM_GROUP_LABEL = 0x80,  // header: "group/column" or "@column"
    ITEM_HIGHLIGHTED = 0x100,
    ITEM_MARK_ROOM = 0x1000,
    ITEM_RISE_MARK = 0x2000,
    ITEM_FALL_MARK = 0x4000,
    ITEM_CLIPPED = 0x10000,
};

struct CDrawItem {
    std::string text;  // GBK, up to 255 bytes
    WORD color = 0;
    WORD font = 0;
    DWORD flags = 0;
    double share = 1;
    int64_t extent = 0;  // the owner's: a field number, a sort value, an arrow's state
};

struct CDrawCell {
    DWORD flags = 0;
    std::vector<CDrawItem> items;
};

#pragma once

#include <cstdint>

#include "common/CodeID.h"
#include "helpers/quotes/ChartPeriod.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

// Also the cells of the palette.
enum ToolType {
    TOOL_NONE,
    TOOL_LEVEL,
    TOOL_SPEED_RESISTANCE,
    TOOL_GANN,
    TOOL_SEGMENT,
    TOOL_STRAIGHT,
    TOOL_PARALLEL,  // makes a segment or a straight line
    TOOL_GOLDEN,
    TOOL_BAND,
    TOOL_PERCENT,
    TOOL_REGRESSION,
    TOOL_REGRESSION_BAND,
    TOOL_REGRESSION_CHANNEL,
    TOOL_CYCLE,
    TOOL_FIBONACCI,
    TOOL_TEXT,
    TOOL_RECTANGLE,
    TOOL_ELLIPSE_ARC,
    TOOL_CIRCLE_ARC,
    TOOL_CIRCLE,
    TOOL_UP_ARROW,
    TOOL_DOWN_ARROW,
    TOOL_ARROW,
    TOOL_END,
};

// The time says where an anchor is: the index of its bar changes with what is loaded.
struct Anchor {
    uint64_t time = 0;
    double price = 0;  // in the unit of its pane
    bool operator==(const Anchor&) const = default;
};

int DefaultPenWidth();

// What is kept of a figure.
struct Drawing {
    ToolType type = TOOL_NONE;
    int id = 0;
    CString label, text;
    COLORREF color = 0;
    int penWidth = DefaultPenWidth();
    Anchor anchors[2];
    common::CodeID code;
    short period = PERIOD_DAY;
    CString pane;
    bool operator==(const Drawing&) const = default;
};

CString ToolName(ToolType type);        // as the user reads it
const char* StoredName(ToolType type);  // the same in every language
ToolType ToolOfName(const CString& name);

/*
 * Moves the members of report records to and from XML attributes. Each Carry names the attributes
 * of one kind of record once and passes them to the Field overload that fits the member's type.
 * Field looks at m_target: if set, the member is written as text; if null, the attribute is read
 * from m_source, and a number is taken only when it parses and lies within its limits. To and From
 * set exactly one of the two pointers. Child elements such as rows, points and comments are left
 * to the callers.
 */
#include "controls/report/ReportAttributes.h"

#include <climits>
#include <cstdlib>

#include "controls/report/ChartPicture.h"

namespace report {

namespace {

// Upper limits for what a file may set on a column. With the 1000 columns that an import accepts,
// widths add up to at most 32,767,000 and scales to 1,000,000, both well within an int.
constexpr int c_maxColumnWidth = 32767, c_maxColumnScale = 1000;

// Puts both ends of a scale back when what was read meanwhile is no range.
class RangeGuard {
public:
    // Keeps references to both ends and copies of their values, so it has to be constructed before
    // the first Field that reads either of them.
    RangeGuard(bool isReading, double& maximum, double& minimum)
        : m_isReading(isReading), m_range(maximum, minimum), m_before(maximum, minimum) {}
    ~RangeGuard() {
        // The ends are judged together once all fields are read, as one alone can look wrong
        // halfway. When a file moves 0..100 to -50..-10, the maximum is read first and for a
        // moment -10 stands above a minimum of 0.
        if (m_isReading && !IsRange(m_range.first, m_range.second))
            m_range = m_before;
    }

private:
    bool m_isReading;
    // A pair of references: assigning to it writes through to the chart's own members.
    std::pair<double&, double&> m_range;
    std::pair<double, double> m_before;
};

}  // namespace

// The limits apply to reading only; writing stores the member as it is. Text after the digits is
// ignored, so "12px" gives 12, while "px" leaves end at the start and the value untouched. Parsing
// as long long lets a number too big for an int, such as 3000000000, be refused rather than
// wrapped.
void Attributes::Field(const char* name, int& value, int least, int most) {
    if (m_target) {
        m_target->SetAttribute(name, value);
    } else if (const char* text = m_source->Attribute(name)) {
        char* end = nullptr;
        const long long number = std::strtoll(text, &end, 10);
        if (end != text && number >= least && number <= most)
            value = static_cast<int>(number);
    }
}

void Attributes::Field(const char* name, int& value) {
    Field(name, value, INT_MIN, INT_MAX);
}

// Colours are stored as signed numbers: 0xFFFFFFFF is written as -1 and turns back into the same
// colour when read. If the attribute is missing or refused, number still holds the old colour, so
// the last line changes nothing.
void Attributes::Field(const char* name, COLORREF& value) {
    int number = static_cast<int>(value);
    Field(name, number);
    value = static_cast<COLORREF>(number);
}

// Ten decimals are kept, so a third is written as 0.3333333333 and anything below 0.00000000005 as
// zero. No limits are checked here: ranges are left to RangeGuard, and curve points are tested by
// their reader.
void Attributes::Field(const char* name, double& value) {
    if (m_target) {
        CString text;
        text.Format("%.10lf", value);
        m_target->SetAttribute(name, text.GetString());
    } else if (const char* text = m_source->Attribute(name)) {
        char* end = nullptr;
        const double number = std::strtod(text, &end);
        if (end != text)
            value = number;
    }
}

// Text has no form to check, so it is assigned straight from what Attribute returns, which is null
// when the element has no such attribute.
void Attributes::Field(const char* name, CString& value) {
    if (m_target)
        m_target->SetAttribute(name, value.GetString());
    else
        value = m_source->Attribute(name);
}

// The quoted names are the file format. Renaming one leaves the value in existing files unread,
// and the member then keeps what it held before. The order of the lines only decides the order in
// the written file.
void Attributes::Carry(REPORT_GLOBALINFO& of) {
    Field("b2ColorMode", of.b2ColorMode);
    Field("bAutoClearSelected", of.bAutoClearSelected);
    Field("bEnableCopy", of.bEnableCopy);
    Field("bEnableDragColumnWidth", of.bEnableDragColumnWidth);
    Field("bEnableSelectedBgColor", of.bEnableSelectedBgColor);
    Field("bEnableSelectedFontColor", of.bEnableSelectedFontColor);
    Field("bEnableSelectRow", of.bEnableSelectRow);
    Field("bEnableSort", of.bEnableSort);
    Field("bEnableZebraStyle", of.bEnableZebraStyle);
    Field("bExpandSelectedRow", of.bExpandSelectedRow);
    Field("bHeaderVisible", of.bHeaderVisible);
    Field("clr2COlorModeBg", of.clr2COlorModeBg);
    Field("clr2ColorModeFront", of.clr2ColorModeFront);
    Field("clrCellBg", of.clrCellBg);
    Field("clrCellBgEx", of.clrCellBgEx);
    Field("clrCellFont", of.clrCellFont);
    Field("clrGridLine", of.clrGridLine);
    Field("clrHeaderBgDark", of.clrHeaderBgDark);
    Field("clrHeaderBgLight", of.clrHeaderBgLight);
    Field("clrHeaderBgNormal", of.clrHeaderBgNormal);
    Field("clrHeaderFont", of.clrHeaderFont);
    Field("clrReportBg", of.clrReportBg);
    Field("clrSelectedBgColor", of.clrSelectedBgColor);
    Field("clrSelectedFontColor", of.clrSelectedFontColor);
    Field("clrSubFormTitleFont", of.clrSubFormTitleFont);
    Field("clrSubFormTitleLine", of.clrSubFormTitleLine);
    Field("nCellAlign", of.nCellAlign);
    Field("nCellTextMode", of.nCellTextMode);
    Field("nGridLineMode", of.nGridLineMode);
    Field("nHeaderAlign", of.nHeaderAlign);
    Field("nHeaderTextMode", of.nHeaderTextMode);
}

void Attributes::Carry(GRID_COLUMN& of) {
    Field("bEnableCellFontColor", of.bEnableCellFontColor);
    Field("bEnableHeaderFontColor", of.bEnableHeaderFontColor);
    Field("clrCellFont", of.clrCellFont);
    Field("clrHeaderFont", of.clrHeaderFont);
    Field("nCellAlign", of.nCellAlign);
    Field("nHeaderAlign", of.nHeaderAlign);
    Field("nLayoutType", of.nLayoutType);
    // A width or scale outside its limits is skipped, not cut down: nWidth="40000" leaves the
    // width the column already had.
    Field("nMinWidth", of.nMinWidth, 0, c_maxColumnWidth);
    Field("nScale", of.nScale, 0, c_maxColumnScale);
    Field("nWidth", of.nWidth, 0, c_maxColumnWidth);
    Field("strText", of.strText);
}

// Covers the grid's own attributes only; its rows and cells are child elements.
void Attributes::Carry(CDataGrid& of) {
    Field("m_bEnableBgColor", of.m_bEnableBgColor);
    Field("m_bEnableTitleFontColor", of.m_bEnableTitleFontColor);
    Field("m_bEnableTitleLineColor", of.m_bEnableTitleLineColor);
    Field("m_bTitleVisible", of.m_bTitleVisible);
    Field("m_clrBg", of.m_clrBg);
    Field("m_clrBgEx", of.m_clrBgEx);
    Field("m_clrTitleFont", of.m_clrTitleFont);
    Field("m_clrTitleLine", of.m_clrTitleLine);
    Field("m_strTitle", of.m_strTitle);
}

// The index is the column under which the row keeps the cell, not a member of the cell, so it
// comes as a separate reference. When reading, an element without "Index" leaves the caller's
// number as it was.
void Attributes::Carry(int& index, CDataGridCell& of) {
    Field("Index", index);
    Field("m_bEnableBgColor", of.m_bEnableBgColor);
    Field("m_bEnableFontColor", of.m_bEnableFontColor);
    Field("m_clrBg", of.m_clrBg);
    Field("m_clrFont", of.m_clrFont);
    Field("m_nAlign", of.m_nAlign);
    Field("m_strText", of.m_strText);
}

// The part that all chart kinds share. It goes on the same element as the chart's own Carry, so
// the two lists must not use the same attribute name twice.
void Attributes::CarryCommon(CSubChart& of) {
    Field("m_bEnableTitleFontColor", of.m_bEnableTitleFontColor);
    Field("m_bEnableTitleLineColor", of.m_bEnableTitleLineColor);
    Field("m_bTitleVisible", of.m_bTitleVisible);
    Field("m_clrTitleFont", of.m_clrTitleFont);
    Field("m_clrTitleLine", of.m_clrTitleLine);
    Field("m_strTitle", of.m_strTitle);
    Field("m_clrDefText", of.m_clrDefText);
    // A height or width of 0 or less is refused, and the chart keeps its former size.
    Field("m_nChartHeight", of.m_nChartHeight, 1, CSubChart::c_maxSize);
    Field("m_nChartWidth", of.m_nChartWidth, 1, CSubChart::c_maxSize);
}

void Attributes::Carry(CBarChart3D& of) {
    // m_source is null when writing, which makes the guard idle. When reading, it acts as the
    // function ends, after both m_lfMaxValue and m_lfMinValue were carried.
    const RangeGuard range(m_source, of.m_lfMaxValue, of.m_lfMinValue);
    Field("m_clrGrayDark", of.m_clrGrayDark);
    Field("m_clrGrayLight", of.m_clrGrayLight);
    Field("m_clrGrayLine", of.m_clrGrayLine);
    Field("m_clrGrayNormal", of.m_clrGrayNormal);
    Field("m_clrGreenDark", of.m_clrGreenDark);
    Field("m_clrGreenLight", of.m_clrGreenLight);
    Field("m_clrGreenLine", of.m_clrGreenLine);
    Field("m_clrGreenNormal", of.m_clrGreenNormal);
    Field("m_clrRedDark", of.m_clrRedDark);
    Field("m_clrRedLight", of.m_clrRedLight);
    Field("m_clrRedLine", of.m_clrRedLine);
    Field("m_clrRedNormal", of.m_clrRedNormal);
    Field("m_lfMaxValue", of.m_lfMaxValue);
    Field("m_lfMinValue", of.m_lfMinValue);
    // A grid needs at least one section, whereas a precision of 0 is allowed.
    Field("m_nGridSection", of.m_nGridSection, 1, CSubChart::c_maxSections);
    Field("m_nPrecision", of.m_nPrecision, 0, CSubChart::c_maxPrecision);
    Field("m_nViewDeep", of.m_nViewDeep, 0, CSubChart::c_maxSize);
    Field("m_strHAxisName", of.m_strHAxisName);
    Field("m_strHAxisUnit", of.m_strHAxisUnit);
    Field("m_strVAxisName", of.m_strVAxisName);
    Field("m_strVAxisUnit", of.m_strVAxisUnit);
}

void Attributes::Carry(CCurveChart& of) {
    // One guard for each axis, so a bad vertical range is put back without losing a good
    // horizontal one.
    const RangeGuard horizontal(m_source, of.m_lfHMaxValue, of.m_lfHMinValue);
    const RangeGuard vertical(m_source, of.m_lfVMaxValue, of.m_lfVMinValue);
    Field("m_bEnableAverage", of.m_bEnableAverage);
    Field("m_clrAverageLine", of.m_clrAverageLine);
    Field("m_clrAverageText", of.m_clrAverageText);
    Field("m_clrBg", of.m_clrBg);
    Field("m_clrBgLine", of.m_clrBgLine);
    Field("m_clrCurv", of.m_clrCurv);
    Field("m_clrCurvArea", of.m_clrCurvArea);
    Field("m_clrCurvSignedArea", of.m_clrCurvSignedArea);
    Field("m_clrMaxCurvArea", of.m_clrMaxCurvArea);
    Field("m_clrPt", of.m_clrPt);
    Field("m_clrPtBorder", of.m_clrPtBorder);
    Field("m_clrSignedPt", of.m_clrSignedPt);
    Field("m_clrSignedPtBorder", of.m_clrSignedPtBorder);
    Field("m_lfHMaxValue", of.m_lfHMaxValue);
    Field("m_lfHMinValue", of.m_lfHMinValue);
    Field("m_lfVMaxValue", of.m_lfVMaxValue);
    Field("m_lfVMinValue", of.m_lfVMinValue);
    Field("m_nCurvMode", of.m_nCurvMode);
    Field("m_nHGridSection", of.m_nHGridSection, 1, CSubChart::c_maxSections);
    Field("m_nHPrecision", of.m_nHPrecision, 0, CSubChart::c_maxPrecision);
    Field("m_nVGridSection", of.m_nVGridSection, 1, CSubChart::c_maxSections);
    Field("m_nVPrecision", of.m_nVPrecision, 0, CSubChart::c_maxPrecision);
    Field("m_strHAxisName", of.m_strHAxisName);
    Field("m_strHAxisUnit", of.m_strHAxisUnit);
    Field("m_strVAxisName", of.m_strVAxisName);
    Field("m_strVAxisUnit", of.m_strVAxisUnit);
}

void Attributes::Carry(CComplexCurveChart& of) {
    const RangeGuard horizontal(m_source, of.m_lfHMaxValue, of.m_lfHMinValue);
    const RangeGuard vertical(m_source, of.m_lfVMaxValue, of.m_lfVMinValue);
    // The second vertical range is checked even when m_bEnable2Coor is 0, so it is usable if that
    // is switched on later.
    const RangeGuard second(m_source, of.m_lfVMaxValueEx, of.m_lfVMinValueEx);
    Field("m_bEnable2Coor", of.m_bEnable2Coor);
    Field("m_clrBg", of.m_clrBg);
    Field("m_clrBgLine", of.m_clrBgLine);
    Field("m_clrCoor", of.m_clrCoor);
    Field("m_clrCoorEx", of.m_clrCoorEx);
    Field("m_lfHMaxValue", of.m_lfHMaxValue);
    Field("m_lfHMinValue", of.m_lfHMinValue);
    Field("m_lfVMaxValue", of.m_lfVMaxValue);
    Field("m_lfVMaxValueEx", of.m_lfVMaxValueEx);
    Field("m_lfVMinValue", of.m_lfVMinValue);
    Field("m_lfVMinValueEx", of.m_lfVMinValueEx);
    // Keeps the index inside the palette: with 8 colours, 0 to 7 would be taken and 8 refused.
    Field("m_nDefColorIndex", of.m_nDefColorIndex, 0, static_cast<int>(of.c_palette.size()) - 1);
    Field("m_nHGridSection", of.m_nHGridSection, 1, CSubChart::c_maxSections);
    Field("m_nHPrecision", of.m_nHPrecision, 0, CSubChart::c_maxPrecision);
    Field("m_nVGridSection", of.m_nVGridSection, 1, CSubChart::c_maxSections);
    Field("m_nVPrecision", of.m_nVPrecision, 0, CSubChart::c_maxPrecision);
    Field("m_nVPrecisionEx", of.m_nVPrecisionEx, 0, CSubChart::c_maxPrecision);
    Field("m_strHAxisName", of.m_strHAxisName);
    Field("m_strHAxisUnit", of.m_strHAxisUnit);
    Field("m_strVAxisName", of.m_strVAxisName);
    Field("m_strVAxisNameEx", of.m_strVAxisNameEx);
    Field("m_strVAxisUnit", of.m_strVAxisUnit);
    Field("m_strVAxisUnitEx", of.m_strVAxisUnitEx);
}

void Attributes::Carry(BARITEM_3D& of) {
    Field("bCustomColor", of.bCustomColor);
    Field("clrDark", of.clrDark);
    Field("clrLight", of.clrLight);
    Field("clrLine", of.clrLine);
    Field("clrNormal", of.clrNormal);
    Field("lfValue", of.lfValue);
    Field("strName", of.strName);
}

// The attribute names differ from the members here: x is stored as "lfXVal" and y as "lfYVal".
void Attributes::Carry(CURVEITEM& of) {
    Field("lfXVal", of.x);
    Field("lfYVal", of.y);
}

void Attributes::Carry(CHART_COMMENT& of) {
    Field("lfXVal", of.lfXVal);
    Field("strComment", of.strComment);
}

// The points of the curve are not attributes; they are written and read as "Item" children of its
// element.
void Attributes::Carry(CURVE_DATA& of) {
    Field("m_curvType", of.m_curvType);
    Field("m_strName", of.m_strName);
    Field("m_clrCurve", of.m_clrCurve);
}

}  // namespace report

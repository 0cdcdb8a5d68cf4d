#pragma once

#include <tinyxml.h>

#include "controls/DataGrid.h"
#include "controls/ReportCharts.h"

namespace report {

// Carries values between members and the attributes of one element of the report file, in one direction or the
// other: so each element has one list for writing and reading. A number that cannot be read, or that no setter would
// take, leaves the member as it is.
struct Attributes {
    static Attributes To(TiXmlElement& element) { return {&element, nullptr}; }
    static Attributes From(const TiXmlElement& element) { return {nullptr, &element}; }

    void Carry(REPORT_GLOBALINFO& of);
    void Carry(GRID_COLUMN& of);
    void Carry(CDataGrid& of);
    void Carry(int& index, CDataGridCell& of);
    void CarryCommon(CSubChart& of);
    void Carry(CBarChart3D& of);
    void Carry(CCurveChart& of);
    void Carry(CComplexCurveChart& of);
    void Carry(BARITEM_3D& of);
    void Carry(CURVEITEM& of);
    void Carry(CHART_COMMENT& of);
    void Carry(CURVE_DATA& of);

private:
    Attributes(TiXmlElement* target, const TiXmlElement* source) : m_target(target), m_source(source) {}

    void Field(const char* name, int& value);
    void Field(const char* name, int& value, int least, int most);
    void Field(const char* name, COLORREF& value);
    void Field(const char* name, double& value);
    void Field(const char* name, CString& value);

    TiXmlElement* m_target;
    const TiXmlElement* m_source;
};

}  // namespace report

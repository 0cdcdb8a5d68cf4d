// The elements of the report file. Its texts are GBK, and no declaration says so.
#include <tinyxml.h>

#include "controls/ReportCharts.h"
#include "controls/VadevOvavur.h"
#include "controls/report/ChartPicture.h"
#include "controls/report/ReportAttributes.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"

using report::Attributes;

namespace {

// Their widths and heights are added up in an int.
constexpr size_t c_maxColumns = 1000, c_maxSubForms = 100000;

// Exported files carry neither a declaration nor a UTF-8 mark, so on import they get the GBK
// declaration put in front. A file that has either one is parsed as it stands.
bool Load(const char* path, TiXmlDocument& document) {
    std::string content = files::Read(path);
    // Short GBK texts can pass for UTF-8, so the encoding is not left to a guess.
    if (!content.starts_with("<?xml") && !content.starts_with("\xEF\xBB\xBF"))
        content.insert(0, R"(<?xml version="1.0" encoding="GBK"?>)");
    return XmlHelper::Parse(content, document);
}

// LinkEndChild hands the new element to its parent, so the document frees it, and the reference is
// good only as long as the document lives.
TiXmlElement& AddChild(TiXmlNode& parent, const char* name) {
    return *parent.LinkEndChild(new TiXmlElement(name))->ToElement();
}

// Of all names without one. None when there is no parent.
std::vector<const TiXmlElement*> Children(const TiXmlElement* parent, const char* name = nullptr) {
    // Elements are returned in the order of the file, which is what keeps rows, points and sub
    // forms in sequence.
    std::vector<const TiXmlElement*> found;
    for (auto* child = parent ? parent->FirstChildElement() : nullptr; child; child = child->NextSiblingElement()) {
        if (!name || CString(name) == child->Value())
            found.push_back(child);
    }
    return found;
}

// The records are not const because Carry serves both directions; writing does not change them.
template <class Record>
void WriteAll(TiXmlElement& parent, const char* name, std::vector<Record>& records) {
    for (Record& record : records)
        Attributes::To(AddChild(parent, name)).Carry(record);
}

template <class Record>
std::vector<Record> ReadAll(const TiXmlElement* parent, const char* name) {
    std::vector<Record> records;
    // Each record starts out fresh, so an attribute that is missing gives the default and not the
    // value of the record before.
    for (const TiXmlElement* child : Children(parent, name))
        Attributes::From(*child).Carry(records.emplace_back());
    return records;
}

// What an item lacks is taken from the one before.
std::vector<CURVEITEM> ReadPoints(const TiXmlElement* parent) {
    std::vector<CURVEITEM> points;
    // Declared outside the loop on purpose: after an item with x 1 and y 5, an item that has only
    // x 2 gives the point (2, 5). Points with a value that is not finite are dropped.
    CURVEITEM point;
    for (const TiXmlElement* item : Children(parent, "Item")) {
        Attributes::From(*item).Carry(point);
        if (report::IsFinite(point))
            points.push_back(point);
    }
    return points;
}

void WriteCurves(TiXmlElement& set, std::vector<CURVE_DATA>& curves) {
    for (CURVE_DATA& curve : curves) {
        TiXmlElement& element = AddChild(set, "Curve");
        Attributes::To(element).Carry(curve);
        WriteAll(element, "Item", curve.points);
    }
}

std::vector<CURVE_DATA> ReadCurves(const TiXmlElement* set) {
    std::vector<CURVE_DATA> curves;
    // Shared by all curves of the set as in ReadPoints, so a curve without a type or colour takes
    // that of the curve before. Its points are replaced each time and never inherited.
    CURVE_DATA curve;
    for (const TiXmlElement* element : Children(set, "Curve")) {
        Attributes::From(*element).Carry(curve);
        curve.points = ReadPoints(element);
        curves.push_back(curve);
    }
    return curves;
}

}  // namespace

// The whole document is built and printed in memory before the file is written, and the result of
// that write is what the caller gets. A null path gives FALSE.
int CVadevOvavur::ExportXml(const char* path) {
    if (!path)
        return FALSE;
    TiXmlDocument document;
    TiXmlElement& root = AddChild(document, "VadevOvavur");
    Attributes::To(root).Carry(m_globalInfo);
    WriteAll(AddChild(root, "ColumnSet"), "Column", m_columns);
    ExportDataGrid2Xml(AddChild(root, "MainGrid"), m_mainGrid);
    // Sub forms are written in their order in the report, and the import adds them in the order of
    // the file, so the sequence survives. The type decides the cast and the element name, which
    // must match the names in ImportSubForm.
    for (const auto& form : m_subForms) {
        const int type = form->GetSubType();
        if (type == SUBFORM_DATA_GRID)
            ExportDataGrid2Xml(AddChild(root, "DataGrid"), static_cast<CDataGrid&>(*form));
        else if (type == SUBFORM_BAR_CHART)
            ExportBarChart3D2Xml(AddChild(root, "BarChart3D"), static_cast<CBarChart3D&>(*form));
        else if (type == SUBFORM_CURVE_CHART)
            ExportCurveChart2Xml(AddChild(root, "CurveChart"), static_cast<CCurveChart&>(*form));
        else if (type == SUBFORM_COMPLEX_CURVE_CHART)
            ExportComplexCurveChart2Xml(AddChild(root, "ComplexCurveChart"), static_cast<CComplexCurveChart&>(*form));
    }
    TiXmlPrinter printer;
    printer.SetLineBreak("\r\n");
    document.Accept(&printer);
    return files::Write(path, printer.CStr());
}

void CVadevOvavur::ExportDataGrid2Xml(TiXmlElement& element, CDataGrid& grid) {
    Attributes::To(element).Carry(grid);
    for (const auto& row : grid.m_rows) {
        TiXmlElement& rowElement = AddChild(element, "Row");
        for (auto& [column, cell] : row->m_cells) {
            // A copy, because Carry takes an int that it could change, and the key of the cell
            // must stay as it is.
            int index = column;
            Attributes::To(AddChild(rowElement, "Cell")).Carry(index, cell);
        }
    }
}

void CVadevOvavur::ExportChart2Xml(TiXmlElement& element, CSubChart& chart) {
    Attributes::To(element).CarryCommon(chart);
}

// Common and own attributes go on the same element, and the bars follow as its direct children,
// without a set element around them as in the curve charts.
void CVadevOvavur::ExportBarChart3D2Xml(TiXmlElement& element, CBarChart3D& chart) {
    ExportChart2Xml(element, chart);
    Attributes::To(element).Carry(chart);
    WriteAll(element, "Item", chart.m_bars);
}

void CVadevOvavur::ExportCurveChart2Xml(TiXmlElement& element, CCurveChart& chart) {
    ExportChart2Xml(element, chart);
    Attributes::To(element).Carry(chart);
    // Both set elements are written even when their lists are empty; they then read back as empty
    // lists.
    WriteAll(AddChild(element, "CommentSet"), "Comment", chart.m_comments);
    WriteAll(AddChild(element, "ItemSet"), "Item", chart.m_points);
}

void CVadevOvavur::ExportComplexCurveChart2Xml(TiXmlElement& element, CComplexCurveChart& chart) {
    ExportChart2Xml(element, chart);
    Attributes::To(element).Carry(chart);
    WriteAll(AddChild(element, "CommentSet"), "Comment", chart.m_comments);
    // The two lists of curves look alike inside, so only the name of the set tells them apart when
    // reading.
    WriteCurves(AddChild(element, "CurveSet"), chart.m_curves);
    WriteCurves(AddChild(element, "CurveSetEx"), chart.m_curvesEx);
}

// Replaces the content of the report with that of a file. With keepLayout the global settings and
// columns stay, and the file needs no "ColumnSet". All checks come before the first change, so a
// file that is refused leaves the report as it was.
int CVadevOvavur::ImportXml(const char* path, int keepLayout) {
    TiXmlDocument document;
    const TiXmlElement* root = path && Load(path, document) ? document.RootElement() : nullptr;
    const TiXmlElement* columnSet = root ? root->FirstChildElement("ColumnSet") : nullptr;
    if (!root || (!keepLayout && !columnSet))
        return FALSE;
    // The count takes in "ColumnSet", "MainGrid" and unknown elements too, so the number of sub
    // forms can only be lower.
    if (Children(root).size() > c_maxSubForms || (!keepLayout && Children(columnSet).size() > c_maxColumns))
        return FALSE;
    // Imported rows and sub forms are appended, so the old ones have to go first. The layout comes
    // next, so that the columns are in place before the rows are read.
    ClearRows(c_mainGrid);
    ClearSubForms();
    if (!keepLayout)
        ImportLayout(*root, *columnSet);
    if (const TiXmlElement* mainGrid = root->FirstChildElement("MainGrid"))
        ImportDataGridFromXml(*mainGrid, m_mainGrid);
    for (const TiXmlElement* child : Children(root))
        ImportSubForm(*child);
    return TRUE;
}

void CVadevOvavur::ImportLayout(const TiXmlElement& root, const TiXmlElement& columnSet) {
    // Filled from its defaults and not from the current settings, so what the file lacks goes back
    // to the default.
    REPORT_GLOBALINFO info;
    Attributes::From(root).Carry(info);
    SetGlobalInfo(&info);
    const ReportColumns columns = ReadAll<GRID_COLUMN>(&columnSet, "Column");
    InitColumns(columns.data(), static_cast<int>(columns.size()));
    // The old scroll position belonged to other content, so the view starts at the top left.
    m_nHScrollPos = m_nVScrollPos = 0;
}

void CVadevOvavur::ImportSubForm(const TiXmlElement& element) {
    // Fills a new form with the reader that fits its type, and adds it only once it is complete.
    const auto add = [&](auto form, auto read) {
        read(element, form);
        PushSubForm(form);
    };
    // Every child of the root comes through here. "ColumnSet", "MainGrid" and unknown names match
    // nothing and are passed over.
    const CString name = element.Value();
    if (name == "DataGrid")
        add(CDataGrid(), ImportDataGridFromXml);
    else if (name == "BarChart3D")
        add(CBarChart3D(), ImportBarChart3DFromXml);
    else if (name == "CurveChart")
        add(CCurveChart(), ImportCurveChartFromXml);
    else if (name == "ComplexCurveChart")
        add(CComplexCurveChart(), ImportComplexCurveChartFromXml);
}

void CVadevOvavur::ImportDataGridFromXml(const TiXmlElement& element, CDataGrid& grid) {
    Attributes::From(element).Carry(grid);
    // Lives across cells and rows: a cell without "Index" takes the column of the cell read before
    // it. The cell itself is new each time, so no text or colour carries over.
    int index = 0;
    for (const TiXmlElement* rowElement : Children(&element, "Row")) {
        CDataGridRow row;
        for (const TiXmlElement* cellElement : Children(rowElement, "Cell")) {
            CDataGridCell cell;
            Attributes::From(*cellElement).Carry(index, cell);
            row.InsertCell(index, cell);
        }
        // Rows are added even when they have no cells, so the rows after them keep their places.
        grid.PushRow(row);
    }
}

void CVadevOvavur::ImportChartFromXml(const TiXmlElement& element, CSubChart& chart) {
    Attributes::From(element).CarryCommon(chart);
}

void CVadevOvavur::ImportBarChart3DFromXml(const TiXmlElement& element, CBarChart3D& chart) {
    ImportChartFromXml(element, chart);
    Attributes::From(element).Carry(chart);
    // The bars replace whatever the chart held, unlike the rows of a grid, which are added.
    chart.m_bars = ReadAll<BARITEM_3D>(&element, "Item");
}

void CVadevOvavur::ImportCurveChartFromXml(const TiXmlElement& element, CCurveChart& chart) {
    ImportChartFromXml(element, chart);
    Attributes::From(element).Carry(chart);
    // When a set is missing, FirstChildElement gives null, which Children turns into no elements,
    // so the list ends up empty and the import goes on.
    chart.m_comments = ReadAll<CHART_COMMENT>(element.FirstChildElement("CommentSet"), "Comment");
    chart.m_points = ReadPoints(element.FirstChildElement("ItemSet"));
}

void CVadevOvavur::ImportComplexCurveChartFromXml(const TiXmlElement& element, CComplexCurveChart& chart) {
    ImportChartFromXml(element, chart);
    Attributes::From(element).Carry(chart);
    chart.m_comments = ReadAll<CHART_COMMENT>(element.FirstChildElement("CommentSet"), "Comment");
    chart.m_curves = ReadCurves(element.FirstChildElement("CurveSet"));
    chart.m_curvesEx = ReadCurves(element.FirstChildElement("CurveSetEx"));
}

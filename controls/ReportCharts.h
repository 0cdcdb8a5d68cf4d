#pragma once

#include <array>
#include <utility>
#include <vector>

#include "controls/SubForm.h"

namespace report {
class ChartPicture;
class FlatPlot;
class Scale;
}  // namespace report

// A sub-form that draws its picture once for each change, and shows that. Only what is in view has a picture: a short
// file may ask for gigabytes of them.
class WIDGETRA_API CSubChart : public CSubForm {
public:
    // Beyond these, setters and the report file are not obeyed.
    static constexpr int c_maxSize = 8192, c_maxSections = 1000, c_maxPrecision = 20;

    void SetChartSize(int width, int height);
    void SetAxisName(const char* horizontal, const char* vertical);
    void SetAxisUnit(const char* horizontal, const char* vertical);
    void GetAxisName(CString& horizontal, CString& vertical) const;
    void GetAxisUnit(CString& horizontal, CString& vertical) const;

    int ShouldRecalc() const override { return TRUE; }
    void OffsetObject(int dy) override { m_rcForm.OffsetRect(0, dy); }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    void ReLayout() override;
    void CalcFormSize(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, SIZE view, POINT origin, int index,
                      CVadevOvavur* report) override;
    int Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, RECT* visible, int index) override;
    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;
    virtual void DrawCacheBmp(HDC dc) = 0;  // over the report's background
    report::ChartPicture BeginPicture(HDC dc) const;

    int m_nChartWidth = 550;
    int m_nChartHeight = 300;
    COLORREF m_clrDefText = RGB(0, 0, 0);
    CString m_strVAxisName, m_strVAxisUnit, m_strHAxisName, m_strHAxisUnit;

private:
    // A copy of a chart draws a picture of its own.
    struct Cache {
        Cache() = default;
        Cache(const Cache&) {}
        Cache& operator=(const Cache&) { return m_bCacheDirty = true, *this; }
        ~Cache() { Drop(); }
        void Drop() { DeleteObject(std::exchange(m_hCacheBmp, nullptr)); }

        bool m_bCacheDirty = true;
        HBITMAP m_hCacheBmp = nullptr;
        CSize m_size;
        int m_bCache2ColorMode = FALSE;  // what it was drawn with
        COLORREF m_front = 0, m_back = 0;
    };

    void DrawPicture(HDC dc);

    Cache m_cache;
};

struct BARITEM_3D {
    CString strName;
    double lfValue = 0;
    int bCustomColor = FALSE;
    COLORREF clrLight = 0;   // top
    COLORREF clrNormal = 0;  // front
    COLORREF clrDark = 0;    // side
    COLORREF clrLine = 0;
};

// Boxes in a room: green from zero up, red below. A bar outside the scale shows only its name.
class WIDGETRA_API CBarChart3D : public CSubChart {
public:
    void PushBar(const BARITEM_3D& bar) { InsertBar(bar, GetBarCount()); }
    void PushBar(const char* name, double value) { PushBar({name, value}); }
    void InsertBar(const BARITEM_3D& bar, int index);
    void InsertBar(const char* name, double value, int index) { InsertBar({name, value}, index); }
    int PopBar() { return RemoveBar(GetBarCount() - 1); }
    int RemoveBar(int index);
    int ClearBars();  // how many there were
    int GetBarCount() const { return static_cast<int>(m_bars.size()); }

    void SetMaxMinValue(double maximum, double minimum);
    void SetGridSection(int sections);
    void SetPrecision(int decimals);
    void SetViewDeep(int pixels);
    void SetGreenColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line);
    void SetRedColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line);
    void SetGrayColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line);

    int GetSubType() override { return SUBFORM_BAR_CHART; }
    CSubForm* Clone() const override { return new CBarChart3D(*this); }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    void DrawCacheBmp(HDC dc) override;
    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;
    BARITEM_3D Colored(const BARITEM_3D& bar) const;

    double m_lfMaxValue = 100, m_lfMinValue = 0;
    int m_nGridSection = 4;
    int m_nPrecision = 2;
    int m_nViewDeep = 45;
    COLORREF m_clrGreenLight = RGB(166, 240, 111), m_clrGreenNormal = RGB(106, 206, 53),
             m_clrGreenDark = RGB(27, 139, 61), m_clrGreenLine = RGB(22, 116, 50);
    COLORREF m_clrRedLight = RGB(253, 91, 91), m_clrRedNormal = RGB(238, 30, 19), m_clrRedDark = RGB(189, 9, 9),
             m_clrRedLine = RGB(116, 22, 50);
    COLORREF m_clrGrayLight = RGB(234, 234, 234), m_clrGrayNormal = RGB(223, 223, 223),
             m_clrGrayDark = RGB(195, 195, 195), m_clrGrayLine = RGB(127, 127, 127);
    std::vector<BARITEM_3D> m_bars;
};

// Points are sorted by x when they are drawn, and stay so. One that is no finite number is not taken.
struct CURVEITEM {
    double x = 0;
    double y = 0;
};

struct CHART_COMMENT {
    double lfXVal = 0;
    CString strComment;
};

// What both charts of curves have: a flat plot over two scales. Comments take the place of the horizontal labels.
class WIDGETRA_API CFlatChart : public CSubChart {
public:
    void InsertComment(double x, const char* text) { m_comments.push_back({x, text}), ReLayout(); }
    void ClearComment() { m_comments.clear(), ReLayout(); }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;
    report::Scale HorizontalScale() const;
    report::Scale VerticalScale() const;

    double m_lfVMaxValue = 100, m_lfVMinValue = 0;
    int m_nVGridSection = 4;
    int m_nVPrecision = 2;
    double m_lfHMaxValue = 100, m_lfHMinValue = 0;
    int m_nHGridSection = 4;
    int m_nHPrecision = 2;
    COLORREF m_clrBg = RGB(234, 234, 234);
    COLORREF m_clrBgLine = RGB(127, 127, 127);
    std::vector<CHART_COMMENT> m_comments;
};

enum eCurveMode : int { CURVE_MODE_LINE, CURVE_MODE_SIGNED_AREA, CURVE_MODE_MAX_AREA, CURVE_MODE_POINTS };

// One curve, and on request its average.
class WIDGETRA_API CCurveChart : public CFlatChart {
public:
    void InsertPoint(const CURVEITEM& point);
    void InsertPoint(double x, double y) { InsertPoint({x, y}); }
    void ClearPoints() { m_points.clear(), ReLayout(); }

    void SetCurveMode(eCurveMode mode);
    void SetCurveColor(COLORREF color) { m_clrCurv = color, ReLayout(); }
    void SetBgColor(COLORREF color) { m_clrBg = color, ReLayout(); }
    void SetBgLineColor(COLORREF color) { m_clrBgLine = color, ReLayout(); }
    void SetAreaColor(COLORREF color);
    void SetSignedAreaColor(COLORREF color);
    void SetHistoryMaxColor(COLORREF color);
    void SetPointColor(COLORREF point, COLORREF border, COLORREF signedPoint, COLORREF signedBorder);
    void EnableAverageLine(int enable);
    void SetAverageLineColor(COLORREF line, COLORREF text);
    void SetGridSection(int horizontal, int vertical);
    void SetPrecision(int horizontal, int vertical);
    void SetMaxMinValue(double hMax, double hMin, double vMax, double vMin);

    int GetSubType() override { return SUBFORM_CURVE_CHART; }
    CSubForm* Clone() const override { return new CCurveChart(*this); }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    void DrawCacheBmp(HDC dc) override;
    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;
    double Average() const;
    void DrawAreas(report::FlatPlot& plot) const;
    void DrawAverage(report::ChartPicture& picture, report::FlatPlot& plot, const CString& text) const;
    void DrawCurve(report::FlatPlot& plot) const;

    COLORREF m_clrCurv = RGB(157, 109, 70);
    int m_nCurvMode = CURVE_MODE_LINE;
    COLORREF m_clrCurvArea = RGB(202, 170, 123);
    COLORREF m_clrCurvSignedArea = RGB(234, 157, 190);  // "signed": below zero
    COLORREF m_clrMaxCurvArea = RGB(138, 231, 24);
    COLORREF m_clrPt = RGB(166, 240, 111), m_clrPtBorder = RGB(22, 116, 50);
    COLORREF m_clrSignedPt = RGB(253, 91, 91), m_clrSignedPtBorder = RGB(116, 22, 50);
    int m_bEnableAverage = FALSE;
    COLORREF m_clrAverageLine = RGB(90, 141, 209), m_clrAverageText = RGB(255, 255, 255);
    std::vector<CURVEITEM> m_points;
};

enum eCurveType : int { CURVE_TYPE_LINE, CURVE_TYPE_BARS };

struct SINGLE_CURVE {
    int type = CURVE_TYPE_LINE;
    CString name;
    std::vector<CURVEITEM> points;
};

struct CURVE_DATA {
    int m_curvType = CURVE_TYPE_LINE;
    CString m_strName;
    COLORREF m_clrCurve = 0;
    std::vector<CURVEITEM> points;
};

// Lines and bars with a legend, on one vertical axis or two. With a scale that cannot be used it stays blank.
class WIDGETRA_API CComplexCurveChart : public CFlatChart {
public:
    CComplexCurveChart() { m_lfVMinValue = -50, m_nVGridSection = 6, m_nHGridSection = 5; }

    // `second`: of the second axis. Without a custom colour a series takes the next one of the palette.
    void AddCurve(const SINGLE_CURVE& curve, int second = FALSE, int custom = FALSE, COLORREF color = 0);
    int UpdateCurve(const SINGLE_CURVE& curve, int index, int second = FALSE);
    int RemoveCurve(int index, int second = FALSE);
    int GetCurveCopy(SINGLE_CURVE& out, int index, int second = FALSE);
    int GetCurveCount() const { return static_cast<int>(m_curves.size()); }
    int GetExCurveCount() const { return static_cast<int>(m_curvesEx.size()); }
    int ClearCurves();  // how many there were

    void Enable2CoorMode(int enable);
    void Set2CoorColor(COLORREF main, COLORREF second) { m_clrCoor = main, m_clrCoorEx = second, Changed(TRUE); }
    void SetGridColor(COLORREF background, COLORREF line) { m_clrBg = background, m_clrBgLine = line, ReLayout(); }
    void SetGridSection(int horizontal, int vertical);
    void SetPrecision(int horizontal, int vertical, int verticalEx);
    void SetVerticalAxisMinMaxValue(double maximum, double minimum);
    void SetExVerticalAxisMinMaxValue(double maximum, double minimum);
    void SetHorizontalAxisMinMaxValue(double maximum, double minimum);
    void SetAxisName(const char* vertical, const char* verticalEx, const char* horizontal);
    void SetAxisUnit(const char* vertical, const char* verticalEx, const char* horizontal);
    void GetAxisName(CString& vertical, CString& verticalEx, CString& horizontal) const;
    void GetAxisUnit(CString& vertical, CString& verticalEx, CString& horizontal) const;

    int GetSubType() override { return SUBFORM_COMPLEX_CURVE_CHART; }
    CSubForm* Clone() const override { return new CComplexCurveChart(*this); }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    static constexpr std::array<COLORREF, 6> c_palette{RGB(185, 122, 87), RGB(181, 230, 29),  RGB(255, 201, 14),
                                                       RGB(4, 179, 61),   RGB(255, 174, 201), RGB(237, 41, 207)};

    void DrawCacheBmp(HDC dc) override;
    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;
    COLORREF GetDefCurveColor();
    std::vector<CURVE_DATA>& Curves(int second) { return second ? m_curvesEx : m_curves; }
    CURVE_DATA* FindCurve(int index, int second);
    void Changed(int second);
    report::Scale SecondScale() const;
    void DrawOnOneAxis(report::ChartPicture& picture);
    void DrawOnTwoAxes(report::ChartPicture& picture);
    void DrawAxes(report::FlatPlot& plot, report::FlatPlot& plotEx) const;

    int m_bEnable2Coor = FALSE;
    CString m_strVAxisNameEx, m_strVAxisUnitEx;
    double m_lfVMaxValueEx = 500, m_lfVMinValueEx = -1000;
    int m_nVPrecisionEx = 2;
    COLORREF m_clrCoor = RGB(0, 162, 232), m_clrCoorEx = RGB(255, 83, 87);
    std::vector<CURVE_DATA> m_curves, m_curvesEx;
    int m_nDefColorIndex = 0;
};

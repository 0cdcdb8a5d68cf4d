#pragma once

#include "controls/ReportDrawing.h"
#include "controls/ReportTypes.h"

namespace report {

struct Attributes;

// Points to what holds an object. A copy is held by nobody, and what is assigned to stays where it is: so a copy
// can outlive the report that it was taken from.
template <class Holder>
class HeldBy {
public:
    HeldBy() = default;
    HeldBy(const HeldBy&) {}
    HeldBy& operator=(const HeldBy&) { return *this; }
    void operator=(Holder* holder) { m_holder = holder; }
    operator Holder*() const { return m_holder; }
    Holder* operator->() const { return m_holder; }

private:
    Holder* m_holder = nullptr;
};

}  // namespace report

class WIDGETRA_API CRecalculatable {
public:
    virtual ~CRecalculatable() = default;
    virtual int ShouldRecalc() const { return m_bRecalc; }
    virtual void SetRecalc(int recalc) { m_bRecalc = recalc; }
    virtual void SetAllRecalc(int) {}
    virtual void OffsetObject(int dy) = 0;

protected:
    int m_bRecalc = TRUE;  // must be measured again
};

// One storey of a report, a grid or a chart, under its title band.
class WIDGETRA_API CSubForm : public CRecalculatable {
public:
    virtual int GetSubType() = 0;         // an eSubFormType
    virtual CSubForm* Clone() const = 0;  // the caller's to delete

    void SetTitle(const char* title) { m_strTitle = title, ReLayout(); }
    CString GetTitle() const { return m_strTitle; }
    void EnableTitleVisible(int visible) { m_bTitleVisible = visible, SetRecalc(TRUE), ReLayout(); }
    void SetTitleFontColor(COLORREF color) { m_clrTitleFont = color, m_bEnableTitleFontColor = TRUE, ReLayout(); }
    void SetTitleLineColor(COLORREF color) { m_clrTitleLine = color, m_bEnableTitleLineColor = TRUE, ReLayout(); }
    void ClearTitleFontColor() { m_bEnableTitleFontColor = FALSE, ReLayout(); }
    void ClearTitleLineColor() { m_bEnableTitleLineColor = FALSE, ReLayout(); }
    void* GetData() const { return m_pData; }
    void SetData(void* data) { m_pData = data; }

protected:
    friend class CVadevOvavur;
    friend struct report::Attributes;

    virtual void ReLayout();
    // Here only the title band is measured; a derived class sets the whole of m_rcForm.
    virtual void CalcFormSize(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, SIZE view, POINT origin,
                              int index, CVadevOvavur* report);
    // FALSE: nothing of it is visible.
    virtual int Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, RECT* visible, int index);
    virtual void ReHost() {}
    virtual void Enter2ColorModeImp(COLORREF /*front*/, COLORREF /*back*/) {}  // replaces through m_savedColors
    virtual void Leave2ColorModeImp() { m_savedColors.Restore(); }

    void Enter2ColorMode(COLORREF front, COLORREF back);
    void Leave2ColorMode();
    int GetColumnIndexByName(const char* name) const;
    int ContentWidth() const;

    CString m_strTitle;
    int m_bTitleVisible = TRUE;
    int m_bEnableTitleFontColor = FALSE;
    COLORREF m_clrTitleFont = 0;
    int m_bEnableTitleLineColor = FALSE;
    COLORREF m_clrTitleLine = 0;
    void* m_pData = nullptr;
    report::HeldBy<CVadevOvavur> m_pHostReport;
    CRect m_rcForm;  // in the report's content
    int m_nTitleHeight = 0;
    int m_bIn2ColorMode = FALSE;
    ColorSwap m_savedColors;
};

/*
 * Answers requests for fonts by their place in the window. The font getters here differ just in
 * the numeric id they pass to one private lookup, together with the caller's choice of the plain
 * or the scaled font. Records are kept by id, and each holds both forms, so one id covers two
 * fonts. A single scale mode applies to the whole object and gives the factor that GetScaleFactor
 * reports.
 */
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "config/Font.h"
#include "config/core/ConfigObject.h"
#include "platform/mfc/GdiObjects.h"

class CQxFont final : public CConfigObject<IQxFont> {
public:
    explicit CQxFont(CConfigBase* file);

    int Save() override;
    FontProperty* GetFontItem(int id, int reserved) override;
    CFont* GetTipTitleFont(BOOL scaled) override { return Font(2018, scaled); }
    CFont* GetTipTextFont(BOOL scaled) override { return Font(2019, scaled); }
    // Shares id 2009 with GetTabTextFont, so both stand for the same record and a change to it
    // shows in both places.
    CFont* GetTabFont(BOOL scaled) override { return Font(2009, scaled); }
    CFont* GetTabTextFont(BOOL scaled) override { return Font(2009, scaled); }
    CFont* GetStatusBarDataFont(BOOL scaled) override { return Font(2008, scaled); }
    CFont* GetMarqueeFont(BOOL scaled) override { return Font(c_marquee, scaled); }
    CFont* GetQuoteHighlightFont(BOOL scaled) override { return Font(2005, scaled); }
    CFont* GetReportHeaderFont(BOOL scaled) override { return Font(2002, scaled); }
    CFont* GetReportNameFont(BOOL scaled) override { return Font(2003, scaled); }
    CFont* GetReportNameFont2(BOOL scaled) override { return Font(2044, scaled); }
    CFont* GetReportCodeFont(BOOL scaled) override { return Font(2004, scaled); }
    CFont* GetReportDynamicTextFont(BOOL scaled) override { return Font(2006, scaled); }
    CFont* GetReportFixedTextFont(BOOL scaled) override { return Font(2007, scaled); }
    CFont* GetRightFieldNameFont(BOOL scaled) override { return Font(2020, scaled); }
    CFont* GetRightDynamicTextFont(BOOL scaled) override { return Font(2024, scaled); }
    CFont* GetRightDetailNameFont(BOOL scaled) override { return Font(2021, scaled); }
    CFont* GetRightDetailCodeFont(BOOL scaled) override { return Font(2022, scaled); }
    CFont* GetRightFinanceTextFont(BOOL scaled) override { return Font(2023, scaled); }
    CFont* GetTickTimeColumnFont(BOOL scaled) override { return Font(2030, scaled); }
    CFont* GetLayerTabFont(BOOL scaled) override { return Font(2035, scaled); }
    CFont* GetDiagramTitleBoxFont(BOOL scaled) override { return Font(2036, scaled); }
    CFont* GetRightSpecialDynamicTextFont(BOOL scaled) override { return Font(2045, scaled); }
    CFont* GetF10ContentFont(BOOL scaled) override { return Font(2010, scaled); }
    CFont* GetTradeDiagramFont(BOOL scaled) override { return Font(2037, scaled); }
    CFont* GetKeyboardInputFont(BOOL scaled) override { return Font(2038, scaled); }
    CFont* GetKeyboardColumn1Font(BOOL scaled) override { return Font(2039, scaled); }
    CFont* GetKeyboardColumn2Font(BOOL scaled) override { return Font(2040, scaled); }
    CFont* GetKeyboardColumn3Font(BOOL scaled) override { return Font(2041, scaled); }
    int GetScaleMode() override { return m_scaleMode; }
    // Mode 1 gives 1.5, mode 2 gives 2.0 and every other value 1.0, so an unknown mode means no
    // enlargement. A size of 12 would become 18, 24 or stay 12.
    double GetScaleFactor() override { return m_scaleMode == 1 ? 1.5 : m_scaleMode == 2 ? 2.0 : 1.0; }
    int SetMarqueeFont(CFont* font) override;
    void SetScaleMode(int mode) override;
    void ClearCache() override;

private:
    static constexpr int c_marquee = 2034;

    // Holds its fonts by value, so a pointer to either one is good just as long as the record
    // lives.
    struct Record : FontProperty {
        CFont plain;
        CFont scaled;
    };

    CFont* Font(int id, BOOL scaled);
    void Scale(Record& record);

    // Held by pointer so that a record can move to m_retired without changing its address, which
    // keeps pointers to its fonts good.
    std::map<int, std::unique_ptr<Record>> m_records;
    std::vector<std::unique_ptr<Record>> m_retired;  // windows may still draw with them
    CFont m_fallback;
    // Has no initial value here, so the constructor must set it before GetScaleFactor reads it.
    int m_scaleMode;
};

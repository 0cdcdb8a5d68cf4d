/*
 * Hands out the program's fonts, either by number as a FontProperty or by the place where the text
 * is drawn, and keeps the scale mode that enlarges some of them. A FontProperty pairs the plain
 * font with its scaled one, and the getters named after a place take a BOOL that asks for the
 * scaled one. SetScaleMode changes the mode in memory, and Save makes it last.
 */
#pragma once

#include <cstdint>

#include "platform/Types.h"
#include "platform/text/CString.h"

class CFont;

struct FontProperty {
    // Narrower than the int that GetFontItem takes: a number above 32767 does not fit here.
    int16_t id = 0;
    CFont* font = nullptr;
    // Starts as null, so a caller needs `font` to fall back on.
    CFont* scaledFont = nullptr;  // only for the fonts that follow the scale mode
    CString name;
    int scaleMode = 0;
};

// Fonts by number. Every font belongs to the settings; an absent one answers the default font.
class IQxFont {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual FontProperty* GetFontItem(int id, int reserved = 0) = 0;
    virtual CFont* GetTipTitleFont(BOOL scaled) = 0;
    virtual CFont* GetTipTextFont(BOOL scaled) = 0;
    virtual CFont* GetTabFont(BOOL scaled) = 0;
    virtual CFont* GetTabTextFont(BOOL scaled) = 0;
    virtual CFont* GetStatusBarDataFont(BOOL scaled) = 0;
    virtual CFont* GetMarqueeFont(BOOL scaled) = 0;
    virtual CFont* GetQuoteHighlightFont(BOOL scaled) = 0;
    virtual CFont* GetReportHeaderFont(BOOL scaled) = 0;
    virtual CFont* GetReportNameFont(BOOL scaled) = 0;
    virtual CFont* GetReportNameFont2(BOOL scaled) = 0;
    virtual CFont* GetReportCodeFont(BOOL scaled) = 0;
    virtual CFont* GetReportDynamicTextFont(BOOL scaled) = 0;
    virtual CFont* GetReportFixedTextFont(BOOL scaled) = 0;
    virtual CFont* GetRightFieldNameFont(BOOL scaled) = 0;
    virtual CFont* GetRightDynamicTextFont(BOOL scaled) = 0;
    virtual CFont* GetRightDetailNameFont(BOOL scaled) = 0;
    virtual CFont* GetRightDetailCodeFont(BOOL scaled) = 0;
    virtual CFont* GetRightFinanceTextFont(BOOL scaled) = 0;
    virtual CFont* GetTickTimeColumnFont(BOOL scaled) = 0;
    virtual CFont* GetLayerTabFont(BOOL scaled) = 0;
    virtual CFont* GetDiagramTitleBoxFont(BOOL scaled) = 0;
    virtual CFont* GetRightSpecialDynamicTextFont(BOOL scaled) = 0;
    virtual CFont* GetF10ContentFont(BOOL scaled) = 0;
    virtual CFont* GetTradeDiagramFont(BOOL scaled) = 0;
    virtual CFont* GetKeyboardInputFont(BOOL scaled) = 0;
    virtual CFont* GetKeyboardColumn1Font(BOOL scaled) = 0;
    virtual CFont* GetKeyboardColumn2Font(BOOL scaled) = 0;
    virtual CFont* GetKeyboardColumn3Font(BOOL scaled) = 0;
    virtual int GetScaleMode() = 0;       // 0 normal, 1 medium, 2 large
    // Grows by a half with each mode: mode 1 gives 1 + 1 * 0.5 = 1.5, mode 2 gives 2.0.
    virtual double GetScaleFactor() = 0;  // 1.0, 1.5, 2.0
    virtual int SetMarqueeFont(CFont* font) = 0;
    virtual void SetScaleMode(int mode) = 0;  // kept by Save
    virtual void ClearCache() = 0;            // fonts handed out earlier stay valid

protected:
    // Protected and not virtual, so that a delete through the interface does not compile.
    ~IQxFont() = default;
};

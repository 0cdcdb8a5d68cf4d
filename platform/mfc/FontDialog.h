#pragma once

#include "platform/mfc/Wnd.h"

// CF_EFFECTS: with underline and strike-out.
constexpr DWORD CF_SCREENFONTS = 0x1, CF_INITTOLOGFONTSTRUCT = 0x40, CF_EFFECTS = 0x100;

// Asks for face, style and size of a font.
class CFontDialog {
public:
    static constexpr int c_faceId = 1136, c_styleId = 1137, c_sizeId = 1138;

    // After OK the chosen font is also written into `initial`.
    explicit CFontDialog(LOGFONT* initial = nullptr, DWORD flags = CF_EFFECTS | CF_SCREENFONTS, CDC* printer = nullptr,
                         CWnd* parent = nullptr);

    LOGFONT m_lf{};

    INT_PTR DoModal();
    void GetCurrentFont(LOGFONT* font) const { *font = m_lf; }
    CString GetFaceName() const { return m_lf.lfFaceName; }
    int GetSize() const;  // in tenths of a point

private:
    LOGFONT* m_initial;
    DWORD m_flags;
    CWnd* m_parent;
};

/*
 * Runs a modal colour chooser with a palette, a field of hue and saturation, a brightness strip
 * and three number fields. The window holds the choice twice, as m_color and as m_shade, and both
 * must change together. Clicks and drags go through Choose, which also refills the number fields;
 * typing goes through OnNumber, which leaves the fields alone. OnPaint draws the lot from these
 * two members, and CColorDialog takes the colour over only after OK.
 */
#include "platform/mfc/ColorDialog.h"

#include <cmath>

#include "platform/gdi/Picture.h"
#include "platform/mfc/CommonDialog.h"
#include "platform/mfc/Palette.h"

namespace {

constexpr int c_brightnessId = 702, c_sampleId = 709;
// The order matters: a field's index times 8 is the shift of its part within a COLORREF.
constexpr int c_partIds[] = {CColorDialog::c_redId, CColorDialog::c_greenId, CColorDialog::c_blueId};
constexpr DWORD c_number = ES_NUMBER | WS_BORDER | WS_TABSTOP;

// The hidden items only mark the places where the dialog itself paints.
constexpr DialogItem c_items[] = {
    {"Static", "基本颜色:", -1, 7, 7, 80, 8},
    {"Static", "", CColorDialog::c_paletteId, 6, 18, 128, 90, 0, 0, true},
    {"Static", "自定义颜色:", -1, 142, 7, 80, 8},
    {"Static", "", CColorDialog::c_rainbowId, 142, 19, 112, 86, 0, 0, true},
    {"Static", "", c_brightnessId, 260, 19, 11, 86, 0, 0, true},
    {"Static", "", c_sampleId, 7, 114, 126, 14, 0, 0, true},
    {"Static", "红:", -1, 142, 117, 13, 8},
    {"Edit", "", CColorDialog::c_redId, 156, 114, 25, 14, c_number},
    {"Static", "绿:", -1, 187, 117, 13, 8},
    {"Edit", "", CColorDialog::c_greenId, 201, 114, 25, 14, c_number},
    {"Static", "蓝:", -1, 232, 117, 13, 8},
    {"Edit", "", CColorDialog::c_blueId, 246, 114, 25, 14, c_number},
    {"Button", "确定", IDOK, 167, 138, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 221, 138, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"颜色", 0, 0, 278, 159, CCommonDialog::c_style | WS_CLIPCHILDREN, c_items};

// All from 0 to 1.
struct Shade {
    // The hue is a fraction of the full circle: 0 is red, 1/3 green, 2/3 blue, and 1 is red again.
    double hue, saturation, brightness;
};

// Each part is the brightness lowered by the saturation, as far as the hue lies away from that
// part. For hue 1/3 with the rest at 1, `at` is 1 for red, 5 for green and 3 for blue; the clamped
// values are 1, 0 and 1, which gives RGB(0, 255, 0).
COLORREF ColorOf(const Shade& shade) {
    const auto part = [&](int turn) {
        const double at = std::fmod(turn + shade.hue * 6, 6);
        return static_cast<int>(
            std::lround(255 * shade.brightness * (1 - shade.saturation * std::clamp(min(at, 4 - at), 0.0, 1.0))));
    };
    return RGB(part(5), part(3), part(1));
}

Shade ShadeOf(COLORREF color) {
    const double r = GetRValue(color), g = GetGValue(color), b = GetBValue(color);
    const double most = max({r, g, b}), span = most - min({r, g, b});
    // Greys have no hue, and this return also keeps the divisions below from a zero span and, for
    // black, a zero maximum.
    if (span == 0)
        return {0, 0, most / 255};
    // The 6 keeps the sum positive where blue exceeds green, as fmod keeps the sign: -0.5 becomes
    // 5.5, a hue of about 0.92.
    const double turn = most == r ? (g - b) / span + 6 : most == g ? (b - r) / span + 2 : (r - g) / span + 4;
    return {std::fmod(turn, 6) / 6, span / most, most / 255};
}

// `shade` gives the colour of a place, counted from 0 to 1 in both directions.
template <class Function>
void DrawField(CDC& dc, const CRect& area, Function shade) {
    // Filled in memory and shown in one go. The area must be at least two pixels wide and high,
    // since the last pixel counts as exactly 1 and the size less one is the divisor.
    const CxImage picture(area.Width(), area.Height());
    gdi::Pixels& pixels = *picture.Pixels();
    for (int y = 0; y < area.Height(); ++y) {
        for (int x = 0; x < area.Width(); ++x)
            pixels.Row(y)[x] = gdi::PixelFromColor(ColorOf(shade(x / (area.Width() - 1.0), y / (area.Height() - 1.0))));
    }
    picture.Draw(dc, area.left, area.top);
}

// A black ring around a white one can be seen upon light and dark colours alike.
void DrawMark(CDC& dc, CRect rect) {
    dc.Draw3dRect(rect, RGB(0, 0, 0), RGB(0, 0, 0));
    rect.DeflateRect(1, 1);
    dc.Draw3dRect(rect, RGB(255, 255, 255), RGB(255, 255, 255));
}

class CColorWindow : public CCommonDialog {
public:
    // The high byte is cut off, so only the three colour parts are kept.
    CColorWindow(COLORREF color, CWnd* parent) : CCommonDialog(c_dialog, parent), m_color(color & 0xFFFFFF) {}

    COLORREF m_color;

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT, CPoint) { ReleaseCapture(); }
    afx_msg void OnNumber(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    CRect PlaceOf(int id) const;
    void Choose(COLORREF color, const Shade& shade);

    Shade m_shade{};  // kept, for black and grey have no hue
    // Id of the field last pressed. It stays set after the button is released; the capture tells
    // whether a drag is still going on.
    int m_dragged = 0;
    // Set while Choose writes the fields. Each write sends EN_CHANGE at once, and OnNumber would
    // otherwise work out a colour from half-filled fields and lose the kept hue.
    bool m_isFilling = false;
};

BEGIN_MESSAGE_MAP(CColorWindow, CCommonDialog)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_CONTROL_RANGE(EN_CHANGE, CColorDialog::c_redId, CColorDialog::c_blueId, OnNumber)
END_MESSAGE_MAP()

BOOL CColorWindow::OnInitDialog() {
    for (const int id : c_partIds)
        SendDlgItemMessage(id, EM_LIMITTEXT, 3);
    Choose(m_color, ShadeOf(m_color));
    return TRUE;
}

// Measured from the hidden item each time, so the painting follows the size that the dialog's
// units have on this screen.
CRect CColorWindow::PlaceOf(int id) const {
    CRect place;
    GetDlgItem(id)->GetWindowRect(&place);
    ScreenToClient(&place);
    return place;
}

// The caller passes the shade as well because it cannot always be won back from the colour: at
// brightness 0 every hue gives black.
void CColorWindow::Choose(COLORREF color, const Shade& shade) {
    m_color = color;
    m_shade = shade;
    m_isFilling = true;
    for (int part = 0; part < 3; ++part)
        SetDlgItemInt(c_partIds[part], color >> 8 * part & 0xFF);
    m_isFilling = false;
    Invalidate();
}

void CColorWindow::OnNumber(UINT) {
    if (m_isFilling)
        return;
    // An empty field counts as 0 and 300 as 255. The field itself is not rewritten, which would
    // disturb the typing.
    const auto part = [this](int index) { return static_cast<int>(min(GetDlgItemInt(c_partIds[index]), 255u)); };
    m_color = RGB(part(0), part(1), part(2));
    m_shade = ShadeOf(m_color);
    Invalidate();
}

void CColorWindow::OnLButtonDown(UINT keys, CPoint point) {
    if (const COLORREF color = palette::ColorAt(PlaceOf(CColorDialog::c_paletteId), point); color != CLR_INVALID)
        return Choose(color, ShadeOf(color));
    for (const int id : {CColorDialog::c_rainbowId, c_brightnessId}) {
        if (!PlaceOf(id).PtInRect(point))
            continue;
        m_dragged = id;
        // The capture must be set before OnMouseMove is called, as that does nothing without it.
        // The call makes a plain click choose too.
        SetCapture();
        OnMouseMove(keys, point);
    }
}

void CColorWindow::OnMouseMove(UINT, CPoint point) {
    if (GetCapture() != this || !m_dragged)
        return;
    const CRect area = PlaceOf(m_dragged);
    // Clamped, so a drag that leaves the field goes on along its edge.
    const double x = std::clamp((point.x - area.left) / (area.Width() - 1.0), 0.0, 1.0);
    const double y = std::clamp((point.y - area.top) / (area.Height() - 1.0), 0.0, 1.0);
    // Choosing a hue while the brightness is 0 lifts it to 1, or the result would stay black
    // wherever one clicked.
    const Shade shade = m_dragged == c_brightnessId ? Shade{m_shade.hue, m_shade.saturation, 1 - y}
                                                    : Shade{x, 1 - y, m_shade.brightness > 0 ? m_shade.brightness : 1};
    Choose(ColorOf(shade), shade);
}

void CColorWindow::OnPaint() {
    CPaintDC dc(this);
    palette::Draw(dc, PlaceOf(CColorDialog::c_paletteId), m_color);

    const CRect rainbow = PlaceOf(CColorDialog::c_rainbowId);
    DrawField(dc, rainbow, [](double x, double y) { return Shade{x, 1 - y, 1}; });
    const int x = rainbow.left + static_cast<int>(m_shade.hue * (rainbow.Width() - 1));
    const int y = rainbow.bottom - 1 - static_cast<int>(m_shade.saturation * (rainbow.Height() - 1));
    DrawMark(dc, {x - 4, y - 4, x + 5, y + 5});

    const CRect strip = PlaceOf(c_brightnessId);
    DrawField(dc, strip, [this](double, double down) { return Shade{m_shade.hue, m_shade.saturation, 1 - down}; });
    // Full brightness is at the top. In a strip 101 pixels high, 0.5 puts the mark 50 pixels above
    // the last row.
    const int level = strip.bottom - 1 - static_cast<int>(m_shade.brightness * (strip.Height() - 1));
    DrawMark(dc, {strip.left - 2, level - 2, strip.right + 2, level + 3});

    dc.FillSolidRect(PlaceOf(c_sampleId), m_color);
    dc.Draw3dRect(PlaceOf(c_sampleId), GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
}

}  // namespace

INT_PTR CColorDialog::DoModal() {
    CColorWindow window(m_color, m_parent);
    const INT_PTR result = window.DoModal();
    if (result == IDOK)
        m_color = window.m_color;
    return result;
}

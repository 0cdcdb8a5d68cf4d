/*
 * Shows a modal window for choosing face, style, size and effects of a font, with a sample.
 * CFontDialog hands its LOGFONT to a CFontWindow, which fills its lists from it. Each change goes
 * to OnChange, which builds m_chosen anew from the first font and the controls and has the sample
 * redrawn. DoModal copies m_chosen back only after IDOK.
 */
#include "platform/mfc/FontDialog.h"

#include <cstdlib>
#include <string>

#include "platform/mfc/CommonDialog.h"
#include "platform/mfc/Controls.h"
#include "platform/system/Machine.h"
#include "platform/text/Gbk.h"

namespace {

// The message map treats the two check boxes as a range, so their ids have to stay neighbours,
// with strike-out the lower one.
constexpr int c_strikeOutId = 1040, c_underlineId = 1041, c_sampleId = 1092;
constexpr DWORD c_list = LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | WS_BORDER | WS_VSCROLL | WS_TABSTOP;

constexpr DialogItem c_items[] = {
    {"Static", "字体(&F):", -1, 7, 7, 100, 8},
    {"ListBox", "", CFontDialog::c_faceId, 7, 18, 100, 78, c_list},
    {"Static", "字形(&Y):", -1, 113, 7, 60, 8},
    {"ListBox", "", CFontDialog::c_styleId, 113, 18, 60, 78, c_list},
    {"Static", "大小(&S):", -1, 179, 7, 44, 8},
    {"ListBox", "", CFontDialog::c_sizeId, 179, 18, 44, 78, c_list},
    {"Button", "删除线(&K)", c_strikeOutId, 7, 106, 56, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Button", "下划线(&U)", c_underlineId, 7, 122, 56, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "", c_sampleId, 70, 102, 153, 36, SS_OWNERDRAW},
    {"Button", "确定", IDOK, 119, 145, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 173, 145, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"字体", 0, 0, 230, 166, CCommonDialog::c_style, c_items};

// One of each kind that is drawn differently.
constexpr const char* c_faces[] = {"宋体", "微软雅黑", "Courier New"};
constexpr const char* c_styles[] = {"常规", "粗体", "斜体", "粗斜体"};
// Bits of the row in c_styles: 0 is regular, 1 bold, 2 italic and 3 both. Reordering the styles
// would break this.
constexpr int c_bold = 1, c_italic = 2;
constexpr int c_sizes[] = {9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36};

// Converts pixels at 96 per inch to points, with the sign ignored: -16 gives 12. Height 0 means no
// size was given and counts as 9 points.
int PointsOf(const LOGFONT& font) {
    return font.lfHeight ? MulDiv(std::abs(font.lfHeight), 72, 96) : 9;
}

class CFontWindow : public CCommonDialog {
public:
    CFontWindow(const LOGFONT& font, bool hasEffects, CWnd* parent)
        : CCommonDialog(c_dialog, parent), m_first(font), m_hasEffects(hasEffects) {}

    LOGFONT m_chosen{};

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnChange(UINT id);
    afx_msg void OnDrawItem(int id, DRAWITEMSTRUCT* item);
    DECLARE_MESSAGE_MAP()

private:
    const LOGFONT m_first;
    const bool m_hasEffects;
    CListBox m_faces, m_styles, m_sizes;
};

BEGIN_MESSAGE_MAP(CFontWindow, CCommonDialog)
ON_CONTROL_RANGE(LBN_SELCHANGE, CFontDialog::c_faceId, CFontDialog::c_sizeId, OnChange)
ON_COMMAND_RANGE(c_strikeOutId, c_underlineId, OnChange)
ON_WM_DRAWITEM()
END_MESSAGE_MAP()

BOOL CFontWindow::OnInitDialog() {
    m_faces.SubclassDlgItem(CFontDialog::c_faceId, this);
    m_styles.SubclassDlgItem(CFontDialog::c_styleId, this);
    m_sizes.SubclassDlgItem(CFontDialog::c_sizeId, this);
    for (const char* face : c_faces)
        m_faces.AddString(face);
    const int known = m_first.lfFaceName[0] ? m_faces.FindStringExact(-1, m_first.lfFaceName) : 0;
    // A face outside the list is added at the end and selected, so that the dialog does not
    // replace it unasked.
    m_faces.SetCurSel(known >= 0 ? known : m_faces.AddString(m_first.lfFaceName));

    for (const char* style : c_styles)
        m_styles.AddString(style);
    m_styles.SetCurSel((m_first.lfWeight >= FW_SEMIBOLD ? c_bold : 0) | (m_first.lfItalic ? c_italic : 0));

    for (const int size : c_sizes)
        m_sizes.AddString(std::to_string(size).c_str());
    const int points = PointsOf(m_first);
    // c_sizes has to stay sorted for both searches. For 13 points the place is 4, where 14 stands,
    // and 13 is inserted before it; for 12 the place is 3 and nothing is inserted.
    const auto place = static_cast<int>(std::ranges::lower_bound(c_sizes, points) - c_sizes);
    if (!std::ranges::binary_search(c_sizes, points))
        m_sizes.InsertString(place, std::to_string(points).c_str());
    m_sizes.SetCurSel(place);

    CheckDlgButton(c_strikeOutId, m_first.lfStrikeOut != 0);
    CheckDlgButton(c_underlineId, m_first.lfUnderline != 0);
    for (const int id : {c_strikeOutId, c_underlineId})
        GetDlgItem(id)->EnableWindow(m_hasEffects);
    // Fills m_chosen from the selections just made, so that OK without any change returns a
    // complete font and the sample has one to draw.
    OnChange(0);
    return TRUE;
}

void CFontWindow::OnChange(UINT) {
    CString face, size;
    m_faces.GetText(m_faces.GetCurSel(), face);
    m_sizes.GetText(m_sizes.GetCurSel(), size);
    // Starting from the first font keeps the fields that have no control here, and a size changed
    // and then set back regains its exact height.
    m_chosen = m_first;
    text::Copy(m_chosen.lfFaceName, face.GetString());
    // Points are coarser than pixels: a size that was not touched stays as it was.
    if (const int points = std::atoi(size); points != PointsOf(m_first) || !m_first.lfHeight) {
        // A negative height measures the characters without internal leading: 12 points give -16.
        // A height of -18 shows as 14 points, which would come back as -19, hence the condition.
        // Width 0 lets the system choose one that fits the new height.
        m_chosen.lfHeight = -MulDiv(points, 96, 72);
        m_chosen.lfWidth = 0;
    }
    m_chosen.lfWeight = m_styles.GetCurSel() & c_bold ? FW_BOLD : FW_NORMAL;
    m_chosen.lfItalic = (m_styles.GetCurSel() & c_italic) != 0;
    m_chosen.lfStrikeOut = IsDlgButtonChecked(c_strikeOutId) != 0;
    m_chosen.lfUnderline = IsDlgButtonChecked(c_underlineId) != 0;
    GetDlgItem(c_sampleId)->Invalidate();
}

void CFontWindow::OnDrawItem(int id, DRAWITEMSTRUCT* item) {
    if (id != c_sampleId)
        return CCommonDialog::OnDrawItem(id, item);
    CDC& dc = *CDC::FromHandle(item->hDC);
    dc.FillSolidRect(&item->rcItem, GetSysColor(COLOR_WINDOW));
    dc.Draw3dRect(&item->rcItem, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
    CFont font;
    font.CreateFontIndirect(&m_chosen);
    CFont* before = dc.SelectObject(&font);
    dc.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    dc.DrawText("中文 AaBb 123", &item->rcItem, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    // The font must leave the device context before its destructor runs at the end of this method.
    dc.SelectObject(before);
}

}  // namespace

CFontDialog::CFontDialog(LOGFONT* initial, DWORD flags, CDC*, CWnd* parent)
    : m_lf(initial ? *initial : LOGFONT{}), m_initial(initial), m_flags(flags), m_parent(parent) {}

INT_PTR CFontDialog::DoModal() {
    CFontWindow window(m_lf, m_flags & CF_EFFECTS, m_parent);
    const INT_PTR result = window.DoModal();
    if (result != IDOK)
        return result;
    // On any other result the method has already returned, so both m_lf and the caller's font stay
    // unchanged. The caller's LOGFONT has to live until this call ends.
    m_lf = window.m_chosen;
    if (m_initial)
        *m_initial = m_lf;
    return IDOK;
}

int CFontDialog::GetSize() const {
    return 10 * PointsOf(m_lf);
}

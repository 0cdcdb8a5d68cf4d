#include "controls/GridCell.h"

#include <cstring>

#include "controls/GridCtrl.h"
#include "controls/cells/InPlaceEditors.h"
#include "controls/small/Common.h"

IMPLEMENT_DYNCREATE(CGridCell, CGridCellBase)
IMPLEMENT_DYNCREATE(CGridDefaultCell, CGridCell)

static InPlaceEditor* EditorOf(HWND window) {
    return window ? dynamic_cast<InPlaceEditor*>(CWnd::FromHandlePermanent(window)) : nullptr;
}

CGridCell::~CGridCell() {
    if (InPlaceEditor* editor = EditorOf(m_editor))
        editor->Close();
}

void CGridCell::Reset() {
    CGridCellBase::Reset();
    m_own = {};
    m_font.reset();
    m_editor = nullptr;
}

void CGridCell::SetFont(const LOGFONT* font) {
    if (!font)
        m_font.reset();
    else if (!m_font || std::memcmp(font, &m_font->record, sizeof *font) != 0)
        m_font.reset(new OwnFont{*font, {}});
}

DWORD CGridCell::GetFormat() const {
    if (m_own.format != c_default)
        return m_own.format;
    return GetDefaultCell() ? GetDefaultCell()->GetFormat() : 0;
}

UINT CGridCell::GetMargin() const {
    if (m_own.margin != c_default)
        return m_own.margin;
    return GetDefaultCell() ? GetDefaultCell()->GetMargin() : 0;
}

const LOGFONT* CGridCell::GetFont() const {
    if (m_font)
        return &m_font->record;
    return GetDefaultCell() ? GetDefaultCell()->GetFont() : nullptr;
}

CFont* CGridCell::GetFontObject() const {
    if (!m_font)
        return GetDefaultCell() ? GetDefaultCell()->GetFontObject() : nullptr;
    if (!m_font->object.m_hObject)
        m_font->object.CreateFontIndirect(&m_font->record);
    return &m_font->object;
}

CWnd* CGridCell::CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) {
    const DWORD style = GetFormat() & DT_RIGHT ? ES_RIGHT : GetFormat() & DT_CENTER ? ES_CENTER : 0;
    return new CInPlaceEdit(GetGrid(), rect, style, id, row, col, GetText(), key);
}

BOOL CGridCell::Edit(int row, int col, CRect rect, CPoint, UINT id, UINT key) {
    if (IsEditing()) {
        if (key != VK_LBUTTON)
            ::SendMessage(m_editor, WM_CHAR, key, 0);
        return TRUE;
    }
    CWnd* editor = CreateEditor(row, col, rect, id, key);
    m_editor = editor->m_hWnd;
    if (!m_editor)
        delete editor;
    return TRUE;
}

void CGridCell::EndEdit() {
    if (InPlaceEditor* editor = EditorOf(m_editor))
        editor->EndEdit();
}

CGridDefaultCell::CGridDefaultCell() {
    SetFormat(DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    NONCLIENTMETRICS metrics{};
    metrics.cbSize = sizeof metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    CGridDefaultCell::SetFont(&metrics.lfMessageFont);
}

void CGridDefaultCell::SetFont(const LOGFONT* font) {
    if (!font)
        return;
    CGridCell::SetFont(font);
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    const controls::SavedDC saved(dc);
    dc.SelectObject(GetFontObject());
    SetMargin(dc.GetTextExtent(" ").cx / 2);
    const CSize sample = dc.GetTextExtent(" XXXXXXXXXXXX ");
    m_width = sample.cx;
    m_height = sample.cy * 3 / 2;
}

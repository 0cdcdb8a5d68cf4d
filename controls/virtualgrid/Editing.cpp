// The grid's side of editing: when the editor opens, hands its text over and closes.
#include "controls/virtualgrid/Common.h"

using namespace controls;
using namespace vgrid;

CVGridEdit* CVirtualGridCtrl::CreateEdit(const CRuntimeClass* type) {
    const bool isEditor = type && type->m_pfnCreateObject && type->IsDerivedFrom(RUNTIME_CLASS(CVGridEdit));
    return isEditor ? static_cast<CVGridEdit*>(type->CreateObject()) : new CVGridEdit;
}

bool CVirtualGridCtrl::EditCanShow(Cell) {
    return m_hWnd && GetColumnCount() > GetFixedCount() && GetRowCount() > 0 && m_allowEdit &&
           (m_alwaysEdit || IsActiveControl());
}

void CVirtualGridCtrl::UpdateEdit(bool show) {
    if (!EditCanShow(m_cellFocused) || !IsCellValid(m_cellFocused, true, true)) {
        UpdateEditText();
        return HideEdit();
    }
    if (!GetEditing() || m_editCell != m_cellFocused) {
        show = show || (m_edit && (m_editing || m_alwaysEdit));
        HideEdit();
        ValidateEdit();
        DoUpdateEdit();
    }
    if (show)
        m_edit->Show();
}

void CVirtualGridCtrl::ValidateEdit() {
    const CRuntimeClass* type = GetEditClass(m_cellFocused);
    if (m_edit && m_edit->GetRuntimeClass() == (type ? type : RUNTIME_CLASS(CVGridEdit)))
        return;
    m_edit.reset(CreateEdit(type));
    m_edit->SetGrid(this);
}

void CVirtualGridCtrl::DoUpdateEdit() {
    if (!m_edit->m_hWnd) {
        m_edit->Create(WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | ES_AUTOHSCROLL | ES_NOHIDESEL, CRect(0, 0, 0, 0),
                       this, 0);
        m_edit->SetFont(&m_font);
    }
    m_editCell = m_cellFocused;
    m_edit->UpdateContents();
    m_edit->UpdateStyle();
}

void CVirtualGridCtrl::HideEdit() {
    if (!m_edit || !m_edit->m_hWnd)
        return;
    m_editCell = {-1, -1};
    m_edit->Hide();
}

// An editor that has the focus keeps it: it may hold half of a Chinese character.
void CVirtualGridCtrl::OpenEdit() {
    m_titleTip.Hide();
    if (m_allowEdit && ((m_edit && m_edit->HasFocusWithin()) || AcquireFocus()))
        ShowEdit();
    ChangeEditMode();
}

void CVirtualGridCtrl::EndEdit() {
    m_titleTip.Hide();
    if (m_editing) {
        UpdateEditText();
        if (!m_alwaysEdit)
            HideEdit();
    }
    ChangeEditMode();
}

void CVirtualGridCtrl::SetEditing(bool on) {
    if (on)
        OpenEdit();
    else
        EndEdit();
}

// Sent, not posted: the second byte of a Chinese character is in the queue already.
void CVirtualGridCtrl::ShowEditChar(UINT character) {
    OpenEdit();
    if (GetEditing())
        m_edit->SendMessage(WM_CHAR, character);
}

void CVirtualGridCtrl::SetEditDropDown(bool on) {
    OpenEdit();
    if (!GetEditing())
        return;
    if (on)
        m_edit->DropDown();
    else
        m_edit->CloseUp(false);
}

// The owner may show a box or change the rows while it takes the text, and both lead here again.
void CVirtualGridCtrl::UpdateEditText() {
    const Cell cell = m_editCell;
    if (m_readOnly || m_isCommitting || !GetEditing() || !IsCellValid(cell, true, false) || IsCellReadOnly(cell))
        return;
    const Raised committing(m_isCommitting);
    try {
        CString text = TextOf(*m_edit);
        SetEditText(cell, text);
        if (m_editCell == cell)
            m_edit->SetWindowText(text);
    } catch (...) {
        MakeCellVisible(m_cellFocused, false);
        if (m_editing)
            m_edit->SetFocus();
    }
}

void CVirtualGridCtrl::UpdateEditContents(bool keepText) {
    if (!GetEditing())
        return;
    const CString typed = TextOf(*m_edit);
    HideEdit();
    UpdateEdit(true);
    if (keepText)
        m_edit->SetWindowText(typed);
}

void CVirtualGridCtrl::CancelEdit() {
    if (m_editing && m_alwaysEdit)
        UpdateEditContents(false);
    else if (m_editing)
        HideEdit();
}

// Posted when the editor loses the focus; by now it may have it again, for another cell.
void CVirtualGridCtrl::OnExit() {
    if (!m_cancelOnExit || !GetEditing() || m_edit->HasFocusWithin())
        return;
    EndEdit();
    InvalidateGrid();
}

void CVirtualGridCtrl::SetAllowEdit(bool on) {
    if (!Store(m_allowEdit, on))
        return;
    if (on) {
        SetRowSelect(false);
    } else {
        m_alwaysEdit = false;
        HideEdit();
    }
    ChangeEditing();
}

void CVirtualGridCtrl::SetAlwaysEdit(bool on) {
    if (!Store(m_alwaysEdit, on))
        return;
    if (!on)
        return HideEdit();
    SetAllowEdit(true);
    OpenEdit();
}

void CVirtualGridCtrl::SetReadOnly(bool on) {
    if (Store(m_readOnly, on))
        UpdateEditContents(true);
}

/*
 * Gives dialogs shared style sets for buttons, edits and lists, and two helpers that read and set
 * the selected row of a list control.
 */
#pragma once

#include "helpers/window/PlainDialog.h"

// What the dialogs of this module share.
constexpr DWORD c_button = BS_PUSHBUTTON | WS_TABSTOP, c_defaultButton = BS_DEFPUSHBUTTON | WS_TABSTOP;
constexpr DWORD c_lineEdit = ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP;
constexpr DWORD c_listView = LVS_REPORT | LVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP;
constexpr DWORD c_choiceList = c_listView | LVS_SINGLESEL | LVS_NOCOLUMNHEADER;

constexpr UINT c_attentionText = 4410;

inline int SelectedRow(const CListCtrl& list) {  // -1: none
    return list.GetNextItem(-1, LVNI_SELECTED);
}

inline void SelectRow(CListCtrl& list, int row) {
    if (row < 0 || row >= list.GetItemCount())
        return;
    // Both bits stand in the state and in the mask, because only bits named in the mask are
    // changed.
    list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list.EnsureVisible(row, FALSE);
}

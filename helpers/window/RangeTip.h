/*
 * Shows a tooltip at a fixed place below a field, making its window anew for each message and
 * destroying it in Hide.
 */
#pragma once

#include "platform/mfc/CommonControls.h"

// Says below a number's field which numbers it takes, when it has refused a digit.
class CRangeTip {
public:
    void Show(CWnd& field, double min, double max, int decimals) {
        Hide();
        CString text;
        // With %.15g a limit of 100 appears without trailing zeros. The format for whole numbers
        // leaves the last argument unread.
        text.Format(decimals > 0 ? "请输入%.15g至%.15g的数，最多%d位小数" : "请输入%.15g至%.15g的整数", min, max,
                    decimals);
        CRect place;
        field.GetWindowRect(&place);
        TOOLINFO tool{sizeof tool, TTF_ABSOLUTE, field.m_hWnd, 1, {}, nullptr, text.GetBuffer(), 0};
        m_tip.Create(&field, TTS_ALWAYSTIP | TTS_NOPREFIX);
        m_tip.SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
        m_tip.SendMessage(TTM_TRACKPOSITION, 0, MAKELPARAM(place.left, place.bottom + 2));
        m_tip.SendMessage(TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
    }

    void Hide() {
        // Hide may come before any Show, or twice.
        if (m_tip.GetSafeHwnd())
            m_tip.DestroyWindow();
    }

private:
    CToolTipCtrl m_tip;
};

#pragma once

#include "outside/sharedon/TimeHelper.h"
#include "platform/mfc/CommonControls.h"

// A field for a date or a time of the market: "今天" in its calendar is the servers' day, not the computer's.
class CDateField : public CDateTimeCtrl {
protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == DTN_DROPDOWN) {
            SYSTEMTIME today;
            CTime(TimeHelper::getMillisecondTime(TimeHelper::getServerDateTime()) / 1000).GetAsSystemTime(today);
            ::SendMessage(reinterpret_cast<HWND>(SendMessage(DTM_GETMONTHCAL)), MCM_SETTODAY, 0, LPARAM(&today));
        }
        return CDateTimeCtrl::OnChildNotify(message, wParam, lParam, result);
    }
};

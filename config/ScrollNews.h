/*
 * Declares how the status bar and news bar settings are read and how part of them is changed, with
 * no code or state of its own. Values come back as results or through out parameters. Lists travel
 * as flat string arrays with a fixed number of strings per entry.
 */
#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

struct StatusNumber {  // how the status bar shows an amount or a volume
    // Until something fills the struct, -1 tells that decimal and ltoa were not set, which a real
    // 0 could not.
    int decimal = -1;
    int ltoa = -1;
    int value = 0;
};

// The status bar and the scrolling news bar.
class IQxScrollNews {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetShowIndex() = 0;
    virtual int GetRedGreen() = 0;
    virtual int GetShortWizard() = 0;
    virtual int GetAlter() = 0;
    virtual int GetShowKeyBoard() = 0;
    virtual int GetShowTwoIndex() = 0;
    virtual int GetShowThirdIndex() = 0;
    virtual int GetShowFourthIndex() = 0;
    virtual int GetOpenIndexSetting() = 0;
    virtual int GetShowIndexCheckBox() = 0;
    virtual int GetScrollFixed() = 0;
    virtual int GetScrollMultiLine() = 0;
    virtual int GetShowScrollAlone() = 0;
    virtual int GetIndexPanelLeftOffset() = 0;
    virtual CString* GetStatusName(CString* out) = 0;
    virtual int GetStatusScrollSpeed() = 0;            // seconds
    // Entry n has its code at index 2n and its new name at 2n + 1.
    virtual int GetStockNames(CStringArray* out) = 0;  // code, newName for each
    virtual int GetUpDownRate() = 0;
    virtual bool GetTotal(StatusNumber* out) = 0;
    virtual int GetShowNewPrice() = 0;
    virtual int GetUpDown() = 0;
    virtual bool GetTotalCount(StatusNumber* out) = 0;
    virtual int GetIndexWidth() = 0;
    // The unit differs from GetStatusScrollSpeed: 2 means two seconds there and two milliseconds
    // here.
    virtual int GetScrollSpeed() = 0;  // milliseconds
    virtual int GetScrollDirection() = 0;
    virtual int GetHorizonScrollWay() = 0;
    virtual int GetVerticalScrollWay() = 0;
    virtual int GetClickWay() = 0;
    // Item n starts at index 3n, so the url of the second item is at 5.
    virtual void GetDynamicNews(CStringArray* out) = 0;  // Title, Content, url for each
    virtual int GetFirstListCodes(CStringArray* out) = 0;
    virtual int GetSecondListCodes(CStringArray* out) = 0;
    virtual int GetThirdListCodes(CStringArray* out) = 0;
    virtual int GetFourthListCodes(CStringArray* out) = 0;
    virtual int GetCommStatusSiteDisplay() = 0;
    virtual int SetShowThirdIndex(int value) = 0;
    virtual int SetShowFourthIndex(int value) = 0;
    virtual int SetScrollFixed(int value) = 0;
    virtual int SetScrollMultiLine(int value) = 0;
    virtual int SetStatusScrollSpeed(int value) = 0;
    virtual int SetScrollSpeed(int value) = 0;
    virtual int SetScrollDirection(int value) = 0;
    virtual int SetHorizonScrollWay(int value) = 0;
    virtual int SetVerticalScrollWay(int value) = 0;
    virtual int SetClickWay(int value) = 0;
    virtual int SetFirstListCodes(CStringArray* pairs) = 0;  // code, code type for each
    virtual int SetSecondListCodes(CStringArray* pairs) = 0;
    virtual int SetThirdListCodes(CStringArray* pairs) = 0;
    virtual int SetFourthListCodes(CStringArray* pairs) = 0;
    virtual int GetDateTimeMode() = 0;  // 0 the servers' time, else none

protected:
    // Protected and not virtual: nobody can delete the object through this interface.
    ~IQxScrollNews() = default;
};

#pragma once

#include <vector>

#include "platform/text/CString.h"

// A button as the settings and the diagrams describe it.
class CToolBarButton {
public:
    enum eBtnStyle { button = 1, dropDown = 2, separator = 3, rollingImage = 4 };

    virtual ~CToolBarButton() = default;

    int kind = button;
    CString id, caption, action;
    CString img, imgOver, imgDown, imgDisable;
    CString imgNewMsg, imgOverNewMsg, imgDownNewMsg, imgDisableNewMsg;  // while it signals something new
    CString type, url, option, name, module_id;
    int group = 0;  // equal neighbours belong together
    CString imgActive, imgDropDown, imgOverDropDown, imgActiveDropDown, imgDownDropDown, imgDisableDropDown;
    CString attach;
    std::vector<CString> params;  // entries of a drop-down
    int enable = 1;
};

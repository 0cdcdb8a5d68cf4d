#pragma once

#include "helpers/window/PageDialog.h"

// What a page of the client opens in front of it.
class CDlgBrowser1 : public CModalPageDialog {
public:
    explicit CDlgBrowser1(CWnd* parent = nullptr) : CDlgBrowser1("modelset", parent) {}
    CDlgBrowser1(const CString& skinName, CWnd* parent) : CModalPageDialog(4007, parent), m_skinName(skinName) {}

private:
    void Place() override;

    const CString m_skinName;
};

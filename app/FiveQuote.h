#pragma once

#include <map>
#include <memory>
#include <string>

#include "app/FiveQuoteWnd.h"

// When and where the five-level quote window floats over the main frame.
class CFiveQuote {
public:
    bool Create(CWnd* frame);
    void OpenAt(int x, int y);  // the user wants it again; others show it
    void SetSize(int cx, int cy);
    void SetPos(int x, int y);
    void SetViewName(const CString& view) { m_view = view; }
    void SetViewFlag(const CString& view, int flag);
    void Show();  // when the view of that name wants it and the user did not close it
    void Hide();
    void Close();
    bool IsVisible() const { return m_window && m_window->IsWindowVisible(); }

    void SetPreClose(int price);
    void SetFieldText(int field, const CString& text);

private:
    std::unique_ptr<CDlgNewFiveQuote> m_window;
    bool m_isClosedByUser = false;
    CString m_view = "FenShiChart";
    std::map<std::string, int> m_viewFlags{
        {"FenShiChart", 1}, {"TechAnalysis", 1}, {"F10Info", 1}, {"DealDetail", 1}, {"PriceBook", 1}};
};

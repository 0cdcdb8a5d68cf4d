#pragma once

#include <functional>

#include "platform/mfc/Controls.h"
#include "platform/mfc/GdiObjects.h"

// The box in which a text is written on the chart. It grows with the text.
class CStringEdit : public CEdit {
public:
    static constexpr UINT c_id = 2000;

    explicit CStringEdit(std::function<void()> ended) : m_ended(std::move(ended)) {}
    ~CStringEdit() override { Close(); }

    static bool EndsEditing(UINT key) { return key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE; }
    void Open(HWND chart, CPoint corner, const CString& text);
    void Close();
    const CString& GetValue() const { return m_value; }  // also after it is closed
    void SetValue(const CString& text);
    BOOL PreTranslateMessage(MSG* message) override;

private:
    afx_msg HBRUSH CtlColor(CDC* dc, UINT kind);
    afx_msg void OnEnChange();
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()

    const std::function<void()> m_ended;
    CString m_value;
};

#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/Wnd.h"

namespace TreePropSheet {

// What lies behind the pages of a tree sheet: a caption band, and a message where there is no page.
class WIDGETRA_API CPropPageFrame {
public:
    virtual ~CPropPageFrame() = default;

    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) = 0;
    virtual CWnd* GetWnd() = 0;
    virtual void ShowCaption(BOOL show);
    virtual void SetCaptionHeight(int height);
    virtual void SetCaption(LPCTSTR text, HICON icon = nullptr);
    virtual void SetMsgText(LPCTSTR text);
    virtual void SetMsgFormat(DWORD format);

    BOOL GetShowCaption() const { return m_showsCaption; }
    int GetCaptionHeight() const { return m_captionHeight; }
    CString GetCaption(HICON* icon = nullptr) const;
    CString GetMsgText() const { return m_message; }
    DWORD GetMsgFormat() const { return m_messageFormat; }

protected:
    virtual void Draw(CDC* dc);
    virtual CRect CalcMsgArea();
    virtual void DrawMsg(CDC* dc, CRect rect, LPCTSTR text, DWORD format);
    virtual CRect CalcCaptionArea();
    virtual void DrawCaption(CDC*, CRect, LPCTSTR, HICON) {}
    void SafeUpdateWindow(const RECT* rect = nullptr);

private:
    BOOL m_showsCaption = FALSE;
    int m_captionHeight = 0;
    CString m_caption;
    HICON m_icon = nullptr;
    CString m_message;
    DWORD m_messageFormat = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
};

class WIDGETRA_API CPropPageFrameDefault : public CWnd, public CPropPageFrame {
public:
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) override;
    CWnd* GetWnd() override { return this; }
    void SetCaption(LPCTSTR text, HICON icon = nullptr) override;

protected:
    CRect CalcMsgArea() override;
    void DrawCaption(CDC* dc, CRect rect, LPCTSTR text, HICON icon) override;
    void FillGradientRectH(CDC* dc, const RECT& rect, COLORREF left, COLORREF right);

    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    CImageList m_images;  // a copy of the caption's icon
    CSize m_imageSize;
};

}  // namespace TreePropSheet

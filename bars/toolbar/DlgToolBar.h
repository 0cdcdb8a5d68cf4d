#pragma once

#include "bars/toolbar/StripLayout.h"
#include "diagram/foundation/ButtonInfo.h"
#include "helpers/window/Mailbox.h"
#include "platform/mfc/Dialog.h"

// A strip of drawn buttons, in pages when they do not fit.
class CDlgToolBar : public CDialog, public COnEnvent {
public:
    enum { IDD = 1002 };
    BOOL Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    void SetButtons(const std::vector<CToolBarButton*>& records);  // they are copied
    ButtonInfo& AddButton(const CToolBarButton& record);           // Relayout follows
    void ClearButtons() { m_buttons.clear(); }
    void Relayout();
    void MarkButton(const CString& name) { SetButtonMark(name, true); }
    void SetButtonMark(const CString& name, bool isNew);
    ButtonInfo* FindButtonById(const CString& id) const;
    const std::vector<std::shared_ptr<ButtonInfo>>& GetButtons() const { return m_buttons; }
    void LoadBackground(const CString& file = "tool_bar_background.png");

    void OnButtonEvent(ButtonInfo* button, int index) override;
    void OnRollingImagesChanged() override;

    StripLayout m_layout;
    bool m_hasIcons = true;  // a caption stands below the icon of a tall button, and behind that of a wide one

private:
    using Buttons = std::vector<std::shared_ptr<ButtonInfo>>;

    void PlaceButton(ButtonInfo& button, const CRect& cell) const;
    void MakePageButtons(int pages, CSize client);
    Buttons ShownButtons() const;  // they stay alive while one of them has the strip filled anew
    bool HasButton(const CString& name) const;
    void AskForMarks();

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    void PostNcDestroy() override { m_mailbox.Renew(); }
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point) { OnLButtonDown(flags, point); }
    afx_msg void OnLButtonUp(UINT flags, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

    CxImage m_background;
    Buttons m_buttons, m_pageButtons;
    std::vector<int> m_pageOfButton;
    int m_page = 0;
    CMailbox m_mailbox;
};

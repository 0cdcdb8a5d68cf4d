#pragma once

#include "app/ValtriView.h"

// What a page, a docking pane and a pop-up have in common: they hold the view of one panel. The view may come from
// another holder, with all its windows alive.
class CPanelHost {
public:
    explicit CPanelHost(CValtriView* view) : m_view(view) {}

    CValtriView* GetView() const { return m_view; }
    void SetView(CValtriView* view) { m_view = view; }  // null: it has moved on

protected:
    ~CPanelHost() = default;

    // Null: the view could not be made.
    CValtriView* TakeView(CWnd* self) {
        if (m_view && m_view->m_hWnd) {
            m_view->SetParent(self);
            m_view->ShowWindow(SW_SHOWNA);
            return m_view;
        }
        if (!m_view)
            m_view = new CValtriView;
        if (!m_view->CreateIn(self)) {
            delete m_view;
            m_view = nullptr;
        }
        return m_view;
    }

private:
    CValtriView* m_view;
};

/*
 * Connects MFC's drag and drop to a window class that supplies OnRowDragEnter, OnRowDragOver,
 * OnRowDragLeave and OnRowDrop. The target forwards each event to the registered window, and the
 * data source marks that target for as long as it exists. The window can thereby tell its own drag
 * from a foreign one.
 */
#pragma once

#include "platform/mfc/DataTransfer.h"

// Hands what is dragged over a window on to that window.
template <class Window>
class COleDropTargetWnd : public COleDropTarget {
public:
    // Repeated calls are harmless: only the first successful one registers. Until then m_window
    // stays null and each event is refused.
    bool Register(Window& window) {
        if (!m_window && COleDropTarget::Register(&window))
            m_window = &window;
        return m_window != nullptr;
    }

    bool IsStartedHere() const { return m_startedHere; }
    bool IsDragInside() const { return m_dragInside; }
    void SetStartedHere(bool here) {
        m_startedHere = here;
        // The inside state is reset both when a drag of its own begins and when it ends.
        m_dragInside = false;
    }

    DROPEFFECT OnDragEnter(CWnd*, COleDataObject* data, DWORD keys, CPoint point) override {
        m_dragInside = true;
        return m_window ? m_window->OnRowDragEnter(data, keys, point) : DROPEFFECT_NONE;
    }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject* data, DWORD keys, CPoint point) override {
        return m_window ? m_window->OnRowDragOver(data, keys, point) : DROPEFFECT_NONE;
    }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect, CPoint point) override {
        m_dragInside = false;
        return m_window && m_window->OnRowDrop(data, effect, point);
    }
    void OnDragLeave(CWnd*) override {
        m_dragInside = false;
        if (m_window)
            m_window->OnRowDragLeave();
    }

private:
    Window* m_window = nullptr;
    bool m_startedHere = false;
    bool m_dragInside = false;
};

// While it lives, the window's own target knows that the drag comes from there.
template <class Window>
class COleDataSourceWnd : public COleDataSource {
public:
    // The target may be null, as when the window takes no drops; otherwise it must outlive this
    // source.
    explicit COleDataSourceWnd(COleDropTargetWnd<Window>* target) : m_target(target) { Mark(true); }
    ~COleDataSourceWnd() override { Mark(false); }

private:
    void Mark(bool dragging) {
        if (m_target)
            m_target->SetStartedHere(dragging);
    }

    COleDropTargetWnd<Window>* const m_target;
};

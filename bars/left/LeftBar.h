/*
 * Ties child windows to the layout of a diagram: creation, a new rectangle and a change of
 * visibility all end in Follow, which moves and shows the window to match. A derived unit has to
 * supply just the making of its window. Rectangle and visibility live in the base, so they may be
 * set before the window exists.
 */
#pragma once

#include "bars/left/DlgSelfBlockList.h"
#include "bars/left/DlgUserInfo.h"
#include "bars/toolbar/DlgToolBarEx.h"
#include "diagram/foundation/DrawBase.h"

// A diagram that keeps one window on its rectangle. There is one of each kind; releasing it ends only the window.
template <class Unit, class Window>
class CWindowUnit : public CDrawBase {
public:
    static Unit& Get() {
        // Allocated and not deleted, so the unit's destructor does not run at program exit.
        static Unit& unit = *new Unit;
        return unit;
    }
    // An object whose window has been destroyed counts as none, which lets Create put a new one in
    // its place.
    Window* GetWindow() const { return m_window && m_window->GetSafeHwnd() ? m_window.get() : nullptr; }

    int Create(IDrawBaseParam* param) override {
        if (!GetWindow() && m_pRegionNode) {
            m_window = MakeWindow(param);
            m_window->Create(CWnd::FromHandle(m_pRegionNode->GetHWnd()));
        }
        // Applies the rectangle and visibility that were set before there was a window.
        Follow();
        return 1;
    }
    BOOL SetRect(CRect rect) override {
        const BOOL changed = CDrawBase::SetRect(rect);
        Follow();
        return changed;
    }
    void SetVisible(BOOL visible) override {
        CDrawBase::SetVisible(visible);
        Follow();
    }
    int Draw(CDC*) override { return m_bVisible && GetWindow() ? 0 : -1; }
    int Release() override {
        m_window.reset();
        m_bVisible = FALSE;
        return 0;
    }

protected:
    virtual std::unique_ptr<Window> MakeWindow(IDrawBaseParam* param) = 0;

private:
    void Follow() {
        if (!GetWindow())
            return;
        m_window->MoveWindow(m_rect);
        // SW_SHOWNA shows the window without activating it.
        m_window->ShowWindow(m_bVisible ? SW_SHOWNA : SW_HIDE);
    }

    std::unique_ptr<Window> m_window;
};

class CLeftMenuBar : public CWindowUnit<CLeftMenuBar, CDlgToolBarEx> {
    std::unique_ptr<CDlgToolBarEx> MakeWindow(IDrawBaseParam*) override {
        return std::make_unique<CDlgToolBarEx>(true);
    }
};

class CLeftUserInfo : public CWindowUnit<CLeftUserInfo, CDlgUserInfo> {
    std::unique_ptr<CDlgUserInfo> MakeWindow(IDrawBaseParam*) override { return std::make_unique<CDlgUserInfo>(); }
};

class CSelfBlockList : public CWindowUnit<CSelfBlockList, CDlgSelfBlockList> {
    std::unique_ptr<CDlgSelfBlockList> MakeWindow(IDrawBaseParam* param) override {
        auto list = std::make_unique<CDlgSelfBlockList>();
        // Without a param scaling stays off, and OnLayoutNotify then ignores changed fonts.
        list->m_scalesWithFont = param && param->GetInt("enableFontScale", 0);
        return list;
    }
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override {
        if (!GetWindow())
            return;
        if (id == LAYOUT_FONTS_CHANGED && GetWindow()->m_scalesWithFont)
            GetWindow()->RebuildList();
        else if (id == LAYOUT_BLOCK_CHOSEN && param)
            GetWindow()->ShowChosen(param->GetString("block_name", ""));
    }
};

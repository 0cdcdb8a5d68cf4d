#pragma once

#include "diagram/foundation/DrawTool.h"
#include "helpers/quotes/WindowFeed.h"
#include "reports/Services.h"

// A panel that follows the current security as long as it is shown. The host shows and asks in either order; whichever
// comes last, one set of subscriptions stands. The word that a page is left goes to all diagrams of all views, so it
// ends nothing: hiding does.
template <class Diagram>
class CLivePanel : public Diagram, protected common::QuoteDataCallBacker {
public:
    void SetVisible(BOOL visible) override {
        const bool wasVisible = this->m_bVisible;
        Diagram::SetVisible(visible);
        if (!visible)
            m_feed.Cancel();
        else if (!wasVisible)
            Restart();
    }

    int GetRequestData(IRequestCollector*, const common::CodeProperty* security, BOOL) override {
        if (!security || security->code.code.empty())
            return 0;
        this->SetCodeProperty(security);
        Restart();
        return 1;
    }

    void OnLayoutNotify(UINT id, IDrawBaseParam*) override {
        if (id == LAYOUT_WEB_REFRESH)
            Restart();
        if (id == LAYOUT_FONTS_CHANGED)
            DrawTool::EmptyFontCache();
        if (id == LAYOUT_FONTS_CHANGED || (id == LAYOUT_SETTINGS_CHANGED && RenewColors()))
            Redraw();
    }

protected:
    virtual void Forget() = 0;  // what was shown, and makes the cells for the current security
    virtual void subscribeData() = 0;
    virtual void ShowTaken() {}  // after the records of one turn

    void Restart() {
        m_feed.Cancel();
        Forget();
        if (this->m_bVisible && !Code().code.empty())
            subscribeData();
        Redraw();
    }

    const common::CodeID& Code() const { return this->m_codeProperty.code; }
    void Redraw() { this->InvalidateRegion(&this->m_rect, FALSE); }

    CWindowFeed m_feed{*this, [this] {
                           ShowTaken();
                           Redraw();
                       }};
};

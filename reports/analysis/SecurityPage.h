#pragma once

#include <utility>

#include "helpers/window/Refresher.h"
#include "marketdata/IQuoteLine.h"
#include "outside/sharedon/TimeLimits.h"
#include "reports/Services.h"

// A diagram that loads figures of the current security at intervals, as long as it can be seen. It never shows those of
// the security before. The host shows, sizes and asks in any order: the first load begins after that.
template <class Diagram>
class CSecurityPage : public Diagram {
public:
    explicit CSecurityPage(int period, int firstDelay = 0) : m_period(period), m_firstDelay(firstDelay) {}

    void SetCodeProperty(const common::CodeProperty* property) override {
        const common::CodeID before = Code();
        Diagram::SetCodeProperty(property);
        if (Code() == before)
            return;
        const uint64_t now = SteadyClock::Now();
        m_isPassing = now - std::exchange(m_codeSince, now) < c_passing;
        ForgetAll();
        Redraw();
        Restart();
    }

    void SetVisible(BOOL visible) override {
        Diagram::SetVisible(visible);
        Restart();
    }

    BOOL SetRect(CRect rect) override {
        const bool wasCollapsed = this->m_rect.IsRectEmpty();
        const BOOL changed = Diagram::SetRect(rect);
        if (wasCollapsed != static_cast<bool>(rect.IsRectEmpty()))
            Restart();
        return changed;
    }

    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override {
        Restart();
        return 1;
    }

    void OnLayoutNotify(UINT id, IDrawBaseParam*) override {
        if (id == LAYOUT_SETTINGS_CHANGED && RenewColors())
            Redraw();
    }

protected:
    virtual CRefresher::Load MakeLoad() = 0;  // empty: there is nothing to ask for
    virtual void Forget() = 0;

    const common::CodeID& Code() const { return this->m_codeProperty.code; }
    void Redraw() { this->InvalidateRegion(&this->m_rect, FALSE); }
    void ForgetAll() {
        Forget();
        m_refresher.ForgetFound();
    }
    std::string AsOf() const { return m_refresher.AsOf().Str(); }  // of figures that have become old, for the title
    // For paints: after a sleep these would be old figures until the interval is over.
    void RenewAfterBreak() {
        if (IQuoteLine::isBackSince(m_askedAt))
            Restart();
    }

private:
    static constexpr int c_passing = 100;

    void Restart() {
        m_askedAt = SteadyClock::Now();
        m_refresher.Stop();
        if (this->m_bVisible && !this->m_rect.IsRectEmpty())
            m_refresher.Start(m_isPassing ? c_passing : m_firstDelay, m_period);
    }

    void LoadNow() {
        if (!AsOf().empty())
            Redraw();
        if (CRefresher::Load load = MakeLoad())
            m_refresher.Run(std::move(load));
    }

    const int m_period, m_firstDelay;
    uint64_t m_codeSince = 0;  // by SteadyClock
    bool m_isPassing = false;  // one of many that the user leafs through: only the one where he stops is asked for
    uint64_t m_askedAt = 0;    // by SteadyClock
    CRefresher m_refresher{[this] { LoadNow(); }};
};

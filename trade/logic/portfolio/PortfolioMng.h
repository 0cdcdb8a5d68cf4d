/*
 * Implements the calls that the two portfolio managers have in common by finding the trade in the
 * tracking and acting on it. Listeners are kept in three places: the manager's own notifier, the
 * tracking, and each single trade. The protected helpers change only trades that have not been
 * sent.
 */
#pragma once

#include <memory>

#include "trade/logic/portfolio/Tracking.h"

// The operations that both managers hand on to their tracking, which Init makes.
template <class Face, class Tracking>
class CPortfolioMng : public Face {
public:
    explicit CPortfolioMng(IAccount& account) : m_account(account) {}
    // The manager must come from new, and nobody may touch it after this call.
    void Release() override { delete this; }

    int SendEntrust(const CString& tradeUnit, int& tradeId) override {
        return m_tracking->SendEntrust(tradeUnit, tradeId);
    }
    bool WithdrawEntrust(int tradeId) override { return m_tracking->WithdrawEntrust(tradeId); }
    bool RemoveEntrust(int tradeId) override { return m_tracking->RemoveEntrust(tradeId); }

    void SetEntrustParam(int tradeId, int kind, double value) override {
        m_tracking->SetEntrustParam(tradeId, kind, value);
    }
    void GetEntrustDirection(int tradeId, int& direction) override {
        // An unknown trade, or one without a direction of its own, leaves the caller's value as it
        // was.
        if (const auto trade = m_tracking->FindTrade(tradeId); trade && trade->GetProcessItem().GetEntrustBS())
            direction = trade->GetProcessItem().GetEntrustBS();
    }

    int AddCallback(IVQNotify* listener, int kind) override {
        CPortfolioNotifier* notifier = NotifierOf(kind);
        return notifier ? notifier->Add(listener, kind) : -1;
    }
    void RemoveCallback(IVQNotify* listener, int kind) override {
        if (CPortfolioNotifier* notifier = NotifierOf(kind))
            notifier->Remove(listener);
    }
    int AddEntrustCallback(IVQNotify* listener, int parameter, int tradeId) override {
        const auto trade = m_tracking->FindTrade(tradeId);
        if (!trade)
            return -1;
        const int index = trade->Add(listener, parameter);
        // Quotes flow only while somebody listens. Asking anew also brings a fresh snapshot for a
        // listener who joins later.
        trade->RenewSubscription();
        return index;
    }
    void RemoveEntrustCallback(IVQNotify* listener, int, int tradeId) override {
        const auto trade = m_tracking->FindTrade(tradeId);
        if (!trade)
            return;
        trade->Remove(listener);
        // With other listeners left the quotes go on undisturbed; without them the renewal only
        // ends the subscription.
        if (!trade->HasListeners())
            trade->RenewSubscription();
    }

protected:
    void SetUnsentName(int tradeId, const CString& name) {
        if (const auto trade = m_tracking->FindTrade(tradeId); trade && !trade->IsSent())
            trade->GetProcessItem().SetPortfolioName(name);
    }

    template <class List>
    bool Rebuild(int tradeId, const List* constituents) {
        const auto trade = m_tracking->Find(tradeId);
        if (!trade || trade->IsSent())
            return false;
        // The old lines go first, or the constituents would be added to them. A null or empty list
        // leaves the trade without lines and gives false.
        trade->EmptyLines();
        if (constituents)
            trade->BuildProcessDetails(*constituents);
        return constituents && constituents->GetCount() > 0;
    }

    template <class List>
    void RebuildUnsentTrades(int portfolioId, const List* constituents) {
        // Rebuild looks each trade up again by its id, so one that a listener has removed or sent
        // in the meantime is passed over.
        for (const auto& trade : m_tracking->UnsentTrades(portfolioId))
            Rebuild(trade->Id(), constituents);
    }

    IAccount& m_account;
    CPortfolioNotifier m_notifier;
    // The calls on trades use it unchecked, so Init must come before them.
    std::unique_ptr<Tracking> m_tracking;

private:
    CPortfolioNotifier* NotifierOf(int kind) {
        if (kind == PortfolioListener_Tracking)
            return m_tracking.get();
        return kind == PortfolioListener_Manager ? &m_notifier : nullptr;
    }
};

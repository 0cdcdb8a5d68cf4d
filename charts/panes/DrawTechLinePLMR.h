#pragma once

#include <set>

#include "charts/panes/DrawTechLine.h"
#include "marketdata/IPLMRQuote.h"

class CTechKLineMgr;

// Marks below the bars of the days on which the advisory service gave a signal. Like all panes it changes on the task
// thread, under the diagram's lock.
class CDrawTechLinePLMR : public CDrawTechLine {
public:
    CDrawTechLinePLMR(CTechKLineMgr* owner, IRegionNode* region, float barWidth,
                      IPLMRQuote* quotes = IPLMRQuote::create());
    ~CDrawTechLinePLMR() override;

    void SetVisible(BOOL visible) override;
    void Recalculate();  // after the bars or the security changed

private:
    class Relay;

    void Subscribe();
    void Unsubscribe();
    void TakeDates(int id, const std::vector<int>& dates);
    void BuildSignalLines();

    CTechKLineMgr* m_pOwner;
    IPLMRQuote* m_pQuote;
    std::shared_ptr<Relay> m_pRelay;
    std::atomic<int> m_nRequestId = -1;
    common::CodeID m_code;  // of the subscription
    std::set<int> m_setSignalDates;
};

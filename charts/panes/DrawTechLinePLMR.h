#pragma once

#include <memory>
#include <vector>

#include "charts/panes/DrawTechLine.h"
#include "helpers/window/Mailbox.h"
#include "marketdata/IPLMRQuote.h"

// Marks below the bars of the days on which the advisory service gave a signal.
class CDrawTechLinePLMR : public CDrawTechLine {
public:
    CDrawTechLinePLMR(CManagerBase* host, IRegionNode* region, float barWidth,
                      IPLMRQuote* quotes = IPLMRQuote::create());
    ~CDrawTechLinePLMR() override;

    void SetVisible(BOOL visible) override;
    const TechLines& GetLines() const override { return m_lines; }
    void Recalculate();  // before a paint: follows the host's security and bars, and the days that have come

private:
    class Relay;

    void Subscribe();
    void Unsubscribe();
    void TakeDates(int id, const std::vector<int>& days);
    void BuildSignalLines();

    IPLMRQuote* m_pQuote;
    int m_nRequestId = -1;
    common::CodeID m_code;
    std::shared_ptr<const CKLineData::Bars> m_bars;  // that the lines were made for; none: other days have come
    std::vector<int> m_dates;
    CMailbox m_mailbox;
    TechLines m_lines;
};

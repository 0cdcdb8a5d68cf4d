#pragma once

#include <array>

#include "reports/analysis/SecurityPage.h"

class CPanelPainter;

// Amounts in ten thousands of yuan; the sizes of orders run from the largest to the smallest.
struct FundFigures {
    std::array<double, 4> in{}, out{};
    double mainIn = 0, mainOut = 0, mainNet = 0;
    std::array<int, 8> shares{};  // percent: the four inflows, then the four outflows
};

// How money moved in and out of the current stock today, by the size of the orders.
class CFundAnalyse : public CSecurityPage<CDrawBase> {
public:
    CFundAnalyse() : CSecurityPage(60000) {}

    static common::Result parseZJLX(const CString& reply, FundFigures& figures);
    static std::array<double, 4> BarRatios(const std::array<double, 4>& amounts);

    int Draw(CDC* dc) override;

private:
    CRefresher::Load MakeLoad() override;
    void Forget() override {
        m_figures = {};
        m_isKnown = false;
    }

    std::string AmountText(double amount) const;
    void DrawPie(CDC& dc, CPanelPainter& painter, int height);
    void DrawMainForce(CPanelPainter& painter, int height);
    void DrawSizes(CPanelPainter& painter, int begin);
    void DrawNets(CPanelPainter& painter, int begin);

    FundFigures m_figures;
    bool m_isKnown = false;
    int m_day = 0;  // of the figures
};

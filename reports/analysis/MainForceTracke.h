#pragma once

#include <array>
#include <optional>

#include "platform/mfc/GdiObjects.h"
#include "reports/analysis/SecurityPage.h"

class CPanelPainter;

// What the main force moved in and out of the current security over the last 3, 5 or 10 days.
class CMainForceTracke : public CSecurityPage<CDrawBase> {
public:
    // In yuan; the sizes of orders run from the largest to the smallest.
    struct Period {
        double inflow = 0, outflow = 0, net = 0;
        std::array<double, 4> buy{}, sell{};
    };
    using Periods = std::array<Period, 3>;

    CMainForceTracke();

    static std::optional<Periods> parseMainForceTracke(const CString& reply);  // none: the service has failed
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int Draw(CDC* dc) override;

private:
    CRefresher::Load MakeLoad() override;
    void Forget() override { m_periods.reset(); }

    CRect TabRect(size_t tab) const;  // within the panel
    std::string InTenThousands(double yuan) const;
    void DrawTotals(CPanelPainter& painter, const Period& period);
    void DrawSizes(CPanelPainter& painter, const Period& period);

    std::optional<Periods> m_periods;
    size_t m_selected = 0;
    CFont m_labelFont;
};

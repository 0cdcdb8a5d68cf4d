// The marks of the advisory service over the prices. They belong to no layout.
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"

void CTechKLineMgr::ShowAdvisoryPane(bool show) {
    std::shared_ptr<CDrawTechLinePLMR> gone;  // ends after the lock
    {
        const std::lock_guard lock(m_mtxData);
        const PanePtr main = m_listKLinePanes.empty() ? PanePtr() : m_listKLinePanes.front();
        if (show && !m_pAdvisoryPane && main) {
            m_pAdvisoryPane = std::make_shared<CDrawTechLinePLMR>(this, GetRegionNode(), main->GetBarWidth());
            m_pAdvisoryPane->SetRect(main->GetRect());
            m_pAdvisoryPane->Recalculate();
        } else if (!show) {
            gone.swap(m_pAdvisoryPane);
        }
    }
    InvalidateRect({});
}

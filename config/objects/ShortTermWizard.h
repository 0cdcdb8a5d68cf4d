#pragma once

#include <map>

#include "config/ShortTermWizard.h"
#include "config/core/ConfigObject.h"

class CQxShortTermWizard final : public CConfigObject<IQxShortTermWizard> {
public:
    CQxShortTermWizard(CConfigBase* system, CConfigBase* events);

    void Reload() override;
    BOOL GetEventInfo(int marketType, int eventId, CString& name, int& decimal1, int& decimal2, CString& suffix,
                      CString& seperator) override;
    int GetEventNames(CUIntArray* ids, CStringArray* names) override;
    int GetSelectedEvents(CUIntArray* out) override;
    BOOL SetSelectedEvents(CUIntArray* ids) override;

private:
    struct CMarketEventItem {  // how an event shows in one market
        CString name;
        int decimal1;
        int decimal2;
        CString suffix;
        CString seperator;
    };

    void LoadEvents();

    CConfigBase* const m_events;
    std::map<int, std::map<WORD, CMarketEventItem>> m_table;  // by event and market type
};

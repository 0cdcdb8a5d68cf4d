#include "config/objects/ShortTermWizard.h"

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {
constexpr char c_switchedOff[] = "//ShortTermWizard";
}

CQxShortTermWizard::CQxShortTermWizard(CConfigBase* system, CConfigBase* events)
    : CConfigObject(system), m_events(events) {
    LoadEvents();
}

void CQxShortTermWizard::LoadEvents() {
    for (TiXmlElement* market = m_events->FindNode("//market"); market; market = market->NextSiblingElement("market")) {
        const auto type = static_cast<WORD>(HexOf(market, "mkttype"));
        for (const TiXmlElement* event : ChildrenOf(market, "event"))
            m_table[IntOf(event, "id")][type] = {ShownText(TextOf(event, "name")), IntOf(event, "decimal1"),
                                                 IntOf(event, "decimal2"), TextOf(event, "suffix"),
                                                 TextOf(event, "seperator")};
    }
}

void CQxShortTermWizard::Reload() {
    m_table.clear();
    m_events->Reload();
    LoadEvents();
}

// TRUE for a known event; the outputs change only when this market shows it.
BOOL CQxShortTermWizard::GetEventInfo(int marketType, int eventId, CString& name, int& decimal1, int& decimal2,
                                      CString& suffix, CString& seperator) {
    const auto event = m_table.find(eventId);
    if (event == m_table.end())
        return FALSE;
    const auto item = event->second.find(static_cast<WORD>(marketType & 0xFFF0));
    if (item != event->second.end()) {
        name = item->second.name;
        decimal1 = item->second.decimal1;
        decimal2 = item->second.decimal2;
        suffix = item->second.suffix;
        seperator = item->second.seperator;
    }
    return TRUE;
}

int CQxShortTermWizard::GetEventNames(CUIntArray* ids, CStringArray* names) {
    for (const auto& [id, markets] : m_table) {
        ids->Add(static_cast<UINT>(id));
        names->Add(markets.begin()->second.name);
    }
    return static_cast<int>(m_table.size());
}

int CQxShortTermWizard::GetSelectedEvents(CUIntArray* out) {
    for (const TiXmlElement* event : ChildrenOf(m_file->FindNode(c_switchedOff), "event"))
        out->Add(static_cast<UINT>(IntOf(event, "id")));
    return static_cast<int>(out->GetSize());
}

BOOL CQxShortTermWizard::SetSelectedEvents(CUIntArray* ids) {
    TiXmlElement* list = m_file->AddUserNode(c_switchedOff);
    m_file->ClearChildren(list);
    for (UINT id : *ids)
        m_file->SetNodeInt(m_file->AddChild(list, "event"), "id", static_cast<int>(id));
    return TRUE;
}

#include "config/objects/KeyboardCfg.h"

#include "config/QuoteConfig.h"
#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {
constexpr char c_clicks[] = "//KeyboardStockClickFrequency";
}

int CQxKeyboardCfg::GetOrderTypeMarketList(std::vector<CString>* out, const CString& orderTypeId) {
    TiXmlElement* style = m_file->FindNodeByAttr("//KeyboardOrderType/OrderType", "id", orderTypeId);
    if (!style)
        return -1;
    for (const TiXmlElement* item : ChildrenOf(style))
        out->push_back(TextOf(item, "MarketType"));
    return static_cast<int>(out->size());
}

int CQxKeyboardCfg::GetOrderTypeMarkets(CStringArray* out, const CString& orderTypeId) {
    std::vector<CString> markets;
    if (GetOrderTypeMarketList(&markets, orderTypeId) < 0)
        return -1;
    for (const CString& market : markets)
        out->Add(market);
    return static_cast<int>(out->GetSize());
}

int CQxKeyboardCfg::GetShortcuts(CStringArray* out) {
    TiXmlElement* shortcuts = m_file->FindNode("//KeyboardCutShort");
    if (!shortcuts)
        return -1;
    for (const TiXmlElement* item : ChildrenOf(shortcuts)) {
        out->Add(TextOf(item, "Key"));
        out->Add(ShownText(TextOf(item, "KeyName")));
        out->Add(TextOf(item, "CmdID"));
    }
    return static_cast<int>(out->GetSize());
}

int CQxKeyboardCfg::GetClickFrequencyThreshold() {
    return m_file->GetInt(c_clicks, "threshold", c_settingAbsent);
}

int CQxKeyboardCfg::GetClickFrequencies(ClickFrequencyMap* out) {
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode(c_clicks), "Item"))
        (*out)[CodeInfo::FromText(static_cast<uint16_t>(IntOf(item, "Type")), TextOf(item, "Code"))] =
            IntOf(item, "ClickFrequency");
    return static_cast<int>(out->size());
}

int CQxKeyboardCfg::SetClickFrequencies(const ClickFrequencyMap* in) {
    TiXmlElement* clicks = m_file->GetOrCreateUserNode(c_clicks);
    if (!clicks)
        return 0;
    m_file->ClearChildren(clicks);
    for (const auto& [code, count] : *in) {
        TiXmlElement* item = m_file->AddChild(clicks, "Item");
        m_file->SetNodeString(item, "Code", code.ToText().c_str());
        m_file->SetNodeInt(item, "Type", code.type);
        m_file->SetNodeInt(item, "ClickFrequency", count);
    }
    return 1;
}

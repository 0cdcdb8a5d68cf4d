#include "config/core/QuoteReportConfig.h"

#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

// The type stands before the value, which is named after it.
CChangeTabItemInfo::CChangeTabItemInfo(TiXmlElement* item) {
    for (TiXmlElement* child : ChildrenOf(item)) {
        const CString text = child->GetText();
        if (child->ValueStr() == "type") {
            SetType(text);
        } else if (child->ValueStr() == "id") {
            m_id = text;
        } else if (!m_type.IsEmpty() && m_type == child->Value()) {
            m_value = text;
            if (m_kind == 0)
                SetParams(text);
        }
    }
}

void CChangeTabItemInfo::SetType(const CString& type) {
    m_type = type;
    m_kind = type == "market" ? 0 : type == "block" ? 1 : type == "param" ? 2 : -1;
}

void CChangeTabItemInfo::SetParams(const CString& value) {
    m_params.clear();
    for (const std::string& part : text::Split(value.Str(), ","))
        m_params.emplace_back().fromString(part);
}

void CQuoteReportConfig::Init(TiXmlElement* element) {
    for (TiXmlElement* item : ChildrenOf(element, "item"))
        m_items.push_back(std::make_unique<CChangeTabItemInfo>(item));
}

#pragma once

#include <memory>
#include <vector>

#include "config/QuoteReportConfig.h"

class TiXmlElement;

class CChangeTabItemInfo final : public IChangeTabItemInfo {
public:
    explicit CChangeTabItemInfo(TiXmlElement* item);

    int GetKind() override { return m_kind; }
    CString GetValue() override { return m_value; }
    CString GetId() override { return m_id; }
    const common::CodeID* GetMarket() override { return m_params.empty() ? nullptr : m_params.data(); }
    common::CodeID GetParam(unsigned index) override {
        return index < m_params.size() ? m_params[index] : common::CodeID();
    }
    int GetParamCount() override { return static_cast<int>(m_params.size()); }

private:
    void SetType(const CString& type);
    void SetParams(const CString& value);

    int m_kind = -1;
    CString m_id;
    CString m_type;
    CString m_value;
    std::vector<common::CodeID> m_params;
};

class CQuoteReportConfig final : public IQuoteReportConfig {
public:
    void Init(TiXmlElement* element);  // ChangeTabCurItemConfig

    int GetItemCount() override { return static_cast<int>(m_items.size()); }
    IChangeTabItemInfo* GetItem(int index) override {
        return index >= 0 && index < GetItemCount() ? m_items[index].get() : nullptr;
    }

private:
    std::vector<std::unique_ptr<CChangeTabItemInfo>> m_items;
};

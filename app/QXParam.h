#pragma once

#include <cstdlib>
#include <map>
#include <string>

#include "app/MainWnd.h"

// The settings that a layout file gives to one window.
class CQXParam : public IQXParam {
public:
    CString GetString(const CString& key, const CString& absent) override {
        const std::string* value = Find(key);
        return value ? CString(*value) : absent;
    }
    int GetInt(const CString& key, int absent) override {
        const std::string* value = Find(key);
        return value && !value->empty() ? atoi(value->c_str()) : absent;
    }
    double GetDouble(const CString& key, double absent) override {
        const std::string* value = Find(key);
        return value && !value->empty() ? atof(value->c_str()) : absent;
    }
    CString GetXmlData() override { return GetString(XML_DATA, ""); }

    virtual void SetXmlData(const CString& text) { SetString(XML_DATA, text); }
    void SetString(const CString& key, const CString& value) { m_values[key.Str()] = value.Str(); }

private:
    static constexpr const char* XML_DATA = "QXPARAM_XMLDATA";

    const std::string* Find(const CString& key) const {
        const auto found = m_values.find(key.Str());
        return found == m_values.end() ? nullptr : &found->second;
    }

    std::map<std::string, std::string> m_values;
};

/*
 * Keeps every parameter as text in one map and converts it on reading. A number can therefore be
 * read as a string, a second value under the same key replaces the first, and the security code is
 * an ordinary entry that GetNextAssoc lists with the others.
 */
#include "diagram/foundation/DrawBaseParam.h"

#include <cstdlib>

void CDrawBaseParam::SetString(const CString& key, const CString& value) {
    m_values.SetAt(key, value);
}

void CDrawBaseParam::SetInt(const CString& key, int value) {
    CString text;
    text.Format("%d", value);
    m_values.SetAt(key, text);
}

void CDrawBaseParam::SetCodeID(const common::CodeID& code) {
    m_values.SetAt("code", CString(code.toFullString().c_str()));
}

CString CDrawBaseParam::GetString(const CString& key, const CString& absent) {
    CString value;
    return m_values.Lookup(key, value) ? value : absent;
}

// The default covers a missing or empty value only. Text that does not start with a number gives
// 0: "abc" reads as 0 and "12px" as 12, whatever the default is.
int CDrawBaseParam::GetInt(const CString& key, int absent) {
    CString value = GetString(key, "");
    return value.IsEmpty() ? absent : std::atoi(value);
}

double CDrawBaseParam::GetDouble(const CString& key, double absent) {
    CString value = GetString(key, "");
    return value.IsEmpty() ? absent : std::atof(value);
}

common::Result CDrawBaseParam::GetCodeID(common::CodeID& out) {
    out = common::CodeID();
    if (!out.fromString(GetString("code", "").Str()))
        return {false, "参数错误", 0};
    return {true, "成功", 0};
}

POSITION CDrawBaseParam::GetStartPosition() {
    return m_values.GetStartPosition();
}

void CDrawBaseParam::GetNextAssoc(POSITION& position, CString& key, CString& value) {
    m_values.GetNextAssoc(position, key, value);
}

/*
 * Keeps the fields of a request or an answer row as a vector of name and text, and turns the texts
 * into numbers when they are read. A read by name looks up the index with IndexOf and goes on
 * through the reader by index. A missing name gives -1, which those readers treat as outside and
 * answer with an empty text or the default. SetString looks a name up in the same way before it
 * writes, while AddField does not look.
 */
#include "trade/model/DataItem.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <stdexcept>

#include "platform/text/Gbk.h"

namespace {

// With a point, whatever the locale says.
double LeadingReal(std::string_view value) {
    // from_chars accepts neither a leading blank nor a plus sign, and leaves the 0 when it finds
    // no number. So "+12.50x" reads as 12.5 and "abc" as 0.
    value = text::Trim(value);
    if (value.starts_with('+'))
        value.remove_prefix(1);
    double number = 0;
    std::from_chars(value.data(), value.data() + value.size(), number);
    return number;
}

}  // namespace

int CDataItem::IndexOf(const char* name) const {
    const std::string_view wanted = name ? name : "";
    for (size_t i = 0; i < m_fields.size(); ++i) {
        const std::string& candidate = m_fields[i].name.Str();
        if (candidate.size() == wanted.size() && text::EqualNoCase(candidate, wanted))
            return static_cast<int>(i);
    }
    return -1;
}

void CDataItem::GetFieldAt(int index, CString& name, CString& value) const {
    if (!Has(index))
        return;
    name = m_fields[index].name;
    value = m_fields[index].value;
}

CString CDataItem::GetNameAt(int index) const {
    return Has(index) ? m_fields[index].name : CString();
}

CString CDataItem::GetValueAt(int index) const {
    return Has(index) ? m_fields[index].value : CString();
}

char CDataItem::GetCharAt(int index) const {
    return GetValueAt(index).GetAt(0);
}

// Too large a number stops at the limit: cut to its low bits it would pass for another one.
int CDataItem::GetIntAt(int index, int absent) const {
    // 4294967297 gives 2147483647 here; its low 32 bits would be 1.
    return static_cast<int>(std::clamp<int64_t>(GetInt64At(index, absent), INT_MIN, INT_MAX));
}

int64_t CDataItem::GetInt64At(int index, int64_t absent) const {
    const CString value = GetValueAt(index);
    // Only an empty text gives the default: "abc" reads as 0 and "12.9" as 12.
    return value.IsEmpty() ? absent : std::strtoll(value, nullptr, 10);
}

long CDataItem::GetLongAt(int index, long absent) const {
    return GetInt64At(index, absent);
}

double CDataItem::GetDoubleAt(int index, double absent) const {
    const CString value = GetValueAt(index);
    return value.IsEmpty() ? absent : LeadingReal(value.Str());
}

CString CDataItem::GetString(const char* name) const {
    return GetValueAt(IndexOf(name));
}

char CDataItem::GetChar(const char* name) const {
    return GetCharAt(IndexOf(name));
}

int CDataItem::GetInt(const char* name, int absent) const {
    return GetIntAt(IndexOf(name), absent);
}

int64_t CDataItem::GetInt64(const char* name, int64_t absent) const {
    return GetInt64At(IndexOf(name), absent);
}

long CDataItem::GetLong(const char* name, long absent) const {
    return GetLongAt(IndexOf(name), absent);
}

double CDataItem::GetDouble(const char* name, double absent) const {
    return GetDoubleAt(IndexOf(name), absent);
}

void CDataItem::SetString(const char* name, const CString& value) {
    const int index = IndexOf(name);
    if (index < 0)
        AddField(name, value);
    else
        m_fields[index].value = value;
}

void CDataItem::AddField(const char* name, const CString& value) {
    m_fields.push_back({name, value});
}

void CDataItem::RemoveAt(int index) {
    if (Has(index))
        m_fields.erase(m_fields.begin() + index);
}

void CDataItem::RemoveHead(int flag) {
    if (flag != 0)
        return;
    if (m_fields.empty())
        throw std::invalid_argument("the item has no field");
    RemoveAt(0);
}

void CDataItem::RemoveField(const char* name) {
    // The search starts over after each removal, since the later fields move down by one.
    for (int index; (index = IndexOf(name)) >= 0;)
        RemoveAt(index);
}

void CDataItem::CopyFrom(const IDataItem* source) {
    // Copying from itself has to stop here, as the clear below would destroy the source's fields.
    if (!source || source == this || source->GetFieldCount() == 0)
        return;
    m_fields.clear();
    source->CopyTo(this);
}

void CDataItem::CopyTo(IDataItem* target) const {
    if (!target || target == this)
        return;
    // Writes by name, so a field that the target already has keeps its place and takes the new
    // value.
    for (const CNVData& field : m_fields)
        target->SetString(field.name, field.value);
}

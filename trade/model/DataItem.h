#pragma once

#include <cstdint>
#include <vector>

#include "platform/text/CString.h"

// A request or a row of an answer: named texts in order. Names match in any letter case, and of two fields with one
// name the first counts. Numbers read as far as the text is one; an absent or empty field gives the default.
//
// The typed interfaces derive from this one virtually and only give names to its fields: dynamic_cast leads to them.
class IDataItem {
public:
    virtual ~IDataItem() = default;

    virtual int GetFieldCount() const = 0;
    virtual void GetFieldAt(int index, CString& name, CString& value) const = 0;  // outside: both stay
    virtual CString GetNameAt(int index) const = 0;
    virtual CString GetValueAt(int index) const = 0;
    virtual char GetCharAt(int index) const = 0;
    virtual int GetIntAt(int index, int absent = 0) const = 0;
    virtual int64_t GetInt64At(int index, int64_t absent = 0) const = 0;
    virtual long GetLongAt(int index, long absent = 0) const = 0;
    virtual double GetDoubleAt(int index, double absent = 0) const = 0;

    virtual CString GetString(const char* name) const = 0;
    virtual char GetChar(const char* name) const = 0;
    virtual int GetInt(const char* name, int absent = 0) const = 0;
    virtual int64_t GetInt64(const char* name, int64_t absent = 0) const = 0;
    virtual long GetLong(const char* name, long absent = 0) const = 0;
    virtual double GetDouble(const char* name, double absent = 0) const = 0;

    virtual int GetErrorNo() const { return GetInt("error_no"); }
    virtual CString GetErrorInfo() const { return GetString("error_info"); }
    virtual CString GetEntrustNo() const { return GetString("entrust_no"); }
    virtual CString GetSerialNo() const { return GetString("serial_no"); }
    virtual CString GetPositionStr() const { return GetString("position_str"); }
    virtual CString GetFundAccount() const { return GetString("fund_account"); }
    virtual CString GetBranchNo() const { return GetString("branch_no"); }

    virtual void SetString(const char* name, const CString& value) = 0;  // in place, or at the end
    virtual void AddField(const char* name, const CString& value) = 0;   // at the end, whatever is there
    void SetInt(const char* name, int value) { SetInt64(name, value); }
    void SetInt64(const char* name, int64_t value) { SetString(name, Formatted("%I64d", value)); }
    void SetDouble(const char* name, double value) { SetString(name, Formatted("%f", value)); }

    virtual void RemoveAt(int index) = 0;
    virtual void RemoveHead(int flag) = 0;  // only for 0; throws std::invalid_argument when there is no field
    virtual void RemoveField(const char* name) = 0;

    virtual void CopyFrom(const IDataItem* source) = 0;  // replaces the fields, unless the source has none
    virtual void CopyTo(IDataItem* target) const = 0;    // the target keeps its other fields

    // Marks for the item's users; no copy carries them.
    virtual char GetCheck() const = 0;
    virtual char SetCheck(char check) = 0;
    virtual int16_t GetTag() const = 0;
    virtual int16_t SetTag(int16_t tag) = 0;

protected:
    // The little more lifts a price that binary fractions keep just below the half.
    static CString PriceText(double price) { return Formatted("%.4f", price + 0.00001); }
    static CString Formatted(const char* pattern, text::FormatValue value) {
        return text::FormatText(pattern, {value});
    }
    // Which of two names of one value to read: the second only while the first has no text.
    const char* FilledOf(const char* first, const char* second) const {
        return GetString(first).IsEmpty() ? second : first;
    }
};

struct CNVData {
    CString name;
    CString value;
};

class CDataItem : public virtual IDataItem {
public:
    int GetFieldCount() const override { return static_cast<int>(m_fields.size()); }
    void GetFieldAt(int index, CString& name, CString& value) const override;
    CString GetNameAt(int index) const override;
    CString GetValueAt(int index) const override;
    char GetCharAt(int index) const override;
    int GetIntAt(int index, int absent = 0) const override;
    int64_t GetInt64At(int index, int64_t absent = 0) const override;
    long GetLongAt(int index, long absent = 0) const override;
    double GetDoubleAt(int index, double absent = 0) const override;

    CString GetString(const char* name) const override;
    char GetChar(const char* name) const override;
    int GetInt(const char* name, int absent = 0) const override;
    int64_t GetInt64(const char* name, int64_t absent = 0) const override;
    long GetLong(const char* name, long absent = 0) const override;
    double GetDouble(const char* name, double absent = 0) const override;

    void SetString(const char* name, const CString& value) override;
    void AddField(const char* name, const CString& value) override;
    void RemoveAt(int index) override;
    void RemoveHead(int flag) override;
    void RemoveField(const char* name) override;
    void CopyFrom(const IDataItem* source) override;
    void CopyTo(IDataItem* target) const override;

    char GetCheck() const override { return m_check; }
    char SetCheck(char check) override { return m_check = check; }
    int16_t GetTag() const override { return m_tag; }
    int16_t SetTag(int16_t tag) override { return m_tag = tag; }

private:
    bool Has(int index) const { return index >= 0 && index < GetFieldCount(); }
    int IndexOf(const char* name) const;

    std::vector<CNVData> m_fields;
    char m_check = 0;
    int16_t m_tag = 0;
};

// The class behind a typed interface that needs no members of its own.
template <class Base, class Face>
class CTyped : public Base, public virtual Face {};

#pragma once

#include <vector>

#include "helpers/text/Dates.h"
#include "marketdata/CodeProperty.h"
#include "platform/system/Clock.h"
#include "platform/text/CString.h"

class IQXMemoData;

// What the user noted about a security at one moment.
struct CMemoData {
    int icon = 0;
    CTime time;
    CString code;  // as stored, so that one which the code tables do not know is not lost
    double price = 0;
    double profit = 0;
    CString text;  // lines end with CR LF
    bool isMain = false;

    common::CodeID Code() const;
    CString Name() const;  // of the security; its code when it is not known
    int Date() const { return static_cast<int>(TimeToDateInt(time)); }
};

// The one list that all charts show. Every change is written at once. User-interface thread.
class CMemoStore {
public:
    static CMemoStore& Get();

    void LoadMemos(IQXMemoData* stored);  // every change goes there from now on
    const std::vector<CMemoData>& All() const { return m_memos; }

    // Places in All.
    std::vector<size_t> OfSecurity(const common::CodeID& code) const;
    std::vector<size_t> OfDay(int date) const;
    std::vector<std::vector<size_t>> BySecurity() const;  // in the order of their first memos

    void Add(const CMemoData& memo);
    void Replace(size_t place, const CMemoData& memo);
    void Remove(size_t place);

    bool AreMarksShown() const { return m_areMarksShown; }  // on the charts
    void ShowMarks(bool shown);

private:
    CMemoStore() = default;
    void SaveMemos() const;

    std::vector<CMemoData> m_memos;
    IQXMemoData* m_stored = nullptr;  // none without the settings library
    bool m_areMarksShown = true;
};

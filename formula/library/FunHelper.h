#pragma once

#include <memory>
#include <vector>

#include "formula/model/MapFormulaData.h"
#include "platform/Types.h"

// What the help says about a function, or about one use of it such as FINANCE(1).
struct CFunHelperItem {
    CString name;
    CString description;
    CString usage;
    CString algorithm;
    CString example;
};

struct CFunHelperEntry {
    CString name;
    std::vector<CFunHelperItem> items;
};

// A group of functions. Its code is the low half of their category; 0 holds all functions, 0x2000 the operators.
struct CFunTypeItem {
    DWORD code = 0;
    CString name;
    int itemCount = 0;
    CMapFormulaData<CFunHelperEntry> entries;
};

// The help to the built-in functions.
class CFunHelper {
public:
    CFunHelper();

    const CFunTypeItem* FindType(DWORD code) const;
    int GetTypeCount() const { return static_cast<int>(m_types.size()); }
    const CFunTypeItem* GetTypeAt(int index) const;
    // Description and use of a built-in function on two lines; false when there is none.
    bool GetFunctionTip(const CString& function, CString& tip) const;

private:
    void FillAllGroup();

    std::vector<std::unique_ptr<CFunTypeItem>> m_types;
    std::vector<std::shared_ptr<CFunHelperEntry>> m_functions;  // without the operators
};

/*
 * Renames a formula in the user's warnings: conditions are edited in place through the fetched
 * items, then handed back and saved if one changed.
 */
#include "formula/service/Warnings.h"

#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "platform/text/Gbk.h"

// The conditions on formulas read "field,operator,value,formula,line,statement"; others end with the value.
bool RenameInWarnings(const CString& oldName, const CString& newName) {
    constexpr int c_formula = 3;
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    CPtrArray warnings;
    if (settings)
        settings->GetAlterItems(&warnings);
    bool hasChanged = false;
    for (void* warning : warnings) {
        for (CString& condition : static_cast<AlterItem*>(warning)->conditions) {
            const std::vector<std::string> parts = text::Split(condition.Str(), ",");
            if (std::ssize(parts) <= c_formula || parts[c_formula] != oldName.Str())
                continue;
            // Three fields and three commas stand before the name: in "C,>,10,MA,1,1" that is 1 +
            // 1 + 2 + 3 = 7, where MA begins.
            const int start = static_cast<int>(parts[0].size() + parts[1].size() + parts[2].size()) + c_formula;
            condition = condition.Left(start) + newName + condition.Mid(start + oldName.GetLength());
            hasChanged = true;
        }
    }
    // Without settings the list stays empty and this false, so the null pointer is not used.
    if (hasChanged) {
        settings->SetAlterItems(warnings);
        settings->Save();
    }
    return hasChanged;
}

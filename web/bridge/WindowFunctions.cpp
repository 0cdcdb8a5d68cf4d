/*
 * Carries out the functions that pages may call on their window object: opening a security, a
 * group or the stock page, or showing another page in a modal dialog. The page's texts are cut to
 * a fixed length before use, and a call with an unknown name or a wrong number of arguments opens
 * nothing.
 */
#include "web/bridge/WindowFunctions.h"

#include "common/CodeInfo.h"
#include "web/dialogs/DlgBrowser1.h"
#include "web/plugin/Services.h"

namespace {

constexpr int c_longestCode = 31, c_longestText = 511;

// One at a time: the page goes on running under the dialog, and could ask without end.
INT_PTR ShowPageDialog(const web::Value& address, const CString& caption) {
    // DoModal runs a message loop, so a page can call again before it returns. Such a call gets
    // IDCANCEL, which OpenMyself takes as no consent to restart.
    static bool isOpen = false;
    if (isOpen || !IsWebPage(address.Text()))
        return IDCANCEL;
    isOpen = true;
    CDlgBrowser1 dialog;
    dialog.m_address = address.Text().Left(c_longestText);
    dialog.m_caption = caption.Left(c_longestText);
    const INT_PTR result = dialog.DoModal();
    isOpen = false;
    return result;
}

web::Value ChangeCode(const web::Values& arguments) {
    if (arguments.size() != 2)
        return 1;
    // Only the low 16 bits count: 65537 becomes 1.
    const auto type = static_cast<uint16_t>(arguments[1].Int());
    const CodeInfo code = CodeInfo::FromText(type, arguments[0].Text().Left(c_longestCode));
    OpenSecurity(CodeIDFromCodeInfo(code), {}, BlockChart::LastKind);
    return {};
}

}  // namespace

// These names must match the comparisons in CallWindowFunction; one that is added here alone would
// be callable but do nothing.
std::vector<CString> WindowFunctionNames() {
    return {"ChangeCode", "OpenMyFavorShare", "OpenQuotes", "OpenVideo", "showhtml", "OpenMyself"};
}

web::Value CallWindowFunction(const CString& function, const web::Values& arguments) {
    if (function == "ChangeCode")
        return ChangeCode(arguments);
    if (function == "OpenMyFavorShare") {
        OpenGroup("QuoteReport");
    } else if (function == "OpenQuotes") {
        OpenStockAndInfoPage();
    } else if ((function == "OpenVideo" || function == "showhtml") && arguments.size() == 1) {
        ShowPageDialog(arguments[0], "精品课程");
    } else if (function == "OpenMyself" && arguments.size() == 2) {
        if (ShowPageDialog(arguments[0], arguments[1].Text()) == IDOK && MainWnd())
            MainWnd()->RestartApp(nullptr);
    }
    return {};
}

#include "login/DlgCefPop.h"

#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_page{"Dialog", 0, 0, 316, 183, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res6023(ThisModule(), 6023, c_page);

constexpr char c_changeCode[] = "ChangeCode", c_changeCodeMessage[] = "changeCode_msg";

}  // namespace

CDlgCefPop::CDlgCefPop() : CPageDialog(6023, nullptr, {c_changeCode, c_changeCodeMessage}) {}

void CDlgCefPop::Place() {
    Facette_SubclassWindow(m_hWnd, "modelset");
    OpenCentred(GetSystemMetrics(SM_CXSCREEN) * 60 / 100, GetSystemMetrics(SM_CYSCREEN) * 80 / 100);
}

// Nothing can show a security yet: the page only learns that its request was received.
web::Value CDlgCefPop::OnCall(const CString& function, const web::Values& arguments) {
    if (function != c_changeCode && function != c_changeCodeMessage)
        return CPageDialog::OnCall(function, arguments);
    return arguments.size() == 2 ? web::Value(web::Values{arguments[0].Text(), arguments[1].Int()}) : web::Value();
}

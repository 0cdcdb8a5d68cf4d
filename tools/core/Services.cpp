#include "tools/core/Services.h"

#include <set>

#include "helpers/text/StringTableRef.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "tools/core/Texts.h"
#include "tools/core/UtilaneObj.h"

namespace tools {

namespace {

int ShowBox(const CString& text, UINT style) {
    return CUtilaneObj::Get().MsgBox(text, SystemText(c_hintCaptionText), style);
}

}  // namespace

CWnd* ParentOrMain(CWnd* parent) {
    if (parent)
        return parent;
    IMainWnd* mainWnd = MainWnd();
    return mainWnd ? CWnd::FromHandle(mainWnd->GetMainHwnd()) : nullptr;
}

CWnd* ActiveOrMain() {
    return ParentOrMain(CWnd::FromHandle(AfxGetDialogOwner()));
}

void Tell(const CString& text) {
    ShowBox(text, MB_OK | MB_ICONINFORMATION);
}

void Tell(const char* literal) {
    Tell(text::InUsersCharacters(literal));
}

bool Ask(const char* literal) {
    return Ask(text::InUsersCharacters(literal));
}

bool Ask(const CString& question) {
    return ShowBox(question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

std::shared_ptr<common::CodeProperty> FindSecurityByCode(const std::string& text) {
    common::CodeID code;
    if (text.empty() || !ICodePropertyMng::instance()->getCodeIDByCode(text, code).ok)
        return nullptr;
    return PropertyOf(code);
}

std::shared_ptr<common::CodeProperty> FindSecurityByCodeOrName(const std::string& text) {
    const std::string wanted(text::Trim(text));
    if (auto found = FindSecurityByCode(wanted); found || wanted.empty())
        return found;
    using Table = ICodePropertyMng;
    for (const auto list : {&Table::getStockCodeProperty, &Table::getIndexCodeProperty, &Table::getFundCodeProperty,
                            &Table::getBondCodeProperty, &Table::getSysBlockCodeProperty}) {
        Table::List all;
        (Table::instance()->*list)(all);
        for (const auto& security : all) {
            if (text::EqualNoCase(security->name, wanted))
                return security;
        }
    }
    return nullptr;
}

Securities SecuritiesOf(const std::vector<common::CodeID>& codes) {
    Securities securities;
    for (const common::CodeID& code : codes) {
        const auto known = PropertyOf(code);
        securities.push_back(known ? *known : common::CodeProperty());
        securities.back().code = code;
    }
    return securities;
}

std::string NameOf(const common::CodeProperty& security) {
    return security.name.empty() ? security.code.toString() : security.name;
}

void AppendNew(Securities& list, const Securities& more) {
    std::set<common::CodeID> known;
    for (const common::CodeProperty& security : list)
        known.insert(security.code);
    for (const common::CodeProperty& security : more) {
        if (!security.code.code.empty() && known.insert(security.code).second)
            list.push_back(security);
    }
}

}  // namespace tools

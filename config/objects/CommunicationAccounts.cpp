#include "config/core/Secret.h"
#include "config/objects/Communication.h"
#include "helpers/text/Elements.h"

namespace {
constexpr char c_account[] = "//Account";
constexpr char c_register[] = "//RegisterAccount";
constexpr char c_registerItem[] = "ValtriRegisterAccount";
}  // namespace

void CQxCommunication::SetAccountChild(const char* child, const CString& name, const CString& pwd) {
    TiXmlElement* account = m_file->GetOrCreateUserNode(c_account);
    if (!account)
        return;
    TiXmlElement* element = m_file->FirstOrNewChild(account, child);
    m_file->SetNodeString(element, "name", name);
    m_file->SetNodeString(element, "pwd", SealSecret(pwd));
}

int CQxCommunication::GetAccountChild(const char* path, CString& name, CString& pwd) {
    const TiXmlElement* element = m_file->FindNode(path);
    if (!element)
        return 0;
    name = TextOf(element, "name");
    pwd = OpenSecret(TextOf(element, "pwd"));
    return 1;
}

void CQxCommunication::SetLevel2Account(const CString& name, const CString& pwd) {
    SetAccountChild("Level2Acc", name, pwd);
}

int CQxCommunication::GetLevel2Account(CString& name, CString& pwd) {
    return GetAccountChild("//Account/Level2Acc", name, pwd);
}

void CQxCommunication::SetHKLevel2Account(const CString& name, const CString& pwd) {
    SetAccountChild("HKLevel2Acc", name, pwd);
}

int CQxCommunication::GetHKLevel2Account(CString& name, CString& pwd) {
    return GetAccountChild("//Account/HKLevel2Acc", name, pwd);
}

int CQxCommunication::GetAccounts(CStringArray* out, const CString& cell) {
    int count = 0;
    for (const TiXmlElement* account : ChildrenOf(m_file->FindNode(c_account, userLayer), "AccInfo")) {
        if (!cell.IsEmpty() && TextOf(account, "cell") != cell)
            continue;
        for (const char* name : {"name", "type", "cell"})
            out->Add(TextOf(account, name));
        ++count;
    }
    return count;
}

int CQxCommunication::AddAccounts(const CStringArray* triples, int count) {
    if (count < 1)
        return 1;
    TiXmlElement* accounts = m_file->GetOrCreateUserNode(c_account);
    if (!accounts || triples->GetSize() < 3 * count)
        return 0;
    for (int i = 0; i < count; ++i) {
        const CString& name = (*triples)[3 * i];
        const CString& type = (*triples)[3 * i + 1];
        const CString& cell = (*triples)[3 * i + 2];
        for (TiXmlElement* known : ChildrenOf(accounts, "AccInfo")) {
            if (TextOf(known, "name") == name && TextOf(known, "type") == type && TextOf(known, "cell") == cell)
                m_file->RemoveNode(known);
        }
        TiXmlElement* account = m_file->AddChild(accounts, "AccInfo");
        m_file->SetNodeString(account, "name", name);
        m_file->SetNodeString(account, "type", type);
        m_file->SetNodeString(account, "cell", cell);
    }
    return 1;
}

int CQxCommunication::ClearAccounts() {
    for (TiXmlElement* account : ChildrenOf(m_file->FindNode(c_account, userLayer), "AccInfo"))
        m_file->RemoveNode(account);
    return 1;
}

int CQxCommunication::GetFirstAccount(CString& name, CString& type, CString& cell) {
    CStringArray first;
    if (!GetAccounts(&first, ""))
        return 0;
    name = first[0];
    type = first[1];
    cell = first[2];
    return 1;
}

int CQxCommunication::GetRegisterAccount(CStringArray* out) {
    const auto accounts = ChildrenOf(m_file->FindNode(c_register, userLayer), c_registerItem);
    for (const TiXmlElement* account : accounts) {
        out->Add(TextOf(account, "name"));
        out->Add(OpenSecret(TextOf(account, "pwd")));
        out->Add(OpenSecret(TextOf(account, "pwd_md5")));
        out->Add(TextOf(account, "nick_name"));
    }
    return static_cast<int>(accounts.size());
}

int CQxCommunication::SetRegisterAccounts(const CStringArray* quadruples, int count) {
    if (count < 1 || quadruples->GetSize() < 4 * count)
        return 0;
    TiXmlElement* accounts = m_file->AddUserNode(c_register);
    for (TiXmlElement* old : ChildrenOf(accounts, c_registerItem))
        m_file->RemoveNode(old);
    for (int i = 0; i < count; ++i) {
        TiXmlElement* account = m_file->AddChild(accounts, c_registerItem);
        m_file->SetNodeString(account, "name", (*quadruples)[4 * i]);
        m_file->SetNodeString(account, "pwd", SealSecret((*quadruples)[4 * i + 1]));
        m_file->SetNodeString(account, "pwd_md5", SealSecret((*quadruples)[4 * i + 2]));
        m_file->SetNodeString(account, "nick_name", (*quadruples)[4 * i + 3]);
    }
    return 1;
}

TiXmlElement* CQxCommunication::RegisterAccountChild(const char* name) {
    TiXmlElement* accounts = m_file->FindNode(c_register, userLayer);
    return accounts ? accounts->FirstChildElement(name) : nullptr;
}

int CQxCommunication::SetRegisterAccountValue(const char* child, const char* attribute, const CString& value) {
    return m_file->SetNodeString(m_file->FirstOrNewChild(m_file->AddUserNode(c_register), child), attribute, value);
}

int CQxCommunication::GetLastLoginAccount(CString& out) {
    const TiXmlElement* last = RegisterAccountChild("LastLoginAccount");
    if (last)
        out = TextOf(last, "name");
    return last != nullptr;
}

int CQxCommunication::SetLastLoginAccount(const CString& name) {
    return SetRegisterAccountValue("LastLoginAccount", "name", name);
}

int CQxCommunication::GetLastCodeLoginName(CString& out) {
    const TiXmlElement* last = RegisterAccountChild("LastLoginAccount");
    if (last)
        out = TextOf(last, "yzmname");
    return last != nullptr;
}

int CQxCommunication::SetLastCodeLoginName(const CString& name) {
    return SetRegisterAccountValue("LastLoginAccount", "yzmname", name);
}

int CQxCommunication::GetAutoLogin() {
    return TextOf(RegisterAccountChild("AutoLogin"), "value") == "1";
}

int CQxCommunication::SetAutoLogin(int value) {
    return SetRegisterAccountValue("AutoLogin", "value", value ? "1" : "0");
}

int CQxCommunication::GetSavePwd() {
    return TextOf(RegisterAccountChild("SavePwd"), "value") == "1";
}

int CQxCommunication::SetSavePwd(int value) {
    return SetRegisterAccountValue("SavePwd", "value", value ? "1" : "0");
}

int CQxCommunication::GetSaveCodePwd() {
    return TextOf(RegisterAccountChild("SavePwd"), "yzmvalue") == "1";
}

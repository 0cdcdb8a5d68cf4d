/*
 * Runs two dialogs: one lists the user's groups with their fill level, the other asks for the name
 * of a new group. The list dialog listens to the block manager from Fill until OnDestroy, and each
 * change notice is posted to its mailbox and refills the list. Adding and deleting go through
 * Change, which asks in the background and shows the result in the dialog. The chosen name is
 * stored only in OnOK, so it stays empty when the user leaves.
 */
#include "reports/dialogs/SwitchBlockDlg.h"

#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/text/Gbk.h"
#include "reports/Services.h"

namespace {

enum : int {
    c_reallyDeleteText = 4411,
    c_lastGroupText = 4659,
    c_hintCaptionText = 10064,
    c_errorCaptionText = 10065,
    c_noNameText = 10526,
    c_forbiddenCharactersText = 10527,
};

enum : int {
    c_groupsDialog = 7032,
    c_confirm = 7180,
    c_leave = 7181,
    c_newGroup = 7182,
    c_deleteGroup = 7183,
    c_groups = 7184,
    c_nameDialog = 7034,
    c_name = 10124,
};

constexpr DialogItem c_groupsItems[] = {
    {WC_LISTVIEW, "", c_groups, 0, 0, 136, 201, c_choiceList},
    item::Button("新增板块", c_newGroup, 141, 7),
    item::Button("删除板块", c_deleteGroup, 141, 25),
    {"Button", "确认", c_confirm, 141, 162, 50, 14, c_defaultButton},
    item::Button("退出", c_leave, 141, 180),
};
constexpr DialogTemplate c_groupsTemplate{"更换板块",     0, 0, 195, 201, item::c_dialog, c_groupsItems, 0,
                                          "MS Shell Dlg", 9};
const DialogResource c_groupsResource(ThisModule(), c_groupsDialog, c_groupsTemplate);

constexpr DialogItem c_nameItems[] = {
    {"Edit", "", c_name, 7, 7, 185, 14, c_lineEdit},
    item::Button("确定", IDOK, 88, 31),
    item::Button("取消", IDCANCEL, 142, 31),
};
constexpr DialogTemplate c_nameTemplate{"请输入自选板块名称", 0, 0, 199, 52, item::c_dialog, c_nameItems};
const DialogResource c_nameResource(ThisModule(), c_nameDialog, c_nameTemplate);

constexpr char c_forbidden[] = "<>/|\\:\"*?";
constexpr size_t c_longestName = 8;  // characters

}  // namespace

BEGIN_MESSAGE_MAP(CSwitchBlockDlg, CPlainDialog)
ON_BN_CLICKED(c_newGroup, OnNewGroup)
ON_BN_CLICKED(c_deleteGroup, OnDeleteGroup)
ON_BN_CLICKED(c_confirm, OnOKCommand)
ON_BN_CLICKED(c_leave, OnCancelCommand)
ON_WM_DESTROY()
END_MESSAGE_MAP()

CSwitchBlockDlg::CSwitchBlockDlg(CWnd* parent) : CPlainDialog(c_groupsDialog, parent) {}

void CSwitchBlockDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_groups, m_list);
}

void CSwitchBlockDlg::Fill() {
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "自选", LVCFMT_LEFT, 100);
    m_list.InsertColumn(1, "", LVCFMT_RIGHT, 100);
    FillList("");
    SelectFirst();
    // Registered once the columns exist, which FillList writes to, and before the update is asked
    // for, so that its notice is not missed.
    ISelfBlockManager::instance()->registerCallBacker(this);
    // A group that looks empty here may have been filled on another machine, and is easily deleted.
    ISelfBlockManager::instance()->updateSelfBlockFromServer("");
}

void CSwitchBlockDlg::OnDestroy() {
    // The manager would otherwise keep a pointer to a dialog that is gone.
    ISelfBlockManager::instance()->unregisterCallBacker(this);
    CPlainDialog::OnDestroy();
}

void CSwitchBlockDlg::onSelfBlockChanged() {
    // The selection is read when the mailbox runs this, not when the notice comes, so a choice
    // made in between is kept.
    GetMailbox().Post([this] { FillList(SelectedGroup()); });
}

CString CSwitchBlockDlg::SelectedGroup() const {
    const int row = SelectedRow(m_list);
    return row < 0 ? CString() : m_list.GetItemText(row, 0);
}

void CSwitchBlockDlg::SelectFirst() {
    SelectRow(m_list, 0);
    m_list.SetFocus();
}

// When the selected one has gone, none is: the next press was not meant for another.
void CSwitchBlockDlg::FillList(const CString& selected) {
    ISelfBlockManager* groups = ISelfBlockManager::instance();
    // This drops the selection as well, which is why the caller passes the name to select again.
    m_list.DeleteAllItems();
    for (const SelfGroupInfo& group : groups->getGroupList()) {
        const int row = m_list.InsertItem(m_list.GetItemCount(), group.name.c_str());
        CString level;
        // A group of 12 under a limit of 100 reads "(12/100)".
        level.Format("(%d/%d)", group.count, groups->getGroupUpperLimit());
        m_list.SetItemText(row, 1, level);
        if (group.name == selected.Str())
            SelectRow(m_list, row);
    }
}

// The user's server decides, and may take its time.
void CSwitchBlockDlg::Change(const std::function<common::Result()>& ask,
                             const std::function<void(const common::Result&)>& show) {
    // While a request is under way no second one can be started and nothing confirmed; only
    // leaving stays possible.
    const auto enable = [this](bool enabled) {
        for (const int id : {c_newGroup, c_deleteGroup, c_confirm})
            GetDlgItem(id)->EnableWindow(enabled);
    };
    // The focus moves first, since a disabled button that still held it would swallow the keys.
    m_list.SetFocus();
    enable(false);
    // The outer function calls ask in the background, and the one it returns touches the windows.
    // Both capture by copy, because ask and show refer to temporaries that end when Change
    // returns.
    InBackground(GetMailbox(), [=] {
        return [=, result = ask()] {
            enable(true);
            show(result);
        };
    });
}

void CSwitchBlockDlg::OnNewGroup() {
    CInputNewBlockNameDlg input(this);
    if (input.DoModal() != IDOK)
        return;
    // The same converted name goes to the manager and to FillList, which finds the new row by it.
    const CString name = GroupNameOf(input.GetName());
    Change([name] { return ISelfBlockManager::instance()->addGroup(name); },
           [this, name](const common::Result& result) {
               if (result.ok)
                   FillList(name);
               else
                   MessageBox(result.message.c_str(), "创建分组失败", MB_OK | MB_ICONERROR);
           });
}

void CSwitchBlockDlg::OnDeleteGroup() {
    const int row = SelectedRow(m_list);
    if (row < 0)
        return;
    if (m_list.GetItemCount() == 1) {
        MessageBox(LanguageText(c_lastGroupText), SystemText(c_hintCaptionText), MB_OK | MB_ICONINFORMATION);
        return;
    }
    // Copied before the question is shown: the message box runs its own message loop, in which a
    // notice may rebuild the list and make the row number stale.
    const CString name = m_list.GetItemText(row, 0);
    const CString question = "\"" + name + "\" " + LanguageText(c_reallyDeleteText);
    if (MessageBox(question, LanguageText(c_attentionText), MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    Change([name] { return ISelfBlockManager::instance()->deleteGroup(name); },
           [this](const common::Result& result) {
               if (!TellFailure(result, m_hWnd))
                   return;
               // The deleted name can no longer be matched, so the first row is selected instead.
               FillList("");
               SelectFirst();
           });
}

void CSwitchBlockDlg::OnOK() {
    // Without a selection the dialog still closes with OK and m_chosen stays empty, so the caller
    // has to check it.
    if (const int row = SelectedRow(m_list); row >= 0)
        m_chosen = m_list.GetItemText(row, 0);
    CDialog::OnOK();
}

BEGIN_MESSAGE_MAP(CInputNewBlockNameDlg, CPlainDialog)
ON_EN_CHANGE(c_name, OnNameChanged)
END_MESSAGE_MAP()

CInputNewBlockNameDlg::CInputNewBlockNameDlg(CWnd* parent) : CPlainDialog(c_nameDialog, parent) {}

void CInputNewBlockNameDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_name, m_edit);
}

void CInputNewBlockNameDlg::OnNameChanged() {
    CString typed;
    m_edit.GetWindowText(typed);
    // Counted in characters, not bytes. With eight held, a ninth is undone by writing the last
    // accepted name back.
    if (text::CharCount(typed.Str()) <= c_longestName) {
        m_name = typed;
        return;
    }
    // Setting the text of a single-line edit sends EN_CHANGE again, so this method is entered a
    // second time and assigns m_name; hence the copy. The nested call finds an accepted length and
    // ends there.
    m_edit.SetWindowText(CString(m_name));
    m_edit.SetSel(m_name.GetLength(), m_name.GetLength());
}

// Forbidden characters can be typed and are refused only here. The dialog then stays open with the
// whole text selected, so that typing replaces it.
void CInputNewBlockNameDlg::OnOK() {
    CString complaint;
    if (m_name.IsEmpty())
        complaint = QuoteText(c_noNameText);
    else if (text::FindLast(m_name.Str(), c_forbidden) != std::string::npos)
        complaint = FillIn(QuoteText(c_forbiddenCharactersText), c_forbidden);
    else
        return CDialog::OnOK();
    MessageBox(complaint, SystemText(c_errorCaptionText), MB_OK | MB_ICONERROR);
    m_edit.SetFocus();
    m_edit.SetSel(0, -1);
}

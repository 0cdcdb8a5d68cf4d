#include "controls/KeyboardDlg.h"

#include <cctype>
#include <random>
#include <vector>

#include "skin/Facette.h"

static constexpr int c_templateId = 6013, c_firstKey = 6000, c_keyCount = 47, c_lastKey = c_firstKey + c_keyCount - 1;
static constexpr int c_capsLock = 6092, c_shift = 6093, c_back = 3002;

BEGIN_MESSAGE_MAP(CKeyboardDlg, CDialog)
ON_COMMAND_RANGE(c_firstKey, c_lastKey, OnBtnKeyDown)
ON_COMMAND(c_back, OnBtnBack)
ON_COMMAND(c_capsLock, OnBtnCapsLockClicked)
ON_COMMAND(c_shift, OnBtnShiftClicked)
END_MESSAGE_MAP()

CKeyboardDlg::CKeyboardDlg(CWnd* parent) : CDialog(c_templateId, parent) {}

BOOL CKeyboardDlg::Create(CWnd* parent) {
    struct KeyRow {
        int x, y, count;
    };
    std::vector<DialogItem> items;
    for (const KeyRow row : {KeyRow{1, 2, 13}, {1, 18, 13}, {37, 33, 11}, {55, 49, 10}}) {
        for (int key = 0; key < row.count; ++key)
            items.push_back({"Button", "", c_firstKey + static_cast<int>(items.size()), row.x + 18 * key, row.y, 17, 15,
                             WS_TABSTOP});
    }
    items.insert(items.end(), {{"Button", "大写", c_capsLock, 1, 34, 35, 14, WS_TABSTOP},
                               {"Button", "shift", c_shift, 1, 49, 53, 14, WS_TABSTOP},
                               {"Button", "退格", c_back, 235, 2, 35, 31, WS_TABSTOP},
                               {"Button", "关闭", IDCANCEL, 235, 33, 35, 31, WS_TABSTOP}});
    DialogTemplate dialog{"", 0, 0, 272, 66, WS_POPUP | WS_SYSMENU};
    dialog.items = items.data();
    dialog.count = static_cast<int>(items.size());
    dialog.face = "Microsoft Sans Serif";
    return CreateIndirect(&dialog, parent);
}

BOOL CKeyboardDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    for (CWnd* key = GetWindow(GW_CHILD); key; key = key->GetNextWindow())
        Facette_SubclassWindow(*key, key->GetDlgCtrlID() >= c_firstKey ? "small.keyboard.btn" : "big.keyboard.btn");
    m_offset = static_cast<int>(std::random_device()() % c_keyCount);
    OnShow();
    return TRUE;
}

BOOL CKeyboardDlg::IsPassFilter(char character) const {
    const auto code = static_cast<unsigned char>(character);
    return m_filter == 1 ? std::isdigit(code) != 0 : m_filter != 2 || std::isalnum(code);
}

char CKeyboardDlg::CharacterOf(int id) const {
    const int index = (m_offset + id - c_firstKey) % c_keyCount;
    if (index < 26)
        return static_cast<char>((m_isCapsLock ? 'A' : 'a') + index);
    return (m_isShift ? "~_+|{}:\"<>?!@#$%^&*()" : "`-=\\[];',./1234567890")[index - 26];
}

void CKeyboardDlg::OnShow() {
    for (int id = c_firstKey; m_hWnd && id <= c_lastKey; ++id) {
        const char character = CharacterOf(id);
        SetDlgItemText(id, CString(character, character == '&' ? 2 : 1));
        GetDlgItem(id)->EnableWindow(IsPassFilter(character));
    }
}

void CKeyboardDlg::OnBtnKeyDown(UINT id) {
    Type(CharacterOf(static_cast<int>(id)));
}

void CKeyboardDlg::Type(char character) {
    if (::IsWindow(m_target))
        ::PostMessage(m_target, WM_CHAR, character, 0);
}

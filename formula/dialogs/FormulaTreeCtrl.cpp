#include "formula/dialogs/FormulaTreeCtrl.h"

#include "formula/dialogs/Texts.h"
#include "helpers/text/StringTableRef.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

namespace {

constexpr int c_keyword = 1073;
constexpr DialogItem c_items[] = {
    {"Static", "请输入查找关键字(按F3查找下一个)", -1, 10, 12, 180, 10},
    {"Edit", "", c_keyword, 10, 28, 180, 14, c_field},
    item::Button("确定", IDOK, 82, 62),
    item::Button("取消", IDCANCEL, 140, 62),
};
constexpr DialogTemplate c_dialog{"查找", 0, 0, 200, 84, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), 146, c_dialog);

class CFindIndexDlg : public CFormulaDialog {
public:
    CFindIndexDlg(CString& keyword, CWnd* parent) : CFormulaDialog(146, parent), m_keyword(keyword) {}

private:
    void Fill() override {
        SetDlgItemText(c_keyword, m_keyword);
        SendDlgItemMessage(c_keyword, EM_SETSEL, 0, -1);
    }
    void OnOK() override {
        m_keyword = ItemText(c_keyword);
        CDialog::OnOK();
    }

    CString& m_keyword;
};

}  // namespace

void CFormulaTreeCtrl::Rebuild(const std::vector<CIndexTypeData>& types, CFormulaStore& store, DWORD flags,
                               DWORD extraStyle) {
    m_flags = flags;
    ModifyStyle(0, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS | TVS_TRACKSELECT | extraStyle);
    SetImageList(&m_icons, TVSIL_NORMAL);
    for (const int wanted : {INDEX_TECHNICAL, INDEX_CONDITION, INDEX_TRADING, INDEX_COLOR_KLINE}) {
        for (const CIndexTypeData& type : types) {
            if (type.type == wanted && (flags & wanted) && !m_roots.contains(wanted))
                BuildIndexType(type, store);
        }
    }
    if (flags & VIEW_FINANCE)
        AddNode(QuoteText(c_financeText), CFormulaIcons::Fields, TVI_ROOT, {CRootInfo::Finance});
    if (flags & VIEW_QUOTE)
        AddNode(QuoteText(c_quotesText), CFormulaIcons::Fields, TVI_ROOT, {CRootInfo::Quote});
    if (const HTREEITEM first = GetRootItem()) {
        SelectItem(first);
        Expand(first, TVE_EXPAND);
    }
}

HTREEITEM CFormulaTreeCtrl::AddNode(const CString& text, int icon, HTREEITEM parent, const CRootInfo& node) {
    const HTREEITEM item = InsertItem(text, icon, icon, parent);
    m_nodes[item] = node;
    return item;
}

void CFormulaTreeCtrl::BuildIndexType(const CIndexTypeData& type, CFormulaStore& store) {
    const int lastGroup = type.formulaTypes.empty() ? 0 : type.formulaTypes.back().type;
    const HTREEITEM root =
        AddNode(type.name, CFormulaIcons::IndexType, TVI_ROOT, {CRootInfo::IndexType, type.type, lastGroup});
    m_roots[type.type] = root;
    for (const CFormulaTypeData& group : type.formulaTypes) {
        if (m_flags & VIEW_GROUPS) {
            m_groups[{type.type, group.type}] =
                AddNode(group.name, CFormulaIcons::Group, root, {CRootInfo::Group, type.type, group.type});
        }
    }
    const std::lock_guard lock(store);
    for (int i = 0; i < store.GetFormulaCount(type.type); ++i)
        AddFormula(store.GetFormulaAt(type.type, i));
}

// None for a formula that this tree does not show.
HTREEITEM CFormulaTreeCtrl::ParentOf(const CIndexFormula& formula) const {
    const auto root = m_roots.find(formula.GetIndexType());
    if (root == m_roots.end() || !(m_flags & (formula.IsSystem() ? VIEW_SYSTEM : VIEW_USER)) ||
        (m_flags & VIEW_CALCULATED && formula.IsOfServers()))
        return nullptr;
    const auto group = m_groups.find({formula.GetIndexType(), formula.GetFormulaType()});
    return group == m_groups.end() ? root->second : group->second;
}

CString CFormulaTreeCtrl::FormatItemText(const CIndexFormula& formula) const {
    if (m_flags & VIEW_NAME_ONLY)
        return formula.GetName();
    const CString text = formula.GetName() + "  " + formula.GetDescription();
    if (m_flags & VIEW_NO_ORIGIN)
        return text;
    const CString origin = formula.IsOfServers() ? text::InUsersCharacters("服务器计算")
                                                 : SystemText(formula.IsSystem() ? c_systemText : c_userText);
    return text + "(" + origin + ")";
}

void CFormulaTreeCtrl::AddFormula(CIndexFormula* formula) {
    if (const HTREEITEM parent = ParentOf(*formula)) {
        AddNode(FormatItemText(*formula), CFormulaIcons::Formula, parent,
                {CRootInfo::Formula, formula->GetIndexType(), formula->GetFormulaType(), formula->shared_from_this()});
    }
}

void CFormulaTreeCtrl::RefreshFormula(CIndexFormula* formula) {
    HTREEITEM item = FindItem(formula);
    if (item && GetParentItem(item) == ParentOf(*formula)) {
        m_nodes[item].group = formula->GetFormulaType();
        SetItemText(item, FormatItemText(*formula));
    } else {
        RemoveFormula(formula);
        AddFormula(formula);
        item = FindItem(formula);
    }
    if (!item)  // not shown here
        return;
    SelectItem(item);
    EnsureVisible(item);
}

void CFormulaTreeCtrl::RemoveFormula(const CIndexFormula* formula) {
    const HTREEITEM item = FindItem(formula);
    if (!item)
        return;
    if (item == m_lastMatch)
        m_lastMatch = nullptr;
    m_nodes.erase(item);
    DeleteItem(item);
}

CRootInfo CFormulaTreeCtrl::GetNode(HTREEITEM item) const {
    const auto found = m_nodes.find(item);
    return found == m_nodes.end() ? CRootInfo() : found->second;
}

HTREEITEM CFormulaTreeCtrl::FindItem(const CIndexFormula* formula) const {
    for (const auto& [item, node] : m_nodes) {
        if (node.formula.get() == formula)
            return item;
    }
    return nullptr;
}

HTREEITEM CFormulaTreeCtrl::GetDeepestFirstItem() const {
    HTREEITEM item = GetRootItem();
    while (item && GetChildItem(item))
        item = GetChildItem(item);
    return item;
}

std::vector<HTREEITEM> CFormulaTreeCtrl::GetItemsBelow(HTREEITEM parent) const {
    std::vector<HTREEITEM> items;
    for (HTREEITEM item = parent ? GetChildItem(parent) : GetRootItem(); item; item = GetNextSiblingItem(item)) {
        items.push_back(item);
        const std::vector<HTREEITEM> below = GetItemsBelow(item);
        items.insert(items.end(), below.begin(), below.end());
    }
    return items;
}

bool CFormulaTreeCtrl::SelectNextMatch() {
    bool started = !m_lastMatch;
    for (const HTREEITEM item : GetItemsBelow()) {
        if (started && GetNode(item).formula &&
            text::Find(GetItemText(item).Str(), m_keyword.Str()) != std::string::npos) {
            m_lastMatch = item;
            SelectItem(item);
            EnsureVisible(item);
            return true;
        }
        started = started || item == m_lastMatch;
    }
    m_lastMatch = nullptr;
    return false;
}

CString CFormulaTreeCtrl::Find(bool ask) {
    if (ask) {
        if (CFindIndexDlg(m_keyword, GetParent()).DoModal() != IDOK)
            return m_keyword;
        m_lastMatch = nullptr;
        SetFocus();
    }
    if (!m_keyword.IsEmpty() && !SelectNextMatch() && !ask) {
        CString text;
        text.Format(QuoteText(c_notFoundText), m_keyword);
        ShowHint(text);
    }
    return m_keyword;
}

#pragma once

#include <map>
#include <vector>

#include "formula/dialogs/FormulaDialog.h"
#include "formula/library/IndexTypeData.h"
#include "formula/model/FormulaStore.h"

// What a tree shows, besides the bits of the index types.
enum FormulaViewFlag : DWORD {
    VIEW_ALL_TYPES = 0xF,
    VIEW_GROUPS = 0x10,
    VIEW_SYSTEM = 0x20,
    VIEW_USER = 0x40,
    VIEW_NAME_ONLY = 0x80,
    VIEW_NO_ORIGIN = 0x100,
    VIEW_FINANCE = 0x200,
    VIEW_QUOTE = 0x400,
    VIEW_CALCULATED = 0x800,  // without the indicators that the servers calculate
    VIEW_LIBRARY = VIEW_ALL_TYPES | VIEW_GROUPS | VIEW_SYSTEM | VIEW_USER,
};

// What an item of the tree stands for.
struct CRootInfo {
    enum Kind { None, IndexType, Group, Formula, Finance, Quote };

    Kind kind = None;
    int indexType = INDEX_TECHNICAL;
    int group = 0;                           // where a new formula goes
    std::shared_ptr<CIndexFormula> formula;  // another window may delete it from the library
};

// The formulas of a store under their index types and groups.
class CFormulaTreeCtrl : public CTreeCtrl {
public:
    void Rebuild(const std::vector<CIndexTypeData>& types, CFormulaStore& store, DWORD flags, DWORD extraStyle = 0);
    void AddFormula(CIndexFormula* formula);
    void RefreshFormula(CIndexFormula* formula);  // as it is now, and selects it
    void RemoveFormula(const CIndexFormula* formula);

    CRootInfo GetNode(HTREEITEM item) const;
    CRootInfo GetSelectedNode() const { return GetNode(GetSelectedItem()); }
    HTREEITEM GetDeepestFirstItem() const;
    HTREEITEM FindItem(const CIndexFormula* formula) const;
    std::vector<HTREEITEM> GetItemsBelow(HTREEITEM parent = nullptr) const;  // depth first

    CString Find(bool ask);  // the keyword in force afterwards
    void SetKeyword(const CString& keyword) { m_keyword = keyword; }

private:
    HTREEITEM AddNode(const CString& text, int icon, HTREEITEM parent, const CRootInfo& node);
    void BuildIndexType(const CIndexTypeData& type, CFormulaStore& store);
    HTREEITEM ParentOf(const CIndexFormula& formula) const;
    CString FormatItemText(const CIndexFormula& formula) const;
    bool SelectNextMatch();

    DWORD m_flags = VIEW_LIBRARY;
    CFormulaIcons m_icons;
    std::map<HTREEITEM, CRootInfo> m_nodes;
    std::map<int, HTREEITEM> m_roots;
    std::map<std::pair<int, int>, HTREEITEM> m_groups;  // by index type and group
    CString m_keyword;
    HTREEITEM m_lastMatch = nullptr;
};

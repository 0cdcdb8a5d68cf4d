#include "config/objects/MenuBar.h"

#include <algorithm>

#include "helpers/text/Elements.h"
#include "helpers/text/MenuText.h"
#include "outside/identra/ActivityMgr.h"
#include "platform/user/Menu.h"

namespace {

constexpr int c_itemsInColumn = 25;

MenuButtonRecord WindowButton(int id, const CString& name) {
    const CString start = "top_btn_" + name;
    return {id, true, "", start + "_normal.png", start + "_over.png", start + "_down.png", "", ""};
}

CMenuItem ReadItem(const TiXmlElement* element) {
    CMenuItem item;
    item.enabled = TextOf(element, "enable") != "false";
    item.check = TextOf(element, "check") == "true";
    item.caption = TextOf(element, "caption");
    item.extra = TextOf(element, "extra");
    item.grant = TextOf(element, "grant");
    item.name = TextOf(element, "name");
    const CString action = TextOf(element, "action");
    const int dot = action.Find('.');
    item.module = dot < 0 ? CString() : action.Left(dot);
    item.command = action.Mid(dot + 1);
    if (item.caption == "炒股大赛") {
        item.module = "openQuoteBrowser";
        item.command = IActivityMgr::instance()->GetActivityUrl(1);
    }
    return item;
}

// What removed entries leave behind: emptied sub-menus, and separators that separate nothing.
void CloseGaps(HMENU menu) {
    const auto isSeparator = [menu](int at) {
        return !GetSubMenu(menu, at) && (GetMenuState(menu, at, MF_BYPOSITION) & MF_SEPARATOR);
    };
    for (int at = GetMenuItemCount(menu) - 1; at >= 0; --at) {
        const HMENU subMenu = GetSubMenu(menu, at);
        if (subMenu)
            CloseGaps(subMenu);
        const bool isLast = at == GetMenuItemCount(menu) - 1;
        if (subMenu ? GetMenuItemCount(subMenu) == 0 : isSeparator(at) && (isLast || isSeparator(at + 1)))
            DeleteMenu(menu, at, MF_BYPOSITION);
    }
    if (GetMenuItemCount(menu) > 0 && isSeparator(0))
        DeleteMenu(menu, 0, MF_BYPOSITION);
}

}  // namespace

CQxMenuBarCfg::TopButton::~TopButton() {
    for (const auto& [id, item] : items)
        delete item;
    if (IsMenu(menu))
        DestroyMenu(menu);
}

CQxMenuBarCfg::CQxMenuBarCfg(CConfigBase* file, MachineUid machineUid)
    : CConfigObject(file),
      m_machineUid(std::move(machineUid)),
      m_close(WindowButton(1, "close")),
      m_max(WindowButton(2, "max")),
      m_restore(WindowButton(2, "restore")),
      m_min(WindowButton(3, "min")),
      m_show(WindowButton(4, "show")),
      m_hide(WindowButton(4, "hide")) {}

int CQxMenuBarCfg::GetMainMenu(CPtrArray* out) {
    if (m_mainMenu.empty()) {
        for (TiXmlElement* element : ChildrenOf(m_file->FindBuiltInNode("//MainMenu"), "Menu")) {
            auto top = std::make_unique<TopButton>();
            top->caption = TextOf(element, "caption");
            top->accessKey = top->caption.Mid(top->caption.Find('&') + 1, 1);
            top->menu = CreatePopupMenu();
            BuildItems(*top, top->menu, element);
            m_mainMenu.push_back(std::move(top));
        }
    }
    for (const auto& top : m_mainMenu)
        out->Add(top.get());
    return static_cast<int>(out->GetSize());
}

// Separators and sub-menus use up numbers too.
CMenuItem* CQxMenuBarCfg::AddItem(CMenuTopButton& top, const CMenuItem& item) {
    auto* own = new CMenuItem(item);
    own->id = ++m_lastCommand;
    top.items[m_lastCommand] = own;
    return own;
}

void CQxMenuBarCfg::BuildItems(CMenuTopButton& top, HMENU menu, TiXmlElement* parent) {
    for (TiXmlElement* element : ChildrenOf(parent, "Item")) {
        const CMenuItem* item = AddItem(top, ReadItem(element));
        if (element->FirstChild()) {
            HMENU subMenu = CreatePopupMenu();
            AppendMenu(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(subMenu), item->caption);
            BuildItems(top, subMenu, element);
        } else if (item->caption == "separator") {
            AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
        } else {
            const UINT grey = item->enabled ? 0 : MF_GRAYED;
            AppendMenu(menu, grey | (item->check ? MF_CHECKED : 0), static_cast<UINT_PTR>(item->id), item->caption);
        }
    }
}

HMENU CQxMenuBarCfg::BuildSubMenu(CMenuTopButton& top, const CPtrArray& items) {
    HMENU menu = CreatePopupMenu();
    for (int i = 0; i < static_cast<int>(items.GetSize()); ++i) {
        const CMenuItem* item = AddItem(top, *static_cast<const CMenuItem*>(items[i]));
        const UINT column = i % c_itemsInColumn == 0 ? MF_MENUBREAK : 0;
        AppendMenu(menu, column | (item->enabled ? 0 : MF_GRAYED), static_cast<UINT_PTR>(item->id),
                   MenuText(item->caption));
    }
    return menu;
}

int CQxMenuBarCfg::SetMenuSubMenu(CMenuTopButton** top, int entry, CPtrArray* items) {
    if (!top || !*top || entry < 0 || entry >= GetMenuItemCount((*top)->menu))
        return 0;
    char text[1024] = "";
    GetMenuString((*top)->menu, entry, text, sizeof text, MF_BYPOSITION);
    HMENU subMenu = BuildSubMenu(**top, *items);
    return ModifyMenu((*top)->menu, entry, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(subMenu), text);
}

int CQxMenuBarCfg::SetItemSubMenu(CMenuTopButton** top, int entry, CPtrArray* items, int item) {
    HMENU menu = top && *top && entry >= 0 ? GetSubMenu((*top)->menu, entry) : nullptr;
    if (!menu || item < 0 || item >= GetMenuItemCount(menu))
        return 0;
    char text[1024] = "";
    GetMenuString(menu, item, text, sizeof text, MF_BYPOSITION);
    HMENU subMenu = items->IsEmpty() ? nullptr : BuildSubMenu(**top, *items);
    return ModifyMenu(menu, item, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(subMenu), text);
}

int CQxMenuBarCfg::RemoveMenuItems(CMenuTopButton** top, CWordArray* ids) {
    if (!top || !*top)
        return 0;
    CMenuTopButton& menu = **top;
    for (WORD id : *ids) {
        const auto item = menu.items.find(id);
        if (item == menu.items.end())
            continue;
        delete item->second;
        menu.items.erase(item);
        DeleteMenu(menu.menu, id, MF_BYCOMMAND);
    }
    CloseGaps(menu.menu);
    if (menu.items.empty()) {
        std::erase_if(m_mainMenu, [&](const auto& known) { return known.get() == &menu; });
        *top = nullptr;
    }
    return 1;
}

int CQxMenuBarCfg::GetMenuButtons(CPtrArray* out) {
    if (m_buttons.empty()) {
        for (const TiXmlElement* item : ChildrenOf(m_file->FindBuiltInNode("//MenuButtons"), "Item"))
            m_buttons.push_back(std::make_unique<MenuButtonRecord>(
                MenuButtonRecord{IntOf(item, "id"), TextOf(item, "visible").CompareNoCase("false") != 0,
                                 TextOf(item, "caption"), TextOf(item, "img"), TextOf(item, "imgOver"),
                                 TextOf(item, "imgDown"), TextOf(item, "grant"), TextOf(item, "param")}));
    }
    for (const auto& button : m_buttons)
        out->Add(button.get());
    return static_cast<int>(out->GetSize());
}

int CQxMenuBarCfg::RemoveMenuButton(MenuButtonRecord** button) {
    const auto known =
        std::ranges::find_if(m_buttons, [&](const auto& own) { return button && *button && own->id == (*button)->id; });
    if (known == m_buttons.end())
        return 0;
    m_buttons.erase(known);
    *button = nullptr;
    return 1;
}

int CQxMenuBarCfg::GetLogos(CPtrArray* out) {
    if (m_logos.empty()) {
        for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//Logo"), "Item"))
            m_logos.push_back(std::make_unique<CToolBarLogo>(CToolBarLogo{IntOf(item, "id"), TextOf(item, "img")}));
    }
    out->RemoveAll();
    for (const auto& logo : m_logos)
        out->Add(logo.get());
    return static_cast<int>(out->GetSize());
}

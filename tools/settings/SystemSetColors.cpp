/*
 * Lets the user pick a colour scheme, change its colours and copy, delete or reset schemes.
 * Changed colours wait in m_chosen, by scheme and item id, and lie over the stored ones until
 * Apply writes them. Saving as, deleting and resetting act on the settings at once, so Cancel
 * doesn't undo them. After a change of the list of schemes ShowSchemes refills the combo box, and
 * ShowItems then rebuilds the rows for the scheme chosen there.
 */
#include "tools/settings/SystemSetColors.h"

#include <algorithm>
#include <cstring>

#include "config/Color.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/PlainDialog.h"
#include "helpers/window/RepaintAll.h"
#include "platform/mfc/ColorDialog.h"
#include "tools/core/NameDialog.h"
#include "tools/core/Texts.h"

namespace {

using Page = CSystemSetColors;
constexpr int c_lastItem = 1999, c_swatchWidth = 28, c_swatchHeight = 14;

constexpr DialogItem c_items[] = {
    item::Label("当前方案", 7, 9, 38),
    item::Combo(Page::c_schemeId, 47, 7, 172),
    item::List(Page::c_listId, 7, 26, 212, 167, LVS_SINGLESEL | LVS_SHAREIMAGELISTS),
    item::Button("修改颜色", Page::c_changeId, 226, 26, 57),
    item::Button("方案另存为", Page::c_saveAsId, 226, 54, 57),
    item::Button("删除方案", Page::c_deleteId, 226, 72, 57),
    item::Button("恢复缺省", Page::c_resetId, 226, 90, 57),
};
constexpr DialogTemplate c_template{"配色方案", 0, 0, c_pageWidth, c_pageHeight, item::c_page, c_items};
const DialogResource c_resource(ThisModule(), Page::IDD, c_template);

void AddSwatch(CImageList& swatches, COLORREF color) {
    CClientDC screen(nullptr);
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&screen, c_swatchWidth, c_swatchHeight);
    CDC dc;
    dc.CreateCompatibleDC(&screen);
    CBitmap* old = dc.SelectObject(&bitmap);
    // The grey stays visible as a frame one pixel wide around the colour, which fills 26 by 12 of
    // the 28 by 14 pixels.
    dc.FillSolidRect(0, 0, c_swatchWidth, c_swatchHeight, RGB(128, 128, 128));
    dc.FillSolidRect(1, 1, c_swatchWidth - 2, c_swatchHeight - 2, color);
    // The bitmap must be out of the context before the image list can copy it.
    dc.SelectObject(old);
    swatches.Add(&bitmap, nullptr);
}

}  // namespace

BEGIN_MESSAGE_MAP(CSystemSetColors, CPropertyPage)
ON_CBN_SELCHANGE(c_schemeId, OnSchemeChanged)
ON_NOTIFY(NM_DBLCLK, c_listId, OnDoubleClick)
ON_BN_CLICKED(c_changeId, OnChange)
ON_BN_CLICKED(c_saveAsId, OnSaveAs)
ON_BN_CLICKED(c_deleteId, OnDelete)
ON_BN_CLICKED(c_resetId, OnResetScheme)
END_MESSAGE_MAP()

void CSystemSetColors::Fill() {
    m_list.Take(*this, c_listId, {{"项目", 70}, {"颜色", 30}});
    m_swatches.Create(c_swatchWidth, c_swatchHeight, ILC_COLOR24, 0, 64);
    // The list's style shares image lists, so the control doesn't destroy this one, which belongs
    // to the page.
    m_list.SetImageList(&m_swatches, LVSIL_SMALL);
    CString current;
    m_colors.GetCurrentSchemeName(&current);
    ShowSchemes(current);
}

// Refills the combo box and chooses the given scheme, or the first one if it isn't there.
void CSystemSetColors::ShowSchemes(const CString& chosen) {
    CStringArray names;
    m_colors.GetSchemeNames(&names);
    m_schemes.assign(names.begin(), names.end());
    const auto found = std::ranges::find(m_schemes, chosen);
    FillCombo(*this, c_schemeId, m_schemes, found == m_schemes.end() ? 0 : static_cast<int>(found - m_schemes.begin()));
    ShowItems();
}

// The scheme chosen in the combo box, which need not be the current one in the settings. Empty if
// nothing valid is chosen.
CString CSystemSetColors::Scheme() const {
    const size_t chosen = ComboChoice(*this, c_schemeId);
    return chosen < m_schemes.size() ? m_schemes[chosen] : CString();
}

// Counts over all schemes: two changed colours in one and three in another give 5.
size_t CSystemSetColors::CountUnsaved() const {
    size_t count = 0;
    for (const auto& [scheme, chosen] : m_chosen)
        count += chosen.size();
    return count;
}

// An unsaved colour wins over the stored one. The id must exist in the chosen scheme, as the item
// is used without a test. Looking up may add an empty entry to m_chosen, which neither the count
// nor Apply notices.
COLORREF CSystemSetColors::ShownColor(int id) {
    const auto& chosen = m_chosen[Scheme()];
    const auto found = chosen.find(id);
    return found != chosen.end() ? found->second : m_colors.GetColorItem(id, Scheme())->color;
}

void CSystemSetColors::ShowItems() {
    const CString scheme = Scheme();
    m_ids.RemoveAll();
    m_swatches.SetImageCount(0);
    CRowList::Rows rows;
    // The ids have gaps. Id, swatch and row are added together, so they share an index: ids 1, 2
    // and 5 become rows 0, 1 and 2.
    for (int id = 1; id <= c_lastItem; ++id) {
        const ColorProperty* item = m_colors.GetColorItem(id, scheme);
        if (!item)
            continue;
        m_ids.Add(id);
        AddSwatch(m_swatches, ShownColor(id));
        // strnlen stops at the end of the array, in case a name fills it without a terminating
        // zero.
        rows.push_back(
            {std::string(item->name, strnlen(item->name, sizeof item->name)), m_colors.ToHtmlColor(ShownColor(id))});
    }
    m_list.Show(std::move(rows));
    m_list.Select(0);

    // Deleting a built-in scheme, or resetting one of the user's, would make it vanish.
    const bool isBuiltIn = ComboChoice(*this, c_schemeId) < m_colors.GetBuiltInSchemeCount();
    GetDlgItem(c_deleteId)->EnableWindow(!isBuiltIn);
    GetDlgItem(c_resetId)->EnableWindow(isBuiltIn);
}

// Shows the scheme without making it the current one; that waits for Apply.
void CSystemSetColors::OnSchemeChanged() {
    ShowItems();
    SetModified();
}

void CSystemSetColors::OnChange() {
    // The position is noted because ShowItems rebuilds the list and selects row 0.
    const int row = m_list.SelectedRow(), top = m_list.GetTopIndex();
    if (row < 0)
        return;
    CColorDialog ask(ShownColor(m_ids[row]), CC_RGBINIT | CC_FULLOPEN, this);
    if (ask.DoModal() != IDOK)
        return;
    m_chosen[Scheme()][m_ids[row]] = ask.GetColor();
    ShowItems();
    // Going to the end first makes the next call scroll upwards, which puts the old top row at the
    // top again. With 100 rows, ten visible and 40 on top, the list goes to 90 and then back to
    // 40. Without this step row 40 would end up at the bottom.
    m_list.EnsureVisible(m_list.GetItemCount() - 1, FALSE);
    m_list.EnsureVisible(top, FALSE);
    m_list.Select(row);
    SetModified();
}

void CSystemSetColors::OnSaveAs() {
    const CString name = AskForName(this, QuoteText(c_saveSchemeAsText), "", [this](const CString& typed) {
        // Case is ignored, so "dark" is refused when "Dark" exists.
        const bool isTaken =
            std::ranges::any_of(m_schemes, [&](const CString& s) { return s.CompareNoCase(typed) == 0; });
        return isTaken ? LanguageText(c_nameExistsText) : CString();
    });
    if (name.IsEmpty())
        return;
    // The copy takes the stored colours and then the unsaved ones on top. These are dropped for
    // the old scheme, which so keeps what was stored. All this must happen before ShowSchemes,
    // which changes what Scheme() returns.
    m_colors.CopyScheme(name, Scheme());
    for (const auto& [id, color] : m_chosen[Scheme()])
        m_colors.SetSchemeColor(name, id, color);
    m_chosen.erase(Scheme());
    Publish(m_colors);
    RepaintAll();
    ShowSchemes(name);
    // The new scheme is stored and shown, but becomes the current one with Apply.
    SetModified();
}

void CSystemSetColors::OnDelete() {
    const CString scheme = Scheme();
    if (!tools::Ask(FillIn(QuoteText(c_deleteSchemeText), scheme)))
        return;
    m_colors.DeleteScheme(scheme);
    // Otherwise Apply would still write the waiting colours to the deleted scheme.
    m_chosen.erase(scheme);
    Publish(m_colors);
    RepaintAll();
    // Asked again after the deletion, as the deleted scheme may have been the current one.
    CString current;
    m_colors.GetCurrentSchemeName(&current);
    ShowSchemes(current);
}

void CSystemSetColors::OnResetScheme() {
    const CString scheme = Scheme();
    if (!tools::Ask(FillIn(QuoteText(c_resetSchemeText), scheme)))
        return;
    // m_ids holds the items shown for this scheme. The waiting colours go too, or they would still
    // cover the reset ones.
    m_colors.ResetScheme(scheme, m_ids);
    m_chosen.erase(scheme);
    Publish(m_colors);
    RepaintAll();
    ShowItems();
}

// Writes the waiting colours of all schemes, not just of the one shown, and then makes the shown
// scheme the current one.
bool CSystemSetColors::Apply() {
    for (const auto& [scheme, chosen] : m_chosen) {
        for (const auto& [id, color] : chosen)
            m_colors.SetSchemeColor(scheme, id, color);
    }
    // The sheet can stay open after Apply, and Cancel must not count these colours as unsaved any
    // more.
    m_chosen.clear();
    CString current;
    m_colors.GetCurrentSchemeName(&current);
    if (current != Scheme())
        m_colors.SetCurrentScheme(Scheme());
    Publish(m_colors);
    RepaintAll();
    return true;
}

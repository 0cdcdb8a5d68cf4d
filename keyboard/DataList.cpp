#include "keyboard/DataList.h"

#include <algorithm>

#include "app/Verbs.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/StringTableRef.h"
#include "keyboard/KeyCommands.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/hostora/FindService.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

namespace {

constexpr int c_functionText = 10304, c_indicatorText = 10305;

constexpr int c_iconMargin = 12;
constexpr int64_t c_canAdd = 8, c_canRemove = 16;  // bits of an entry's third item

std::shared_ptr<CxImage> Picture(const char* name) {
    return GetSkinPicture(CString("KeyboardWizard\\") + name);
}

int64_t GroupState(const common::CodeID& code) {
    return ISelfBlockManager::instance()->isSelfStock(code) ? c_canRemove : c_canAdd;
}

ItemConstructionStruct Item(const CString& text, WORD color, WORD font, DWORD flags, double share, int64_t extent) {
    ItemConstructionStruct item{};
    text::Copy(item.text, text.Str());
    item.color = color;
    item.font = font;
    item.itemFlags = flags;
    item.share = share;
    item.extent = extent;
    return item;
}

}  // namespace

CDrawDataList::CDrawDataList() {
    SetStyle(0x111);
    SetTableMargin(CRect(0, 6, 0, 0));
}

void CDrawDataList::InitTable() {
    CreateVerScroll(0x1121);
    SetRowCount(0);
    SetRowHeight(23);
    SetColCount(1);
}

void CDrawDataList::SetTarget(HWND owner, HWND focusBack) {
    m_owner = owner;
    m_focusBack = focusBack ? focusBack : owner;
}

void CDrawDataList::Clear() {
    RemoveAllCell();
    SetRowCount(0);
    m_rowsShown.clear();
    InValidate(nullptr, FALSE);
}

void CDrawDataList::Show(SearchResult result) {
    RemoveAllCell();
    SetRowCount(0);
    m_rowsShown.clear();
    const auto add = [this](const auto& entries) {
        bool groupStart = !m_rowsShown.empty();
        for (const auto& entry : entries) {
            if (m_rowsShown.size() == c_mostRows)
                return;
            AddRow(entry, groupStart);
            groupStart = false;
        }
    };
    add(result.shortcuts);
    add(result.indicators);
    add(result.blocks);
    add(result.securities);
    SetRowCount(static_cast<int>(m_rowsShown.size()));
    IScrollNotify_SetPosition(0, 1, 0);
    if (!m_rowsShown.empty()) {
        SetActiveRow(0);
        NotifyHighlight();
    }
    InValidate(nullptr, FALSE);
}

void CDrawDataList::AddRow(const Row& row, bool groupStart) {
    struct Texts {
        CString first, second, third;
        double share1, share2;
    };
    const Texts texts = std::visit(
        [](const auto& entry) -> Texts {
            using Entry = std::decay_t<decltype(*entry)>;
            if constexpr (std::is_same_v<Entry, ShortcutEntry>)
                return {entry->key, entry->keyName, QuoteText(c_functionText), 0.3, 0.55};
            else if constexpr (std::is_same_v<Entry, IndicatorEntry>)
                return {entry->name, entry->description, QuoteText(c_indicatorText), 0.3, 0.55};
            else if constexpr (std::is_same_v<Entry, BlockEntry>)
                return {std::string(text::Cut(entry->label.Str(), 8)).c_str(), entry->name, "", 0.3, 0.5};
            else
                return {entry->displayCode, entry->name, "", 0.3, 0.4};
        },
        row);
    common::CodeID code;
    const int64_t state = CodeOf(row, code) ? GroupState(code) : 0;
    CArray<ItemConstructionStruct, const ItemConstructionStruct&> items;
    items.Add(Item(texts.first, 0xD000, 11, 0x10001, texts.share1, groupStart));
    items.Add(Item(texts.second, 0xE000, 12, 0x10001, texts.share2, 0));
    items.Add(Item(texts.third, 0xF000, 13, 0x10004, 0, state));
    CreateCell(items, 0, -1);
    m_rowsShown.push_back(row);
}

bool CDrawDataList::CodeOf(const Row& row, common::CodeID& code) const {
    if (const auto* security = std::get_if<std::shared_ptr<const KeyboardCandidate>>(&row)) {
        code = (*security)->code;
        return true;
    }
    const auto* block = std::get_if<std::shared_ptr<const BlockEntry>>(&row);
    if (!block || (*block)->selfGroups)
        return false;
    code = {common::TYPE_BLOCK, common::MARKET_BK, (*block)->code.Str()};
    return true;
}

const CDrawDataList::Row* CDrawDataList::Selected() {
    const int row = GetLastActiveRow();
    return row >= 0 && row < static_cast<int>(m_rowsShown.size()) ? &m_rowsShown[row] : nullptr;
}

void CDrawDataList::Tell(WPARAM what, LPARAM value) {
    if (m_owner)
        SendMessage(m_owner, WM_KEYBOARD_NOTIFY, what, value);
}

BOOL CDrawDataList::OpenSelection() {
    const Row* selected = Selected();
    if (!selected)
        return TRUE;
    const LinkagePairs source{{"source_module", "搜索"}};
    const Row row = *selected;  // giving the focus back empties the list
    const bool control = GetKeyState(VK_CONTROL) < 0;
    if (m_focusBack)
        SetFocus(m_focusBack);
    if (const auto* command = std::get_if<std::shared_ptr<const ShortcutEntry>>(&row)) {
        Tell(KN_COMMAND, (*command)->cmdId);
    } else if (const auto* indicator = std::get_if<std::shared_ptr<const IndicatorEntry>>(&row)) {
        Tell(KN_INDICATOR, reinterpret_cast<LPARAM>(indicator->get()));
    } else if (const auto* security = std::get_if<std::shared_ptr<const KeyboardCandidate>>(&row)) {
        m_securities.StoreCount(**security);
        const auto property = PropertyOf((*security)->code);
        Tell(control ? KN_STOCK_WITH_CTRL : KN_STOCK, reinterpret_cast<LPARAM>(property.get()));
        OpenSecurity((*security)->code, source);
    } else {
        common::CodeID code;
        if (CodeOf(row, code))
            OpenSecurity(code, source);
        else
            OpenSelfGroups();
    }
    return TRUE;
}

void CDrawDataList::OpenSelfGroups() {
    Tell(KN_COMMAND, KEYCMD_OWN_GROUPS);
}

void CDrawDataList::NotifyHighlight() {
    const Row* row = Selected();
    const auto* security = row ? std::get_if<std::shared_ptr<const KeyboardCandidate>>(row) : nullptr;
    if (!security)
        return;
    const auto property = PropertyOf((*security)->code);
    Tell(KN_STOCK_SELECTED, reinterpret_cast<LPARAM>(property.get()));
}

int CDrawDataList::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* message) {
    if (CDrawTableBase::MouseDown(flags, point, message)) {
        NotifyHighlight();
        if (m_mode)
            ClickIcon(point);
    }
    return 0;
}

int CDrawDataList::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* message) {
    if (CDrawTableBase::MouseDBDown(flags, point, message))
        OpenSelection();
    return 0;
}

CRect CDrawDataList::IconRect(const CRect& row, CxImage* icon) const {
    const int left = row.right - icon->GetWidth() - c_iconMargin;
    const int top = row.top + (row.Height() - icon->GetHeight()) / 2;
    return CRect(CPoint(left, top), CSize(icon->GetWidth(), icon->GetHeight()));
}

void CDrawDataList::ClickIcon(CPoint point) {
    const int cell = GetLastActiveRow();
    const Row* row = Selected();
    common::CodeID code;
    if (!row || !CodeOf(*row, code))
        return;
    const int64_t state = GetItemExtent(cell, 2);
    const auto icon = Picture(state & c_canAdd ? "addToGroup.png" : "removeFromGroup.png");
    if (!icon->IsValid() || !IconRect(GetCellRect(cell), icon.get()).PtInRect(point))
        return;
    const auto property = PropertyOf(code);
    if (!property || property->code.code.empty())
        return;
    if (state & c_canAdd) {
        auto* tools = FindService<IUtilane>("Utilane.MainInterface");
        CArray<common::CodeProperty, const common::CodeProperty&> codes;
        codes.Add(*property);
        if (!tools || tools->ShowSelfBlockMng(codes, 0, 0) != 1)
            return;
    } else {
        ISelfBlockManager::instance()->deleteStockFromAllGroups(code);
    }
    SetItemExtent(cell, 2, GroupState(code));
    InValidate(nullptr, FALSE);
}

void CDrawDataList::Page(int direction) {
    const int shown = std::max(1, GetShowRowCount());
    const int first = GetMove().y;
    if (!IScrollNotify_SetPosition(first + direction * shown, 1, 1))
        return;
    m_pVerScroll->SetPos(GetMove().y);
    RemoveAllActiveRow();
    SetActiveRow(GetMove().y);
}

int CDrawDataList::OnKey(UINT key, UINT repeat, UINT flags) {
    switch (key) {
        case VK_RETURN:
            return OpenSelection();
        case VK_PRIOR:
            Page(-1);
            return 1;
        case VK_NEXT:
            Page(1);
            return 1;
        default:
            return CDrawTableBase::OnKey(key, repeat, flags);
    }
}

void CDrawDataList::DrawTableBK(CDC* dc) {
    CRect table = GetRect();
    dc->FillSolidRect(&table, RGB(255, 255, 255));
}

void CDrawDataList::DrawMatched(CDC* dc, const CDrawItem& item, CRect rect, const CString& before,
                                const CString& matched, const CString& after) {
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&rect);
    dc->SetBkMode(TRANSPARENT);
    rect.left += 10;
    const auto draw = [&](const CString& text, bool highlight) {
        if (text.IsEmpty())
            return;
        CFont* font = highlight ? SettingsFont(2042) : nullptr;
        if (!font)
            font = DrawTool::GetFont(item.font, false);
        if (font)
            dc->SelectObject(font);
        dc->SetTextColor(highlight ? SettingsColor(1407, 0xFFFF00) : DrawTool::GetColor(item.color));
        dc->DrawText(text, &rect, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
        rect.left += dc->GetTextExtent(text).cx;
    };
    draw(before, false);
    draw(matched, true);
    draw(after, false);
    dc->RestoreDC(saved);
}

BOOL CDrawDataList::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    const int row = cell.y;
    const CDrawItem* shown = GetItem(cell, item);
    if (!shown || row >= static_cast<int>(m_rowsShown.size()))
        return FALSE;
    if (item == 0) {
        CRect whole = GetCellRect(row);
        if (row == GetLastActiveRow()) {
            const auto picture = Picture("selectHighLight.png");
            if (picture->IsValid())
                picture->Draw(*dc, CRect(whole.left, whole.top, GetRect().right, whole.bottom));
        }
        const auto separator = Picture("separator.png");
        if (shown->extent && separator->IsValid())
            separator->Draw(*dc, CRect(whole.left, whole.top, whole.right, whole.top + separator->GetHeight()));
    }
    common::CodeID code;
    if (item == 2 && CodeOf(m_rowsShown[row], code)) {
        const auto icon = Picture(shown->extent & c_canAdd ? "addToGroup.png" : "removeFromGroup.png");
        if (m_mode && icon->IsValid()) {
            const CRect place = IconRect(rect, icon.get());
            icon->Draw(*dc, place.left, place.top);
        }
        return TRUE;
    }
    const auto* security = std::get_if<std::shared_ptr<const KeyboardCandidate>>(&m_rowsShown[row]);
    if (!security)
        return FALSE;
    if (item == 0) {
        const TextPart& part = (*security)->codeMatch;
        const CString& text = (*security)->displayCode;
        DrawMatched(dc, *shown, rect, text.Left(part.offset), text.Mid(part.offset, part.length),
                    text.Mid(part.offset + part.length));
    } else {
        const TextPart& part = (*security)->nameMatch;
        const std::u16string& name = (*security)->wideName;
        DrawMatched(dc, *shown, rect, text::Utf16ToGbk(name.substr(0, part.offset)).c_str(),
                    text::Utf16ToGbk(name.substr(part.offset, part.length)).c_str(),
                    text::Utf16ToGbk(name.substr(part.offset + part.length)).c_str());
    }
    return TRUE;
}

// The grid's cells, stored or asked for, and what it tells its owner.
#include <cstring>

#include "controls/GridCtrl.h"

static bool IsCellType(const CRuntimeClass* type) {
    return type && type->m_pfnCreateObject && type->IsDerivedFrom(RUNTIME_CLASS(CGridCellBase));
}

static void ReadItem(const CGridCellBase& cell, _GV_ITEM& item) {
    if (item.mask & GVIF_TEXT)
        item.text = cell.GetText();
    if (item.mask & GVIF_PARAM)
        item.param = cell.GetData();
    if (item.mask & GVIF_IMAGE)
        item.image = cell.GetImage();
    if (item.mask & GVIF_STATE)
        item.state = cell.GetState();
    if (item.mask & GVIF_FORMAT)
        item.format = cell.GetFormat();
    if (item.mask & GVIF_BKCLR)
        item.backColor = cell.GetBackClr();
    if (item.mask & GVIF_FGCLR)
        item.textColor = cell.GetTextClr();
    if (item.mask & GVIF_FONT)
        item.font = *cell.GetFont();
    if (item.mask & GVIF_MARGIN)
        item.margin = cell.GetMargin();
}

// All but the state, of which the grid keeps a record.
static void WriteItem(const _GV_ITEM& item, CGridCellBase& cell) {
    if (item.mask & GVIF_TEXT)
        cell.SetText(item.text);
    if (item.mask & GVIF_PARAM)
        cell.SetData(item.param);
    if (item.mask & GVIF_IMAGE)
        cell.SetImage(item.image);
    if (item.mask & GVIF_FORMAT)
        cell.SetFormat(item.format);
    if (item.mask & GVIF_BKCLR)
        cell.SetBackClr(item.backColor);
    if (item.mask & GVIF_FGCLR)
        cell.SetTextClr(item.textColor);
    if (item.mask & GVIF_FONT)
        cell.SetFont(&item.font);
    if (item.mask & GVIF_MARGIN)
        cell.SetMargin(item.margin);
}

BOOL CGridCtrl::IsValid(const CCellRange& range) const {
    return IsValid(range.minRow, range.minCol) && IsValid(range.maxRow, range.maxCol) &&
           range.InRange(range.minRow, range.minCol);
}

CGridCellBase* CGridCtrl::GetCell(int row, int col) const {
    if (!IsValid(row, col))
        return nullptr;
    return m_isVirtual ? RequestCell(row, col) : m_rows[row].cells[m_order[col]].get();
}

CGridCellBase* CGridCtrl::RequestCell(int row, int col) const {
    const CCellID place(row, col);
    tagGV_DISPINFO request{};
    _GV_ITEM& item = request.item;
    item.mask = 0xFFFFFFFF;
    ReadItem(*DefaultCellAt(row, col), item);
    item.row = m_rows[row].dataRow;
    item.col = m_order[col];
    item.state = FixedState(row, col) | (IsCellSelected(place) ? GVIS_SELECTED : 0) |
                 (place == m_focus ? GVIS_FOCUSED : 0) | (place == m_dropCell ? GVIS_DROPHILITED : 0);
    if (m_callback && !m_isDestroying)
        m_callback(&request, m_callbackParam);
    else
        SendDisplayRequestToParent(&request);
    item.mask = 0xFFFFFFFF;
    CGridCellBase& cell = VirtualCellLike(request.kind, place == m_edited);
    WriteItem(item, cell);
    cell.SetState(item.state);
    cell.SetCoords(row, col);
    return &cell;
}

CGridCellBase& CGridCtrl::VirtualCellLike(const CGridCellBase* kind, bool isEdited) const {
    const bool hasKind = kind && IsCellType(kind->GetRuntimeClass());
    const CRuntimeClass* type = hasKind ? kind->GetRuntimeClass() : RUNTIME_CLASS(CGridCell);
    std::unique_ptr<CGridCellBase>& cell = m_virtualCells[{type, isEdited}];
    if (!cell)
        cell.reset(static_cast<CGridCellBase*>(type->CreateObject()));
    if (hasKind)
        *cell = *kind;
    cell->SetGrid(const_cast<CGridCtrl*>(this));
    return *cell;
}

void CGridCtrl::SetVirtualMode(BOOL on) {
    DeleteAllItems();
    m_isVirtual = on;
    if (!on)
        return;
    m_isEditable = m_titlesSelect = m_headersSelect = false;
    m_autoSizeStyle = GVS_HEADER;
}

BOOL CGridCtrl::SetCell(int row, int col, CGridCellBase* cell) {
    if (!cell || !StoredCell(row, col))
        return FALSE;
    cell->SetCoords(row, col);
    m_rows[row].cells[m_order[col]].reset(cell);
    return TRUE;
}

BOOL CGridCtrl::SetCellType(int row, int col, const CRuntimeClass* type) {
    const CGridCellBase* old = StoredCell(row, col);
    if (!old || !IsCellType(type))
        return FALSE;
    auto* cell = static_cast<CGridCellBase*>(type->CreateObject());
    *cell = *old;
    return SetCell(row, col, cell);
}

BOOL CGridCtrl::SetDefaultCellType(const CRuntimeClass* type) {
    if (!IsCellType(type))
        return FALSE;
    m_cellType = type;
    return TRUE;
}

BOOL CGridCtrl::GetItem(_GV_ITEM* item) const {
    const CGridCellBase* cell = item ? GetCell(item->row, item->col) : nullptr;
    if (cell)
        ReadItem(*cell, *item);
    return cell != nullptr;
}

BOOL CGridCtrl::SetItem(const _GV_ITEM* item) {
    CGridCellBase* cell = item ? StoredCell(item->row, item->col) : nullptr;
    if (!cell)
        return FALSE;
    SetModified(TRUE, item->row, item->col);
    WriteItem(*item, *cell);
    if (item->mask & GVIF_STATE)
        SetItemState(item->row, item->col, item->state);
    return TRUE;
}

BOOL CGridCtrl::SetItemState(int row, int col, UINT state) {
    if (!IsValid(row, col))
        return FALSE;
    if (state & GVIS_SELECTED)
        m_selected.emplace(row, col);
    else
        m_selected.erase({row, col});
    return Set(row, col, &CGridCellBase::SetState, state);
}

void CGridCtrl::ChangeState(CCellID place, UINT remove, UINT add) {
    if (CGridCellBase* cell = StoredCell(place.row, place.col))
        cell->SetState((cell->GetState() & ~remove) | add);
}

CSize CGridCtrl::GetTextExtent(int row, int col, const char* text) const {
    CGridCellBase* cell = GetCell(row, col);
    return cell ? cell->GetTextExtent(text) : CSize();
}

void CGridCtrl::SetModified(BOOL modified, int row, int col) {
    if (col < 0 || col == m_sortColumn)
        SetSortColumn(-1);
    const bool isWhole = row < 0 || col < 0;
    ChangeState({row, col}, GVIS_MODIFIED, modified ? GVIS_MODIFIED : 0);
    if (isWhole || modified)
        m_isModified = modified;
    if (m_isModified)
        return;
    for (const Row& line : m_rows) {
        for (const auto& cell : line.cells)
            cell->SetState(cell->GetState() & ~GVIS_MODIFIED);
    }
}

LRESULT CGridCtrl::Notify(NMHDR& header, UINT code) const {
    const CWnd* owner = m_hWnd && !m_isDestroying ? GetOwner() : nullptr;
    if (!owner)
        return 0;
    header = {m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), code};
    return owner->SendMessage(WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT CGridCtrl::SendMessageToParent(int row, int col, UINT code) const {
    GV_NOTIFYINFO notice{{}, row, col};
    return Notify(notice.hdr, code);
}

LRESULT CGridCtrl::SendCacheHintToParent(const CCellRange& range) const {
    GV_CACHEINFO hint{{}, range};
    return m_isVirtual ? Notify(hint.hdr, GVN_ODCACHEHINT) : 0;
}

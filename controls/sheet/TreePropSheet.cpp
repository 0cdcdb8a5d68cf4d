#include "controls/TreePropSheet.h"

#include <new>

#include "controls/small/Common.h"
#include "helpers/text/Programs.h"
#include "lang/Lexicana.h"
#include "platform/text/Gbk.h"

using namespace controls;

namespace TreePropSheet {

static constexpr DWORD_PTR c_folder = static_cast<DWORD_PTR>(-1);

IMPLEMENT_DYNAMIC(CTreePropSheet, CPropertySheet)

BEGIN_MESSAGE_MAP(CTreePropSheet, CPropertySheet)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(PSM_ADDPAGE, OnPagesChanged)
ON_MESSAGE(PSM_REMOVEPAGE, OnPagesChanged)
ON_MESSAGE(PSM_SETCURSEL, OnSetCurSel)
ON_MESSAGE(PSM_SETCURSELID, OnSetCurSel)
ON_MESSAGE(PSM_ISDIALOGMESSAGE, OnIsDialogMessage)
ON_MESSAGE(PSM_PRESSBUTTON, OnPressButton)
ON_NOTIFY(TVN_SELCHANGING, s_unPageTreeId, OnPageTreeSelChanging)
ON_NOTIFY(TVN_SELCHANGED, s_unPageTreeId, OnPageTreeSelChanged)
END_MESSAGE_MAP()

CTreePropSheet::CTreePropSheet(LPCTSTR caption, CWnd* parent, UINT firstPage)
    : CPropertySheet(caption, parent, firstPage) {}

CTreePropSheet::CTreePropSheet(UINT captionId, CWnd* parent, UINT firstPage)
    : CTreePropSheet(LanguageText(captionId), parent, firstPage) {}

CTreePropSheet::~CTreePropSheet() {
    if (m_hWnd)
        DestroyWindow();
}

// --- Settings ---

BOOL CTreePropSheet::SetTreeViewMode(BOOL treeMode, BOOL pageCaption, BOOL treeImages) {
    if (m_hWnd)
        return FALSE;
    m_isTreeMode = treeMode;
    if (treeMode) {
        m_hasPageCaption = pageCaption;
        m_hasTreeImages = treeImages;
    }
    return TRUE;
}

BOOL CTreePropSheet::SetTreeWidth(int width) {
    if (m_hWnd)
        return FALSE;
    m_treeWidth = width;
    return TRUE;
}

DWORD CTreePropSheet::SetEmptyPageTextFormat(DWORD format) {
    if (!m_frame)
        return 0;
    const DWORD before = m_frame->GetMsgFormat();
    m_frame->SetMsgFormat(format);
    return before;
}

void CTreePropSheet::SetTreeImages(CImageList* images) {
    m_treeImages.DeleteImageList();
    if (images)
        m_treeImages.Create(images);
}

BOOL CTreePropSheet::SetTreeDefaultImages(CImageList* images) {
    if (!images || images->GetImageCount() != 2)
        return FALSE;
    m_defaultImages.DeleteImageList();
    m_defaultImages.Create(images);
    RefillPageTree();
    SelectCurrentPageTreeItem();
    return TRUE;
}

BOOL CTreePropSheet::SetTreeDefaultImages(UINT bitmapId, int width, COLORREF mask, HINSTANCE module) {
    m_defaultImages.DeleteImageList();
    if (m_defaultImages.Create(bitmapId, width, 0, mask, module) && m_defaultImages.GetImageCount() == 2)
        return TRUE;
    m_defaultImages.DeleteImageList();
    return FALSE;
}

BOOL CTreePropSheet::SetPageIcon(CPropertyPage* page, HICON icon) {
    page->m_psp.dwFlags |= PSP_USEHICON;
    page->m_psp.hIcon = icon;
    return TRUE;
}

BOOL CTreePropSheet::SetPageIcon(CPropertyPage* page, UINT iconId, HINSTANCE module) {
    const HICON icon = ::LoadIcon(module, MAKEINTRESOURCE(iconId));
    return icon && SetPageIcon(page, icon);
}

BOOL CTreePropSheet::SetPageIcon(CPropertyPage* page, CImageList& images, int index) {
    const HICON icon = images.ExtractIcon(index);
    return icon && SetPageIcon(page, icon);
}

BOOL CTreePropSheet::DestroyPageIcon(CPropertyPage* page) {
    if (!page || !(page->m_psp.dwFlags & PSP_USEHICON) || !page->m_psp.hIcon)
        return FALSE;
    DestroyIcon(page->m_psp.hIcon);
    page->m_psp.dwFlags &= ~PSP_USEHICON;
    page->m_psp.hIcon = nullptr;
    return TRUE;
}

CString CTreePropSheet::GenerateEmptyPageMessage(LPCTSTR format, LPCTSTR caption) {
    CString message;
    message.Format(format, caption);
    return message;
}

// --- Layout ---

BOOL CTreePropSheet::OnInitDialog() {
    if (m_isTreeMode && GetTabControl())
        GetTabControl()->ModifyStyle(TCS_MULTILINE, 0);  // before the pages are placed below the rows
    const BOOL result = CPropertySheet::OnInitDialog();
    m_client = ClientRectOf(*this);
    CTabCtrl* tabs = GetTabControl();
    if (!m_isTreeMode || !tabs)
        return result;
    if (m_treeImages.m_hImageList)
        tabs->SetImageList(&m_treeImages);
    tabs->ShowWindow(SW_HIDE);
    tabs->EnableWindow(FALSE);
    const CRect tabRect = RectInParent(*tabs);

    m_frame.reset(CreatePageFrame());
    m_tree.reset(CreatePageTreeObject());
    if (!m_frame || !m_tree)
        throw std::bad_alloc();
    m_frame->Create(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, tabRect, this, 0xFFFF);
    m_frame->GetWnd()->SetWindowPos(&wndBottom, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    m_frame->ShowCaption(m_hasPageCaption);
    m_tree->CreateEx(WS_EX_NOPARENTNOTIFY, WC_TREEVIEW, nullptr,
                     WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP | TVS_SHOWSELALWAYS | TVS_TRACKSELECT,
                     MakeRoomForTree(tabRect), this, s_unPageTreeId);
    m_tree->SetFont(GetFont());
    RefillPageTree();
    SelectCurrentPageTreeItem();
    SetDlgItemText(IDOK, IsHongKongLocale() ? "確定" : "确定");
    SetDlgItemText(IDCANCEL, "取消");
    return result;
}

// Widens the sheet, takes the tabs' height off it where no caption stands there, and answers the tree's place.
CRect CTreePropSheet::MakeRoomForTree(const CRect& tabRect) {
    const int tabHeight = MeasureTabHeight(tabRect);
    m_frame->SetCaptionHeight(tabHeight);
    const int saved = m_hasPageCaption ? 0 : tabHeight;
    m_frame->GetWnd()->MoveWindow(CRect(tabRect.left, tabRect.top + saved, tabRect.right, tabRect.bottom));
    MoveChildWindows(m_treeWidth, -saved);
    const CRect window = RectInParent(*this);
    SetWindowPos(nullptr, 0, 0, window.Width() + m_treeWidth, window.Height() - saved,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    CenterWindow();
    constexpr int c_gap = 5, c_besideButtons = 28;
    return {tabRect.left, tabRect.top, tabRect.left + m_treeWidth - c_gap, tabRect.bottom - saved + c_besideButtons};
}

int CTreePropSheet::MeasureTabHeight(const CRect& tabRect) {
    CTabCtrl trial;
    trial.Create(WS_CHILD | WS_CLIPSIBLINGS, tabRect, this, 0x1234);
    trial.InsertItem(0, "");
    CRect item;
    trial.GetItemRect(0, &item);
    return item.Height();
}

void CTreePropSheet::MoveChildWindows(int dx, int dy) {
    for (CWnd* child = GetWindow(GW_CHILD); child; child = child->GetNextWindow())
        child->MoveWindow(RectInParent(*child) + CSize(dx, dy));
}

void CTreePropSheet::OnSize(UINT kind, int cx, int cy) {
    CPropertySheet::OnSize(kind, cx, cy);
    if (cx <= 0 || cy <= 0)
        return;
    const CSize change = CSize(cx, cy) - m_client.Size();
    m_client = CRect(0, 0, cx, cy);
    if (!HasTree())
        return;
    for (CWnd* child = GetWindow(GW_CHILD); child; child = child->GetNextWindow()) {
        CRect rect = RectInParent(*child);
        if (child == m_tree.get())
            continue;
        if (child->IsKindOf(RUNTIME_CLASS(CButton)))
            rect += change;  // grown, they would cover each other
        else
            rect.InflateRect(0, 0, change.cx, change.cy);
        child->MoveWindow(rect);
    }
    CRect tree = RectInParent(*m_tree);
    tree.bottom = RectInParent(*GetTabControl()).bottom;
    m_tree->MoveWindow(tree);
}

void CTreePropSheet::OnDestroy() {
    CPropertySheet::OnDestroy();
    m_tree.reset();
    m_frame.reset();
    m_images.DeleteImageList();
}

// --- The tree ---

static int AddImage(CImageList& to, CImageList* from, int index) {
    const HICON icon = from && from->m_hImageList && index >= 0 ? from->ExtractIcon(index) : nullptr;
    if (!icon)
        return -1;
    const int added = to.Add(icon);
    DestroyIcon(icon);
    return added;
}

void CTreePropSheet::CollectImages() {
    int width = 16, height = 16;
    if (m_defaultImages.m_hImageList)
        ImageList_GetIconSize(m_defaultImages, &width, &height);
    m_images.DeleteImageList();
    m_images.Create(width, height, ILC_COLOR32 | ILC_MASK, 0, 1);
    CImageList* icons = GetTabControl()->GetImageList();
    for (int index = 0; icons && index < icons->GetImageCount(); ++index)
        AddImage(m_images, icons, index);
    AddImage(m_images, &m_defaultImages, 0);
    AddImage(m_images, &m_defaultImages, 1);
    m_tree->SetImageList(&m_images, TVSIL_NORMAL);
}

// In the tab control's list; -1 without.
int CTreePropSheet::ImageOfPage(int page) {
    if (m_treeImages.m_hImageList)
        return page < m_treeImages.GetImageCount() ? page : -1;
    TCITEM tab{};
    tab.mask = TCIF_IMAGE;
    return GetTabControl()->GetItem(page, &tab) ? tab.iImage : -1;
}

void CTreePropSheet::RefillPageTree() {
    if (!HasTree())
        return;
    const Raised guard(m_isSelecting);
    m_tree->DeleteAllItems();
    if (m_hasTreeImages)
        CollectImages();
    for (int page = 0; page < GetPageCount(); ++page) {
        const HTREEITEM item = CreatePageTreeItem(GetPage(page)->GetCaption());
        if (!item)
            continue;
        m_tree->SetItemData(item, page);
        if (!m_hasTreeImages)
            continue;
        const int own = ImageOfPage(page);
        const int image = own < 0 && m_defaultImages.m_hImageList ? m_images.GetImageCount() - 1 : own;
        m_tree->SetItemImage(item, image, image);
    }
}

HTREEITEM CTreePropSheet::CreatePageTreeItem(LPCTSTR path, HTREEITEM parent) {
    CString rest = path;
    const CString name = SplitPageTreePath(rest);
    HTREEITEM item = parent == TVI_ROOT ? m_tree->GetRootItem() : m_tree->GetChildItem(parent);
    while (item && m_tree->GetItemText(item) != name)
        item = m_tree->GetNextSiblingItem(item);
    if (!item) {
        const int image = m_hasTreeImages && m_defaultImages.m_hImageList ? m_images.GetImageCount() - 2 : -1;
        item = m_tree->InsertItem(name, image, image, parent);
        if (!item)
            return nullptr;
        m_tree->SetItemData(item, c_folder);
    }
    return rest.IsEmpty() ? item : CreatePageTreeItem(rest, item);
}

// By character: the second byte of one can be a backslash.
CString CTreePropSheet::SplitPageTreePath(CString& path) {
    CString name;
    std::string_view rest = path;
    while (!rest.empty() && !rest.starts_with("::")) {
        size_t length = text::CharBytes(rest.data());
        if (rest.starts_with("\\::") || rest.starts_with("\\\\")) {
            rest.remove_prefix(1);
            length = rest[0] == ':' ? 2 : 1;
        }
        name += CString(rest.substr(0, length));
        rest.remove_prefix(length);
    }
    path = CString(rest.empty() ? rest : rest.substr(2));
    return name;
}

HTREEITEM CTreePropSheet::GetPageTreeItem(int page, HTREEITEM start) {
    if (!HasTree() || page < 0 || page >= GetPageCount())
        return nullptr;
    for (HTREEITEM item = start == TVI_ROOT ? m_tree->GetRootItem() : start; item;
         item = m_tree->GetNextSiblingItem(item)) {
        if (m_tree->GetItemData(item) == static_cast<DWORD_PTR>(page))
            return item;
        if (const HTREEITEM below = GetPageTreeItem(page, m_tree->GetChildItem(item)))
            return below;
    }
    return nullptr;
}

BOOL CTreePropSheet::SelectPageTreeItem(int page) {
    const HTREEITEM item = GetPageTreeItem(page);
    return item && m_tree->SelectItem(item);
}

bool CTreePropSheet::IsPageShown() const {
    const CPropertyPage* page = GetActivePage();
    return page && page->m_hWnd && (page->GetStyle() & WS_VISIBLE);
}

BOOL CTreePropSheet::KillActiveCurrentPage() {
    if (!IsPageShown())
        return TRUE;
    PSHNOTIFY notice{{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), PSN_KILLACTIVE}, 0};
    if (GetActivePage()->SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice)))
        return FALSE;
    GetActivePage()->ShowWindow(SW_HIDE);
    return TRUE;
}

void CTreePropSheet::UpdateCaption() {
    const HTREEITEM item = HasTree() ? m_tree->GetSelectedItem() : nullptr;
    if (!item)
        return;
    const CString name = m_tree->GetItemText(item);
    m_frame->SetMsgText(IsPageShown() ? CString() : GenerateEmptyPageMessage(m_emptyPageText, name));
    if (!m_frame->GetShowCaption())
        return;
    CImageList* images = m_hasTreeImages ? &m_images : GetTabControl()->GetImageList();
    int image = -1, selectedImage = -1;
    if (m_hasTreeImages)
        m_tree->GetItemImage(item, image, selectedImage);
    else if (IsPageShown())
        image = ImageOfPage(GetActiveIndex());
    const HICON icon = images && image >= 0 ? images->ExtractIcon(image) : nullptr;
    m_frame->SetCaption(name, icon);
    if (icon)
        DestroyIcon(icon);
}

void CTreePropSheet::OnPageTreeSelChanging(NMHDR* header, LRESULT* result) {
    *result = 0;
    const HTREEITEM item = reinterpret_cast<NMTREEVIEW*>(header)->itemNew.hItem;
    if (m_isSelecting || !item || !HasTree())
        return;
    const Raised guard(m_isSelecting);
    const DWORD_PTR page = m_tree->GetItemData(item);
    *result = !(page == c_folder ? KillActiveCurrentPage() : SetActivePage(static_cast<int>(page)));
    m_tree->SetFocus();
}

void CTreePropSheet::OnPageTreeSelChanged(NMHDR*, LRESULT* result) {
    *result = 0;
    UpdateCaption();
}

LRESULT CTreePropSheet::OnPagesChanged(WPARAM, LPARAM) {
    const LRESULT result = Default();
    RefillPageTree();
    SelectCurrentPageTreeItem();
    return result;
}

LRESULT CTreePropSheet::OnSetCurSel(WPARAM, LPARAM) {
    const LRESULT result = Default();
    if (!m_isSelecting) {
        SelectCurrentPageTreeItem();
        UpdateCaption();
    }
    return result;
}

// --- Keys ---

LRESULT CTreePropSheet::OnIsDialogMessage(WPARAM, LPARAM message) {
    const auto* key = reinterpret_cast<const MSG*>(message);
    if (key->message != WM_KEYDOWN || key->wParam != VK_TAB || !IsDown(VK_CONTROL) || GetPageCount() == 0)
        return Default();
    if (IsDown(VK_SHIFT))
        ActivatePreviousPage();
    else
        ActivateNextPage();
    return TRUE;
}

LRESULT CTreePropSheet::OnPressButton(WPARAM button, LPARAM) {
    if (button != PSBTN_CANCEL || !(m_psh.dwFlags & PSH_MODELESS))
        return 0;
    DestroyWindow();
    return 1;
}

void CTreePropSheet::ActivateNextPage() {
    if (!HasTree()) {
        SetActivePage((GetActiveIndex() + 1) % GetPageCount());
        return;
    }
    HTREEITEM item = m_tree->GetSelectedItem();
    HTREEITEM next = item ? m_tree->GetChildItem(item) : nullptr;
    for (; item && !next; item = m_tree->GetParentItem(item))
        next = m_tree->GetNextSiblingItem(item);
    m_tree->SelectItem(next ? next : m_tree->GetRootItem());
}

HTREEITEM CTreePropSheet::LastBelow(HTREEITEM item) const {
    HTREEITEM last = item;
    for (HTREEITEM child = item ? m_tree->GetChildItem(item) : m_tree->GetRootItem(); child;
         child = m_tree->GetNextSiblingItem(child))
        last = child;
    return last == item ? item : LastBelow(last);
}

void CTreePropSheet::ActivatePreviousPage() {
    if (!HasTree()) {
        SetActivePage((GetActiveIndex() + GetPageCount() - 1) % GetPageCount());
        return;
    }
    const HTREEITEM item = m_tree->GetSelectedItem();
    const HTREEITEM sibling = item ? m_tree->GetPrevSiblingItem(item) : nullptr;
    const HTREEITEM parent = item ? m_tree->GetParentItem(item) : nullptr;
    m_tree->SelectItem(!sibling && parent ? parent : LastBelow(sibling));
}

}  // namespace TreePropSheet

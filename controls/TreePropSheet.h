#pragma once

#include <memory>

#include "controls/PropPageFrame.h"
#include "controls/Widgetra.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/PropertySheet.h"

namespace TreePropSheet {

// A property sheet with a tree in the place of its tabs. A page's title is its path: "Display::Colours".
// In a component `\::` stands for `::`, and two backslashes for one.
class WIDGETRA_API CTreePropSheet : public CPropertySheet {
    DECLARE_DYNAMIC(CTreePropSheet)

public:
    static constexpr UINT s_unPageTreeId = 32494;

    explicit CTreePropSheet(LPCTSTR caption = nullptr, CWnd* parent = nullptr, UINT firstPage = 0);
    explicit CTreePropSheet(UINT captionId, CWnd* parent = nullptr, UINT firstPage = 0);  // a text of the program's
    ~CTreePropSheet() override;

    // FALSE once the window exists.
    BOOL SetTreeViewMode(BOOL treeMode = TRUE, BOOL pageCaption = FALSE, BOOL treeImages = FALSE);
    BOOL SetTreeWidth(int width);

    void SetEmptyPageText(LPCTSTR format) { m_emptyPageText = format; }  // for a folder; "%s" is its name
    DWORD SetEmptyPageTextFormat(DWORD format);
    void SetTreeImages(CImageList* images);
    BOOL SetTreeDefaultImages(CImageList* images);  // two: for folders, and for pages without an icon
    BOOL SetTreeDefaultImages(UINT bitmapId, int width, COLORREF mask, HINSTANCE module = ThisModule());
    CTreeCtrl* GetPageTreeControl() { return m_tree.get(); }

    static BOOL SetPageIcon(CPropertyPage* page, HICON icon);
    static BOOL SetPageIcon(CPropertyPage* page, UINT iconId, HINSTANCE module = ThisModule());
    static BOOL SetPageIcon(CPropertyPage* page, CImageList& images, int index);
    static BOOL DestroyPageIcon(CPropertyPage* page);

    BOOL OnInitDialog() override;

protected:
    virtual CString GenerateEmptyPageMessage(LPCTSTR format, LPCTSTR caption);
    virtual CTreeCtrl* CreatePageTreeObject() { return new CTreeCtrl; }
    virtual CPropPageFrame* CreatePageFrame() { return new CPropPageFrameDefault; }

    void RefillPageTree();
    HTREEITEM CreatePageTreeItem(LPCTSTR path, HTREEITEM parent = TVI_ROOT);
    static CString SplitPageTreePath(CString& path);
    BOOL KillActiveCurrentPage();
    HTREEITEM GetPageTreeItem(int page, HTREEITEM start = TVI_ROOT);
    BOOL SelectPageTreeItem(int page);
    BOOL SelectCurrentPageTreeItem() { return SelectPageTreeItem(GetActiveIndex()); }
    void UpdateCaption();
    void ActivateNextPage();
    void ActivatePreviousPage();
    void MoveChildWindows(int dx, int dy);

    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT kind, int cx, int cy);
    afx_msg LRESULT OnPagesChanged(WPARAM, LPARAM);
    afx_msg LRESULT OnSetCurSel(WPARAM, LPARAM);
    afx_msg LRESULT OnIsDialogMessage(WPARAM, LPARAM message);
    afx_msg LRESULT OnPressButton(WPARAM button, LPARAM);
    afx_msg void OnPageTreeSelChanging(NMHDR* header, LRESULT* result);
    afx_msg void OnPageTreeSelChanged(NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

private:
    bool HasTree() const { return m_tree && m_tree->m_hWnd; }
    bool IsPageShown() const;
    CRect MakeRoomForTree(const CRect& tabRect);
    int MeasureTabHeight(const CRect& tabRect);
    void CollectImages();
    int ImageOfPage(int page);
    HTREEITEM LastBelow(HTREEITEM item) const;

    CImageList m_treeImages;
    CImageList m_images;  // one for each page, then the two default images
    CImageList m_defaultImages;
    BOOL m_isTreeMode = TRUE;
    BOOL m_hasPageCaption = FALSE;
    BOOL m_hasTreeImages = FALSE;
    std::unique_ptr<CTreeCtrl> m_tree;
    std::unique_ptr<CPropPageFrame> m_frame;
    bool m_isSelecting = false;
    CString m_emptyPageText;
    int m_treeWidth = 150;
    CRect m_client;
};

}  // namespace TreePropSheet

#pragma once

#include <memory>
#include <vector>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

class CDC;

class PLOTBASE_API CDiagramTabItem {
public:
    CString GetCaption() const { return m_strCaption; }

    int m_nIndex = 0;
    CString m_strCaption;
    CString m_strText;
    CRect m_rect;
    DWORD m_dwStyle = 0;
};

class IDiagramTabNotify {
public:
    virtual void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) = 0;  // previous may be null
    virtual void OnTabSettingClick(int active, CPoint point) = 0;

protected:
    ~IDiagramTabNotify() = default;
};

// Where the strip stands and how long its tabs are.
enum DiagramTabStyle : DWORD {
    TAB_TOP = 1,
    TAB_BOTTOM = 2,
    TAB_LEFT = 3,
    TAB_RIGHT = 4,
    TAB_DEFAULT_LENGTH = 16,
    TAB_ADAPTIVE_LENGTH = 32,  // after the caption
    TAB_COMPACT_LENGTH = 48,
    TAB_MINIMUM_LENGTH = 64,
};

// The drawn strip of tabs at an edge of a region.
class PLOTBASE_API CDiagramTab {
public:
    virtual ~CDiagramTab() = default;
    virtual int OnLButtonDown(UINT flags, CPoint point);  // 0 outside the strip

    UINT AddTabItem(const CString& caption, int index, const CString& text, DWORD style);
    void RemoveTabItem(int position);
    void RemoveAllTabItem();
    void SetActiveItem(const CString& caption);
    void SetActiveIndex(int index) { m_nActive = index; }
    int GetActiveIndex() const { return m_nActive; }
    void SetStyle(DWORD style) { m_dwStyle = style; }
    DWORD GetStyle() const { return m_dwStyle; }
    void SetRect(CRect rect) { m_rect = rect; }
    CRect GetRect() const { return m_rect; }
    void SetNotify(IDiagramTabNotify* notify) { m_pNotify = notify; }
    void SetIsSetting(bool setting, int margin);  // the settings button at the strip's end
    int GetRegionSize() const;                    // thickness; 0 without a position
    void ReCalTabItemSize();
    void Draw(CDC* dc);
    void DrawPrint(CDC* dc);

protected:
    bool IsVertical() const { return (m_dwStyle & 15) == TAB_LEFT || (m_dwStyle & 15) == TAB_RIGHT; }
    CRect SettingRect() const;
    void DrawActive(CDC* dc, const CRect& tab) const;  // what lies under the caption

    std::vector<std::shared_ptr<CDiagramTabItem>> m_items;
    int m_nActive = -1;
    DWORD m_dwStyle = 0;
    CRect m_rect;
    IDiagramTabNotify* m_pNotify = nullptr;
    bool m_bSetting = false;
    int m_nSettingMargin = 0;

private:
    int WantedLength(const CDiagramTabItem& item) const;
    void DrawItem(CDC* dc, const CDiagramTabItem& item, bool active, bool printing);
};

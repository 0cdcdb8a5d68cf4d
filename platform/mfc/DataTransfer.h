#pragma once

#include <map>
#include <string>

#include "platform/mfc/Wnd.h"

// Data on their way through the clipboard or by drag and drop. Only CF_TEXT passes to and from other programs.

using CLIPFORMAT = UINT;
using DROPEFFECT = DWORD;
constexpr DROPEFFECT DROPEFFECT_NONE = 0, DROPEFFECT_COPY = 1, DROPEFFECT_MOVE = 2, DROPEFFECT_LINK = 4,
                     DROPEFFECT_SCROLL = 0x80000000;
constexpr DWORD MK_ALT = 0x20;

using TransferredData = std::map<CLIPFORMAT, std::string>;

class COleDataObject {
public:
    COleDataObject() = default;
    explicit COleDataObject(TransferredData data) : m_data(std::move(data)) {}

    BOOL AttachClipboard();
    BOOL IsDataAvailable(CLIPFORMAT format) const;
    HGLOBAL GetGlobalData(CLIPFORMAT format) const;  // a copy, which the caller frees; null without

private:
    TransferredData m_data;
    bool m_isClipboard = false;
};

class COleDataSource : public CCmdTarget {
public:
    void CacheGlobalData(CLIPFORMAT format, HGLOBAL data);  // takes the block over
    void Empty() { m_data.clear(); }
    // The source must come from `new`: it is deleted here.
    void SetClipboard();
    static void FlushClipboard() {}  // what is set is complete at once

    // Call it with a mouse button down; returns when that is let go or Escape is pressed. Answers what the target did.
    DROPEFFECT DoDragDrop(DWORD effects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK);

private:
    TransferredData m_data;
};

// Takes drops for a window and for those of its children that have no target. Points are in its client area.
class COleDropTarget : public CCmdTarget {
public:
    ~COleDropTarget() override;

    BOOL Register(CWnd* window);  // FALSE: it has a target already
    virtual void Revoke();

    virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point);
    // Also every 50 ms while the pointer rests.
    virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
    virtual void OnDragLeave(CWnd* window);
    // Asked before the first two; with DROPEFFECT_SCROLL its answer stands for theirs.
    virtual DROPEFFECT OnDragScroll(CWnd* window, DWORD keys, CPoint point);

protected:
    HWND m_hWnd = nullptr;
};

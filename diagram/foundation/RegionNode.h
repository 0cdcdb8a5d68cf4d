/*
 * The contract between a diagram and the page region that shows it. The diagram calls up through
 * IRegionNode for its window, repaints, messages and the stock list, and hears back through
 * ICaptureSink. The destructors are protected and not virtual, so outside code cannot delete an
 * implementation through these pointers; whoever holds one only borrows it.
 */
#pragma once

#include "marketdata/CodeProperty.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class IDrawBase;
class IDrawBaseParam;

// Gathers what the diagrams of a page ask for. A diagram releases only those that it got from CreateRequestCollector.
class IRequestCollector {
public:
    // The pointer carries no type, so the kind alone tells the receiver how to read it, and the
    // two must match.
    virtual int AddRequest(const void* request, int kind) = 0;
    virtual void Release() = 0;
    virtual int Reserved2(void*, void*) = 0;

protected:
    ~IRequestCollector() = default;
};

class ICaptureSink {
public:
    virtual void OnCaptureReleased() = 0;

protected:
    ~ICaptureSink() = default;
};

// The owner of a diagram: the region of a page that shows it.
class IRegionNode {
public:
    virtual CString GetLayerName() = 0;
    virtual HWND GetHWnd() = 0;
    // Keeps its slot in the virtual table; taking it out would shift each later method for modules
    // built with the old layout.
    virtual int Reserved2(CString) = 0;
    virtual int SetDiagramMaximize(IDrawBase* diagram, BOOL maximize) = 0;
    virtual BOOL Invalidate(const RECT* rect, BOOL erase) = 0;  // from any thread; never waits
    virtual BOOL SetCursor(UINT cursor) = 0;
    virtual BOOL SetLayerParam(const CString& key, const CString& value) = 0;
    virtual IRequestCollector* CreateRequestCollector() = 0;
    virtual BOOL Reserved8(void*, void*, int = 0) = 0;
    virtual void SendLayoutNotify(UINT id, IDrawBaseParam* param) = 0;
    virtual void SendDiagramMsg(UINT id, IDrawBaseParam* param, const CString& panel, const CString& ignored,
                                const CString& owner, BOOL open) = 0;
    virtual void PostDiagramMsg(UINT id, IDrawBaseParam* param, const CString& panel, const CString& ignored,
                                const CString& owner, BOOL open) = 0;
    virtual void* GetHostObject() = 0;
    virtual void SetStockList(const CArray<common::CodeProperty, const common::CodeProperty&>& list) = 0;
    // Fills the caller's array, unlike SetStockList, which takes it as const.
    virtual int GetStockList(CArray<common::CodeProperty, const common::CodeProperty&>& list) = 0;
    virtual int SetCurStockIndex(int index, BOOL notify) = 0;
    virtual int SetCurStock(const common::CodeProperty* stock, BOOL notify) = 0;
    virtual void SetWindowCapture(ICaptureSink* sink) = 0;
    virtual void ReleaseWindowCapture() = 0;
    virtual void UpdateClickHide() = 0;

protected:
    ~IRegionNode() = default;
};

/*
 * Declares the calls through which a host drives its diagrams, and a base class that answers them
 * with neutral defaults, so that a concrete diagram overrides just what it needs. Input, drawing
 * and data requests come in through the virtual methods; wishes for a repaint go out through the
 * region node, which is borrowed. Beside the interface, the base class gives each object a number
 * under which others can find it while it lives. Release ends that life, and with it the number
 * and every pointer handed out to members.
 */
#pragma once

#include <memory>

#include "diagram/foundation/Api.h"
#include "diagram/foundation/DrawBaseParam.h"
#include "app/LayoutNotify.h"
#include "diagram/foundation/RegionNode.h"
#include "marketdata/CodeProperty.h"
#include "platform/Types.h"

class CDC;
struct qxRefMouseMsg;  // opaque, always null

using CCodePropertyArray = CArray<common::CodeProperty, const common::CodeProperty&>;

// What a host calls on every diagram, table and panel. 0 means not handled; points are client points of the host view.
class IDrawBase {
public:
    // Virtual, so that a deletion through the interface also runs the derived destructors.
    virtual ~IDrawBase() = default;
    virtual int Create(IDrawBaseParam* param) = 0;  // 0: the holder releases the diagram
    virtual CString GetName() = 0;
    virtual void SetName(const CString& name) = 0;
    virtual void SetLayoutName(const CString& name) = 0;
    virtual CString GetLayoutName() = 0;
    // CDrawBase ignores the parameters and answers 1.
    virtual int UpdateParam(IDrawBaseParam* param) = 0;
    virtual void SetRegionNode(IRegionNode* node) = 0;  // not owned; null at the end
    virtual IRegionNode* GetRegionNode() = 0;
    virtual BOOL SetRect(CRect rect) = 0;  // 0 when it is the same
    virtual CRect GetRect() = 0;
    virtual void SetVisible(BOOL visible) = 0;
    virtual BOOL IsVisible() = 0;
    // A mark for the callers: CDrawBase stores it and never acts on it.
    virtual void SetDataRequested(BOOL requested) = 0;
    virtual BOOL IsDataRequested() = 0;
    virtual void SetCodeProperty(const common::CodeProperty* code) = 0;  // copied
    virtual const common::CodeProperty* GetCodeProperty() = 0;           // never null
    // Keeps its place in the virtual table. The number is that place, counted from the destructor
    // as 0, as it is for Reserved28 and Reserved41. Separately built modules call by place, so
    // adding, removing or moving a virtual method shifts the ones after it and requires them all
    // to be rebuilt.
    virtual int Reserved17() = 0;
    virtual int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) = 0;
    virtual int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) = 0;
    virtual int MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) = 0;
    virtual int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) = 0;
    virtual int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) = 0;
    virtual int RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) = 0;
    virtual int MouseHover(UINT flags, CPoint point, qxRefMouseMsg*) = 0;
    virtual int OnKey(UINT key, UINT repeat, UINT flags) = 0;
    virtual int OnMouseWheel(UINT flags, short delta, CPoint point) = 0;
    virtual int OnMessage(UINT message, LPARAM lParam) = 0;
    virtual int Reserved28() = 0;
    virtual int Draw(CDC* dc) = 0;
    virtual int DrawOverlay(CDC* dc) = 0;
    virtual int DrawPrint(CDC* dc) = 0;
    // CDrawBase answers 0 and leaves both arguments untouched.
    virtual int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) = 0;
    // CDrawBase answers 1 without asking the collector for anything, so a diagram that needs data
    // has to override this.
    virtual int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) = 0;
    virtual int Refresh() = 0;
    virtual void OnVisibleChanged(BOOL visible) = 0;
    virtual void OnTabSettingClick(CPoint point) = 0;
    virtual void OnLayoutNotify(UINT id, IDrawBaseParam* param) = 0;
    virtual void SetExclusive(BOOL exclusive) = 0;
    virtual BOOL IsExclusive() = 0;
    virtual int Release() = 0;
    virtual int Reserved41() = 0;
};

class PLOTBASE_API CDrawBase : public IDrawBase {
public:
    CDrawBase();
    ~CDrawBase() override;
    // Number and table entry belong to one address, so a diagram cannot be copied.
    CDrawBase(const CDrawBase&) = delete;
    CDrawBase& operator=(const CDrawBase&) = delete;

    int Create(IDrawBaseParam* param) override;
    CString GetName() override;
    void SetName(const CString& name) override;
    void SetLayoutName(const CString& name) override;
    CString GetLayoutName() override;
    int UpdateParam(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;  // waits for an InvalidateRegion that is under way
    IRegionNode* GetRegionNode() override;
    // The base version stores the rectangle and does no layout or repaint; its result tells an
    // override whether there is anything to lay out again.
    BOOL SetRect(CRect rect) override;
    CRect GetRect() override;
    void SetVisible(BOOL visible) override;
    BOOL IsVisible() override;
    void SetDataRequested(BOOL requested) override;
    BOOL IsDataRequested() override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    // Points to a member: it ends with the diagram, and what it shows changes with the next
    // SetCodeProperty.
    const common::CodeProperty* GetCodeProperty() override;
    int Reserved17() override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int MouseHover(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMouseWheel(UINT flags, short delta, CPoint point) override;
    int OnMessage(UINT message, LPARAM lParam) override;
    int Reserved28() override;
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;
    int DrawPrint(CDC* dc) override;
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    int Refresh() override;
    void OnVisibleChanged(BOOL visible) override;
    void OnTabSettingClick(CPoint point) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    void SetExclusive(BOOL exclusive) override;
    BOOL IsExclusive() override;
    int Release() override;
    int Reserved41() override;

    // Stored as a plain pointer and not owned. Whoever sets it has to replace it or set null
    // before the parent is deleted. It is not part of IDrawBase, so the caller needs a CDrawBase.
    virtual void SetParentDiagram(IDrawBase* parent);
    virtual IDrawBase* GetParentDiagram();  // itself when none was set

    // Diagrams name each other by small numbers that are never given twice, not by addresses.
    int GetDiagramId() const;
    static CDrawBase* FindDiagram(int id);  // null when it is gone
    static bool IsLiveDiagram(const IDrawBase* diagram);
    BOOL InvalidateRegion(const RECT* rect, BOOL erase);  // from any thread

protected:
    CString m_strName;
    CString m_strLayoutName;
    // Derived classes can read this directly, but without the lock. Work on another thread goes
    // through InvalidateRegion, which holds the node in place during the call.
    IRegionNode* m_pRegionNode = nullptr;
    CRect m_rect;
    // Hidden until SetVisible says otherwise. SetVisible changes just this value and does not call
    // OnVisibleChanged; that is a separate call.
    BOOL m_bVisible = FALSE;
    common::CodeProperty m_codeProperty;

private:
    // Defined in the source file, which keeps the mutex out of this header. The destructor has to
    // be defined there as well, because unique_ptr needs the complete type to delete it.
    struct Identity;
    std::unique_ptr<Identity> m_identity;
    BOOL m_dataRequested = FALSE;
    BOOL m_exclusive = FALSE;
    // Null means that the diagram is its own parent, which is what GetParentDiagram then returns.
    IDrawBase* m_parent = nullptr;
};

/*
 * Gives diagrams their default behaviour and keeps a shared table of the live ones. The
 * constructor enters each object under a fresh number and the destructor removes it, so a number
 * or pointer kept elsewhere can be checked before use. One lock guards the table; another, in each
 * object, keeps the region node from being exchanged while InvalidateRegion calls it. The plain
 * setters and getters take no lock.
 */
#include "diagram/foundation/DrawBase.h"

#include <mutex>
#include <unordered_map>

namespace {

// Live diagrams by number. Never destroyed: diagrams of other modules may outlive this one's statics.
struct Registry {
    std::mutex lock;
    std::unordered_map<int, CDrawBase*> diagrams;
    // Raised before use: the first diagram gets 1, and 0 names none.
    int last = 0;
};

Registry& Live() {
    static Registry& registry = *new Registry;
    return registry;
}

}  // namespace

struct CDrawBase::Identity {
    int id = 0;
    // Recursive, so that a node whose Invalidate comes back into this diagram on the same thread
    // does not block itself.
    std::recursive_mutex region;  // held while the region node is called from any thread
};

CDrawBase::CDrawBase() : m_identity(std::make_unique<Identity>()) {
    Registry& live = Live();
    std::lock_guard guard(live.lock);
    m_identity->id = ++live.last;
    live.diagrams[m_identity->id] = this;
}

CDrawBase::~CDrawBase() {
    Registry& live = Live();
    std::lock_guard guard(live.lock);
    live.diagrams.erase(m_identity->id);
}

int CDrawBase::GetDiagramId() const {
    return m_identity->id;
}

// The lock covers the lookup and not the use of the result: the caller must know that the diagram
// is not released meanwhile.
CDrawBase* CDrawBase::FindDiagram(int id) {
    Registry& live = Live();
    std::lock_guard guard(live.lock);
    auto found = live.diagrams.find(id);
    return found == live.diagrams.end() ? nullptr : found->second;
}

// Compares addresses and reads nothing through the argument, so a pointer to a deleted diagram may
// be passed. A new diagram at a reused address counts as live. The search walks the whole table,
// unlike FindDiagram.
bool CDrawBase::IsLiveDiagram(const IDrawBase* diagram) {
    Registry& live = Live();
    std::lock_guard guard(live.lock);
    for (const auto& [id, one] : live.diagrams) {
        if (static_cast<const IDrawBase*>(one) == diagram)
            return true;
    }
    return false;
}

void CDrawBase::SetRegionNode(IRegionNode* node) {
    // Once a null node has been set, no other thread is still inside the old one through
    // InvalidateRegion.
    std::lock_guard guard(m_identity->region);
    m_pRegionNode = node;
}

IRegionNode* CDrawBase::GetRegionNode() {
    return m_pRegionNode;
}

BOOL CDrawBase::InvalidateRegion(const RECT* rect, BOOL erase) {
    // Held during the whole call, so Invalidate must not wait for a thread that is itself waiting
    // in SetRegionNode.
    std::lock_guard guard(m_identity->region);
    return m_pRegionNode ? m_pRegionNode->Invalidate(rect, erase) : FALSE;
}

// Accepts without parameters being read; 0 would make the holder release the diagram.
int CDrawBase::Create(IDrawBaseParam*) {
    return 1;
}
CString CDrawBase::GetName() {
    return m_strName;
}
void CDrawBase::SetName(const CString& name) {
    m_strName = name;
}
void CDrawBase::SetLayoutName(const CString& name) {
    m_strLayoutName = name;
}
CString CDrawBase::GetLayoutName() {
    return m_strLayoutName;
}
int CDrawBase::UpdateParam(IDrawBaseParam*) {
    return 1;
}

BOOL CDrawBase::SetRect(CRect rect) {
    if (rect == m_rect)
        return FALSE;
    m_rect = rect;
    return TRUE;
}

CRect CDrawBase::GetRect() {
    return m_rect;
}
void CDrawBase::SetVisible(BOOL visible) {
    m_bVisible = visible;
}
BOOL CDrawBase::IsVisible() {
    return m_bVisible;
}
void CDrawBase::SetDataRequested(BOOL requested) {
    m_dataRequested = requested;
}
BOOL CDrawBase::IsDataRequested() {
    return m_dataRequested;
}

// Null keeps the previous property; it does not clear it.
void CDrawBase::SetCodeProperty(const common::CodeProperty* code) {
    if (code)
        m_codeProperty = *code;
}

const common::CodeProperty* CDrawBase::GetCodeProperty() {
    return &m_codeProperty;
}
int CDrawBase::Reserved17() {
    return 0;
}
int CDrawBase::MouseDown(UINT, CPoint, qxRefMouseMsg*) {
    return 0;
}
int CDrawBase::MouseDBDown(UINT, CPoint, qxRefMouseMsg*) {
    return 0;
}
int CDrawBase::MouseUp(UINT, CPoint, qxRefMouseMsg*) {
    return 0;
}
int CDrawBase::MouseMove(UINT, CPoint, qxRefMouseMsg*) {
    return 0;
}
int CDrawBase::RButtonDown(UINT, CPoint, HWND, qxRefMouseMsg*) {
    return 0;
}
int CDrawBase::RButtonUp(UINT, CPoint, HWND, qxRefMouseMsg*) {
    return 0;
}
// Answers 1 where the other mouse handlers answer 0, so a hover counts as handled unless a derived
// class says otherwise.
int CDrawBase::MouseHover(UINT, CPoint, qxRefMouseMsg*) {
    return 1;
}
int CDrawBase::OnKey(UINT, UINT, UINT) {
    return 0;
}
int CDrawBase::OnMouseWheel(UINT, short, CPoint) {
    return 0;
}
int CDrawBase::OnMessage(UINT, LPARAM) {
    return 0;
}
int CDrawBase::Reserved28() {
    return 0;
}
int CDrawBase::Draw(CDC*) {
    return 0;
}
int CDrawBase::DrawOverlay(CDC*) {
    return 0;
}
int CDrawBase::DrawPrint(CDC*) {
    return 0;
}
int CDrawBase::GetStockList(common::CodeProperty*, CCodePropertyArray&) {
    return 0;
}
int CDrawBase::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    return 1;
}
int CDrawBase::Refresh() {
    return 0;
}
void CDrawBase::OnVisibleChanged(BOOL) {}
void CDrawBase::OnTabSettingClick(CPoint) {}
void CDrawBase::OnLayoutNotify(UINT, IDrawBaseParam*) {}
void CDrawBase::SetExclusive(BOOL exclusive) {
    m_exclusive = exclusive;
}
BOOL CDrawBase::IsExclusive() {
    return m_exclusive;
}

// The object must come from new, and nothing may touch it after this call. The destructor takes it
// out of the table.
int CDrawBase::Release() {
    delete this;
    return 0;
}

int CDrawBase::Reserved41() {
    return 0;
}
void CDrawBase::SetParentDiagram(IDrawBase* parent) {
    m_parent = parent;
}
IDrawBase* CDrawBase::GetParentDiagram() {
    return m_parent ? m_parent : this;
}

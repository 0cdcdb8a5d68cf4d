#pragma once

#include <array>
#include <initializer_list>

#include "diagram/foundation/DrawBase.h"

// A diagram made of a table of blocks and a table of stocks, which get whatever it is told: the blocks first.
// Its parameters name their table at their end: "colInfoBlock", "colInfoCode".
class CTablePair : public CDrawBase {
public:
    int UpdateParam(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    void SetVisible(BOOL visible) override;
    void SetCodeProperty(const common::CodeProperty* property) override;
    void SetExclusive(BOOL exclusive) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int MouseUp(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) override;
    int RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) override;
    int MouseHover(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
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
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

protected:
    using Keys = std::initializer_list<const char*>;

    CTablePair(CDrawBase& blocks, CDrawBase& stocks) : m_tables{&blocks, &stocks} {}  // members of the derived class
    int CreateTables(IDrawBaseParam* param, Keys moreKeys);  // besides those that an update hands on too

    bool m_hasBlocks = true;

private:
    template <class Operation, class... Arguments>
    void TellBoth(Operation operation, Arguments&&... arguments);
    template <class Operation, class... Arguments>
    int OfferInTurn(Operation operation, Arguments&&... arguments);
    int HandParams(int (IDrawBase::*operation)(IDrawBaseParam*), IDrawBaseParam* param, Keys moreKeys);
    IDrawBase* TableAt(CPoint& screen);  // turns the point into one of the host

    std::array<CDrawBase*, 2> m_tables;
    IDrawBase* m_used = nullptr;  // it has the keys until the mouse moves over the other one, or Tab leads there
    CPoint m_cursor{-1, -1};      // at the last key, on the screen
};

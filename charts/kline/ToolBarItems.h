#pragma once

#include "diagram/foundation/QXToolBar.h"

class CTechKLineMgr;

// The items of the title tool bar, by the numbers of their captions.
enum ToolItemKey {
    TOOL_PERIOD = 4569,
    TOOL_COMPOSITION = 4570,
    TOOL_TEMPLATE = 4572,
    TOOL_PAN = 4605,
    TOOL_DRAW = 4606,
    TOOL_LIMIT_RULER = 4641,
    TOOL_HISTORY_RECALL = 4643,
    TOOL_ADD_SELF = 4661,
    TOOL_DELETE_SELF = 4662,
    TOOL_AUCTION_ON = 4671,
    TOOL_AUCTION_OFF = 4672,
    TOOL_DEPTH = 4737,
    TOOL_SELF_BLOCKS = 4873,
    TOOL_ADVICE = 4875,
    TOOL_WATCH = 4876,
    TOOL_DIAGNOSIS = 4879,
    TOOL_CONTEST = 4881,
};

inline constexpr const char* c_manageTemplates = "管理模板";

// Where an item stands, and whether the page allows it.
struct ToolItem {
    int side = 1;  // 1 left, 0 right
    int index = 0;
    bool allowed = true;
};

// Takes the choices on the tool bar to its diagram.
class CToolBarNotify : public IToolBarNotify {
public:
    explicit CToolBarNotify(CTechKLineMgr* owner) : m_owner(owner) {}
    void OnItemClick(MenuListStruct* entry, CDrawToolBarItem* previous, CDrawToolBarItem* item) override;
    int OnHideChanged(int hidden) override;

private:
    CTechKLineMgr* m_owner;
};

// The entries of the period menu.
int PeriodCommand(short period);  // 0: none
bool PeriodOfCommand(int command, short& period);

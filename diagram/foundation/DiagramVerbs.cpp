/*
 * Packs the wish to show a security into a parameter set and posts it as a linkage message through
 * the region node. Without a node PostToHost drops the message silently, and without a code
 * OpenSecurity posts nothing.
 */
#include "diagram/foundation/DiagramVerbs.h"

#include "app/LayoutNotify.h"

void PostToHost(IRegionNode* node, Linkage message, IDrawBaseParam* param, const CString& panel) {
    if (node)
        node->PostDiagramMsg(message, param, panel, "", "public_owner", TRUE);
}

void OpenSecurity(IRegionNode* node, const common::CodeID& code, const CString& page, bool keepList, int kind) {
    if (code.code.empty())
        return;
    CDrawBaseParam param;
    param.SetInt("diagram_msg_id", page.IsEmpty() ? LAYOUT_CHART_KIND : LAYOUT_COMPOSITION);
    param.SetString("diagram_layout_name", page);
    param.SetCodeID(code);
    if (keepList)
        param.SetInt("diagram_no_req_stocklist", 1);
    // The key follows the target: "tech_type" for a chart, "int" for a named page. 0 sets neither.
    if (kind)
        param.SetInt(page.IsEmpty() ? "tech_type" : "int", kind);
    PostToHost(node, LINKAGE_OPEN_LAYOUT, &param);
}

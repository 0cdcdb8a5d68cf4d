#include "diagram/holder/DiagramSingleView.h"

#include "app/Linkage.h"
#include "diagram/holder/DiagramLayer.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

// The diagrams that need no page of their own in the layout documents, by module.
constexpr const char* c_charts[] = {
    "Candora",
    "DiagramFenshi",
    "DiagramNormalFenshi",
    "DiagramNormalKLine",
    "DiagramSpecialKLine",
    "DiagramCostDistribution",
    "DiagramComposition",
    "DiagramiTPTechKLine",
    "DiagramHisMemory",
    "DiagramCaeDynamicTick",
    "DiagramSingleKLine",
    "DiagramSingleFenShi",
    "DiagramStockOptionsMgr",
};
constexpr const char* c_tables[] = {
    "DiagramRStockTitle",
    "DiagramRStockTitleEx",
    "DiagramRStockForm",
    "DiagramRQSZZForm",
    "DiagramRTick",
    "DiagramRQSZZTick",
    "DiagramRFinance",
    "DiagramTrendDetail",
    "DiagramTrendDetailHttp",
    "DiagramExitRight",
    "DiagramFenPrice",
    "DiagramInfo",
    "DiagramXXDL",
    "DiagramQuoteReport",
    "DiagramQuoteReportMini",
    "DiagramQuoteReportMiniEx",
    "DiagramQuoteReportMini_",
    "DiagramQuoteReportMiniHttp",
    "DiagramMajorityShareholder",
    "DiagramRLevelForm",
    "DiagramTradeStockForm",
    "DiagramSort",
    "DiagramSortUnit",
    "DiagramAgent",
    "DiagramLevelTicks",
    "DrawRTickHistory",
    "DiagramBuySellQue",
    "DiagramJiangeSquare",
    "DiagramJiangeHexagon",
    "DiagramDragonTigerView",
    "DiagramSkyMap",
    "DiagramIndex",
    "DiagramShortWizard",
    "DiagramShortWizardMini",
    "DiagramFundAnalyse",
    "DiagramInfoMini",
    "DiagramAnalyseReport",
    "DiagramBlockDescrip",
    "DiagramBlockDescripHttp",
    "DiagramAnnounceReport",
    "DiagramAnnounceReportSelf",
    "DiagramStockOptionsReport",
    "DiagramUnderlyingTitle",
    "Diagram3DModel",
    "DiagramVolatilityCones",
    "DiagramOptionTReport",
    "DiagramDeapInfo",
    "DiagramAHReport",
    "DiagramOptionMonitorReport",
    "DiagramOptionMonitorTReport",
    "DiagramFutureReport",
    "DiagramStockDepthData",
    "DiagramStockBlockInfo",
    "DiagramMainForceTracke",
    "DiagramFundMonitorMng",
};

CString ModuleOf(const CString& diagram) {
    for (const char* chart : c_charts) {
        if (diagram == chart)
            return "Candora";
    }
    for (const char* table : c_tables) {
        if (diagram == table)
            return "Gridora";
    }
    return diagram == "DiagramStubTick" ? "Stubrion" : "";
}

// A page whose only region holds the diagram.
TiXmlDocument PageOf(const CString& module, const CString& diagram) {
    TiXmlElement item("Diagram");
    item.SetAttribute("caption", diagram.GetString());
    item.SetAttribute("location", (module + "." + diagram).GetString());
    TiXmlElement node("Node");
    node.InsertEndChild(item);
    TiXmlElement layout("DiagramLayout");
    layout.InsertEndChild(node);
    TiXmlElement root("root");
    root.InsertEndChild(layout);
    TiXmlDocument page;
    page.InsertEndChild(root);
    return page;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDiagramSingleView, CDiagramViewBase)
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
END_MESSAGE_MAP()

BOOL CDiagramSingleView::CreateView(CQXBizDialog* host, UINT id, const CString& diagram, const common::CodeID&) {
    if (!CreateWindowIn(host, id, WS_CLIPCHILDREN))
        return FALSE;
    const CString module = ModuleOf(diagram);
    if (module.IsEmpty()) {
        m_pLayout = m_layers.GetSingleDiagramLayer(diagram);
    } else {
        auto layer = std::make_shared<CDiagramLayer>(diagram, "SingleDiagram/" + diagram);
        m_pLayout = layer->LoadLayout(this, PageOf(module, diagram)) ? layer : nullptr;
    }
    if (m_pLayout)
        m_pLayout->SetLayerVisible(TRUE);
    return TRUE;
}

BOOL CDiagramSingleView::OnKeyboardStock(const common::CodeProperty* stock) {
    if (!m_pLayout || stock->code.code.empty())
        return FALSE;
    const common::CodeProperty chosen = *stock;
    LoadStockList(chosen, TRUE);
    RequestStockData(chosen, TRUE);
    return TRUE;
}

void CDiagramSingleView::OnLinkageMsg(CLinkageParam* event) {
    if (!HandOnNews(event))
        SendLayerNotify(event, event->m_nMsgId);
}

void CDiagramSingleView::HandOn(UINT message, UINT key, UINT repeat, UINT flags) {
    const Layer layer = m_pLayout;
    const HWND parent = ::GetParent(m_hWnd);
    if (!layer || !layer->DispatchKey(key, repeat, flags))
        ::SendMessage(parent, message, key, static_cast<LPARAM>(flags << 16 | (repeat & 0xFFFF)));
}

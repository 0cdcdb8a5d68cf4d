// Buttons of an indicator pane, and what its lines say under the pointer.
#include "charts/data/SpecialIndicators.h"
#include "charts/data/Texts.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/DrawTechLine.h"
#include "config/QuoteConfig.h"
#include "config/UrlMng.h"
#include "diagram/foundation/ButtonInfo.h"
#include "diagram/foundation/SkinPicture.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Wnd.h"
#include "platform/text/Language.h"
#include "web/Webpane.h"

CString CDrawTechLine::GetExplanationKey() {
    return SpecialHelpPage(m_strName);
}

// An empty m_rcClose means there is no close button: nothing is drawn, and since PtInRect fails
// for an empty rectangle, MouseDown and MouseMove miss it too.
void CDrawTechLine::DrawCloseButton(CDC* dc) {
    if (m_rcClose.IsRectEmpty())
        return;
    const auto picture = GetSkinPicture("Diagram\\TechKLine\\index_close.png");
    if (picture->IsValid()) {
        // The click area takes the size of the picture and keeps its top left corner, so that the
        // mouse methods test against what is painted.
        m_rcClose.right = m_rcClose.left + picture->GetWidth();
        m_rcClose.bottom = m_rcClose.top + picture->GetHeight();
        picture->Draw(dc->m_hDC, m_rcClose.left, m_rcClose.top);
        return;
    }
    // Without a picture the rectangle stays as it was laid out, and a cross in its middle stands
    // for the button.
    CQXBaseDC paper(dc);
    const CPenScope pen(&paper, ChartColor(CHART_CLOSE_BUTTON).color);
    const CPoint middle = m_rcClose.CenterPoint();
    DrawMark(&paper, middle.x, middle.y, MARK_CROSS, 5);
}

// Gives 0 only for a point outside the pane; every other press counts as handled, even where
// nothing reacts to it.
int CDrawTechLine::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    // Both coordinates below zero, such as (-1, -1), ask for the pane to be closed and skip the
    // hit tests.
    const bool byProgram = point.x < 0 && point.y < 0;
    if (!byProgram && !m_rcPane.PtInRect(point))
        return 0;
    if (byProgram || m_rcClose.PtInRect(point)) {
        // The manager is given shared ownership of the pane. If no shared pointer owns it, lock()
        // yields null and the removal is left out, where shared_from_this() would throw.
        if (const std::shared_ptr<CDrawTechLine> pane = weak_from_this().lock())
            m_pManager->RemovePaneLater(pane);
        return 1;
    }
    if (GetExtraRect().PtInRect(point) && !GetExplanationKey().IsEmpty())
        OpenExplanation();
    // The button gets the press and the release together, so one mouse-down is a whole click for
    // it.
    if (m_pMoreButton) {
        m_pMoreButton->onLButtonDown(point);
        m_pMoreButton->onLButtonUp(point);
    }
    return 1;
}

// Expects a non-empty GetExplanationKey(), which MouseDown checks first; the key becomes the last
// part of the address.
void CDrawTechLine::OpenExplanation() {
    constexpr int c_brandedEdition = 5;
    IQXInterfaceMng* settings = ChartSettings();
    IUrlMng* addresses = settings ? settings->GetUrlMng() : nullptr;
    auto* browser = FindService<IWebpane>("Webpane.MainInterface");
    if (!addresses || !browser)
        return;
    const bool branded = IVersionDefine::instance()->GetEdition() == c_brandedEdition;
    const std::string base = addresses->GetWebUrlText(branded ? "AMBRELBase" : "Base");
    // An empty base would leave an address made of a slash and the page alone.
    if (base.empty())
        return;
    const std::string address = base + "/" + GetExplanationKey().GetString();
    browser->ShowWebDialog(CWnd::FromHandle(m_pManager->GetHWnd()), m_strName, address.c_str());
}

// Gives an index into GetLines(), not a bar; -1 when no line is near. Lines are tried in order, so
// where two cross within the tolerance the first one wins.
int CDrawTechLine::FindSignalBar(CPoint point) {
    constexpr int c_tolerance = 4;
    for (size_t i = 0; i < GetLines().size(); ++i) {
        const CTechLineData& line = *GetLines()[i];
        if (line.flags & TECHLINE_OUTPUT &&
            m_scale.HitTestIndicatorLine(point, GetVisibleBars(static_cast<int>(line.values.size())), line,
                                         c_tolerance))
            return static_cast<int>(i);
    }
    return -1;
}

// Over the close button the move ends here: neither the drop-down button nor the base class hears
// of it.
int CDrawTechLine::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    if (m_rcClose.PtInRect(point)) {
        SetCursor(LoadCursor(nullptr, IDC_HAND));
        return 1;
    }
    if (m_pMoreButton)
        m_pMoreButton->onSelect(point);
    return CTechKLineImp::MouseMove(flags, point, extra);
}

void CDrawTechLine::SetTipAt(CPoint point) {
    // The old tip area is emptied first, so that each path below that finds nothing leaves no tip
    // behind.
    m_pTip->ModifyRect(0, {});
    bool inAux = false;
    const int slot = m_rcPane.PtInRect(point) ? FindBarAtX(point.x, point.y, &inAux, 0) : -1;
    const int lineIndex = slot >= 0 && !inAux ? FindSignalBar(point) : -1;
    if (lineIndex >= 0) {
        const VisibleBars visible = GetVisibleBars(m_pManager->GetBarData()->GetCount());
        // The slot counts from the first visible bar: with first = 120, slot 7 is bar 127.
        const size_t bar = visible.first + slot;
        const CTechLineData* line =
            lineIndex < static_cast<int>(GetLines().size()) ? GetLines()[lineIndex].get() : nullptr;
        // A line may have fewer values than there are bars, or a gap at this one; neither has
        // anything to show.
        if (line && bar < line->values.size() && line->values[bar].value != INVALID_VALUE) {
            // With bars 8 wide, half is 4 and the tip area runs from x - 4 up to x + 5, from 3
            // pixels above the value down to the foot of the pane.
            const int half = static_cast<int>(m_fBarWidth) / 2, x = static_cast<int>(m_slots[slot].x);
            const int top = m_scale.ValueToY(line->values[bar].value) - 3;
            CDrawTipDataArray lines;
            CDrawTipData text;
            text.SetParam(
                0, (line->name.IsEmpty() ? m_strName : line->name) + ": " + line->FormatValue(line->values[bar]));
            lines.Add(text);
            m_pTip->ModifyRect(0, {x - half, top, x + half + 1, m_rcPane.bottom});
            m_pTip->ModifyData(0, m_strName + " " + ChartText(c_indicatorText), lines);
        }
    }
}

CRect CDrawTechLine::GetMoreButtonRect() {
    return m_pMoreButton ? *m_pMoreButton->getRectInfo()->GetRect(1) : CRect();
}

void CDrawTechLine::CreateMoreButton(const std::vector<CString>& names, const CString& name, COnEnvent* handler) {
    // The old button goes before the names are counted, so a call with fewer than two names simply
    // removes it.
    m_pMoreButton.reset();
    if (names.size() < 2)
        return;
    CToolBarButton button;
    button.kind = CToolBarButton::dropDown;
    button.name = name;
    button.caption = text::InUsersCharacters("更多指标");
    button.imgDropDown = "btn_block_zk_normal.png";
    button.imgOverDropDown = "btn_block_zk_over.png";
    button.imgDownDropDown = "btn_block_zk_down.png";
    button.params = names;
    m_pMoreButton = std::make_unique<ButtonInfo>(CWnd::FromHandle(m_pManager->GetHWnd()));
    m_pMoreButton->bindOnEvent(handler);
    m_pMoreButton->setButtonInfo(button);
    PlaceButtons();
}

/*
 * Turns button records into drawn buttons, lets StripLayout place them on pages, and paints and
 * serves only the page in view. Relayout is the centre: it measures m_buttons, stores each
 * rectangle in its button, and refills m_pageOfButton, m_page and m_pageButtons, which
 * ShownButtons then reads for both painting and mouse input. A change to m_buttons therefore needs
 * a Relayout before the strip is right again. Marks for new content are asked for in the
 * background and reach the buttons by name.
 */
#include "bars/toolbar/DlgToolBar.h"

#include <algorithm>

#include "bars/menu/MenuFrame.h"
#include "bars/toolbar/Requests.h"
#include "diagram/foundation/DrawGraph.h"
#include "helpers/window/Background.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/mfc/Dc.h"

namespace {

// WS_VISIBLE is absent, so a strip stays hidden until its owner shows it, as CDlgToolBarEx::OnSize
// does. CDlgToolBarEx is created from this same template.
constexpr DialogTemplate c_strip{"", 0, 0, 316, 185, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS};
const DialogResource c_res1002(ThisModule(), CDlgToolBar::IDD, c_strip);

// The first two are compared with button names, so they must match the configured names exactly.
// The third both builds and recognises the page buttons.
constexpr char c_reports[] = "研报分析", c_mainForce[] = "主力追踪", c_changePage[] = "ChangePage";

}  // namespace

BEGIN_MESSAGE_MAP(CDlgToolBar, CDialog)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_MOUSELEAVE()
ON_WM_TIMER()
END_MESSAGE_MAP()

BOOL CDlgToolBar::OnInitDialog() {
    CDialog::OnInitDialog();
    LoadBackground();
    return FALSE;  // the page keeps the keys
}

void CDlgToolBar::LoadBackground(const CString& file) {
    m_background.Load(ToolBarPicture(file));
}

// --- Buttons ---------------------------------------------------------------------------------------------------------

ButtonInfo& CDlgToolBar::AddButton(const CToolBarButton& record) {
    // The button lives on the heap, so the returned reference stays good when the vector grows,
    // but not after the button is removed and its last owner is gone.
    ButtonInfo& button = *m_buttons.emplace_back(std::make_shared<ButtonInfo>(this));
    button.bindOnEvent(this);
    button.setButtonInfo(record);
    return button;
}

// The page in view survives a refill as far as it still exists, because Relayout only lowers
// m_page. An empty list leaves one empty page.
void CDlgToolBar::SetButtons(const std::vector<CToolBarButton*>& records) {
    ClearButtons();
    for (const CToolBarButton* record : records)
        AddButton(*record);
    Relayout();
    // This comes last because AskForMarks first looks whether the filled strip has a button that
    // can carry a mark.
    AskForMarks();
}

// Gives the first match, or null. The strip keeps ownership, so the pointer should not be kept
// across a refill.
ButtonInfo* CDlgToolBar::FindButtonById(const CString& id) const {
    const auto found = std::ranges::find(m_buttons, id, &ButtonInfo::getID);
    return found == m_buttons.end() ? nullptr : found->get();
}

bool CDlgToolBar::HasButton(const CString& name) const {
    return std::ranges::count(m_buttons, name, &ButtonInfo::getName) > 0;
}

// An unknown name is ignored, which lets CDlgToolBarEx::MarkButton offer one name to both strips.
// Of several buttons with the same name only the first is marked.
void CDlgToolBar::SetButtonMark(const CString& name, bool isNew) {
    const auto found = std::ranges::find(m_buttons, name, &ButtonInfo::getName);
    if (found == m_buttons.end())
        return;
    (*found)->setNewMsg(isNew);
    Invalidate(FALSE);
}

void CDlgToolBar::AskForMarks() {
    if (!HasButton(c_reports) && !HasButton(c_mainForce))
        return;
    // Renewed before GetAddress, so that the job below carries the address of the new mailbox.
    m_mailbox.Renew();
    InBackground(m_mailbox.GetAddress(), [this] {
        // AskNewMarks blocks, so it runs in the outer function. The returned function holds the
        // marks by value and is the only part that touches the buttons.
        return [this, marks = AskNewMarks()] {
            // An unset mark leaves the button as it is, while a false one clears it. A failed
            // request thus does not remove a mark that is already shown.
            if (marks.reports)
                SetButtonMark(c_reports, *marks.reports);
            if (marks.mainForce)
                SetButtonMark(c_mainForce, *marks.mainForce);
        };
    });
}

void CDlgToolBar::OnButtonEvent(ButtonInfo* button, int) {
    if (button->getAction() == c_changePage) {
        // Captions count from 1 and pages from 0, so a click on "3" sets m_page to 2. No new
        // layout is needed, since Relayout has placed the buttons of all pages.
        m_page = std::atoi(button->getCaption()) - 1;
        Invalidate(FALSE);
    } else if (button->getName() == c_reports || button->getName() == c_mainForce) {
        // The request blocks, so it goes to the thread pool. The mark is cleared at once, without
        // waiting for its outcome.
        if (button->getName() == c_mainForce)
            CThreadPool::instance()->addTask(TellMainForceSeen);
        SetButtonMark(button->getName(), false);
    }
}

// Takes out the first rolling button that has no images left, at most one in each call. Relayout
// follows in either case, as it also brings m_pageOfButton back in step with the shortened list.
void CDlgToolBar::OnRollingImagesChanged() {
    const auto empty = std::ranges::find_if(
        m_buttons, [](const auto& button) { return button->IsRollingImageButton() && button->IsRollingImagesEmpty(); });
    if (empty != m_buttons.end())
        m_buttons.erase(empty);
    Relayout();
}

// --- Layout ----------------------------------------------------------------------------------------------------------

void CDlgToolBar::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    Relayout();
}

void CDlgToolBar::Relayout() {
    CRect client;
    GetClientRect(&client);
    std::vector<StripLayout::Cell> cells;
    for (const auto& button : m_buttons) {
        constexpr SIZE c_withoutPicture{88, 28};  // its caption is still there to be clicked
        // The width takes in the drop-down picture, which PlaceButton later splits off again.
        CSize size(button->getImageWidth() + button->getDropDownImageWidth(), button->getImageHeight());
        // A caption without a picture gets a fixed 88 x 28. A button with neither keeps its height
        // of 0.
        if (!size.cy && !button->getCaption().IsEmpty())
            size = c_withoutPicture;
        cells.push_back({size, button->getGroup(), !button->getCaption().IsEmpty()});
    }
    const std::vector<StripLayout::Place> places = m_layout.Arrange(cells, client.Size());
    // Entry i is the page of m_buttons[i], so both lists must be in the same order.
    m_pageOfButton.clear();
    for (size_t i = 0; i < places.size(); ++i) {
        PlaceButton(*m_buttons[i], places[i].rect);
        m_pageOfButton.push_back(places[i].page);
    }
    // Page numbers never fall along the strip, so the last place has the highest: page 2 there
    // means 3 pages.
    const int pages = places.empty() ? 1 : places.back().page + 1;
    // A wider window may need fewer pages. With page 2 in view and 2 pages left, m_page becomes 1
    // rather than pointing at nothing.
    m_page = min(m_page, pages - 1);
    MakePageButtons(pages, client.Size());
    Invalidate(FALSE);
}

void CDlgToolBar::PlaceButton(ButtonInfo& button, const CRect& cell) const {
    constexpr int c_behindIcon = 30, c_belowCaption = 6;
    // A button without room has a cell of zeros, and taking the drop-down width from it would give
    // a negative edge. Otherwise a cell from 10 to 110 with a drop-down of 12 splits at 98.
    const int split = cell.right - (cell.IsRectEmpty() ? 0 : button.getDropDownImageWidth());
    CRect caption = cell;
    // A cell of 88 x 28 is wide, since 88 > 56, so its caption starts 30 pixels in. One of 48 x 56
    // is tall, and its caption is centred at the bottom, 6 pixels up.
    if (m_hasIcons && cell.Width() > 2 * cell.Height()) {
        caption.left += c_behindIcon;
        button.setCaptionFormat(DT_LEFT | DT_VCENTER | DT_SINGLELINE);
    } else if (m_hasIcons) {
        caption.bottom -= c_belowCaption;
        button.setCaptionFormat(DT_CENTER | DT_BOTTOM | DT_SINGLELINE);
    }
    CRectStruct& rects = *button.getRectInfo();
    rects.SetBtnRect({cell.left, cell.top, split, cell.bottom});
    rects.SetCaptionRect(caption);
    rects.SetDropDownRect({split, cell.top, cell.right, cell.bottom - 1});
}

void CDlgToolBar::MakePageButtons(int pages, CSize client) {
    // A single page needs no page buttons. Otherwise resize keeps those that exist and adds null
    // entries, which the loop fills.
    m_pageButtons.resize(pages > 1 ? pages : 0);
    for (int page = 0; page < std::ssize(m_pageButtons); ++page) {
        std::shared_ptr<ButtonInfo>& button = m_pageButtons[page];
        if (!button) {
            CToolBarButton record = PicturedButton("btn_page");
            record.imgDisable = "btn_page_disable.png";
            record.caption = std::to_string(page + 1);
            record.action = c_changePage;
            button = std::make_shared<ButtonInfo>(this);
            button->bindOnEvent(this);
            button->setButtonInfo(record);
        }
        // While the picture has no height, 16 x 16 keeps the button clickable.
        const CSize size =
            button->getImageHeight() ? CSize(button->getImageWidth(), button->getImageHeight()) : CSize(16, 16);
        // Existing buttons are placed again too, because the position depends on the number of
        // pages and on the client size.
        const CRect place = m_layout.PlaceOfPageButton(page, pages, size, client);
        button->getRectInfo()->SetBtnRect(place);
        button->getRectInfo()->SetCaptionRect(place);
    }
}

CDlgToolBar::Buttons CDlgToolBar::ShownButtons() const {
    Buttons shown;
    // After AddButton or ClearButtons the two lists differ in length until Relayout runs, so the
    // shorter one sets the bound.
    for (size_t i = 0; i < min(m_buttons.size(), m_pageOfButton.size()); ++i) {
        if (m_pageOfButton[i] == m_page)
            shown.push_back(m_buttons[i]);
    }
    // Page buttons belong to every page. Coming last, they are painted over the others.
    shown.insert(shown.end(), m_pageButtons.begin(), m_pageButtons.end());
    return shown;
}

void CDlgToolBar::OnPaint() {
    CPaintDC screen(this);
    CMemDC dc(&screen);
    CRect client;
    // OnEraseBkgnd erases nothing, so the whole client area has to be covered here.
    GetClientRect(&client);
    if (!m_background.IsValid())
        dc.FillSolidRect(client, RGB(28, 30, 34));  // the captions are light
    CDrawGraph::DrawExtrudeBitmap(&dc, &m_background, client, CRect(2, 2, 2, 2));
    for (const auto& button : ShownButtons())
        button->draw(&dc);
}

// --- Mouse -----------------------------------------------------------------------------------------------------------

void CDlgToolBar::OnMouseMove(UINT, CPoint point) {
    for (const auto& button : ShownButtons())
        button->onSelect(point);
    // Windows sends one WM_MOUSELEAVE for each request, so it is asked for again at every move.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
}

void CDlgToolBar::OnLButtonDown(UINT, CPoint point) {
    // The loop runs over a copy, so a handler may change the page or refill the strip without
    // breaking it. A double click arrives here as well.
    for (const auto& button : ShownButtons())
        button->onLButtonDown(point);
}

void CDlgToolBar::OnLButtonUp(UINT, CPoint point) {
    for (const auto& button : ShownButtons())
        button->onLButtonUp(point);
}

void CDlgToolBar::OnMouseLeave() {
    for (const auto& button : ShownButtons())
        button->reset();
    CDlgMenuFrame::PostAutoToolBar(SW_HIDE);
}

void CDlgToolBar::OnTimer(UINT_PTR id) {
    // Unlike the mouse, the timer also reaches buttons on pages out of view.
    for (const auto& button : m_buttons)
        button->OnTimer(id);
}

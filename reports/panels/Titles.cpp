/*
 * Paints two kinds of title. CDrawRTitle shows a security's name, price and change above a band
 * with its block: Forget settles the security and the block, subscribeData asks for both quotes,
 * the request id tells the answers apart, and Draw works from what is stored. CDrawRStockTitle is
 * a table of one cell with code, name and mark, or with name and day in history mode. It asks for
 * no quotes and is repainted on notices of the page.
 */
#include "reports/panels/Titles.h"

#include <algorithm>

#include "diagram/foundation/Paper.h"
#include "diagram/foundation/QXCalculate.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/quotes/KnownQuote.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/mfc/Dc.h"
#include "reports/table/CellText.h"
#include "reports/table/Marks.h"

namespace {

// Windows colours hold blue in the high byte and red in the low one, so 0x2B2BFF is a red.
constexpr COLORREF c_text = 0xDEDEDE, c_background = 0x2D2D2C, c_band = 0x232320, c_marginMark = 0x2B2BFF;
constexpr COLORREF c_plainText = 0x858585, c_paper = 0xFFFFFF, c_ink = 0;
constexpr int c_edge = 8, c_gap = 12, c_bandHeight = 24, c_linkHeight = 64;
constexpr int c_markFont = 2019, c_codeFont = 2021, c_nameFont = 2022;

int WidthOf(CDC& dc, const CString& text, CFont* font) {
    // The font stays selected afterwards, and DrawLine draws with it. Without a font the one
    // already in the context is measured.
    if (font)
        dc.SelectObject(font);
    return dc.GetTextExtent(text).cx;
}

// Answers where a text that begins at the left of `place` ends.
int DrawLine(CDC& dc, const CString& text, CRect place, UINT format, CFont* font, COLORREF color) {
    // This also selects the font for the drawing below. The width is that of the whole text, so
    // the answer can lie beyond the right of `place` when the text was cut.
    const int width = WidthOf(dc, text, font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color);
    // DT_NOPREFIX keeps an ampersand in a name from being taken for an underline.
    dc.DrawText(text, &place, format | DT_SINGLELINE | DT_NOPREFIX);
    return place.left + width;
}

// On its first day a security has no previous close to change from.
bool HasChange(const common::TableQuote& quote) {
    // A rate other than 0 counts as a change even when the previous close is absent.
    return quote.preClose > 0 || quote.changeRate != 0;
}

COLORREF PriceColor(CDC& dc, const common::TableQuote& quote) {
    if (dc.IsPrinting())
        return c_ink;
    // Without a latest price or a change the colour is the neutral one, as for an unchanged price:
    // a latest price of 0 would otherwise look like a fall. On paper everything is black.
    const int side = quote.latest == 0 || !HasChange(quote) ? 0 : CQXCalculate::Compare(quote.latest, quote.preClose);
    if (side == 0)
        return SettingsColor(11, 0x797979);
    return side > 0 ? SettingsColor(10, 0x3232FF) : SettingsColor(12, 0x00E600);
}

CString RateText(const common::TableQuote& quote) {
    if (!HasChange(quote))
        return "--";
    return NumberText(quote.changeRate, 1, 2, VF_ZERO_DECIMALS | VF_PERCENT).c_str();
}

common::CodeID BlockOf(const common::CodeID& code) {
    common::CodeID industry;
    // The business block is preferred, then the first of the stock's other blocks. With neither
    // the code stays empty, which is how callers see that there is no block.
    if (ISystemBlockManager::instance()->getStockBusinessBlockInfo(code, industry).ok)
        return industry;
    CodeList blocks;
    ISystemBlockManager::instance()->getStockBlockInfo(code, blocks);
    return blocks.empty() ? common::CodeID() : blocks.front();
}

}  // namespace

void CDrawRTitle::CreateFonts() {
    // Sizes are in tenths of a point: 150 is 15 points. The reduced fonts are nine tenths of that,
    // 229 for the price and 135 for the change.
    m_nameFont.CreatePointFont(150, "微软雅黑");
    m_blockFont.CreatePointFont(105, "微软雅黑");
    m_priceFont.CreatePointFont(255, "微软雅黑 Bold");
    m_reducedPriceFont.CreatePointFont(255 * 9 / 10, "微软雅黑 Bold");
    m_reducedChangeFont.CreatePointFont(150 * 9 / 10, "微软雅黑");
}

int CDrawRTitle::GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) {
    // A repeated request for the security already subscribed would only drop its quotes and fetch
    // them again, so it is passed by. A forced one, or one after the subscriptions were cancelled,
    // goes through.
    if (security && security->code == m_held && m_feed.IsOpen() && !force)
        return 0;
    return CLivePanel::GetRequestData(collector, security, force);
}

void CDrawRTitle::Forget() {
    // m_held is the security the quotes belong to, and all drawing goes by it. It is set first
    // because the block is found from it, and both quotes are emptied so that no price of another
    // security is painted.
    m_held = Code();
    m_block = m_held.code.empty() ? common::CodeID() : BlockOf(m_held);
    m_quote = m_blockQuote = {};
}

void CDrawRTitle::subscribeData() {
    // Only this id is kept: a row that comes under another is taken for the block's.
    m_quoteRequestId = Subscribe("subscribeData", m_held);
    if (!m_block.code.empty())
        Subscribe("subscribeBlockData", m_block);
}

int CDrawRTitle::Subscribe(const char* logName, const common::CodeID& code) {
    const int id = m_feed.SubscribeQuote(code);
    g_logger.Info("CDrawRTitle::%s,codestr:%s RequestId: %d, RequestRes:%s, vstCodeInfosize:%d", logName,
                  code.code.c_str(), id, id < 0 ? "failed" : "success", 1);
    return id;
}

void CDrawRTitle::onRealTimeQuoteTable(int id, const common::Result& result,
                                       const std::vector<common::TableQuote>& rows) {
    if (!result.ok || rows.size() != 1)
        return;
    // Rows are told apart by request and not by code, so the order in which the two answers arrive
    // does not matter.
    const common::TableQuote& row = rows[0];
    if (id == m_quoteRequestId) {
        m_quote = row;
        return;
    }
    m_blockQuote = row;
}

int CDrawRTitle::Draw(CDC* dc) {
    if (!dc)
        return 0;
    // Saving and restoring undoes the clipping, fonts and colours set below. The clipping keeps a
    // long name or price inside the title.
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&m_rect);
    dc->FillSolidRect(&m_rect, PaperOf(*dc, GroundColor(30, c_background)));
    const auto known = PropertyOf(m_held);
    // A price unit of 1 and the code alone are enough to draw with when the security is not known.
    // The name last received is used only if it belongs to the same code.
    common::CodeProperty security{.code = m_held, .priceUnit = 1};
    if (known)
        security = *known;
    else if (m_codeProperty.code == m_held)  // delisted meanwhile
        security.name = m_codeProperty.name;
    DrawName(*dc, security);
    DrawPrice(*dc, security);
    // The block comes last: the price's rectangle reaches 4 pixels into its band, which is filled
    // here.
    DrawBlock(*dc);
    dc->RestoreDC(saved);
    return 1;
}

void CDrawRTitle::DrawName(CDC& dc, const common::CodeProperty& security) {
    CRect place(m_rect.left + c_edge, m_rect.top + c_edge, m_rect.right, m_rect.bottom);
    // The mark that may follow starts one pixel behind the name, at the end this call answers.
    place.left = 1 + DrawLine(dc, (m_held.code + " " + security.name).c_str(), place, DT_END_ELLIPSIS, &m_nameFont,
                              InkOf(dc, GroundColor(27, c_text)));
    if (m_held.type == common::TYPE_STOCK && security.marginTrading >= 1 && security.marginTrading <= 3)
        DrawLine(dc, "R", place, DT_LEFT, SettingsFont(c_markFont), c_marginMark);
}

void CDrawRTitle::DrawPrice(CDC& dc, const common::CodeProperty& security) {
    CString price = NumberText(m_quote.latest, security.priceUnit, security.decimals, VF_ZERO_DASH).c_str();
    price.Trim();
    // An unknown quote shows dashes whatever its latest price is.
    if (!IsKnownQuote(m_quote))
        price = "--";
    CString change = RateText(m_quote);
    // The amount stands before the rate, as in "0.50 5.00%". Without a change RateText has already
    // given "--", which then stands alone.
    if (HasChange(m_quote))
        change = (NumberText(m_quote.change, security.priceUnit, security.decimals, VF_ZERO_DECIMALS) + " ").c_str() +
                 change;
    // With a price of 120 pixels and a change of 90 the line needs 8 + 120 + 12 + 90 = 230: a
    // title 240 wide takes the full fonts, one 220 wide the reduced ones for both texts.
    const int needed = c_edge + WidthOf(dc, price, &m_priceFont) + c_gap + WidthOf(dc, change, &m_nameFont);
    const bool fits = needed < m_rect.Width();
    const int line = m_rect.bottom - c_bandHeight;
    const COLORREF color = PriceColor(dc, m_quote);
    const int end = DrawLine(dc, price, CRect(m_rect.left + c_edge, m_rect.top, m_rect.right, line + 4), DT_BOTTOM,
                             fits ? &m_priceFont : &m_reducedPriceFont, color);

    // Five digits before the point leave too little room even for the reduced font.
    CFont* font = fits ? &m_nameFont : &m_reducedChangeFont;
    // The second test starts from where the price really ended, in the font chosen for it, and
    // only the change gives way to the smallest font.
    if (end + c_gap + WidthOf(dc, change, font) > m_rect.right)
        font = &m_blockFont;
    DrawLine(dc, change, CRect(end + c_gap, m_rect.top, m_rect.right, line - 2), DT_BOTTOM, font, color);
}

void CDrawRTitle::DrawBlock(CDC& dc) {
    // Without a known block there is no band, and its ground stays that of the title.
    const auto block = PropertyOf(m_block);
    if (!block)
        return;
    CRect place(m_rect.left, m_rect.bottom - c_bandHeight, m_rect.right, m_rect.bottom);
    dc.FillSolidRect(&place, PaperOf(dc, GroundColor(30, c_band)));
    place.left += c_edge;
    place.top += 4;
    place.left =
        DrawLine(dc, block->name.c_str(), place, DT_LEFT, &m_blockFont, InkOf(dc, GroundColor(27, c_text))) + c_edge;
    DrawLine(dc, RateText(m_blockQuote), place, DT_LEFT, &m_blockFont, PriceColor(dc, m_blockQuote));
}

int CDrawRTitle::MouseDBDown(UINT, CPoint point, qxRefMouseMsg*) {
    // Only the upper 64 pixels open the block: in a title that begins at 100, a double click at
    // 163 does and one at 164 does not.
    if (!m_block.code.empty() && m_rect.PtInRect(point) && point.y < m_rect.top + c_linkHeight)
        OpenSecurity(m_pRegionNode, m_block, "", false);
    return 0;
}

CDrawRStockTitle::CDrawRStockTitle() : m_marks(LoadMarkPictures()) {
    SetStyle(TABLE_SHARE_WIDTH | TABLE_SHARE_HEIGHT | 1);
    // The one cell fills the table and holds no text: DrawSelf paints it. CELL_TIP goes with
    // GetTipText.
    CreateCell("", 0, 0, 0, CELL_TIP, 0, -1);
    SetColCount(1);
    SetRowCount(1);
}

int CDrawRStockTitle::Create(IDrawBaseParam* param) {
    m_historyMode = param && param->GetInt("RectOfHistory", 0);
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    // The date is one number with two digits each for month and day at its end, so dividing by
    // 10000 leaves the year. Until a history day is announced the server's day is shown.
    m_dateText.Format("%ld/%02ld/%02ld", date / 10000, date / 100 % 100, date % 100);
    return 1;
}

// Nothing is subscribed here: the security is taken over and the title repainted. Without a code
// the old security stays and the answer is 0.
int CDrawRStockTitle::GetRequestData(IRequestCollector*, const common::CodeProperty* security, BOOL) {
    if (!security || security->code.code.empty())
        return 0;
    SetCodeProperty(security);
    InValidate(nullptr, FALSE);
    return 1;
}

void CDrawRStockTitle::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_HISTORY_DAY && param) {
        const int date = param->GetInt("Date", 0);
        m_dateText.Format("%d/%d/%d", date / 10000, date / 100 % 100, date % 100);
    }
    // The settings hold the colours and fonts, and the groups decide the colour of the name, so
    // each of these notices needs a repaint.
    if (id == LAYOUT_HISTORY_DAY || id == LAYOUT_SETTINGS_CHANGED || id == LAYOUT_SELF_GROUPS_CHANGED)
        InValidate(nullptr, FALSE);
}

// It may have a new one since yesterday.
std::string CDrawRStockTitle::Name() const {
    const auto known = PropertyOf(m_codeProperty.code);
    return known ? known->name : m_codeProperty.name;
}

CString CDrawRStockTitle::HistoryText() const {
    return (Name() + " ").c_str() + m_dateText;
}

bool CDrawRStockTitle::IsInFirstGroup() const {
    const std::vector<std::string> groups = SelfGroupNames();
    // Membership of the first group alone counts, and it is looked up at each painting, so a
    // change of the groups needs no stored state.
    return !groups.empty() && std::ranges::count(SelfGroupStocks(groups.front().c_str()), m_codeProperty.code) > 0;
}

CString CDrawRStockTitle::GetTipText(CPoint, int) {
    const QxCodeMark* mark = FindMark(m_codeProperty.code);
    // Only a text mark has something to tell. Any other mark, or none, gives an empty tip.
    return mark && mark->type == c_textMark ? mark->text : CString();
}

BOOL CDrawRStockTitle::DrawSelf(CDC* dc, CPoint, int, CRect& rect) {
    dc->FillSolidRect(&rect, SettingsColor(3, 0x010101));
    if (m_codeProperty.code.code.empty())
        return TRUE;
    if (m_historyMode) {
        DrawHistory(*dc, rect, SettingsColor(8, c_plainText));
        return TRUE;
    }
    CRect place = rect;
    // Room is left for three digits in the mark font with 10 pixels before and 11 behind, so the
    // code begins at the same place for every security.
    place.left += 10 + WidthOf(*dc, "300", SettingsFont(c_markFont)) + 11;
    place.left = 5 + DrawLine(*dc, m_codeProperty.code.code.c_str(), place, DT_VCENTER, SettingsFont(c_codeFont),
                              SettingsColor(7, c_plainText));
    DrawNameAndMark(*dc, place, SettingsColor(IsInFirstGroup() ? 9 : 8, c_plainText));
    return TRUE;
}

int CDrawRStockTitle::DrawPrint(CDC* dc) {
    if (!dc || m_codeProperty.code.code.empty())
        return -1;
    // Print draws straight into the whole panel, in black on white and not in the colours of the
    // settings. The context is given back as it came, and -1 says that there was nothing to print.
    const int saved = dc->SaveDC();
    CRect place = m_rect;
    dc->FillSolidRect(&place, c_paper);
    if (m_historyMode) {
        DrawHistory(*dc, place, c_ink);
    } else {
        place.left = 4 + DrawLine(*dc, (" " + m_codeProperty.code.code).c_str(), place, DT_VCENTER,
                                  SettingsFont(c_codeFont), c_ink);
        DrawNameAndMark(*dc, place, c_ink);
    }
    dc->RestoreDC(saved);
    return 1;
}

void CDrawRStockTitle::DrawHistory(CDC& dc, CRect place, COLORREF color) {
    DrawLine(dc, HistoryText(), place, DT_CENTER | DT_VCENTER, SettingsFont(c_nameFont), color);
}

void CDrawRStockTitle::DrawNameAndMark(CDC& dc, CRect place, COLORREF color) {
    const int end = DrawLine(dc, (" " + Name()).c_str(), place, DT_VCENTER, SettingsFont(c_nameFont), color);
    const QxCodeMark* mark = FindMark(m_codeProperty.code);
    if (mark && m_marks) {
        // Marks are numbered from 1 and pictures from 0, so type 3 takes picture 2. A text mark
        // takes picture c_markTypes instead. The place is 5 pixels behind the name and a quarter
        // down.
        m_marks->Draw(&dc, mark->type == c_textMark ? c_markTypes : mark->type - 1,
                      CPoint(end + 5, place.top + place.Height() / 4), ILD_TRANSPARENT);
    }
}

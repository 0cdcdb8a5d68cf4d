/*
 * Edits one memo on a copy, m_memo, which the caller stores after IDOK. Fill puts the copy into
 * the controls, and OnOK reads it back and counts the profit as the reference price minus the
 * memo's price. The reference comes from ReferencePrice: the chart's close, or m_otherReference
 * from the stored memo or a quote. Whenever time, security or quote changes, ProposePrice writes
 * the reference into the price field of a new memo, unless the user has typed there. The phrase
 * list fills the text and is kept in the settings.
 */
#include "charts/analysis/memo/DialogMemo.h"

#include <utility>

#include "charts/analysis/memo/MemoMarks.h"
#include "charts/data/ManagerBase.h"
#include "charts/data/Texts.h"
#include "config/FindSettings.h"
#include "config/MemoData.h"
#include "helpers/window/LossOfWork.h"
#include "platform/user/Resources.h"
#include "tools/Utilane.h"

namespace {

using Dlg = CDialogMemo;

// The order of the items is also the tab order.
constexpr DialogItem c_items[] = {
    item::Label("日期", 7, 10, 20),
    {DATETIMEPICK_CLASS, "", Dlg::c_dateId, 30, 7, 72, 14, WS_TABSTOP},
    item::Label("时间", 110, 10, 20),
    {DATETIMEPICK_CLASS, "", Dlg::c_timeId, 133, 7, 62, 14, DTS_TIMEFORMAT | WS_TABSTOP},
    item::Button("当前时间", Dlg::c_nowId, 203, 7),
    item::Button("代码", Dlg::c_codeId, 7, 28, 34),
    {"Static", "", Dlg::c_nameId, 46, 31, 60, 9, SS_NOPREFIX},
    item::Label("价格", 110, 31, 20),
    {"Edit", "", Dlg::c_priceId, 133, 28, 62, 14, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    item::Label("图标", 7, 54, 20),
    {WC_COMBOBOXEX, "", Dlg::c_iconId, 30, 49, 40, 150, CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP},
    item::Check("主备忘", Dlg::c_mainId, 110, 53, 60),
    {"Button", "常用列表", -1, 7, 73, 246, 33, BS_GROUPBOX},
    {"ComboBox", "", Dlg::c_phrasesId, 14, 86, 142, 120, CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP},
    item::Button("添加", Dlg::c_addPhraseId, 162, 85, 40),
    item::Button("删除", Dlg::c_deletePhraseId, 206, 85, 40),
    {"Edit", "", Dlg::c_textId, 7, 112, 246, 66,
     ES_MULTILINE | ES_WANTRETURN | ES_AUTOVSCROLL | WS_VSCROLL | WS_BORDER | WS_TABSTOP},
    item::Button("确定", IDOK, 149, 185),
    item::Button("取消", IDCANCEL, 203, 185),
};
constexpr DialogTemplate c_template{"备忘录", 0, 0, 260, 206, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

// May be null, which callers must check; the phrases then last only as long as the dialog.
IQXMemoData* Settings() {
    return FindSettings(&IQXInterfaceMng::GetMemoData);
}

// The pattern must have one place for a string, the phrase. Returns the button that was pressed.
int TellOfPhrase(CWnd& dialog, const CString& pattern, const CString& phrase, UINT style) {
    CString text;
    text.Format(pattern, phrase);
    return dialog.MessageBox(text, ChartText(c_phrasesText), style);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDialogMemo, CPlainDialog)
ON_BN_CLICKED(c_nowId, OnNow)
ON_NOTIFY(DTN_DATETIMECHANGE, c_dateId, OnTimeChanged)
ON_NOTIFY(DTN_DATETIMECHANGE, c_timeId, OnTimeChanged)
ON_BN_CLICKED(c_codeId, OnChooseSecurity)
ON_CBN_SELCHANGE(c_phrasesId, OnPhraseChosen)
ON_BN_CLICKED(c_addPhraseId, OnAddPhrase)
ON_BN_CLICKED(c_deletePhraseId, OnDeletePhrase)
ON_WM_DESTROY()
END_MESSAGE_MAP()

bool CDialogMemo::AddMemo(const common::CodeID& code, const CTime& time, const MemoChart& chart, CWnd* parent) {
    CMemoData memo;
    memo.code = code.toFullString();
    memo.time = time;
    CDialogMemo dialog(memo, true, chart, parent);
    if (dialog.DoModal() != IDOK)
        return false;
    // The store gets the memo before the redraw, because the chart draws its marks from the store.
    CMemoStore::Get().Add(dialog.GetMemo());
    chart.redraw();
    return true;
}

// Moves only price and text both ways. Time, icon and the main mark are set in Fill and read in
// OnOK by hand.
void CDialogMemo::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_iconId, m_iconBox);
    DDX_Control(dx, c_phrasesId, m_phrases);
    DDX_Control(dx, c_dateId, m_date);
    DDX_Control(dx, c_timeId, m_time);
    DDX_Text(dx, c_priceId, m_memo.price);
    DDX_Text(dx, c_textId, m_memo.text);
}

void CDialogMemo::Fill() {
    LoadMemoIcons(m_icons);
    m_iconBox.SetImageList(&m_icons);
    for (int image = 0; image < m_icons.GetImageCount(); ++image) {
        COMBOBOXEXITEM entry = {};
        entry.mask = CBEIF_IMAGE | CBEIF_SELECTEDIMAGE;
        entry.iItem = entry.iImage = entry.iSelectedImage = image;
        m_iconBox.InsertItem(&entry);
    }
    // The entries were inserted in the order of the images, so an icon's number is also its row.
    m_iconBox.SetCurSel(m_memo.icon);
    CStringArray phrases;
    if (IQXMemoData* settings = Settings())
        settings->GetCommentList(&phrases);
    for (const CString& phrase : phrases)
        m_phrases.AddString(phrase);
    CheckDlgButton(c_mainId, m_memo.isMain);
    GetDlgItem(c_codeId)->EnableWindow(m_isNew && FindService<IUtilane>("Utilane.MainInterface"));
    ShowTime(m_memo.time);
    // Undoes the subtraction of OnOK: a memo stored with price 10 and profit 0.5 was counted
    // against 10.5. For a new memo ShowSecurity sets this back to 0.
    m_otherReference = m_memo.price + m_memo.profit;
    // Comes after ShowTime, since the proposed price depends on the time that the fields show.
    ShowSecurity();
}

BOOL CDialogMemo::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    GetDlgItem(c_textId)->SetFocus();
    // FALSE leaves the focus on the text; TRUE would let Windows move it to the first control.
    return FALSE;
}

void CDialogMemo::OnDestroy() {
    // Ends the subscription while the controls still exist, as a quote writes into the price
    // field.
    m_feed.Cancel();
    CPlainDialog::OnDestroy();
}

void CDialogMemo::ShowTime(const CTime& time) {
    m_date.SetTime(&time);
    m_time.SetTime(&time);
}

// Joins the day of one field with the clock of the other. If either holds no valid time, the
// memo's own time stands.
CTime CDialogMemo::PickedTime() const {
    SYSTEMTIME day, clock;
    if (m_date.GetTime(&day) != GDT_VALID || m_time.GetTime(&clock) != GDT_VALID)
        return m_memo.time;
    return {day.wYear, day.wMonth, day.wDay, clock.wHour, clock.wMinute, clock.wSecond};
}

void CDialogMemo::OnNow() {
    ShowTime(CurrentServerTime());
    ProposePrice();
}

void CDialogMemo::ShowSecurity() {
    SetDlgItemText(c_nameId, m_memo.Name());
    if (!m_isNew)
        return;
    // Forgets the price of the security before, which would otherwise be proposed for this one.
    m_otherReference = 0;
    // Field and proposal get the same text, so ProposePrice takes the field as untouched and may
    // fill it. A price typed for the security before is dropped as well.
    SetDlgItemText(c_priceId, m_proposedPrice = "0");
    ProposePrice();
    m_feed.Cancel();
    // A quote is needed only where the chart gave no close for this security and time.
    if (ReferencePrice() == 0)
        m_feed.SubscribeQuote(m_memo.Code());
}

void CDialogMemo::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) {
    if (!result.ok || rows.empty())
        return;
    // Without a latest price, the previous close stands in.
    const double price = rows[0].latest > 0 ? rows[0].latest : rows[0].preClose;
    if (price <= 0)
        return;  // the first row may be empty
    m_feed.Cancel();
    // Quotes outside MARKET_EX count in thousandths: 12340 becomes 12.34 yuan.
    m_otherReference = m_memo.Code().market == common::MARKET_EX ? price : price / 1000;
    ProposePrice();
}

// A stored memo at its old time keeps its old reference. Otherwise the chart's close counts if the
// chart shows the same security and has a bar there, and m_otherReference if not. With an old
// reference of 10.5, moving the memo to a bar that closed at 11 gives 11, and moving it back gives
// 10.5 again.
double CDialogMemo::ReferencePrice() const {
    const CTime time = PickedTime();
    const bool isCounted = !m_isNew && time == m_memo.time;
    const double close = !isCounted && m_memo.Code() == m_chart.code ? m_chart.closeAt(time) : 0;
    return close > 0 ? close : m_otherReference;
}

// Replaces the price only while the field still shows the last proposal. If "10.5" was proposed
// and the user typed "10.2", later changes of time or quote leave "10.2" alone.
void CDialogMemo::ProposePrice() {
    CString shown;
    GetDlgItemText(c_priceId, shown);
    if (!m_isNew || shown != m_proposedPrice)
        return;
    m_proposedPrice.Format("%.10g", ReferencePrice());
    SetDlgItemText(c_priceId, m_proposedPrice);
}

void CDialogMemo::OnChooseSecurity() {
    IUtilane::CodeArray chosen;
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools || tools->SelectStocks(chosen, this) <= 0)
        return;
    // Only the first security counts, even if several were chosen.
    m_memo.code = chosen[0].code.toFullString();
    ShowSecurity();
}

// A phrase is quickly chosen again, and a stored text comes back when the dialog is left.
bool CDialogMemo::MayDropText() {
    CString text;
    GetDlgItemText(c_textId, text);
    const bool isWritten =
        text.GetLength() > c_quicklyTyped && text != m_memo.text && m_phrases.FindStringExact(-1, text) < 0;
    return MayDiscard(*this, isWritten, "备忘文字");
}

void CDialogMemo::OnCancel() {
    if (MayDropText())
        CPlainDialog::OnCancel();
}

void CDialogMemo::OnPhraseChosen() {
    const int chosen = m_phrases.GetCurSel();
    if (!MayDropText()) {
        // The box must not name a phrase that was not put into the text.
        m_phrases.SetCurSel(-1);
        return;
    }
    CString phrase;
    m_phrases.GetLBText(chosen, phrase);
    SetDlgItemText(c_textId, phrase);
}

void CDialogMemo::OnAddPhrase() {
    CString phrase, known;
    GetDlgItemText(c_textId, phrase);
    if (phrase.IsEmpty())
        return;
    for (int i = 0; i < m_phrases.GetCount(); ++i) {
        m_phrases.GetLBText(i, known);
        // This comparison tells upper and lower case apart, which FindStringExact would not.
        if (known == phrase) {
            TellOfPhrase(*this, ChartText(c_phraseExistsText), phrase, MB_ICONWARNING);
            return;
        }
    }
    if (TellOfPhrase(*this, ChartText(c_addPhraseText), phrase, MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    m_phrases.SetCurSel(m_phrases.AddString(phrase));
    if (IQXMemoData* settings = Settings())
        settings->ModifyComment(phrase, TRUE);
}

void CDialogMemo::OnDeletePhrase() {
    const int chosen = m_phrases.GetCurSel();
    if (chosen < 0)
        return;
    CString phrase;
    m_phrases.GetLBText(chosen, phrase);
    if (TellOfPhrase(*this, ChartText(c_deletePhraseText), phrase, MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    m_phrases.DeleteString(chosen);
    m_phrases.SetCurSel(-1);
    if (IQXMemoData* settings = Settings())
        settings->ModifyComment(phrase, FALSE);
}

void CDialogMemo::OnOK() {
    // Fails when the price is not a number; the dialog then stays open.
    if (!UpdateData())
        return;
    if (m_memo.text.IsEmpty()) {
        MessageBox(ChartText(c_emptyMemoText), ChartText(c_memoText), MB_ICONWARNING);
        return;
    }
    // Must be taken before m_memo.time is overwritten: ReferencePrice compares the picked time
    // with it, and would find every stored memo unmoved.
    const double reference = ReferencePrice();
    // A price of 0 means the reference itself, which makes the profit 0. With a reference of 10.5,
    // a price of 10 gives 0.5; without any reference the profit is 0.
    if (m_memo.price == 0)
        m_memo.price = reference;
    m_memo.profit = reference > 0 ? reference - m_memo.price : 0;
    m_memo.time = PickedTime();
    // Without a selection the box returns -1, which becomes the first icon.
    m_memo.icon = max(0, m_iconBox.GetCurSel());
    m_memo.isMain = IsDlgButtonChecked(c_mainId);
    EndDialog(IDOK);
}

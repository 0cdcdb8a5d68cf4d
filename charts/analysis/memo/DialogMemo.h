#pragma once

#include <functional>

#include "charts/analysis/memo/MemoStore.h"
#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/DateField.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/ComboBoxEx.h"
#include "platform/mfc/CommonControls.h"

// What the memo dialogs need of the chart that opened them.
struct MemoChart {
    common::CodeID code;
    std::function<double(const CTime&)> closeAt;  // of its bar at that moment, in yuan; 0: none
    std::function<void()> redraw;
};

// Makes or changes one memo. Its profit is counted against the close of its bar; for another security than the
// chart's, against the latest price. A stored one keeps what it was counted against until its time changes: by then the
// chart may show longer bars, or prices that are adjusted otherwise.
class CDialogMemo : public CPlainDialog, private common::QuoteDataCallBacker {
public:
    enum {
        IDD = 4004,
        c_addPhraseId = 4001,
        c_deletePhraseId = 4003,
        c_phrasesId = 4012,
        c_codeId = 4014,
        c_nameId,
        c_priceId = 4022,
        c_nowId = 4024,
        c_mainId,
        c_textId,
        c_iconId,
        c_dateId = 4029,
        c_timeId = 4032
    };

    CDialogMemo(const CMemoData& memo, bool isNew, const MemoChart& chart, CWnd* parent)
        : CPlainDialog(IDD, parent), m_memo(memo), m_isNew(isNew), m_chart(chart) {}

    // Asks for a new memo and stores it.
    static bool AddMemo(const common::CodeID& code, const CTime& time, const MemoChart& chart, CWnd* parent);
    const CMemoData& GetMemo() const { return m_memo; }

private:
    void ShowTime(const CTime& time);
    CTime PickedTime() const;
    void ShowSecurity();
    void onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) override;
    double ReferencePrice() const;
    void ProposePrice();

    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    bool MayDropText();
    afx_msg void OnNow();
    afx_msg void OnTimeChanged(NMHDR*, LRESULT*) { ProposePrice(); }
    afx_msg void OnChooseSecurity();
    afx_msg void OnPhraseChosen();
    afx_msg void OnAddPhrase();
    afx_msg void OnDeletePhrase();
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CMemoData m_memo;
    const bool m_isNew;
    const MemoChart m_chart;
    double m_otherReference = 0;  // where the chart knows none
    CString m_proposedPrice;      // follows time and security until the user types his own
    CWindowFeed m_feed{*this};    // for the latest price
    CImageList m_icons;
    CComboBoxEx m_iconBox;
    CComboBox m_phrases;
    CDateField m_date, m_time;
};

#pragma once

#include <optional>
#include <vector>

#include "reports/panels/FormFields.h"
#include "reports/panels/LivePanel.h"
#include "reports/panels/PanelTable.h"

class IQXQuoteRightForm;
class IQXQuoteRightFormCell;

// A table built from one of the right-hand forms of the settings, and filled from the security's quote row.
class CQuoteForm : public CLivePanel<CPanelTable> {
public:
    enum Arrow : int { ARROW_DOWN = 3, ARROW_FLAT = 4, ARROW_UP = 5 };  // the extent of a best price's item

    CQuoteForm();

    int Create(IDrawBaseParam* param) override { return UpdateParam(param); }
    int UpdateParam(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    int Draw(CDC* dc) override;
    int MouseDBDown(UINT, CPoint, qxRefMouseMsg*) override { return 1; }
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

protected:
    virtual const char* FormName() const = 0;                 // null: none for this security
    virtual bool IsFieldLeftOut(int) const { return false; }  // with its whole last row
    virtual FieldValue FormatFieldValue(FieldFormat format) const = 0;

    void Forget() override;
    void subscribeData() override { m_feed.SubscribeQuote(Code()); }
    void ShowTaken() override { UpdateAllCells(); }
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;

    bool m_level2 = false;
    std::optional<common::TableQuote> m_quote;

private:
    struct ValueCell {
        int cell, item;
        IQXQuoteRightFormCell* configured;
    };

    void LoadFormLayout(const char* name);
    void CreateGridCells(IQXQuoteRightForm& form);
    void CreatePairCells(IQXQuoteRightForm& form);
    DWORD ItemMask(IQXQuoteRightFormCell& configured) const;
    void LimitRowHeight();
    void ClearValueCells();
    void UpdateAllCells();
    WORD ColorOf(IQXQuoteRightFormCell& configured, const FieldValue& value) const;
    void SetArrow(int field, double before, double now);

    bool m_supportTrade = false;
    std::optional<common::CodeID> m_builtFor;
    std::vector<ValueCell> m_values;
};

// Five levels and the day's figures of a stock, fund, bond, index or block.
class CDrawRStockForm : public CQuoteForm {
public:
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;

protected:
    const char* FormName() const override;
    bool IsFieldLeftOut(int field) const override;
    FieldValue FormatFieldValue(FieldFormat format) const override;
    void subscribeData() override;
    void onRealTimeAfterHours(int id, const common::Result& result,
                              const std::vector<common::AfterHoursQuote>& rows) override;

private:
    bool IsAfterHoursCapable() const;
    bool IsAfterHoursShown() const;

    common::AfterHoursQuote m_afterHours;
};

// The form of the trend-reversal service's securities.
class CDrawRQSZZForm : public CQuoteForm {
protected:
    const char* FormName() const override { return Code().market == common::MARKET_EX ? "dova_hq" : nullptr; }
    FieldValue FormatFieldValue(FieldFormat format) const override { return ReversalFieldValue(format, *m_quote); }
};

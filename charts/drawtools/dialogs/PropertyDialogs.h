/*
 * Declares the dialogs for a figure's properties and for its line width. Their public fields carry
 * values both ways: they are set before the dialog opens, since Fill copies them to the controls,
 * and are meant to be read after IDOK. A refused or cancelled property dialog may already have
 * changed some of them.
 */
#pragma once

#include <functional>
#include <vector>

#include "helpers/window/DateField.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/CommonControls.h"

// The name and the ends of a figure.
class CDrawToolPropertyDlg : public CPlainDialog {
public:
    enum { IDD = 4009 };
    static constexpr int c_typeId = 4062, c_numberId = 4067, c_labelId = 4036;
    // Indexed by end, like m_ends, so the same index finds the date, time and price of one end.
    static constexpr int c_dateIds[] = {4063, 4065}, c_timeIds[] = {4064, 4066}, c_priceIds[] = {4037, 4038};

    struct End {
        CTime time;
        double price;  // as it is shown
    };

    CDrawToolPropertyDlg(CWnd* parent, std::function<bool(const CString&)> isLabelUsed)
        : CPlainDialog(IDD, parent), m_isLabelUsed(std::move(isLabelUsed)) {}

    CString m_typeName, m_label;
    int m_number = 0;
    std::vector<End> m_ends;  // one or two
    CTime m_oldest;           // to which an end can be moved

private:
    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    void OnOK() override;
    bool ReadEnd(size_t index);
    void Refuse(const char* why, int id);

    const std::function<bool(const CString&)> m_isLabelUsed;
    CDateField m_dates[2], m_times[2];
};

class CCHANGELINEPROPERTY : public CPlainDialog {
public:
    enum { IDD = 4019 };
    static constexpr int c_widthId = 4104;

    CCHANGELINEPROPERTY(CWnd* parent, int width) : CPlainDialog(IDD, parent), m_width(width) {}

    // From 1 to 5 to match the list; OK overwrites it with the choice.
    int m_width;

private:
    void Fill() override;
    void OnOK() override;
};

#pragma once

#include "common/Server.h"
#include "controls/QXGridCtrl.h"
#include "helpers/window/PlainDialog.h"

// "系统状态": the version, and for each kind of server the one in use. OK connects those that were picked instead.
class CDialogCommStatus : public CPlainDialog {
public:
    explicit CDialogCommStatus(CWnd* parent) : CPlainDialog(1029, parent) {}

private:
    struct CommStatusRow {
        CString label, value;
        std::vector<common::QuoteServerInfo> servers;  // to pick from
    };

    struct StatusGrid : CQXGridCtrl {
        using CQXGridCtrl::OnEditCell;
    };

    static std::vector<CommStatusRow> ReadRows();
    static CString OptionOf(const common::QuoteServerInfo& server);
    void ShowRow(int index);

    BOOL OnInitDialog() override;
    BOOL OnNotify(WPARAM id, LPARAM lParam, LRESULT* result) override;
    void OnOK() override;

    std::vector<CommStatusRow> m_rows;
    StatusGrid m_grid;
};

/*
 * Shows a list of securities in a modal dialog and opens the one that the user picks. Both public
 * entries collect codes from the block manager and pass them to Run, or tell the reason and show
 * no dialog. Run turns the codes into securities, which Fill lists and OnOK indexes by row.
 */
#include "tools/stocks/CodeListDlg.h"

#include "helpers/text/StringTableRef.h"
#include "marketdata/ISystemBlockManager.h"
#include "tools/core/Texts.h"

namespace {

constexpr DialogItem c_items[] = {
    item::List(CCodeListDlg::c_listId, 7, 7, 206, 150, LVS_OWNERDATA | LVS_SINGLESEL),
    item::Button("打开", IDOK, 109, 164),
    item::Button("关闭", IDCANCEL, 163, 164),
};
constexpr DialogTemplate c_template{"", 0, 0, 220, 185, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), CCodeListDlg::IDD, c_template);

}  // namespace

BEGIN_MESSAGE_MAP(CCodeListDlg, CPlainDialog)
ON_NOTIFY(NM_DBLCLK, c_listId, OnDoubleClick)
END_MESSAGE_MAP()

void CCodeListDlg::ShowBlocksOf(const common::CodeID& code, CWnd* parent) {
    std::vector<common::CodeID> blocks;
    const common::Result result = ISystemBlockManager::instance()->getStockBlockInfo(code, blocks);
    if (!result.ok)
        return tools::Tell(result.message);
    Run(QuoteText(c_blocksOfStockText), blocks, parent);
}

void CCodeListDlg::ShowIndustryOf(const common::CodeID& code, CWnd* parent) {
    common::CodeID block;
    const common::Result result = ISystemBlockManager::instance()->getStockBusinessBlockInfo(code, block);
    if (!result.ok)
        return tools::Tell(result.message);
    std::vector<common::CodeID> codes;
    ISystemBlockManager::instance()->getBlockStock(block, codes);
    // The block leads the list, so it can be opened too, and it is there even when no members
    // came.
    codes.insert(codes.begin(), block);
    Run("关联", codes, parent);
}

void CCodeListDlg::Run(const CString& caption, const std::vector<common::CodeID>& codes, CWnd* parent) {
    CCodeListDlg dialog(parent);
    // Caption and securities must be set before DoModal, because Fill reads them while the dialog
    // starts.
    dialog.m_caption = caption;
    dialog.m_securities = tools::SecuritiesOf(codes);
    // The security is opened after the dialog has ended; closing it in another way opens nothing.
    if (dialog.DoModal() == IDOK)
        OpenSecurity(dialog.m_chosen);
}

void CCodeListDlg::Fill() {
    SetWindowText(m_caption);
    m_list.Take(*this, c_listId, {{"代码", 32}, {"名称", 40}, {"类别", 28}});
    CRowList::Rows rows;
    for (const common::CodeProperty& security : m_securities)
        rows.push_back({security.code.toString(), security.name, security.className});
    m_list.Show(std::move(rows));
    m_list.Select(0);
}

// Serves the button and the double click. Without a selected row the dialog stays open. The row is
// a valid index because Fill adds one row for each security in the same order.
void CCodeListDlg::OnOK() {
    const int row = m_list.SelectedRow();
    if (row < 0)
        return;
    m_chosen = m_securities[row].code;
    CDialog::OnOK();
}

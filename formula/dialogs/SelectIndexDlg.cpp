/*
 * Runs two dialogs: one picks a formula or a report field from a tree, the other shows the usage
 * text of the picked formula. OnInitDialog fills the tree and the lists; from then on each change
 * of the selection decides which lists are shown, and OnOK turns the selected node into the
 * result. The lists of lines, finance fields and quote fields lie on the same spot of the layout,
 * so they are shown according to the node. Their item data holds the number that goes into the
 * result.
 */
#include "formula/dialogs/SelectIndexDlg.h"

#include "config/FindSettings.h"
#include "config/ReportColumn.h"
#include "formula/dialogs/Texts.h"
#include "formula/model/FormulaText.h"
#include "formula/service/FormulaCore.h"
#include "helpers/text/StringTableRef.h"
#include "lang/Lexicana.h"

namespace {

enum { c_usageText = 1036, c_params, c_usage = 1058, c_formulas = 1060, c_place = 1062 };
// Counted on from 1065, so c_quoteLabel is 1072; a name put in between shifts the ids behind it.
enum { c_periods = 1065, c_lines, c_finance, c_quote, c_periodsLabel, c_linesLabel, c_financeLabel, c_quoteLabel };

constexpr DialogItem c_items[] = {
    {WC_TREEVIEW, "", c_formulas, 0, 0, 156, 200, c_tree},
    {"Button", "", c_place, 160, 0, 191, 138, BS_GROUPBOX, 0, true},
    {"Static", "分析周期", c_periodsLabel, 170, 149, 37, 8, 0, 0, true},
    {"ComboBox", "", c_periods, 210, 146, 81, 91, c_dropList, 0, true},
    {"Static", "指标线", c_linesLabel, 178, 171, 29, 8, 0, 0, true},
    {"ComboBox", "", c_lines, 210, 168, 81, 119, c_dropList, 0, true},
    {"Static", "财务数据", c_financeLabel, 170, 171, 37, 8, 0, 0, true},
    {"ComboBox", "", c_finance, 210, 168, 81, 114, c_dropList, 0, true},
    {"Static", "动态行情", c_quoteLabel, 170, 171, 37, 8, 0, 0, true},
    {"ComboBox", "", c_quote, 210, 168, 81, 112, c_dropList, 0, true},
    item::Button("用法注释", c_usage, 3, 207),
    item::Button("确定", IDOK, 231, 207),
    item::Button("取消", IDCANCEL, 293, 207),
};
constexpr DialogTemplate c_dialog{"选择指标", 0, 0, 354, 225, item::c_dialog, c_items};
// The number must be the one that the dialog's constructor passes on: 144 here, 136 for the usage
// dialog.
const DialogResource c_resource(ThisModule(), 144, c_dialog);

constexpr DialogItem c_usageItems[] = {
    {"Button", "确定", IDOK, 205, 169, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP, 0, true},
    item::Button(" 关闭", IDCANCEL, 266, 169),
    {RICHEDIT_CLASS, "", c_usageText, 0, 0, 315, 162, c_textPane | ES_READONLY},
};
constexpr DialogTemplate c_usageDialog{"指标用法", 0, 0, 320, 187, item::c_dialog, c_usageItems};
const DialogResource c_usageResource(ThisModule(), 136, c_usageDialog);

// Columns of the reports.
constexpr int c_financeFields[] = {50002, 40001, 40009, 40013, 40017, 40004, 40005, 40003, 40018, 40019, 50015, 50016,
                                   50017, 50018, 50036, 50019, 50020, 50023, 50008, 50022, 50028, 50029, 50037, 50030,
                                   50031, 50032, 50033, 50040, 50034, 50035, 50009, 50004, 50005, 50010, 50006};
// The order here is the order in the list, where FillFields chooses the first at the start.
constexpr int c_quoteFields[] = {5,  6,  7,  8,  9,  10001, 10011, 14, 12, 15, 13, 18,
                                 19, 10, 17, 11, 22, 26,    27,    24, 23, 25, 28};
constexpr BYTE c_financeType = 16, c_quoteType = 32;

void Append(CComboBox& list, const CString& text, int data) {
    // InsertString keeps the given order even in a list that sorts, and returns the place that
    // SetItemData needs.
    list.SetItemData(list.InsertString(list.GetCount(), text), data);
}

DWORD ChosenData(CComboBox& list) {
    // Without a choice GetCurSel is negative and the result is 0, as for the lines outside mode 2,
    // where that list stays empty. 0 can also be real data: the first statement of a formula.
    return list.GetCurSel() < 0 ? 0 : static_cast<DWORD>(list.GetItemData(list.GetCurSel()));
}

void FillFields(CComboBox& list, std::span<const int> columns) {
    IQxReportColProp* registry = FindSettings(&IQXInterfaceMng::GetColumnProperty);
    for (const int column : columns) {
        CString title;
        // Without the registry a field is still added, with an empty title, so that its number can
        // be chosen.
        if (registry)
            registry->GetColumnTitle(&title, column);
        Append(list, title, column);
    }
    list.SetCurSel(0);
}

}  // namespace

BEGIN_MESSAGE_MAP(CSelectIndexDlg, CFormulaDialog)
ON_WM_ENABLE()
ON_NOTIFY(TVN_SELCHANGED, c_formulas, OnSelectionChanged)
ON_NOTIFY(NM_DBLCLK, c_formulas, OnDoubleClick)
ON_BN_CLICKED(c_usage, OnUsage)
END_MESSAGE_MAP()

CSelectIndexDlg::CSelectIndexDlg(CFormulaCore& core, DWORD viewFlags, int mode, CWnd* parent)
    : CFormulaDialog(144, parent),
      m_core(core),
      m_viewFlags(viewFlags),
      m_withLine(mode == 2),
      m_params(core.GetStore()) {}

void CSelectIndexDlg::Fill() {
    // Binds the members to the controls of the template. The tree and the lists can be filled only
    // after this.
    m_tree.SubclassDlgItem(c_formulas, this);
    m_periods.SubclassDlgItem(c_periods, this);
    m_lines.SubclassDlgItem(c_lines, this);
    m_financeFields.SubclassDlgItem(c_finance, this);
    m_quoteFields.SubclassDlgItem(c_quote, this);
}

BOOL CSelectIndexDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    // Has to exist before the tree gets a selection: SelectItem below brings about
    // OnSelectionChanged, which hands the formula to m_params.
    m_params.CreateIn(this, c_place, c_params);
    m_tree.Rebuild(m_core.GetIndexTypes(), m_core.GetStore(), m_viewFlags);
    m_tree.SelectItem(m_tree.GetDeepestFirstItem());
    if (m_withLine)
        FillPeriods();
    if (m_viewFlags & VIEW_FINANCE)
        FillFields(m_financeFields, c_financeFields);
    if (m_viewFlags & VIEW_QUOTE)
        FillFields(m_quoteFields, c_quoteFields);
    return TRUE;
}

void CSelectIndexDlg::FillPeriods() {
    constexpr struct {
        const char* count;
        UINT unit;
        int code;
    } c_choices[] = {{"1", c_minutesText, 192}, {"5", c_minutesText, 48},  {"15", c_minutesText, 64},
                     {"30", c_minutesText, 80}, {"60", c_minutesText, 96}, {"", c_dayLineText, 16},
                     {"", c_weekLineText, 128}, {"", c_monthLineText, 144}};
    // The place of the day line in c_choices, behind the five minute periods at 0 to 4. It must
    // move along when a choice is added before it.
    constexpr int c_days = 5;
    for (const auto& choice : c_choices)
        Append(m_periods, choice.count + LanguageText(choice.unit), choice.code);
    m_periods.SetCurSel(c_days);
}

void CSelectIndexDlg::FillLines(const CIndexFormula& formula) {
    m_lines.ResetContent();
    const CVariableTable* statements = formula.GetCompiled().get();
    // The data is the place among all statements, while an unnamed line is numbered by its place
    // in the list. Take a hidden statement, an output DIF and an unnamed output: the list has DIF
    // with data 1, then line number 2 with data 2. A formula without a compiled table leaves the
    // list empty.
    for (int i = 0; statements && i < statements->GetCount(); ++i) {
        const CVariableExpression& statement = *statements->GetAt(i);
        CString name = statement.name;
        if (statement.HasFlag(STATEMENT_UNNAMED))
            name.Format(QuoteText(c_lineNumberText), m_lines.GetCount() + 1);
        if (statement.HasFlag(STATEMENT_OUTPUT))
            Append(m_lines, name, i);
    }
    m_lines.SetCurSel(0);
}

void CSelectIndexDlg::OnSelectionChanged(NMHDR*, LRESULT*) {
    const CRootInfo node = m_tree.GetSelectedNode();
    // Also for a node without a formula, so that m_params does not keep the one before.
    m_params.SetData(node.formula);
    ShowItems({c_params}, node.formula != nullptr);
    ShowItems({c_periods, c_periodsLabel, c_lines, c_linesLabel}, node.formula && m_withLine);
    ShowItems({c_finance, c_financeLabel}, node.kind == CRootInfo::Finance);
    ShowItems({c_quote, c_quoteLabel}, node.kind == CRootInfo::Quote);
    // The lines belong to the formula, so each selection fills them anew and goes back to the
    // first.
    if (node.formula && m_withLine)
        FillLines(*node.formula);
}

void CSelectIndexDlg::OnDoubleClick(NMHDR*, LRESULT*) {
    // The notice brings no position, so the cursor's is taken and turned into the tree's own
    // coordinates.
    CPoint point;
    GetCursorPos(&point);
    m_tree.ScreenToClient(&point);
    UINT part = 0;
    // HitTest also finds an item when the click is beside it or on its expand button, hence the
    // test for its icon or label. The order counts: HitTest sets part, which the right side then
    // reads. Nodes without a formula, report fields among them, are not accepted by a double
    // click.
    if (m_tree.GetNode(m_tree.HitTest(point, &part)).formula && (part & TVHT_ONITEM))
        OnOK();
}

void CSelectIndexDlg::OnUsage() {
    // The shared pointer keeps the formula alive while the dialog is open, as the dialog holds
    // just a reference.
    if (const std::shared_ptr<CIndexFormula> formula = m_tree.GetSelectedNode().formula)
        CIndexUsageDlg(*formula, this).DoModal();
}

void CSelectIndexDlg::OnOK() {
    const CRootInfo node = m_tree.GetSelectedNode();
    if (node.formula) {
        m_result = PropertyOf(*node.formula);
        // The index of the chosen statement as FillLines stored it, or 0 when no line was asked
        // for.
        m_result.reserved = ChosenData(m_lines);
    } else if (node.kind == CRootInfo::Finance) {
        m_result = {WindowText(m_financeFields), "", c_financeType, 0, ChosenData(m_financeFields)};
    } else if (node.kind == CRootInfo::Quote) {
        m_result = {WindowText(m_quoteFields), "", c_quoteType, 0, ChosenData(m_quoteFields)};
    } else {
        ShowHint(QuoteText(c_noIndicatorText), MB_ICONWARNING);
        // Without the call of the base class the dialog stays open for another choice.
        return;
    }
    CDialog::OnOK();
}

CIndexUsageDlg::CIndexUsageDlg(const CIndexFormula& formula, CWnd* parent)
    : CFormulaDialog(136, parent), m_formula(formula) {}

void CIndexUsageDlg::Fill() {
    m_text.Setup(c_usageText, this);
    m_text.SetWindowText(m_formula.GetUsage());
    // Puts the name before the caption of the template, as in "[MACD]" and the caption. It reads
    // the caption that it replaces, so a second run would add the name again.
    SetWindowText("[" + m_formula.GetName() + "]" + WindowText(*this));
}

#include "formula/dialogs/FormulaEditerDlg.h"

#include <algorithm>
#include <map>

#include "formula/compiler/FormulaCompiler.h"
#include "formula/compiler/FunctionTable.h"
#include "formula/dialogs/CheckPasswordDlg.h"
#include "formula/dialogs/InsertDialogs.h"
#include "formula/dialogs/OtherTitles.h"
#include "formula/dialogs/Texts.h"
#include "formula/library/Password.h"
#include "formula/model/FormulaText.h"
#include "formula/service/FormulaCore.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/LossOfWork.h"
#include "outside/sharedon/PackedText.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/system/Files.h"
#include "platform/text/Language.h"

namespace {

enum {
    c_tabs = 1003,
    c_test,
    c_groupsLabel,
    c_drawLabel,
    c_name,
    c_description,
    c_groups,
    c_draw,
    c_protect,
    c_password
};
enum { c_source = 1024, c_grid, c_insertFunction, c_insertFormula, c_pane = 1049 };

constexpr DialogItem c_items[] = {
    {"Static", "公式名称", -1, 6, 9, 38, 10},
    {"Edit", "", c_name, 46, 6, 112, 14, c_field | ES_UPPERCASE},
    {"Static", "公式描述", -1, 6, 27, 38, 10},
    {"Edit", "", c_description, 46, 24, 112, 14, c_field},
    {"Button", "密码保护", c_protect, 6, 43, 52, 12, c_checkBox},
    {"Edit", "", c_password, 60, 42, 98, 14, c_field | ES_PASSWORD},
    {"Static", "公式类型", c_groupsLabel, 6, 63, 38, 10},
    {"ComboBox", "", c_groups, 46, 60, 112, 140, c_dropList},
    {"Static", "画线方法", c_drawLabel, 6, 81, 38, 10},
    {"ComboBox", "", c_draw, 46, 78, 112, 60, c_dropList},
    {WC_LISTVIEW, "", c_grid, 164, 6, 250, 90, c_reportList},
    {codeedit::c_className, "", c_source, 0, 102, 476, 150, WS_BORDER | WS_TABSTOP},
    {RICHEDIT_CLASS, "", c_pane, 0, 254, 476, 60, c_textPane | ES_WANTRETURN},
    {WC_TABCONTROL, "", c_tabs, 2, 314, 472, 16, WS_TABSTOP},
    item::Button("确定(&O)", IDOK, 420, 6),
    item::Button("取消(&C)", IDCANCEL, 420, 24),
    item::Button("公式测试(&T)", c_test, 420, 46),
    item::Button("插入函数(&F)", c_insertFunction, 420, 64),
    item::Button("引入公式(&I)", c_insertFormula, 420, 82),
};
constexpr DialogTemplate c_dialog{"公式编辑器", 0, 0, 476, 330, item::c_dialog | WS_THICKFRAME | WS_MAXIMIZEBOX,
                                  c_items};
const DialogResource c_resource(ThisModule(), 129, c_dialog);

constexpr char c_unsavedFile[] = "system\\lmrsetting\\FormulaIndexUser.xml.unsaved";

// As unreadable as the library: the formula may have a password.
std::string ReadUnsaved() {
    std::string unsaved;
    return packed::Unpack(files::Read(c_unsavedFile), unsaved) ? unsaved : "";
}

template <class Chosen>
void FillList(CComboBox& list, const std::vector<CFormulaTypeData>& entries, Chosen isChosen) {
    for (const CFormulaTypeData& entry : entries)
        list.AddString(entry.name);
    const size_t chosen = std::ranges::find_if(entries, isChosen, &CFormulaTypeData::type) - entries.begin();
    list.SetCurSel(chosen < entries.size() ? static_cast<int>(chosen) : 0);
}

}  // namespace

BEGIN_MESSAGE_MAP(CFormulaEditerDlg, CFormulaDialog)
ON_WM_SIZE()
ON_WM_DESTROY()
ON_BN_CLICKED(c_test, OnTest)
ON_BN_CLICKED(c_protect, OnProtect)
ON_BN_CLICKED(c_insertFunction, OnInsertFunction)
ON_BN_CLICKED(c_insertFormula, OnInsertFormula)
ON_NOTIFY(TCN_SELCHANGE, c_tabs, OnTabChanged)
ON_NOTIFY(codeedit::CharAdded, c_source, OnCharAdded)
ON_NOTIFY(codeedit::DwellStart, c_source, OnDwellStart)
ON_NOTIFY(codeedit::DwellEnd, c_source, OnDwellEnd)
END_MESSAGE_MAP()

CFormulaEditerDlg::CFormulaEditerDlg(CFormulaCore& core, const CIndexFormula& formula, CWnd* parent)
    : CFormulaDialog(129, parent),
      m_core(core),
      m_formula(formula.Clone()),
      m_unsavedHead(std::to_string(formula.GetIndexType()) + " " + formula.GetName().Str() + "\n") {
    const auto type = std::ranges::find(core.GetIndexTypes(), formula.GetIndexType(), &CIndexTypeData::type);
    if (type != core.GetIndexTypes().end())
        m_type = *type;
}

void CFormulaEditerDlg::Fill() {
    SendDlgItemMessage(c_name, EM_LIMITTEXT, c_longestName);
    SendDlgItemMessage(c_password, EM_LIMITTEXT, c_passwordBytes);
    m_description.SubclassDlgItem(c_description, this);
    m_pane.Setup(c_pane, this);
    m_tabs.SubclassDlgItem(c_tabs, this);
    for (int tab = 0; tab < TabCount; ++tab)
        m_tabs.InsertItem(tab, QuoteText(c_firstTabText + tab));
    m_source.SubclassDlgItem(c_source, this);
    m_source.ApplySettings(m_core);
    InitParamGrid();
    InitTypeLists();
    LoadFormula();
}

void CFormulaEditerDlg::InitParamGrid() {
    m_grid.SubclassDlgItem(c_grid, this);
    m_grid.Fill(m_formula->GetParams());
}

void CFormulaEditerDlg::InitTypeLists() {
    m_groups.SubclassDlgItem(c_groups, this);
    m_drawMethods.SubclassDlgItem(c_draw, this);
    FillList(m_groups, m_type.formulaTypes, [this](int group) { return group == m_formula->GetFormulaType(); });
    FillList(m_drawMethods, m_type.drawMethods, [this](int bit) { return (m_formula->GetStyle() & bit) != 0; });
    m_firstDrawMethod = m_drawMethods.GetCurSel();
    ShowItems({c_groups, c_groupsLabel}, !m_type.formulaTypes.empty());
    ShowItems({c_draw, c_drawLabel}, !m_type.drawMethods.empty());

    const std::map<int, int> words = {{INDEX_TECHNICAL, c_indicatorText},
                                      {INDEX_CONDITION, c_stockFilterText},
                                      {INDEX_TRADING, c_tradingSystemText},
                                      {INDEX_COLOR_KLINE, c_colorKLineText}};
    if (words.contains(m_type.type))
        SetWindowText(QuoteText(words.at(m_type.type)) + WindowText(*this));
}

void CFormulaEditerDlg::LoadFormula() {
    for (const int id : {int(c_name), int(IDOK), int(c_insertFormula)})
        EnableItem(id, !m_formula->IsSystem());
    SetDlgItemText(c_name, m_formula->GetName());
    SetDlgItemText(c_description, m_formula->GetDescription());
    CheckDlgButton(c_protect, m_formula->HasPassword());
    OnProtect();
    m_source.SetText(m_formula->GetContent());
    m_firstSource = m_source.GetText();
    m_tabTexts[ParamTip] = m_formula->GetParamTip();
    m_tabTexts[Usage] = m_formula->GetUsage();
    if (!m_formula->IsSystem())
        BringBackUnsaved();
}

void CFormulaEditerDlg::BringBackUnsaved() {
    const std::string unsaved = ReadUnsaved();
    if (!unsaved.starts_with(m_unsavedHead))
        return;
    m_source.SetText(unsaved.substr(m_unsavedHead.size()));
    ShowResult(text::InUsersCharacters("已恢复程序上次结束时尚未保存的内容。"));
}

// The program may end while somebody writes, as when his account logs in elsewhere.
void CFormulaEditerDlg::OnDestroy() {
    const CString source = m_source.GetText();
    if (!m_isAnswered && !m_formula->IsSystem() && source != m_firstSource)
        files::Write(c_unsavedFile, packed::Pack(m_unsavedHead + source.Str()), true);
    else if (ReadUnsaved().starts_with(m_unsavedHead))
        files::Delete(c_unsavedFile);
    CFormulaDialog::OnDestroy();
}

void CFormulaEditerDlg::ShowTab(int tab) {
    m_tabTexts[m_shownTab] = WindowText(m_pane);
    m_shownTab = std::max(tab, 0);
    m_tabs.SetCurSel(m_shownTab);
    const CString& text = m_tabTexts[m_shownTab];
    m_pane.SetWindowText(text);
    m_pane.SetSel(text.GetLength(), text.GetLength());
}

void CFormulaEditerDlg::ShowResult(const CString& text) {
    ShowTab(TestResult);
    m_pane.SetWindowText(text);
}

void CFormulaEditerDlg::ShowFault(const CString& sentence, const CString& detail, int start, int end) {
    CString text;
    text.Format(QuoteText(c_faultPlaceText), sentence, detail, start, end - start);
    ShowResult(text);
}

void CFormulaEditerDlg::GoTo(int start, int end) {
    m_source.SetSel(start, end);
    m_source.SetFocus();
}

bool CFormulaEditerDlg::ValidateName(const CString& name) {
    int fault = FaultInName(name);
    if (!fault && name != m_formula->GetName() && m_core.GetStore().Lookup(name, m_formula->GetIndexType()))
        fault = c_nameExistsText;
    if (fault) {
        ShowFault(QuoteText(c_faultCaptionText), QuoteText(fault));
        GotoDlgCtrl(GetDlgItem(c_name));
    }
    return !fault;
}

// A parameter that keeps its name keeps the value that the user gave it, and be it meanwhile, in another window.
std::optional<CIndexParams> CFormulaEditerDlg::CollectParams() {
    CIndexParams params;
    const CIndexFormula* known = m_core.GetStore().Lookup(m_formula->GetName(), m_formula->GetIndexType());
    const CIndexParams& before = known ? known->GetParams() : m_formula->GetParams();
    for (const CIndexParam& row : m_grid.ReadParams()) {
        const auto param = std::make_shared<CIndexParam>(row);
        const CIndexParam* old = before.Lookup(param->name);
        if (FaultInName(param->name) || (!old && CFunctionTable::Get().Find(param->name)) ||
            param->defaultValue < param->min || param->defaultValue > param->max || !params.Add(param->name, param))
            return std::nullopt;
        const bool isChosen = old && old->value != old->defaultValue;
        param->value = isChosen ? std::clamp(old->value, param->min, param->max) : param->defaultValue;
    }
    return params;
}

bool CFormulaEditerDlg::TestFormula(CIndexFormula& edited) {
    std::optional<CIndexParams> params = CollectParams();
    if (!params) {
        ShowFault(QuoteText(c_faultCaptionText), QuoteText(c_wrongParametersText));
        m_grid.SetFocus();
        return false;
    }
    if (const int at = m_source.FindForeign(); at >= 0) {
        ShowFault("?", text::InUsersCharacters("公式不能保存选中的字符"), at, at + 1);
        GoTo(at, at + 1);
        return false;
    }
    edited.SetParams(std::move(*params));
    edited.SetContent(m_source.GetText());
    CFormulaCompiler compiler;
    compiler.SetIndexType(edited.GetIndexType()).SetParams(&edited.GetParams()).SetLibrary(m_core.GetStore());
    compiler.SetSource(edited.GetContent());
    if (compiler.Compile()) {
        edited.SetCompiled(compiler.Detach());
        return true;
    }
    if (const CFormulaError* error = compiler.GetLastError()) {
        ShowFault(edited.GetContent().Mid(error->start, error->end - error->start), error->GetText(), error->start,
                  error->end);
        // Behind a missing sign all that follows is the fault: the sign is typed before it, not in its place.
        const bool isRest = error->end >= edited.GetContent().GetLength();
        GoTo(error->start, isRest ? error->start : error->end);
    }
    return false;
}

// The old password cannot be shown, so an empty field keeps it.
bool CFormulaEditerDlg::TakePassword(CIndexFormula& edited) {
    const CString typed = ItemText(c_password);
    if (!IsDlgButtonChecked(c_protect) || (typed.IsEmpty() && !edited.HasPassword())) {
        edited.SetPassword("");
        edited.ModifyStyle(0, STYLE_PASSWORD);
        return true;
    }
    if (edited.HasPassword() && (typed.IsEmpty() || PasswordMatches(edited.GetPassword(), typed))) {
        edited.SetPassword(AsHash(edited.GetPassword()));
        return true;
    }
    if (!ConfirmPassword(typed, this))
        return false;
    edited.SetPassword(HashPassword(typed));
    edited.ModifyStyle(STYLE_PASSWORD, 0);
    return true;
}

void CFormulaEditerDlg::TakePlace(CIndexFormula& edited) {
    const int group = m_groups.GetCurSel();
    edited.SetFormulaType(group < 0 ? -1 : m_type.formulaTypes[group].type);
    const int method = m_drawMethods.GetCurSel();
    if (method < 0)
        return;
    if (method != m_firstDrawMethod)
        edited.ModifyStyle(0, STYLE_MAIN_CHART | STYLE_SUB_CHART);
    edited.ModifyStyle(static_cast<WORD>(m_type.drawMethods[method].type), 0);
}

void CFormulaEditerDlg::OnOK() {
    const std::shared_ptr<CIndexFormula> edited = m_formula->Clone();
    edited->SetName(Capitals(ItemText(c_name)));
    if (edited->IsSystem() || !ValidateName(edited->GetName()) || !TestFormula(*edited) || !TakePassword(*edited))
        return;
    TakePlace(*edited);
    edited->SetDescription(ItemText(c_description));
    m_tabTexts[m_shownTab] = WindowText(m_pane);
    edited->SetParamTip(m_tabTexts[ParamTip]);
    edited->SetUsage(m_tabTexts[Usage]);
    m_formula = edited;
    m_isAnswered = true;
    CDialog::OnOK();
}

// The source and the texts that explain it.
bool CFormulaEditerDlg::HasNewText() {
    const auto differs = [](CString text, CString old) {
        text.Remove('\r');
        old.Remove('\r');
        return text != old;
    };
    m_tabTexts[m_shownTab] = WindowText(m_pane);
    return m_source.GetText() != m_firstSource || differs(m_tabTexts[ParamTip], m_formula->GetParamTip()) ||
           differs(m_tabTexts[Usage], m_formula->GetUsage());
}

// Escape also closes the completion list and a cell's editor.
void CFormulaEditerDlg::OnCancel() {
    if (!MayDiscard(*this, !m_formula->IsSystem() && HasNewText(), "公式内容"))
        return;
    m_isAnswered = true;
    CDialog::OnCancel();
}

void CFormulaEditerDlg::OnTest() {
    const std::shared_ptr<CIndexFormula> edited = m_formula->Clone();
    if (TestFormula(*edited))
        ShowResult(QuoteText(c_testPassedText) + OtherTitles(*edited, m_core));
}

void CFormulaEditerDlg::OnProtect() {
    EnableItem(c_password, IsDlgButtonChecked(c_protect));
}

void CFormulaEditerDlg::OnInsertFunction() {
    if (!m_core.GetHelp())
        return;
    CInsertFunDlg dialog(*m_core.GetHelp(), this);
    if (dialog.DoModal() != IDOK)
        return;
    m_source.ReplaceSel(dialog.GetResult());
    m_source.SetFocus();
}

void CFormulaEditerDlg::OnInsertFormula() {
    CInsertIndexDlg dialog(m_core, this);
    if (dialog.DoModal() == IDOK && ShowHint(QuoteText(c_overwriteText), MB_ICONQUESTION | MB_YESNO) == IDYES)
        m_source.SetText(dialog.GetResult());
}

void CFormulaEditerDlg::OnCharAdded(NMHDR* notice, LRESULT*) {
    m_source.OnCharAdded(reinterpret_cast<codeedit::Notice*>(notice)->value, m_grid.ReadParams());
}

void CFormulaEditerDlg::OnDwellStart(NMHDR* notice, LRESULT*) {
    m_source.ShowCallTip(reinterpret_cast<codeedit::Notice*>(notice)->value);
}

BOOL CFormulaEditerDlg::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN || message->wParam != VK_SPACE || GetKeyState(VK_CONTROL) >= 0 ||
        GetKeyState(VK_SHIFT) >= 0)
        return CDialog::PreTranslateMessage(message);
    m_source.ShowCallTipAtCaret();
    return TRUE;
}

void CFormulaEditerDlg::OnSize(UINT, int width, int height) {
    if (!m_source.GetSafeHwnd())
        return;
    constexpr int c_paneHeight = 100;
    const int tabsTop = height - ItemRect(c_tabs).Height();
    const int sourceTop = ItemRect(c_source).top;
    m_tabs.MoveWindow(2, tabsTop, width - 4, height - tabsTop);
    m_pane.MoveWindow(0, tabsTop - c_paneHeight, width, c_paneHeight);
    m_source.MoveWindow(0, sourceTop, width, std::max(tabsTop - c_paneHeight - 3 - sourceTop, 0));
}

/*
 * Runs the dialog in which the user makes or changes a warning. RunForNew and RunFor set the
 * members before DoModal, Fill shows them, and the handlers change the vectors first and then show
 * the lists again, so that a row number is also a place in its vector. The settings stay untouched
 * until OnOK, which takes in a value still standing in the input field, asks Refusal and then
 * calls Store. Store spreads the one m_warning over the chosen securities, an item for each.
 */
#include "tools/warnings/WarningEditDlg.h"

#include <algorithm>
#include <map>
#include <span>

#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/LossOfWork.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/text/Typed.h"
#include "tools/core/Texts.h"
#include "tools/stocks/SelectStockDlg.h"

namespace {

using Dlg = CWarningEditDlg;
// In the order of the operator combo: AddTypedCondition takes the chosen position as the index
// here. The numbers are text ids as well, so NamesOf can name them.
constexpr int c_operators[] = {AT_LEAST, AT_MOST, ABOVE, EQUAL, BELOW};
constexpr int c_technicalIndicators = 369 | 0x800;  // the filter of the formula chooser: those that are calculated here

// LVS_OWNERDATA makes the list of securities a virtual one: the control keeps no rows but asks for
// the text of those that it draws, which suits a warning for very many securities.
constexpr DialogItem c_items[] = {
    item::Label("预警名称", 7, 9, 38),
    item::Edit(Dlg::c_nameId, 47, 7, 189),
    item::Label("代码", 7, 28, 38),
    item::List(Dlg::c_securitiesId, 47, 26, 189, 60, LVS_OWNERDATA),
    item::Button("添加代码", Dlg::c_addSecurityId, 243, 26),
    item::Button("删除代码", Dlg::c_removeSecurityId, 243, 44),
    item::Label("预警条件", 7, 97, 38),
    item::Combo(Dlg::c_fieldId, 47, 94, 60),
    item::Combo(Dlg::c_operatorId, 111, 94, 54),
    item::Edit(Dlg::c_valueId, 169, 94, 54),
    item::Label("", 226, 97, 12, Dlg::c_unitId),
    item::Button("添加条件", Dlg::c_addConditionId, 243, 94),
    item::Button("选择指标", Dlg::c_indicatorId, 47, 111, 60),
    item::Combo(Dlg::c_lineId, 111, 112, 112),
    item::List(Dlg::c_conditionsId, 47, 129, 189, 60),
    item::Button("删除条件", Dlg::c_removeConditionId, 243, 129),
    item::Label("声音", 7, 199, 38),
    item::Combo(Dlg::c_soundId, 47, 196, 189),
    item::Button("声音文件", Dlg::c_soundFileId, 243, 195),
    item::Check("弹出提示窗口", Dlg::c_popUpId, 47, 215, 120),
    item::Button("确定", IDOK, 189, 231),
    item::Button("取消", IDCANCEL, 243, 231),
};
constexpr DialogTemplate c_template{"预警设置", 0, 0, 300, 252, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

std::vector<CString> NamesOf(std::span<const int> ids) {
    std::vector<CString> names;
    for (const int id : ids)
        names.push_back(QuoteText(id));
    return names;
}

// Tries the plain text first, then the same with 1, 2 and so on behind it, until no stored warning
// has that name.
CString FreeName() {
    const CString plain = QuoteText(c_plainWarningText);
    CString name = plain;
    for (int number = 1; warnings::IsNameTaken(name); ++number)
        name = plain.Str() + std::to_string(number);
    return name;
}

// Sounds are played from the sound folder only. Answers the name there, empty on failure; another sound of the same
// name stays.
CString CopyToSoundFolder(const CFileDialog& chosen) {
    // The whole file is read first, as its content also decides whether a sound of the same name
    // is the same sound.
    std::string content;
    if (!files::Read(chosen.GetPathName().Str(), content))
        return "";
    for (int number = 0;; ++number) {
        // For a chosen ding.wav the names tried are ding.wav, ding1.wav, ding2.wav. The first free
        // one is written; one that is there with equal content is used as it is, so choosing a
        // sound again makes no second copy.
        const std::string name = chosen.GetFileTitle().Str() + (number ? std::to_string(number) : "") + ".wav";
        const std::string path = GetModulePath().Str() + "sound/" + name;
        if (!files::Exists(path))
            return files::Write(path, content) ? name : "";
        if (files::Read(path) == content)
            return name;
    }
}

}  // namespace

BEGIN_MESSAGE_MAP(CWarningEditDlg, CPlainDialog)
ON_BN_CLICKED(c_addSecurityId, OnAddSecurity)
ON_BN_CLICKED(c_removeSecurityId, OnRemoveSecurity)
ON_CBN_SELCHANGE(c_fieldId, OnFieldChanged)
ON_BN_CLICKED(c_indicatorId, OnChooseIndicator)
ON_BN_CLICKED(c_addConditionId, OnAddCondition)
ON_BN_CLICKED(c_removeConditionId, OnRemoveCondition)
ON_BN_CLICKED(c_soundFileId, OnChooseSound)
END_MESSAGE_MAP()

CString CWarningEditDlg::RunForNew(const tools::Securities& securities, CWnd* parent) {
    CWarningEditDlg dialog(parent);
    dialog.m_warning.name = FreeName();
    dialog.m_warning.sound = warnings::SOUND_BEEP;
    dialog.m_warning.tip = 1;
    dialog.m_securities = securities;
    return dialog.DoModal() == IDOK ? dialog.m_warning.name : CString();
}

// Gathers the items of one name back into a single warning: their securities go into m_securities,
// the rest into m_warning.
CString CWarningEditDlg::RunFor(const CString& name, CWnd* parent) {
    CWarningEditDlg dialog(parent);
    dialog.m_oldName = name;
    std::vector<common::CodeID> codes;
    for (const AlterItem& item : warnings::Load()) {
        if (item.name != name)
            continue;
        // Each item of the name overwrites the one before. That loses nothing that is needed:
        // security and status are set anew for each item in Store.
        dialog.m_warning = item;
        codes.push_back(warnings::CodeOf(item));
    }
    tools::AppendNew(dialog.m_securities, tools::SecuritiesOf(codes));
    for (const CString& stored : dialog.m_warning.conditions) {
        // A stored condition that cannot be parsed is left out. m_oldConditions is copied from the
        // parsed ones, so this alone does not count as a change by the user.
        if (const auto condition = WarningCondition::Parse(stored))
            dialog.m_conditions.push_back(*condition);
    }
    dialog.m_oldConditions = dialog.m_conditions;
    return dialog.DoModal() == IDOK ? dialog.m_warning.name : CString();
}

void CWarningEditDlg::Fill() {
    // Taken here, after RunForNew has put in the securities it was given: those do not count as
    // unsaved work in OnCancel.
    m_oldCount = m_securities.size();
    SetDlgItemText(c_nameId, m_warning.name);
    m_securityList.TakeForSecurities(*this, c_securitiesId);
    m_securityList.Show(m_securities);
    m_conditionList.Take(
        *this, c_conditionsId,
        {{QuoteText(c_conditionNameText), 44}, {QuoteText(c_operatorText), 28}, {QuoteText(c_valueText), 28}});
    ShowConditions();
    FillCombo(*this, c_fieldId, NamesOf(WarningCondition::Fields()), 0);
    FillCombo(*this, c_operatorId, NamesOf(c_operators), 0);
    // Choosing a combo entry from code sends no CBN_SELCHANGE, so the unit and the indicator
    // controls have to be set by a call.
    OnFieldChanged();
    ShowSound();
    CheckDlgButton(c_popUpId, m_warning.tip == 1);
}

// Shows the rows in the order of m_conditions. OnRemoveCondition relies on it, since it erases by
// the numbers of the selected rows.
void CWarningEditDlg::ShowConditions() {
    CRowList::Rows rows;
    for (const WarningCondition& condition : m_conditions) {
        rows.push_back({condition.FieldName(), QuoteText(condition.comparison),
                        condition.value + WarningCondition::UnitOf(condition.field)});
    }
    m_conditionList.Show(std::move(rows));
}

void CWarningEditDlg::ShowSound() {
    std::vector<CString> sounds = {"无", "系统提示音"};
    if (!m_warning.soundPath.IsEmpty())
        sounds.push_back(m_warning.soundPath);
    // The entries stand in the order of warnings::Sound, so position and stored number are the
    // same. The third is there only with a path: SOUND_FILE (2) without one is clamped to 1, the
    // beep.
    FillCombo(*this, c_soundId, sounds, std::clamp<int>(m_warning.sound, 0, static_cast<int>(sounds.size()) - 1));
}

int CWarningEditDlg::Field() const {
    // The combo was filled from the same Fields(), so its position is the index. A negative choice
    // counts as the first entry.
    return WarningCondition::Fields().at(std::max<int>(0, ComboChoice(*this, c_fieldId)));
}

void CWarningEditDlg::OnFieldChanged() {
    SetDlgItemText(c_unitId, WarningCondition::UnitOf(Field()));
    GetDlgItem(c_indicatorId)->EnableWindow(Field() == FIELD_INDICATOR);
    GetDlgItem(c_lineId)->EnableWindow(Field() == FIELD_INDICATOR);
}

void CWarningEditDlg::OnAddSecurity() {
    tools::AppendNew(m_securities, CSelectStockDlg::Run(this));
    m_securityList.Show(m_securities);
}

void CWarningEditDlg::OnRemoveSecurity() {
    EraseRows(m_securities, m_securityList.SelectedRows());
    m_securityList.Show(m_securities);
}

void CWarningEditDlg::OnChooseIndicator() {
    auto* formulas = FindService<ICalcoraMng>("Calcora.CalcoraMng");
    const CString chosen = formulas ? formulas->SelectIndex(c_technicalIndicators, 1, this).name : CString();
    // Without the service, or when nothing was chosen, the former formula and its lines stay.
    if (chosen.IsEmpty())
        return;
    m_formula = chosen;
    m_lines = LinesOf(chosen).value_or(std::vector<IndicatorLine>());
    // Has to come before the combo is filled: AddTypedCondition uses the combo's position as an
    // index into m_lines, so both must hold the same lines.
    std::erase_if(m_lines, [](const IndicatorLine& line) { return !line.isOutput; });
    std::vector<CString> entries;
    for (const IndicatorLine& line : m_lines)
        entries.push_back(m_formula + "." + line.name);
    // Filled even when no line is left, so that lines of the former formula cannot be chosen for
    // this one.
    FillCombo(*this, c_lineId, entries, 0);
    if (m_lines.empty())
        tools::Tell("该指标没有可用于预警的指标线！");
}

// Builds a condition from the input controls and puts it into m_conditions. Answers false, after
// telling the user why, when no indicator line is chosen or the value is not valid; OnOK then
// keeps the dialog open.
bool CWarningEditDlg::AddTypedCondition() {
    WarningCondition condition;
    condition.field = Field();
    condition.comparison = c_operators[std::max<int>(0, ComboChoice(*this, c_operatorId))];
    condition.value = text::PlainNumber(TrimmedText(*this, c_valueId).Str()).c_str();
    if (condition.field == FIELD_INDICATOR) {
        // A negative choice becomes a huge size_t, so the one comparison below catches both no
        // choice and an empty m_lines.
        const size_t line = ComboChoice(*this, c_lineId);
        if (line >= m_lines.size()) {
            tools::Tell("请先选择指标！");
            return false;
        }
        condition.formula = m_formula;
        condition.line = m_lines[line].name;
        condition.statement = m_lines[line].statement;
    }
    // The check is whether the stored form can be read back by Parse, the same way in which Load's
    // users will read it later.
    const bool isSound = WarningCondition::Parse(condition.Stored()).has_value();
    if (isSound) {
        const auto isReplaced = [&](const WarningCondition& one) { return condition.Replaces(one); };
        // The place of the first replaced condition, which erasing does not shift, as nothing
        // before it goes. If the second of three is replaced, the new one becomes the second; if
        // none is, the place is the old size and the new one goes to the end.
        const auto place = std::ranges::find_if(m_conditions, isReplaced) - m_conditions.begin();
        std::erase_if(m_conditions, isReplaced);
        m_conditions.insert(m_conditions.begin() + place, condition);
        // Emptied, or OnOK would take the value for one not yet added and add it again.
        SetDlgItemText(c_valueId, "");
        ShowConditions();
    } else {
        tools::Tell("请输入有效的数值！");
    }
    GotoDlgCtrl(GetDlgItem(c_valueId));
    return isSound;
}

void CWarningEditDlg::OnRemoveCondition() {
    EraseRows(m_conditions, m_conditionList.SelectedRows());
    ShowConditions();
}

void CWarningEditDlg::OnChooseSound() {
    CFileDialog ask(TRUE, "wav", nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, QuoteText(c_soundFilesText) + "|",
                    this);
    const CString folder = GetModulePath() + "sound/";
    // The structure keeps only the pointer, so folder has to live until DoModal returns.
    ask.m_ofn.lpstrInitialDir = folder;
    if (ask.DoModal() != IDOK)
        return;
    const CString name = CopyToSoundFolder(ask);
    if (name.IsEmpty())
        return tools::Tell("无法复制声音文件！");
    m_warning.sound = warnings::SOUND_FILE;
    m_warning.soundPath = name;
    ShowSound();
}

// Answers the text of the first rule that is broken, or an empty one when the warning may be
// stored. Keeping its own old name is allowed.
CString CWarningEditDlg::Refusal(const CString& name) const {
    if (name.IsEmpty())
        return QuoteText(c_noWarningNameText);
    if (name != m_oldName && warnings::IsNameTaken(name))
        return QuoteText(c_warningNameExistsText);
    if (m_securities.empty())
        return QuoteText(c_noSecurityText);
    return m_conditions.empty() ? QuoteText(c_noConditionText) : CString();
}

// A value that was typed but not added yet is meant, too.
void CWarningEditDlg::OnOK() {
    if (!TrimmedText(*this, c_valueId).IsEmpty() && !AddTypedCondition())
        return;
    m_warning.name = TrimmedText(*this, c_nameId);
    m_warning.name.Replace('\t', ' ');  // tabs part the texts of an alert
    // Asked only now, because the name that is checked must be the one that is stored, with its
    // tabs replaced.
    if (const CString refusal = Refusal(m_warning.name); !refusal.IsEmpty())
        return tools::Tell(refusal);
    m_warning.sound = ComboChoice(*this, c_soundId);
    m_warning.tip = static_cast<int>(IsDlgButtonChecked(c_popUpId));
    Store();
    CDialog::OnOK();
}

void CWarningEditDlg::OnCancel() {
    if (MayDiscard(*this, m_conditions != m_oldConditions || m_securities.size() != m_oldCount, "预警设置"))
        CDialog::OnCancel();
}

// In the place of the old one. With the conditions of before each security keeps its state: what has fired or was
// stopped starts again by other conditions only.
void CWarningEditDlg::Store() {
    // For a changed warning these still hold the texts it was loaded with, which would otherwise
    // be stored beside the new ones.
    m_warning.conditions.RemoveAll();
    for (const WarningCondition& condition : m_conditions)
        m_warning.conditions.Add(condition.Stored());

    warnings::Items items = warnings::Load();
    // The order of the conditions does not matter. A new warning has no old conditions but at
    // least one now, so its items all start with status 1.
    const bool keepsStates = std::ranges::is_permutation(m_conditions, m_oldConditions);
    const auto isOld = [&](const AlterItem& item) { return item.name == m_oldName; };
    std::map<common::CodeID, int> states;
    for (const AlterItem& item : items) {
        if (keepsStates && isOld(item))
            states[warnings::CodeOf(item)] = item.status;
    }
    // Found before erasing: with items A, W, W, B it is 1, and the new items of W go between A and
    // B. For a new warning it is the end.
    const auto place = std::ranges::find_if(items, isOld) - items.begin();
    std::erase_if(items, isOld);
    warnings::Items changed;
    for (const common::CodeProperty& security : m_securities) {
        AlterItem& item = changed.emplace_back(m_warning);
        item.category = security.code.type;
        item.exchange = security.code.market;
        item.code = security.code.code;
        const auto state = states.find(security.code);
        // A security without a remembered state starts with 1, the status that CWarningWatcher
        // watches; a remembered 0 stays stopped.
        item.status = state == states.end() ? 1 : state->second;
    }
    items.insert(items.begin() + place, changed.begin(), changed.end());
    warnings::Store(std::move(items));
}

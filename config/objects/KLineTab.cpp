/*
 * Reads and writes chart display settings, mostly single attributes at fixed paths. Switches are
 * kept as the text "1" or "0" in a display attribute and written through WriteDisplay. The
 * multi-day line takes more care, as its element must be copied to the user's layer as a whole.
 * The period menu and the marked time intervals are parsed into members.
 */
#include "config/objects/KLineTab.h"

#include "config/QuoteConfig.h"
#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {

constexpr char c_multiDay[] = "//MultiDayLine";
constexpr char c_periodBase[] = "//MultiStockPeriod/DefaultDisplay";
constexpr char c_limitRuler[] = "//LimitRuler";

const char* MenuPath(int kind) {
    // Kind 1 picks the first menu and every other kind the second.
    return kind == 1 ? "//FenShiTempleteMenu" : "//KLineTempleteMenu";
}

const char* GapPath(int which) {
    // Any number other than 0 and 1 means the third gap.
    return which == 0 ? "//Gap" : which == 1 ? "//GapTwo" : "//GapThree";
}

const char* MarketPath(int which) {
    // Null for other numbers, so callers must test the path before they use it.
    return which == 0 ? "//Market" : which == 1 ? "//Industry" : nullptr;
}

}  // namespace

CString* CQxKLineTab::GetDefaultGroup(CString* out) {
    *out = ShownText(m_file->GetString("//TechKLineTabSet", "DefaultGroup"));
    return out;
}

// The user's element holds all parameters, as the first element found counts alone.
TiXmlElement* CQxKLineTab::MultiDayParam(int type) {
    for (TiXmlElement* param : ChildrenOf(m_file->FindNode(c_multiDay), "Param")) {
        // If a type occurs twice, the first one counts.
        if (IntOf(param, "type") == type)
            return param;
    }
    return nullptr;
}

void CQxKLineTab::GetCurMultiDayLine(int* type, int* value) {
    // The default -1 stands for no current type. Unless a Param carries that type, both outputs
    // keep the caller's values.
    const int current = m_file->GetInt(c_multiDay, "type", -1);
    if (const TiXmlElement* param = MultiDayParam(current)) {
        *type = current;
        *value = IntOf(param, "value");
    }
}

BOOL CQxKLineTab::GetMultiDayLineParam(short* type, int* value, int* max) {
    // The type is input here, though passed by pointer; on FALSE the two outputs are untouched.
    const TiXmlElement* param = MultiDayParam(*type);
    if (!param)
        return FALSE;
    *value = IntOf(param, "value");
    *max = IntOf(param, "max_value");
    return TRUE;
}

void CQxKLineTab::SetMultiDayLine(int* type, int* value) {
    const TiXmlElement* param = MultiDayParam(*type);
    // A type without a Param is refused, and setting the current type and value again causes no
    // write. With type 5 and value 10 stored, 5 and 10 returns here, while 5 and 20 goes on.
    if (!param || (m_file->GetInt(c_multiDay, "type", -1) == *type && IntOf(param, "value") == *value))
        return;
    // The first change copies the element with all its Params. A user's element with just the new
    // type would hide the rest. The source can't be null, since a Param was found under it.
    if (!m_file->FindNode(c_multiDay, userLayer))
        m_file->AddCopy(m_file->GetRootNode(userLayer), *m_file->FindNode(c_multiDay));
    m_file->SetInt(c_multiDay, "type", *type);
    // Looked up again because the earlier pointer may belong to the element that was copied, not
    // to the user's copy.
    m_file->SetNodeInt(MultiDayParam(*type), "value", *value);
    m_file->Save();
}

int CQxKLineTab::GetMultiSetFirst() {
    return m_file->GetInt("//MultiSetFirst", "value", c_settingAbsent);
}

void CQxKLineTab::SetMultiSetFirst(int value) {
    m_file->SetInt("//MultiSetFirst", "value", value);
}

int CQxKLineTab::GetMultiStockPeriodBase() {
    return m_file->GetInt(c_periodBase, "MultiBase", c_settingAbsent);
}

void CQxKLineTab::SetMultiStockPeriodBase(int value) {
    m_file->SetInt(c_periodBase, "MultiBase", value);
}

int CQxKLineTab::GetFenShiAveragePrice() {
    return m_file->GetInt("//FenShiAveragePrice", "display", c_settingAbsent);
}

int CQxKLineTab::GetCursorFollow() {
    return m_file->GetInt("//CursorFollow", "value", c_settingAbsent);
}

int CQxKLineTab::GetInfoCursorDisplay() {
    return m_file->GetInt("//InfoCursorDisplay", "value", c_settingAbsent);
}

// The file says 0 for the left side.
int CQxKLineTab::GetKLineYAxisLeftRight() {
    // The answer is turned round: a stored 0 gives 1, meaning left, and a stored 1 gives 0.
    return m_file->GetInt("//KLineYAxisLeftRight", "value", c_settingAbsent) == 0;
}

int CQxKLineTab::GetFenShiCallauction() {
    return m_file->GetInt("//FenShiCallauction", "value", c_settingAbsent);
}

void CQxKLineTab::SetFenShiCallauction(int value) {
    m_file->SetInt("//FenShiCallauction", "value", value);
}

int CQxKLineTab::GetPeriodMenu(CPtrArray* out) {
    // Parsed while the list is empty, so later changes to the menu in the file don't show once it
    // has items.
    if (m_periodMenu.empty()) {
        for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//PeriodMenu"), "Item"))
            m_periodMenu.push_back(
                std::make_unique<PeriodMenuItem>(PeriodMenuItem{IntOf(item, "id"), ShownText(TextOf(item, "name"))}));
    }
    // Appends without clearing, so the result also counts what was in the array. The items stay
    // owned by m_periodMenu.
    for (const auto& item : m_periodMenu)
        out->Add(item.get());
    return static_cast<int>(out->GetSize());
}

void CQxKLineTab::WriteDisplay(const char* path, const char* value) {
    // If SetString answers 0, the user's element is created and written directly.
    if (!m_file->SetString(path, "display", value))
        m_file->SetNodeString(m_file->AddUserNode(path), "display", value);
}

void CQxKLineTab::SetTempleteMenuDisplay(int kind, CString value) {
    WriteDisplay(MenuPath(kind), value);
}

CString* CQxKLineTab::GetTempleteMenuDisplay(CString* out, int kind) {
    *out = m_file->GetString(MenuPath(kind), "display");
    return out;
}

void CQxKLineTab::SetGapDisplay(int which, BOOL show) {
    WriteDisplay(GapPath(which), show ? "1" : "0");
}

BOOL CQxKLineTab::GetGapDisplay(int which) {
    // Anything other than the exact text "1" counts as hidden.
    return m_file->GetString(GapPath(which), "display") == "1";
}

void CQxKLineTab::SetMarketIndustryDisplay(int which, BOOL show) {
    if (const char* path = MarketPath(which))
        WriteDisplay(path, show ? "1" : "0");
}

BOOL CQxKLineTab::GetMarketIndustryDisplay(int which) {
    const char* path = MarketPath(which);
    // The path is tested first, so an unknown number gives FALSE without a lookup.
    return path && m_file->GetString(path, "display") == "1";
}

void CQxKLineTab::SetLimitRuler(BOOL on) {
    WriteDisplay(c_limitRuler, on ? "1" : "0");
}

BOOL CQxKLineTab::GetLimitRuler() {
    return m_file->GetString(c_limitRuler, "display") == "1";
}

void CQxKLineTab::LoadTechIntervalBg(int, int, std::string, int) {
    // Emptied first, so a repeated load leaves no markets that have gone from the file.
    m_intervals.clear();
    for (TiXmlElement* market : ChildrenOf(m_file->FindNode("//TechIntervalBg"), "market")) {
        std::vector<QXTypeTime> times;
        for (const TiXmlElement* time : ChildrenOf(market, "time"))
            times.push_back({MinutesOf(time, "begin"), MinutesOf(time, "end")});
        // A market without times gets no entry. The type is read as hex and cut to 16 bits:
        // 0x12345 would be filed under 0x2345. A repeated type replaces the earlier times.
        if (!times.empty())
            m_intervals[static_cast<WORD>(HexOf(market, "type"))] = times;
    }
}

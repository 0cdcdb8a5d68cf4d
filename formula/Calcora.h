#pragma once

#include <set>
#include <string>
#include <vector>

#include "common/Records.h"
#include "helpers/quotes/ChartPeriod.h"
#include "marketdata/CodeProperty.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class CWnd;
class CCalcSeries;
struct CTechLineData;

// What a formula is for. The values are bits, so that a set of them fits a mask.
enum FormulaIndexType {
    INDEX_TECHNICAL = 1,
    INDEX_CONDITION = 2,
    INDEX_TRADING = 4,
    INDEX_COLOR_KLINE = 8,
};

// What an edit changed in a formula, as listeners are told.
enum FormulaChange : DWORD {
    CHANGE_NAME = 0x1,
    CHANGE_DESCRIPTION = 0x2,
    CHANGE_PASSWORD = 0x4,
    CHANGE_STYLE = 0x8,
    CHANGE_GROUP = 0x10,
    CHANGE_COORDINATE = 0x20,
    CHANGE_PARAM_TIP = 0x40,
    CHANGE_USAGE = 0x80,
    CHANGE_CONTENT = 0x100,
    CHANGE_PARAMS = 0x200,
    CHANGE_DELETED = 0x400,
};

// Bits of ExpPropery::flags.
enum FormulaPropertyFlag : DWORD {
    PROPERTY_MAIN_CHART = 0x8,
    PROPERTY_SUB_CHART = 0x10,
    PROPERTY_SYSTEM = 0x40,
    PROPERTY_PASSWORD = 0x20000000,
};

// A formula as other modules see it. Without a name: there is no such formula.
struct ExpPropery {
    CString name;
    CString description;
    BYTE indexType = 0;
    DWORD flags = 0;
    DWORD reserved = 0;
};

// Told when a formula it uses was changed or deleted, on the user-interface thread.
class IIndexNotify {
public:
    virtual void OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) = 0;

protected:
    ~IIndexNotify() = default;
};

// Beside the chart's period codes: the points of the minute chart. Each bears the time at which its minute ends, where
// bars bear that at which they begin; the first one of a day is the opening.
inline constexpr short PERIOD_MINUTE_POINTS = 193;

// Calculates formulas over the bars of one security and period. Any thread may call it.
class IFormulaCalc {
public:
    // Takes a formula into use, or gives new parameter values (in parameter order; none: the formula's own) to one
    // that is. Never waits for a running calculation. 0 only without a library.
    virtual int AddIndex(const CString& name, int indexType, const std::vector<double>& paramValues) = 0;
    virtual void RemoveIndex(const CString& name, int indexType) = 0;
    // Fetches the bars of the request instead of getting them by SetRequest.
    virtual bool PrepareData(const common::KlineRequest& request) = 0;
    // Period: the chart's period code, or PERIOD_MINUTE_POINTS. Adjustment of prices: 0 none, 1 forward, 2 backward.
    // Formulas whose figures begin with the first bar of all fetch the older ones themselves.
    virtual void SetRequest(const common::CodeProperty& code, short period, const std::vector<common::KlineBar>& bars,
                            int adjustKind, const CustomPeriod& custom = {}) = 0;
    virtual int GetLineCount(const CString& name, int indexType) = 0;       // all statements, 0 when not held
    virtual CString GetIndexTitle(const CString& name, int indexType) = 0;  // such as MACD(12,26,9)
    virtual int Calc(const CString& name, int indexType) = 0;
    // Whether it lives from more than the bars: then a calculation may wait for a server, and its figures change
    // without a new bar.
    virtual bool AsksServers(const CString& name, int indexType) = 0;
    // Calculates and fills the caller's records, one a statement, as many values as each record has room for.
    virtual int GetDrawData(const CString& name, int indexType, std::vector<CTechLineData*>* lines) = 0;
    // Names and styles alone, without calculating. A line that calls what is gone has no name.
    virtual bool GetLineInfo(const CString& name, int indexType, std::vector<CTechLineData*>* lines) = 0;
    virtual bool SetCodeInfo(const common::CodeProperty& code, short period, int adjustKind) = 0;
    virtual unsigned short GetPeriod() = 0;
    virtual bool HasIndex(const CString& name) = 0;
    // The last result of one line of a technical indicator.
    virtual int GetLineData(const CString& name, const CString& lineName, CCalcSeries* values) = 0;
    // 1 date YYYYMMDD, 2 time HHMMSS, 3 open, 4 high, 5 low, 6 close, 7 volume in lots, 8 amount
    virtual const std::vector<double>& GetSeries(unsigned short fieldId) = 0;
    virtual void ResetAll() = 0;  // before another security's bars

protected:
    ~IFormulaCalc() = default;
};

// LINKAGE_INDEX_CHANGED tells that a formula was added or deleted, or got another name, description or style. Its value
// is a number under which ICalcoraMng::GetIndexChange hands out this record while the message is delivered.
struct CIndexChangeInfo {
    ExpPropery property;
    CString name;  // of a modified formula: the old one
    int kind = 0;  // 0 added, 1 deleted, 2 modified
};

// The formula service "Calcora.CalcoraMng".
class ICalcoraMng {
public:
    virtual void Initialize() = 0;
    // Lets the user choose an indicator; an empty record when he cancels.
    virtual ExpPropery SelectIndex(int filter, int mode, CWnd* parent) = 0;
    // 1 usage, 2 parameters, 3 edit, 4 new formula of the same type and group
    virtual void OpenIndexDialog(const CString& name, int indexType, int mode, CWnd* parent) = 0;
    virtual ExpPropery GetIndexProperty(const CString& name, int indexType) = 0;
    // Flags: index types, and 0x20 for built-in, 0x40 for the user's own formulas. Appends; the array's size.
    virtual int GetAllIndexProperty(CArray<ExpPropery, const ExpPropery&>* out, int flags) = 0;
    virtual CString GetIndexTitle(const CString& name, int indexType) = 0;
    // Null before Initialize. One without a listener goes through many securities, again and again: as long as there
    // is any, the past bars that these have fetched are kept, and only newer ones are asked for.
    virtual IFormulaCalc* CreateFormulaCalc(IIndexNotify* listener) = 0;
    virtual void ReleaseFormulaCalc(IFormulaCalc* calc) = 0;
    // At most `count` of the names, in the library's order, that are indicators of the main or of a sub chart.
    virtual std::vector<std::string> FilterIndexNames(const std::set<std::string>& names, int count,
                                                      bool mainChart) = 0;
    virtual bool GetIndexChange(int number, CIndexChangeInfo* change) = 0;

protected:
    ~ICalcoraMng() = default;
};

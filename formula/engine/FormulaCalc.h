#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "formula/Calcora.h"
#include "formula/engine/DrawData.h"
#include "formula/engine/FormulaReferences.h"

// The calculator behind IFormulaCalc. One lock guards everything; what must wait for a server waits without it.
// Adding and removing formulas never wait for a running calculation: whoever holds the lock does them when he is done.
class CFormulaCalc final : public IFormulaCalc, public IIndexNotify {
public:
    struct Services {
        std::shared_ptr<CFormulaStore> store;
        std::shared_ptr<IQuoteDataProvider> quotes;                                         // may be null
        LineColors colors;                                                                  // may be null
        std::function<CSpecialNameIndex(const CString& name, int indexType)> specialNames;  // may be null
    };

    CFormulaCalc(IIndexNotify* listener, Services services);
    ~CFormulaCalc();
    CFormulaCalc(const CFormulaCalc&) = delete;
    CFormulaCalc& operator=(const CFormulaCalc&) = delete;

    int AddIndex(const CString& name, int indexType, const std::vector<double>& paramValues) override;
    void RemoveIndex(const CString& name, int indexType) override;
    bool PrepareData(const common::KlineRequest& request) override;
    void SetRequest(const common::CodeProperty& code, short period, const std::vector<common::KlineBar>& bars,
                    int adjustKind, const CustomPeriod& custom = {}) override;
    int GetLineCount(const CString& name, int indexType) override;
    CString GetIndexTitle(const CString& name, int indexType) override;
    int Calc(const CString& name, int indexType) override;
    bool AsksServers(const CString& name, int indexType) override;
    int GetDrawData(const CString& name, int indexType, std::vector<CTechLineData*>* lines) override;
    bool GetLineInfo(const CString& name, int indexType, std::vector<CTechLineData*>* lines) override;
    bool SetCodeInfo(const common::CodeProperty& code, short period, int adjustKind) override;
    unsigned short GetPeriod() override;
    bool HasIndex(const CString& name) override;
    int GetLineData(const CString& name, const CString& lineName, CCalcSeries* values) override;
    const std::vector<double>& GetSeries(unsigned short fieldId) override;
    void ResetAll() override;

    void OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) override;

    // The names of output lines that the last calculation could not work out.
    std::vector<CString> GetFailedLines(const CString& name, int indexType);

private:
    class CGuard;
    using Key = std::pair<int, CString>;  // index type and name

    void Queue(std::function<void()> change);
    void AddItem(const Key& key, const std::vector<double>& paramValues);
    CFormulaCalcItem* FindItem(const CString& name, int indexType);
    int WaitForData(const CString& name, int indexType);  // returns the subject that they are of

    // Some formulas count from the first bar. Which one that is must not depend on the bars that the chart holds.
    enum class Beginning { ofChart, ofEachDay, ofAllBars };
    Beginning BeginningOf(const CFormulaCalcItem& item);
    int GetWhole() const { return CCalcDataSource::FindWhole(m_source.GetBarCount()); }  // as many as the chart needs
    bool IsAllFetched() const { return m_fetched >= GetWhole(); }
    bool FillAll(Beginning beginning);  // false: the older bars have not come, or are not of the same adjustment
    bool CalcFromBeginning(CFormulaCalcItem& item);
    std::vector<CIndexLine> CalcEachDay(CFormulaCalcItem& item);
    std::vector<CIndexLine> CalcAllBars(CFormulaCalcItem& item);
    void Follow(const common::CodeProperty& code, short period, int adjustKind, const CustomPeriod& custom);

    bool CalcItem(const CString& name, int indexType, const std::function<void(CFormulaCalcItem&)>& use);

    IIndexNotify* m_listener;
    Services m_services;
    std::mutex m_lock;
    int m_subject = 1;  // counts securities, periods and new beginnings
    CCalcDataSource m_source;
    CFormulaReferences m_references;
    CCalcDataSource m_all;  // filled when a formula first needs it after the chart's bars have changed
    CFormulaReferences m_allReferences;
    int m_fetched = 0;           // so many of them have come, or were waited for in vain
    bool m_isAllFilled = false;  // and continues with the chart's bars of now
    bool m_isAskedAnew = false;  // since the last whole history of the chart
    std::map<Key, std::unique_ptr<CFormulaCalcItem>> m_items;

    std::mutex m_queueLock;
    std::deque<std::function<void()>> m_changes;
};

/*
 * Replaces the formula service, the tab settings and the pane settings of a K-line diagram, so
 * that its indicators can be tested without the real ones. IndicatorDiagram builds a KLineDiagram
 * whose manager asks these three objects through GetFormulaMng, GetKLineTab and GetKLinePosition.
 * The formulas and the panes are static, one of each for the program, and building a new
 * IndicatorDiagram empties the held indicators and the panes first. OpenAgain swaps the diagram
 * but keeps panes and tabs, so a test can see what is restored from them.
 */
#pragma once

#include <set>

#include "charts/tests/DiagramFixture.h"
#include "config/KLinePosition.h"
#include "platform/system/Wait.h"
#include "platform/system/WaitedWork.h"
#include "platform/text/Gbk.h"

// A formula service whose indicators have one line, the closing prices.
class MadeUpFormulas : public ICalcoraMng, public IFormulaCalc {
public:
    // An empty property comes back for VOL and for the name in gone. Other names are accepted as
    // they are, but only a technical index listed in overPrices belongs to the main chart: MA
    // gives PROPERTY_MAIN_CHART, MACD gives PROPERTY_SUB_CHART, and MA with another index type
    // gives PROPERTY_SUB_CHART, too.
    ExpPropery GetIndexProperty(const CString& name, int indexType) override {
        if (name == "VOL")
            return {};
        if (name == gone)
            return {};
        const bool main = indexType == INDEX_TECHNICAL && overPrices.count(name) != 0;
        return {name, "", static_cast<BYTE>(indexType), main ? PROPERTY_MAIN_CHART : PROPERTY_SUB_CHART, 0};
    }
    // The service is its own calculator. Callers therefore share the bars, the held names and the
    // counter, and ReleaseFormulaCalc has nothing to free.
    IFormulaCalc* CreateFormulaCalc(IIndexNotify*) override { return this; }
    int GetLineCount(const CString&, int) override { return 1; }
    int GetDrawData(const CString& name, int, std::vector<CTechLineData*>* lines) override {
        // Holds up the slow formula alone, until a test sets server or inVain or the work is given
        // up. The flags are atomic, so a test can set them while another thread waits here.
        while (name == slow && !server && !inVain && !waits::WaitedWork::IsGivenUp())
            waits::Until(waits::WaitedWork::IsGivenUp, 5);
        // Counted after the wait: a calculation that still waits is not in the number, while one
        // that ended in vain or was given up is.
        ++calculations;
        if (name == slow && inVain)
            return 0;
        // The caller passes at least one line, with values already sized; nothing is added to
        // either here.
        CTechLineData& line = *lines->front();
        line.name = name;
        line.flags = TECHLINE_OUTPUT;
        // Stops at the shorter of the two. With 300 bars and 200 values the last 100 bars are left
        // out, and values beyond the last bar keep what they had. A close of 12340 becomes 12.34.
        for (size_t i = 0; i < std::min(bars.size(), line.values.size()); ++i)
            line.values[i].value = bars[i].close / 1000;
        return 1;
    }
    void SetRequest(const common::CodeProperty&, short, const std::vector<common::KlineBar>& all, int kind,
                    const CustomPeriod&) override {
        // GetDrawData reads this copy, so the request has to be set first; without bars it fills
        // no value and still reports one line.
        bars = all;
        adjust = kind;
    }
    // A multiset keeps equal names apart: after adding MA twice, HasIndex stays true until MA has
    // been removed twice.
    int AddIndex(const CString& name, int, const std::vector<double>&) override { return held.insert(name), 1; }
    // Erasing by iterator takes out one entry, where erasing by name would take out all equal
    // ones. The name must be held, because the end iterator may not be erased.
    void RemoveIndex(const CString& name, int) override { held.erase(held.find(name)); }
    CString GetIndexTitle(const CString& name, int) override { return name; }

    void Initialize() override {}
    ExpPropery SelectIndex(int, int, CWnd*) override { return chosen; }
    void OpenIndexDialog(const CString&, int, int, CWnd*) override {}
    int GetAllIndexProperty(CArray<ExpPropery, const ExpPropery&>*, int) override { return 0; }
    void ReleaseFormulaCalc(IFormulaCalc*) override {}
    std::vector<std::string> FilterIndexNames(const std::set<std::string>&, int, bool) override { return {}; }
    bool GetIndexChange(int, CIndexChangeInfo*) override { return false; }
    bool PrepareData(const common::KlineRequest&) override { return false; }
    int Calc(const CString&, int) override { return 0; }
    bool AsksServers(const CString& name, int) override { return name == slow && asks; }
    bool GetLineInfo(const CString&, int, std::vector<CTechLineData*>*) override { return false; }
    bool SetCodeInfo(const common::CodeProperty&, short, int) override { return false; }
    unsigned short GetPeriod() override { return PERIOD_DAY; }
    bool HasIndex(const CString& name) override { return held.count(name) != 0; }
    int GetLineData(const CString&, const CString&, CCalcSeries*) override { return 0; }
    const std::vector<double>& GetSeries(unsigned short) override { return none; }
    void ResetAll() override {}

    std::set<CString> overPrices{"MA", "BOLL"};
    CString gone = "-";  // a formula that was deleted
    ExpPropery chosen;
    CString slow = "-";               // a formula that waits for its server
    std::atomic<bool> server{false};  // has answered
    std::atomic<bool> inVain{false};  // it was asked
    std::atomic<bool> asks{true};     // again
    std::atomic<int> calculations{0};
    std::multiset<CString> held;
    std::vector<common::KlineBar> bars;
    int adjust = 0;
    std::vector<double> none;
};

// The tabs of a chart; everything else of these settings is off.
class MadeUpTabs : public IQxKLineTab {
public:
    void AddIndicator(const char* name, int type = INDEX_TECHNICAL) {
        TechIndex& entry = indicators.emplace_back();
        text::Copy(entry.m_szName, sizeof entry.m_szName, name);
        text::Copy(entry.m_szShowName, sizeof entry.m_szShowName, name);
        entry.m_nIndexType = type;
    }
    void AddTemplete(const char* name, const char* items, double share) {
        TechTemplete& templete = templetes.emplace_back();
        text::Copy(templete.m_szName, sizeof templete.m_szName, name);
        text::Copy(templete.m_szDefaultIndex, sizeof templete.m_szDefaultIndex, items);
        templete.m_dRaito = share;
    }
    int GetIndexCount(int) override { return 1; }
    CString* GetIndexName(CString* out, int, int) override { return *out = "指标", out; }
    // Hands out pointers into the vector, so no indicator may be added while a caller still uses
    // them: growing can move the entries. The returned number is the size of the array, including
    // what was in it before the call.
    int GetIndexInfo(int, int, CArray<TechIndex*>* out) override {
        for (TechIndex& entry : indicators)
            out->Add(&entry);
        return static_cast<int>(out->GetSize());
    }
    // One group of templetes for the K-line chart and none for the other kinds, although
    // GetTemplete answers those from ofMinutes.
    int GetTempleteCount(int kind) override { return kind == CHART_KLINE; }
    CString* GetTempleteName(CString* out, int) override { return *out = "模板", out; }
    int GetTemplete(int, int kind, CArray<TechTemplete*>* out) override {
        for (TechTemplete& templete : kind == CHART_KLINE ? templetes : ofMinutes)
            out->Add(&templete);
        return static_cast<int>(out->GetSize());
    }

    int Save() override { return 0; }
    int IsModified() override { return 0; }
    // Leaves the string as the caller passed it.
    CString* GetDefaultGroup(CString* out) override { return out; }
    int GetTypeLimit(int) override { return 0; }
    int SaveIndexGroup(int, int, CArray<TechIndex*>*) override { return 0; }
    int SaveTempletes(int, int, CArray<TechTemplete*>*) override { return 0; }
    // Gives back what SetMultiDayLine stored, or 10 days when nothing was set.
    void GetCurMultiDayLine(int* unit, int* count) override { *unit = period.unit, *count = period.count; }
    BOOL GetMultiDayLineParam(short*, int*, int*) override { return FALSE; }
    void SetMultiDayLine(int* unit, int* count) override { period = {*unit, *count}; }
    int GetMultiSetFirst() override { return 0; }
    void SetMultiSetFirst(int) override {}
    int GetMultiStockPeriodBase() override { return 0; }
    void SetMultiStockPeriodBase(int) override {}
    int GetFenShiAveragePrice() override { return 0; }
    int GetCursorFollow() override { return 0; }
    int GetInfoCursorDisplay() override { return 0; }
    int GetKLineYAxisLeftRight() override { return 0; }
    int GetFenShiCallauction() override { return callAuction; }
    void SetFenShiCallauction(int on) override { callAuction = on; }
    int GetPeriodMenu(CPtrArray*) override { return 0; }
    void SetTempleteMenuDisplay(int kind, CString name) override { inUse[kind] = name; }
    // The lookup creates a missing entry, so a kind that was never set gives an empty name. The
    // BOOL maps below give FALSE in the same way.
    CString* GetTempleteMenuDisplay(CString* out, int kind) override { return *out = inUse[kind], out; }
    void SetGapDisplay(int which, BOOL on) override { gaps[which] = on; }
    BOOL GetGapDisplay(int which) override { return gaps[which]; }
    void SetMarketIndustryDisplay(int which, BOOL on) override { indexes[which] = on; }
    BOOL GetMarketIndustryDisplay(int which) override { return indexes[which]; }
    void LoadTechIntervalBg(int, int, std::string, int) override {}
    void SetLimitRuler(BOOL on) override { limitRuler = on; }
    BOOL GetLimitRuler() override { return limitRuler; }
    BOOL AreIndexesUsers(int) override { return FALSE; }
    BOOL AreTempletesUsers(int) override { return FALSE; }

    std::vector<TechIndex> indicators;
    std::vector<TechTemplete> templetes, ofMinutes;
    std::map<int, CString> inUse;
    std::map<int, BOOL> gaps, indexes;
    BOOL limitRuler = FALSE;
    int callAuction = 0;
    CustomPeriod period{CustomPeriod::days, 10};
};

// The panes of both kinds of chart, and the looks of the K-line chart.
class MadeUpPanes : public IQXKLinePosition {
public:
    // Each call adds the next group to the array, so a reader sets restart on the first call and
    // goes on until it gets 0; with two groups that is the third call. The place is not kept per
    // kind, so a change of kind needs a restart as well. Restart rewinds the ratios, too, and has
    // to come before GetNextPaneRatio.
    int GetPaneNames(int kind, CStringArray* out, BOOL restart) override {
        if (restart)
            m_nextGroup = m_nextRatio = 0;
        if (m_nextGroup >= groups[kind].size())
            return 0;
        for (const CString& name : groups[kind][m_nextGroup++])
            out->Add(name);
        // Counts the whole array: names that a caller left in it from the group before are
        // included.
        return static_cast<int>(out->GetSize());
    }
    float GetNextPaneRatio(int kind) override {
        // Moves on by one ratio with each call and gives 0 when they are used up.
        return m_nextRatio < ratios[kind].size() ? ratios[kind][m_nextRatio++] : 0;
    }
    // Appends one group per call. Clear drops the ratios of this kind along with its groups, so
    // ratios have to be added after the call that clears. The reading place stays where it was
    // until the next restart.
    int SetPaneNames(int kind, const CStringArray* names, BOOL clear, BOOL) override {
        if (clear)
            groups[kind].clear(), ratios[kind].clear();
        groups[kind].emplace_back(names->begin(), names->end());
        return 0;
    }
    int AddPaneRatio(int kind, float ratio) override { return ratios[kind].push_back(ratio), 0; }
    int Save() override { return 0; }
    int IsModified() override { return 0; }
    void SetExchangeName(const char* name) override { trade = name; }
    void GetExchangeName(CString* out) override { *out = trade; }
    void SetMoreKLineName(const char* name) override { color = name; }
    void GetMoreKLineName(CString* out) override { *out = color; }
    void SetKLineShape(const char* value) override { shape = value; }
    void GetKLineShape(CString* out) override { *out = shape; }
    void SetExrightType(int type) override { adjust = type; }
    int GetExrightType() override { return adjust; }

    std::map<int, std::vector<std::vector<CString>>> groups;
    std::map<int, std::vector<float>> ratios;  // between them
    CString trade, color, shape;
    int adjust = 0;

private:
    size_t m_nextGroup = 0, m_nextRatio = 0;
};

// The diagram with these formulas; its tabs when there are any.
class IndicatorDiagram : public KLineDiagram {
protected:
    class Diagram : public CTechKLineMgr {
    public:
        Diagram(std::shared_ptr<IQuoteWrapper> quotes, MadeUpFormulas* formulas, MadeUpTabs* tabs)
            : CTechKLineMgr(normal, std::move(quotes)), m_pFormulas(formulas), m_pTabs(tabs) {
            // Called in the body, where m_pFormulas is set and the overrides of this class are in
            // force. During the constructor of the base, a virtual call could not reach
            // GetFormulaMng below.
            CreateFormulaCalc(this);
        }
        ICalcoraMng* GetFormulaMng() override { return m_pFormulas; }
        IQxKLineTab* GetKLineTab() override { return m_pTabs; }
        // The static object outlives the diagram, so a diagram that is opened again finds the
        // panes of the one before.
        IQXKLinePosition* GetKLinePosition() override { return &panes; }
        bool IsJustChanged() const override { return false; }

    private:
        MadeUpFormulas* m_pFormulas;
        MadeUpTabs* m_pTabs;
    };

    IndicatorDiagram() : IndicatorDiagram(std::make_shared<Quotes>(), nullptr) {}
    explicit IndicatorDiagram(MadeUpTabs* tabs) : IndicatorDiagram(std::make_shared<Quotes>(), tabs) {}

    // Names of the panes from the top; those drawn over others in brackets.
    std::string Panes() {
        std::string all;
        for (const PanePtr& pane : diagram->GetPaneList()) {
            // The temporary name lives until the end of this statement, and by then its text has
            // been copied.
            const std::string name = pane->IsPricePane() ? "price" : pane->GetName().GetString();
            // A price pane, an MA drawn over it and a VOL pane give "price (MA) VOL".
            all += (all.empty() ? "" : " ") + (pane->IsOverlay() ? "(" + name + ")" : name);
        }
        return all;
    }
    PanePtr Pane(const char* name) { return diagram->Panes().FindIndicator(name); }
    ExpPropery Index(const char* name, int type = INDEX_TECHNICAL) { return formulas.GetIndexProperty(name, type); }
    // No pane over another one, none left out.
    void ExpectStacked() {
        // Holds the bottom of the pane before. Every pane that is no overlay has to start exactly
        // there, so a gap fails like an overlap, and the check after the loop finds panes that end
        // short of c_bottom.
        int y = Top();
        for (const PanePtr& pane : diagram->GetPaneList()) {
            if (pane->IsOverlay())
                continue;
            EXPECT_EQ(pane->GetRect().top, y) << pane->GetName();
            y = pane->GetRect().bottom;
            // Has to agree both ways: true for the pane that ends at c_bottom and false for one
            // that ends above it.
            EXPECT_EQ(pane->IsBottomPane(), y == c_bottom) << pane->GetName();
        }
        EXPECT_EQ(y, c_bottom);
    }
    int Top() { return diagram->GetMainPane()->GetRect().top; }  // below the tool bar
    static constexpr int c_bottom = 600 - CDrawBottom::c_height;

    // As after the next start of the program.
    void OpenAgain() {
        // Names that are still held after the release would count for the new diagram, so they are
        // cleared between the two. The quotes stay the same object.
        diagram->Release();
        formulas.held.clear();
        Open(new Diagram(quotes, &formulas, m_tabs));
    }

    // Of this object only held is cleared for a new diagram. A test that changes slow, server,
    // inVain, asks or overPrices has to set them back, or the next one starts with them.
    static inline MadeUpFormulas formulas;
    static inline MadeUpPanes panes;

private:
    // Unused is an argument of the new Diagram, so the shared objects are emptied before its
    // constructor runs. The source is copied and not moved, because the order in which the two
    // arguments of KLineDiagram are evaluated is open.
    IndicatorDiagram(std::shared_ptr<Quotes> source, MadeUpTabs* tabs)
        : KLineDiagram(source, new Diagram(source, Unused(), tabs)), m_tabs(tabs) {}
    // What a price pane held ends with the calculator of its diagram, and here that is one for all.
    static MadeUpFormulas* Unused() {
        formulas.held.clear();
        // A fresh object also sets the reading places of groups and ratios back to 0.
        panes = {};
        return &formulas;
    }

    // Kept for OpenAgain. It may be null, and GetKLineTab then returns null; otherwise the tabs
    // must outlive the diagram, which uses the same pointer.
    MadeUpTabs* const m_tabs;
};

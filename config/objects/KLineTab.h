/*
 * Covers the chart tab's index groups, templates and display settings. Groups are held as records
 * in memory, sorted by kind of chart and group number, and charts keep pointers to them, so the
 * life of a record matters more than its place in a list. The display settings are mostly read
 * from the file on each call. Callers that receive pointers in arrays do not own what they point
 * to.
 */
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "config/KLineTab.h"
#include "config/CallAuctionTime.h"
#include "config/core/ConfigObject.h"

class CQxKLineTab final : public CConfigObject<IQxKLineTab> {
public:
    using CConfigObject::CConfigObject;

    CString* GetDefaultGroup(CString* out) override;
    int GetIndexCount(int kind) override;
    CString* GetIndexName(CString* out, int value, int kind) override;
    int GetIndexInfo(int value, int kind, CArray<TechIndex*>* out) override;
    int GetTempleteCount(int kind) override;
    CString* GetTempleteName(CString* out, int value) override;
    int GetTemplete(int value, int kind, CArray<TechTemplete*>* out) override;
    int GetTypeLimit(int kind) override;
    int SaveIndexGroup(int value, int kind, CArray<TechIndex*>* group) override;
    int SaveTempletes(int value, int kind, CArray<TechTemplete*>* group) override;
    void GetCurMultiDayLine(int* type, int* value) override;
    BOOL GetMultiDayLineParam(short* type, int* value, int* max) override;
    void SetMultiDayLine(int* type, int* value) override;
    int GetMultiSetFirst() override;
    void SetMultiSetFirst(int value) override;
    int GetMultiStockPeriodBase() override;
    void SetMultiStockPeriodBase(int value) override;
    int GetFenShiAveragePrice() override;
    int GetCursorFollow() override;
    int GetInfoCursorDisplay() override;
    int GetKLineYAxisLeftRight() override;
    int GetFenShiCallauction() override;
    void SetFenShiCallauction(int value) override;
    int GetPeriodMenu(CPtrArray* out) override;
    void SetTempleteMenuDisplay(int kind, CString value) override;
    CString* GetTempleteMenuDisplay(CString* out, int kind) override;
    void SetGapDisplay(int which, BOOL show) override;
    BOOL GetGapDisplay(int which) override;
    void SetMarketIndustryDisplay(int which, BOOL show) override;
    BOOL GetMarketIndustryDisplay(int which) override;
    void LoadTechIntervalBg(int, int, std::string, int) override;
    void SetLimitRuler(BOOL on) override;
    BOOL GetLimitRuler() override;
    BOOL AreIndexesUsers(int kind) override;
    BOOL AreTempletesUsers(int kind) override;

private:
    // Groups of records that charts keep pointers to: a record lives until the end and is only overwritten.
    template <class Record>
    struct Groups {
        // Intraday and other charts number their groups separately: {true, 3} and {false, 3} are
        // two lists.
        std::map<std::pair<bool, int>, std::vector<std::unique_ptr<Record>>> lists;  // by intraday and group number
        // A record taken out of a list has to move here instead of being freed, as a chart may
        // still point to it.
        std::vector<std::unique_ptr<Record>> retired;
    };

    template <class Record>
    std::vector<std::unique_ptr<Record>>* ReadGroup(Groups<Record>& groups, bool intraday, int value);
    template <class Record>
    int AppendGroup(Groups<Record>& groups, bool intraday, int value, CArray<Record*>* out);
    template <class Record>
    int SaveGroup(Groups<Record>& groups, bool intraday, int value, const CArray<Record*>& wanted);
    TiXmlElement* UserGroup(const char* section, const char* group, int value);
    void SaveTempleteToServer(int kind);

    // The path must not be null; SetMarketIndustryDisplay tests this before it calls.
    void WriteDisplay(const char* path, const char* value);
    // Null when no Param has the type. The element found may lie outside the user's layer, so a
    // writer must make the user's copy first, as SetMultiDayLine does.
    TiXmlElement* MultiDayParam(int type);

    Groups<TechIndex> m_indexes;
    Groups<TechTemplete> m_templetes;
    // Owns the items whose pointers GetPeriodMenu hands out, so those pointers must not outlive
    // this object.
    std::vector<std::unique_ptr<PeriodMenuItem>> m_periodMenu;
    // Rebuilt as a whole by LoadTechIntervalBg; a type missing here has no times to mark.
    std::map<WORD, std::vector<QXTypeTime>> m_intervals;  // drawn in a colour of their own, by market type
    int m_kLineLimit = 0;
    int m_fenShiLimit = 0;
};

#pragma once

#include <cstdint>
#include <string>

#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

struct TechIndex {  // one indicator of a group
    char m_szName[32];
    char m_szIndexName[32];
    char m_szShowName[32];
    int32_t m_nIndexType;
    int32_t m_nLineType;
    int32_t m_nColor;
};
static_assert(sizeof(TechIndex) == 108);

#pragma pack(push, 1)
struct TechTemplete {  // one combination of main and sub charts
    char m_szName[32];
    char m_szDefaultIndex[128];  // "成交量(VOL),1:TRIX,1"
    double m_dRaito;             // height share of the main chart
    uint8_t m_bMyUnion;          // 1: made by the user
};
#pragma pack(pop)
static_assert(sizeof(TechTemplete) == 169);

struct PeriodMenuItem {
    int id = 0;  // -1: a separator
    CString name;
};

// The tabs, menus and switches of the charts. Kind 1 is the intraday chart, 2 the K-line chart.
// Records handed out belong to the settings; read a list again after saving it.
class IQxKLineTab {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual CString* GetDefaultGroup(CString* out) = 0;
    virtual int GetIndexCount(int kind) = 0;
    virtual CString* GetIndexName(CString* out, int value, int kind) = 0;
    virtual int GetIndexInfo(int value, int kind, CArray<TechIndex*>* out) = 0;
    virtual int GetTempleteCount(int kind) = 0;
    virtual CString* GetTempleteName(CString* out, int value) = 0;
    virtual int GetTemplete(int value, int kind, CArray<TechTemplete*>* out) = 0;
    virtual int GetTypeLimit(int kind) = 0;
    virtual int SaveIndexGroup(int value, int kind, CArray<TechIndex*>* group) = 0;
    virtual int SaveTempletes(int value, int kind, CArray<TechTemplete*>* group) = 0;
    virtual void GetCurMultiDayLine(int* type, int* value) = 0;  // type 1 days, 2 minutes
    virtual BOOL GetMultiDayLineParam(short* type, int* value, int* max) = 0;
    virtual void SetMultiDayLine(int* type, int* value) = 0;  // written at once
    virtual int GetMultiSetFirst() = 0;
    virtual void SetMultiSetFirst(int value) = 0;
    virtual int GetMultiStockPeriodBase() = 0;
    virtual void SetMultiStockPeriodBase(int value) = 0;
    virtual int GetFenShiAveragePrice() = 0;
    virtual int GetCursorFollow() = 0;
    virtual int GetInfoCursorDisplay() = 0;
    virtual int GetKLineYAxisLeftRight() = 0;  // 1: the price axis stands on the left
    virtual int GetFenShiCallauction() = 0;
    virtual void SetFenShiCallauction(int value) = 0;
    virtual int GetPeriodMenu(CPtrArray* out) = 0;  // PeriodMenuItem*
    virtual void SetTempleteMenuDisplay(int kind, CString value) = 0;
    virtual CString* GetTempleteMenuDisplay(CString* out, int kind) = 0;
    virtual void SetGapDisplay(int which, BOOL show) = 0;
    virtual BOOL GetGapDisplay(int which) = 0;
    virtual void SetMarketIndustryDisplay(int which, BOOL show) = 0;
    virtual BOOL GetMarketIndustryDisplay(int which) = 0;
    virtual void LoadTechIntervalBg(int, int, std::string, int) = 0;
    virtual void SetLimitRuler(BOOL on) = 0;  // the scale of the intraday chart reaches to the price limits
    virtual BOOL GetLimitRuler() = 0;
    virtual BOOL AreIndexesUsers(int kind) = 0;  // he has changed the list; else it is the client's
    virtual BOOL AreTempletesUsers(int kind) = 0;

protected:
    ~IQxKLineTab() = default;
};

#pragma once

#include <vector>

#include "charts/data/KLineData.h"
#include "common/TimeShare.h"
#include "helpers/quotes/ChartPeriod.h"
#include "marketdata/CodeProperty.h"
#include "platform/text/CString.h"

struct MinutePrice {
    double price = 0;  // 0: nothing traded yet, the last price holds
    int index = 0;     // within the day
};

// The minutes of one to ten trading days, a fixed number of points for each. Point 0 is the opening of the oldest day;
// the newest day is the last one. Days that have not come yet are empty.
class CFenshiData {
public:
    static constexpr int c_maxDays = 10;

    // Makes room for the days that `total` points fill. True: the same security, nothing was changed.
    bool InitData(const common::CodeProperty& code, int total, bool force, int days = 0);
    void FreeData();   // back to one empty day
    void ClearData();  // keeps the room

    // The newest day at once; `daysBefore` days stand before it. The filled points.
    int UpdataTreadEx(const std::vector<common::TimeSharePoint>& points, int daysBefore);
    bool UpdateMinuteData(const common::TimeSharePoint& point);  // false: no minute of a trading day
    bool UpdatePreClose(double preClose);  // from the quote, until minutes tell their own; false: nothing new
    // An earlier day: 0 is the newest one, 1 the day before.
    int UpdateHisTrend(int daysBack, int date, const std::vector<common::TimeSharePoint>& points);
    void SetDayCount(int days);  // keeps the newest ones
    void DropOldestDay() { SetDayCount(m_nDays - 1); }
    void SetDates(const std::vector<int>& days);  // the newest first: also those without a trade have their date

    const common::CodeProperty& GetCode() const { return m_code; }
    int GetDayCount() const { return m_nDays; }
    int GetLoadedDays() const;
    int GetOnedayDataNum() const { return m_nPointsPerDay; }
    void SetOnedayDataNum(int points);  // empties it
    int GetTotalPoints() const { return m_nDays * m_nPointsPerDay; }
    int GetPointCount() const;  // up to the newest minute; 0 without any
    int GetNewestCount() const { return m_nFilled; }
    int GetNewestStart() const { return (m_nDays - 1) * m_nPointsPerDay; }
    bool IsLastDayIndex(int index) const { return index >= GetNewestStart(); }
    bool HasDay(int daysBack) const;
    int GetDayDate(int daysBack) const;   // YYYYMMDD, 0 when it is not known
    int GetPreClose(int daysBack) const;  // of that day, else of the security

    const std::vector<MinutePrice>& GetPrices() const { return m_prices; }
    const std::vector<uint64_t>& GetVolumes() const { return m_volumes; }
    const std::vector<double>& GetAverages() const { return m_averages; }
    const std::vector<double>& GetAmounts() const { return m_amounts; }

    CString GetDayText(int index) const;  // "2024 01-05", only with several days
    int GetPreCloseOfPoint(int index, bool useCurrent) const;
    CString GetLastPriceText() const;

    // The matching before the opening of the newest day.
    int LoadCallAuction(const std::vector<common::CallAuctionItem>& items);
    int ApplyCallAuctionRecord(const common::CallAuctionItem& item);
    void SyncCallAuction();
    const std::vector<MinutePrice>& GetCallAuctionPrices() const { return m_auctionPrices; }
    const std::vector<uint64_t>& GetCallAuctionVolumes() const { return m_auctionVolumes; }
    const std::vector<common::CallAuctionItem>& GetCallAuctionRecords() const { return m_auction; }
    int GetCallAuctionCount() const { return m_auction.empty() ? 0 : m_nAuctionFilled; }

    void FillBars();
    CKLineData m_bars;  // the minutes as bars, for the indicators: one for each point

private:
    struct Day {
        int date = 0;
        int preClose = 0;
        bool loaded = false;
    };
    void Resize(int days);
    void ClearDay(int daysBack);
    void BeginDay();
    void SetPoint(int point, int index, const common::TimeSharePoint& source);
    void KeepPriceBefore(int point, int index);
    double AverageOfBlock(int point, uint64_t volume, double amount) const;
    void TakePreClose(double preClose);
    void KeepCallAuction(const common::CallAuctionItem& item);
    bool PlaceCallAuction(const common::CallAuctionItem& item);
    void AllocCallAuction();
    void ClearCallAuction();
    void FillCallAuctionGaps(int count);

    common::CodeProperty m_code;
    std::vector<MinutePrice> m_prices;
    std::vector<double> m_amounts;
    std::vector<uint64_t> m_volumes;
    std::vector<double> m_averages;
    uint64_t m_sumVolume = 0;  // of the newest day
    double m_dSumAmount = 0;
    int m_nDays = 1;
    int m_nPointsPerDay = POINTS_PER_DAY;
    int m_nFilled = 0;                              // points of the newest day
    std::vector<Day> m_days = std::vector<Day>(1);  // by days back

    std::vector<common::CallAuctionItem> m_auction;
    std::vector<MinutePrice> m_auctionPrices;
    std::vector<uint64_t> m_auctionVolumes;
    int m_nAuctionFilled = 0;
};

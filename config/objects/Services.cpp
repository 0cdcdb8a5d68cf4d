#include "config/objects/Services.h"

namespace service {
namespace {

struct Row {
    int id;
    const char* name;
    int caption;
    bool anyCase = false;
};

constexpr int c_quoteCaption = 10324;

constexpr Row rows[] = {
    {1, "Quote", c_quoteCaption},
    {2, "Level2", 10330},
    {3, "Info", 10327},
    {4, "Center", 10326},
    {5, "Futures", 10001},
    {6, "HK", 10029},
    {7, "WP", 10004},
    {8, "Commodities", 10005},
    {9, "CAE", 10006},
    {10, "Option", 10007},
    {11, "US", 10030},
    {14, "T2", 10328},
    {15, "CAE_HN", 10031},
    {16, "CAE_HEB", 10032},
    {17, "CAE_HXBJ", 10033},
    {18, "HKLevel2", 10034, true},
    {19, "AutoPushInfo", 10327, true},
    {20, "STARMarket", 10035, true},
    {c_trade, "Trade", 10325},
    {9001, "PrependOrder", 10546},
    {9002, "TUC", c_quoteCaption},
};

}  // namespace

CString Name(int id) {
    for (const Row& row : rows) {
        if (row.id == (IsTrade(id) ? c_trade : id))
            return row.name;
    }
    return "";
}

int Id(const CString& name) {
    for (const Row& row : rows) {
        if (name == row.name || (row.anyCase && name.CompareNoCase(row.name) == 0))
            return row.id;
    }
    return 0;
}

int CaptionText(int id) {
    for (const Row& row : rows) {
        if (row.id == id)
            return row.caption;
    }
    return c_quoteCaption;
}

}  // namespace service

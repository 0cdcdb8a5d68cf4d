/*
 * Builds the name of a chart period from a table of text ids, with the number of minutes in front
 * where the row has one.
 */
#include "charts/data/PeriodName.h"

#include "charts/data/Texts.h"
#include "helpers/quotes/ChartPeriod.h"

CString PeriodName(short period) {
    constexpr struct {
        short period;
        UINT text;
        const char* number = "";  // stands before it
    } c_names[] = {{PERIOD_TICK, c_tickLineText},
                   {PERIOD_MINUTE1, c_minutesText, "1"},
                   {PERIOD_MINUTE5, c_minutesText, "5"},
                   {PERIOD_MINUTE15, c_minutesText, "15"},
                   {PERIOD_MINUTE30, c_minutesText, "30"},
                   {PERIOD_MINUTE60, c_minutesText, "60"},
                   {PERIOD_MINUTE120, c_minutesText, "120"},
                   {PERIOD_WEEK, c_weekLineText},
                   {PERIOD_MONTH, c_monthLineText},
                   {PERIOD_QUARTER, c_quarterLineText},
                   {PERIOD_YEAR, c_yearLineText}};
    // PERIOD_MINUTE5 gives "5" followed by the shared minutes text. The rows without a number put
    // an empty string in front.
    for (const auto& [known, text, number] : c_names) {
        if (known == period)
            return number + ChartText(text);
    }
    // Any period missing from the table, the day among them, is named as the day line.
    return ChartText(c_dayLineText);
}

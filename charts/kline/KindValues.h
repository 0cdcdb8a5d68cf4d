#pragma once

#include "marketdata/SecurityKind.h"
#include "platform/mfc/Containers.h"
#include "platform/system/Clock.h"

// What both kinds of chart need to sum an interval and to write its rows.
namespace kind {

inline double Divide(double value, double by) {
    return by > 0 ? value / by : 0;
}

// Their prices are points or a rate, not money for a share.
inline bool HasPoints(const common::CodeID& code) {
    return code.type == common::TYPE_INDEX || code.type == common::TYPE_BLOCK || IsRepo(code);
}

template <class... Texts>
CStringArray Row(const Texts&... texts) {
    CStringArray row;
    (row.Add(texts), ...);
    return row;
}

template <class... Values>
CString Text(const char* format, const Values&... values) {
    CString text;
    text.Format(format, values...);
    return text;
}

inline CString TimeText(const CTime& time, bool withClock) {
    CString text = Text("%d/%02d/%02d", time.GetYear(), time.GetMonth(), time.GetDay());
    return withClock ? text + Text(" %02d:%02d", time.GetHour(), time.GetMinute()) : text;
}

}  // namespace kind

/*
 * Shows a moment in the zone that other programs get from TZ or /etc/localtime; if Qt does not
 * know that zone, the process's own serves instead.
 */
#include "platform/display/ComputersTime.h"

#include <QFileInfo>
#include <QTimeZone>

#include "platform/system/Process.h"

namespace display {
namespace {

QByteArray ZoneName() {
    QByteArray zone = QByteArray::fromStdString(process::VariableOfOthers("TZ"));  // also ":UTC", or a file
    if (zone.startsWith(':'))
        zone.remove(0, 1);
    if (zone.isEmpty() || zone == "/etc/localtime")
        zone = QFileInfo(QStringLiteral("/etc/localtime")).symLinkTarget().toUtf8();
    constexpr char c_folder[] = "/zoneinfo/";
    // Qt wants the bare zone name: "/usr/share/zoneinfo/Europe/Berlin" becomes "Europe/Berlin".
    const qsizetype folder = zone.indexOf(c_folder);
    return folder < 0 ? zone : zone.sliced(folder + qstrlen(c_folder));
}

}  // namespace

QDateTime ComputersTime(qint64 seconds) {
    const QTimeZone zone(ZoneName());
    return zone.isValid() ? QDateTime::fromSecsSinceEpoch(seconds, zone) : QDateTime::fromSecsSinceEpoch(seconds);
}

}  // namespace display

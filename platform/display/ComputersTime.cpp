#include "platform/display/ComputersTime.h"

#include <QFileInfo>
#include <QTimeZone>

#include "platform/system/Process.h"

namespace display {
namespace {

QByteArray ZoneName() {
    const QByteArray wished = QByteArray::fromStdString(process::VariableOfOthers("TZ"));  // "Europe/Paris", ":UTC"
    if (!wished.isEmpty() && wished != ":/etc/localtime")
        return wished.startsWith(':') ? wished.sliced(1) : wished;
    const QByteArray file = QFileInfo(QStringLiteral("/etc/localtime")).symLinkTarget().toUtf8();
    constexpr char c_folder[] = "/zoneinfo/";
    const qsizetype folder = file.indexOf(c_folder);
    return folder < 0 ? QByteArray() : file.sliced(folder + qstrlen(c_folder));
}

}  // namespace

QDateTime ComputersTime(qint64 seconds) {
    const QTimeZone zone(ZoneName());
    return zone.isValid() ? QDateTime::fromSecsSinceEpoch(seconds, zone) : QDateTime::fromSecsSinceEpoch(seconds);
}

}  // namespace display

#pragma once

#include <QDateTime>

namespace display {

// As the computer's own clock shows it: the zone of this process is the market's.
QDateTime ComputersTime(qint64 seconds);

}  // namespace display

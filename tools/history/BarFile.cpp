/*
 * Keeps downloaded bars in a text file, one line for each time. NewestDate reads the file's end to
 * tell where the next request may begin; Merge joins an answer with the stored lines and rewrites
 * the file when something differs. Both take a line's leading number as its time, so LineOf must
 * write the time first.
 */
#include "tools/history/BarFile.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <map>
#include <sstream>
#include <utility>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/CString.h"
#include "platform/text/Convert.h"

namespace barfile {

namespace {

constexpr int64_t c_tailBytes = 512;  // several lines
// Cuts the last five digits and leaves the minute: 20240102093500000 becomes 202401020935.
constexpr uint64_t c_minuteUnit = 100000;
constexpr double c_priceUnit = 1000;

uint64_t TimeOf(const std::string& line) {
    return std::strtoull(line.c_str(), nullptr, 10);
}

std::string LineOf(const common::KlineBar& bar) {
    CString line;
    line.Format("%llu\t%.3f\t%.3f\t%.3f\t%.3f\t%llu\t%.2f", static_cast<unsigned long long>(bar.time / c_minuteUnit),
                bar.open / c_priceUnit, bar.high / c_priceUnit, bar.low / c_priceUnit, bar.close / c_priceUnit,
                static_cast<unsigned long long>(bar.volume), bar.amount);
    return line.Str();
}

}  // namespace

// The file bears its own name or is not there: nobody looks through ten thousand others for another letter case.
long NewestDate(const std::string& path) {
    std::ifstream file(paths::Native(paths::Folder(path)) + text::GbkToUtf8(paths::FileName(path)));
    if (!file)
        return 0;
    // The jump may land inside a line and give a wrong number; later lines replace it, and the
    // last one that is not empty counts.
    file.seekg(std::max<int64_t>(files::Size(path) - c_tailBytes, 0));
    uint64_t time = 0;
    for (std::string line; std::getline(file, line);)
        time = line.empty() ? time : TimeOf(line);
    return static_cast<long>(time / 10000);
}

std::optional<int> Merge(const std::string& path, const std::vector<common::KlineBar>& bars) {
    std::string content;
    // Going on after a failed read would replace the stored history with the new bars alone.
    if (files::Exists(path) && !files::Read(path, content))
        return {};
    std::map<uint64_t, std::string> lines;
    std::istringstream stored(content);
    for (std::string line; std::getline(stored, line);) {
        if (const uint64_t time = TimeOf(line))
            lines[time] = line;
    }
    int changed = 0;
    for (const common::KlineBar& bar : bars) {
        const std::string line = LineOf(bar);
        // A time not yet stored yields an empty old line, which differs and counts as new; an
        // equal line adds 0.
        changed += std::exchange(lines[TimeOf(line)], line) != line;
    }
    if (changed == 0)
        return 0;
    content.clear();
    for (const auto& [time, line] : lines)
        content.append(line).push_back('\n');
    return files::Write(path, content) ? std::optional(changed) : std::nullopt;
}

}  // namespace barfile

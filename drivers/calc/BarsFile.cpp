/*
 * Turns comma- or tab-separated text into two parallel lists, the bars and their times as written.
 * Each line is split into trimmed cells, which are picked by a table of places that a header line
 * may replace. The helpers throw short messages and Read puts path and line number before them, so
 * the first bad line ends the reading without a partial result.
 */
#include "drivers/calc/BarsFile.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "outside/sharedon/TimeHelper.h"

namespace {

// The position in this list is the column number that BarOf uses: 0 is the time, 6 the amount.
const std::vector<std::string> COLUMNS = {"time", "open", "high", "low", "close", "volume", "amount"};

std::vector<std::string> SplitLine(std::string line) {
    std::erase_if(line, [](char c) { return c == '\r' || c == '"'; });
    std::vector<std::string> cells;
    size_t start = 0;
    // An empty line gives one empty cell, by which Read knows it; "a,,b" gives three cells, the
    // middle one empty.
    for (size_t end = 0; end != std::string::npos; start = end + 1) {
        end = line.find_first_of(",\t", start);
        std::string cell = line.substr(start, end - start);
        cell.erase(0, cell.find_first_not_of(' '));
        // For a cell of blanks the line above has erased everything; npos + 1 is then 0, which is
        // valid for an empty string.
        cell.erase(cell.find_last_not_of(' ') + 1);
        cells.push_back(cell);
    }
    return cells;
}

double NumberOf(const std::string& cell) {
    double value = 0;
    const auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), value);
    // The whole cell must be used up, so "12x" and an empty cell are refused.
    if (error != std::errc() || end != cell.data() + cell.size())
        throw std::runtime_error("not a number: " + cell);
    return value;
}

// Where each column stands, by the names of the first line.
std::vector<size_t> PlacesOf(const std::vector<std::string>& names) {
    // If the first line starts with "open,time", the places start with 1, 0. Further columns are
    // ignored, and of a repeated name the first counts.
    std::vector<size_t> places;
    for (const std::string& column : COLUMNS) {
        const auto found = std::find(names.begin(), names.end(), column);
        if (found == names.end())
            throw std::runtime_error("no column " + column);
        places.push_back(found - names.begin());
    }
    return places;
}

// As bars have it, in 17 digits; 0 when the text is no date with or without a time behind it.
uint64_t TimeOf(const std::string& cell) {
    std::string digits;
    std::copy_if(cell.begin(), cell.end(), std::back_inserter(digits), [](char c) { return c >= '0' && c <= '9'; });
    const bool isWhole = digits.size() == 8 || digits.size() == 12 || digits.size() == 14;
    if (!isWhole || TimeHelper::convertDateToUint64(cell.c_str()) == 0)
        return 0;
    // "2024-01-15 09:35" leaves the 12 digits 202401150935, which become 20240115093500000.
    digits.resize(17, '0');
    return std::stoull(digits);
}

common::KlineBar BarOf(const std::vector<std::string>& cells, const std::vector<size_t>& places) {
    // Measured against the rightmost column in use, so additional cells behind it do no harm.
    if (cells.size() <= *std::max_element(places.begin(), places.end()))
        throw std::runtime_error("too few columns");
    const auto number = [&](size_t column) { return NumberOf(cells[places[column]]); };
    common::KlineBar bar;
    bar.time = TimeOf(cells[places[0]]);
    if (bar.time == 0)
        throw std::runtime_error("not a time: " + cells[places[0]]);
    bar.open = number(1);
    bar.high = number(2);
    bar.low = number(3);
    bar.close = number(4);
    // Converting a negative double to an unsigned type is undefined, so it becomes 0 first; a
    // fraction is cut off.
    bar.volume = static_cast<uint64_t>(std::max(number(5), 0.0));
    bar.amount = number(6);
    return bar;
}

}  // namespace

CBarsFile CBarsFile::Read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("cannot read " + path);
    CBarsFile result;
    std::vector<size_t> places = {0, 1, 2, 3, 4, 5, 6};
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        const std::vector<std::string> cells = SplitLine(line);
        // Blank lines are skipped but counted, so the number in a message is that of the file.
        if (cells.size() == 1 && cells[0].empty())
            continue;
        try {
            // Only the very first line can name the columns, and only if a cell reads exactly
            // "time"; otherwise it is taken as a bar.
            if (number == 1 && std::find(cells.begin(), cells.end(), "time") != cells.end()) {
                places = PlacesOf(cells);
                continue;
            }
            const common::KlineBar bar = BarOf(cells, places);
            // Strictly rising: a repeated time is refused like an earlier one.
            if (!result.bars.empty() && bar.time <= result.bars.back().time)
                throw std::runtime_error("not later than the bar before it");
            result.bars.push_back(bar);
            result.times.push_back(cells[places[0]]);
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(path + ", line " + std::to_string(number) + ": " + error.what());
        }
    }
    if (result.bars.empty())
        throw std::runtime_error("no bars in " + path);
    return result;
}

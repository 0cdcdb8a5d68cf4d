#pragma once

#include <string>
#include <vector>

// A table as the content of a file: GBK, lines end with CR LF.
namespace table {

using Line = std::vector<std::string>;
using Lines = std::vector<Line>;

std::string AsText(const Lines& lines);
std::string AsCsv(const Lines& lines);
std::string AsSpreadsheet(const Lines& lines);  // an HTML table, which table programs open as ".xls"

}  // namespace table

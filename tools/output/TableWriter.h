#pragma once

#include <string>
#include <vector>

// A table of GBK texts as the content of a file that other programs read. Lines end with CR LF.
namespace table {

using Line = std::vector<std::string>;
using Lines = std::vector<Line>;

std::string AsText(const Lines& lines);
std::string AsCsv(const Lines& lines);
std::string AsSpreadsheet(const Lines& lines);  // an HTML table, which table programs open as ".xls"

}  // namespace table

/*
 * Turns rows of GBK cells into tab-separated text, CSV or an HTML table. The three public
 * functions share Join, which differs for them in the function that encodes a cell and in the
 * strings around cells and rows. Text and CSV are converted to UTF-8 after joining, while the HTML
 * stays GBK and says so in its header.
 */
#include "tools/output/TableWriter.h"

#include <algorithm>

#include "helpers/text/CsvCell.h"
#include "platform/text/Convert.h"

namespace table {

namespace {

// None of the bytes that are looked for here is ever the second one of a GBK character.

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// Such cells would lose their zeros if read as numbers: "000001" would become 1. A single "0" and
// "0.5" don't count.
bool HasLeadingZero(const std::string& cell) {
    return cell.size() > 1 && cell.front() == '0' && std::ranges::all_of(cell, IsDigit);
}

std::string TextCell(std::string cell) {
    // These characters separate cells and lines in this format, so inside a cell they would shift
    // the columns.
    std::ranges::replace_if(
        cell, [](char c) { return c == '\t' || c == '\r' || c == '\n'; }, ' ');
    return cell;
}

// Table programs differ in the mark for "this is text" that they read.
std::string HtmlCell(std::string cell) {
    std::string html = LooksLikeFormula(cell) || HasLeadingZero(cell)
                           ? "<td style=\"mso-number-format:'\\@'\" sdnum=\"1033;0;@\">"
                           : "<td>";
    // Going byte by byte works because the second byte of a GBK character is at least 0x40, above
    // all four escaped characters.
    for (const char c : cell)
        html += c == '<' ? "&lt;" : c == '>' ? "&gt;" : c == '&' ? "&amp;" : c == '"' ? "&quot;" : std::string(1, c);
    return html + "</td>";
}

std::string Join(const Lines& lines, std::string (*cellOf)(std::string), const char* between, const char* before = "",
                 const char* after = "") {
    std::string content;
    for (const Line& line : lines) {
        content += before;
        // The separator goes before each cell but the first: "a" and "b" with a comma give "a,b".
        // A row without cells still gives its line end.
        for (size_t i = 0; i < line.size(); ++i)
            content += (i ? between : "") + cellOf(line[i]);
        content += after;
        content += "\r\n";
    }
    return content;
}

}  // namespace

std::string AsText(const Lines& lines) {
    return text::GbkToMarkedUtf8(Join(lines, TextCell, "\t"));
}

std::string AsCsv(const Lines& lines) {
    return text::GbkToMarkedUtf8(Join(lines, CsvCell, ","));
}

std::string AsSpreadsheet(const Lines& lines) {
    return "<html><head><meta http-equiv=\"Content-Type\" content=\"text/html; charset=GBK\"></head><body><table>\r\n" +
           Join(lines, HtmlCell, "", "<tr>", "</tr>") + "</table></body></html>\r\n";
}

}  // namespace table

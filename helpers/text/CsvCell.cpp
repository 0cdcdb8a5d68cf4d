#include "helpers/text/CsvCell.h"

// None of the bytes that are looked for here is ever the second one of a GBK character.

bool LooksLikeFormula(const std::string& cell) {
    if (cell.find_first_of("=@\t\r") == 0)
        return true;
    if (!cell.starts_with('+') && !cell.starts_with('-'))
        return false;
    const size_t first = cell.find_first_not_of("+-");
    if (first == std::string::npos)
        return false;
    const bool isFigure = (cell[first] >= '0' && cell[first] <= '9') || cell[first] == '.';
    return !isFigure || cell.find_first_of("+-*/(!=&", first) != std::string::npos;
}

std::string CsvCell(std::string cell) {
    if (LooksLikeFormula(cell))
        cell.insert(0, 1, '\'');
    if (cell.find_first_of(",\"\r\n") == std::string::npos)
        return cell;
    std::string quoted = "\"";
    for (const char c : cell)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + "\"";
}

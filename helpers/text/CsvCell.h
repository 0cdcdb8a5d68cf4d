#pragma once

#include <string>

// Names come from servers, and a table program would run what looks like a formula. A sign may lead a figure
// ("-1.25%", "+3.2万") or stand for a missing one ("--").
bool LooksLikeFormula(const std::string& cell);

std::string CsvCell(std::string cell);  // quoted where that is needed, and never a formula

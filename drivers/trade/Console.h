#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/text/CString.h"

class IDataItem;
class IDataList;

// Input and output: UTF-8 outside, GBK inside.
namespace console {

// Serves messages while it waits. Nothing at the end of the input, and when the program is told to end.
std::optional<CString> ReadLine();
std::optional<CString> ReadPassword();  // without echo
void DropTypedAhead();                  // of a terminal: what was typed while nobody could see the question

// Serves messages until `done`. False: the time is over, or the program is told to end.
bool WaitUntil(const std::function<bool()>& done, int milliseconds);
bool IsEnding();
void End();

using Columns = std::vector<const char*>;
void Print(const CString& line);
void PrintError(const CString& line);
CString RowText(const IDataItem& row, const Columns& columns);   // tab-separated
void PrintTable(const IDataList* rows, const Columns& columns);  // the names first

}  // namespace console

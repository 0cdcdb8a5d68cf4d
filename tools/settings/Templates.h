#pragma once

#include <vector>

#include "config/KLineTab.h"

class CWnd;

// The templates of one kind of chart (1 intraday, 2 K-line): which indicators stand below the prices.
namespace templates {

using List = std::vector<TechTemplete>;

List Read(IQxKLineTab& settings, int chartKind);
bool Write(IQxKLineTab& settings, int chartKind, List list);  // into memory; tells the user when it fails

// Why a template cannot have this name beside the others; empty when it can.
CString NameRefusal(const List& others, const CString& name);

// Asks for a name and stores the chart's present look under it.
bool SaveAs(int chartKind, const std::vector<CString>& indicators, double mainShare, CWnd* parent);

}  // namespace templates

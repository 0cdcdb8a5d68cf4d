#include "config/objects/DatcCacheCfg.h"

#include "helpers/text/Elements.h"

namespace {

const char* PeriodName(int period) {
    return period == 48 ? "min5" : period == 192 ? "min1" : "day";
}

// Shares count only when there is one for each column and they add up to 100.
bool ReadRates(TiXmlElement* table, int columnCount, CArray<double>* rates) {
    rates->RemoveAll();
    int sum = 0;
    for (const TiXmlElement* column : ChildrenOf(table)) {
        if (rates->GetSize() == columnCount)
            break;
        rates->Add(IntOf(column, "colRate") / 100.0);
        sum += IntOf(column, "colRate");
    }
    return table && rates->GetSize() == columnCount && sum == 100;
}

}  // namespace

int CQXDatcCacheCfg::KLineValue(int period, const char* attribute, int absent) {
    const TiXmlElement* item = ChildWith(m_file->FindNode("//Download/KLine"), "type", PeriodName(period));
    return item ? IntOf(item, attribute) : absent;
}

int CQXDatcCacheCfg::GetCellWidth(const CString& cellType, int defaultWidth) {
    const TiXmlElement* item = ChildWith(m_file->FindNode("//SetCellWidth"), "CellType", cellType);
    return item ? IntOf(item, "CellWidth") : defaultWidth;
}

int CQXDatcCacheCfg::GetTickColRate(CArray<double>* rates, const CString& tableName, int columnCount) {
    const CString path = "//ConfigTickColRate/" + tableName;
    return ReadRates(m_file->FindNode(path), columnCount, rates) ||
           ReadRates(m_file->FindNode(path, defaultLayer), columnCount, rates);
}

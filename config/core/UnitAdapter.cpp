/*
 * Finds a security's price unit and minimum price margin in unitadapter.xml, by market and then by
 * code. SelectCode leaves them in members for the getters, so it has to be called first.
 */
#include "config/core/UnitAdapter.h"

#include "helpers/text/Elements.h"
#include "platform/system/Files.h"

CQxUnitAdapter::CQxUnitAdapter() {
    constexpr char path[] = "system/lmrsetting/unitadapter.xml";
    if (files::Exists(path))
        m_file.Load(0, path, "", 0);
}

bool CQxUnitAdapter::SelectCode(CodeInfo code) {
    // Back to 1 first, or an unlisted code would keep the values of the one before.
    m_priceUnit = 1;
    m_minPriceMargin = 1.0;
    CString market;
    // The lowest four bits do not count: type 0x1101 looks for market "0x1100".
    market.Format("0x%x", code.type & 0xFFF0);
    // The code may fill its array without a closing zero.
    const CString text(code.code, static_cast<int>(strnlen(code.code, sizeof code.code)));
    for (const TiXmlElement* security : ChildrenOf(m_file.FindNodeByAttr("//market", "value", market))) {
        if (TextOf(security, "code").CompareNoCase(text) != 0)
            continue;
        m_priceUnit = IntOf(security, "priceunit");
        m_minPriceMargin = std::atof(TextOf(security, "minpricemarginunit"));
        return true;
    }
    return false;
}

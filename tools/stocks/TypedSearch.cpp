/*
 * Turns typed text into a list of securities. The first search fills a table from five code lists,
 * and each search walks that whole table, comparing the text with code, name and initials. Names
 * and typed text both go through Bare, so that width, case and blanks cannot keep them apart.
 * Whole matches are listed before partial ones, and repeated securities are dropped last.
 */
#include "tools/stocks/TypedSearch.h"

#include <algorithm>

#include "config/PyjcMgr.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"

namespace {

constexpr size_t c_mostRows = 200;

// A name may have wide letters and blanks, as 万科Ａ, and what is typed may have them or not.
std::string Bare(std::string_view text) {
    std::string bare = text::Upper(text::PlainSigns(text));
    std::erase(bare, ' ');
    return bare;
}

// From best to worst, because Find keeps the better of two fits with std::min.
enum Fit { FIT_WHOLE, FIT_PART, FIT_NONE };

template <class Text>
Fit Compare(const Text& text, const Text& typed) {
    if (text == typed)
        return FIT_WHOLE;
    // For 600001, typing 600 or 001 is a partial fit, while 0000 from its middle is none.
    return text.starts_with(typed) || text.ends_with(typed) ? FIT_PART : FIT_NONE;
}

}  // namespace

void CTypedSearch::Load() {
    using Table = ICodePropertyMng;
    auto* pinyin = FindSettings(&IQXInterfaceMng::GetPyjcMgr);
    for (const auto list : {&Table::getStockCodeProperty, &Table::getIndexCodeProperty, &Table::getFundCodeProperty,
                            &Table::getBondCodeProperty, &Table::getSysBlockCodeProperty}) {
        Table::List all;
        (Table::instance()->*list)(all);
        for (const auto& security : all) {
            Entry& entry = m_entries.emplace_back(security, text::GbkToUtf16(Bare(security->name)));
            CStringArray readings;
            // Without the pinyin settings an entry has no initials but can still be found by code
            // and name.
            if (pinyin)
                pinyin->GetAllInitials(security->name.c_str(), &readings);
            for (const CString& reading : readings)
                entry.initials.push_back(text::Upper(reading.Str()));
        }
    }
}

tools::Securities CTypedSearch::Find(const std::string& typed) {
    if (m_entries.empty())
        Load();
    const std::string bare = Bare(typed);
    // Any text starts with an empty one, so a blank input would otherwise fit the whole table.
    if (bare.empty())
        return {};
    tools::Securities found, part;
    // Put in front of the table's hits; the walk below may find the same security again.
    if (const auto exact = tools::FindSecurityByCodeOrName(text::PlainSigns(typed)))
        found.push_back(*exact);
    const std::u16string wide = text::GbkToUtf16(bare);
    for (const Entry& entry : m_entries) {
        Fit fit = std::min(Compare(entry.security->code.code, bare), Compare(entry.name, wide));
        for (const std::string& initials : entry.initials)
            fit = std::min(fit, Compare(initials, bare));
        if (fit != FIT_NONE)
            (fit == FIT_WHOLE ? found : part).push_back(*entry.security);
    }
    found.insert(found.end(), part.begin(), part.end());
    if (found.size() > c_mostRows)
        found.resize(c_mostRows);
    tools::Securities once;
    tools::AppendNew(once, found);
    return once;
}

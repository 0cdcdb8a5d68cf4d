/*
 * Finds the commands, indicators, blocks and securities that fit a typed text. Whole matches come
 * before partial ones in each table, and codes or keys are tried before names, names before pinyin
 * initials. Commands are loaded once, indicators and blocks are collected for each search, and the
 * securities are kept until the data center's lists change. Only securities are also ordered by
 * how often they were chosen.
 */
#include "keyboard/Searchers.h"

#include <algorithm>
#include <cstdlib>

#include "diagram/holder/Pages.h"
#include "formula/Calcora.h"
#include "helpers/text/StringTableRef.h"
#include "keyboard/KeyCommands.h"
#include "keyboard/KeyboardApp.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"

namespace {

enum : int {
    c_quickBuyText = 10251,
    c_quickSellText = 10252,
    c_ownGroupText = 10303,
    c_marketIndexText = 10306,
};

// The initials are tried only when the name itself does not fit, so a partial fit of the name wins
// over a whole fit of the initials.
int MatchName(const CString& name, const PyjcInfo& initials, const CString& text) {
    const int match = MatchText(text::PlainSigns(name.Str()).c_str(), text, nullptr, nullptr, FALSE);
    return match != MATCH_NONE ? match : MatchPinyin(initials, text, nullptr, nullptr, FALSE);
}

template <class Entry, class Classify>
EntryList<Entry> Select(const EntryList<Entry>& entries, const Classify& classify) {
    // Two lists instead of a sort keep the table's own order within each class.
    EntryList<Entry> whole, part;
    for (const auto& entry : entries) {
        const int match = classify(*entry);
        if (match != MATCH_NONE)
            (match == MATCH_WHOLE ? whole : part).push_back(entry);
    }
    whole.insert(whole.end(), part.begin(), part.end());
    return whole;
}

// Commands that are not offered while typing: changing the period (but for its two named entries), stepping through
// periods and the index overlay.
bool IsOffered(const ShortcutEntry& entry, int mode) {
    const bool stepsPeriod = entry.cmdId == KEYCMD_PERIOD_BACK || entry.cmdId == KEYCMD_PERIOD_ON;
    // Mode 2 hides just the two stepping commands, modes 0 and 3 apply all the rules below, and
    // other modes offer everything.
    if (mode == 2)
        return !stepsPeriod;
    if (mode != 0 && mode != 3)
        return true;
    const auto named = [&entry](int text) { return text::EqualNoCase(entry.keyName.Str(), QuoteText(text).Str()); };
    if (stepsPeriod || named(c_marketIndexText))
        return false;
    const bool period = (entry.cmdId >= KEYCMD_MINUTE1 && entry.cmdId <= KEYCMD_CUSTOM_PERIOD) ||
                        entry.cmdId == KEYCMD_RELATED_SECURITY;
    // Commands in the period range pass only under one of the two names, which are compared with
    // the texts of the string table.
    return !period || named(c_quickBuyText) || named(c_quickSellText);
}

// Makes the key under which choices are counted. StoreCount and CountOf must both use it, or
// counts would be stored under one key and looked up under another.
CodeInfo CountKey(const common::CodeID& code) {
    static constexpr uint16_t kinds[] = {1, 4, 0, 3, 5};  // stock, fund, index, bond, block
    const uint16_t kind = code.type >= 0 && code.type < 5 ? kinds[code.type] : 1;
    // Market 0 and type 0 give 0x1000 | 0x100 | 1 = 0x1101; market 1 and type 1 give 0x1000 |
    // 0x200 | 4 = 0x1204. A type outside the table counts as 1.
    return CodeInfo::FromText(static_cast<uint16_t>(0x1000 | (code.market + 1) << 8 | kind), code.code.c_str());
}

}  // namespace

void CShortcutSearcher::Load() {
    IQxKeyboardCfg* settings = CKeyboardApp::Get().GetKeyboardCfg();
    if (!settings)
        return;
    CStringArray texts;
    settings->GetShortcuts(&texts);
    // The texts come in threes: key, name, command number. An incomplete group at the end is
    // ignored, so 7 texts make at most two entries.
    for (int i = 0; i + 2 < texts.GetSize(); i += 3) {
        // Leaves out commands whose page is not available, so they can never be found.
        if (!HasPage(PageOfKeyCommand(std::atoi(texts[i + 2]))))
            continue;
        auto entry = std::make_shared<ShortcutEntry>();
        entry->key = texts[i];
        entry->keyName = texts[i + 1];
        entry->cmdId = std::atoi(texts[i + 2]);
        GetPyjcInfo(entry->keyName, &entry->initials);
        m_entries.push_back(entry);
    }
}

EntryList<ShortcutEntry> CShortcutSearcher::Search(const CString& text, int shortcutMode) const {
    return Select(m_entries, [&](const ShortcutEntry& entry) -> int {
        const int key = MatchText(entry.key, text, nullptr, nullptr, FALSE);
        const int match = key != MATCH_NONE ? key : MatchName(entry.keyName, entry.initials, text);
        // The mode is looked at last, and only for commands that fit, which spares the others the
        // text comparisons in IsOffered.
        return match != MATCH_NONE && IsOffered(entry, shortcutMode) ? match : MATCH_NONE;
    });
}

// Asked for anew each time: the user writes, renames and deletes formulas while the wizard lives.
EntryList<IndicatorEntry> CIndicatorSearcher::Search(const CString& text) const {
    ICalcoraMng* formulas = CKeyboardApp::Get().GetFormulas();
    if (!formulas)
        return {};
    constexpr int c_chartIndicators = 0x60 | INDEX_TECHNICAL | INDEX_TRADING;  // built-in and the user's own
    CArray<ExpPropery, const ExpPropery&> properties;
    formulas->GetAllIndexProperty(&properties, c_chartIndicators);
    EntryList<IndicatorEntry> entries;
    for (int i = 0; i < properties.GetSize(); ++i) {
        const ExpPropery& property = properties[i];
        auto entry = std::make_shared<IndicatorEntry>();
        entry->name = property.name;
        entry->description = property.description;
        entry->indexType = property.indexType;
        entry->flags = property.flags;
        entry->reserved = property.reserved;
        // The cache makes this cheap for names that were seen before, though the entries
        // themselves are built anew for each search.
        GetPyjcInfo(entry->name, &entry->initials);
        entries.push_back(entry);
    }
    return Select(entries, [&](const IndicatorEntry& entry) { return MatchName(entry.name, entry.initials, text); });
}

EntryList<BlockEntry> CBlockSearcher::Search(const CString& text) const {
    ICodePropertyMng::List blocks;
    ICodePropertyMng::instance()->getSysBlockCodeProperty(blocks);
    EntryList<BlockEntry> entries;
    for (const auto& block : blocks) {
        auto entry = std::make_shared<BlockEntry>();
        entry->code = block->code.code.c_str();
        entry->name = block->name.c_str();
        entry->label = block->className.c_str();
        entries.push_back(entry);
    }
    std::vector<std::string> groups;
    ISelfBlockManager::instance()->getGroupNames(groups);
    // One row stands for the user's own groups. It carries the name of the first group and gets no
    // code here, so typing another group's name does not bring it up.
    if (!groups.empty() && HasPage(PageOfKeyCommand(KEYCMD_OWN_GROUPS))) {
        auto own = std::make_shared<BlockEntry>();
        own->name = groups.front().c_str();
        own->label = QuoteText(c_ownGroupText);
        own->selfGroups = true;
        entries.push_back(own);
    }
    return Select(entries, [&](const BlockEntry& entry) -> int {
        const int code = MatchText(entry.code, text, nullptr, nullptr, FALSE);
        if (code != MATCH_NONE)
            return code;
        // Looked up only for blocks whose code did not fit.
        PyjcInfo initials;
        GetPyjcInfo(entry.name, &initials);
        return MatchName(entry.name, initials, text);
    });
}

CSecuritySearcher::CSecuritySearcher() {
    if (IQxKeyboardCfg* settings = CKeyboardApp::Get().GetKeyboardCfg()) {
        // Below 0, the walk in Search would let a security pass others with the same count.
        m_threshold = std::max(0, settings->GetClickFrequencyThreshold());
        settings->GetClickFrequencies(&m_counts);
    }
}

void CSecuritySearcher::StoreCount(const KeyboardCandidate& chosen) {
    // A choice and a running search can meet on different threads, and both use m_counts.
    std::lock_guard guard(m_countLock);
    ++m_counts[CountKey(chosen.code)];
    // The whole table of counts is handed over after each choice, not just the changed one.
    if (IQxKeyboardCfg* settings = CKeyboardApp::Get().GetKeyboardCfg())
        settings->SetClickFrequencies(&m_counts);
}

// Takes no lock itself: the caller must hold m_countLock, as Search does.
int CSecuritySearcher::CountOf(const common::CodeID& code) const {
    auto found = m_counts.find(CountKey(code));
    return found == m_counts.end() ? 0 : found->second;
}

// Names, wide names and initials are made once for each list that the data center hands out.
void CSecuritySearcher::RefreshTable() {
    ICodePropertyMng* codes = ICodePropertyMng::instance();
    ICodePropertyMng::List all, part;
    // Stocks, indices, funds, bonds: this order is also the order of the results wherever the
    // counts do not change it.
    codes->getStockCodeProperty(all);
    for (auto get : {&ICodePropertyMng::getIndexCodeProperty, &ICodePropertyMng::getFundCodeProperty,
                     &ICodePropertyMng::getBondCodeProperty}) {
        (codes->*get)(part);
        all.insert(all.end(), part.begin(), part.end());
    }
    // With the same list as last time, the prepared table stays as it is and the search goes
    // straight to matching.
    if (all == m_source)
        return;
    m_source = std::move(all);
    m_table.clear();
    m_table.reserve(m_source.size());
    for (const auto& code : m_source) {
        KeyboardCandidate& candidate = m_table.emplace_back();
        candidate.code = code->code;
        candidate.displayCode = code->code.code.c_str();
        candidate.name = code->name.c_str();
        candidate.wideName = text::GbkToUtf16(code->name);
        GetPyjcInfo(candidate.name, &candidate.initials);
    }
}

// The table is rebuilt and read here without a lock, so searches must not run on two threads at
// once. m_countLock covers the counts alone.
EntryList<KeyboardCandidate> CSecuritySearcher::Search(const CString& text) {
    struct Hit {
        // Points into m_table, which holds still until the next RefreshTable; the hits that are
        // returned are copied below.
        const KeyboardCandidate* candidate;
        TextPart code, name;
        int count;
    };
    RefreshTable();
    const std::u16string wide = text::GbkToUtf16(text.Str());
    std::vector<Hit> whole, part;
    for (const KeyboardCandidate& candidate : m_table) {
        // At most one of the two is filled in: the first comparison that fits ends the tries.
        // Places in the code are counted in bytes, those in the name in characters.
        TextPart code, name;
        int match = MatchText(candidate.displayCode, text, &code.offset, &code.length, TRUE);
        if (match == MATCH_NONE)
            match = MatchTextW(candidate.wideName.c_str(), wide.c_str(), &name.offset, &name.length);
        if (match == MATCH_NONE)
            match = MatchPinyin(candidate.initials, text, &name.offset, &name.length, TRUE);
        if (match != MATCH_NONE)
            (match == MATCH_WHOLE ? whole : part).push_back({&candidate, code, name, 0});
    }
    std::lock_guard guard(m_countLock);
    EntryList<KeyboardCandidate> found;
    // The lists are ordered separately, so a high count never lifts a partial match above a whole
    // one.
    for (auto* list : {&whole, &part}) {
        // "More than the threshold ahead" is no order that a sort could use: each favourite walks forward by itself.
        for (size_t i = 0; i < list->size() && !m_counts.empty(); ++i) {
            (*list)[i].count = CountOf((*list)[i].candidate->code);
            // With threshold 2 and counts 0, 3, 5, the 3 passes the 0, then the 5 passes the 0 but
            // stops behind the 3, as 5 - 3 is not more than 2. The result is 3, 5, 0.
            for (size_t at = i; at > 0 && (*list)[at].count - (*list)[at - 1].count > m_threshold; --at)
                std::swap((*list)[at], (*list)[at - 1]);
        }
        // The limit holds for both lists together, so partial matches get the rows that whole ones
        // leave. It comes after the reordering, so a favourite from far down the table can still
        // be shown.
        for (size_t i = 0; i < list->size() && found.size() < c_mostRows; ++i) {
            // A copy for each hit, because the matched places belong to this text and must not be
            // written into the shared table.
            auto hit = std::make_shared<KeyboardCandidate>(*(*list)[i].candidate);
            hit->codeMatch = (*list)[i].code;
            hit->nameMatch = (*list)[i].name;
            found.push_back(std::move(hit));
        }
    }
    return found;
}

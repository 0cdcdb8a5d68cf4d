#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "common/CodeInfo.h"
#include "config/KeyboardCfg.h"
#include "keyboard/Matching.h"
#include "marketdata/ICodePropertyMng.h"

// What the wizard can find. Entries are shared: a row keeps its entry alive whatever a newer search does.
struct ShortcutEntry {
    CString key;      // what the user types
    CString keyName;  // the command's name
    PyjcInfo initials;
    int cmdId = 0;
};

struct IndicatorEntry {
    CString name;
    CString description;
    BYTE indexType = 0;
    DWORD flags = 0;
    DWORD reserved = 0;
    PyjcInfo initials;
};

struct BlockEntry {
    CString code;
    CString name;
    PyjcInfo initials;
    CString label;
    bool selfGroups = false;  // stands for the user's own groups, not for a block
};

struct TextPart {
    int offset = 0;
    int length = 0;
};

struct KeyboardCandidate {
    common::CodeID code;
    CString displayCode;
    CString name;
    std::u16string wideName;
    PyjcInfo initials;
    TextPart codeMatch;  // in bytes
    TextPart nameMatch;  // in characters
};

template <class Entry>
using EntryList = std::vector<std::shared_ptr<const Entry>>;

constexpr size_t c_mostRows = 200;  // that the list ever shows

// Each searcher answers the exact hits first, then those at the beginning or end; both in table order.
class CShortcutSearcher {
public:
    void Load();
    EntryList<ShortcutEntry> Search(const CString& text, int shortcutMode) const;

private:
    EntryList<ShortcutEntry> m_entries;
};

class CIndicatorSearcher {
public:
    EntryList<IndicatorEntry> Search(const CString& text) const;
};

class CBlockSearcher {
public:
    EntryList<BlockEntry> Search(const CString& text) const;
};

// Securities chosen clearly more often than their neighbours come before them.
class CSecuritySearcher {
public:
    CSecuritySearcher();
    EntryList<KeyboardCandidate> Search(const CString& text);  // on the search thread; as many as are shown
    void StoreCount(const KeyboardCandidate& chosen);          // one more choice; any thread

private:
    void RefreshTable();
    int CountOf(const common::CodeID& code) const;

    ICodePropertyMng::List m_source;  // what the table was made of
    std::vector<KeyboardCandidate> m_table;
    std::mutex m_countLock;
    ClickFrequencyMap m_counts;
    int m_threshold = 0;
};

struct SearchResult {
    CString text;
    EntryList<ShortcutEntry> shortcuts;
    EntryList<IndicatorEntry> indicators;
    EntryList<BlockEntry> blocks;
    EntryList<KeyboardCandidate> securities;
};

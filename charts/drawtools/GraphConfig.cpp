/*
 * Keeps the drawings of all securities as a list of entries that mirrors the settings. LoadAll
 * fills the list, Put and Remove change it, and Write replaces what the settings hold and then
 * calls the watchers. An entry that yields no Drawing keeps its strings and is written back with
 * the others. New ids come from a stack of free numbers, which loading and removing keep up to
 * date.
 */
#include "charts/drawtools/GraphConfig.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <set>
#include <utility>

#include "config/KLineDrawToolGraph.h"

namespace {

// The parameters of an entry are read by their place.
enum Place { color, price1, price2, time1, time2, bars, category, exchange, code, period, pane, toolText, width };
// In the order of Place. EntryOf takes as many names from the front as it has values, so only the
// last ones can be left out.
constexpr const char* c_parameters[] = {"color",         "first_price",   "second_price",  "first_cell", "second_cell",
                                        "cell_total",    "code_category", "code_exchange", "code",       "period_type",
                                        "KLineImp_name", "Tool_text",     "Tool_width"};

template <class Number>
CString Printed(const char* format, Number number) {
    // The number passes through a variable argument list, so its type must be exactly the one that
    // the format names; callers cast where needed.
    CString printed;
    printed.Format(format, number);
    return printed;
}

int IntOf(const CString& value) {
    // Text that does not start with a number gives 0.
    return static_cast<int>(std::strtol(value, nullptr, 10));
}

// A date alone means the close of that day.
uint64_t TimeOf(const CString& value) {
    // Eight digits become seventeen, so a mere date compares correctly with full times. Any other
    // length is taken as it stands.
    return std::strtoull(value.GetLength() == 8 ? value + "150000000" : value, nullptr, 10);
}

}  // namespace

CGraphConfig::CGraphConfig(IQXKLineDrawToolGraph* settings) : m_settings(settings) {
    if (m_settings)
        LoadAll();
}

std::shared_ptr<CGraphConfig> CGraphConfig::Shared(IQXKLineDrawToolGraph* settings) {
    // A weak reference leaves the ownership to the charts: when the last one lets go, the store
    // ends, and the next call reads the settings afresh. While a store lives, the argument is
    // ignored.
    static std::weak_ptr<CGraphConfig> inUse;
    std::shared_ptr<CGraphConfig> store = inUse.lock();
    if (!store)
        inUse = store = std::make_shared<CGraphConfig>(settings);
    return store;
}

void CGraphConfig::LoadAll() {
    CStringArray kinds, labels, ids;
    const int count = m_settings->GetGraphs(&kinds, &labels, &ids);
    CUIntArray counts;
    CStringArray names, values;
    // The parameters of all graphs arrive as one flat list, and `counts` says how many belong to
    // each. With counts of 11 and 13, the first graph takes 0 to 10 and the second 11 to 23, so
    // `next` must run on between graphs.
    m_settings->GetAllGraphParams(&counts, &names, &values);
    std::set<std::pair<ToolType, int>> known;
    for (int i = 0, next = 0; i < count; ++i) {
        Entry entry{kinds[i], labels[i], ids[i], {}, {}, {}};
        for (const int end = next + static_cast<int>(counts[i]); next < end; ++next) {
            entry.names.push_back(names[next]);
            entry.values.push_back(values[next]);
        }
        const std::optional<Drawing> drawing = Read(entry);
        // Only the first entry of a type and id gets a drawing. A duplicate stays in the list
        // without one: no chart shows it, yet Write keeps it.
        if (drawing && known.emplace(drawing->type, drawing->id).second)
            entry.drawing = drawing;
        // Unreadable entries reserve their id too, so that no new figure gets the same one.
        ReserveID(IntOf(entry.id));
        m_entries.push_back(std::move(entry));
    }
}

std::optional<Drawing> CGraphConfig::Read(const Entry& entry) {
    const std::vector<CString>& values = entry.values;
    Drawing drawing;
    drawing.type = ToolOfName(entry.name);
    // `pane` is place 10, so at least 11 values are needed; text and width may be absent.
    if (drawing.type == TOOL_NONE || values.size() <= pane)
        return {};
    drawing.id = IntOf(entry.id);
    drawing.label = entry.label;
    // COLORREF has blue in the highest byte, so a missing colour becomes cyan.
    drawing.color = values[color].IsEmpty() ? 0xFFFF00 : IntOf(values[color]);
    for (const int i : {0, 1}) {
        drawing.anchors[i] = {TimeOf(values[time1 + i]), std::atof(values[price1 + i])};
        // atof also accepts "inf" and "nan", from which no position could be worked out.
        if (!std::isfinite(drawing.anchors[i].price))
            return {};
    }
    drawing.code = {IntOf(values[category]), IntOf(values[exchange]), values[code].GetString()};
    drawing.period = static_cast<short>(IntOf(values[period]));
    drawing.pane = values[pane];
    if (values.size() > toolText)
        drawing.text = values[toolText];
    if (values.size() > width)
        drawing.penWidth = std::clamp(IntOf(values[width]), 1, 5);
    return drawing;
}

CGraphConfig::Entry CGraphConfig::EntryOf(const Drawing& drawing, int barCount) {
    const auto time = [&](int i) { return Printed("%lld", static_cast<long long>(drawing.anchors[i].time)); };
    Entry entry{StoredName(drawing.type), drawing.label, Printed("%d", drawing.id), {}, {}, drawing};
    entry.values = {Printed("%d", static_cast<int>(drawing.color)),
                    Printed("%lf", drawing.anchors[0].price),
                    Printed("%lf", drawing.anchors[1].price),
                    time(0),
                    time(1),
                    Printed("%d", barCount),
                    Printed("%d", drawing.code.type),
                    Printed("%d", drawing.code.market),
                    drawing.code.code.c_str(),
                    Printed("%d", static_cast<int>(drawing.period)),
                    drawing.pane};
    // Values are found by place, so a width needs a text before it, even an empty one. A plain
    // figure has 11 values, one with only a text 12, and one with its own width 13.
    const bool ownWidth = drawing.penWidth != DefaultPenWidth();
    if (ownWidth || !drawing.text.IsEmpty())
        entry.values.push_back(drawing.text);
    if (ownWidth)
        entry.values.push_back(Printed("%d", drawing.penWidth));
    entry.names.assign(c_parameters, c_parameters + entry.values.size());
    return entry;
}

std::vector<Drawing> CGraphConfig::DrawingsOf(const common::CodeID& security) const {
    std::vector<Drawing> drawings;
    for (const Entry& entry : m_entries) {
        // Neither period nor pane is compared; the caller gets the drawings of all of them, as
        // copies.
        if (entry.drawing && entry.drawing->code == security)
            drawings.push_back(*entry.drawing);
    }
    return drawings;
}

void CGraphConfig::Put(const Drawing& drawing, int barCount) {
    // Type and id together identify a drawing. An unchanged one returns early, without writing or
    // waking the watchers; a different bar count alone does not count as a change.
    const auto found = std::ranges::find_if(m_entries, [&](const Entry& entry) { return entry.Holds(drawing); });
    if (found == m_entries.end())
        m_entries.push_back(EntryOf(drawing, barCount));
    else if (*found->drawing == drawing)
        return;
    else
        *found = EntryOf(drawing, barCount);
    Write();
}

// A second entry of the same name and id goes too, or it would appear at the next start.
void CGraphConfig::Remove(const std::vector<Drawing>& drawings) {
    bool removed = false;
    for (const Drawing& drawing : drawings) {
        const auto same = [&](const Entry& entry) {
            // Compares the strings and not `drawing`, because a duplicate has none and Holds would
            // miss it.
            return IntOf(entry.id) == drawing.id && ToolOfName(entry.name) == drawing.type;
        };
        if (std::erase_if(m_entries, same)) {
            removed = true;
            // An entry of another type may still have this id; AllocateID checks for that before
            // handing it out.
            ReleaseID(drawing.id);
        }
    }
    if (removed)
        Write();
}

// The settings write their file a moment later, so never with half of the entries.
void CGraphConfig::Write() {
    if (m_settings) {
        // The settings are emptied and filled again from the list, so whatever is missing in
        // m_entries is lost there as well.
        m_settings->ClearGraphs();
        for (const Entry& entry : m_entries) {
            CStringArray names, values;
            for (size_t i = 0; i < entry.values.size(); ++i) {
                names.Add(entry.names[i]);
                values.Add(entry.values[i]);
            }
            m_settings->AddGraph(entry.name, entry.label, entry.id, &names, &values);
        }
    }
    // Also without settings, since the other charts on this store still have to learn of the
    // change.
    TellWatchers();
}

void CGraphConfig::TellWatchers() {
    // A callback must not unwatch its own watcher: that would erase the map element on which this
    // loop stands.
    for (const auto& [watcher, changed] : m_watchers)
        changed();
}

void CGraphConfig::FollowSettings() {
    if (!m_settings || !m_settings->IsModified())
        return;
    // The id counter and the free ids outlive the reload; ReserveID takes those that are now in
    // use off the free list.
    m_entries.clear();
    LoadAll();
    TellWatchers();
}

bool CGraphConfig::SaveAll() {
    return m_settings && m_settings->Save();
}

int CGraphConfig::AllocateID() {
    int id = 0;
    do {
        // With nothing free the counter moves on: the first id in an empty store is 6001. The loop
        // passes over ids that an entry still has, such as large ones that were never counted.
        if (m_freeIds.empty())
            m_freeIds.push_back(++m_lastId);
        id = m_freeIds.back();
        m_freeIds.pop_back();
    } while (IsUsed(id));
    return id;
}

void CGraphConfig::ReleaseID(int id) {
    // Goes before the first smaller id: 6002 released into {6003, 6001} gives {6003, 6002, 6001},
    // and 6001 is handed out next.
    m_freeIds.insert(std::ranges::find_if(m_freeIds, [id](int other) { return other < id; }), id);
}

void CGraphConfig::ReserveID(int id) {
    constexpr int c_largestCounted = 100000;  // a damaged id must not fill the memory with free ones
    if (id <= m_lastId || id > c_largestCounted) {
        std::erase(m_freeIds, id);
        return;
    }
    // The numbers skipped on the way become free. From 6000, reserving 6003 frees 6001 and 6002
    // and leaves the counter at 6003.
    while (++m_lastId < id)
        m_freeIds.push_back(m_lastId);
}

bool CGraphConfig::IsUsed(int id) const {
    return std::ranges::any_of(m_entries, [id](const Entry& entry) { return IntOf(entry.id) == id; });
}

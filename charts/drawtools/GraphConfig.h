#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "charts/drawtools/Drawing.h"

class IQXKLineDrawToolGraph;

// The drawings of all securities, one store for all charts. Each change goes to the settings; entries that cannot be
// read stay there as they are. User-interface thread.
class CGraphConfig {
public:
    explicit CGraphConfig(IQXKLineDrawToolGraph* settings);  // null: nothing outlives the store

    // The store that is in use; while none is, a new one over these settings.
    static std::shared_ptr<CGraphConfig> Shared(IQXKLineDrawToolGraph* settings);

    std::vector<Drawing> DrawingsOf(const common::CodeID& code) const;
    int AllocateID();
    void Put(const Drawing& drawing, int barCount);
    void Remove(const std::vector<Drawing>& drawings);
    bool SaveAll();         // to the disk, now
    void FollowSettings();  // where somebody else has changed them

    void Watch(const void* watcher, std::function<void()> changed) { m_watchers[watcher] = std::move(changed); }
    void Unwatch(const void* watcher) { m_watchers.erase(watcher); }

private:
    struct Entry {
        CString name, label, id;
        std::vector<CString> names, values;
        std::optional<Drawing> drawing;
        bool Holds(const Drawing& other) const {
            return drawing && drawing->type == other.type && drawing->id == other.id;
        }
    };

    static std::optional<Drawing> Read(const Entry& entry);
    static Entry EntryOf(const Drawing& drawing, int barCount);
    void LoadAll();
    void Write();
    void TellWatchers();
    void ReserveID(int id);
    void ReleaseID(int id);
    bool IsUsed(int id) const;

    IQXKLineDrawToolGraph* const m_settings;
    std::vector<Entry> m_entries;
    int m_lastId = 6000;
    std::vector<int> m_freeIds;  // the last one is handed out first
    std::map<const void*, std::function<void()>> m_watchers;
};

#include <algorithm>
#include <charconv>
#include <map>
#include <optional>
#include <string_view>

#include "platform/mfc/DockTree.h"
#include "platform/mfc/Frame.h"

// The places of all panes as text:
//   place:  C                                          the middle
//           P pane                                     one pane
//           T count active pane ...                    several behind tabs
//           S(-|)(12) size place place                 side by side or stacked, the first or second keeps its size
//   pane:   (sh) length:name                           shown or hidden
//   text:   place, then F left top right bottom place for each window of floating panes
// Numbers end with a comma.

namespace {

using Panes = std::vector<CDockablePane*>;

void WriteNumber(CString& text, int number) {
    CString part;
    part.Format("%d,", number);
    text += part;
}

void WritePane(CString& text, const CDockablePane& pane) {
    const CString name = pane.GetLayoutName();
    CString part;
    part.Format("%c%d:", pane.IsVisible() ? 's' : 'h', name.GetLength());
    text += part + name;
}

void WritePanes(CString& text, CDockablePane& pane) {
    auto* tabbed = DYNAMIC_DOWNCAST(CTabbedPane, &pane);
    if (!tabbed) {
        text += "P";
        return WritePane(text, pane);
    }
    const CMFCTabCtrl& tabs = *tabbed->GetUnderlyingWindow();
    text += "T";
    WriteNumber(text, tabs.GetTabsNum());
    WriteNumber(text, tabs.GetActiveTab());
    for (int tab = 0; tab < tabs.GetTabsNum(); tab++)
        WritePane(text, *static_cast<CDockablePane*>(tabs.GetTabWnd(tab)));
}

void WritePlace(CString& text, const DockNode& node) {
    if (node.IsMiddle()) {
        text += "C";
    } else if (!node.IsSplit()) {
        WritePanes(text, *node.pane);
    } else {
        text += "S";
        text += node.isSideBySide ? '-' : '|';
        text += node.isFirstSized ? '1' : '2';
        WriteNumber(text, node.size);
        WritePlace(text, *node.first);
        WritePlace(text, *node.second);
    }
}

// --- Reading ---------------------------------------------------------------------------------------------------------

struct SavedPane {
    std::string name;
    bool isShown;
    bool isHomeless = false;
};
struct SavedPlace {
    std::vector<SavedPane> panes;  // none and no split: the middle
    int active = 0;
    std::unique_ptr<SavedPlace> first, second;
    bool isSideBySide = false, isFirstSized = false;
    int size = 0;
};
struct SavedWindow {
    CRect rect;
    SavedPlace place;
};
struct SavedLayout {
    SavedPlace docked;
    std::vector<SavedWindow> floating;
    int middles = 0;
};

struct Unreadable {};

class Reader {
public:
    explicit Reader(std::string_view text) : m_rest(text) {}

    SavedLayout Layout() {
        SavedLayout layout;
        layout.docked = Place(layout.middles);
        while (!m_rest.empty()) {
            Expect('F');
            const int left = Number(), top = Number(), right = Number(), bottom = Number();
            layout.floating.push_back({CRect(left, top, right, bottom), Place(layout.middles)});
        }
        if (layout.middles != 1)
            throw Unreadable();
        return layout;
    }

private:
    char Take() {
        if (m_rest.empty())
            throw Unreadable();
        const char taken = m_rest.front();
        m_rest.remove_prefix(1);
        return taken;
    }
    void Expect(char wanted) {
        if (Take() != wanted)
            throw Unreadable();
    }
    int Number(char end = ',') {
        int number = 0;
        const auto [stop, error] = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), number);
        if (error != std::errc())
            throw Unreadable();
        m_rest.remove_prefix(static_cast<size_t>(stop - m_rest.data()));
        Expect(end);
        return number;
    }
    SavedPane Pane() {
        const bool isShown = Take() == 's';
        const int length = Number(':');
        if (length < 0 || static_cast<size_t>(length) > m_rest.size())
            throw Unreadable();
        SavedPane pane{std::string(m_rest.substr(0, length)), isShown};
        m_rest.remove_prefix(length);
        return pane;
    }
    SavedPlace Place(int& middles, int depth = 0) {
        SavedPlace place;
        const char kind = Take();
        if (kind == 'C') {
            middles++;
        } else if (kind == 'P') {
            place.panes.push_back(Pane());
        } else if (kind == 'T') {
            const int count = Number();
            place.active = Number();
            for (int i = 0; i < count; i++)
                place.panes.push_back(Pane());
        } else if (kind == 'S' && depth < 100) {
            place.isSideBySide = Take() == '-';
            place.isFirstSized = Take() == '1';
            place.size = Number();
            place.first = std::make_unique<SavedPlace>(Place(middles, depth + 1));
            place.second = std::make_unique<SavedPlace>(Place(middles, depth + 1));
        } else {
            throw Unreadable();
        }
        return place;
    }

    std::string_view m_rest;
};

std::optional<SavedLayout> Read(const CString& text) {
    try {
        return Reader(text.Str()).Layout();
    } catch (const Unreadable&) {
        return std::nullopt;
    }
}

void CollectShown(const SavedPlace& place, std::vector<CString>& names) {
    for (const SavedPane& pane : place.panes) {
        if (pane.isShown)
            names.emplace_back(pane.name);
    }
    for (const SavedPlace* part : {place.first.get(), place.second.get()}) {
        if (part)
            CollectShown(*part, names);
    }
}

// --- Putting back ----------------------------------------------------------------------------------------------------

// The panes of one place that exist, taken out of the candidates.
Panes Claim(const SavedPlace& place, Panes& candidates, CDockablePane*& active) {
    Panes claimed;
    for (const SavedPane& saved : place.panes) {
        const auto found = std::ranges::find_if(
            candidates, [&](const CDockablePane* pane) { return pane->GetLayoutName().Str() == saved.name; });
        if (found == candidates.end())
            continue;
        CDockablePane* pane = *found;
        if (pane->CanFloat())  // a bar knows by itself whether it is shown
            pane->ShowPane(saved.isShown, TRUE, FALSE);
        if (saved.isHomeless)
            continue;
        candidates.erase(found);
        if (&saved == &place.panes[std::clamp<int>(place.active, 0, static_cast<int>(place.panes.size()) - 1)])
            active = pane;
        claimed.push_back(pane);
    }
    return claimed;
}

bool HasMiddle(const SavedPlace& place) {
    return place.first ? HasMiddle(*place.first) || HasMiddle(*place.second) : place.panes.empty();
}

// One of the panes that cannot be moved.
bool HasBar(const SavedPlace& place, const Panes& panes) {
    if (place.first)
        return HasBar(*place.first, panes) || HasBar(*place.second, panes);
    return std::ranges::any_of(panes, [&](const CDockablePane* pane) {
        const std::string name = pane->GetLayoutName().Str();
        return !pane->CanFloat() && std::ranges::any_of(place.panes, [&](auto& saved) { return saved.name == name; });
    });
}

// Earlier versions let a pane into a bar or outside of it, where it cut the bar. It gets a new place.
void LeaveBars(SavedPlace& place, const Panes& panes, bool isCutting = false) {
    if (place.first) {
        for (SavedPlace* part : {place.first.get(), place.second.get()}) {
            const SavedPlace& other = part == place.first.get() ? *place.second : *place.first;
            const bool isBeside = !HasMiddle(*part) && HasMiddle(other);
            LeaveBars(*part, panes, isCutting || (isBeside && (HasBar(*part, panes) || HasBar(other, panes))));
        }
    } else if (isCutting && !HasBar(place, panes)) {
        for (SavedPane& pane : place.panes)
            pane.isHomeless = true;
    }
}

// Tabs are joined after all have their places.
struct Tabs {
    Panes panes;
    CDockablePane* active;
};

std::unique_ptr<DockNode> Build(const SavedPlace& place, Panes& homeless, std::vector<Tabs>& tabs) {
    auto node = std::make_unique<DockNode>();
    if (place.first) {
        auto first = Build(*place.first, homeless, tabs), second = Build(*place.second, homeless, tabs);
        if (!first || !second)
            return first ? std::move(first) : std::move(second);
        first->parent = second->parent = node.get();
        node->first = std::move(first);
        node->second = std::move(second);
        node->isSideBySide = place.isSideBySide;
        node->isFirstSized = place.isFirstSized;
        node->size = place.size;
    } else if (!place.panes.empty()) {
        CDockablePane* active = nullptr;
        const Panes panes = Claim(place, homeless, active);
        if (panes.empty())
            return nullptr;
        node->pane = panes.front();
        if (panes.size() > 1)
            tabs.push_back({panes, active});
    }
    return node;
}

void JoinTabs(const Tabs& tabs) {
    for (CDockablePane* pane : tabs.panes) {
        if (pane != tabs.panes.front())
            pane->AttachToTabWnd(tabs.panes.front(), DM_SHOW, FALSE);
    }
    CTabbedPane* together = tabs.panes.front()->GetParentTabbedPane();
    if (together && tabs.active)
        together->ShowPaneTab(tabs.active, tabs.active->IsVisible(), TRUE);
}

}  // namespace

CString CDockingManager::SaveLayout() const {
    CString text;
    WritePlace(text, *m_tree->Root());
    for (CDockablePane* pane : m_panes) {
        const CPaneFrameWnd* floating = pane->GetParentMiniFrame();
        if (!floating)
            continue;
        CRect rect;
        floating->GetWindowRect(&rect);
        text += "F";
        for (const int edge : {rect.left, rect.top, rect.right, rect.bottom})
            WriteNumber(text, edge);
        WritePanes(text, *pane);
    }
    return text;
}

std::vector<CString> CDockingManager::GetShownPanes(const CString& layout) {
    std::vector<CString> names;
    const std::optional<SavedLayout> saved = Read(layout);
    if (!saved)
        return names;
    CollectShown(saved->docked, names);
    for (const SavedWindow& window : saved->floating)
        CollectShown(window.place, names);
    return names;
}

BOOL CDockingManager::RestoreLayout(const CString& layout) {
    std::optional<SavedLayout> saved = Read(layout);
    if (!saved)
        return FALSE;

    std::map<const CDockablePane*, int> bars;  // and how high it is
    for (const CDockablePane* pane : m_panes) {
        if (const int* size = pane->CanFloat() ? nullptr : m_tree->SizeOf(pane))
            bars[pane] = *size;
    }
    // All come home first. A group of tabs that is left ends by itself.
    Panes homeless, wasDocked;
    for (CDockablePane* pane : Panes(m_panes)) {
        if (pane->IsKindOf(RUNTIME_CLASS(CTabbedPane)))
            continue;
        homeless.push_back(pane);
        if (m_tree->Find(pane) || pane->m_tabbedPane)
            wasDocked.push_back(pane);
        BringHome(pane);
    }
    m_tree->ForEach([](DockNode& node) {
        if (node.bar)
            node.bar->DestroyWindow();
    });

    // A pane that floats may have a place among the docked ones too, for its return.
    Panes all = homeless;
    std::vector<Tabs> tabs;
    LeaveBars(saved->docked, all);
    m_tree->SetRoot(Build(saved->docked, homeless, tabs));
    for (const SavedWindow& window : saved->floating) {
        CDockablePane* active = nullptr;
        const Panes panes = Claim(window.place, all, active);
        if (panes.empty())
            continue;
        panes.front()->FloatPane(window.rect, DM_UNKNOWN, panes.front()->IsVisible());
        if (panes.size() > 1)
            tabs.push_back({panes, active});
        std::erase_if(homeless, [&](CDockablePane* pane) { return std::ranges::find(panes, pane) != panes.end(); });
    }
    for (const Tabs& together : tabs)
        JoinTabs(together);
    for (CDockablePane* pane : homeless) {
        if (std::ranges::find(wasDocked, pane) != wasDocked.end())
            DockPane(pane);
    }
    for (const auto& [bar, size] : bars) {
        if (int* restored = m_tree->SizeOf(bar))
            *restored = size;
    }
    AdjustDockingLayout();
    return TRUE;
}

/*
 * Declares a table whose rows each hold one of four kinds of search entry, so that drawing,
 * highlighting and opening can work from one list. The entries are shared and read-only: a row
 * stays valid after the search result that brought it is gone. The table also owns the searcher
 * for securities and lends it out by reference.
 */
#pragma once

#include <variant>

#include "diagram/foundation/DrawTableBase.h"
#include "keyboard/Keyboard.h"
#include "keyboard/Searchers.h"
#include "platform/gdi/Picture.h"

// The list under the wizard's input line, and what choosing a row does.
class CDrawDataList : public CDrawTableBase {
public:
    CDrawDataList();

    void InitTable();
    void SetMode(int mode) { m_mode = mode; }  // 0: no icons for the user's groups
    void SetTarget(HWND owner, HWND focusBack);
    void Show(SearchResult result);
    void Clear();
    BOOL OpenSelection();
    // A negative row number means that no row is active; row 0 counts as a selection.
    bool HasSelection() { return GetLastActiveRow() >= 0; }

    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    void DrawTableBK(CDC* dc) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;

    // Hands out the member itself, so this list must outlive whatever keeps the reference, as
    // CSearchThread does.
    CSecuritySearcher& Securities() { return m_securities; }

private:
    using Row = std::variant<std::shared_ptr<const ShortcutEntry>, std::shared_ptr<const IndicatorEntry>,
                             std::shared_ptr<const BlockEntry>, std::shared_ptr<const KeyboardCandidate>>;

    void AddRow(const Row& row, bool groupStart);
    const Row* Selected();
    void NotifyHighlight();
    void Tell(WPARAM what, LPARAM value);
    void OpenSelfGroups();
    bool CodeOf(const Row& row, common::CodeID& code) const;  // false for commands and indicators
    CRect IconRect(const CRect& row, CxImage* icon) const;
    void ClickIcon(CPoint point);
    void Page(int direction);
    void DrawMatched(CDC* dc, const CDrawItem& item, CRect rect, const CString& before, const CString& matched,
                     const CString& after);

    CSecuritySearcher m_securities;
    std::vector<Row> m_rowsShown;
    int m_mode = 1;
    HWND m_owner = nullptr;
    HWND m_focusBack = nullptr;
};

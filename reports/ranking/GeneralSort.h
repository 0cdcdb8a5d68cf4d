#pragma once

#include <map>
#include <vector>

#include "diagram/foundation/DrawTableBase.h"
#include "helpers/quotes/WindowFeed.h"

struct RankingKindEntry;

// Several live rankings of one market side by side: up to nine short ones, or four long ones.
class CDrawQuoteGeneralSort : public CDrawTableBase, private common::QuoteDataCallBacker {
public:
    enum Mode { grid = 1, columns = 2 };

    CDrawQuoteGeneralSort();

    int Create(IDrawBaseParam*) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    CString GetTipText(CPoint cell, int item) override;

private:
    void ChooseRankings();
    int ListLength() const { return m_mode == grid ? 6 : 20; }
    bool IsTitleRow(int row) const { return (row - 1) % (ListLength() + 1) == 0; }
    void ApplySortType(int type);
    void SetMode(Mode mode);
    void Resubscribe();
    void onRealTimeQuoteTable(int id, const common::Result&, const std::vector<common::TableQuote>& rows) override;
    void FillRankingList(const std::vector<common::TableQuote>& rows, int ranking);
    void DrawModeSwitch(CDC* dc, const CString& text, const CRect& row);
    void SelectAt(CPoint point);
    void Select(int cell);
    common::CodeID SelectedCode() const;  // empty: none
    void MoveSelection(int right, int down);
    bool ShowSelected();

    Mode m_mode = grid;
    std::vector<const RankingKindEntry*> m_rankings;  // column by column
    common::CodeID m_list;
    CString m_title;
    bool m_byMinutes = false;
    std::map<int, common::CodeID> m_cellCodes;
    int m_selectedCell = -1;
    CRect m_gridSwitch, m_columnsSwitch;
    std::map<int, int> m_rankingOf;  // by request
    CWindowFeed m_feed{*this};
};

#pragma once

#include <string>
#include <vector>

#include "diagram/foundation/DrawTableBase.h"
#include "reports/analysis/PanelPainter.h"
#include "reports/analysis/RowItems.h"

struct NewsRow {
    std::string title, date, media, url;
    bool operator==(const NewsRow&) const = default;
};

// A list of headlines; a click opens the item's page.
class CNewsTable : public CDrawTableBase {
public:
    CNewsTable();

    BOOL SetRect(CRect rect) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int Draw(CDC* dc) override;

protected:
    static constexpr WORD c_color = 2, c_font = 1;
    static constexpr DWORD c_titleFlags = ITEM_CLIPPED | ITEM_LEFT, c_dateFlags = ITEM_CLIPPED | ITEM_RIGHT;

    void ShowNews(std::vector<NewsRow> news);
    void AwaitNews();
    const std::vector<NewsRow>& News() const { return m_news; }

    virtual void FillItems(const NewsRow& row, const TextWidth& widthOf, CRowItems& items) = 0;
    virtual CString PageCaption() = 0;
    virtual std::string PageAddress(const NewsRow& row) { return row.url; }

private:
    void BuildTable();
    void MarkRow(int row);

    std::vector<NewsRow> m_news;
    bool m_isAnswered = false;
    int m_markedRow = 0;
};

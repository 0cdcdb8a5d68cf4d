#pragma once

#include <array>
#include <map>
#include <vector>

#include "common/TableQuote.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"

class IQxScrollNews;

// The texts of one security in the status bar.
struct StatuBarPanel {
    CString name, price, change, changeRate, amount, volume;  // the change without its sign
    int direction = 0;                                        // -1 falling, 1 rising
};

struct StatusColors {
    COLORREF background, clock, grey, black, border, rising, falling, unchanged, name, volume;
    static StatusColors Load();
    COLORREF Of(int direction) const { return direction > 0 ? rising : direction < 0 ? falling : unchanged; }
};

// Up to four panels, each showing one security of its list; a longer list rolls.
class CIndexPanels {
public:
    void LoadLists(IQxScrollNews& settings);
    std::vector<common::CodeID> GetCodes() const;  // of all lists, each once
    int GetCount() const { return static_cast<int>(m_lists.size()); }
    bool Rolls() const;
    void UpdateIndexPanel(const common::TableQuote& quote);

    bool StepFade();  // false: the texts are back, those of the next securities

    void DrawIndexPanels(CDC& dc, const CRect& area, CxImage& box) const;
    void DrawTitleStrip(CDC& dc, const CRect& area) const;  // all in one line, for the floating news
    const common::CodeID* CodeAt(const CRect& area, CPoint point) const;

    StatusColors m_colors{};

private:
    using Text = CString StatuBarPanel::*;
    struct Column {
        Text text;
        int width;
    };

    const common::CodeID& CurrentCode(int panel) const { return m_lists[panel][m_rotation % m_lists[panel].size()]; }
    const StatuBarPanel& Current(int panel) const;
    CRect PlaceOf(int panel, const CRect& area) const;
    std::vector<Column> MeasureColumns(CDC& dc, int room) const;
    void DrawValues(CDC& dc, int panel, const CRect& box, const std::vector<Column>& columns) const;
    COLORREF Faded(COLORREF color, int panel) const;

    std::vector<std::vector<common::CodeID>> m_lists;  // none is empty
    std::map<common::CodeID, StatuBarPanel> m_texts;
    std::vector<Text> m_columns;
    size_t m_rotation = 0;
    int m_fadeLevel = 0, m_fadeStep = 1;
};

/*
 * Declares a column whose cells show one of several pictures beside their text. AddImage fills the
 * list that clicks go through, and the switches decide what a click or a sort does with it. A
 * derived class can choose another next picture, or handle a click on the picture or the box by
 * itself.
 */
#pragma once

#include <vector>

#include "formula/grid/GridColumnTrait.h"

// Cells with a picture, which a click turns into the next one.
class CGridColumnTraitImage : public CGridColumnTraitText {
public:
    // The order of the calls is the order in which clicks go through the pictures; after the last
    // comes the first.
    void AddImage(int image, const CString& text = "", bool editable = true);
    void SetSortByImage(bool on) { m_sortByImage = on; }
    void SetApplyToSelection(bool on) { m_applyToSelection = on; }
    void SetSingleClickEdit(bool on) { m_singleClickEdit = on; }
    void SetEditOnImageClick(bool on) { m_editOnImageClick = on; }

    int ClickOpensEditor(CGridListCtrlEx& grid, int row, int col, CPoint point, bool doubleClick) override;
    CWnd* BeginEditAt(CGridListCtrlEx& grid, int row, int col, CPoint point) override;
    int CompareItems(const LVITEM& a, const LVITEM& b, bool ascending) override;
    bool IsCellReadOnly(CGridListCtrlEx& grid, int row, int col, CPoint point) override;

    virtual int NextImageOf(CGridListCtrlEx& grid, int row, int col);  // -1: none
    // Returns the editor it opened, or nullptr when the click is already dealt with.
    virtual CWnd* OnImageClick(CGridListCtrlEx& grid, int row, int col);
    virtual CWnd* OnCheckBoxClick(CGridListCtrlEx& grid, int row, int col);

private:
    struct Image {
        int index;
        CString text;
        bool editable;
    };

    CString TextOfImage(int image) const;
    bool TakesCheckBoxes(const CGridListCtrlEx& grid, int col) const;

    std::vector<Image> m_images;
    bool m_sortByImage = false;
    bool m_applyToSelection = false;  // a click on a picture or a box counts for all selected rows
    bool m_singleClickEdit = false;
    bool m_editOnImageClick = false;
};

/*
 * Gathers the parts of one table in m_data until Export takes them: the Set calls replace what was
 * there, the Add calls append a row, and Clear drops it all.
 */
#pragma once

#include "tools/Utilane.h"
#include "tools/output/TableWriter.h"

// Collects a table and the place of its picture, and writes one of them into a file.
class CDataToFileMng final : public IDataToFileMng {
public:
    void Clear() { m_data = {}; }

    void SetOwnerWnd(const HWND* owner) override;
    void SetRect(const RECT* captured) override;
    void SetHeaderRows(const CStringArray* rows) override;
    void SetTitles(const CStringArray* titles) override;
    void AddRow(const CStringArray* row) override;
    void AddTitledRow(const CString& title, const CStringArray* row) override;
    void SetNote(const CString& note) override { m_data.note = note; }
    int Export(int kinds, CString name) override;

private:
    struct Row {
        table::Line cells;
        // Such a row keeps its own number of cells; the others take that of the titles, if there
        // are any.
        bool isTitled;
    };
    struct Data {
        HWND owner = nullptr;
        CRect area;
        table::Line header, titles;
        std::vector<Row> rows;
        CString note;

        table::Lines Lines() const;
    };

    Data m_data;
};

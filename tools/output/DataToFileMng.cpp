/*
 * Turns the collected cells into text, a spreadsheet or CSV, or copies part of a window into a
 * bitmap, and writes the one the user picks. Export takes the data, makes the picture, gets a path
 * and format from AskForFile and asks for consent before it writes. Data::Lines joins header,
 * titles and rows into the lines that the writers in c_formats receive.
 */
#include "tools/output/DataToFileMng.h"

#include <algorithm>
#include <utility>

#include "helpers/text/StringTableRef.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/output/Pictures.h"

namespace {

struct Format {
    int kind;
    const char* name;
    const char* extension;
    std::string (*write)(const table::Lines&);  // null: the picture
};

constexpr Format c_formats[] = {
    {IDataToFileMng::KIND_TEXT, "文本文件", ".txt", table::AsText},
    {IDataToFileMng::KIND_TABLES, "电子表格", ".xls", table::AsSpreadsheet},
    {IDataToFileMng::KIND_TABLES, "CSV文件", ".csv", table::AsCsv},
    {IDataToFileMng::KIND_PICTURE, "图片文件", ".bmp", nullptr},
};

table::Line CellsOf(const CStringArray* texts) {
    table::Line cells;
    for (int i = 0; texts && i < texts->GetSize(); ++i)
        cells.emplace_back(text::Trim((*texts)[i].Str()));
    return cells;
}

CxImage PictureOf(HWND window, const CRect& area) {
    if (!IsWindow(window) || area.IsRectEmpty())
        return {};
    // Pending painting is done first, since the picture is copied from what the window shows.
    UpdateWindow(window);
    CClientDC shown(CWnd::FromHandle(window));
    return PaintPicture(area.Size(), [&](CDC& dc) {
        dc.BitBlt(0, 0, area.Width(), area.Height(), &shown, area.left, area.top, SRCCOPY);
    });
}

// The extension decides; without one of ours the chosen kind's is appended. Null: cancelled.
const Format* AskForFile(int kinds, const CString& name, CWnd* parent, std::string& path) {
    std::vector<const Format*> offered;
    CString filter;
    for (const Format& format : c_formats) {
        if (!(kinds & format.kind))
            continue;
        offered.push_back(&format);
        filter.AppendFormat("%s(*%s)|*%s|", format.name, format.extension, format.extension);
    }
    // The dialog does not ask about overwriting: an extension may still be added, so Export asks
    // once the path is final.
    CFileDialog ask(FALSE, nullptr, name, OFN_HIDEREADONLY, filter + "|", parent);
    if (offered.empty() || ask.DoModal() != IDOK)
        return nullptr;
    path = ask.GetPathName().Str();
    // Compares with the offered formats alone, so where text is the one kind, a.csv becomes
    // a.csv.txt.
    for (const Format* format : offered) {
        if (text::EqualNoCase(paths::Extension(path), format->extension))
            return format;
    }
    // The filter index counts from 1: 2 means offered[1], and 0 is taken as 1.
    const Format* chosen = offered[std::clamp<size_t>(ask.m_ofn.nFilterIndex, 1, offered.size()) - 1];
    path += chosen->extension;
    return chosen;
}

}  // namespace

void CDataToFileMng::SetOwnerWnd(const HWND* owner) {
    m_data.owner = owner ? *owner : nullptr;
}

void CDataToFileMng::SetRect(const RECT* captured) {
    m_data.area = captured ? CRect(*captured) : CRect();
}

void CDataToFileMng::SetHeaderRows(const CStringArray* rows) {
    m_data.header = CellsOf(rows);
}

void CDataToFileMng::SetTitles(const CStringArray* titles) {
    m_data.titles = CellsOf(titles);
}

void CDataToFileMng::AddRow(const CStringArray* row) {
    m_data.rows.push_back({CellsOf(row), false});
}

void CDataToFileMng::AddTitledRow(const CString& title, const CStringArray* row) {
    table::Line cells = CellsOf(row);
    cells.emplace(cells.begin(), text::Trim(title.Str()));
    m_data.rows.push_back({std::move(cells), true});
}

table::Lines CDataToFileMng::Data::Lines() const {
    table::Lines lines;
    // Header cells go two to a line: five make lines of 2, 2 and 1.
    for (size_t i = 0; i < header.size(); i += 2)
        lines.emplace_back(header.begin() + i, header.begin() + std::min<size_t>(i + 2, header.size()));
    if (!titles.empty())
        lines.push_back(titles);
    for (const Row& row : rows) {
        lines.push_back(row.cells);
        // Untitled rows are cut or filled up to the number of titles: with three titles, five
        // cells become three, and two cells get an empty third.
        if (!row.isTitled && !titles.empty())
            lines.back().resize(titles.size());
    }
    return lines;
}

int CDataToFileMng::Export(int kinds, CString name) {
    // The collection is empty from here on, also when the user cancels.
    const Data data = std::exchange(m_data, {});  // other calls may come while the dialogs are open
    const CxImage picture =
        kinds & KIND_PICTURE ? PictureOf(data.owner, data.area) : CxImage();  // before they cover it
    // Without a picture its format is not offered; if no other kind was asked for, AskForFile
    // shows no dialog and the result is 0.
    if (!picture.IsValid())
        kinds &= ~KIND_PICTURE;

    std::string path;
    const Format* format = AskForFile(kinds, name, tools::ParentOrMain(CWnd::FromHandle(data.owner)), path);
    if (!format)
        return 0;
    const CString question = FillIn(QuoteText(files::Exists(path) ? c_overwriteFileText : c_writeFileText), path);
    if (!tools::Ask(data.note.IsEmpty() ? question : data.note + "\r\n" + question))
        return 0;
    if (format->write ? files::Write(path, format->write(data.Lines())) : WriteBitmap(path, picture))
        return 1;
    tools::Tell(QuoteText(c_exportFailedText));
    return 0;
}

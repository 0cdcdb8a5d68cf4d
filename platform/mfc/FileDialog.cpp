/*
 * Shows a modal window for choosing a file to open or a name to save under. CFileDialog holds the
 * wishes and the result; DoModal puts a Window on the stack that reads them through m_asker and
 * writes path and filter index back when OnOK accepts a name. Moving to another folder goes
 * through Enter, which sets m_folder and refills the folder box and the list, while a change of
 * type refills the list alone. The folder of the last accepted file is shared by all dialogs of
 * the process and guarded by g_lock.
 */
#include "platform/mfc/FileDialog.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <vector>

#include "platform/display/ComputersTime.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/CommonDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

using text::InUsersCharacters;

namespace {

// The IDOK button has no text here, since OnInitDialog labels it for opening or for saving.
// Neither combo box has CBS_SORT, so their rows keep the order in which they are added, and the
// code relies on that for its indices.
constexpr DialogItem c_items[] = {
    {"Static", "位置:", -1, 7, 9, 40, 8},
    {"ComboBox", "", CFileDialog::c_folderId, 50, 7, 244, 120, CBS_DROPDOWNLIST | WS_TABSTOP},
    {"Button", "上一级(&U)", CFileDialog::c_upId, 299, 6, 54, 14, WS_TABSTOP},
    {WC_LISTVIEW, "", CFileDialog::c_listId, 7, 25, 346, 148,
     LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS | LVS_NOSORTHEADER | WS_BORDER | WS_TABSTOP},
    {"Static", "文件名(&N):", -1, 7, 182, 42, 8},
    {"Edit", "", CFileDialog::c_nameId, 50, 179, 244, 14, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {"Static", "类型(&T):", -1, 7, 201, 42, 8},
    {"ComboBox", "", CFileDialog::c_filterId, 50, 198, 244, 120, CBS_DROPDOWNLIST | WS_TABSTOP},
    {"Button", "", IDOK, 299, 179, 54, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 299, 197, 54, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"", 0, 0, 360, 218, CCommonDialog::c_style, c_items};

struct Filter {
    std::string label;
    std::vector<std::string> patterns;
};

// Labels and pattern lists alternate, and an empty label or a label without a partner ends the
// list. "Tables|*.xls;*.csv|All|*.*||" gives two filters, the first with two patterns. The result
// is never empty, because Chosen() and the clamp in OnInitDialog need at least one filter.
std::vector<Filter> FiltersOf(std::string_view list) {
    const std::vector<std::string> parts = text::Split(list, "|");
    std::vector<Filter> filters;
    for (size_t i = 0; i + 1 < parts.size() && !parts[i].empty(); i += 2)
        filters.push_back({InUsersCharacters(parts[i]).Str(), text::Split(parts[i + 1], ";")});
    if (filters.empty())
        filters.push_back({InUsersCharacters("所有文件 (*.*)").Str(), {"*.*"}});
    return filters;
}

// Absolute, without "." and "..", ending with a separator.
std::string Tidy(const std::string& folder) {
    // Appending an empty path adds the final separator, and normalizing works on the text alone,
    // without following links: "/a/b/.." becomes "/a/".
    return paths::FromNative((std::filesystem::path(paths::Native(folder)) / "").lexically_normal().string());
}

std::string Above(const std::string& folder) {
    // The final separator goes first, so that paths::Folder cuts off the last folder name and not
    // an empty one. "/" is returned unchanged, so going up from the root stays there.
    return folder.size() > 1 ? paths::Folder(folder.substr(0, folder.size() - 1)) : folder;
}

std::string HomeFolder() {
    const char* const home = std::getenv("HOME");
    const std::string folder = paths::FromNative(home ? home : "");
    // HOME may be unset, relative or name a folder that is gone; then the installation folder
    // serves instead.
    return Tidy(paths::IsAbsolute(folder) && files::IsFolder(folder) ? folder : paths::InstallationFolder());
}

std::mutex g_lock;
// Allocated and never deleted, so that no destructor runs on it while the process exits. Read and
// write it only under g_lock.
std::string& g_lastFolder = *new std::string;

void AddPicture(CImageList& images, bool folder) {
    CxImage picture(16, 16);
    const auto fill = [&](const RECT& rect, uint32_t pixel) {
        for (int y = rect.top; y < rect.bottom; ++y)
            std::fill(picture.Pixels()->Row(y) + rect.left, picture.Pixels()->Row(y) + rect.right, pixel);
    };
    // The second fill covers most of the first. A file is a grey 10 by 14 block with a white 8 by
    // 12 block inside, which leaves a frame of one pixel; of the folder's tab only rows 2 and 3
    // stay visible above its body.
    fill(folder ? RECT{1, 2, 7, 5} : RECT{3, 1, 13, 15}, folder ? 0xFFD9A330 : 0xFF9AA0A8);
    fill(folder ? RECT{1, 4, 15, 14} : RECT{4, 2, 12, 14}, folder ? 0xFFF2C55C : 0xFFFFFFFF);
    const HICON icon = picture.MakeIcon();
    images.Add(icon);
    DestroyIcon(icon);
}

}  // namespace

// Nested in CFileDialog to reach its private members. It keeps a reference to the asker, which
// therefore has to outlive it.
class CFileDialog::Window : public CCommonDialog {
public:
    explicit Window(CFileDialog& asker)
        : CCommonDialog(c_dialog, asker.m_parent), m_asker(asker), m_filters(FiltersOf(asker.m_filter.GetString())) {}

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnUp() { Enter(Above(m_folder)); }
    afx_msg void OnPlace() { Enter(TextOf(c_folderId).GetString()); }
    afx_msg void OnFilter();
    afx_msg void OnItemChanged(NMHDR* header, LRESULT* result);
    afx_msg void OnDoubleClick(NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

private:
    // Needs a selection in m_types: without one GetCurSel is negative and the index runs far out
    // of range. OnInitDialog therefore selects a type before it first calls Enter.
    const Filter& Chosen() const { return m_filters[static_cast<size_t>(m_types.GetCurSel())]; }
    const files::Entry* Selected() const;
    std::string FirstFolder() const;
    std::string FilterExtension() const;
    std::string WithExtension(const std::string& path) const;
    void Enter(const std::string& folder);
    void ShowPlaces();
    void ShowEntries();
    bool Accepts(const std::string& path);

    CFileDialog& m_asker;
    const std::vector<Filter> m_filters;
    // Empty until the first Enter, which uses that to recognize the first call. Afterwards it ends
    // with a separator, so names are simply appended.
    std::string m_folder;
    // Row i of the list shows m_entries[i]. Selected() depends on this, so sort or change the
    // entries only together with the rows.
    std::vector<files::Entry> m_entries;
    CImageList m_images;
    CListCtrl m_list;
    CComboBox m_places, m_types;
};

BEGIN_MESSAGE_MAP(CFileDialog::Window, CCommonDialog)
ON_BN_CLICKED(c_upId, OnUp)
ON_CBN_SELCHANGE(c_folderId, OnPlace)
ON_CBN_SELCHANGE(c_filterId, OnFilter)
ON_NOTIFY(LVN_ITEMCHANGED, c_listId, OnItemChanged)
ON_NOTIFY(NM_DBLCLK, c_listId, OnDoubleClick)
END_MESSAGE_MAP()

BOOL CFileDialog::Window::OnInitDialog() {
    const OPENFILENAME& wish = m_asker.m_ofn;
    const CString title = InUsersCharacters(m_asker.m_isOpen ? "打开" : "另存为");
    SetWindowText(wish.lpstrTitle ? wish.lpstrTitle : title.GetString());
    SetDlgItemText(IDOK, InUsersCharacters(m_asker.m_isOpen ? "打开(&O)" : "保存(&S)"));
    m_list.SubclassDlgItem(c_listId, this);
    m_places.SubclassDlgItem(c_folderId, this);
    m_types.SubclassDlgItem(c_filterId, this);

    m_images.Create(16, 16, ILC_COLOR32, 2, 0);
    // The order decides the image index: file 0, folder 1. ShowEntries passes entry.folder itself
    // as the index.
    AddPicture(m_images, false);
    AddPicture(m_images, true);
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    CRect area;
    m_list.GetClientRect(&area);
    // The other two columns take 205 pixels, so 25 stay free at the right edge.
    m_list.InsertColumn(0, InUsersCharacters("名称"), LVCFMT_LEFT, area.Width() - 230);
    m_list.InsertColumn(1, InUsersCharacters("大小"), LVCFMT_RIGHT, 80);
    m_list.InsertColumn(2, InUsersCharacters("修改日期"), LVCFMT_LEFT, 125);

    for (const Filter& filter : m_filters)
        m_types.AddString(filter.label.c_str());
    // The wish counts from 1, the box from 0. With two filters, 0 and 1 select row 0, and 2 or 5
    // select row 1. This has to come before Enter, which lists files by the chosen type.
    m_types.SetCurSel(std::clamp(static_cast<int>(wish.nFilterIndex), 1, m_types.GetCount()) - 1);
    Enter(FirstFolder());
    SetDlgItemText(c_nameId, m_asker.GetFileName());
    GotoDlgCtrl(GetDlgItem(c_nameId));
    // FALSE keeps the dialog from moving the focus away from the name field, where it was just
    // set.
    return FALSE;
}

std::string CFileDialog::Window::FirstFolder() const {
    const LPCSTR wished = m_asker.m_ofn.lpstrInitialDir;
    std::lock_guard guard(g_lock);
    // The first folder that exists wins: that of the preset path, then the caller's initial
    // folder, then the last one used. The lock is held because g_lastFolder is copied here.
    for (const std::string& folder :
         {paths::Folder(m_asker.m_path.GetString()), std::string(wished ? wished : ""), g_lastFolder}) {
        if (!folder.empty() && files::IsFolder(folder))
            return folder;
    }
    return HomeFolder();
}

// A name that GBK lacks leads nowhere, and neither does a folder that the user may not read: both would look empty.
void CFileDialog::Window::Enter(const std::string& folder) {
    // The first call skips this test, so that the window has some folder to show. Later a refused
    // folder leaves m_folder and the list as they were, and ShowPlaces puts the box back, which
    // may already display the refused choice.
    if (!m_folder.empty() && access(paths::Native(folder).c_str(), R_OK | X_OK) != 0) {
        ShowPlaces();
        return Tell(InUsersCharacters("%s\n无法打开此文件夹。", folder));
    }
    m_folder = Tidy(folder);
    ShowPlaces();
    ShowEntries();
}

// The way up from here, then the folders that one usually wants.
void CFileDialog::Window::ShowPlaces() {
    m_places.ResetContent();
    const auto offer = [this](const std::string& folder) {
        if (m_places.FindStringExact(-1, folder.c_str()) < 0 && files::IsFolder(folder))
            m_places.AddString(folder.c_str());
    };
    // From "/a/b/" this offers "/a/b/" and "/a/"; the root comes from the fixed folders below.
    // Folders already in the box or not on the disk are left out.
    for (std::string folder = m_folder; folder.size() > 1; folder = Above(folder))
        offer(folder);
    const std::string home = HomeFolder();
    for (const std::string& folder : {std::string("/"), home, home + "桌面/", home + "Desktop/"})
        offer(folder);
    // Row 0 is the current folder, because the loop offers it first. In the root the loop adds
    // nothing, and "/" is the first of the fixed folders.
    m_places.SetCurSel(0);
}

void CFileDialog::Window::ShowEntries() {
    m_list.DeleteAllItems();
    m_entries = files::Find(m_folder + "*");
    // Folders come from the search for "*" and files from the patterns, so that folders stay
    // visible whatever type is chosen.
    std::erase_if(m_entries, [](const files::Entry& entry) { return !entry.folder; });
    for (const std::string& pattern : Chosen().patterns)
        std::ranges::copy_if(files::Find(m_folder + std::string(text::Trim(pattern))), std::back_inserter(m_entries),
                             [](const files::Entry& entry) { return !entry.folder; });
    std::erase_if(m_entries, [](const files::Entry& entry) { return entry.name.starts_with('.'); });
    // Folders sort before files because false is less than true, then names sort without regard to
    // case. The exact name comes last, so that "a.txt" and "A.txt" remain two entries.
    const auto key = [](const files::Entry& entry) {
        return std::tuple(!entry.folder, text::Lower(entry.name), entry.name);
    };
    std::ranges::sort(m_entries, {}, key);
    // A file that matches several patterns, such as "a.xls" with "*.xls;*.*", was found twice.
    // Equal keys are neighbours after the sort, as unique requires.
    m_entries.erase(std::ranges::unique(m_entries, {}, key).begin(), m_entries.end());

    for (const files::Entry& entry : m_entries) {
        const int row = m_list.InsertItem(m_list.GetItemCount(), entry.name.c_str(), entry.folder);
        // Rounds up to whole KB: 1 byte and 1024 bytes show 1 KB, 1025 bytes show 2 KB, and an
        // empty file 0 KB.
        if (!entry.folder)
            m_list.SetItemText(row, 1, (std::to_string((entry.size + 1023) / 1024) + " KB").c_str());
        const QString modified = display::ComputersTime(entry.modified).toString(QStringLiteral("yyyy-MM-dd HH:mm"));
        m_list.SetItemText(row, 2, modified.toStdString().c_str());
    }
}

const files::Entry* CFileDialog::Window::Selected() const {
    // Without a selection the row is -1, which becomes a huge size_t and fails the range check.
    // The pointer is good only until ShowEntries fills m_entries again.
    const auto row = static_cast<size_t>(m_list.GetNextItem(-1, LVNI_SELECTED));
    return row < m_entries.size() ? &m_entries[row] : nullptr;
}

void CFileDialog::Window::OnItemChanged(NMHDR*, LRESULT*) {
    // A selected folder leaves the name field alone, so a name already typed survives browsing.
    if (const files::Entry* entry = Selected(); entry && !entry->folder)
        SetDlgItemText(c_nameId, entry->name.c_str());
}

void CFileDialog::Window::OnDoubleClick(NMHDR*, LRESULT*) {
    if (Selected())
        PostMessage(WM_COMMAND, IDOK);  // the list must not be filled anew inside its own notice
}

// A name to save under follows the type.
void CFileDialog::Window::OnFilter() {
    const std::string name = TextOf(c_nameId).GetString(), extension = paths::Extension(name);
    // Only an ending that belongs to a filter is replaced, since another one may be part of the
    // name. With filters "*.xls" and "*.csv", "report.xls" turns into "report.csv", but
    // "600000.SH" stays.
    const bool isOfAType = std::ranges::any_of(m_filters, [&](const Filter& filter) {
        return !extension.empty() && text::EqualNoCase(paths::Extension(filter.patterns[0]), extension);
    });
    if (!m_asker.m_isOpen && isOfAType && !FilterExtension().empty())
        SetDlgItemText(c_nameId, (name.substr(0, name.size() - extension.size()) + FilterExtension()).c_str());
    ShowEntries();
}

std::string CFileDialog::Window::FilterExtension() const {
    const std::string extension = paths::Extension(text::Trim(Chosen().patterns[0]));
    // "*.*" has the extension ".*", which cannot end a file name, so such a filter counts as
    // having none.
    return extension.find_first_of("*?") == std::string::npos ? extension : "";
}

// "600000.SH" has no extension: only those of the filters count, and that of a file that is there.
std::string CFileDialog::Window::WithExtension(const std::string& path) const {
    const std::string own = paths::Extension(path);
    if (m_asker.m_extension.IsEmpty() || (!own.empty() && files::Exists(path)))
        return path;
    for (const Filter& filter : m_filters) {
        for (const std::string& pattern : filter.patterns) {
            if (!own.empty() && text::EqualNoCase(paths::Extension(text::Trim(pattern)), own))
                return path;
        }
    }
    // An ending unknown to the filters is kept as part of the name: "600000.SH" under "*.csv"
    // becomes "600000.SH.csv".
    if (!FilterExtension().empty())
        return path + FilterExtension();
    const std::string usual = m_asker.m_extension.GetString();
    // The default may be given as "xls", ".xls" or "*.xls". Without a point rfind returns npos,
    // and npos + 1 is 0, so the whole text is taken.
    return own.empty() ? path + "." + usual.substr(usual.rfind('.') + 1) : path;
}

// The first test that fails tells the user why, and false keeps the window open. A file to open
// has to exist whatever the flags say; the question about replacing comes only with
// OFN_OVERWRITEPROMPT.
bool CFileDialog::Window::Accepts(const std::string& path) {
    const CString name = paths::FileName(path).c_str();
    if (name.FindOneOf("*?") >= 0 || files::IsFolder(path))
        Tell(InUsersCharacters("%s\n文件名无效。", name));
    else if (!files::IsFolder(paths::Folder(path)))
        Tell(InUsersCharacters("%s\n路径不存在。", path));
    else if (m_asker.m_isOpen && !files::Exists(path))
        Tell(InUsersCharacters("%s\n找不到文件。", name));
    else if (!m_asker.m_isOpen && m_asker.m_ofn.Flags & OFN_OVERWRITEPROMPT && files::Exists(path))
        return Ask(InUsersCharacters("%s 已存在。\n要替换它吗?", name));
    else
        return true;
    return false;
}

void CFileDialog::Window::OnOK() {
    const std::string name(text::Trim(TextOf(c_nameId).GetString()));
    const files::Entry* entry = Selected();
    // A selected folder is entered only if the list has the focus or no name is given; otherwise
    // the name counts. The sum is a new string, so it stays valid while Enter replaces the entries
    // that `entry` points into.
    if (entry && entry->folder && (GetFocus() == &m_list || name.empty()))
        return Enter(m_folder + entry->name);
    if (name.empty())
        return;
    const std::string typed = paths::IsAbsolute(name) ? name : m_folder + name;
    // Tested before WithExtension, which could otherwise turn the name of a folder into that of a
    // file.
    if (files::IsFolder(typed)) {
        SetDlgItemText(c_nameId, "");
        return Enter(typed);
    }
    const std::string path = WithExtension(typed);
    if (!Accepts(path))
        return;
    m_asker.m_path = path.c_str();
    m_asker.m_ofn.nFilterIndex = static_cast<DWORD>(m_types.GetCurSel() + 1);
    EndDialog(IDOK);
    std::lock_guard guard(g_lock);
    g_lastFolder = paths::Folder(path);
}

CFileDialog::CFileDialog(BOOL open, LPCSTR defaultExtension, LPCSTR fileName, DWORD flags, LPCSTR filter, CWnd* parent)
    : m_isOpen(open), m_extension(defaultExtension), m_path(fileName), m_filter(filter), m_parent(parent) {
    // Callers may still change m_ofn before DoModal, as the window reads it only when it opens.
    m_ofn.Flags = flags;
}

INT_PTR CFileDialog::DoModal() {
    // Unless OnOK accepts a path, m_path and the filter index keep their earlier values.
    return Window(*this).DoModal();
}

CString CFileDialog::GetFileName() const {
    return paths::FileName(m_path.GetString()).c_str();
}

CString CFileDialog::GetFileTitle() const {
    return paths::Stem(m_path.GetString()).c_str();
}

CString CFileDialog::GetFileExt() const {
    return CString(paths::Extension(m_path.GetString()).c_str()).Mid(1);
}

// Shows every control in every state, a page each. `gallery --pictures DIR` writes each page as a PNG instead;
// `--skinned` before it puts the skin on.
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>

#include "drivers/NoDisplay.h"
#include "drivers/gallery/Looks.h"
#include "drivers/gallery/Pages.h"
#include "drivers/gallery/States.h"
#include "platform/display/Application.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Wnd.h"
#include "platform/system/Paths.h"
#include "skin/Facette.h"

namespace {

constexpr int c_listWidth = 140;
constexpr char c_usage[] = "usage: gallery [--skinned] [--pictures DIR]\n";

// The page on show; SavePage and PageProcedure read it, so Show sets it before it creates the
// page's window.
const GalleryPage* g_page = nullptr;
bool g_isSkinned = false;
HWND g_window = nullptr, g_list = nullptr, g_area = nullptr, g_focus = nullptr;

// The list is built at the first call and then kept, so g_isSkinned must be set before that. The
// page of looks is added only with the skin, since LoadLooks runs only then.
const std::vector<GalleryPage>& Pages() {
    static const std::vector<GalleryPage> s_pages = [] {
        std::vector<GalleryPage> pages = GalleryPages();
        pages.push_back({"states", "各种状态", FillStates, nullptr, {1060, 830}});
        pages.push_back({"window", "窗口和标签", FillWindow, nullptr, {812, 478}});
        pages.push_back({"market", "深色控件", FillMarket, nullptr, {1060, 360}});
        if (g_isSkinned)
            pages.push_back({"looks", "别的皮肤", FillLooks, nullptr, {300, 220}});
        return pages;
    }();
    return s_pages;
}

// Paints pages that have a paint function; pages made of controls leave everything to the default
// procedure.
LRESULT PageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT || !g_page || !g_page->paint)
        return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    g_page->paint(BeginPaint(window, &paint));
    EndPaint(window, &paint);
    return 0;
}

// Adds the frame's borders and title, the difference between window and client size, to the list
// and the page. With a window of 716 by 439 around a client area of 700 by 400, a page of 1060 by
// 830 needs 16 + 140 + 1060 = 1216 by 39 + 830 = 869.
void FitFrame(SIZE page) {
    RECT whole, client;
    GetWindowRect(g_window, &whole);
    GetClientRect(g_window, &client);
    SetWindowPos(g_window, nullptr, 0, 0, whole.right - whole.left - client.right + c_listWidth + page.cx,
                 whole.bottom - whole.top - client.bottom + page.cy, SWP_NOMOVE | SWP_NOZORDER);
    MoveWindow(g_list, 0, 0, c_listWidth, page.cy, TRUE);
}

// Replaces the current page; the index must lie within Pages. Destroying the old window takes its
// controls with it, and the frame is fitted before the new one is created.
void Show(int index) {
    if (g_area)
        DestroyWindow(g_area);
    g_page = &Pages()[static_cast<size_t>(index)];
    FitFrame(g_page->size);
    g_area = CreateWindowEx(WS_EX_CONTROLPARENT, "GalleryPage", "", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS,
                            c_listWidth, 0, g_page->size.cx, g_page->size.cy, g_window, nullptr, nullptr, nullptr);
    if (g_page->fill)
        g_page->fill(g_area);
    // The skin is put on after the page is filled, so that the controls are there to be dressed;
    // the states come last.
    if (g_isSkinned) {
        constexpr int c_asFrame = 1000;
        Facette_SubclassWindowEx(g_area, c_asFrame, "window");
        Facette_Init(g_area, TRUE);
        DressStates(g_area);
    }
}

LRESULT FrameProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && reinterpret_cast<HWND>(lParam) == g_list && HIWORD(wParam) == LBN_SELCHANGE) {
        Show(static_cast<int>(SendMessage(g_list, LB_GETCURSEL, 0, 0)));
        // Filling a page can move the focus, as Edits does; giving it back lets the arrow keys go
        // on through the list.
        SetFocus(g_list);
    }
    // Remembers the focused control when the window loses activation, to restore it on
    // WM_SETFOCUS. If a change of page has destroyed that control, IsChild fails and the focus is
    // left alone.
    if (message == WM_ACTIVATE && LOWORD(wParam) == WA_INACTIVE)
        g_focus = GetFocus();
    if (message == WM_SETFOCUS && IsChild(window, g_focus))
        SetFocus(g_focus);
    if (message == WM_DESTROY)
        PostQuitMessage(0);
    return DefWindowProc(window, message, wParam, lParam);
}

// Empties the queue without waiting for more, so that pending paint messages are carried out
// before a picture is taken.
void ServeAll() {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

// Copies the page's window as it stands on its device context, so it has to be painted already.
// The PNG is named after the page's file field.
bool SavePage(const std::string& folder) {
    const auto [width, height] = g_page->size;
    const HDC window = GetDC(g_area), memory = CreateCompatibleDC(window);
    const HBITMAP bitmap = CreateCompatibleBitmap(window, width, height);
    const HGDIOBJ old = SelectObject(memory, bitmap);
    BitBlt(memory, 0, 0, width, height, window, 0, 0, SRCCOPY);
    ReleaseDC(g_area, window);
    CxImage image;
    image.CreateFromHBITMAP(bitmap);
    const bool saved = image.Save((folder + "/" + g_page->file + ".png").c_str(), CXIMAGE_FORMAT_PNG);
    // The bitmap has to leave the device context before it can be deleted.
    SelectObject(memory, old);
    DeleteObject(bitmap);
    DeleteDC(memory);
    return saved;
}

void OpenFrame() {
    WNDCLASS record{};
    record.hCursor = LoadCursor(nullptr, IDC_ARROW);
    // Win32 takes a system color plus one in place of a brush.
    record.hbrBackground = reinterpret_cast<HBRUSH>(COLOR_BTNFACE + 1);
    record.lpfnWndProc = FrameProcedure;
    record.lpszClassName = "Gallery";
    RegisterClass(&record);
    // The page class reuses the record; only the procedure and the name differ.
    record.lpfnWndProc = PageProcedure;
    record.lpszClassName = "GalleryPage";
    RegisterClass(&record);
    g_window = CreateWindow("Gallery", "控件", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 700, 400, nullptr, nullptr,
                            nullptr, nullptr);
    // Created without a size; FitFrame gives it one when the first page is shown.
    g_list = CreateWindow("ListBox", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT, 0, 0,
                          0, 0, g_window, nullptr, nullptr, nullptr);
    for (const GalleryPage& page : Pages())
        SendMessage(g_list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(page.title));
    // Selecting by message sends no LBN_SELCHANGE, so the first page has to be shown by the
    // explicit call below.
    SendMessage(g_list, LB_SETCURSEL, 0, 0);
    if (g_isSkinned)
        Facette_Init(g_window, TRUE);
    Show(0);
    SetFocus(g_list);
}

// Shows each page, serves its messages, poses its states and only then saves it. The first picture
// that cannot be written ends the run with 1.
int SaveAll(const std::string& folder) {
    for (size_t i = 0; i < Pages().size(); ++i) {
        Show(static_cast<int>(i));
        ServeAll();
        PoseStates(g_area);
        if (!SavePage(folder)) {
            std::fprintf(stderr, "Could not write %s/%s.png\n", folder.c_str(), g_page->file);
            return 1;
        }
    }
    return 0;
}

}  // namespace

// The skin option must come first, and a folder must follow --pictures. In `gallery --skinned
// --pictures out`, first is 2 and argc is 4, which is first + 2. Other arguments print the usage.
int main(int argc, char** argv) {
    g_isSkinned = argc > 1 && std::strcmp(argv[1], "--skinned") == 0;
    const int first = g_isSkinned ? 2 : 1;
    const bool pictures = argc == first + 2 && std::strcmp(argv[first], "--pictures") == 0;
    if (argc > first && !pictures) {
        std::fputs(c_usage, stderr);
        return 1;
    }
    if (pictures)
        DoWithoutDisplay();
    return display::RunApplication(argc, argv, [&] {
        const std::string skin = paths::Folder(paths::ProgramFile()) + "../Velmora/skin/KZRSkins";
        // Loaded before the frame opens, because the windows are dressed as they are created. The
        // extra looks are tried only once the skin itself is in.
        if (g_isSkinned && !(Facette_LoadSkinResourceFromFolder(skin.c_str()) && LoadLooks())) {
            std::fprintf(stderr, "Could not load %s\n", skin.c_str());
            return 1;
        }
        OpenFrame();
        if (pictures) {
            const int result = SaveAll(paths::FromNative(std::filesystem::absolute(argv[argc - 1]).string()));
            DestroyWindow(g_window);
            return result;
        }
        MSG message;
        // Ends on WM_QUIT, which gives 0, and on an error, which gives -1.
        while (GetMessage(&message, nullptr, 0, 0) > 0) {
            // Controls see a message first, then the dialog keys such as Tab; what either has
            // handled must not be dispatched again.
            if (CWnd::WalkPreTranslateTree(nullptr, &message) || IsDialogMessage(g_window, &message))
                continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
        return 0;
    });
}

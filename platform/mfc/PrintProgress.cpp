/*
 * Prints a range of pages in slices of time, so that a long job does not block the program. The
 * first slice runs for a second without any window. What is left goes to a modal dialog whose
 * timer prints for about 50 ms at a time, and both share one record of the next page.
 */
#include "platform/mfc/PrintProgress.h"

#include <chrono>

#include "platform/mfc/CommonDialog.h"

namespace {

using namespace std::chrono_literals;

constexpr int c_countId = 100;
constexpr DialogItem c_items[] = {
    {"Static", "", c_countId, 7, 14, 156, 10, SS_CENTER},
    {"Button", "取消", IDCANCEL, 60, 36, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"打印", 0, 0, 170, 57, CCommonDialog::c_style, c_items};

struct Pages {
    UINT next, last;
    const std::function<bool(UINT)>& print;

    bool AreDone() const { return next > last; }
    bool PrintFor(std::chrono::milliseconds time) {
        const auto end = std::chrono::steady_clock::now() + time;
        // The clock is read only between pages, so a slow page runs past its slice.
        while (!AreDone() && std::chrono::steady_clock::now() < end) {
            // The number moves on before the page is printed, so after three of ten pages the
            // dialog shows 4.
            if (!print(next++))
                return false;
        }
        return true;
    }
};

class CPrintProgress : public CCommonDialog {
public:
    CPrintProgress(Pages& pages, CWnd* parent) : CCommonDialog(c_dialog, parent), m_pages(pages) {}

protected:
    BOOL OnInitDialog() override {
        ShowCount();
        SetTimer(c_timer, 1, nullptr);  // timers come after input and painting
        return TRUE;
    }
    // Left empty so that OK cannot end the dialog as a success while pages remain; only PrintSome
    // reports IDOK.
    void OnOK() override {}
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER || wParam != c_timer)
            return CCommonDialog::WindowProc(message, wParam, lParam);
        PrintSome();
        return 0;
    }

private:
    static constexpr UINT c_timer = 1;

    void PrintSome() {
        const bool isWell = m_pages.PrintFor(50ms);
        if (isWell && !m_pages.AreDone())
            return ShowCount();
        KillTimer(c_timer);
        EndDialog(isWell ? IDOK : IDABORT);
    }
    void ShowCount() {
        CString count;
        count.Format("正在打印第 %u 页，共 %u 页", m_pages.next, m_pages.last);
        SetDlgItemText(c_countId, count);
    }

    Pages& m_pages;
};

}  // namespace

bool PrintWithProgress(CWnd* parent, UINT first, UINT last, const std::function<bool(UINT page)>& printPage) {
    Pages pages{first, last, printPage};
    // A failure within the first second returns false at once, and a job finished by then shows no
    // dialog.
    return pages.PrintFor(1s) && (pages.AreDone() || CPrintProgress(pages, parent).DoModal() == IDOK);
}

/*
 * Runs a modal dialog on a second thread, so that its pictures go on changing while the creating
 * thread is busy. Both threads share one atomic flag: the destructor of WaitingWindow clears it,
 * the dialog's timer notices and ends the modal loop, and the destructor waits for the thread.
 */
#include "app/WaitingAd.h"

#include "app/MainFrame.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/ImageHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Sync.h"
#include "platform/system/Thread.h"

static constexpr DialogTemplate c_waiting{"", 0, 0, 320, 200, WS_POPUP};
static const DialogResource c_res32778(ThisModule(), 32778, c_waiting);

static constexpr UINT_PTR TIMER = 1000;
// A tick comes every 10 ms, so 1000 / 10 = 100 ticks make one turn.
static constexpr unsigned LOOK = 10, TURN = 1000;  // milliseconds: for the end, for the next picture

BEGIN_MESSAGE_MAP(CDlgNewWaitingAd, CDialog)
ON_WM_TIMER()
ON_WM_PAINT()
END_MESSAGE_MAP()

BOOL CDlgNewWaitingAd::OnInitDialog() {
    CDialog::OnInitDialog();
    for (const files::Entry& file : files::Find((GetModulePath() + "img\\*.png").Str())) {
        // A file that yields no picture is left out, so OnPaint may draw each entry without a null
        // check.
        if (auto picture = CImageHelper::LoadImageFromUrl(file.path))
            m_pictures.push_back(picture);
    }
    SetIcon(GetEditionIcon(), TRUE);
    SetIcon(GetEditionIcon(), FALSE);
    SetWindowPos(nullptr, 0, 0, 700, 428, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    SetTimer(TIMER, LOOK);
    return TRUE;
}

void CDlgNewWaitingAd::OnTimer(UINT_PTR) {
    // The dialog ends itself from its own thread; the other thread just clears the flag.
    if (!m_running) {
        EndDialog(2000);
    } else if (++m_ticks % (TURN / LOOK) == 0 && !m_pictures.empty()) {
        m_index = (m_index + 1) % m_pictures.size();
        Invalidate();
    }
}

void CDlgNewWaitingAd::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    // False when nothing was loaded: the index stays 0 and so is the size.
    if (m_index < m_pictures.size())
        m_pictures[m_index]->Draw(dc.m_hDC, area);
}

// The thread reads m_running at once, so that member must stay declared, and thus initialised,
// before m_thread.
WaitingWindow::WaitingWindow()
    : m_thread(StartThread("WaitingAd", [this] { CDlgNewWaitingAd(m_running).DoModal(); })) {}

WaitingWindow::~WaitingWindow() {
    // The flag must fall before the wait, or the wait would not end. The wait must come before the
    // members go, because the dialog holds a reference to m_running.
    m_running = false;
    WaitForSingleObject(m_thread, INFINITE);
    CloseHandle(m_thread);
}

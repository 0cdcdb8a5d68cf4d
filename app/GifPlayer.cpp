/*
 * Plays an animation once in a dialog without a border and closes it. The last frame and a failed
 * load both end in the same posted message, whose handler calls EndDialog().
 */
#include "app/GifPlayer.h"

#include "helpers/text/Paths.h"

static constexpr DialogTemplate c_player{"", 0, 0, 354, 400, WS_POPUP};
static const DialogResource c_res352(ThisModule(), 352, c_player);

static constexpr UINT WM_FINISHED = WM_USER + 100;

BEGIN_MESSAGE_MAP(CDlgGifPlayer, CDialog)
ON_WM_TIMER()
ON_WM_PAINT()
ON_MESSAGE(WM_FINISHED, OnFinished)
END_MESSAGE_MAP()

BOOL CDlgGifPlayer::OnInitDialog() {
    CDialog::OnInitDialog();
    if (!m_animation.Load(GetModulePath() + "skin\\GuideImage\\Render_00000_iSpt.gif")) {
        PostMessage(WM_FINISHED);
        return TRUE;
    }
    // Sized before CenterWindow(), which works from the current size.
    SetWindowPos(&wndTopMost, 0, 0, m_animation.GetWidth(), m_animation.GetHeight(), SWP_NOMOVE);
    CenterWindow();
    SetTimer(1, 50);
    return TRUE;
}

void CDlgGifPlayer::OnTimer(UINT_PTR id) {
    // One frame per tick of 50 ms, whatever delays the file names: 40 frames take about 2 seconds.
    if (++m_frame < m_animation.GetNumFrames()) {
        Invalidate(FALSE);
    } else {
        KillTimer(id);
        PostMessage(WM_FINISHED);
    }
}

void CDlgGifPlayer::OnPaint() {
    CPaintDC dc(this);
    if (const CxImage* frame = m_animation.GetFrame(m_frame))
        frame->Draw(dc.m_hDC);
}

LRESULT CDlgGifPlayer::OnFinished(WPARAM, LPARAM) {
    EndDialog(IDCANCEL);
    return 0;
}

/*
 * Runs a button that has no window of its own: the owner sets its rectangles, has it drawn and
 * passes on mouse points and timer ticks. The mouse calls keep hover and press flags, which draw()
 * turns into one of four picture states. A release over a pressed button fires it: a drop-down
 * part first asks for an entry, then the owner is told, and last the action runs as a main window
 * command or, without an action, a queued message goes out. As the owner may delete the button in
 * its callback, whatever is needed after that is copied beforehand.
 */
#include "diagram/foundation/ButtonInfo.h"

#include <algorithm>
#include <cmath>

#include "app/Verbs.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "helpers/text/MenuText.h"
#include "helpers/text/Paths.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "platform/mfc/Menu.h"
#include "platform/mfc/Wnd.h"
#include "platform/text/Gbk.h"
#include "skin/Facette.h"

namespace {

CQXLoggerWrapper g_log("Plotbase");

constexpr UINT c_rollingInterval = 3000;
constexpr int c_captionFont = 2;

// Files of the tool bar's picture folder; a name with a path in it comes from outside and is refused.
CString PicturePath(const CString& name) {
    // The empty path makes LoadPicture return null without trying a file.
    if (name.IsEmpty() || text::FindLast(name.Str(), "/\\") != std::string::npos)
        return CString();
    return GetFolderByKind(1) + "\\ToolBar\\" + name;
}

std::shared_ptr<CxImage> LoadPicture(const CString& path) {
    auto picture = std::make_shared<CxImage>();
    return !path.IsEmpty() && picture->Load(path) ? picture : nullptr;
}

}  // namespace

// Hands out the member itself, so a caller can change the rectangle through the pointer. Other
// numbers give null, which the callers here don't test because they pass 1 to 3.
CRect* CRectStruct::GetRect(int which) {
    switch (which) {
        case 1:
            return &m_button;
        case 2:
            return &m_caption;
        case 3:
            return &m_dropDown;
        default:
            return nullptr;
    }
}

bool CImageStruct::LoadImages(const CString& normalFile, const CString& overFile, const CString& downFile,
                              const CString& disableFile, const CString& tag) {
    // The order must match the State enum, since the loop index is used as the state: normal 0,
    // over 1, down 2, disabled 3.
    const CString files[] = {normalFile, overFile, downFile, disableFile};
    for (int i = 0; i < 4; ++i) {
        // Assigned even when loading fails, so that no picture of an earlier record stays behind.
        m_images[i] = LoadPicture(files[i]);
        if (!files[i].IsEmpty() && !m_images[i] && g_log.IsEnabledFor(10000))
            g_log.Debug("no picture %s for %s", files[i], tag);
    }
    return m_images[normal] != nullptr;
}

CxImage* CImageStruct::GetImage(State state) {
    return m_images[state] ? m_images[state].get() : m_images[normal].get();
}

ButtonInfo::ButtonInfo(CWnd* parent) : m_window(parent ? parent->GetSafeHwnd() : nullptr) {}

ButtonInfo::~ButtonInfo() {
    if (m_timer)
        KillTimer(m_window, m_timer);
}

void ButtonInfo::setButtonInfo(const CToolBarButton& button) {
    // Hover, press and rolling pictures are left as they are when a new record comes in.
    m_button = button;
    m_enabled = button.enable != 0;
    m_images.LoadImages(PicturePath(button.img), PicturePath(button.imgOver), PicturePath(button.imgDown),
                        PicturePath(button.imgDisable), button.id);
    m_newImages.LoadImages(PicturePath(button.imgNewMsg), PicturePath(button.imgOverNewMsg),
                           PicturePath(button.imgDownNewMsg), PicturePath(button.imgDisableNewMsg), button.id);
    m_dropDownImages.LoadImages(PicturePath(button.imgDropDown), PicturePath(button.imgOverDropDown),
                                PicturePath(button.imgDownDropDown), PicturePath(button.imgDisableDropDown), button.id);
}

void ButtonInfo::setScaleFactor(double factor) {
    m_scale = factor;
    m_largeFont.DeleteObject();
    LOGFONT font;
    // At a factor of 1 or less no font is made, and GetFont falls back to the one from the
    // settings.
    CFont* plain = factor > 1 ? SettingsFont(c_captionFont) : nullptr;
    if (plain && plain->GetLogFont(&font)) {
        // A negative lfHeight keeps its sign and so its meaning as character height: -12 at 1.5
        // becomes -18.
        font.lfHeight = std::lround(font.lfHeight * factor);
        m_largeFont.CreateFontIndirect(&font);
    }
}

CFont* ButtonInfo::GetFont() {
    return m_largeFont.GetSafeHandle() ? &m_largeFont : SettingsFont(c_captionFont);
}

int ButtonInfo::getTextWidth(const CString& text) {
    // Measures in a memory DC with the font that draw() uses, so the owner can work out widths
    // before anything is painted.
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    if (CFont* font = GetFont())
        dc.SelectObject(font);
    return dc.GetTextExtent(text).cx;
}

CString ButtonInfo::getParam(int index) const {
    return index >= 0 && index < static_cast<int>(m_button.params.size()) ? m_button.params[index] : CString();
}

unsigned ButtonInfo::getImageWidth() const {
    const CxImage* image = const_cast<CImageStruct&>(m_images).GetImage(CImageStruct::normal);
    // Rounded to the nearest pixel: a width of 25 at 1.5 gives 37.5 and so 38. Without a picture
    // the size is 0.
    return image ? static_cast<unsigned>(std::lround(image->GetWidth() * m_scale)) : 0;
}

unsigned ButtonInfo::getImageHeight() const {
    const CxImage* image = const_cast<CImageStruct&>(m_images).GetImage(CImageStruct::normal);
    return image ? static_cast<unsigned>(std::lround(image->GetHeight() * m_scale)) : 0;
}

unsigned ButtonInfo::getDropDownImageWidth() const {
    const CxImage* image = const_cast<CImageStruct&>(m_dropDownImages).GetImage(CImageStruct::normal);
    return m_button.kind == CToolBarButton::dropDown && image
               ? static_cast<unsigned>(std::lround(image->GetWidth() * m_scale))
               : 0;
}

void ButtonInfo::draw(CDC* dc) {
    if (!dc || m_hidden)
        return;
    // The restore at the end also takes the button's font out of the DC, which must not keep it
    // selected if the font is deleted later.
    const int saved = dc->SaveDC();
    const bool lit = m_over || m_chosen;
    // The first match wins: disabled goes before pressed, and pressed before hovered or chosen.
    const CImageStruct::State state = !m_enabled  ? CImageStruct::disabled
                                      : m_pressed ? CImageStruct::down
                                      : lit       ? CImageStruct::over
                                                  : CImageStruct::normal;
    // Null only when the new-message set lacks both this state and the normal one; the ordinary
    // set then steps in.
    CxImage* image = m_newMessage ? m_newImages.GetImage(state) : nullptr;
    if (!image)
        image = m_images.GetImage(state);
    // Rolling pictures replace the state pictures altogether, so hover and press don't change the
    // image while there are some.
    if (!m_rolling.empty())
        image = m_rolling[m_rollingAt % m_rolling.size()].get();
    CRect place = *m_rects.GetRect(1);
    // Keeps the picture at its own height, centred: one of 24 in a place of 36 takes 6 off top and
    // bottom. The lower bound of 0 stops a taller picture from enlarging the place.
    if (m_scale > 1 && image)
        place.DeflateRect(0, std::max(0, (place.Height() - static_cast<int>(image->GetHeight())) / 2));
    CDrawGraph::DrawExtrudeBitmap(dc, image, place, CRect(2, 2, 2, 2));
    if (m_button.kind == CToolBarButton::dropDown) {
        place = *m_rects.GetRect(3);
        CDrawGraph::DrawExtrudeBitmap(dc, m_dropDownImages.GetImage(state), place, CRect(2, 2, 2, 2));
    }
    if (!m_button.caption.IsEmpty()) {
        if (CFont* font = GetFont())
            dc->SelectObject(font);
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(m_captionColor.value_or(SettingsColor(lit || m_pressed ? 1009 : 1008, RGB(230, 230, 230))));
        dc->DrawText(m_button.caption, m_rects.GetRect(2), m_captionFormat);
    }
    dc->RestoreDC(saved);
}

bool ButtonInfo::Hits(CPoint point) {
    return m_rects.GetRect(1)->PtInRect(point) || m_rects.GetRect(3)->PtInRect(point);
}

void ButtonInfo::Repaint() {
    CRect area;
    area.UnionRect(m_rects.GetRect(1), m_rects.GetRect(3));
    if (m_window && !area.IsRectEmpty())
        InvalidateRect(m_window, &area, FALSE);
}

void ButtonInfo::onSelect(CPoint point) {
    const bool hits = !IsDead() && Hits(point);
    // After a click the light stays off while the pointer rests on the button. Leaving clears the
    // flag, so the next entry lights it again.
    m_hasActed &= hits;
    const bool over = hits && !m_hasActed;
    if (over == m_over)
        return;
    m_over = over;
    Repaint();
}

void ButtonInfo::onLButtonDown(CPoint point) {
    if (IsDead() || !Hits(point))
        return;
    m_pressed = true;
    Repaint();
}

void ButtonInfo::onLButtonUp(CPoint point) {
    if (!m_pressed)
        return;
    m_pressed = false;
    // A press ends wherever the button is released, but it acts only if the pointer is still over
    // it and it was neither hidden nor disabled meanwhile.
    const bool acts = !IsDead() && Hits(point);
    m_hasActed = acts;
    m_over &= !acts;
    Repaint();
    // Has to stay the last step, because the button may no longer exist when it returns.
    if (acts)
        Fire(point);
}

void ButtonInfo::reset() {
    m_hasActed = false;
    if (!m_over && !m_pressed)
        return;
    m_over = m_pressed = false;
    Repaint();
}

void ButtonInfo::setUnitEnable(bool enable) {
    if (enable == m_enabled)
        return;
    m_enabled = enable;
    // Dropped so that the button doesn't come back hovered or pressed when it is enabled again.
    if (!enable)
        m_over = m_pressed = false;
    if (m_window)
        InvalidateRect(m_window, m_rects.GetRect(1), FALSE);
}

void ButtonInfo::setUnitHide(bool hide) {
    // Invalidates nothing; the repaint is up to the owner.
    m_hidden = hide;
    if (hide)
        m_over = m_pressed = false;
}

// -1 when nothing was chosen.
int ButtonInfo::ChooseEntry() {
    CMenu menu;
    menu.CreatePopupMenu();
    // Ids start at 1 because TrackPopupMenu returns 0 when the menu is dismissed. The third entry
    // returns 3 and becomes index 2; a dismissal becomes -1.
    for (size_t i = 0; i < m_button.params.size(); ++i)
        menu.AppendMenu(MF_STRING, i + 1, MenuText(m_button.params[i]));
    CRect place = *m_rects.GetRect(3);
    CPoint at(place.left, place.bottom);
    ClientToScreen(m_window, &at);
    Facette_Menu_EnableSkin(1);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_LEFTALIGN, at.x, at.y, 0, m_window, nullptr);
    Facette_Menu_EnableSkin(0);
    return chosen - 1;
}

void ButtonInfo::Fire(CPoint point) {
    int index = 0;
    if (m_button.kind == CToolBarButton::dropDown && m_rects.GetRect(3)->PtInRect(point) && m_window) {
        // The menu runs its own message loop, in which the button can be deleted. This local weak
        // pointer can be asked afterwards without touching a member.
        const std::weak_ptr<int> life = m_life;
        index = ChooseEntry();
        if (index < 0 || life.expired())
            return;
    }
    const CToolBarButton button = m_button;
    const CString parameter = getParam(index);
    if (m_owner)
        m_owner->OnButtonEvent(this, index);

    // From here on the button may be gone.
    IMainWnd* mainWnd = MainWnd();
    if (!mainWnd)
        return;
    // Splits at the first dot: "view.zoom.in" gives the module "view" and the command "zoom.in".
    const size_t dot = text::Find(button.action.Str(), ".");
    if (dot != std::string::npos) {
        mainWnd->ExecuteMenuCommand(button.action.Left(static_cast<int>(dot)),
                                    button.action.Mid(static_cast<int>(dot) + 1), button.option);
        return;
    }
    // An action without a dot ends here, as does a button without an id; the message below is for
    // buttons that have an id and no action.
    if (!button.action.IsEmpty() || button.id.IsEmpty())
        return;
    TellWindows(LINKAGE_TOOL_BUTTON,
                {{"toolbar_id", button.id},
                 {"toolbar_option", button.option},
                 {"toolbar_name", button.name},
                 {"toolbar_module_id", button.module_id},
                 {"toolbar_url", button.url},
                 {"toolbar_type", button.type},
                 {"toolbar_wparam", parameter}},
                Delivery::Queued, "Button");
}

void ButtonInfo::SetRollingImages(const std::vector<CString>& files) {
    m_rolling.clear();
    for (const CString& file : files) {
        if (auto picture = LoadPicture(PicturePath(file)))
            m_rolling.push_back(picture);
    }
    m_rollingAt = 0;
    // One picture needs no timer. A timer that already runs is kept, and with a single picture its
    // ticks leave the index at 0.
    if (m_rolling.size() >= 2 && !m_timer && m_window) {
        // Counts on across all buttons, because SetTimer with an id already in use on a window
        // would replace that timer. With no callback the ticks arrive as WM_TIMER, which the owner
        // has to pass to OnTimer.
        static UINT_PTR last = 5000;  // owners use small numbers on the same window
        m_timer = SetTimer(m_window, last++, c_rollingInterval, nullptr);
    }
    if (m_owner)
        m_owner->OnRollingImagesChanged();
}

void ButtonInfo::OnTimer(UINT_PTR id) {
    // The owner can pass every timer id of its window; foreign ones are ignored.
    if (!m_timer || id != m_timer || m_rolling.empty())
        return;
    m_rollingAt = (m_rollingAt + 1) % m_rolling.size();
    Repaint();
}

#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "config/ToolBarButton.h"
#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/GdiObjects.h"
#include "platform/text/CString.h"

class ButtonInfo;
class CDC;
class CWnd;

// The owner of drawn buttons. It may refill or delete the button in either call.
class COnEnvent {
public:
    virtual void OnButtonEvent(ButtonInfo* button, int index) = 0;  // index: the entry of a drop-down, else 0
    virtual void OnRollingImagesChanged() {}

protected:
    ~COnEnvent() = default;
};

class PLOTBASE_API CRectStruct {
public:
    void SetBtnRect(const CRect& rect) { m_button = rect; }
    void SetCaptionRect(const CRect& rect) { m_caption = rect; }
    void SetDropDownRect(const CRect& rect) { m_dropDown = rect; }
    CRect* GetRect(int which);  // 1 button, 2 caption, 3 drop-down

private:
    CRect m_button, m_caption, m_dropDown;
};

// The pictures of a button's four states; a missing one falls back to the normal state.
class PLOTBASE_API CImageStruct {
public:
    enum State { normal, over, down, disabled };
    bool LoadImages(const CString& normal, const CString& over, const CString& down, const CString& disable,
                    const CString& tag);  // full paths; `tag` names the module in the log
    CxImage* GetImage(State state);       // null when there is none

private:
    std::shared_ptr<CxImage> m_images[4];
};

// A drawn button: the owner places, paints and feeds it.
class PLOTBASE_API ButtonInfo {
public:
    explicit ButtonInfo(CWnd* parent);
    virtual ~ButtonInfo();
    ButtonInfo(const ButtonInfo&) = delete;
    ButtonInfo& operator=(const ButtonInfo&) = delete;

    // Copies the record; may be called again at any time, also from inside the button's own event.
    void setButtonInfo(const CToolBarButton& button);
    void bindOnEvent(COnEnvent* owner) { m_owner = owner; }
    void setCaptionFormat(UINT drawTextFlags) { m_captionFormat = drawTextFlags; }
    void setCaptionColor(std::optional<COLORREF> color) { m_captionColor = color; }  // none: as on the bars
    void setScaleFactor(double factor);                 // of its letters; a picture in it keeps its size
    int getTextWidth(const CString& text);              // in these letters
    void setChosen(bool chosen) { m_chosen = chosen; }  // looks hovered all the time

    CString getID() const { return m_button.id; }
    CString getName() const { return m_button.name; }
    CString getCaption() const { return m_button.caption; }
    CString getAction() const { return m_button.action; }
    CString getParam(int index) const;
    int getStyle() const { return m_button.kind; }
    int getGroup() const { return m_button.group; }
    CRectStruct* getRectInfo() { return &m_rects; }
    CImageStruct* getImageInfo() { return &m_images; }
    unsigned getImageWidth() const;
    unsigned getImageHeight() const;
    unsigned getDropDownImageWidth() const;

    void draw(CDC* dc);
    void onSelect(CPoint point);
    void onLButtonDown(CPoint point);
    void onLButtonUp(CPoint point);
    void reset();
    void OnTimer(UINT_PTR id);
    void setUnitEnable(bool enable);
    bool getUnitEnable() const { return m_enabled; }
    void setUnitHide(bool hide);
    void setNewMsg(bool newMessage) { m_newMessage = newMessage; }  // from any thread; repaints nothing
    bool IsRollingImageButton() const { return m_button.kind == CToolBarButton::rollingImage; }
    bool IsRollingImagesEmpty() const { return m_rolling.empty(); }
    void SetRollingImages(const std::vector<CString>& files);

private:
    bool IsDead() const { return m_hidden || !m_enabled || m_button.kind == CToolBarButton::separator; }
    bool Hits(CPoint point);
    void Repaint();
    void Fire(CPoint point);
    int ChooseEntry();
    CFont* GetFont();

    HWND m_window;
    COnEnvent* m_owner = nullptr;
    CToolBarButton m_button;
    CRectStruct m_rects;
    CImageStruct m_images, m_newImages, m_dropDownImages;
    std::vector<std::shared_ptr<CxImage>> m_rolling;
    size_t m_rollingAt = 0;
    UINT_PTR m_timer = 0;
    UINT m_captionFormat = 37;  // centred, one line
    std::optional<COLORREF> m_captionColor;
    double m_scale = 1;
    CFont m_largeFont;
    bool m_enabled = true, m_hidden = false, m_over = false, m_pressed = false, m_chosen = false;
    bool m_hasActed = false;  // and the pointer still rests on it: its light would seem to name the page that is open
    std::atomic<bool> m_newMessage = false;
    std::shared_ptr<int> m_life = std::make_shared<int>();  // tells after a menu whether the button still lives
};

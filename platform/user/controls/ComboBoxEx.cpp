#include "platform/user/FieldControls.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

// Holds a combo box that it draws itself; an item's data are its two pictures.
class ComboBoxEx : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC) override {}
    void FontChanged() override { Fit(); }

private:
    LRESULT Ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(m_combo, message, wParam, lParam);
    }
    LRESULT Insert(const COMBOBOXEXITEM& item);
    void Fit();
    void DrawItem(const DRAWITEMSTRUCT& item);

    HWND m_combo = nullptr;
    HIMAGELIST m_images = nullptr;
};

LRESULT ComboBoxEx::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= CB_GETEDITSEL && message <= CB_GETCOMBOBOXINFO)
        return Ask(message, wParam, lParam);
    switch (message) {
        case WM_NCCREATE:
            ChangeStyle(WS_VSCROLL | WS_BORDER, 0);
            break;
        case WM_CREATE:
            m_combo = CreateWindow("ComboBox", "",
                                   WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS, 0, 0,
                                   Client().right, Client().bottom, m_window, nullptr, nullptr, nullptr);
            [[fallthrough]];
        case WM_SIZE:
            Fit();
            return 0;
        case WM_SETFOCUS:
            SetFocus(m_combo);
            return 0;
        case WM_ENABLE:
            return EnableWindow(m_combo, static_cast<BOOL>(wParam));
        case WM_COMMAND:
            return SendCommand(HIWORD(wParam));
        case WM_DRAWITEM:
            DrawItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
            return TRUE;
        case CBEM_INSERTITEM:
            return Insert(*reinterpret_cast<const COMBOBOXEXITEM*>(lParam));
        case CBEM_SETIMAGELIST:
            m_images = reinterpret_cast<HIMAGELIST>(lParam);
            Fit();
            return 0;
        case CBEM_GETCOMBOCONTROL:
            return reinterpret_cast<LRESULT>(m_combo);
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

LRESULT ComboBoxEx::Insert(const COMBOBOXEXITEM& item) {
    const LRESULT index = Ask(CB_INSERTSTRING, static_cast<WPARAM>(item.iItem),
                              item.mask & CBEIF_TEXT ? reinterpret_cast<LPARAM>(item.pszText) : 0);
    const int image = item.mask & CBEIF_IMAGE ? item.iImage : -1;
    Ask(CB_SETITEMDATA, static_cast<WPARAM>(index),
        MAKELPARAM(image, item.mask & CBEIF_SELECTEDIMAGE ? item.iSelectedImage : image));
    return index;
}

void ComboBoxEx::Fit() {
    if (!m_combo)
        return;
    int width = 0, height = 0;
    ImageList_GetIconSize(m_images, &width, &height);
    height = max(height, Measure(*this).LineHeight() + 3);
    Ask(CB_SETITEMHEIGHT, 0, height + 2);
    Ask(CB_SETITEMHEIGHT, static_cast<WPARAM>(-1), height);
    CRect box;
    GetWindowRect(m_combo, box);
    for (const HWND window : {m_combo, m_window})
        SetWindowPos(window, nullptr, 0, 0, Client().right, box.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ComboBoxEx::DrawItem(const DRAWITEMSTRUCT& item) {
    const LRESULT length = Ask(CB_GETLBTEXTLEN, item.itemID);
    if (length < 0)
        return;
    std::string text(static_cast<size_t>(length), 0);
    Ask(CB_GETLBTEXT, item.itemID, reinterpret_cast<LPARAM>(text.data()));
    const bool selected = item.itemState & ODS_SELECTED;
    RECT rect = item.rcItem;
    if (selected)
        FillColor(item.hDC, rect, c_hotRow);
    int width = 0, height = 0;
    ImageList_GetIconSize(m_images, &width, &height);
    ImageList_Draw(m_images, selected ? HIWORD(item.itemData) : LOWORD(item.itemData), item.hDC, rect.left + 2,
                   (rect.top + rect.bottom - height) / 2, ILD_TRANSPARENT);
    rect.left += width + 6;
    SelectObject(item.hDC, Font());
    SetTextColor(item.hDC, GetSysColor(COLOR_WINDOWTEXT));
    DrawLabel(item.hDC, text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX, IsEnabled());
}

}  // namespace
}  // namespace controls

void user::RegisterComboBoxEx() {
    controls::Register<controls::ComboBoxEx>(WC_COMBOBOXEX);
}

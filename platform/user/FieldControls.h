#pragma once

#include "platform/user/CommonControls.h"

// Small fields: an address, a key, a text with links, a combo box with pictures.

inline constexpr const char *WC_IPADDRESS = "SysIPAddress32", *HOTKEY_CLASS = "msctls_hotkey32", *WC_LINK = "SysLink",
                            *WC_COMBOBOXEX = "ComboBoxEx32";

// The first field is the highest byte. IPM_GETADDRESS answers how many fields are filled. Changes: EN_CHANGE.
constexpr UINT IPM_CLEARADDRESS = WM_USER + 100, IPM_SETADDRESS = WM_USER + 101, IPM_GETADDRESS = WM_USER + 102;

// The key in the low byte, HOTKEYF_ in the next. Changes: EN_CHANGE.
constexpr UINT HKM_SETHOTKEY = WM_USER + 1, HKM_GETHOTKEY = WM_USER + 2;
constexpr int HOTKEYF_SHIFT = 1, HOTKEYF_CONTROL = 2, HOTKEYF_ALT = 4;

// What stands between <a> and </a> is a link; NM_CLICK and NM_RETURN tell which.
struct NMLINK {
    NMHDR hdr;
    int iLink;
};

// It answers the messages of a combo box too, but items come in by CBEM_INSERTITEM.
constexpr UINT CBEM_INSERTITEM = WM_USER + 1, CBEM_SETIMAGELIST = WM_USER + 2, CBEM_GETCOMBOCONTROL = WM_USER + 6;
constexpr UINT CBEIF_TEXT = 1, CBEIF_IMAGE = 2, CBEIF_SELECTEDIMAGE = 4;
struct COMBOBOXEXITEM {
    UINT mask;
    INT_PTR iItem;  // -1: at the end
    LPSTR pszText;
    int iImage;
    int iSelectedImage;
};

#pragma once

#include <cstddef>

#include "platform/Types.h"

#define FACETTE_API extern "C" __attribute__((visibility("default")))

// The skin library. A dialog calls Facette_Init(dialog, TRUE) while it is initialised, then Facette_SubclassWindow for
// the controls that wear a named look. Functions answer 1 when done, and 0 for a window without a skin. They are called
// on the window's thread. Names of fonts, pictures and elements are those of the loaded skin.

// --- The skin as a whole ---

// Relative paths begin at the installation. Each load of a folder is paired with one UnstallFacette; the last one takes
// the skin from all windows.
FACETTE_API int Facette_LoadSkinResourceFromFolder(const char* folder);
FACETTE_API int Facette_LoadSkinResourceFromZIP(const char* path, const char* password);
// An archive among the resources of the program (see Facette_AddResource).
FACETTE_API int Facette_LoadSkinResourceFromRes(const char* type, int id, const char* password);
// Programs have no resource section here: they name their blocks. The bytes must stay.
FACETTE_API int Facette_AddResource(const char* type, int id, const void* bytes, size_t size);
FACETTE_API int UnstallFacette();
FACETTE_API int Facette_GetLastError();          // 1 element missing, 4 Facette_Init under the hook, 5 no path
FACETTE_API int Facette_EnableHookSkin(int on);  // skins the windows of this thread as they are made
FACETTE_API int Facette_RefreshAllControls();
FACETTE_API int Facette_SetHSB(int hue, int saturation, int brightness);  // -180..180, -100..100, -100..100
FACETTE_API int Facette_SetBitmapHSB(HBITMAP bitmap, COLORREF key);
FACETTE_API COLORREF Facette_SetColorHSB(COLORREF color);
// Hears the notices of drawn items that reach a frame.
FACETTE_API int Facette_SetMsgCallbackFunction(LRESULT (*callback)(HWND, UINT, WPARAM, LPARAM));

constexpr UINT WM_SKIN_NCPAINTED = 0x7401;    // a frame or border was painted, with the numbers of its WM_NCPAINT
constexpr UINT WM_SKIN_CLICK = 0x18B4;        // on a drawn item: wParam the window, lParam the item's id as text
constexpr UINT WM_SKIN_ITEMCLICK = 0x18B5;    // the same in a list: wParam the id, lParam tells the row
constexpr UINT WM_SKIN_PAINTCLIENT = 0x18B6;  // a frame has painted its picture into the context wParam
constexpr UINT WM_SKIN_SPINCLICK = 0x18B7;    // the right-hand part of the button wParam

// --- Windows ---

FACETTE_API int Facette_Init(HWND window, int withChildren);  // children get the element named like their id
FACETTE_API int Facette_SubclassWindow(HWND window, const char* skinName);
FACETTE_API int Facette_SubclassWindowEx(HWND window, int typeCode, const char* skinName);
FACETTE_API int Facette_SubclassFrameEx(HWND window, const char* skinName);  // a frame without caption
FACETTE_API int Facette_UnsubclassWindow(HWND window);
FACETTE_API int Facette_UpdateChildControlSkin(HWND window);
FACETTE_API int Facette_SetScrollBarSkin(HWND window, HBITMAP sheet);
FACETTE_API int Facette_EnableAero(HWND window, int on);
FACETTE_API int Facette_SetAeroAttribute(HWND window, int borderAlpha, int opacity, int fade, int size, int red,
                                         int green, int blue);
FACETTE_API int Facette_EnableTitleMenuBar(HWND window, int on);
FACETTE_API int Facette_SetFrameEnableSkin(HWND window, int exclude);
FACETTE_API int Facette_SetFrameTitleText(HWND window, const char* text);
FACETTE_API int Facette_SetLayoutMainFrame(HWND window);
FACETTE_API int Facette_SetLayoutWindowPos(HWND window, int left, int top, int right, int bottom);
FACETTE_API int Facette_RemoveLayoutPos(HWND window);

// --- Single controls ---

FACETTE_API int Facette_Button_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_Button_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Check_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_Check_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Radio_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_Radio_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_GroupBox_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_GroupBox_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_TabCtrl_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_TabCtrl_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Static_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_Static_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Edit_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_Edit_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_ComboBox_SetFont(HWND window, const char* fontName, int redraw);
FACETTE_API int Facette_ComboBox_SetFontEx(HWND window, HFONT font, int redraw);
FACETTE_API int Facette_Button_SetCursor(HWND window, HCURSOR cursor);
FACETTE_API int Facette_Button_SetToolTipText(HWND window, const char* text);
FACETTE_API int Facette_Check_SetCursor(HWND window, HCURSOR cursor);
FACETTE_API int Facette_Check_SetToolTipText(HWND window, const char* text);
FACETTE_API int Facette_Radio_SetCursor(HWND window, HCURSOR cursor);
FACETTE_API int Facette_Radio_SetToolTipText(HWND window, const char* text);
FACETTE_API int Facette_Static_SetCursor(HWND window, HCURSOR cursor);
FACETTE_API int Facette_Static_SetToolTipText(HWND window, const char* text);
FACETTE_API int Facette_Static_SetTextColor(HWND window, COLORREF color, int redraw);
FACETTE_API int Facette_Edit_SetTextColor(HWND window, COLORREF color, int redraw);
FACETTE_API int Facette_GroupBox_SetTextColor(HWND window, COLORREF color, int redraw);
FACETTE_API int Facette_ComboBox_SetTextColor(HWND window, COLORREF color);
FACETTE_API int Facette_Edit_SetBackgroundColor(HWND window, COLORREF enabled, COLORREF disabled, int redraw);
FACETTE_API int Facette_Button_EnableLockState(HWND window, int lock);
FACETTE_API int Facette_GroupBox_SetBorderColor(HWND window, COLORREF color, int redraw);
FACETTE_API int Facette_GroupBox_SetRoundRgn(HWND window, int corner, int redraw);
FACETTE_API int Facette_GroupBox_SetTitleText(HWND window, const char* text);
FACETTE_API int Facette_GroupBox_SetLogoImage(HWND window, const char* picture, int redraw);
FACETTE_API int Facette_GroupBox_SetLogoImageEx(HWND window, const char* path, int redraw);
FACETTE_API int Facette_TabCtrl_SetItemImage(HWND window, int tab, const char* picture, int redraw);
FACETTE_API int Facette_TabCtrl_SetItemImageEx(HWND window, int tab, const char* path, int redraw);

// --- Menus ---

FACETTE_API int Facette_Menu_EnableSkin(int enable);  // for the pop-up menus that this thread shows from then on
FACETTE_API int Facette_Menu_SetCurrentSkin(const char* skinName);
FACETTE_API int Facette_Menu_SetItemImage(const char* itemName, const char* pictureOrPath, int fromSkin);
FACETTE_API int Facette_Menu_RemoveItem(const char* itemName);
FACETTE_API int Facette_Menu_GetImageItemCount();

// --- Drawing with the skin ---

FACETTE_API int Facette_UI_DrawBack(HWND window, HDC dc, int x, int y, int width, int height, int alpha);
FACETTE_API int Facette_UI_StretchBlt(const char* picture, HDC dc, int x, int y, int width, int height);
FACETTE_API int Facette_UI_StretchBltEx(const char* pictureOrPath, HDC dc, int x, int y, int width, int height);
FACETTE_API HBITMAP Facette_UI_GetBitmapHandle(const char* picture);     // stays the skin's
FACETTE_API HFONT Facette_UI_GetFont(const char* fontName);              // stays the skin's
FACETTE_API int Facette_UI_GetResourceItem(int kind, const char* name);  // 0 font, 1 colour, 2 cursor, 3 picture
FACETTE_API int Facette_UI_DeleteImageItem(const char* picture);

// --- The drawn items of a window ---

FACETTE_API int Facette_DirectUI_SetSubItemValue(HWND window, const char* id, const char* value, int redraw);
FACETTE_API int Facette_DirectUI_SetSubItemImage(HWND window, const char* id, const char* path, int redraw);
FACETTE_API int Facette_DirectUI_SetSubItemVisible(HWND window, const char* id, int visible, int redraw);
FACETTE_API int Facette_DirectUI_SetSubItemPlayAnimate(HWND window, const char* id, int play);
FACETTE_API int Facette_DirectUI_SetEventItemSubItemValue(HWND window, const char* eventItem, const char* id,
                                                          const char* value, int redraw);
FACETTE_API int Facette_DirectUI_SetEventItemSubItemImage(HWND window, const char* eventItem, const char* id,
                                                          const char* path, int redraw);
FACETTE_API int Facette_DirectUI_SetEventItemSubItemVisible(HWND window, const char* eventItem, const char* id,
                                                            int visible, int redraw);
FACETTE_API int Facette_DirectUI_SetEventItemSubItemPlayAnimate(HWND window, const char* eventItem, const char* id,
                                                                int play);
FACETTE_API int Facette_DirectUI_SetDrawItemSubItemValue(HWND window, const char* drawItem, const char* id,
                                                         const char* value, int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemSubItemImage(HWND window, const char* drawItem, const char* id,
                                                         const char* path, int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemSubItemVisible(HWND window, const char* drawItem, const char* id,
                                                           int visible, int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemSubItemPlayAnimate(HWND window, const char* drawItem, const char* id,
                                                               int play);
FACETTE_API int Facette_DirectUI_SetDrawItemEventItemSubItemValue(HWND window, const char* drawItem,
                                                                  const char* eventItem, const char* id,
                                                                  const char* value, int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemEventItemSubItemImage(HWND window, const char* drawItem,
                                                                  const char* eventItem, const char* id,
                                                                  const char* path, int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemEventItemSubItemVisible(HWND window, const char* drawItem,
                                                                    const char* eventItem, const char* id, int visible,
                                                                    int redraw);
FACETTE_API int Facette_DirectUI_SetDrawItemEventItemSubItemPlayAnimate(HWND window, const char* drawItem,
                                                                        const char* eventItem, const char* id,
                                                                        int play);

// --- Items of list boxes, list views, trees and headers ---

// The same twelve functions for each; only the way to name an item differs.
#define FACETTE_ITEM_FUNCTIONS(Kind, ...)                                                                             \
    FACETTE_API int Facette_##Kind##_CreateItemProgressCtrl(HWND window, __VA_ARGS__, int x, int y, int width,        \
                                                            int height, const char* skinName, int redraw);            \
    FACETTE_API int Facette_##Kind##_GetItemProgressPos(HWND window, __VA_ARGS__);                                    \
    FACETTE_API int Facette_##Kind##_SetItemProgressPos(HWND window, __VA_ARGS__, int position, int redraw);          \
    FACETTE_API int Facette_##Kind##_SetItemProgressRange(HWND window, __VA_ARGS__, int minimum, int maximum,         \
                                                          int redraw);                                                \
    FACETTE_API int Facette_##Kind##_SetItemProgressCtrlVisible(HWND window, __VA_ARGS__, int visible, int redraw);   \
    FACETTE_API int Facette_##Kind##_SetDrawItemSkin(HWND window, __VA_ARGS__, const char* drawItem, int redraw);     \
    FACETTE_API int Facette_##Kind##_SetDrawItemSubItemValue(HWND window, __VA_ARGS__, const char* id,                \
                                                             const char* value, int redraw);                          \
    FACETTE_API int Facette_##Kind##_SetDrawItemSubItemImage(HWND window, __VA_ARGS__, const char* id,                \
                                                             const char* path, int redraw);                           \
    FACETTE_API int Facette_##Kind##_SetDrawItemSubItemVisible(HWND window, __VA_ARGS__, const char* id, int visible, \
                                                               int redraw);                                           \
    FACETTE_API int Facette_##Kind##_SetDrawItemEventItemValue(HWND window, __VA_ARGS__, const char* eventItem,       \
                                                               const char* id, const char* value, int redraw);        \
    FACETTE_API int Facette_##Kind##_SetDrawItemEventItemImage(HWND window, __VA_ARGS__, const char* eventItem,       \
                                                               const char* id, const char* path, int redraw);         \
    FACETTE_API int Facette_##Kind##_SetDrawItemEventItemVisible(HWND window, __VA_ARGS__, const char* eventItem,     \
                                                                 const char* id, int visible, int redraw)

FACETTE_ITEM_FUNCTIONS(ListBox, int item);
FACETTE_ITEM_FUNCTIONS(ListCtrl, int item, int column);
FACETTE_ITEM_FUNCTIONS(TreeCtrl, void* item);
FACETTE_ITEM_FUNCTIONS(HeaderCtrl, int item);
#undef FACETTE_ITEM_FUNCTIONS

FACETTE_API int Facette_ListBox_SetImageList(HWND window, HIMAGELIST images);
FACETTE_API int Facette_ListBox_SetImageListIndex(HWND window, int item, int image, int redraw);
FACETTE_API int Facette_ListCtrl_SetImageList(HWND window, HIMAGELIST images);
FACETTE_API int Facette_ListCtrl_SetImageListIndex(HWND window, int item, int column, int image, int redraw);
FACETTE_API int Facette_TreeCtrl_SetImageList(HWND window, HIMAGELIST images);
FACETTE_API int Facette_TreeCtrl_SetImageListIndex(HWND window, void* item, int image, int redraw);
FACETTE_API int Facette_ListBox_SetBackTransparent(HWND window, int transparent, int redraw);
FACETTE_API int Facette_TreeCtrl_SetBackTransparent(HWND window, int transparent, int redraw);
FACETTE_API int Facette_ListBox_SetItemHeight(HWND window, int height, int redraw);

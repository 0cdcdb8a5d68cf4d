// The exported functions for the skin as a whole, for windows, for menus and for drawing.
#include "skin/engine/Exports.h"

#include <map>
#include <mutex>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "skin/Facette.h"
#include "skin/engine/Bars.h"
#include "skin/engine/Dispatch.h"
#include "skin/engine/Frame.h"
#include "skin/engine/Ground.h"
#include "skin/engine/Manager.h"
#include "skin/engine/Menus.h"
#include "skin/theme/Sources.h"

using namespace skin;

namespace {

std::mutex g_lock;
std::map<std::pair<std::string, int>, std::string_view> g_blocks;

std::pair<std::string, int> BlockKey(const char* type, int id) {
    return {IS_INTRESOURCE(type) ? "#" + std::to_string(reinterpret_cast<uintptr_t>(type)) : type, LOWORD(id)};
}

int LoadPath(const std::string& path, const std::function<std::optional<Theme>()>& read) {
    if (!path.empty())
        return LoadSkin(paths::FromNative(paths::Native(path)), read);
    SetLastSkinError(ERROR_NO_PATH);
    return LoadSkin({}, [] { return std::nullopt; });
}

template <class Change>
int ChangeShadow(HWND window, Change change) {
    return StyleOf(window) & WS_CAPTION && ChangeSkin<CSkinWndSB>(window, FALSE, change);
}

}  // namespace

int Facette_LoadSkinResourceFromFolder(const char* folder) {
    return LoadPath(Text(folder), [&] { return LoadFromFolder(folder); });
}

int Facette_LoadSkinResourceFromZIP(const char* path, const char* password) {
    return LoadPath(Text(path), [&] { return LoadFromArchive(files::Read(path), Text(password)); });
}

int Facette_LoadSkinResourceFromRes(const char* type, int id, const char* password) {
    return LoadSkin({}, [&] {
        const std::lock_guard guard(g_lock);
        return LoadFromArchive(g_blocks[BlockKey(type, id)], Text(password));
    });
}

int Facette_AddResource(const char* type, int id, const void* bytes, size_t size) {
    const std::lock_guard guard(g_lock);
    g_blocks[BlockKey(type, id)] = {static_cast<const char*>(bytes), size};
    return 1;
}

int UnstallFacette() {
    ReleaseSkin();
    return 1;
}

int Facette_GetLastError() {
    return LastSkinError();
}

int Facette_EnableHookSkin(int on) {
    return EnableHook(on);
}

int Facette_RefreshAllControls() {
    RefreshAllControls();
    return 1;
}

int Facette_SetHSB(int hue, int saturation, int brightness) {
    SetHsb(Hsb::FromDegrees(hue, saturation, brightness));
    for (const HWND window : CSkinBase::AllWindows())
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
    return 1;
}

int Facette_SetBitmapHSB(HBITMAP bitmap, COLORREF key) {
    return AdjustBitmapHSB(bitmap, key);
}

COLORREF Facette_SetColorHSB(COLORREF color) {
    return AdjustColorHSB(color, CLR_INVALID);
}

int Facette_SetMsgCallbackFunction(MessageCallback callback) {
    SetMessageCallback(callback);
    return 1;
}

int Facette_Init(HWND window, int withChildren) {
    if (IsHookOn()) {
        SetLastSkinError(ERROR_HOOK_IS_ON);
        return 0;
    }
    SubclassByClassName(window, {});
    if (withChildren)
        SubclassChildren(window);
    return 1;
}

int Facette_SubclassWindow(HWND window, const char* skinName) {
    return SubclassByClassName(window, Text(skinName));
}

int Facette_SubclassWindowEx(HWND window, int typeCode, const char* skinName) {
    const bool byId = Text(skinName).empty() && typeCode != TYPE_SCROLL_BAR;
    return typeCode >= TYPE_FRAME &&
           SubclassByType(window, typeCode, byId ? std::to_string(GetDlgCtrlID(window)) : Text(skinName));
}

int Facette_SubclassFrameEx(HWND window, const char* skinName) {
    return SubclassByType(window, TYPE_FRAME_WITHOUT_CAPTION, Text(skinName));
}

int Facette_UnsubclassWindow(HWND window) {
    SetOwnBarSheet(window, {});
    int isDone = 0;
    CallOnThreadOf(window, [&] { isDone = ChangeSkin(window, FALSE, [](CSkinBase& skin) { skin.Leave(); }); });
    return isDone;
}

int Facette_UpdateChildControlSkin(HWND window) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        InvalidateRect(child, nullptr, FALSE);
    return 1;
}

int Facette_SetScrollBarSkin(HWND window, HBITMAP sheet) {
    CxImage image;
    if (!IsWindow(window) || !image.CreateFromHBITMAP(sheet))
        return 0;
    SetOwnBarSheet(window, Picture(image));
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);
    return 1;
}

int Facette_EnableAero(HWND window, int on) {
    return ChangeShadow(window, [&](CSkinWndSB& frame) {
        if (frame.HasPicture())
            frame.Shadow().Enable(on);
        return frame.HasPicture();
    });
}

// The border itself stays opaque: it is a part of the frame's own window.
int Facette_SetAeroAttribute(HWND window, int, int opacity, int fade, int size, int red, int green, int blue) {
    return ChangeShadow(window, [&](CSkinWndSB& frame) {
        const FrameShadow::Settings& now = frame.Shadow().Current();
        frame.Shadow().Change({opacity > 0 ? min(opacity, 255) : now.opacity, fade > 0 ? fade : now.fade,
                               size > 0 && size < 20 ? size : now.size, RGB(red, green, blue)});
        if (frame.HasPicture())
            frame.Shadow().Enable(true);
    });
}

int Facette_EnableTitleMenuBar(HWND window, int on) {
    return ChangeSkin<CSkinWndSB>(window, TRUE, [&](CSkinWndSB& frame) {
        frame.Element().Set("titleMenuBar", on ? "true" : "false");
        FrameChanged(window);
    });
}

int Facette_SetFrameEnableSkin(HWND window, int exclude) {
    ExcludeFrame(window, exclude);
    return 1;
}

int Facette_SetFrameTitleText(HWND window, const char* text) {
    return ChangeSkin<CSkinWndSB>(window, FALSE, [&](CSkinWndSB& frame) { frame.SetTitleText(Text(text)); });
}

int Facette_SetLayoutMainFrame(HWND window) {
    return ChangeSkin<CSkinWndSB>(window, FALSE, [](CSkinWndSB& frame) { frame.LayoutChildren(); });
}

// A window without a skin gets an object that only keeps its place.
int Facette_SetLayoutWindowPos(HWND window, int left, int top, int right, int bottom) {
    bool hadSkin = false;
    CallOnThreadOf(window, [&] {
        CSkinBase* skin = CSkinBase::Of(window);
        hadSkin = skin;
        if (!skin)
            skin = new CSkinBase(window);
        Layout& layout = skin->Element().layout;
        layout = {left, right, top, bottom, layout.width, layout.height};
        layout.isPrograms = layout.MovesWindow() || skin->Element().kind.empty();  // to a look, zeros are no place
        skin->ApplyLayout();
    });
    return hadSkin;
}

int Facette_RemoveLayoutPos(HWND window) {
    return ChangeSkin(window, FALSE, [](CSkinBase& skin) {
        skin.Element().layout = {};
        if (skin.Element().kind.empty())
            skin.Leave();
    });
}

int Facette_Menu_EnableSkin(int enable) {
    return EnableMenuSkin(enable);
}

int Facette_Menu_SetCurrentSkin(const char* skinName) {
    if (SetCurrentMenuSkin(Text(skinName)))
        return 1;
    SetLastSkinError(ERROR_ELEMENT_MISSING);
    return 0;
}

int Facette_Menu_SetItemImage(const char* itemName, const char* pictureOrPath, int fromSkin) {
    if (!fromSkin)
        Resources().AddImageFile(Text(pictureOrPath));
    return Resources().AddMenuImage(Text(itemName), Text(pictureOrPath));
}

int Facette_Menu_RemoveItem(const char* itemName) {
    return Resources().RemoveMenuImage(Text(itemName));
}

int Facette_Menu_GetImageItemCount() {
    return Resources().CountMenuImages();
}

int Facette_UI_DrawBack(HWND window, HDC dc, int x, int y, int width, int height, int alpha) {
    PaintGround(window, dc, {x, y, x + width, y + height}, alpha);
    return GroundColor(window).has_value();
}

int Facette_UI_StretchBlt(const char* name, HDC dc, int x, int y, int width, int height) {
    const Picture picture = Resources().GetImage(Text(name));
    picture.DrawStretch(dc, {x, y, x + width, y + height});
    return static_cast<bool>(picture);
}

int Facette_UI_StretchBltEx(const char* pictureOrPath, HDC dc, int x, int y, int width, int height) {
    return Facette_UI_StretchBlt(pictureOrPath, dc, x, y, width, height) ||
           CxImage(Text(pictureOrPath).c_str(), CXIMAGE_FORMAT_UNKNOWN).Draw(dc, {x, y, x + width, y + height});
}

HBITMAP Facette_UI_GetBitmapHandle(const char* picture) {
    const ImagePtr image = Resources().FindImage(Text(picture));
    return image ? image->Bitmap() : nullptr;
}

HFONT Facette_UI_GetFont(const char* fontName) {
    return Resources().GetFont(Text(fontName));
}

int Facette_UI_GetResourceItem(int kind, const char* name) {
    const CSkinResourceManager& store = Resources();
    return (kind == 0 && store.GetFont(Text(name))) || (kind == 1 && store.GetColor(Text(name))) ||
           (kind == 2 && store.GetCursor(Text(name))) || (kind == 3 && store.FindImage(Text(name)));
}

int Facette_UI_DeleteImageItem(const char* picture) {
    return Resources().DeleteImageItem(Text(picture));
}

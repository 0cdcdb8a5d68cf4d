/*
 * Declares the drawing interface of the program: contexts, the objects selected into them, and the
 * calls that draw with both. A caller gets a context, selects pens, brushes, fonts or bitmaps,
 * sets colours and modes, and then draws with little more than the handle and coordinates, because
 * the rest is state kept in the context. That state lasts from call to call, so code that borrows
 * a context puts back what it changed, one value at a time or with SaveDC and RestoreDC. Objects
 * travel as handles, and what a caller creates it also deletes, after selecting it out of the
 * context. The end of the header binds a second set of names to the same functions.
 */
#pragma once

#include "platform/Types.h"
#include "platform/gdi/Records.h"

// Drawing on device contexts, by the usual names. Rectangles end before their right and bottom edge, lines before
// their last point. Texts are GBK; a length of -1 means up to the zero. Every thread draws on contexts of its own;
// a dead handle makes a call fail and harms nothing.

// --- Contexts ------------------------------------------------------------------------------------------------------

HDC CreateCompatibleDC(HDC like);
// "DISPLAY": a context on the screen's measures without a picture. "WINSPOOL" and a name: see gdi/Printing.h.
HDC CreateDC(LPCSTR driver, LPCSTR device, LPCSTR port, const void* settings);
HDC CreateIC(LPCSTR driver, LPCSTR device, LPCSTR port, const void* settings);
BOOL DeleteDC(HDC dc);
// The answer is the number to hand to RestoreDC; RestoreDC(dc, -1) undoes the latest save without
// it. Saves nest, so going back to an earlier one also gives up those made after it.
int SaveDC(HDC dc);
BOOL RestoreDC(HDC dc, int saved);  // negative: counted from the last one
int GetDeviceCaps(HDC dc, int index);
DWORD GetObjectType(HGDIOBJ object);

// Answers the object selected before. A region becomes the clip and the answer is its kind.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
// Select the former object back first: a context should not be left with a deleted object in it.
BOOL DeleteObject(HGDIOBJ object);
// Records of varying length take two calls, one without a record for the size and one to fill it.
int GetObject(HGDIOBJ object, int size, void* record);  // without a record: the size it needs
// Stock objects are shared and not the caller's to delete.
HGDIOBJ GetStockObject(int index);
HGDIOBJ GetCurrentObject(HDC dc, UINT type);

// A COLORREF has red in its lowest byte, then green, then blue: pure red is 0x0000FF, pure blue
// 0xFF0000. By GDI custom the setters of colours and modes answer the former value, which is what
// a caller needs to put it back.
COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF color);
COLORREF GetBkColor(HDC dc);
// Takes effect through the stock DC_PEN, as SetDCBrushColor does through DC_BRUSH; other pens keep
// the colour they were made with.
COLORREF SetDCPenColor(HDC dc, COLORREF color);
COLORREF SetDCBrushColor(HDC dc, COLORREF color);
int SetBkMode(HDC dc, int mode);
int GetBkMode(HDC dc);
int SetROP2(HDC dc, int mode);
int GetROP2(HDC dc);
int SetStretchBltMode(HDC dc, int mode);
int GetStretchBltMode(HDC dc);
int SetPolyFillMode(HDC dc, int mode);
int GetPolyFillMode(HDC dc);
int SetArcDirection(HDC dc, int direction);
int GetArcDirection(HDC dc);
UINT SetTextAlign(HDC dc, UINT align);
UINT GetTextAlign(HDC dc);
int SetTextCharacterExtra(HDC dc, int extra);
int GetTextCharacterExtra(HDC dc);
// `extra` is the total to be shared out among `breaks` spaces, not the amount for each: 12 over 4
// breaks widens each space by 3.
BOOL SetTextJustification(HDC dc, int extra, int breaks);
DWORD SetLayout(HDC dc, DWORD layout);
DWORD GetLayout(HDC dc);

// Units are pixels; with MM_ANISOTROPIC the window extent is stretched over the viewport extent, both positive.
int SetMapMode(HDC dc, int mode);
// With MM_ANISOTROPIC, a window extent of 100 over a viewport extent of 200 doubles everything:
// with both origins at 0, a logical x of 10 lands on pixel 20.
int GetMapMode(HDC dc);
int SetGraphicsMode(HDC dc, int mode);
int GetGraphicsMode(HDC dc);
BOOL SetWorldTransform(HDC dc, const XFORM* transform);  // moves only
// The viewport origin is in device units, the window origin in logical ones, and they work in
// opposite directions: raising the viewport origin moves the drawing right and down, raising the
// window origin moves it left and up.
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* old);
BOOL OffsetViewportOrgEx(HDC dc, int x, int y, POINT* old);
BOOL GetViewportOrgEx(HDC dc, POINT* point);
BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* old);
BOOL OffsetWindowOrgEx(HDC dc, int x, int y, POINT* old);
BOOL GetWindowOrgEx(HDC dc, POINT* point);
BOOL SetViewportExtEx(HDC dc, int x, int y, SIZE* old);
BOOL GetViewportExtEx(HDC dc, SIZE* size);
BOOL SetWindowExtEx(HDC dc, int x, int y, SIZE* old);
BOOL GetWindowExtEx(HDC dc, SIZE* size);
BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* old);
BOOL GetBrushOrgEx(HDC dc, POINT* point);
// Converts the points in place, from device to logical units; LPtoDP goes the other way. A RECT
// can be passed as two points.
BOOL DPtoLP(HDC dc, POINT* points, int count);
BOOL LPtoDP(HDC dc, POINT* points, int count);

// --- Pens and brushes ----------------------------------------------------------------------------------------------

HPEN CreatePen(int style, int width, COLORREF color);  // an unknown style draws solid, a width of 0 one pixel
HPEN CreatePenIndirect(const LOGPEN* pen);
HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD count, const DWORD* lengths);
HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreateHatchBrush(int style, COLORREF color);
// The pattern comes from the bitmap, while its place on the surface follows the brush origin;
// neighbouring areas painted with different origins show a seam.
HBRUSH CreatePatternBrush(HBITMAP bitmap);
HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);

// --- Lines and shapes ----------------------------------------------------------------------------------------------

BOOL MoveToEx(HDC dc, int x, int y, POINT* old);
// Starts at the current position and moves it to the given point, which itself stays undrawn. A
// chain of calls therefore leaves just its very last pixel open.
BOOL LineTo(HDC dc, int x, int y);
BOOL GetCurrentPositionEx(HDC dc, POINT* point);
BOOL Polyline(HDC dc, const POINT* points, int count);
// Begins at the current position and leaves it at the last point, whereas Polyline neither uses
// nor moves it.
BOOL PolylineTo(HDC dc, const POINT* points, DWORD count);
// `counts` holds the number of points of each line and `points` all of them in a row: counts of 2
// and 3 need 5 points.
BOOL PolyPolyline(HDC dc, const POINT* points, const DWORD* counts, DWORD polylines);
// One starting point and three more for each curve, so two curves take 7 points. PolyBezierTo
// starts from the current position and takes 6.
BOOL PolyBezier(HDC dc, const POINT* points, DWORD count);
BOOL PolyBezierTo(HDC dc, const POINT* points, DWORD count);
// Closes the figure by itself, so the first point need not be repeated at the end.
BOOL Polygon(HDC dc, const POINT* points, int count);
BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons);
// Outlined with the pen and filled with the brush of the context. From 0 to 10 it covers the
// pixels 0 to 9.
BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int ellipseWidth, int ellipseHeight);
BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);
// From the first point's direction to the second's, counter-clockwise unless SetArcDirection says otherwise.
BOOL Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
// Unlike Arc, draws a line from the current position to the start of the arc and moves the
// position to its end.
BOOL ArcTo(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
BOOL Pie(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
BOOL Chord(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color);
BOOL SetPixelV(HDC dc, int x, int y, COLORREF color);
// CLR_INVALID has all bits set, while a real colour leaves the top byte zero, so the two cannot be
// confused.
COLORREF GetPixel(HDC dc, int x, int y);  // CLR_INVALID outside the clip
BOOL FloodFill(HDC dc, int x, int y, COLORREF border);
// `type` decides what `color` means: the border at which filling stops, or the surface colour that
// is to be replaced.
BOOL ExtFloodFill(HDC dc, int x, int y, COLORREF color, UINT type);

// The brush may also be a system colour's number + 1, as in window classes.
int FillRect(HDC dc, const RECT* rect, HBRUSH brush);
// Takes the frame from a brush, not from the selected pen.
int FrameRect(HDC dc, const RECT* rect, HBRUSH brush);
// Inverting twice restores the picture, so the same call draws and removes a mark; the same holds
// for DrawFocusRect.
BOOL InvertRect(HDC dc, const RECT* rect);
BOOL DrawFocusRect(HDC dc, const RECT* rect);
// The rectangle is not const because the flags can ask for it to be shrunk to what is left inside
// the edge.
BOOL DrawEdge(HDC dc, RECT* rect, UINT edge, UINT flags);
BOOL DrawFrameControl(HDC dc, RECT* rect, UINT type, UINT state);
BOOL DrawState(HDC dc, HBRUSH brush, DRAWSTATEPROC draw, LPARAM data, WPARAM length, int x, int y, int width,
               int height, UINT flags);
// The mesh is untyped because `mode` decides its records: two vertex numbers for a rectangle,
// three for a triangle. Vertex colours have 16 bits a channel, so a full 8-bit 255 is written as
// 0xFF00.
BOOL GradientFill(HDC dc, TRIVERTEX* vertices, ULONG vertexCount, void* mesh, ULONG meshCount, ULONG mode);

// --- Regions, clip and paths ---------------------------------------------------------------------------------------

HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(const RECT* rect);
HRGN CreateEllipticRgn(int left, int top, int right, int bottom);
HRGN CreateEllipticRgnIndirect(const RECT* rect);
HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int ellipseWidth, int ellipseHeight);
HRGN CreatePolygonRgn(const POINT* points, int count, int mode);
HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int mode);
HRGN ExtCreateRegion(const XFORM* transform, DWORD size, const RGNDATA* data);
DWORD GetRegionData(HRGN region, DWORD size, RGNDATA* data);
// `result` must be a region that exists already; the answer is a kind, not a handle. An empty
// result has a kind of its own, NULLREGION, which differs from the 0 of an error.
int CombineRgn(HRGN result, HRGN a, HRGN b, int mode);
int OffsetRgn(HRGN region, int x, int y);
BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom);
BOOL EqualRgn(HRGN a, HRGN b);
int GetRgnBox(HRGN region, RECT* box);
BOOL PtInRegion(HRGN region, int x, int y);
BOOL RectInRegion(HRGN region, const RECT* rect);
BOOL FillRgn(HDC dc, HRGN region, HBRUSH brush);
BOOL FrameRgn(HDC dc, HRGN region, HBRUSH brush, int width, int height);
BOOL PaintRgn(HDC dc, HRGN region);
BOOL InvertRgn(HDC dc, HRGN region);

int SelectClipRgn(HDC dc, HRGN region);  // null: no clip
int ExtSelectClipRgn(HDC dc, HRGN region, int mode);
// Can only narrow the clip. To widen it again, set another region or restore a saved state.
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int OffsetClipRgn(HDC dc, int x, int y);
// Test the answer for 1: the -1 of an error would also pass as true.
int GetClipRgn(HDC dc, HRGN region);  // 1 with a clip, 0 without, -1 on an error
int GetRandomRgn(HDC dc, HRGN region, int which);
int GetClipBox(HDC dc, RECT* box);
BOOL PtVisible(HDC dc, int x, int y);
BOOL RectVisible(HDC dc, const RECT* rect);

// Until EndPath, lines and shapes are collected instead of drawn. Stroking, filling or converting
// the path then uses it up, so StrokeAndFillPath is needed to get both from one path.
BOOL BeginPath(HDC dc);
BOOL EndPath(HDC dc);
BOOL AbortPath(HDC dc);
BOOL CloseFigure(HDC dc);
BOOL SelectClipPath(HDC dc, int mode);
BOOL StrokePath(HDC dc);
BOOL FillPath(HDC dc);
BOOL StrokeAndFillPath(HDC dc);
HRGN PathToRegion(HDC dc);

// --- Bitmaps -------------------------------------------------------------------------------------------------------

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
HBITMAP CreateBitmapIndirect(const BITMAP* bitmap);
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// `bits` receives a pointer to the pixels inside the bitmap, which is good only as long as the
// bitmap lives. Rows are padded to 4 bytes: 5 pixels of 24 bits take 16 bytes, not 15. A negative
// height in the header puts the top row first.
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section, DWORD offset);
HBITMAP CreateDIBitmap(HDC dc, const BITMAPINFOHEADER* header, DWORD init, const void* bits, const BITMAPINFO* info,
                       UINT usage);
// Without bits: fills the header only.
int GetDIBits(HDC dc, HBITMAP bitmap, UINT start, UINT lines, void* bits, BITMAPINFO* info, UINT usage);
int SetDIBits(HDC dc, HBITMAP bitmap, UINT start, UINT lines, const void* bits, const BITMAPINFO* info, UINT usage);
int SetDIBitsToDevice(HDC dc, int x, int y, DWORD width, DWORD height, int sourceX, int sourceY, UINT start, UINT lines,
                      const void* bits, const BITMAPINFO* info, UINT usage);
int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO* info, UINT usage, DWORD operation);
LONG GetBitmapBits(HBITMAP bitmap, LONG size, void* bits);
LONG SetBitmapBits(HBITMAP bitmap, DWORD size, const void* bits);
UINT GetDIBColorTable(HDC dc, UINT start, UINT count, RGBQUAD* colors);
// RGBQUAD starts with blue, COLORREF with red, so one cannot simply be copied over the other.
UINT SetDIBColorTable(HDC dc, UINT start, UINT count, const RGBQUAD* colors);

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD operation);
// There is no source, so `operation` may combine just the brush and what is on the surface.
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);
BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD operation);
BOOL MaskBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, HBITMAP mask, int maskX,
             int maskY, DWORD operation);
BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, UINT transparent);
// With per-pixel alpha the source colours must be multiplied by their alpha beforehand: half
// transparent white is 128 in all four channels.
BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, BLENDFUNCTION blend);

// --- Fonts and text ------------------------------------------------------------------------------------------------

HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                 DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision, DWORD quality,
                 DWORD pitchAndFamily, LPCSTR face);
// FontObject::Key picks the glyphs by height, width, weight, italic and face alone; character set,
// quality and pitch have no say in it.
HFONT CreateFontIndirect(const LOGFONT* font);
BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics);
int GetTextFace(HDC dc, int size, LPSTR face);
// `length` counts bytes, so a Chinese character adds 2 to it.
BOOL GetTextExtentPoint32(HDC dc, LPCSTR text, int length, SIZE* size);
BOOL GetTextExtentPoint(HDC dc, LPCSTR text, int length, SIZE* size);
// How many bytes fit into `width`, never half a character; `widths` takes the width up to each byte.
BOOL GetTextExtentExPoint(HDC dc, LPCSTR text, int length, int width, int* fit, int* widths, SIZE* size);
// `last` is included: '0' to '9' fills ten widths.
BOOL GetCharWidth32(HDC dc, UINT first, UINT last, int* widths);
BOOL GetCharWidth(HDC dc, UINT first, UINT last, int* widths);
BOOL TextOut(HDC dc, int x, int y, LPCSTR text, int length);
BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, LPCSTR text, UINT length, const int* widths);
LONG TabbedTextOut(HDC dc, int x, int y, LPCSTR text, int length, int tabCount, const int* tabs, int tabOrigin);
// Width in the low word, height in the high word, as is usual for this call.
DWORD GetTabbedTextExtent(HDC dc, LPCSTR text, int length, int tabCount, const int* tabs);
int DrawText(HDC dc, LPCSTR text, int length, RECT* rect, UINT format);
// The text is not const, since the format can ask for the shortened text to be written back;
// DrawText takes a constant one.
int DrawTextEx(HDC dc, LPSTR text, int length, RECT* rect, UINT format, DRAWTEXTPARAMS* settings);
BOOL GrayString(HDC dc, HBRUSH brush, GRAYSTRINGPROC output, LPARAM data, int length, int x, int y, int width,
                int height);

// --- Icons, cursors, pictures --------------------------------------------------------------------------------------

HICON CreateIconIndirect(const ICONINFO* info);
BOOL GetIconInfo(HICON icon, ICONINFO* info);  // both bitmaps belong to the caller
HICON CopyIcon(HICON icon);
BOOL DestroyIcon(HICON icon);
BOOL DestroyCursor(HCURSOR cursor);  // harmless for the system's own
BOOL DrawIcon(HDC dc, int x, int y, HICON icon);
BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT frame, HBRUSH background, UINT flags);
// By LR_LOADFROMFILE from a file, else from the module's pictures (see gdi/Picture.h) or the system's own.
HANDLE LoadImage(HINSTANCE module, LPCSTR name, UINT type, int width, int height, UINT flags);
HBITMAP LoadBitmap(HINSTANCE module, LPCSTR name);
HICON LoadIcon(HINSTANCE module, LPCSTR name);
HCURSOR LoadCursor(HINSTANCE module, LPCSTR name);
HCURSOR LoadCursorFromFile(LPCSTR file);
HANDLE CopyImage(HANDLE image, UINT type, int width, int height, UINT flags);

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
HIMAGELIST ImageList_LoadImage(HINSTANCE module, LPCSTR name, int width, int grow, COLORREF mask, UINT type,
                               UINT flags);
BOOL ImageList_Destroy(HIMAGELIST list);
// The copy is a list of its own and needs its own ImageList_Destroy.
HIMAGELIST ImageList_Duplicate(HIMAGELIST list);
int ImageList_GetImageCount(HIMAGELIST list);
BOOL ImageList_SetImageCount(HIMAGELIST list, UINT count);
int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP mask);  // a strip gives several pictures
// Pixels of the colour `mask` become transparent, which spares the caller a second bitmap. For a
// strip, the answer is the index of its first picture.
int ImageList_AddMasked(HIMAGELIST list, HBITMAP image, COLORREF mask);
int ImageList_ReplaceIcon(HIMAGELIST list, int index, HICON icon);  // index -1 appends
int ImageList_AddIcon(HIMAGELIST list, HICON icon);
BOOL ImageList_Replace(HIMAGELIST list, int index, HBITMAP image, HBITMAP mask);
// Later pictures move down by one, so indices kept elsewhere go stale; removing several is easiest
// from the last to the first.
BOOL ImageList_Remove(HIMAGELIST list, int index);  // -1: all
BOOL ImageList_RemoveAll(HIMAGELIST list);
BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);
BOOL ImageList_DrawEx(HIMAGELIST list, int index, HDC dc, int x, int y, int width, int height, COLORREF background,
                      COLORREF foreground, UINT style);
HICON ImageList_GetIcon(HIMAGELIST list, int index, UINT flags);
HICON ImageList_ExtractIcon(HINSTANCE module, HIMAGELIST list, int index);
BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
BOOL ImageList_SetIconSize(HIMAGELIST list, int width, int height);
BOOL ImageList_GetImageInfo(HIMAGELIST list, int index, IMAGEINFO* info);  // the bitmaps stay the list's
COLORREF ImageList_SetBkColor(HIMAGELIST list, COLORREF color);
COLORREF ImageList_GetBkColor(HIMAGELIST list);
// Overlays are numbered from 1 and asked for through the style when drawing; 0 means none.
BOOL ImageList_SetOverlayImage(HIMAGELIST list, int index, int overlay);

// --- The rest ------------------------------------------------------------------------------------------------------

COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index);
BOOL SetSysColors(int count, const int* indices, const COLORREF* colors);

// A document runs StartDoc, then StartPage and EndPage around each sheet, then EndDoc. AbortDoc
// takes the place of EndDoc when the job is to be dropped.
int StartDoc(HDC dc, const DOCINFO* document);
int EndDoc(HDC dc);
int AbortDoc(HDC dc);
int StartPage(HDC dc);
int EndPage(HDC dc);

// The same calls under their longer names.
inline constexpr auto& CreateFontA = CreateFont;
// References and not macros: the names obey scopes, leave members of the same name alone and give
// the same address as the functions they stand for. Binding with auto& needs a single function of
// that name, so an overload of any of them would break its line here.
inline constexpr auto& CreateFontIndirectA = CreateFontIndirect;
inline constexpr auto& GetObjectA = GetObject;
inline constexpr auto& GetTextMetricsA = GetTextMetrics;
inline constexpr auto& GetTextExtentPointA = GetTextExtentPoint;
inline constexpr auto& GetTextExtentPoint32A = GetTextExtentPoint32;
inline constexpr auto& TextOutA = TextOut;
inline constexpr auto& ExtTextOutA = ExtTextOut;
inline constexpr auto& DrawTextA = DrawText;
inline constexpr auto& DrawStateA = DrawState;
inline constexpr auto& LoadImageA = LoadImage;
inline constexpr auto& LoadBitmapA = LoadBitmap;
inline constexpr auto& LoadIconA = LoadIcon;
inline constexpr auto& LoadCursorA = LoadCursor;

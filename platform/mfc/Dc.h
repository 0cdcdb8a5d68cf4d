/*
 * Declares the device context class and its variants for client area, whole window, painting and
 * drawing on another context. Nearly all methods are thin calls into GDI: what draws or changes
 * state goes to m_hDC, and what measures or asks mostly goes to m_hAttribDC. Attach and the
 * constructors of the variants fill both handles, and whoever separates them must keep their
 * fonts, mapping and colours in step. The variants differ in how they get the context and give it
 * back, which their destructors do.
 */
#pragma once

#include "platform/mfc/GdiObjects.h"
#include "platform/user/Paint.h"

// Only pointers to it are used here, so this declaration is enough.
class CWnd;

// A device context. The output context draws, the attribute context measures; usually they are one.
class CDC : public CObject {
public:
    // Starts without a context; attach or create one before drawing.
    CDC() = default;
    ~CDC() override;
    // Two copies would hold the same handle and both delete it.
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;

    // The context that is drawn on, and the one the destructor deletes if it is still set.
    HDC m_hDC = nullptr;
    // Never deleted through this member.
    HDC m_hAttribDC = nullptr;
    // Worked out when a context is attached; SetOutputDC and SetAttribDC do not update it.
    BOOL m_bPrinting = FALSE;

    static CDC* FromHandle(HDC dc);  // belongs to the library, good as long as the handle lives
    // Takes the context over, so the destructor will delete it. Null answers FALSE and changes
    // nothing.
    BOOL Attach(HDC dc);
    HDC Detach();
    HDC GetSafeHdc() const { return m_hDC; }
    operator HDC() const { return m_hDC; }
    CWnd* GetWindow() const;
    void SetAttribDC(HDC dc) { m_hAttribDC = dc; }
    // The handle replaced here is not deleted, and the new one is deleted with the object unless
    // ReleaseOutputDC or Detach comes first.
    void SetOutputDC(HDC dc) { m_hDC = dc; }
    void ReleaseAttribDC() { m_hAttribDC = nullptr; }
    // Forgets the handle without ending the context. The attribute context stays set.
    void ReleaseOutputDC() { m_hDC = nullptr; }
    BOOL IsPrinting() const { return m_bPrinting; }

    // With null the new context matches the screen. It starts with a bitmap of a single pixel, so
    // select a real one before drawing.
    BOOL CreateCompatibleDC(CDC* like) { return Attach(::CreateCompatibleDC(like ? like->m_hDC : nullptr)); }
    BOOL CreateDC(LPCSTR driver, LPCSTR device, LPCSTR port, const void* settings) {
        return Attach(::CreateDC(driver, device, port, settings));
    }
    BOOL DeleteDC();
    // Answers a number for RestoreDC, 0 on failure. Only the output context is saved; a separate
    // attribute context keeps its state.
    int SaveDC() { return ::SaveDC(m_hDC); }
    // Also drops every state saved after the given one; -1 stands for the latest.
    BOOL RestoreDC(int saved) { return ::RestoreDC(m_hDC, saved); }
    int GetDeviceCaps(int index) const { return ::GetDeviceCaps(m_hAttribDC, index); }

    virtual CGdiObject* SelectStockObject(int index);
    CPen* SelectObject(CPen* pen);
    CBrush* SelectObject(CBrush* brush);
    virtual CFont* SelectObject(CFont* font);
    CBitmap* SelectObject(CBitmap* bitmap);
    // Null removes the clipping region.
    int SelectObject(CRgn* region);
    CGdiObject* SelectObject(CGdiObject* object);
    // For raw handles; the former object comes back as a raw handle too.
    HGDIOBJ SelectObject(HGDIOBJ object) { return ::SelectObject(m_hDC, object); }
    // What was selected through SelectObject is found here only while both contexts are the same,
    // because that selects into m_hDC.
    CPen* GetCurrentPen() const { return CPen::FromHandle(static_cast<HPEN>(GetCurrentObject(m_hAttribDC, OBJ_PEN))); }
    CBrush* GetCurrentBrush() const {
        return CBrush::FromHandle(static_cast<HBRUSH>(GetCurrentObject(m_hAttribDC, OBJ_BRUSH)));
    }
    CFont* GetCurrentFont() const {
        return CFont::FromHandle(static_cast<HFONT>(GetCurrentObject(m_hAttribDC, OBJ_FONT)));
    }
    // Asked of the output context, unlike pen, brush and font: the bitmap is the surface that is
    // drawn on.
    CBitmap* GetCurrentBitmap() const {
        return CBitmap::FromHandle(static_cast<HBITMAP>(GetCurrentObject(m_hDC, OBJ_BITMAP)));
    }

    // The setters answer the old value, which can be kept to put it back. They change the output
    // context while the getters below read the attribute context, so with two contexts a new
    // colour is not read back.
    virtual COLORREF SetBkColor(COLORREF color) { return ::SetBkColor(m_hDC, color); }
    virtual COLORREF SetTextColor(COLORREF color) { return ::SetTextColor(m_hDC, color); }
    COLORREF GetBkColor() const { return ::GetBkColor(m_hAttribDC); }
    COLORREF GetTextColor() const { return ::GetTextColor(m_hAttribDC); }
    int SetBkMode(int mode) { return ::SetBkMode(m_hDC, mode); }
    int GetBkMode() const { return ::GetBkMode(m_hAttribDC); }
    int SetROP2(int mode) { return ::SetROP2(m_hDC, mode); }
    int GetROP2() const { return ::GetROP2(m_hAttribDC); }
    // After HALFTONE, GDI wants the brush origin set again with SetBrushOrg, or patterns may be
    // out of line.
    int SetStretchBltMode(int mode) { return ::SetStretchBltMode(m_hDC, mode); }
    int GetStretchBltMode() const { return ::GetStretchBltMode(m_hAttribDC); }
    int SetPolyFillMode(int mode) { return ::SetPolyFillMode(m_hDC, mode); }
    int SetArcDirection(int direction) { return ::SetArcDirection(m_hDC, direction); }
    // With TA_UPDATECP the text calls ignore their x and y and write at the current position,
    // which they then move.
    UINT SetTextAlign(UINT align) { return ::SetTextAlign(m_hDC, align); }
    UINT GetTextAlign() const { return ::GetTextAlign(m_hAttribDC); }
    int SetTextCharacterExtra(int extra) { return ::SetTextCharacterExtra(m_hDC, extra); }
    // Choose the mode before the extents: they can be set only in MM_ISOTROPIC and MM_ANISOTROPIC,
    // and the other modes bring their own.
    int SetMapMode(int mode) { return ::SetMapMode(m_hDC, mode); }
    int GetMapMode() const { return ::GetMapMode(m_hAttribDC); }
    int SetGraphicsMode(int mode) { return ::SetGraphicsMode(m_hDC, mode); }

    // In device units: with (10, 20) and no window origin, the logical point (0, 0) appears at
    // pixel (10, 20).
    CPoint SetViewportOrg(int x, int y);
    CPoint SetViewportOrg(POINT point) { return SetViewportOrg(point.x, point.y); }
    CPoint OffsetViewportOrg(int x, int y);
    CPoint GetViewportOrg() const;
    // In logical units and in the opposite sense: with (10, 20) the logical point (10, 20) appears
    // at the viewport origin.
    CPoint SetWindowOrg(int x, int y);
    CPoint SetWindowOrg(POINT point) { return SetWindowOrg(point.x, point.y); }
    CPoint OffsetWindowOrg(int x, int y);
    CPoint GetWindowOrg() const;
    // Only the ratio to the viewport extent counts. A window of 1000 on a viewport of 500 puts
    // logical 100 at 50 pixels.
    CSize SetWindowExt(int width, int height);
    CSize SetWindowExt(SIZE size) { return SetWindowExt(size.cx, size.cy); }
    CSize GetWindowExt() const;
    CSize SetViewportExt(int width, int height);
    CSize SetViewportExt(SIZE size) { return SetViewportExt(size.cx, size.cy); }
    CSize GetViewportExt() const;
    // Takes effect for the next brush that is selected, not for the current one.
    CPoint SetBrushOrg(int x, int y);
    void DPtoLP(POINT* points, int count = 1) const { ::DPtoLP(m_hAttribDC, points, count); }
    // A RECT is laid out like two points, left-top and right-bottom, so both are converted in
    // place. If the y axis points up, top can end up larger than bottom.
    void DPtoLP(RECT* rect) const { ::DPtoLP(m_hAttribDC, reinterpret_cast<POINT*>(rect), 2); }
    void LPtoDP(POINT* points, int count = 1) const { ::LPtoDP(m_hAttribDC, points, count); }
    void LPtoDP(RECT* rect) const { ::LPtoDP(m_hAttribDC, reinterpret_cast<POINT*>(rect), 2); }

    // GDI copies the region, so the caller may delete its own afterwards. It is measured in device
    // units, unlike the clip rectangles below.
    int SelectClipRgn(CRgn* region) { return ::SelectClipRgn(m_hDC, region ? static_cast<HRGN>(*region) : nullptr); }
    // A null region is allowed only with RGN_COPY, where it removes the clipping.
    int SelectClipRgn(CRgn* region, int mode) {
        return ::ExtSelectClipRgn(m_hDC, region ? static_cast<HRGN>(*region) : nullptr, mode);
    }
    // Can only make the clipping region smaller. To widen it again, restore a saved state or
    // select another region.
    int IntersectClipRect(int l, int t, int r, int b) { return ::IntersectClipRect(m_hDC, l, t, r, b); }
    int IntersectClipRect(const RECT* rect) {
        return IntersectClipRect(rect->left, rect->top, rect->right, rect->bottom);
    }
    int ExcludeClipRect(int l, int t, int r, int b) { return ::ExcludeClipRect(m_hDC, l, t, r, b); }
    int ExcludeClipRect(const RECT* rect) { return ExcludeClipRect(rect->left, rect->top, rect->right, rect->bottom); }
    // The smallest rectangle around what can be drawn, in logical units; NULLREGION means nothing
    // can.
    int GetClipBox(RECT* box) const { return ::GetClipBox(m_hDC, box); }
    virtual BOOL PtVisible(int x, int y) const { return ::PtVisible(m_hDC, x, y); }
    BOOL PtVisible(POINT point) const { return PtVisible(point.x, point.y); }
    // True as soon as a part of the rectangle can be seen.
    virtual BOOL RectVisible(const RECT* rect) const { return ::RectVisible(m_hDC, rect); }
    // Until EndPath, drawing calls are recorded and not shown. An earlier path is thrown away.
    BOOL BeginPath() { return ::BeginPath(m_hDC); }
    BOOL EndPath() { return ::EndPath(m_hDC); }
    BOOL CloseFigure() { return ::CloseFigure(m_hDC); }
    // Needs a path finished with EndPath, and uses it up, as stroking and filling do.
    BOOL SelectClipPath(int mode) { return ::SelectClipPath(m_hDC, mode); }
    BOOL StrokePath() { return ::StrokePath(m_hDC); }
    BOOL FillPath() { return ::FillPath(m_hDC); }
    // Not the same as StrokePath followed by FillPath: the first would leave no path for the
    // second.
    BOOL StrokeAndFillPath() { return ::StrokeAndFillPath(m_hDC); }

    CPoint MoveTo(int x, int y);
    CPoint MoveTo(POINT point) { return MoveTo(point.x, point.y); }
    CPoint GetCurrentPosition() const;
    // Stops short of the end point, which becomes the new current position: from (0, 0) to (3, 0)
    // a thin pen sets x 0, 1 and 2.
    BOOL LineTo(int x, int y) { return ::LineTo(m_hDC, x, y); }
    BOOL LineTo(POINT point) { return LineTo(point.x, point.y); }
    BOOL Polyline(const POINT* points, int count) { return ::Polyline(m_hDC, points, count); }
    // Needs a start point and three more for each curve, so 4 points make one curve and 7 make
    // two.
    BOOL PolyBezier(const POINT* points, int count) { return ::PolyBezier(m_hDC, points, count); }
    BOOL Polygon(const POINT* points, int count) { return ::Polygon(m_hDC, points, count); }
    // The points of all polygons follow one another: counts of 3 and 4 need 7 points.
    BOOL PolyPolygon(const POINT* points, const int* counts, int polygons) {
        return ::PolyPolygon(m_hDC, points, counts, polygons);
    }
    // Outlined with the pen and filled with the brush. Right and bottom are left out, so 0 to 10
    // covers pixels 0 to 9.
    BOOL Rectangle(int l, int t, int r, int b) { return ::Rectangle(m_hDC, l, t, r, b); }
    BOOL Rectangle(const RECT* rect) { return Rectangle(rect->left, rect->top, rect->right, rect->bottom); }
    BOOL RoundRect(int l, int t, int r, int b, int width, int height) {
        return ::RoundRect(m_hDC, l, t, r, b, width, height);
    }
    BOOL RoundRect(const RECT* rect, POINT size) {
        return RoundRect(rect->left, rect->top, rect->right, rect->bottom, size.x, size.y);
    }
    BOOL Ellipse(int l, int t, int r, int b) { return ::Ellipse(m_hDC, l, t, r, b); }
    BOOL Ellipse(const RECT* rect) { return Ellipse(rect->left, rect->top, rect->right, rect->bottom); }
    // The two points need not lie on the curve; only the directions to them from the centre count.
    // Which way the arc runs depends on SetArcDirection.
    BOOL Arc(int l, int t, int r, int b, int x1, int y1, int x2, int y2) {
        return ::Arc(m_hDC, l, t, r, b, x1, y1, x2, y2);
    }
    BOOL Arc(const RECT* rect, POINT from, POINT to) {
        return Arc(rect->left, rect->top, rect->right, rect->bottom, from.x, from.y, to.x, to.y);
    }
    BOOL Pie(int l, int t, int r, int b, int x1, int y1, int x2, int y2) {
        return ::Pie(m_hDC, l, t, r, b, x1, y1, x2, y2);
    }
    BOOL Pie(const RECT* rect, POINT from, POINT to) {
        return Pie(rect->left, rect->top, rect->right, rect->bottom, from.x, from.y, to.x, to.y);
    }
    BOOL Chord(int l, int t, int r, int b, int x1, int y1, int x2, int y2) {
        return ::Chord(m_hDC, l, t, r, b, x1, y1, x2, y2);
    }

    // Answers the colour really set, which can differ from the one asked for if the device lacks
    // it.
    COLORREF SetPixel(int x, int y, COLORREF color) { return ::SetPixel(m_hDC, x, y, color); }
    COLORREF SetPixel(POINT point, COLORREF color) { return SetPixel(point.x, point.y, color); }
    BOOL SetPixelV(int x, int y, COLORREF color) { return ::SetPixelV(m_hDC, x, y, color); }
    // Read from the output context; a point outside the clipping region gives CLR_INVALID.
    COLORREF GetPixel(int x, int y) const { return ::GetPixel(m_hDC, x, y); }
    COLORREF GetPixel(POINT point) const { return GetPixel(point.x, point.y); }

    // The brush must not be null, as it is dereferenced here and in the frame and region calls.
    // Right and bottom are not filled.
    void FillRect(const RECT* rect, CBrush* brush) { ::FillRect(m_hDC, rect, *brush); }
    void FrameRect(const RECT* rect, CBrush* brush) { ::FrameRect(m_hDC, rect, *brush); }
    // A second call with the same rectangle brings the old picture back.
    void InvertRect(const RECT* rect) { ::InvertRect(m_hDC, rect); }
    void FillRgn(CRgn* region, CBrush* brush) { ::FillRgn(m_hDC, *region, *brush); }
    void FrameRgn(CRgn* region, CBrush* brush, int width, int height) {
        ::FrameRgn(m_hDC, *region, *brush, width, height);
    }
    void InvertRgn(CRgn* region) { ::InvertRgn(m_hDC, *region); }
    // Leaves the background colour set.
    void FillSolidRect(const RECT* rect, COLORREF color);
    void FillSolidRect(int x, int y, int width, int height, COLORREF color);
    void Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight);
    void Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight);
    // Drawn by inverting, so the same call again removes it. Remove it before the contents scroll.
    void DrawFocusRect(const RECT* rect) { ::DrawFocusRect(m_hDC, rect); }
    void DrawDragRect(const RECT* rect, SIZE size, const RECT* last, SIZE lastSize);
    // With BF_ADJUST the rectangle is shrunk to the space inside the edge, so it is not const.
    BOOL DrawEdge(RECT* rect, UINT edge, UINT flags) { return ::DrawEdge(m_hDC, rect, edge, flags); }
    BOOL DrawFrameControl(RECT* rect, UINT type, UINT state) { return ::DrawFrameControl(m_hDC, rect, type, state); }
    BOOL DrawIcon(int x, int y, HICON icon) { return ::DrawIcon(m_hDC, x, y, icon); }
    BOOL DrawIcon(POINT at, HICON icon) { return DrawIcon(at.x, at.y, icon); }
    BOOL DrawState(POINT at, SIZE size, HICON icon, UINT flags, HBRUSH brush = nullptr);
    BOOL DrawState(POINT at, SIZE size, HBITMAP bitmap, UINT flags, HBRUSH brush = nullptr);
    // A length of 0 means that the text ends at its zero byte. With prefix, an ampersand
    // underlines the next letter.
    BOOL DrawState(POINT at, SIZE size, LPCSTR text, UINT flags, BOOL prefix = TRUE, int length = 0,
                   HBRUSH brush = nullptr);
    // The mode decides whether mesh points to GRADIENT_RECT or GRADIENT_TRIANGLE entries;
    // meshCount counts those, not the vertices.
    BOOL GradientFill(TRIVERTEX* vertices, ULONG count, void* mesh, ULONG meshCount, DWORD mode) {
        return ::GradientFill(m_hDC, vertices, count, mesh, meshCount, mode);
    }

    BOOL PatBlt(int x, int y, int width, int height, DWORD operation) {
        return ::PatBlt(m_hDC, x, y, width, height, operation);
    }
    // The source may be null for operations that use none, such as BLACKNESS.
    BOOL BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, DWORD operation) {
        return ::BitBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY, operation);
    }
    BOOL StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, DWORD operation) {
        return ::StretchBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY, sourceWidth,
                            sourceHeight, operation);
    }
    // Unlike BitBlt and StretchBlt, this needs a source, and so does AlphaBlend.
    BOOL TransparentBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, int sourceWidth,
                        int sourceHeight, UINT transparent) {
        return ::TransparentBlt(m_hDC, x, y, width, height, source->m_hDC, sourceX, sourceY, sourceWidth, sourceHeight,
                                transparent);
    }
    // With AC_SRC_ALPHA the source colours must already be multiplied by their alpha.
    BOOL AlphaBlend(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, BLENDFUNCTION blend) {
        return ::AlphaBlend(m_hDC, x, y, width, height, source->m_hDC, sourceX, sourceY, sourceWidth, sourceHeight,
                            blend);
    }

    virtual BOOL TextOut(int x, int y, LPCSTR text, int length) { return ::TextOut(m_hDC, x, y, text, length); }
    // Goes through the virtual version, so an override sees this call too.
    BOOL TextOut(int x, int y, const CString& text) { return TextOut(x, y, text, text.GetLength()); }
    // Null widths leave the spacing to the font; otherwise there is one advance per character.
    virtual BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, LPCSTR text, UINT length, int* widths) {
        return ::ExtTextOut(m_hDC, x, y, options, rect, text, length, widths);
    }
    BOOL ExtTextOut(int x, int y, UINT options, const RECT* rect, const CString& text, int* widths) {
        return ExtTextOut(x, y, options, rect, text, text.GetLength(), widths);
    }
    virtual CSize TabbedTextOut(int x, int y, LPCSTR text, int length, int tabCount, const int* tabs, int tabOrigin);
    // With DT_CALCRECT nothing is drawn and the rectangle is fitted to the text instead.
    virtual int DrawText(LPCSTR text, int length, RECT* rect, UINT format) {
        return ::DrawText(m_hDC, text, length, rect, format);
    }
    int DrawText(const CString& text, RECT* rect, UINT format) {
        return DrawText(text, text.GetLength(), rect, format);
    }
    // The text is not const because DT_MODIFYSTRING writes the shortened text back into it.
    virtual int DrawTextEx(LPSTR text, int length, RECT* rect, UINT format, DRAWTEXTPARAMS* settings) {
        return ::DrawTextEx(m_hDC, text, length, rect, format, settings);
    }
    virtual BOOL GrayString(CBrush* brush, GRAYSTRINGPROC output, LPARAM data, int length, int x, int y, int width,
                            int height) {
        return ::GrayString(m_hDC, brush ? static_cast<HBRUSH>(*brush) : nullptr, output, data, length, x, y, width,
                            height);
    }
    virtual int Escape(int escape, int inputLength, LPCSTR input, void* output);
    CSize GetTextExtent(LPCSTR text, int length) const;
    CSize GetTextExtent(const CString& text) const { return GetTextExtent(text, text.GetLength()); }
    // Measures with the font of the output context; GetTextExtent uses the one of the attribute
    // context.
    CSize GetOutputTextExtent(LPCSTR text, int length) const;
    CSize GetOutputTextExtent(const CString& text) const { return GetOutputTextExtent(text, text.GetLength()); }
    CSize GetTabbedTextExtent(LPCSTR text, int length, int tabCount, const int* tabs) const;
    BOOL GetTextMetrics(TEXTMETRIC* metrics) const { return ::GetTextMetrics(m_hAttribDC, metrics); }
    BOOL GetOutputTextMetrics(TEXTMETRIC* metrics) const { return ::GetTextMetrics(m_hDC, metrics); }
    int GetTextFace(CString& face) const;

    // Printing runs StartDoc, then StartPage and EndPage around each page, then EndDoc. A result
    // of 0 or less is a failure.
    int StartDoc(const DOCINFO* document) { return ::StartDoc(m_hDC, document); }
    int StartDoc(LPCSTR name);
    int StartPage() { return ::StartPage(m_hDC); }
    int EndPage() { return ::EndPage(m_hDC); }
    int EndDoc() { return ::EndDoc(m_hDC); }
    int AbortDoc() { return ::AbortDoc(m_hDC); }
};

// The client area, drawn at once, outside WM_PAINT.
class CClientDC : public CDC {
public:
    explicit CClientDC(CWnd* window);  // null: the screen
    ~CClientDC() override;

protected:
    // Kept because ReleaseDC needs the same window again.
    HWND m_hWnd;
};

// For WM_PAINT: what must be painted anew, and its rectangle in m_ps.
class CPaintDC : public CDC {
public:
    // BeginPaint also marks the area as painted. Without it the system would go on sending
    // WM_PAINT.
    explicit CPaintDC(CWnd* window);
    ~CPaintDC() override;

    // Filled by BeginPaint and needed unchanged by EndPaint in the destructor.
    PAINTSTRUCT m_ps;

protected:
    HWND m_hWnd;
};

// The whole window with its frame.
class CWindowDC : public CDC {
public:
    explicit CWindowDC(CWnd* window);
    ~CWindowDC() override;

protected:
    HWND m_hWnd;
};

// Draws on the target itself, over its background colour, and leaves its state as it was. It needs no picture of its
// own: a window shows what was painted only when its painting is done.
class CMemDC : public CDC {
public:
    // The target must outlive this object, which uses its handles and restores its state at the
    // end.
    explicit CMemDC(CDC* target);
    ~CMemDC() override;

    // Lets the object itself be written like a pointer, so code made for a CDC pointer works with
    // either.
    CMemDC* operator->() { return this; }
    operator CMemDC*() { return this; }

private:
    // The state number from SaveDC, restored by the destructor.
    int m_saved;
};

#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "platform/Types.h"
#include "platform/gdi/Pixels.h"

// Kinds of picture files. Loading finds the kind from the content; a given one is only a hint.
enum {
    CXIMAGE_FORMAT_UNKNOWN = 0,
    CXIMAGE_FORMAT_BMP = 1,
    CXIMAGE_FORMAT_GIF = 2,
    CXIMAGE_FORMAT_JPG = 3,
    CXIMAGE_FORMAT_PNG = 4,
    CXIMAGE_FORMAT_ICO = 5,
};

// A picture from a file or from memory, with its transparency and, for animations, all its frames.
class CxImage {
public:
    CxImage() = default;
    explicit CxImage(DWORD /*type*/) {}
    CxImage(const char* path, DWORD type) { Load(path, type); }
    CxImage(const BYTE* data, DWORD size, DWORD type) { Decode(data, size, type); }
    CxImage(int width, int height);  // transparent

    // Both leave the picture empty when they fail.
    bool Load(const char* path, DWORD type = CXIMAGE_FORMAT_UNKNOWN);
    bool Decode(const BYTE* data, DWORD size, DWORD type = CXIMAGE_FORMAT_UNKNOWN);
    bool CreateFromHBITMAP(HBITMAP bitmap);
    bool CreateFromHICON(HICON icon);
    // JPG loses the transparency; ICO is written as one icon with alpha.
    bool Save(const char* path, DWORD type) const;
    bool Encode(std::string& file, DWORD type) const;
    void Destroy() { *this = CxImage(); }

    bool IsValid() const { return m_pixels != nullptr; }
    DWORD GetType() const { return m_type; }
    int GetWidth() const { return m_pixels ? m_pixels->Width() : 0; }
    int GetHeight() const { return m_pixels ? m_pixels->Height() : 0; }
    bool AlphaIsValid() const { return m_hasAlpha; }
    BYTE AlphaGet(int x, int y) const;
    COLORREF GetPixelColor(int x, int y) const;  // (0, 0) is the top left; without the transparency

    int GetNumFrames() const { return static_cast<int>(m_frames.size()); }  // 0 for a still picture
    CxImage* GetFrame(int index) const;                                     // belongs to this picture; null outside
    int GetFrameDelay() const { return m_delay; }                           // milliseconds
    void SetRetreiveAllFrames(bool) {}                                      // they are always kept

    // Blends over what is there. A width or height of -1 is the picture's own; stretching is smooth.
    bool Draw(HDC dc, int x = 0, int y = 0, int width = -1, int height = -1, const RECT* clip = nullptr,
              bool smooth = true) const;
    bool Draw(HDC dc, const RECT& to, const RECT* clip = nullptr, bool smooth = true) const;
    bool Stretch(HDC dc, int x, int y, int width, int height) const { return Draw(dc, x, y, width, height); }
    // A part of the picture into a rectangle.
    bool DrawPart(HDC dc, const RECT& to, const RECT& from, bool smooth = true) const;
    // Edge strips keep their size, the middle is stretched: left, top, right and bottom strip in `edges`.
    bool DrawFramed(HDC dc, const RECT& to, const RECT& edges) const;

    // mode 1 takes the nearest pixel, anything else smooths. Into itself, or into `result`.
    bool Resample(int width, int height, int mode = 0, CxImage* result = nullptr);
    bool Crop(int left, int top, int right, int bottom, CxImage* result = nullptr);

    HBITMAP MakeBitmap(HDC dc = nullptr) const;  // 32 bits with alpha; belongs to the caller
    HICON MakeIcon() const;
    gdi::PixelsPtr Pixels() const { return m_pixels; }
    static CxImage FromPixels(gdi::PixelsPtr pixels, bool hasAlpha);

private:
    void Adopt(gdi::PixelsPtr pixels, bool hasAlpha);

    gdi::PixelsPtr m_pixels;
    std::vector<std::shared_ptr<CxImage>> m_frames;
    DWORD m_type = CXIMAGE_FORMAT_UNKNOWN;
    int m_delay = 0;
    bool m_hasAlpha = false;
};

namespace gdi {

// The pictures inside a module: the content of a BMP, PNG or ICO file for a kind (IMAGE_BITMAP, IMAGE_ICON,
// IMAGE_CURSOR) and a name or number; an empty text when there is none. LoadBitmap, LoadIcon, LoadCursor and LoadImage
// ask the source of the given module. A cursor's hot spot stands in its file, or else is the middle.
using PictureSource = std::function<std::string(UINT type, LPCSTR name)>;
void SetPictureSource(HINSTANCE module, PictureSource source);

}  // namespace gdi

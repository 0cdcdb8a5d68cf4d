/*
 * Loads, converts, draws and saves pictures whose pixels are 32 bits with colours already
 * multiplied by alpha. Decode reads files through Qt with a limit on pixels, and the CreateFrom
 * methods copy from bitmaps and icons; both hand the result to Adopt. Drawing goes through
 * DrawPart, which blends the pixels into a context and scales them first if the sizes differ.
 * Resample and Crop build a new picture and put it into the result, or into the picture itself if
 * none is given.
 */
#include "platform/gdi/Picture.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>
#include <cstring>

#include "platform/gdi/Blit.h"
#include "platform/gdi/Canvas.h"
#include "platform/gdi/Objects.h"
#include "platform/system/Files.h"

using namespace gdi;

namespace {

// Several names can mean one type: cursors count as icons. Formats not in the list are refused by
// Decode, even if Qt can read them.
DWORD TypeOf(const QByteArray& format) {
    constexpr std::pair<const char*, DWORD> c_types[] = {{"bmp", CXIMAGE_FORMAT_BMP},  {"gif", CXIMAGE_FORMAT_GIF},
                                                         {"jpeg", CXIMAGE_FORMAT_JPG}, {"jpg", CXIMAGE_FORMAT_JPG},
                                                         {"png", CXIMAGE_FORMAT_PNG},  {"ico", CXIMAGE_FORMAT_ICO},
                                                         {"cur", CXIMAGE_FORMAT_ICO}};
    for (const auto& [name, type] : c_types) {
        if (format == name)
            return type;
    }
    return CXIMAGE_FORMAT_UNKNOWN;
}

// GIF is missing here, so Encode and Save return false for it although Decode reads it.
const char* FormatOf(DWORD type) {
    switch (type) {
        case CXIMAGE_FORMAT_BMP:
            return "bmp";
        case CXIMAGE_FORMAT_JPG:
            return "jpg";
        case CXIMAGE_FORMAT_PNG:
            return "png";
        case CXIMAGE_FORMAT_ICO:
            return "ico";
        default:
            return nullptr;
    }
}

PixelsPtr FromImage(const QImage& read) {
    const QImage image = read.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    auto pixels = MakePixels(image.width(), image.height());
    // Row by row, because the rows of the two pictures need not be equally far apart in memory.
    for (int y = 0; y < image.height(); ++y)
        std::memcpy(pixels->Row(y), image.constScanLine(y), static_cast<size_t>(image.width()) * 4);
    return pixels;
}

bool HasHoles(const Pixels& pixels) {
    for (int y = 0; y < pixels.Height(); ++y) {
        for (int x = 0; x < pixels.Width(); ++x) {
            if (pixels.Row(y)[x] >> 24 != 255)
                return true;
        }
    }
    return false;
}

// A file of a few kilobytes can claim gigabytes. This is more than the largest screen has.
constexpr int64_t c_mostPixels = 40'000'000;

int64_t PixelsOf(QSize size) {
    // Multiplied in 64 bits: a claimed 100000 by 100000 is ten billion, more than an int holds.
    return int64_t{size.width()} * size.height();
}

// Of several icons in a file the largest one.
QImage ReadBest(QImageReader& reader) {
    if (TypeOf(reader.format()) != CXIMAGE_FORMAT_ICO)
        return reader.read();
    QImage best;
    // The count can be 0 if the reader cannot tell, and one read is tried even then. An icon over
    // the limit becomes a null image of width 0 and is never the best. Among equal widths the
    // first wins.
    for (int i = 0; i < max(1, reader.imageCount()); ++i) {
        reader.jumpToImage(i);
        const QImage image = PixelsOf(reader.size()) <= c_mostPixels ? reader.read() : QImage();
        if (image.width() > best.width())
            best = image;
    }
    return best;
}

}  // namespace

CxImage::CxImage(int width, int height) {
    Adopt(MakePixels(width, height), true);
}

// Leaves type, delay and frames alone, so the loading methods call Destroy before it.
void CxImage::Adopt(PixelsPtr pixels, bool hasAlpha) {
    m_pixels = std::move(pixels);
    m_hasAlpha = hasAlpha;
}

CxImage CxImage::FromPixels(PixelsPtr pixels, bool hasAlpha) {
    CxImage image;
    image.Adopt(std::move(pixels), hasAlpha);
    return image;
}

bool CxImage::Load(const char* path, DWORD type) {
    // Done before the file is read, so a failed load leaves no old picture behind. The type is
    // only passed on to Decode, which goes by the content instead.
    Destroy();
    std::string content;
    return path && files::Read(path, content) &&
           Decode(reinterpret_cast<const BYTE*>(content.data()), static_cast<DWORD>(content.size()), type);
}

bool CxImage::Decode(const BYTE* data, DWORD size, DWORD) {
    Destroy();
    if (!data || !size)
        return false;
    // The bytes are not copied, so data must stay valid until Decode returns.
    QByteArray bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(data), static_cast<qsizetype>(size));
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader;
    reader.setDecideFormatFromContent(true);
    // A photograph stays as it is stored, not turned by the orientation noted in it.
    reader.setAutoTransform(false);
    reader.setDevice(&buffer);
    const DWORD type = TypeOf(reader.format());
    const int frames = type == CXIMAGE_FORMAT_GIF ? max(1, reader.imageCount()) : 1;
    // Checked before any pixels are decoded. The frames of a GIF share the limit: with 20 of them
    // each may have 2000000 pixels, so 1920 by 1080 is refused.
    if (type == CXIMAGE_FORMAT_UNKNOWN || PixelsOf(reader.size()) > c_mostPixels / frames)
        return false;
    const QImage first = ReadBest(reader);
    if (first.isNull())
        return false;
    const PixelsPtr pixels = FromImage(first);
    // For a GIF the first frame decides about transparency, and the later frames take over its
    // answer.
    Adopt(pixels, HasHoles(*pixels));
    m_type = type;
    if (type != CXIMAGE_FORMAT_GIF)
        return true;
    m_delay = reader.nextImageDelay();
    QImage next = first;
    int64_t room = c_mostPixels;
    // The first frame goes into the list too, so frame 0 shows the same as the picture itself. A
    // frame that cannot be read ends the list, and those before it are kept.
    do {
        if ((room -= PixelsOf(next.size())) < 0) {  // later frames may be larger than the first
            Destroy();
            return false;
        }
        auto frame = std::make_shared<CxImage>(FromPixels(FromImage(next), m_hasAlpha));
        frame->m_type = type;
        frame->m_delay = reader.nextImageDelay();
        m_frames.push_back(std::move(frame));
    } while (reader.canRead() && reader.read(&next));
    return true;
}

bool CxImage::CreateFromHBITMAP(HBITMAP handle) {
    Destroy();
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap)
        return false;
    bitmap->Load(bitmap->pixels->Bounds());
    auto copy = MakePixels(bitmap->pixels->Width(), bitmap->pixels->Height());
    CopyPixels(*copy, 0, 0, *bitmap->pixels, copy->Bounds());
    // Bits that a program wrote without thinking of transparency are all 0.
    bool used = false;
    // A single pixel with alpha is enough to take the alpha of all as meant. If there is none the
    // next loop makes the whole copy opaque, or nothing of it would be seen.
    for (int y = 0; y < copy->Height() && !used; ++y)
        used = std::any_of(copy->Row(y), copy->Row(y) + copy->Width(), [](uint32_t pixel) { return pixel >> 24; });
    for (int y = 0; y < copy->Height() && !used; ++y) {
        for (int x = 0; x < copy->Width(); ++x)
            copy->Row(y)[x] |= 0xFF000000;
    }
    // Asked before Adopt, as the copy is moved away there.
    const bool holes = HasHoles(*copy);
    Adopt(std::move(copy), holes);
    return true;
}

bool CxImage::CreateFromHICON(HICON handle) {
    Destroy();
    const auto* const icon = static_cast<IconObject*>(Find(handle, Kind::Icon));
    // A system cursor is known only by its number and has no pixels to copy.
    if (!icon || !icon->pixels)
        return false;
    auto copy = MakePixels(icon->pixels->Width(), icon->pixels->Height());
    CopyPixels(*copy, 0, 0, *icon->pixels, copy->Bounds());
    Adopt(std::move(copy), true);
    return true;
}

// The string is changed only on success; a failure leaves it as it was.
bool CxImage::Encode(std::string& file, DWORD type) const {
    const char* const format = FormatOf(type);
    if (!m_pixels || !format)
        return false;
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format);
    if (type == CXIMAGE_FORMAT_JPG)
        writer.setQuality(90);
    if (!writer.write(ImageOf(*m_pixels)))
        return false;
    file.assign(bytes.constData(), static_cast<size_t>(bytes.size()));
    return true;
}

bool CxImage::Save(const char* path, DWORD type) const {
    std::string file;
    // Encoded in memory first, so a picture that cannot be encoded does not touch the file.
    return path && Encode(file, type) && files::Write(path, file);
}

BYTE CxImage::AlphaGet(int x, int y) const {
    const bool inside = x >= 0 && y >= 0 && x < GetWidth() && y < GetHeight();
    return inside ? static_cast<BYTE>(m_pixels->Row(y)[x] >> 24) : 0;
}

COLORREF CxImage::GetPixelColor(int x, int y) const {
    const unsigned alpha = AlphaGet(x, y);
    // Alpha is 0 outside the picture as well, so this guards the row access below and the
    // division.
    if (!alpha)
        return 0;
    const uint32_t pixel = m_pixels->Row(y)[x];
    // Undoes the multiplication by alpha: red 64 at alpha 128 gives 64 * 255 / 128 = 127. The
    // limit catches colours larger than their alpha. Red is at bit 16 here but lowest in a
    // COLORREF, hence the call to RGB.
    const auto full = [&](int shift) { return static_cast<int>(min(255u, (pixel >> shift & 0xFF) * 255 / alpha)); };
    return RGB(full(16), full(8), full(0));
}

// The frame still belongs to this picture, so the caller must not delete it.
CxImage* CxImage::GetFrame(int index) const {
    return index >= 0 && index < GetNumFrames() ? m_frames[index].get() : nullptr;
}

bool CxImage::Draw(HDC dc, int x, int y, int width, int height, const RECT* clip, bool smooth) const {
    // A negative width or height stands for the picture's own, each by itself.
    const int w = width < 0 ? GetWidth() : width;
    const int h = height < 0 ? GetHeight() : height;
    return Draw(dc, {x, y, x + w, y + h}, clip, smooth);
}

bool CxImage::Draw(HDC dc, const RECT& to, const RECT* clip, bool smooth) const {
    if (!clip)
        return DrawPart(dc, to, {0, 0, GetWidth(), GetHeight()}, smooth);
    // The clip is narrowed for this drawing only; RestoreDC brings back the caller's.
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, clip->left, clip->top, clip->right, clip->bottom);
    const bool drawn = DrawPart(dc, to, {0, 0, GetWidth(), GetHeight()}, smooth);
    RestoreDC(dc, saved);
    return drawn;
}

bool CxImage::DrawPart(HDC dc, const RECT& to, const RECT& from, bool smooth) const {
    Context* const context = FindContext(dc);
    if (!context || !m_pixels || IsRectEmpty(&to) || IsRectEmpty(&from))
        return false;
    const RECT at = context->At(to);
    const Drawing drawing(context, at);
    // Having nothing to show is a success; false is for a missing context or picture and for empty
    // rectangles.
    if (!drawing || !RectVisible(dc, &to))
        return true;
    // Compared after At, so a scale set in the context counts too. Equal sizes need no scaled
    // copy.
    if (CRect(at).Size() == CRect(from).Size()) {
        BlendPicture(*context, at.left, at.top, *m_pixels, from, 255, true);
        return true;
    }
    // The bounds of the clip are passed along, and the result comes with its own place, which need
    // not be the corner of the target.
    const auto [scaled, place] = ScaledInto(*m_pixels, from, at, context->Clip().Bounds(), smooth);
    if (scaled)
        BlendPicture(*context, place.left, place.top, *scaled, scaled->Bounds(), 255, true);
    return true;
}

bool CxImage::DrawFramed(HDC dc, const RECT& to, const RECT& edges) const {
    if (!m_pixels || IsRectEmpty(&to))
        return false;
    // Strips that do not fit share what there is.
    const auto cut = [](int first, int second, int room, int& a, int& b) {
        a = max(0, first), b = max(0, second);
        // Edges of 10 and 10 in a room of 15 become 7 and 8. The second takes what is left, so
        // rounding leaves no gap. The room is above 0 here, so the sum is no zero divisor.
        if (a + b > room) {
            a = a * room / (a + b);
            b = room - a;
        }
    };
    int left, right, top, bottom, fromLeft, fromRight, fromTop, fromBottom;
    cut(edges.left, edges.right, to.right - to.left, left, right);
    cut(edges.top, edges.bottom, to.bottom - to.top, top, bottom);
    cut(edges.left, edges.right, GetWidth(), fromLeft, fromRight);
    cut(edges.top, edges.bottom, GetHeight(), fromTop, fromBottom);
    // Four borders make three strips each way: 0 to 100 with edges 10 and 20 gives 0, 10, 80 and
    // 100. Corners keep their size if they fit, sides stretch one way and the middle both ways.
    const int toX[4] = {to.left, to.left + left, to.right - right, to.right};
    const int toY[4] = {to.top, to.top + top, to.bottom - bottom, to.bottom};
    const int fromX[4] = {0, fromLeft, GetWidth() - fromRight, GetWidth()};
    const int fromY[4] = {0, fromTop, GetHeight() - fromBottom, GetHeight()};
    for (int row = 0; row < 3; ++row) {
        // An edge of 0 makes empty parts, which DrawPart refuses; its answer is not needed.
        for (int column = 0; column < 3; ++column)
            DrawPart(dc, {toX[column], toY[row], toX[column + 1], toY[row + 1]},
                     {fromX[column], fromY[row], fromX[column + 1], fromY[row + 1]});
    }
    return true;
}

bool CxImage::Resample(int width, int height, int mode, CxImage* result) {
    if (!m_pixels || width <= 0 || height <= 0)
        return false;
    const PixelsPtr scaled = Scaled(*m_pixels, m_pixels->Bounds(), width, height, mode != 1);
    if (!scaled)
        return false;
    CxImage& target = result ? *result : *this;
    // Saved first, because the target may be this picture and the assignment replaces its type.
    const DWORD type = m_type;
    target = FromPixels(scaled, m_hasAlpha);
    target.m_type = type;
    return true;
}

bool CxImage::Crop(int left, int top, int right, int bottom, CxImage* result) {
    const RECT wanted{left, top, right, bottom};
    RECT part{0, 0, GetWidth(), GetHeight()};
    // Sides beyond the picture are cut off: 80 to 150 of a width of 100 leaves 20 columns. A
    // rectangle wholly outside fails and leaves the target alone.
    if (!IntersectRect(&part, &part, &wanted))
        return false;
    auto pixels = MakePixels(part.right - part.left, part.bottom - part.top);
    CopyPixels(*pixels, 0, 0, *m_pixels, part);
    CxImage& target = result ? *result : *this;
    const DWORD type = m_type;
    target = FromPixels(std::move(pixels), m_hasAlpha);
    target.m_type = type;
    return true;
}

HBITMAP CxImage::MakeBitmap(HDC) const {
    if (!m_pixels)
        return nullptr;
    // The bitmap gets its own pixels, so drawing into it does not change this picture. The context
    // is not used.
    auto copy = MakePixels(GetWidth(), GetHeight());
    CopyPixels(*copy, 0, 0, *m_pixels, copy->Bounds());
    return static_cast<HBITMAP>(Enter(new BitmapObject(std::move(copy), 32)));
}

HICON CxImage::MakeIcon() const {
    if (!m_pixels)
        return nullptr;
    auto* const icon = new IconObject;
    icon->pixels = MakePixels(GetWidth(), GetHeight());
    CopyPixels(*icon->pixels, 0, 0, *m_pixels, icon->pixels->Bounds());
    // The hot spot is the middle, such as 16, 16 for 32 by 32 pixels.
    icon->hotSpot = {GetWidth() / 2, GetHeight() / 2};
    return static_cast<HICON>(Enter(icon));
}

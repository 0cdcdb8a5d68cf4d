#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QImage>

#include <atomic>

#include "platform/display/Copying.h"
#include "platform/display/DisplayThread.h"
#include "platform/display/XServer.h"

// The clipboard. Qt writes it; reading through Qt would freeze every window when the owner hangs.
namespace display {
namespace {

constexpr auto c_limit = std::chrono::milliseconds(300);

// What we copied last; it is the clipboard as long as no other program copied something.
std::mutex g_lock;
bool g_ours = false;
int g_underway = 0;  // changes of ours that the display has not carried out: until then its notices are old
std::string g_text;
gdi::PixelsPtr g_picture;
std::atomic<void (*)()> g_sink{nullptr};

void Keep(std::string text, gdi::PixelsPtr picture) {
    std::lock_guard guard(g_lock);
    g_ours = true;
    ++g_underway;
    g_text = std::move(text);
    g_picture = std::move(picture);
}

void Change(std::function<void(QClipboard& clipboard)> change) {
    OnDisplay([change = std::move(change)] {
        change(*QApplication::clipboard());
        std::lock_guard guard(g_lock);
        --g_underway;
    });
}

gdi::PixelsPtr PixelsOf(QImage image) {
    if (image.isNull())
        return nullptr;
    image = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const gdi::PixelsPtr pixels = gdi::MakePixels(image.width(), image.height());
    for (int y = 0; y < image.height(); ++y)
        std::copy_n(reinterpret_cast<const uint32_t*>(image.constScanLine(y)), image.width(), pixels->Row(y));
    return pixels;
}

}  // namespace

void WatchClipboard() {
    QObject::connect(QApplication::clipboard(), &QClipboard::dataChanged, [] {
        const QClipboard& clipboard = *QApplication::clipboard();
        std::unique_lock lock(g_lock);
        if (g_underway)
            return;
        // Web pages and the editor for code copy past us: what they have copied is at hand.
        g_ours = clipboard.ownsClipboard() || !HasDisplay();
        g_text = g_ours ? clipboard.text().toStdString() : "";
        g_picture = g_ours ? PixelsOf(clipboard.image()) : nullptr;
        lock.unlock();
        if (const auto sink = g_sink.load())
            sink();
    });
}

void SetClipboardSink(void (*sink)()) {
    g_sink = sink;
}

void CopyText(const std::string& text) {
    Keep(text, nullptr);
    Change([text](QClipboard& clipboard) { clipboard.setText(QString::fromStdString(text)); });
}

void CopyPicture(gdi::PixelsPtr picture) {
    Keep({}, picture);
    Change([picture](QClipboard& clipboard) {
        const QImage image(reinterpret_cast<const uchar*>(picture->Row(0)), picture->Width(), picture->Height(),
                           picture->Stride() * 4, QImage::Format_RGB32);
        clipboard.setImage(image.copy());
    });
}

void EmptyClipboard() {
    Keep({}, nullptr);
    Change([](QClipboard& clipboard) { clipboard.clear(); });
}

bool PasteText(std::string& text) {
    {
        std::lock_guard guard(g_lock);
        if (g_ours) {
            text = g_text;
            return !text.empty();
        }
    }
    return xserver::ReadClipboard("UTF8_STRING", text, c_limit);
}

gdi::PixelsPtr PastePicture() {
    {
        std::lock_guard guard(g_lock);
        if (g_ours)
            return g_picture;
    }
    std::string data;
    if (!xserver::ReadClipboard("image/png", data, c_limit))
        return nullptr;
    return PixelsOf(QImage::fromData(reinterpret_cast<const uchar*>(data.data()), static_cast<int>(data.size())));
}

bool ClipboardHasText() {
    std::string text;
    return PasteText(text) && !text.empty();
}

bool ClipboardHasPicture() {
    return PastePicture() != nullptr;
}

}  // namespace display

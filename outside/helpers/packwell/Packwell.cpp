#include <cstring>
#include <string>

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"

#define EXPORT extern "C" __attribute__((visibility("default")))

// Compressed texts for those who load this module by name. 0 is success. Called first without a buffer, to learn the
// length, then with one of at least that length and a byte.

namespace {

int Give(const std::string& text, char* buffer, int* length) {
    if (!length)
        return 1;
    if (buffer)
        memcpy(buffer, text.data(), text.size());
    *length = static_cast<int>(text.size());
    return 0;
}

int GiveUnpacked(const std::string& data, char* buffer, int* length) {
    std::string text;
    return packed::Unpack(data, text) ? Give(text, buffer, length) : 1;
}

}  // namespace

EXPORT int Packwell() {
    return 1;
}

EXPORT int FileDecompress(const char* from, const char* to) {
    std::string data, text;
    const bool done = from && to && files::Read(from, data) && packed::Unpack(data, text) && files::Write(to, text);
    return done ? 0 : 1;
}

EXPORT int FileDecompressToStrEx(const char* file, char* buffer, int* length) {
    std::string data;
    return file && files::Read(file, data) ? GiveUnpacked(data, buffer, length) : 1;
}

EXPORT int StrCompressToFile(const char* text, const char* file) {
    return text && file && files::Write(file, packed::Pack(text)) ? 0 : 1;
}

EXPORT int StrCompressToStr(const char* text, char* buffer, int* length) {
    return text ? Give(packed::Pack(text), buffer, length) : 1;
}

EXPORT int StrDecompressToStr(const char* data, int dataLength, char* buffer, int* length) {
    return data && dataLength > 0 ? GiveUnpacked(std::string(data, dataLength), buffer, length) : 1;
}

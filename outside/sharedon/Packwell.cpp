/*
 * Wraps the packing of texts in calls that take plain pointers and answer 0 for success and 1 for
 * failure. Input pointers are checked here, the packed form by the unpacking itself, and results
 * leave through one helper that allocates the buffer for the caller. The object has no state of
 * its own, so the calls need no order.
 */
#include "outside/sharedon/Packwell.h"

#include <cstring>
#include <string>

#include "outside/sharedon/PackedText.h"
#include "platform/system/Files.h"

namespace {

int HandOut(const std::string& content, char** text, int* length) {
    if (!text || !length)
        return 1;
    *text = new char[content.size() + 1];
    // Copies the closing zero too, while the reported length leaves it out: "abc" takes 4 bytes
    // and reports 3.
    memcpy(*text, content.c_str(), content.size() + 1);
    *length = static_cast<int>(content.size());
    return 0;
}

int UnpackAndHandOut(const std::string& packed, char** text, int* length) {
    std::string content;
    return packed::Unpack(packed, content) ? HandOut(content, text, length) : 1;
}

}  // namespace

CPackwell::CPackwell() = default;
CPackwell::~CPackwell() = default;

CPackwell& CPackwell::GetInstance() {
    // Created on first use and never destroyed, so it stays usable while static objects are torn
    // down.
    static CPackwell& instance = *new CPackwell;
    return instance;
}

int CPackwell::Load() {
    // Here non-zero means available, the reverse of the other calls.
    return 1;
}

void CPackwell::Release() {}

int CPackwell::FileDecompressToStrEx(const char* file, char** text, int* length) {
    std::string content;
    return file && files::Read(file, content) ? UnpackAndHandOut(content, text, length) : 1;
}

int CPackwell::StrCompressToFile(const char* text, const char* file) {
    return text && file && files::Write(file, packed::Pack(text)) ? 0 : 1;
}

int CPackwell::StrCompressToStr(const char* text, char** data, int* length) {
    return text ? HandOut(packed::Pack(text), data, length) : 1;
}

int CPackwell::StrDeCompressToStr(const char* data, int dataLength, char** text, int* length) {
    return data && dataLength > 0 ? UnpackAndHandOut(std::string(data, dataLength), text, length) : 1;
}

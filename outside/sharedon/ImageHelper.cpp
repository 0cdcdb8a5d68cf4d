/*
 * Loads pictures from web addresses or from files. Both overloads send web addresses through
 * Fetch, which downloads the bytes and decodes them at once, so only data that is a picture gets
 * further. One then stores the original bytes unchanged, the other returns the decoded picture.
 */
#include "outside/sharedon/ImageHelper.h"

#include "outside/sharedon/HttpTransfer.h"
#include "platform/gdi/Picture.h"
#include "platform/system/Files.h"

namespace {

constexpr size_t LARGEST = 10 * 1024 * 1024;

bool IsWebAddress(const std::string& address) {
    return address.starts_with("http://") || address.starts_with("https://");
}

// The file's bytes; empty when the address gives no picture.
std::string Fetch(const std::string& address, CxImage& picture) {
    HttpExchange exchange;
    exchange.address = address;
    exchange.limit = LARGEST;
    HttpReply reply = Transfer(std::move(exchange));
    // A complete reply may still be an error page, so the status is checked as well.
    if (!reply.complete || reply.status != 200)
        return {};
    const auto* bytes = reinterpret_cast<const BYTE*>(reply.body.data());
    if (!picture.Decode(bytes, static_cast<DWORD>(reply.body.size())))
        return {};
    return std::move(reply.body);
}

}  // namespace

bool CImageHelper::LoadImageFromUrl(const std::string& address, const std::string& file) {
    CxImage picture;
    const std::string content = IsWebAddress(address) ? Fetch(address, picture) : std::string();
    // Empty content stands for every failure and stops the write, which keeps an existing file.
    return !content.empty() && files::Write(file, content);
}

std::shared_ptr<CxImage> CImageHelper::LoadImageFromUrl(const std::string& addressOrFile) {
    auto picture = std::make_shared<CxImage>();
    if (IsWebAddress(addressOrFile))
        Fetch(addressOrFile, *picture);
    else
        picture->Load(addressOrFile.c_str());
    return picture->IsValid() ? picture : nullptr;
}

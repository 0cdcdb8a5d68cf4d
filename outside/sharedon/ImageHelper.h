#pragma once

#include <memory>
#include <string>

#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/Url.h"
#include "platform/gdi/Picture.h"
#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

// Pictures from the web or from a file. Here in the header, so that the common library needs no windows.
class CImageHelper {
public:
    // Fetches a picture into a file; what is no picture leaves the old file.
    static bool LoadImageFromUrl(const std::string& address, const std::string& file) {
        CxImage picture;
        const std::string content = IsWebAddress(address) ? Fetch(address, picture) : std::string();
        return !content.empty() && files::Write(file, content);
    }

    static std::shared_ptr<CxImage> LoadImageFromUrl(const std::string& addressOrFile) {  // null: failed
        auto picture = std::make_shared<CxImage>();
        if (IsWebAddress(addressOrFile))
            Fetch(addressOrFile, *picture);
        else
            picture->Load(addressOrFile.c_str());
        return picture->IsValid() ? picture : nullptr;
    }

private:
    static constexpr size_t LARGEST = 10 * 1024 * 1024;
    static constexpr int LONGEST = 30000;  // milliseconds

    // The file's bytes; empty when the address gives no picture.
    static std::string Fetch(const std::string& address, CxImage& picture) {
        HttpExchange exchange;
        exchange.address = address;
        exchange.limit = LARGEST;
        exchange.milliseconds = LONGEST;
        HttpReply reply = Transfer(std::move(exchange));
        const auto* bytes = reinterpret_cast<const BYTE*>(reply.body.data());
        const bool good =
            reply.complete && reply.status == 200 && picture.Decode(bytes, static_cast<DWORD>(reply.body.size()));
        return good ? std::move(reply.body) : std::string();
    }
};

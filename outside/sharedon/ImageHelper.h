#pragma once

#include <memory>
#include <string>

class CxImage;

class CImageHelper {
public:
    // Fetches a picture into a file; what is no picture leaves the old file.
    static bool LoadImageFromUrl(const std::string& address, const std::string& file);
    static std::shared_ptr<CxImage> LoadImageFromUrl(const std::string& addressOrFile);  // null: failed
};

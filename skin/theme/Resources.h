#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "skin/theme/Element.h"

namespace skin {

using ImagePtr = std::shared_ptr<CSkinDrawImage>;

// All that one skin defines, by name.
struct Theme {
    struct Font {
        std::string face;
        int size;
        bool bold, underline;
    };
    std::map<std::string, Font> fonts;
    std::map<std::string, COLORREF> colors;
    std::map<std::string, HCURSOR> cursors;
    std::map<std::string, ImagePtr> images;
    std::map<std::string, std::string> commandImages;
    std::vector<CSkinElement> elements;
    bool hasBadFont = false;
};

// The one store of the loaded skin; a second skin is laid over the first. Any thread may use it.
class CSkinResourceManager {
public:
    void Add(Theme theme);
    void Clear();

    // The element of that name, else the one named like its kind.
    std::optional<CSkinElement> GetElement(const std::string& kind, const std::string& name = {}) const;
    HFONT GetFont(const std::string& name) const;
    std::optional<COLORREF> GetColor(const std::string& name) const;
    HCURSOR GetCursor(const std::string& name) const;
    HBRUSH GetBrush(COLORREF color);  // stays the store's

    ImagePtr FindImage(const std::string& name) const;
    Picture GetImage(const std::string& name) const;
    void AddImageFile(const std::string& path);  // under its path, unless that name is taken
    bool DeleteImageItem(const std::string& name);

    bool AddMenuImage(const std::string& command, const std::string& image);  // the first one stays
    bool RemoveMenuImage(const std::string& command);
    Picture GetMenuImage(const std::string& command) const;
    int CountMenuImages() const;

private:
    mutable std::mutex m_lock;
    std::map<std::string, HFONT> m_fonts;
    std::vector<HFONT> m_allFonts;  // replaced ones too: controls may still hold them
    std::map<std::string, COLORREF> m_colors;
    std::map<std::string, HCURSOR> m_cursors;
    std::map<COLORREF, HBRUSH> m_brushes;
    std::map<std::string, ImagePtr> m_images;
    std::map<std::string, std::string> m_menuImages;
    std::map<std::pair<std::string, std::string>, CSkinElement> m_elements;
};

CSkinResourceManager& Resources();

}  // namespace skin

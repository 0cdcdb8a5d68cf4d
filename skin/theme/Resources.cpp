#include "skin/theme/Resources.h"

#include "platform/gdi/Gdi.h"
#include "platform/system/Files.h"

namespace skin {
namespace {

template <class Map>
typename Map::mapped_type Lookup(const Map& map, const std::string& name) {
    const auto found = map.find(name);
    return found == map.end() ? typename Map::mapped_type() : found->second;
}

HFONT MakeFont(const Theme::Font& font) {
    if (font.size <= 0)
        return nullptr;
    return CreateFont(font.size, 0, 0, 0, font.bold ? FW_BOLD : FW_NORMAL, FALSE, font.underline, FALSE,
                      DEFAULT_CHARSET, 0, 0, PROOF_QUALITY, FF_SWISS, font.face.c_str());
}

}  // namespace

CSkinResourceManager& Resources() {
    static auto* const s_store = new CSkinResourceManager;  // windows may paint while the process ends
    return *s_store;
}

void CSkinResourceManager::Add(Theme theme) {
    const std::lock_guard guard(m_lock);
    for (const auto& [name, font] : theme.fonts)
        m_allFonts.push_back(m_fonts[name] = MakeFont(font));
    for (const auto& [name, color] : theme.colors)
        m_colors[name] = color;
    for (const auto& [name, cursor] : theme.cursors)
        m_cursors[name] = cursor;
    for (const auto& [name, image] : theme.images)
        m_images[name] = image;
    for (const auto& [command, image] : theme.commandImages) {
        if (m_images.contains(image))
            m_menuImages.emplace(command, image);
    }
    for (CSkinElement& element : theme.elements) {
        CSkinElement& place = m_elements[{element.kind, element.id}];
        place = std::move(element);
    }
}

void CSkinResourceManager::Clear() {
    const std::lock_guard guard(m_lock);
    for (const HFONT font : m_allFonts)
        DeleteObject(font);
    for (const auto& [color, brush] : m_brushes)
        DeleteObject(brush);
    m_fonts.clear();
    m_allFonts.clear();
    m_colors.clear();
    m_cursors.clear();
    m_brushes.clear();
    m_images.clear();
    m_menuImages.clear();
    m_elements.clear();
}

std::optional<CSkinElement> CSkinResourceManager::GetElement(const std::string& kind, const std::string& name) const {
    const std::lock_guard guard(m_lock);
    auto found = m_elements.find({kind, name});
    if (found == m_elements.end())
        found = m_elements.find({kind, kind});
    return found == m_elements.end() ? std::nullopt : std::optional(found->second);
}

HFONT CSkinResourceManager::GetFont(const std::string& name) const {
    const std::lock_guard guard(m_lock);
    return Lookup(m_fonts, name);
}

std::optional<COLORREF> CSkinResourceManager::GetColor(const std::string& name) const {
    const std::lock_guard guard(m_lock);
    const auto found = m_colors.find(name);
    return found == m_colors.end() ? std::nullopt : std::optional(found->second);
}

HCURSOR CSkinResourceManager::GetCursor(const std::string& name) const {
    const std::lock_guard guard(m_lock);
    return Lookup(m_cursors, name);
}

HBRUSH CSkinResourceManager::GetBrush(COLORREF color) {
    const std::lock_guard guard(m_lock);
    HBRUSH& brush = m_brushes[color];
    if (!brush)
        brush = CreateSolidBrush(color);
    return brush;
}

ImagePtr CSkinResourceManager::FindImage(const std::string& name) const {
    const std::lock_guard guard(m_lock);
    return Lookup(m_images, name);
}

Picture CSkinResourceManager::GetImage(const std::string& name) const {
    const ImagePtr image = FindImage(name);
    return image ? image->Load() : Picture();
}

void CSkinResourceManager::AddImageFile(const std::string& path) {
    std::string bytes;
    if (path.empty() || FindImage(path) || !files::Read(path, bytes))
        return;
    const std::lock_guard guard(m_lock);
    m_images.emplace(path, std::make_shared<CSkinDrawImage>(std::move(bytes)));
}

bool CSkinResourceManager::DeleteImageItem(const std::string& name) {
    const std::lock_guard guard(m_lock);
    return m_images.erase(name);
}

bool CSkinResourceManager::AddMenuImage(const std::string& command, const std::string& image) {
    const std::lock_guard guard(m_lock);
    return m_menuImages.emplace(command, image).second;
}

bool CSkinResourceManager::RemoveMenuImage(const std::string& command) {
    const std::lock_guard guard(m_lock);
    return m_menuImages.erase(command);
}

Picture CSkinResourceManager::GetMenuImage(const std::string& command) const {
    std::unique_lock guard(m_lock);
    const std::string image = Lookup(m_menuImages, command);
    guard.unlock();
    return GetImage(image);
}

int CSkinResourceManager::CountMenuImages() const {
    const std::lock_guard guard(m_lock);
    return static_cast<int>(m_menuImages.size());
}

}  // namespace skin

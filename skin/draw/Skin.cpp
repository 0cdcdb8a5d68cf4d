/*
 * Reads the table of colours and icons, and collects what the skin consists of. Picture writes a
 * file at once and remembers its id, Element checks and appends tags, and WriteDocument puts both
 * into the XML. So it has to come after all pictures and elements have been added. Unknown names
 * and failed writes throw, which ends the run.
 */
#include "skin/draw/Skin.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

// The order matters: in Tag the values of `second` win over those of `first`.
Attributes operator+(Attributes first, const Attributes& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// Attributes come out sorted by name. Values are written as they are, without escaping.
std::string Tag(const std::string& name, const Attributes& attributes) {
    std::map<std::string, std::string> unique;  // a later one takes the place of an earlier one
    for (const auto& [key, value] : attributes)
        unique[key] = value;
    std::string tag = "      <" + name;
    for (const auto& [key, value] : unique)
        tag += " " + key + "=\"" + value + "\"";
    return tag + "/>\n";
}

Skin::Skin(const std::string& tableFile, std::string folder) : m_folder(paths::FromNative(folder)) {
    std::ifstream(tableFile) >> m_table;
    // "#1A2B3C" becomes 0xFF1A2B3C: the sign is cut off and the colour made opaque. Market names
    // get their prefix, so both sides may use the same name.
    for (const auto& [side, prefix] : {std::pair("paper", ""), std::pair("market", "market.")}) {
        for (const std::string& name : m_table[side].getMemberNames())
            m_colors[prefix + name] = 0xFF000000 | std::stoul(m_table[side][name].asString().substr(1), nullptr, 16);
    }
}

Argb Skin::operator[](const std::string& color) const {
    const auto found = m_colors.find(color);
    if (found == m_colors.end())
        throw std::runtime_error("The table has no colour " + color);
    return found->second;
}

Icon Skin::IconOf(const std::string& name) const {
    if (!m_table["icons"].isMember(name))
        throw std::runtime_error("The table has no icon " + name);
    Icon icon;
    for (const Json::Value& line : m_table["icons"][name]) {
        // The entry "fill" only sets the flag. No number can be read from it, so it leaves an
        // empty line, which adds no segment.
        icon.isFilled |= line.asString() == "fill";
        std::vector<Dot>& dots = icon.lines.emplace_back();
        std::istringstream numbers(line.asString());
        Dot dot;
        // Reads pairs such as "1,2 3,4" and stops at the first thing that is not one.
        for (char comma; numbers >> dot.x >> comma >> dot.y;)
            dots.push_back(dot);
    }
    return icon;
}

// What is as it was stays untouched: a client may be running on it.
void Skin::WriteFile(const std::string& name, const std::string& bytes) const {
    const std::string path = m_folder + "/" + name;
    // Empty bytes count as a failure, so a failed encoding cannot replace a good file.
    if (bytes.empty() || (files::Read(path) != bytes && !files::Write(path, bytes)))
        throw std::runtime_error("Cannot write " + path);
}

std::string Skin::Picture(const std::string& id, const Sheet& sheet) {
    std::string bytes;
    CxImage::FromPixels(sheet.Pixels(), true).Encode(bytes, CXIMAGE_FORMAT_PNG);
    // The id is also the file's name, so using one twice overwrites the earlier picture.
    WriteFile(m_images[id] = "Default/" + id + ".png", bytes);
    return id;
}

void Skin::CheckColors(const std::string& tags) const {
    // In textColor="#market.white" the search stops at the opening quote and the name runs from
    // two behind it to the closing quote. The lookup is made only for its throw.
    for (size_t at = 0; (at = tags.find("\"#", at)) != tags.npos; at += 2)
        (*this)[tags.substr(at + 2, tags.find('"', at + 1) - at - 2)];
}

void Skin::Element(const std::string& kind, const std::string& id, const Attributes& attributes,
                   const std::string& children) {
    const std::string tags = Tag("attribute", attributes) + children;
    // Checked before it is appended, children included.
    CheckColors(tags);
    m_elements += "    <item class=\"" + kind + "\" id=\"" + id + "\">\n" + tags + "    </item>\n";
}

void Skin::WriteDocument() const {
    struct Font {
        const char *id, *face, *cellHeight, *bold;
    };
    constexpr Font c_fonts[] = {{"base", "宋体", "12", "false"},
                                {"letters15", "微软雅黑", "19", "false"},
                                {"letters16", "微软雅黑", "20", "false"},
                                {"letters16.bold", "微软雅黑", "20", "true"},
                                {"letters18", "微软雅黑", "22", "false"}};
    std::string xml = "<?xml version=\"1.0\" encoding=\"GB2312\"?>\n<theme>\n  <font>\n";
    for (const Font& font : c_fonts)
        xml +=
            Tag("item", {{"id", font.id}, {"fontface", font.face}, {"fontsize", font.cellHeight}, {"bold", font.bold}});
    xml += "  </font>\n  <color>\n";
    // Maps are sorted, so the same table and pictures give the same text, and WriteFile can leave
    // the document untouched.
    for (const auto& [name, color] : m_colors) {
        // 0xFF1A2B3C comes out as RGB(26,43,60).
        const auto channel = [&](int shift) { return std::to_string(color >> shift & 0xFF); };
        xml += Tag("item", {{"id", name}, {"value", "RGB(" + channel(16) + "," + channel(8) + "," + channel(0) + ")"}});
    }
    // The cursor's value has a "#" but is no colour. It passes because only Element checks its
    // tags.
    xml += "  </color>\n  <cursor>\n" + Tag("item", {{"id", "hand"}, {"value", "#32649"}}) + "  </cursor>\n  <image>\n";
    for (const auto& [id, file] : m_images)
        xml += Tag("item", {{"id", id}, {"value", file}});
    WriteFile("KZRSkins.xml", xml + "  </image>\n  <constrol>\n" + m_elements + "  </constrol>\n</theme>\n");
}

/*
 * Reads and changes INI files by splitting them into lines, editing the lines and writing the
 * whole text back. Each call builds its own Document from the disk, so nothing is cached between
 * calls. Changes hold one lock from reading to saving; readers take none, as a save replaces the
 * file in one step and they see either the old or the new text. The global functions at the end
 * translate null pointers and buffers into calls of the namespace.
 */
#include "platform/system/Ini.h"

#include <cstring>
#include <mutex>

#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

namespace ini {
namespace {

// Saving writes `text` alone; the other fields serve the search. Whoever changes an entry must
// therefore change its `text`.
struct Line {
    std::string text;  // as in the file, without its end
    // A section line bears the name it opens; lines above the first one have an empty name.
    std::string section;
    std::string key;  // empty for section lines, comments and blank lines
    std::string value;
    bool opensSection = false;
};

// Takes one pair of quotation marks off, which keep blanks at the ends.
std::string Unquoted(std::string_view value) {
    // Two characters at least, or a lone quotation mark would count as both opening and closing.
    const bool quoted = value.size() >= 2 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0];
    return std::string(quoted ? value.substr(1, value.size() - 2) : value);
}

// The counterpart of Unquoted: marks are added where reading would otherwise lose something, be it
// outer blanks or the value's own pair. "x" with its marks is written with two pairs, of which
// reading removes one.
std::string Quoted(std::string_view value) {
    std::string line(value);
    // Comes before the test below: a line break at the end becomes a blank, which then needs the
    // marks.
    for (char& c : line) {
        if (c == '\r' || c == '\n' || c == 0)  // would begin another entry
            c = ' ';
    }
    const bool needed = text::Trim(line) != line || Unquoted(line) != line;
    return needed ? '"' + line + '"' : line;
}

class Document {
public:
    explicit Document(std::string_view file) : m_file(file) {
        m_read = files::Read(file, m_content);
        std::string section;
        std::string_view rest = m_content;
        while (!rest.empty()) {
            const size_t end = rest.find('\n');
            std::string_view text = rest.substr(0, end);
            rest.remove_prefix(end == std::string_view::npos ? rest.size() : end + 1);
            if (text.ends_with('\r'))
                text.remove_suffix(1);
            // Parse updates `section`, so a section line applies to all lines behind it until the
            // next.
            lines.push_back(Parse(text, section));
        }
    }

    bool Save() const {
        // A missing file was not read either, but there is nothing to lose and it may be made.
        if (!m_read && files::Exists(m_file))
            return false;  // what could not be read is not overwritten
        // One kind of line end for the whole file: "\r\n" when it occurs anywhere or the text is
        // empty, otherwise "\n".
        const char* const end = m_content.find("\r\n") != std::string::npos || m_content.empty() ? "\r\n" : "\n";
        std::string content;
        for (const Line& line : lines)
            content.append(line.text).append(end);
        // An unchanged text counts as saved without touching the disk, so deleting a key from a
        // missing file succeeds and makes no file.
        return content == m_content || files::Save(m_file, content);
    }

    // The first match wins when a key occurs twice. The pointer leads into `lines` and is valid
    // only until lines are added or removed.
    Line* Find(std::string_view section, std::string_view key) {
        for (Line& line : lines) {
            if (!line.key.empty() && text::EqualNoCase(line.section, section) && text::EqualNoCase(line.key, key))
                return &line;
        }
        return nullptr;
    }

    // Behind the last entry of the section, so that blank lines before the next one stay there.
    void Add(std::string_view section, const std::string& text) {
        // With "[A]", "x=1", a blank line and "[B]", `place` for A ends as 2, between "x=1" and
        // the blank line. 0 means that the section does not exist, and it is then begun at the end
        // of the file.
        size_t place = 0;
        for (size_t i = 0; i < lines.size(); ++i) {
            if (text::EqualNoCase(lines[i].section, section) && (lines[i].opensSection || !lines[i].key.empty()))
                place = i + 1;
        }
        if (place == 0) {
            lines.push_back({"[" + std::string(section) + "]", std::string(section), {}, {}, true});
            place = lines.size();
        }
        lines.insert(lines.begin() + place, {text, std::string(section), {}, {}, false});
    }

    std::vector<Line> lines;

private:
    static Line Parse(std::string_view text, std::string& section) {
        Line line{std::string(text), {}, {}, {}, false};
        const std::string_view trimmed = text::Trim(text);
        if (trimmed.starts_with('[')) {
            // In GBK the second byte of a character can equal "]", so the plain find that suffices
            // for "=" below would not do here.
            const size_t end = text::Find(trimmed, "]");
            // For "[Main]" `end` is 5 and the four characters from 1 on are taken. Without a
            // closing bracket the rest of the line is the name.
            section = text::Trim(trimmed.substr(1, end == std::string_view::npos ? end : end - 1));
            line.opensSection = true;
        } else if (const size_t equals = trimmed.find('=');  // never a second byte
                   equals != std::string_view::npos && !trimmed.starts_with(';')) {
            // The first "=" divides: "a=b=c" is key "a" with value "b=c". A line with nothing
            // before it gets an empty key and is kept but never found.
            line.key = text::Trim(trimmed.substr(0, equals));
            line.value = Unquoted(text::Trim(trimmed.substr(equals + 1)));
        }
        line.section = section;
        return line;
    }

    std::string m_file;
    std::string m_content;
    bool m_read;
};

std::mutex g_writing;  // two threads that change one file must not lose each other's values

}  // namespace

std::string GetString(std::string_view file, std::string_view section, std::string_view key, std::string_view absent,
                      bool* present) {
    Document document(file);
    const Line* const line = document.Find(section, key);
    if (present)
        *present = line != nullptr;
    return line ? line->value : std::string(absent);
}

// Missing and empty values give `absent`, but text without a leading number gives 0. "12px" gives
// 12, "010" gives 10 and "0x1F" gives 31. Parsing in 64 bits lets "0xFFFFFFFF" become -1 in the
// cast.
int GetInt(std::string_view file, std::string_view section, std::string_view key, int absent) {
    const std::string value = GetString(file, section, key);
    if (value.empty())
        return absent;
    const bool hexadecimal = value.starts_with("0x") || value.starts_with("0X");
    return static_cast<int>(strtoll(value.c_str(), nullptr, hexadecimal ? 16 : 10));
}

std::vector<std::string> Sections(std::string_view file) {
    std::vector<std::string> names;
    // Naming the member directly keeps the temporary Document alive for the whole loop; Keys and
    // Entries rely on this too.
    for (const Line& line : Document(file).lines) {
        if (line.opensSection)
            names.push_back(line.section);
    }
    return names;
}

std::vector<std::string> Keys(std::string_view file, std::string_view section) {
    std::vector<std::string> names;
    for (const Line& line : Document(file).lines) {
        if (!line.key.empty() && text::EqualNoCase(line.section, section))
            names.push_back(line.key);
    }
    return names;
}

std::vector<std::pair<std::string, std::string>> Entries(std::string_view file, std::string_view section) {
    std::vector<std::pair<std::string, std::string>> entries;
    for (const Line& line : Document(file).lines) {
        if (!line.key.empty() && text::EqualNoCase(line.section, section))
            entries.emplace_back(line.key, line.value);
    }
    return entries;
}

bool SetString(std::string_view file, std::string_view section, std::string_view key, std::string_view value) {
    // Taken before the file is read, or a change saved in between would be overwritten with the
    // older text.
    const std::lock_guard lock(g_writing);
    Document document(file);
    const std::string text = std::string(key) + "=" + Quoted(value);
    if (Line* const line = document.Find(section, key))
        line->text = text;
    else
        document.Add(section, text);
    return document.Save();
}

bool SetInt(std::string_view file, std::string_view section, std::string_view key, int value) {
    return SetString(file, section, key, std::to_string(value));
}

bool DeleteKey(std::string_view file, std::string_view section, std::string_view key) {
    const std::lock_guard lock(g_writing);
    Document document(file);
    // Removes all matches, since deleting only the first would bring a later duplicate to light.
    std::erase_if(document.lines, [&](const Line& line) {
        return !line.key.empty() && text::EqualNoCase(line.section, section) && text::EqualNoCase(line.key, key);
    });
    return document.Save();
}

bool DeleteSection(std::string_view file, std::string_view section) {
    const std::lock_guard lock(g_writing);
    Document document(file);
    // Takes the section line, its entries and also the comments and blank lines up to the next
    // section.
    std::erase_if(document.lines, [&](const Line& line) { return text::EqualNoCase(line.section, section); });
    return document.Save();
}

}  // namespace ini

DWORD GetPrivateProfileString(LPCTSTR section, LPCTSTR key, LPCTSTR absent, char* buffer, DWORD size, LPCTSTR file) {
    if (!buffer || size == 0)
        return 0;
    const std::string value = ini::GetString(file, section, key, absent ? absent : "");
    // One byte is kept for the closing zero: "hello" in a buffer of 4 becomes "hel" and the answer
    // is 3.
    const DWORD length = min<DWORD>(value.size(), size - 1);
    memcpy(buffer, value.data(), length);
    buffer[length] = 0;
    return length;
}

UINT GetPrivateProfileInt(LPCTSTR section, LPCTSTR key, INT absent, LPCTSTR file) {
    return ini::GetInt(file, section, key, absent);
}

BOOL WritePrivateProfileString(LPCTSTR section, LPCTSTR key, LPCTSTR value, LPCTSTR file) {
    // Must be tested first: a null key means the whole section, whatever `value` is.
    if (!key)
        return ini::DeleteSection(file, section);
    return value ? ini::SetString(file, section, key, value) : ini::DeleteKey(file, section, key);
}

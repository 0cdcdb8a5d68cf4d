#include "skin/theme/Slips.h"

#include <algorithm>
#include <charconv>
#include <set>
#include <utility>

namespace skin {
namespace {

constexpr std::string_view c_blanks = " \t\r\n", c_endsOfValue = " \t\r\n/>", c_endsOfName = " \t\r\n/>=\"'";
constexpr std::string_view c_references[] = {"&lt;", "&gt;", "&amp;", "&quot;", "&apos;"};
// What is no element, with its end.
constexpr std::pair<std::string_view, std::string_view> c_others[] = {
    {"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<!", ">"}, {"<?", ">"}, {"</", ">"}};

bool IsReference(std::string_view text) {
    if (!text.starts_with("&#"))
        return std::ranges::any_of(c_references, [&](std::string_view one) { return text.starts_with(one); });
    const bool isHex = text.substr(2).starts_with('x');
    const char* const end = text.data() + text.size();
    unsigned code = 0;
    const char* const behind = std::from_chars(text.data() + 2 + isHex, end, code, isHex ? 16 : 10).ptr;
    return code && code <= 0x10FFFF && behind != end && *behind == ';';
}

class Copier {
public:
    explicit Copier(std::string_view xml) : m_xml(xml) {}

    std::string Copy() {
        while (m_at < m_xml.size()) {
            const auto* const other = std::ranges::find_if(
                c_others, [&](const auto& one) { return m_xml.substr(m_at).starts_with(one.first); });
            if (other != std::end(c_others))
                CopyTo(Behind(other->second, m_at + other->first.size()));
            else if (m_xml[m_at] == '<')
                CopyTag();
            else
                CopyTo(m_xml.find('<', m_at));
        }
        return std::move(m_copy);
    }

private:
    size_t Behind(std::string_view mark, size_t from) const {
        const size_t found = m_xml.find(mark, from);
        return found == m_xml.npos ? found : found + mark.size();
    }

    void CopyTo(size_t end) {
        for (end = std::min(end, m_xml.size()); m_at < end; ++m_at) {
            m_copy += m_xml[m_at];
            if (m_xml[m_at] == '&' && !IsReference(m_xml.substr(m_at)))
                m_copy += "amp;";
        }
    }

    void CopyTag() {
        std::set<std::string_view> names;
        CopyTo(m_xml.find_first_of(c_endsOfValue, m_at));
        for (;;) {
            CopyTo(m_xml.find_first_not_of(c_blanks, m_at));
            const std::string_view name = m_xml.substr(m_at, m_xml.find_first_of(c_endsOfName, m_at) - m_at);
            if (name.empty())
                return;
            const size_t end = EndOfValue(m_at + name.size());
            const bool isFirst = names.insert(name).second, hasValue = end != m_at + name.size();
            if (isFirst && hasValue)
                CopyTo(end);
            else if (isFirst)
                m_copy.append(name).append("=\"").append(name).append("\"");
            m_at = std::min(end, m_xml.size());
        }
    }

    // Of what follows a name; the same place when that is no value.
    size_t EndOfValue(size_t from) const {
        size_t at = m_xml.find_first_not_of(c_blanks, from);
        if (at == m_xml.npos || m_xml[at] != '=')
            return from;
        at = m_xml.find_first_not_of(c_blanks, at + 1);
        if (at == m_xml.npos)
            return at;
        const bool isQuoted = m_xml[at] == '"' || m_xml[at] == '\'';
        return isQuoted ? Behind(m_xml.substr(at, 1), at + 1) : m_xml.find_first_of(c_endsOfValue, at);
    }

    const std::string_view m_xml;
    size_t m_at = 0;
    std::string m_copy;
};

}  // namespace

std::string WithoutSlips(std::string_view xml) {
    return Copier(xml).Copy();
}

}  // namespace skin

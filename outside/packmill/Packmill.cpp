#include "outside/packmill/Packmill.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Gbk.h"
#include "platform/text/Wipe.h"

namespace {

constexpr char c_separator = '\x01';  // never a byte of a GBK letter

bool ReadCount(std::string_view text, int& count) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
    return error == std::errc() && end == text.data() + text.size() && count >= 0;
}

class CRowReader final : public IRowReader {
public:
    // Only rows that are all there count: half a list would pass for a whole one.
    bool Open(std::string_view bytes) {
        if (!bytes.ends_with(c_separator))
            return false;
        m_bytes = bytes;
        for (size_t at = 0, end; at < m_bytes.size(); at = end + 1) {
            end = m_bytes.find(c_separator, at);
            m_bytes[end] = '\0';
            m_texts.push_back(&m_bytes[at]);
        }
        if (m_texts.size() < c_counts || !ReadCount(m_texts[0], m_columns) || !ReadCount(m_texts[1], m_rows))
            return false;
        if (m_columns == 0 && m_rows > 1)  // a few bytes could ask for any number of empty rows
            return false;
        return m_texts.size() - c_counts == uint64_t(m_columns) * (uint64_t(m_rows) + 1);
    }

    int ColumnCount() override { return m_columns; }
    const char* ColumnName(int column) override { return TextAt(0, column); }
    const char* ValueText(int column) override { return AtEnd() ? "" : TextAt(m_row + 1, column); }
    void NextRow() override { m_row += !AtEnd(); }
    int AtEnd() override { return m_row >= m_rows; }
    char ValueChar(int column) override { return *ValueText(column); }

    int FindColumn(const char* name) override {
        for (int column = 0; name && column < m_columns; ++column) {
            if (text::EqualNoCase(ColumnName(column), name))
                return column;
        }
        return -1;
    }

    int ValueInt(int column) override {
        return int(std::clamp<long long>(std::strtoll(ValueText(column), nullptr, 10), INT32_MIN, INT32_MAX));
    }

private:
    static constexpr size_t c_counts = 2;

    const char* TextAt(size_t line, int column) const {
        return column >= 0 && column < m_columns ? m_texts[c_counts + line * m_columns + column] : "";
    }

    std::string m_bytes;
    std::vector<const char*> m_texts;
    int m_columns = 0;
    int m_rows = 0;
    int m_row = 0;
};

class CRowPacker final : public IRowPacker {
public:
    ~CRowPacker() { Begin(); }

    void Begin() override {
        // A login's row holds a password.
        for (std::string& value : m_values)
            text::Wipe(value);
        text::Wipe(m_bytes);
        m_names.clear();
        m_values.clear();
    }

    void AddField(const char* name, char, int, int) override { m_names.emplace_back(name ? name : ""); }
    void AddText(const char* value) override { m_values.emplace_back(value ? value : ""); }
    int Length() override { return int(m_bytes.size()); }
    const char* Buffer() override { return m_bytes.c_str(); }

    void End() override {
        m_bytes.clear();
        if (m_names.size() != m_values.size() || HasSeparator(m_names) || HasSeparator(m_values))
            return;
        Append({std::to_string(m_names.size()), "1"});
        Append(m_names);
        Append(m_values);
    }

private:
    static bool HasSeparator(const std::vector<std::string>& texts) {
        return std::ranges::any_of(texts, [](const std::string& text) { return text.find(c_separator) != text.npos; });
    }

    void Append(const std::vector<std::string>& texts) {
        for (const std::string& text : texts)
            m_bytes.append(text).push_back(c_separator);
    }

    std::vector<std::string> m_names;
    std::vector<std::string> m_values;
    std::string m_bytes;
};

class CPackService final : public IPackService {
public:
    IRowReader* Unpack(const char* bytes, int length) override {
        auto reader = std::make_unique<CRowReader>();
        return bytes && length > 0 && reader->Open({bytes, size_t(length)}) ? reader.release() : nullptr;
    }
    void ReleaseUnpacker(IRowReader* reader) override { delete static_cast<CRowReader*>(reader); }
    IRowPacker* NewPacker(int) override { return new CRowPacker; }
    void ReleasePacker(IRowPacker* packer) override { delete static_cast<CRowPacker*>(packer); }
};

}  // namespace

IPackService* getPackServiceInstance(int) {
    static constinit CPackService service;
    return &service;
}

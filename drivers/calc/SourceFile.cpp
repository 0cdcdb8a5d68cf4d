/*
 * Reads a whole formula file as bytes, takes off a UTF-8 mark and keeps the text in GBK, along
 * with what PlaceInFile needs to turn a GBK offset back into a file offset.
 */
#include "drivers/calc/SourceFile.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "platform/text/Convert.h"

CSourceFile::CSourceFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("cannot read " + path);
    std::string bytes((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
    m_utf8 = text::IsUtf8(bytes);
    if (m_utf8 && bytes.starts_with("\xEF\xBB\xBF")) {
        m_mark = 3;
        bytes.erase(0, m_mark);
    }
    m_text = m_utf8 ? CString(text::Utf8ToGbk(bytes)) : CString(bytes);
}

int CSourceFile::PlaceInFile(int byte) const {
    if (!m_utf8)
        return byte;
    // A mark and one Chinese character: GBK offset 2 becomes 3 + 3 = 6.
    return static_cast<int>(m_mark + text::GbkToUtf8(m_text.Left(byte).Str()).size());
}

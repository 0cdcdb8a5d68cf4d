// A workbook in the binary format BIFF8, as the one stream of a compound file.
#include <algorithm>
#include <cstdint>
#include <set>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "trade/logic/spreadsheet/Workbook.h"

namespace {

constexpr size_t c_mostColumns = 256, c_mostRows = 65536, c_longestCell = 255, c_longestName = 31;

// Little-endian.
class Bytes {
public:
    Bytes& U8(unsigned value) { return m_bytes += static_cast<char>(value), *this; }
    Bytes& U16(unsigned value) { return U8(value).U8(value >> 8); }
    Bytes& U32(uint32_t value) { return U16(value).U16(value >> 16); }
    Bytes& Add(const Bytes& more) { return m_bytes += more.m_bytes, *this; }
    Bytes& FillTo(size_t size, char filler = 0) { return m_bytes.resize(size, filler), *this; }
    Bytes& Zeros(size_t count) { return FillTo(Size() + count); }
    Bytes& Utf16(std::u16string_view text) {
        for (const char16_t letter : text)
            U16(letter);
        return *this;
    }
    Bytes& ShortText(std::u16string_view text) { return U8(text.size()).U8(1).Utf16(text); }
    Bytes& Record(unsigned type, const Bytes& body) { return U16(type).U16(body.Size()).Add(body); }

    size_t Size() const { return m_bytes.size(); }
    const std::string& Str() const { return m_bytes; }

private:
    std::string m_bytes;
};

enum RecordType {
    Record_Eof = 0x000A,
    Record_Font = 0x0031,
    Record_Window1 = 0x003D,
    Record_CodePage = 0x0042,
    Record_BoundSheet = 0x0085,
    Record_Xf = 0x00E0,
    Record_Dimensions = 0x0200,
    Record_Label = 0x0204,
    Record_Window2 = 0x023E,
    Record_Style = 0x0293,
    Record_Bof = 0x0809,
};

constexpr unsigned c_globalsPart = 0x0005, c_sheetPart = 0x0010;
constexpr unsigned c_cellFormat = 15;  // the formats before it are those of the styles
constexpr unsigned c_textNumberFormat = 49;

Bytes Begin(unsigned part) {
    return Bytes().Record(Record_Bof, Bytes().U16(0x0600).U16(part).U16(0x0DBB).U16(1996).U32(0).U32(6));
}

bool AddRow(Bytes& part, size_t place, const ExcelSheet::Row& row) {
    for (size_t column = 0; column < row.size(); ++column) {
        const std::u16string cell = text::GbkToUtf16(row[column].Str());
        if (cell.size() > c_longestCell)
            return false;
        if (!cell.empty())  // some readers refuse the whole file for an empty one
            part.Record(Record_Label,
                        Bytes().U16(place).U16(column).U16(c_cellFormat).U16(cell.size()).U8(1).Utf16(cell));
    }
    return true;
}

std::optional<Bytes> SheetPart(const ExcelSheet& sheet, bool isShown) {
    if (sheet.header.size() > c_mostColumns || sheet.rows.size() >= c_mostRows)
        return std::nullopt;
    Bytes part = Begin(c_sheetPart);
    part.Record(Record_Dimensions, Bytes().U32(0).U32(sheet.rows.size() + 1).U16(0).U16(sheet.header.size()).U16(0));
    for (size_t place = 0; place <= sheet.rows.size(); ++place) {
        if (!AddRow(part, place, place ? sheet.rows[place - 1] : sheet.header))
            return std::nullopt;
    }
    part.Record(Record_Window2, Bytes().U16(isShown ? 0x06B6 : 0x00B6).U32(0).U32(0x40).Zeros(8));
    return part.Record(Record_Eof, {});
}

// Spreadsheet programs refuse a name that is empty, long or used, or has one of a few signs.
std::vector<std::u16string> SheetNames(const std::vector<ExcelSheet>& sheets) {
    std::vector<std::u16string> names;
    std::set<std::string> used;
    for (const ExcelSheet& sheet : sheets) {
        std::u16string name = text::GbkToUtf16(sheet.name.Str()).substr(0, c_longestName);
        std::ranges::replace_if(
            name,
            [](char16_t letter) { return std::u16string_view(u"[]:*?/\\'").find(letter) != std::u16string::npos; },
            u'_');
        for (size_t number = names.size() + 1; name.empty() || !used.insert(text::Lower(text::Utf16ToGbk(name))).second;
             ++number)
            name = text::GbkToUtf16("Sheet" + std::to_string(number));
        names.push_back(name);
    }
    return names;
}

Bytes GlobalsPart(const std::vector<std::u16string>& names, const std::vector<Bytes>& sheets, size_t firstSheetAt) {
    Bytes part = Begin(c_globalsPart);
    part.Record(Record_CodePage, Bytes().U16(1200));
    part.Record(Record_Window1, Bytes().U32(0).U16(16000).U16(10000).U16(0x38).U32(0).U16(1).U16(600));
    for (int font = 0; font < 5; ++font)
        part.Record(Record_Font, Bytes().U16(200).U16(0).U16(0x7FFF).U16(400).Zeros(6).ShortText(u"Arial"));
    for (unsigned format = 0; format <= c_cellFormat; ++format) {
        const bool ofCells = format == c_cellFormat;
        Bytes xf = Bytes().U16(0).U16(ofCells ? c_textNumberFormat : 0).U16(ofCells ? 0x0001 : 0xFFF5);
        part.Record(Record_Xf, xf.U8(0x20).U16(0).U8(ofCells ? 0x04 : 0).Zeros(8).U16(0x20C0));
    }
    part.Record(Record_Style, Bytes().U16(0x8000).U8(0).U8(0xFF));
    for (size_t i = 0, at = firstSheetAt; i < sheets.size(); at += sheets[i++].Size())
        part.Record(Record_BoundSheet, Bytes().U32(at).U16(0).ShortText(names[i]));
    return part.Record(Record_Eof, {});
}

constexpr uint32_t c_sector = 512, c_numbersInSector = c_sector / 4, c_tablesInHeader = 109;
constexpr uint32_t c_smallestStream = 4096;  // a smaller one would belong into a table of its own
constexpr uint32_t c_none = 0xFFFFFFFF, c_endOfChain = 0xFFFFFFFE, c_tableSector = 0xFFFFFFFD,
                   c_indexSector = 0xFFFFFFFC;

uint32_t PiecesOf(size_t size, size_t piece) {
    return (size + piece - 1) / piece;
}

Bytes DirectoryEntry(std::u16string_view name, unsigned type, uint32_t child, uint32_t first, uint32_t size) {
    Bytes entry = Bytes().Utf16(name).FillTo(64).U16(name.empty() ? 0 : 2 * name.size() + 2).U8(type).U8(type != 0);
    return entry.U32(c_none).U32(c_none).U32(child).FillTo(116).U32(first).U32(size).FillTo(128);
}

// Header, stream, directory, allocation table; and, where the header cannot name all of the table's sectors, an index.
std::string CompoundFile(Bytes stream) {
    const uint32_t directory = PiecesOf(std::max<size_t>(stream.Size(), c_smallestStream), c_sector);
    uint32_t tables = 0, indexes = 0;
    while (tables * c_numbersInSector < directory + 1 + tables + indexes) {
        ++tables;
        indexes = tables > c_tablesInHeader ? PiecesOf(tables - c_tablesInHeader, c_numbersInSector - 1) : 0;
    }
    const uint32_t firstTable = directory + 1, firstIndex = firstTable + tables;
    uint32_t named = 0;
    const auto nameTables = [&](Bytes& bytes, uint32_t count) {
        for (; count > 0; --count, ++named)
            bytes.U32(named < tables ? firstTable + named : c_none);
    };

    Bytes file = Bytes().U32(0xE011CFD0).U32(0xE11AB1A1).Zeros(16).U16(0x3E).U16(3).U16(0xFFFE).U16(9).U16(6).Zeros(10);
    file.U32(tables).U32(directory).U32(0).U32(c_smallestStream).U32(c_endOfChain).U32(0);
    file.U32(indexes ? firstIndex : c_endOfChain).U32(indexes);
    nameTables(file, c_tablesInHeader);

    file.Add(stream.FillTo(size_t{directory} * c_sector));
    file.Add(DirectoryEntry(u"Root Entry", 5, 1, c_endOfChain, 0))
        .Add(DirectoryEntry(u"Workbook", 2, c_none, 0, stream.Size()));
    file.Add(DirectoryEntry(u"", 0, c_none, 0, 0)).Add(DirectoryEntry(u"", 0, c_none, 0, 0));

    for (uint32_t sector = 0; sector < tables * c_numbersInSector; ++sector) {
        file.U32(sector + 1 < directory          ? sector + 1
                 : sector < firstTable           ? c_endOfChain
                 : sector < firstIndex           ? c_tableSector
                 : sector < firstIndex + indexes ? c_indexSector
                                                 : c_none);
    }
    for (uint32_t index = 1; index <= indexes; ++index) {
        nameTables(file, c_numbersInSector - 1);
        file.U32(index < indexes ? firstIndex + index : c_endOfChain);
    }
    return file.Str();
}

}  // namespace

std::string MakeWorkbook(const std::vector<ExcelSheet>& sheets) {
    std::vector<Bytes> parts;
    for (const ExcelSheet& sheet : sheets) {
        const std::optional<Bytes> part = SheetPart(sheet, parts.empty());
        if (!part)
            return {};
        parts.push_back(*part);
    }
    if (parts.empty())
        return {};
    const std::vector<std::u16string> names = SheetNames(sheets);
    Bytes stream = GlobalsPart(names, parts, GlobalsPart(names, parts, 0).Size());
    for (const Bytes& part : parts)
        stream.Add(part);
    return CompoundFile(stream);
}

#include "skin/theme/Sources.h"

#include <zip.h>

#include <cstring>
#include <map>
#include <memory>

#include "platform/system/Files.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "skin/theme/Document.h"

namespace skin {
namespace {

constexpr zip_uint64_t c_mostUnpacked = 256 << 20;  // of a whole archive: its own figures are not trusted

using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;

// An archive may stand behind other data. Its end record tells how long it is.
std::string_view WithoutFront(std::string_view bytes) {
    constexpr size_t c_recordSize = 22, c_directorySize = 12, c_directoryStart = 16;
    const size_t record = bytes.rfind("PK\5\6");
    if (record == bytes.npos || bytes.size() - record < c_recordSize)
        return bytes;
    const auto number = [&](size_t at) {
        uint32_t value;
        std::memcpy(&value, bytes.data() + record + at, sizeof(value));
        return size_t{value};
    };
    const size_t length = number(c_directorySize) + number(c_directoryStart);
    return length <= record ? bytes.substr(record - length) : bytes;
}

Archive Open(std::string_view bytes) {
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr);
    zip_t* archive = source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr;
    if (!archive)
        zip_source_free(source);
    return {archive, zip_discard};
}

std::optional<std::string> Extract(zip_t* archive, const zip_stat_t& entry, const std::string& password) {
    zip_file_t* file =
        zip_fopen_index_encrypted(archive, entry.index, 0, password.empty() ? nullptr : password.c_str());
    if (!file)
        return std::nullopt;
    std::string bytes(entry.size, 0);
    char beyond;  // the checksum is compared when the end is met
    const bool isWhole = zip_fread(file, bytes.data(), entry.size) == static_cast<zip_int64_t>(entry.size) &&
                         zip_fread(file, &beyond, 1) == 0;
    zip_fclose(file);
    return isWhole ? std::optional(std::move(bytes)) : std::nullopt;
}

// With slashes, and without a drive or a root in front.
std::string EntryName(const std::string& path) {
    std::string name;
    for (const std::string& piece : text::Split(path, "\\"))
        name += (name.empty() ? "" : "/") + piece;
    return name.erase(0, name.find_first_not_of('/', name.size() > 1 && name[1] == ':' ? 2 : 0));
}

}  // namespace

std::optional<Theme> LoadFromFolder(const std::string& folder) {
    const FileSource beside = [&](const std::string& name) {
        std::string bytes;
        return files::Read(folder + "/" + name, bytes) ? std::optional(std::move(bytes)) : std::nullopt;
    };
    for (const files::Entry& entry : files::Find(folder + "/*.xml")) {
        if (!entry.folder)
            return ReadTheme(files::Read(entry.path), beside);
    }
    return std::nullopt;
}

std::optional<Theme> LoadFromArchive(std::string_view bytes, const std::string& password) {
    Archive archive = Open(bytes);
    if (!archive)
        archive = Open(WithoutFront(bytes));
    if (!archive)
        return std::nullopt;
    std::map<std::string, std::string> entries;
    std::string document;
    zip_uint64_t room = c_mostUnpacked;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        zip_stat_t entry;
        if (zip_stat_index(archive.get(), i, ZIP_FL_ENC_RAW, &entry) != 0 || entry.size > room)
            continue;
        room -= entry.size;
        std::optional<std::string> content = Extract(archive.get(), entry, password);
        if (!content)
            continue;
        if (text::Lower(entry.name).ends_with("xml"))
            document = std::move(*content);
        else
            entries.emplace(EntryName(entry.name), std::move(*content));
    }
    std::optional<Theme> theme = ReadTheme(document, [&](const std::string& name) {
        auto found = entries.find(EntryName(name));
        if (found == entries.end())  // some archives have their names in UTF-8, and nothing tells which
            found = entries.find(text::GbkToUtf8(EntryName(name)));
        return found == entries.end() ? std::nullopt : std::optional(found->second);
    });
    if (theme) {  // pictures are also found by the names of their entries
        for (auto& [name, content] : entries) {
            const auto image = std::make_shared<CSkinDrawImage>(std::move(content));
            theme->images.emplace(name, image);
            if (text::IsUtf8(name))
                theme->images.emplace(text::Utf8ToGbk(name), image);
        }
    }
    return theme;
}

}  // namespace skin

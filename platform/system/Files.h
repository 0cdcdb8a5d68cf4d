#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Files by the program's own paths (see Paths.h). All answers are false when the thing did not happen.
namespace files {

bool Exists(std::string_view path);
bool IsFolder(std::string_view path);
int64_t Size(std::string_view path);             // -1 when it does not exist
int64_t ModifiedSeconds(std::string_view path);  // since 1970, 0 when it does not exist

bool Read(std::string_view path, std::string& content);
std::string Read(std::string_view path);  // empty when it cannot be read

// Replaces the whole file or nothing of it, also when the process is killed or the disk is full. Missing folders are
// made. An existing file keeps its rights; `secret` files can be read by their owner only.
bool Write(std::string_view path, std::string_view content, bool secret = false);
// Write, for what the user would miss and whose caller has no way to tell him: TakeUnsaved names each file that
// failed, once until it has been saved again.
bool Save(std::string_view path, std::string_view content, bool secret = false);
std::vector<std::string> TakeUnsaved();
bool Append(std::string_view path, std::string_view content);

// Renames a file that could not be understood, so that it is not overwritten. Answers its new path, empty on failure.
std::string SetAside(std::string_view path);
// The new paths since the last call, by whatever module: the user must hear why his own is gone.
std::vector<std::string> TakeSetAside();

bool Delete(std::string_view path);
bool Copy(std::string_view from, std::string_view to);  // as whole as Write
bool Move(std::string_view from, std::string_view to);  // replaces what is there
bool MakeFolders(std::string_view path);                // the folder itself with all above it

struct Entry {
    std::string name;
    std::string path;
    bool folder;
    int64_t size;
    int64_t modified;
};

// What matches "folder\*.xml" (`*`, `?`, any letter case), sorted by name; without "." and "..". As ever, "*.*" is all.
std::vector<Entry> Find(std::string_view pattern);

}  // namespace files

#pragma once

#include <string>
#include <string_view>

// Paths in the program are GBK text with `/` or `\` in any letter case. Only Native() paths may be handed to the
// operating system or to libraries that open files themselves.
namespace paths {

// The file meant by `path`, in UTF-8: an existing one in whatever letter case it is written on disk. Relative paths
// begin at the installation folder, never at the working directory. There and beside the programs "X.dll" is the
// module X.so and "X.exe" the program X, when no file of that very name exists.
std::string Native(std::string_view path);
std::string FromNative(std::string_view native);

// The installation: system/, public/, skin/, bin/ ... Folders are answered with a `/` at the end.
std::string InstallationFolder();
std::string BinFolder();                              // programs and modules
std::string ProgramFile();                            // the running program
void SetInstallationFolder(std::string_view folder);  // for tests; empty: the real one again

std::string FileName(std::string_view path);   // behind the last separator
std::string Folder(std::string_view path);     // up to and including the last separator, else empty
std::string Stem(std::string_view path);       // the file name without its last extension
std::string Extension(std::string_view path);  // ".xml" as written, or empty
bool IsAbsolute(std::string_view path);
bool IsPlainName(std::string_view name);  // a file name that cannot lead into another folder

}  // namespace paths

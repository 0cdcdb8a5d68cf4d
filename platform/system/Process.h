#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/Types.h"

// Processes of this machine. Programs are named as everywhere: "Updater.exe" is the program Updater.
namespace process {

struct Info {
    int id;
    std::string name;  // of its file
    std::string path;  // empty when it belongs to another user
};
std::vector<Info> List();
bool IsRunning(std::string_view name);               // in any letter case, with or without ".exe"
std::vector<int> FindByPath(std::string_view path);  // without the calling process

// Starts a program without a shell; it outlives us. The handle tells when it has ended (Sync.h) and must be closed.
// Null when there is no such program. The folder is the program's own when none is given.
HANDLE Start(std::string_view program, const std::vector<std::string>& arguments, std::string_view folder = {});
int ExitCode(HANDLE process);  // -1 while it runs or when it was killed

// Sets a variable of the environment for this process alone: the programs that it starts get the one from before.
void SetOwnVariable(const char* name, const std::string& value);
std::string VariableOfOthers(const char* name);  // the one from before; empty when there was none

// Asks it to end, ends it hard after the time, and answers when it is gone.
bool End(int id, DWORD milliseconds);

// From here on no core file holds this process's memory: secrets are copied too often to be wiped.
void KeepMemoryOutOfDumps();

// Splits at blanks outside double quotes; \" is a quotation mark.
std::vector<std::string> SplitArguments(std::string_view line);

}  // namespace process

DWORD GetCurrentProcessId();

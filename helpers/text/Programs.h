#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

bool IsProcessRunning(const char* fileName);  // letter case does not matter
bool IsProcessPathRunning(const char* path);
CString GetProcessImagePath(DWORD processId);  // empty when it may not be known
// Without a shell. With `wait` it answers when the program has ended.
bool RunProgram(const char* commandLine, const char* folder, bool wait);

bool GetEnvironmentList(CStringArray& out);  // adds "name=value"
CString GetEnvironmentText();                // one a line

bool IsHongKongLocale();
void SetHongKongLocale(bool yes);  // for tests

// The desktop's program menu: its entries ("*.desktop") name the programs installed on this machine.
bool ResolveShortcut(const char* shortcut, CString& target);
// `wanted` maps a name to look for, in the entry's folder or file name, to the program's file name; `found` maps it to
// the program's path. The user's own entries come first.
bool FindProgramShortcuts(const CMapStringToString& wanted, CMapStringToString& found);
void SearchShortcuts(const char* folder, CMapStringToString& pending, CMapStringToString& found);

void ByteToHex(BYTE byte, char out[2]);
CString GetMacAddress();               // "00-1A-2B-3C-4D-5E", empty without a network adapter
bool GetMacAddressText(char* buffer);  // the same without a closing zero

int PumpMessages();  // handles all that waits for this thread; 0

// 1 is a tone of half a second, 2 and 3 play a file of the sound folder. True for 0 to 2.
bool PlaySoundAsync(int type, const char* sound);

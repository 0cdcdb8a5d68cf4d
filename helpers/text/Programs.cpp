#include "helpers/text/Programs.h"

#include <cstdlib>
#include <cstring>

#include "helpers/text/Paths.h"
#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sound.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"

extern char** environ;

bool IsProcessRunning(const char* fileName) {
    return fileName && process::IsRunning(fileName);
}

bool IsProcessPathRunning(const char* path) {
    if (!path || !*path)
        return false;
    const std::string wanted = paths::FromNative(paths::Native(path));
    for (const process::Info& info : process::List()) {
        if (text::EqualNoCase(info.path, wanted))
            return true;
    }
    return false;
}

CString GetProcessImagePath(DWORD processId) {
    for (const process::Info& info : process::List()) {
        if (info.id == static_cast<int>(processId))
            return info.path;
    }
    return "";
}

bool RunProgram(const char* commandLine, const char* folder, bool wait) {
    std::vector<std::string> arguments = process::SplitArguments(commandLine ? commandLine : "");
    if (arguments.empty())
        return false;
    const std::string program = arguments.front();
    arguments.erase(arguments.begin());
    const HANDLE started = process::Start(program, arguments, folder ? folder : "");
    if (started && wait)
        WaitForSingleObject(started, INFINITE);
    return started && CloseHandle(started);
}

bool GetEnvironmentList(CStringArray& out) {
    for (char** entry = environ; *entry; ++entry)
        out.Add(paths::FromNative(*entry));
    return true;
}

CString GetEnvironmentText() {
    CStringArray entries;
    GetEnvironmentList(entries);
    CString text;
    for (const CString& entry : entries)
        text += entry + "\n";
    return text;
}

bool IsHongKongLocale() {
    return text::IsTraditionalLanguage();
}
void SetHongKongLocale(bool yes) {
    text::SetTraditionalLanguage(yes);
}

void ByteToHex(BYTE byte, char out[2]) {
    constexpr char c_digits[] = "0123456789ABCDEF";
    out[0] = c_digits[byte >> 4];
    out[1] = c_digits[byte & 15];
}

CString GetMacAddress() {
    CString text;
    for (const BYTE byte : GetAdapterAddress()) {
        char digits[2];
        ByteToHex(byte, digits);
        text += (text.IsEmpty() ? "" : "-") + CString(digits, 2);
    }
    return text;
}

bool GetMacAddressText(char* buffer) {
    const CString text = GetMacAddress();
    memcpy(buffer, text.GetString(), text.GetLength());
    return !text.IsEmpty();
}

int PumpMessages() {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return 0;
}

bool PlaySoundAsync(int type, const char* sound) {
    if (type == 1)
        PlaySoundFile((GetModulePath() + "system/beep.wav").GetString());
    else if ((type == 2 || type == 3) && sound && paths::IsPlainName(sound))  // the name comes from settings
        PlaySoundFile((GetModulePath() + "sound/" + sound).GetString());
    return type >= 0 && type <= 2;
}

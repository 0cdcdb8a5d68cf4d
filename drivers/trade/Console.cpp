/*
 * Reads and writes lines on the standard streams while window messages go on being served. Input
 * is never waited for in a blocking read: WaitUntil alternates between serving messages and
 * testing a condition, and ReadLine is such a wait with HasLine as the condition. Bytes that have
 * been read but not handed out stay in g_read, and g_ending stops every wait once it is set.
 */
#include "drivers/trade/Console.h"

#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <limits>

#include "platform/system/Clock.h"
#include "platform/text/Convert.h"
#include "platform/user/Message.h"
#include "trade/model/DataList.h"

namespace console {
namespace {

std::atomic<bool> g_ending{false};
std::string g_read;  // and not yet handed out
bool g_inputOver = false;

// Takes no new message after 20 ms, so a steady stream cannot keep WaitUntil from its condition.
// The unsigned difference stays right when the tick count wraps.
void ServeMessages() {
    constexpr DWORD c_longest = 20;
    const DWORD start = GetTickCount();
    MSG message;
    while (GetTickCount() - start < c_longest && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT)
            return End();
        DispatchMessage(&message);
    }
}

// Reads only while no complete line is buffered, and polls for at most 1 ms.
bool HasLine() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (!g_inputOver && g_read.find('\n') == g_read.npos && poll(&input, 1, 0) > 0) {
        char bytes[4096];
        const ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
        // The end of the input and a read error both close the input. An unfinished last line gets
        // its newline here, so it is still handed out.
        if (count > 0)
            g_read.append(bytes, count);
        else if ((g_inputOver = true) && !g_read.empty())
            g_read += '\n';
    }
    return g_inputOver || g_read.find('\n') != g_read.npos;
}

void PrintTo(std::FILE* file, const CString& line) {
    std::fprintf(file, "%s\n", text::GbkToUtf8(line.Str()).c_str());
    std::fflush(file);
}

}  // namespace

bool WaitUntil(const std::function<bool()>& done, int milliseconds) {
    const ULONGLONG end = GetTickCount64() + milliseconds;
    // The condition is tested before the time, so it gets one try even with 0 milliseconds, unless
    // the program is ending.
    for (ServeMessages(); !g_ending; ServeMessages()) {
        if (done())
            return true;
        if (GetTickCount64() >= end)
            break;
        Sleep(2);
    }
    return false;
}

bool IsEnding() {
    return g_ending;
}

void End() {
    g_ending = true;
}

std::optional<CString> ReadLine() {
    // HasLine is also true once the input is over; an empty buffer then means that nothing is
    // left. Otherwise a newline is there to be found.
    if (!WaitUntil(HasLine, std::numeric_limits<int>::max()) || g_read.empty())
        return std::nullopt;
    const size_t end = g_read.find('\n');
    CString line = text::Utf8ToGbk(g_read.substr(0, end));
    g_read.erase(0, end + 1);
    return line.TrimRight('\r');
}

std::optional<CString> ReadPassword() {
    termios before;
    // Fails when the input is no terminal: a piped password is simply the next line, without a
    // prompt.
    if (tcgetattr(STDIN_FILENO, &before) != 0)
        return ReadLine();
    termios silent = before;
    // ECHONL still shows the line break, so later output starts on a new line.
    silent.c_lflag = (silent.c_lflag & ~ECHO) | ECHONL;
    tcsetattr(STDIN_FILENO, TCSANOW, &silent);
    std::fputs("password: ", stderr);
    const std::optional<CString> password = ReadLine();
    tcsetattr(STDIN_FILENO, TCSANOW, &before);
    return password;
}

void DropTypedAhead() {
    // For piped input the flush fails and the buffer is kept, since it holds lines still to be
    // run.
    if (tcflush(STDIN_FILENO, TCIFLUSH) == 0)
        g_read.clear();
}

void Print(const CString& line) {
    PrintTo(stdout, line);
}

void PrintError(const CString& line) {
    PrintTo(stderr, line);
}

CString RowText(const IDataItem& row, const Columns& columns) {
    CString line;
    for (const char* column : columns)
        line += '\t' + row.GetString(column);
    // Drops the tab in front of the first value.
    return line.Mid(1);
}

void PrintTable(const IDataList* rows, const Columns& columns) {
    CString names;
    for (const char* column : columns)
        names += '\t' + CString(column);
    Print(names.Mid(1));
    for (int i = 0; rows && i < rows->GetCount(); ++i) {
        if (const IDataItem* row = rows->GetAt(i))
            Print(RowText(*row, columns));
    }
}

}  // namespace console

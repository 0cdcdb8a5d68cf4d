#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <optional>
#include <sstream>
#include <thread>

#include "platform/testing/Hand.h"
#include "platform/testing/RobotKeys.h"
#include "platform/text/Convert.h"
#include "platform/user/Core.h"

// Robot.so drives a program that knows nothing of it, from its first window on:
//   LD_PRELOAD=out/release/tests/Robot.so ROBOT_SCRIPT=login.txt out/release/Velmora/bin/PROGRAM
// A script has one step a line, in UTF-8; # begins a comment. A step that fails tells its line and ends the program
// with 3.
//   wait TEXT        until a window or control shows the text (20 seconds)
//   gone TEXT        until none does
//   figures TEXT     until the window that shows it is drawn with many red or green dots: it has its prices
//   click TEXT       on the window or control that shows it
//   choose TEXT      the entry of an open menu that begins with the text
//   id NUMBER        on the control with that id, in any window
//   point X Y        in the client area of the front window
//   double X Y
//   menu X Y         the same with the right button
//   move X Y
//   drag X Y X Y     from the first point to the second
//   select X Y X Y   the same with the right button
//   wheel X Y LINES  up is positive
//   type TEXT        Chinese as well
//   key Ctrl+Shift+F5
//   pause MILLISECONDS
//   clock            begins to measure
//   time TEXT        what has passed since: TEXT and the milliseconds to the standard output
//   picture FILE     PNG of the front window
//   pictures FOLDER  PNG of every visible window: 1.png and so on, topmost first
//   texts            what all windows show, to the standard output
//   close            the front window, as by its button
//   end              the program, with 0
namespace {

constexpr int c_patience = 20000;

std::chrono::steady_clock::time_point g_clock;

using Words = std::istringstream;
using Step = std::function<bool(const std::string& text, Words words)>;

HWND Front() {
    const HWND front = GetForegroundWindow();
    return front ? front : GetTopWindow(nullptr);
}

bool AtPoint(Words& words, const std::function<void(POINT)>& use) {
    POINT point;
    if (!(words >> point.x >> point.y) || !Front())
        return false;
    use(point);
    return true;
}

bool DragPoints(Words& words, int button) {
    return AtPoint(words, [&](POINT from) {
        constexpr int c_steps = 8;
        POINT to = from;
        words >> to.x >> to.y;
        hand::Press(Front(), from, button);
        for (int i = 1; i <= c_steps; ++i)
            hand::MoveTo(Front(), {from.x + (to.x - from.x) * i / c_steps, from.y + (to.y - from.y) * i / c_steps});
        hand::Release(Front(), to, button);
    });
}

bool ClickText(const std::string& text) {
    const HWND found = hand::WaitForText(text, c_patience);
    if (found)
        hand::Click(found);
    return found != nullptr;
}

bool ClickId(int id) {
    HWND found = nullptr;
    hand::WaitUntil(
        [&] {
            for (HWND top = GetTopWindow(nullptr); top && !found; top = GetWindow(top, GW_HWNDNEXT))
                found = IsWindowVisible(top) ? hand::FindChild(top, id) : nullptr;
            return found != nullptr;
        },
        c_patience);
    if (found)
        hand::Click(found);
    return found != nullptr;
}

bool ShowsFigures(const std::string& text) {
    constexpr int c_moreThanMarks = 2000;
    const HWND window = hand::FindText(text);
    const gdi::PixelsPtr picture = window ? hand::Picture(window) : nullptr;
    int count = 0;
    for (int y = 0; picture && y < picture->Height(); ++y) {
        count += std::count_if(picture->Row(y), picture->Row(y) + picture->Width(), [](uint32_t dot) {
            const int red = dot >> 16 & 0xFF, green = dot >> 8 & 0xFF;
            return std::abs(red - green) > 150;
        });
    }
    return count > c_moreThanMarks;
}

std::optional<POINT> FindEntry(HWND window, const std::string& text) {
    const auto menu = reinterpret_cast<HMENU>(SendMessage(window, MN_GETHMENU, 0, 0));
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        char caption[256] = "";
        RECT place;
        GetMenuString(menu, i, caption, sizeof(caption), MF_BYPOSITION);
        if (std::string_view(caption).starts_with(text) && GetMenuItemRect(window, menu, i, &place))
            return POINT{(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }
    return {};
}

bool ChooseEntry(const std::string& text) {
    std::optional<POINT> place;
    hand::WaitUntil(
        [&] {
            const HWND window = FindWindow("#32768", nullptr);
            if (user::ThreadQueue* owner = IsWindowVisible(window) ? user::QueueOf(window) : nullptr)
                user::CallOn(*owner, [&] { place = FindEntry(window, text); });
            return place.has_value();
        },
        c_patience);
    if (place)
        hand::ClickScreen(*place);
    return place.has_value();
}

bool SaveAll(const std::string& folder) {
    int number = 0;
    bool saved = true;
    for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT)) {
        if (IsWindowVisible(top))
            saved &= hand::SavePicture(top, folder + "/" + std::to_string(++number) + ".png");
    }
    return saved && number > 0;
}

BOOL ShowText(HWND window, LPARAM depth) {
    char text[256] = "", name[64] = "";
    SendMessageTimeout(window, WM_GETTEXT, sizeof(text), reinterpret_cast<LPARAM>(text), SMTO_NORMAL, 200, nullptr);
    GetClassName(window, name, sizeof(name));
    if (IsWindowVisible(window))
        std::cout << std::string(static_cast<size_t>(depth), ' ') << name << ' ' << GetDlgCtrlID(window) << " \""
                  << text::GbkToUtf8(text) << "\"\n";
    return TRUE;
}

const std::map<std::string, Step>& Steps() {
    static const std::map<std::string, Step> steps{
        {"wait", [](const std::string& text, Words) { return hand::WaitForText(text, c_patience) != nullptr; }},
        {"gone", [](const std::string& text,
                    Words) { return hand::WaitUntil([&] { return !hand::FindText(text); }, c_patience); }},
        {"figures", [](const std::string& text,
                       Words) { return hand::WaitUntil([&] { return ShowsFigures(text); }, c_patience); }},
        {"click", [](const std::string& text, Words) { return ClickText(text); }},
        {"choose", [](const std::string& text, Words) { return ChooseEntry(text); }},
        {"id",
         [](const std::string&, Words words) {
             int id = 0;
             return words >> id && ClickId(id);
         }},
        {"point",
         [](const std::string&, Words words) { return AtPoint(words, [](POINT p) { hand::Click(Front(), p); }); }},
        {"double", [](const std::string&,
                      Words words) { return AtPoint(words, [](POINT p) { hand::DoubleClick(Front(), p); }); }},
        {"menu", [](const std::string&,
                    Words words) { return AtPoint(words, [](POINT p) { hand::Click(Front(), p, MK_RBUTTON); }); }},
        {"move",
         [](const std::string&, Words words) { return AtPoint(words, [](POINT p) { hand::MoveTo(Front(), p); }); }},
        {"drag", [](const std::string&, Words words) { return DragPoints(words, MK_LBUTTON); }},
        {"select", [](const std::string&, Words words) { return DragPoints(words, MK_RBUTTON); }},
        {"wheel",
         [](const std::string&, Words words) {
             return AtPoint(words, [&](POINT p) {
                 int lines = 0;
                 words >> lines;
                 hand::Wheel(Front(), p, lines * WHEEL_DELTA);
             });
         }},
        {"type",
         [](const std::string& text, Words) {
             hand::Type(text);
             return true;
         }},
        {"key", [](const std::string& text, Words) { return robot::PressKeys(text); }},
        {"pause",
         [](const std::string&, Words words) {
             int milliseconds = 0;
             if (!(words >> milliseconds))
                 return false;
             std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
             return true;
         }},
        {"clock",
         [](const std::string&, Words) {
             g_clock = std::chrono::steady_clock::now();
             return true;
         }},
        {"time",
         [](const std::string&, Words words) {
             const auto passed = std::chrono::steady_clock::now() - g_clock;
             std::cout << words.str() << ' ' << passed / std::chrono::milliseconds(1) << " ms" << std::endl;
             return true;
         }},
        {"picture", [](const std::string&, Words words) { return Front() && hand::SavePicture(Front(), words.str()); }},
        {"pictures", [](const std::string&, Words words) { return SaveAll(words.str()); }},
        {"texts",
         [](const std::string&, Words) {
             for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT)) {
                 ShowText(top, 0);
                 EnumChildWindows(top, ShowText, 2);
             }
             std::cout.flush();
             return true;
         }},
        {"close", [](const std::string&, Words) { return PostMessage(Front(), WM_SYSCOMMAND, SC_CLOSE, 0) != 0; }},
        {"end",
         [](const std::string&, Words) -> bool {
             std::cout.flush();
             _exit(0);
         }},
    };
    return steps;
}

bool RunStep(const std::string& line) {
    const size_t blank = line.find(' ');
    const std::string verb = line.substr(0, blank);
    const std::string rest = blank == std::string::npos ? "" : line.substr(line.find_first_not_of(' ', blank));
    const auto step = Steps().find(verb);
    return step != Steps().end() && step->second(text::Utf8ToGbk(rest), Words(rest));
}

void RunScript(const std::string& path) {
    // A shell or `timeout` in front of the program loads this too; they never show a window.
    while (!GetTopWindow(nullptr))
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // Programs that this one starts are not ours to drive.
    unsetenv("LD_PRELOAD");
    unsetenv("ROBOT_SCRIPT");
    std::ifstream script(path);
    if (!script) {
        std::cerr << "robot: cannot read " << path << "\n";
        _exit(3);
    }
    std::string line;
    for (int number = 1; std::getline(script, line); ++number) {
        if (line.empty() || line[0] == '#' || RunStep(line))
            continue;
        std::cerr << "robot: " << path << ":" << number << ": failed: " << line << "\n";
        _exit(3);
    }
}

__attribute__((constructor)) void Start() {
    if (const char* script = getenv("ROBOT_SCRIPT"))
        std::thread(RunScript, std::string(script)).detach();
}

}  // namespace

/*
 * Registers a window class, creates a window, and checks one painted and one background pixel, the
 * place of a simulated click and the focus that follows it. Procedure paints on WM_PAINT and
 * collects clicks in g_clicks, which the test reads afterwards.
 */
#include <gmock/gmock.h>

#include "platform/gdi/Gdi.h"
#include "platform/testing/Hand.h"

namespace {

std::vector<POINT> g_clicks;

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            const HDC context = BeginPaint(window, &paint);
            const RECT square{10, 10, 60, 60};
            const HBRUSH brush = CreateSolidBrush(RGB(200, 30, 30));
            FillRect(context, &square, brush);
            DeleteObject(brush);
            TextOut(context, 80, 20, "成交量 1234.56", 14);
            // BeginPaint and EndPaint mark the window as painted; without the pair WM_PAINT would
            // keep coming.
            EndPaint(window, &paint);
            return 0;
        }
        case WM_LBUTTONDOWN:
            g_clicks.push_back({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
            return 0;
        default:
            return DefWindowProc(window, message, wParam, lParam);
    }
}

TEST(FirstWindow, PaintsAndTakesAClick) {
    WNDCLASS windowClass{};
    windowClass.lpfnWndProc = Procedure;
    windowClass.lpszClassName = "FirstWindow";
    // Adding 1 makes a system colour usable in place of a brush handle. The pixel at {5, 5},
    // outside the red square, depends on it.
    windowClass.hbrBackground = reinterpret_cast<HBRUSH>(COLOR_WINDOW + 1);
    RegisterClass(&windowClass);
    const HWND window = CreateWindow("FirstWindow", "第一个窗口", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 320, 200,
                                     nullptr, nullptr, nullptr, nullptr);
    ASSERT_TRUE(window);
    EXPECT_EQ(hand::PixelAt(window, {20, 20}), RGB(200, 30, 30));
    EXPECT_EQ(hand::PixelAt(window, {5, 5}), GetSysColor(COLOR_WINDOW));
    hand::Click(window, {30, 40});
    // Has to stop the test on failure, since the next checks index the vector.
    ASSERT_EQ(g_clicks.size(), 1u);
    EXPECT_EQ(g_clicks[0].x, 30);
    EXPECT_EQ(g_clicks[0].y, 40);
    EXPECT_EQ(GetFocus(), window);
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(window, std::string(folder) + "/first.png");
    DestroyWindow(window);
    EXPECT_FALSE(IsWindow(window));
}

}  // namespace

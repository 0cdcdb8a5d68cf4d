/*
 * Gives the skin tests a dialog in the installation's skin and a record of the messages it
 * receives. SetUp loads the skin before it opens the dialog, whose procedure Hear appends each
 * message to s_heard; TearDown undoes both. Tests place controls with Add, bring in further looks
 * with AddLooks, and then judge by Pixel and Heard, both of which let pending work settle first.
 * Loads and UnstallFacette calls have to balance, since one uninstall takes back one load.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "BuildFolders.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/user/Controls.h"
#include "skin/Facette.h"
#include "skin/engine/Drawing.h"

constexpr COLORREF c_face = RGB(0xEE, 0xF0, 0xF3), c_accent = RGB(0x2B, 0x62, 0xB5), c_line = RGB(0xBF, 0xC4, 0xCE),
                   c_hovered = RGB(0xEA, 0xF1, 0xFC), c_pressed = RGB(0xD0, 0xE0, 0xF7),
                   c_selected = RGB(0xD6, 0xE4, 0xF8), c_page = RGB(0xF7, 0xF8, 0xFA), c_raised = RGB(0x2C, 0x30, 0x38);
constexpr COLORREF c_red = RGB(255, 0, 0), c_blue = RGB(0, 0, 255);
constexpr const char* c_skinFolder = VELMORA_INSTALLATION "/skin/KZRSkins";

// A dialog in the installation's skin, which notes what it is told.
class Skinned : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(Facette_LoadSkinResourceFromFolder(c_skinFolder));
        Open();
    }
    // The record is cleared last, because destroying the dialog still sends messages to Hear.
    void TearDown() override {
        DestroyWindow(m_dialog);
        UnstallFacette();
        s_heard.clear();
    }

    void Open() {
        const DialogTemplate dialog("测试", 40, 40, 240, 160, WS_POPUP | WS_OVERLAPPEDWINDOW | WS_VISIBLE);
        m_dialog = CreateDialogIndirectParam(nullptr, &dialog, nullptr, Hear, 0);
        hand::Settle();
    }

    // The place holds edges, not a size: the default gives a control of 180 x 120. Without a look
    // of its own the control asks for the one named by its id, so IDOK asks for "1".
    HWND Add(const char* className, DWORD style, int id = 100, RECT place = {20, 20, 200, 140},
             const char* look = nullptr) {
        const HWND control =
            CreateWindowEx(WS_EX_NOPARENTNOTIFY, className, "", WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                           skin::WidthOf(place), skin::HeightOf(place), m_dialog,
                           reinterpret_cast<HMENU>(static_cast<intptr_t>(id)), nullptr, nullptr);
        Facette_SubclassWindow(control, look ? look : std::to_string(id).c_str());
        return control;
    }

    // Looks beside those of the installation, with a picture "strip": two frames of 8 x 8, red and blue, whose upper
    // left pixel is see-through; and the same as a "bitmap".
    static void AddLooks(const std::string& looks) {
        const TemporaryInstallation installation;
        const gdi::PixelsPtr strip = gdi::MakePixels(16, 8);
        // Starts at 1 so that the upper left pixel is never painted. For example 17 is row 1,
        // column 1, red, and 24 is row 1, column 8, blue.
        for (int at = 1; at < 16 * 8; ++at)
            strip->Row(at / 16)[at % 16] = at % 16 < 8 ? 0xFFFF0000 : 0xFF0000FF;
        std::string file;
        ASSERT_TRUE(CxImage::FromPixels(strip, true).Encode(file, CXIMAGE_FORMAT_PNG));
        files::Write("more/strip.png", file);
        ASSERT_TRUE(CxImage::FromPixels(strip, false).Encode(file, CXIMAGE_FORMAT_BMP));
        files::Write("more/strip.bmp", file);
        files::Write("more/a.xml",
                     R"(<theme><image><item id="strip" value="strip.png"/><item id="bitmap" value="strip.bmp"/></image>
                        <constrol>)" +
                         looks + "</constrol></theme>");
        ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("more"));
        // Takes back only the load above; the one from SetUp keeps the skin and the new looks in
        // use until TearDown.
        UnstallFacette();
    }

    static COLORREF Pixel(HWND window, int x, int y) {
        hand::Settle();
        return hand::PixelAt(window, {x, y});
    }

    // Returns a filtered copy and leaves the record as it is, so a count covers all since SetUp
    // unless the test clears s_heard.
    static std::vector<MSG> Heard(UINT message) {
        hand::Settle();
        std::vector<MSG> found = s_heard;
        std::erase_if(found, [&](const MSG& one) { return one.message != message; });
        return found;
    }

    static INT_PTR Hear(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        s_heard.push_back({dialog, message, wParam, lParam});
        return message == WM_CTLCOLORSTATIC ? reinterpret_cast<INT_PTR>(s_brush) : FALSE;
    }

    HWND m_dialog = nullptr;
    static inline std::vector<MSG> s_heard;
    static inline HBRUSH s_brush = nullptr;  // the program's answer for its labels
};

// Draws the skin: SkinDraw TABLE FOLDER. It never empties the folder, where downloads lie as well.
#include <cstdio>
#include <exception>

#include "platform/display/Application.h"
#include "skin/draw/Skin.h"

static int DrawSkin(const char* table, const char* folder) {
    try {
        Skin skin(table, folder);
        for (const auto add :
             {AddButtons, AddTexts, AddFields, AddLists, AddBars, AddWindows, AddMenus, AddLoosePictures, AddGuides})
            add(skin);
        skin.WriteDocument();
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
    return 0;
}

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("Usage: SkinDraw TABLE FOLDER\n", stderr);
        return 2;
    }
    return display::RunApplication(argc, argv, [&] { return DrawSkin(argv[1], argv[2]); });
}

// Draws the skin: SkinDraw TABLE FOLDER. It never empties the folder, where downloads lie as well.
#include <cstdio>
#include <exception>

#include "skin/draw/Skin.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("Usage: SkinDraw TABLE FOLDER\n", stderr);
        return 2;
    }
    try {
        Skin skin(argv[1], argv[2]);
        for (const auto add :
             {AddButtons, AddTexts, AddFields, AddLists, AddBars, AddWindows, AddMenus, AddLoosePictures})
            add(skin);
        skin.WriteDocument();
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
    return 0;
}

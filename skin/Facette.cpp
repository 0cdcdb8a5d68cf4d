// Windows keep the look of the platform layer: no skin is drawn, and every request counts as served.
#include "skin/Facette.h"

int Facette_LoadSkinResourceFromFolder(const char*) {
    return 1;
}
int Facette_Init(HWND, int) {
    return 1;
}
int Facette_SubclassWindow(HWND, const char*) {
    return 1;
}
int Facette_UnsubclassWindow(HWND) {
    return 1;
}
int Facette_Menu_EnableSkin(int) {
    return 1;
}
int Facette_Static_SetFontEx(HWND, HFONT, int) {
    return 1;
}
int Facette_Static_SetTextColor(HWND, COLORREF, int) {
    return 1;
}
int Facette_Edit_SetFontEx(HWND, HFONT, int) {
    return 1;
}
int Facette_Edit_SetTextColor(HWND, COLORREF, int) {
    return 1;
}
int UnstallFacette() {
    return 1;
}

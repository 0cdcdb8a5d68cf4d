#pragma once

#include <vector>

#include "platform/user/User.h"

// A page of the gallery: `fill` puts the controls into its empty window.
struct GalleryPage {
    const char* file;
    const char* title;
    void (*fill)(HWND page);
    void (*paint)(HDC dc);  // null: only controls
    SIZE size{560, 360};
};

const std::vector<GalleryPage>& GalleryPages();

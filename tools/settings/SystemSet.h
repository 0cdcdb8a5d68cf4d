#pragma once

class CWnd;

enum SystemSetPage { PAGE_GENERAL = 0, PAGE_COLORS = 1, PAGE_TEMPLATES = 8 };

// Runs the settings sheet; an unknown page number opens the first page. True: confirmed.
bool RunSystemSet(int page, CWnd* parent);

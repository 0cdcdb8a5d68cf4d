/*
 * Turns small codes into colours and fonts from the settings and remembers the answers in one
 * shared cache. GetColor and GetFont look there first, let go of the lock while they ask the
 * settings, and take it again to store the answer. What the settings could not give is not stored,
 * so the next call asks again. After a change of settings the caches must be emptied, or the old
 * answers stay.
 */
#include "diagram/foundation/DrawTool.h"

#include <map>
#include <mutex>
#include <utility>

#include "config/FindSettings.h"
#include "config/Font.h"
#include "diagram/foundation/SettingsColor.h"

namespace {

// The lock guards both maps. The font pointers are borrowed, not owned.
struct Cache {
    std::mutex lock;
    std::map<WORD, COLORREF> colors;
    std::map<std::pair<WORD, bool>, CFont*> fonts;
};

Cache& Known() {
    // Never deleted, so it can still be used by code that runs while the program ends.
    static Cache& cache = *new Cache;
    return cache;
}

// The colour item that stands behind a code; 0 for none.
int ColorItem(WORD code) {
    // Codes 1 to 15 stand for items 3 to 17.
    if (code >= 1 && code <= 15)
        return code + 2;
    switch (code) {
        case 128:
            return 33;
        case 512:
            return 29;
        case 1024:
            return 19;
        case 1536:
            return 28;
        case 0xD000:
            return 1404;
        case 0xE000:
            return 1405;
        case 0xF000:
            return 1406;
        default:
            return 0;
    }
}

CFont* AskFont(IQxFont* fonts, WORD code, bool scaled) {
    switch (code) {
        case 1:
            return fonts->GetRightFieldNameFont(scaled);
        case 2:
            return fonts->GetRightDynamicTextFont(scaled);
        case 3:
            return fonts->GetRightFinanceTextFont(scaled);
        case 4:
            return fonts->GetTickTimeColumnFont(scaled);
        case 5:
        case 7:
        case 14:
            return fonts->GetReportFixedTextFont(scaled);
        case 6:
            return fonts->GetReportDynamicTextFont(scaled);
        case 8:
            return fonts->GetReportCodeFont(scaled);
        case 9:
            return fonts->GetReportNameFont(scaled);
        case 10:
            return fonts->GetReportHeaderFont(scaled);
        case 11:
            return fonts->GetKeyboardColumn1Font(scaled);
        case 12:
            return fonts->GetKeyboardColumn2Font(scaled);
        case 13:
            return fonts->GetKeyboardColumn3Font(scaled);
        case 15:
            return fonts->GetRightSpecialDynamicTextFont(scaled);
        default:
            return nullptr;
    }
}

}  // namespace

COLORREF DrawTool::GetColor(WORD code) {
    Cache& cache = Known();
    {
        std::lock_guard guard(cache.lock);
        auto found = cache.colors.find(code);
        if (found != cache.colors.end())
            return found->second;
    }
    const int item = ColorItem(code);
    // The top byte is set, which RGB never does, so this mark cannot be mistaken for a real
    // colour. It is passed as the fallback, and getting it back means the settings gave none.
    constexpr COLORREF c_missing = 0xFF000000;
    const COLORREF color = item ? SettingsColor(item, c_missing) : c_missing;
    if (color == c_missing)
        return 0xFFFFFF;  // not kept: the settings may come later
    // Two threads may both miss and ask; the later one just overwrites the entry.
    std::lock_guard guard(cache.lock);
    return cache.colors[code] = color;
}

CFont* DrawTool::GetFont(WORD code, bool scaled) {
    if (code == 0 || code > 15)
        return nullptr;
    Cache& cache = Known();
    {
        std::lock_guard guard(cache.lock);
        auto found = cache.fonts.find({code, scaled});
        if (found != cache.fonts.end())
            return found->second;
    }
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    CFont* font = fonts ? AskFont(fonts, code, scaled) : nullptr;
    // Not kept either, so a font that is missing now can be found later.
    if (!font)
        return nullptr;
    std::lock_guard guard(cache.lock);
    return cache.fonts[{code, scaled}] = font;
}

void DrawTool::EmptyCache() {
    std::lock_guard guard(Known().lock);
    Known().colors.clear();
}

// Forgets the pointers without deleting the fonts.
void DrawTool::EmptyFontCache() {
    std::lock_guard guard(Known().lock);
    Known().fonts.clear();
}

/*
 * Keeps what a skin puts in place, for all threads: the pointers are atomic, while the colours are
 * several values and so are set and copied out under a lock.
 */
#include "platform/user/Looks.h"

#include <atomic>
#include <mutex>
#include <optional>

#include "platform/user/Core.h"
#include "platform/user/controls/Control.h"

namespace {

std::atomic<BarPainter*> g_barPainter{nullptr};
std::atomic<DialogDresser> g_dresser{nullptr};
std::mutex g_lock;
std::optional<FieldColors> g_fieldColors;

}  // namespace

void SetBarPainter(BarPainter* painter) {
    g_barPainter = painter;
}

BarPainter* GetBarPainter() {
    return g_barPainter;
}

void SetFieldColors(const FieldColors* colors) {
    const std::lock_guard guard(g_lock);
    g_fieldColors = colors ? std::optional(*colors) : std::nullopt;
}

FieldColors GetFieldColors() {
    // Built before the lock is taken, so GetSysColor runs outside it.
    const FieldColors plain{controls::c_frameHot, controls::c_hotRow, controls::c_line, RGB(96, 96, 96),
                            GetSysColor(COLOR_GRAYTEXT)};
    const std::lock_guard guard(g_lock);
    return g_fieldColors.value_or(plain);
}

bool IsKeyboardInUse() {
    return user::ThisQueue().keyboardInUse;
}

void SetDialogDresser(DialogDresser dresser) {
    g_dresser = dresser;
}

void DressDialog(HWND dialog) {
    // Loaded once, so a dresser cleared meanwhile is not called as null.
    if (const DialogDresser dresser = g_dresser)
        dresser(dialog);
}

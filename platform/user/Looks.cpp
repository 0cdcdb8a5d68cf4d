#include "platform/user/Looks.h"

#include <atomic>

namespace {

std::atomic<BarPainter*> g_barPainter{nullptr};
std::atomic<DialogDresser> g_dresser{nullptr};

}  // namespace

void SetBarPainter(BarPainter* painter) {
    g_barPainter = painter;
}

BarPainter* GetBarPainter() {
    return g_barPainter;
}

void SetDialogDresser(DialogDresser dresser) {
    g_dresser = dresser;
}

void DressDialog(HWND dialog) {
    if (const DialogDresser dresser = g_dresser)
        dresser(dialog);
}

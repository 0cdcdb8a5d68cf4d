#include "outside/hostora/tests/modules/Notes.h"

#include <utility>

std::string& Notes() {
    static std::string notes;
    return notes;
}

std::string TakeNotes() {
    return std::exchange(Notes(), std::string());
}

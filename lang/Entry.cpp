/*
 * InitEntity registers the picture source; GetServiceObject hands out one shared CLexicana, built
 * at its first call.
 */
#include "lang/Entry.h"

#include <cstring>

#include "lang/CLexicana.h"
#include "lang/Pictures.h"

int InitEntity() {
    OfferPictures();
    return 1;
}

int UninitEntity() {
    return 1;
}

void* GetServiceObject(const char* name, void*) {
    static CLexicana service;
    // The cast fixes which pointer travels as void*, so the receiver must read it as ILexicana.
    return name && strcmp(name, "CLexicana") == 0 ? static_cast<ILexicana*>(&service) : nullptr;
}

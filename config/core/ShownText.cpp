#include "config/core/ShownText.h"

#include "helpers/text/Programs.h"
#include "platform/text/Convert.h"

CString ShownText(const CString& stored) {
    return IsHongKongLocale() ? CString(text::ToTraditional(stored.Str())) : stored;
}

CString StoredText(const CString& shown) {
    return IsHongKongLocale() ? CString(text::ToSimplified(shown.Str())) : shown;
}

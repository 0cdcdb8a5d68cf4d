/*
 * Turns the simplified characters of the files into the traditional ones shown on a Hong Kong
 * system, and back when a text is written. The mark on an element switches this off for its texts,
 * so reading and writing both go by it.
 */
#include "config/core/ShownText.h"

#include "config/core/ConfigBase.h"
#include "helpers/text/Elements.h"
#include "helpers/text/Programs.h"
#include "platform/text/Convert.h"

namespace {
constexpr char c_mark[] = "as_written";
}

CString ShownText(const CString& stored) {
    return IsHongKongLocale() ? CString(text::ToTraditional(stored.Str())) : stored;
}

CString StoredText(const CString& shown) {
    return IsHongKongLocale() ? CString(text::ToSimplified(shown.Str())) : shown;
}

bool IsAsWritten(const TiXmlElement* element) {
    return IntOf(element, c_mark) != 0;
}

CString ShownText(const TiXmlElement* element, const char* attribute) {
    const CString text = TextOf(element, attribute);
    return IsAsWritten(element) ? text : ShownText(text);
}

void WriteText(CConfigBase& file, TiXmlElement* element, const char* attribute, const CString& shown, bool isUsers) {
    file.SetNodeString(element, attribute, isUsers ? shown : StoredText(shown));
    // Written only on a change: an unmarked element of the client gains no attribute, and one that
    // was the user's gets 0.
    if (isUsers != IsAsWritten(element))
        file.SetNodeInt(element, c_mark, isUsers);
}

TiXmlElement* ChildShowing(TiXmlElement* parent, const CString& name) {
    for (TiXmlElement* child : ChildrenOf(parent)) {
        if (ShownText(child, "name") == name)
            return child;
    }
    return nullptr;
}

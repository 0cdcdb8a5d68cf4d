/*
 * Converts stored text to its shown form on reading and back again on writing.
 */
#include "config/objects/Info.h"

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"

namespace {
constexpr char c_provider[] = "//Infomation/InfoProvider";
}

void CQxInfo::GetInfoProvider(CString* out) {
    *out = ShownText(m_file->GetString(c_provider, "value"));
}

void CQxInfo::GetNodeValues(CStringArray* out, const CString& path) {
    // Adds to the list without clearing it, so values from several paths can be collected in one
    // array.
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode(path)))
        out->Add(ShownText(TextOf(item, "value")));
}

int CQxInfo::SetInfoProvider(CString value) {
    return m_file->SetString(c_provider, "value", StoredText(value));
}

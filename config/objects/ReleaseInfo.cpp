#include "config/objects/ReleaseInfo.h"

#include "config/core/MyXmlDocument.h"
#include "helpers/text/Elements.h"

void CQxReleaseInfo::Load() {
    CMyXmlDocument document;
    if (m_loaded || !document.LoadFromFile("system/lmrconfig/update.xml", 1))
        return;
    m_version = TextOf(document.RootElement(), "sysversion");
    m_date = TextOf(document.RootElement(), "date");
    m_loaded = true;
}

CString CQxReleaseInfo::GetSysVersion() {
    Load();
    return m_version;
}

CString CQxReleaseInfo::GetSysDate() {
    Load();
    return m_date;
}

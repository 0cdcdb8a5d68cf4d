#pragma once

#include <QWebEngineProfile>

#include "platform/web/WebPage.h"

// What the pages of one folder share: cookies, storage, downloads. Display thread only.
class Browser {
public:
    static Browser& Get(const web::BrowserSettings& settings, const CString& folder);  // the first settings count
    static void EndAll(std::function<void()> then);  // when all that they keep is written

    QWebEngineProfile* Profile() const { return m_profile; }

private:
    Browser(const web::BrowserSettings& settings, const QString& folder);

    QWebEngineProfile* m_profile;
};

#pragma once

#include <QWebEngineProfile>

#include "platform/web/WebPage.h"

// What all pages share: cookies, storage, downloads. Display thread only.
class Browser {
public:
    static Browser& Get(const web::BrowserSettings& settings);  // the first call counts

    static constexpr char c_mayDownload[] = "mayDownload";  // a property of pages

    QWebEngineProfile* Profile() const { return m_profile; }

private:
    explicit Browser(const web::BrowserSettings& settings);

    QWebEngineProfile* m_profile;
};

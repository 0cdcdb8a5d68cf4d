#pragma once

#include <QJsonValue>

#include "platform/web/WebPage.h"

QString TextToQt(const CString& text);
CString TextFromQt(const QString& text);
web::Value ValueFromQt(const QJsonValue& value);
QJsonValue ValueToQt(const web::Value& value);

/*
 * Declares the conversions between the program's text and values and Qt's strings and JSON.
 */
#pragma once

#include <QJsonArray>

#include "platform/web/WebPage.h"

QString TextToQt(const CString& text);
CString TextFromQt(const QString& text);
web::Values ListFromQt(const QJsonArray& list);
web::Value ValueFromQt(const QJsonValue& value);
QJsonValue ValueToQt(const web::Value& value);

/*
 * Converts between the program's GBK text and variant values and Qt's Unicode strings and JSON.
 * Lists are converted element by element and may be nested, since the list and value functions
 * call each other in both directions.
 */
#include "platform/web/engine/Values.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "platform/text/Convert.h"

QString TextToQt(const CString& text) {
    return QString::fromStdU16String(text::GbkToUtf16(text.Str()));
}

CString TextFromQt(const QString& text) {
    return text::Utf16ToGbk(text.toStdU16String());
}

web::Values ListFromQt(const QJsonArray& list) {
    web::Values values;
    for (const auto& value : list)
        values.push_back(ValueFromQt(value));
    return values;
}

web::Value ValueFromQt(const QJsonValue& value) {
    switch (value.type()) {
        case QJsonValue::Bool:
            return value.toBool();
        case QJsonValue::Double:
            return value.toDouble();
        case QJsonValue::String:
            return TextFromQt(value.toString());
        case QJsonValue::Array:
            return ListFromQt(value.toArray());
        case QJsonValue::Object:
            // The program's values have no kind for objects, so one is handed over as compact JSON
            // text. Converted back it stays a string.
            return TextFromQt(QString::fromUtf8(QJsonDocument(value.toObject()).toJson(QJsonDocument::Compact)));
        // Null and undefined become a default value.
        default:
            return {};
    }
}

static QJsonArray ListToQt(const web::Values& values) {
    QJsonArray list;
    for (const web::Value& value : values)
        list.append(ValueToQt(value));
    return list;
}

QJsonValue ValueToQt(const web::Value& value) {
    if (const bool* flag = std::get_if<bool>(&value))
        return *flag;
    if (const double* number = std::get_if<double>(&value))
        return *number;
    if (const CString* text = std::get_if<CString>(&value))
        return TextToQt(*text);
    // A value that is none of the four kinds becomes JSON null.
    const web::Values* values = std::get_if<web::Values>(&value);
    return values ? QJsonValue(ListToQt(*values)) : QJsonValue();
}

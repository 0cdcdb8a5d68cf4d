/*
 * Parses JSON replies and reads values from them without throwing on missing members or unexpected
 * types. ParseJson produces the tree, JsonMember makes every lookup harmless by answering null,
 * and the typed readers build on it with a fallback value. Texts leave the tree in GBK, while
 * WriteJson and JsonFromGbk serve the way back to UTF-8.
 */
#include "outside/sharedon/JsonReader.h"

#include <json/reader.h>
#include <json/writer.h>

#include <cstdlib>
#include <memory>
#include <utility>

#include "platform/text/Convert.h"

bool ParseJson(const CString& reply, Json::Value& value) {
    static const Json::CharReaderBuilder& builder = *new Json::CharReaderBuilder;
    const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
    const char* text = reply.GetString();
    try {
        if (reader->parse(text, text + reply.GetLength(), &value, nullptr))
            return true;
    } catch (const std::exception&) {  // nested too deeply
    }
    // A failed parse may leave part of a tree behind; null makes all later lookups count as
    // missing.
    value = Json::Value();
    return false;
}

const Json::Value& JsonMember(const Json::Value& object, const char* name) {
    // The const operator[] answers null for an unknown name and adds nothing, but jsoncpp raises
    // an error when it is used on a text, number or array, hence the test.
    return object.isObject() ? object[name] : Json::Value::nullSingleton();
}

std::string JsonText(const Json::Value& value) {
    if (value.isNull() || value.isObject() || value.isArray())
        return {};
    // In jsoncpp isDouble holds for integers too. Without the second test a long id such as
    // 1234567890123456789 would be cut to 15 digits.
    if (value.isDouble() && !value.isInt64())
        return Json::valueToString(value.asDouble(), 15);  // 0.1, not 0.10000000000000001
    return text::Utf8ToGbk(value.asString());
}

std::string JsonText(const Json::Value& object, const char* name) {
    return JsonText(JsonMember(object, name));
}

// A fraction such as 3.5 yields the fallback, not 3. Booleans give 0 or 1.
int JsonInt(const Json::Value& value, int absent) {
    if (value.isInt())
        return value.asInt();
    if (value.isBool())
        return value.asBool();
    if (!value.isString())
        return absent;
    char* end;
    const std::string text = value.asString();
    const long number = strtol(text.c_str(), &end, 10);
    // Digits at the start are enough, so "12abc" gives 12. "" and "abc" give the fallback, as does
    // "3000000000", which does not fit an int.
    return end == text.c_str() || !std::in_range<int>(number) ? absent : static_cast<int>(number);
}

int JsonInt(const Json::Value& object, const char* name, int absent) {
    return JsonInt(JsonMember(object, name), absent);
}

long long JsonInt64(const Json::Value& object, const char* name, long long absent) {
    const Json::Value& value = JsonMember(object, name);
    // Unlike in JsonInt, a boolean gives the fallback here.
    if (value.isInt64())
        return value.asInt64();
    if (!value.isString())
        return absent;
    char* end;
    const std::string text = value.asString();
    const long long number = strtoll(text.c_str(), &end, 10);
    return end == text.c_str() ? absent : number;
}

double JsonDouble(const Json::Value& object, const char* name, double absent) {
    const Json::Value& value = JsonMember(object, name);
    if (value.isNumeric())
        return value.asDouble();
    if (!value.isString())
        return absent;
    char* end;
    const std::string text = value.asString();
    const double number = strtod(text.c_str(), &end);
    return end == text.c_str() ? absent : number;
}

std::string TextMember(const Json::Value& object, const char* name) {
    // Strict where JsonText is lenient: a number under this name gives "", not its digits.
    return JsonMember(object, name).isString() ? JsonText(object, name) : "";
}

double NumberMember(const Json::Value& object, const char* name) {
    // Strict where JsonDouble is lenient: the text "5" gives 0.
    return JsonMember(object, name).isNumeric() ? JsonDouble(object, name) : 0;
}

std::string WriteJson(const Json::Value& value) {
    Json::StreamWriterBuilder builder;
    builder["indentation"] = "";
    builder["emitUTF8"] = true;
    return Json::writeString(builder, value);
}

Json::Value JsonFromGbk(const std::string& text) {
    return text::GbkToUtf8(text);
}

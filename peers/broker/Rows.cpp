#include "peers/broker/Rows.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace peers::broker {

template <class Number>
static Number NumberOf(const std::string& text) {
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

const std::string& Row::operator[](std::string_view name) const {
    static const std::string none;
    for (const Field& field : m_fields) {
        if (field.name == name)
            return field.value;
    }
    return none;
}

bool Row::Has(std::string_view name) const {
    return std::ranges::count(m_fields, name, &Field::name) > 0;
}

int64_t Row::Whole(std::string_view name) const {
    return NumberOf<int64_t>((*this)[name]);
}

double Row::Real(std::string_view name) const {
    const double number = NumberOf<double>((*this)[name]);
    return std::isfinite(number) ? number : 0;
}

Row& Row::Set(Field field) {
    const auto known = std::ranges::find(m_fields, field.name, &Field::name);
    if (known == m_fields.end())
        m_fields.push_back(std::move(field));
    else
        *known = std::move(field);
    return *this;
}

Row& Row::Set(const Row& others) {
    for (const Field& field : others.m_fields)
        Set(field);
    return *this;
}

void Require(bool condition, int number, const char* text) {
    if (!condition)
        throw Refusal{number, text};
}

std::string Decimal(double value, int decimals) {
    char text[400];
    const double shown = std::abs(value) < 0.5 * std::pow(10, -decimals) ? 0 : value;  // never "-0.00"
    return {text, std::to_chars(text, text + sizeof text, shown, std::chars_format::fixed, decimals).ptr};
}

std::string Lower(std::string text) {
    for (size_t i = 0; i < text.size(); ++i) {
        if (static_cast<unsigned char>(text[i]) > 0x80)
            ++i;  // the second byte of a Chinese character may look like a letter
        else if (text[i] >= 'A' && text[i] <= 'Z')
            text[i] += 'a' - 'A';
    }
    return text;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t begin = 0; begin < text.size();) {
        const size_t end = std::min(text.find(separator, begin), text.size());
        parts.emplace_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

Rows ListedRows(const std::string& text, std::initializer_list<const char*> names) {
    Rows rows;
    for (const std::string& line : Split(text, ';')) {
        const std::vector<std::string> values = Split(line + ",", ',');
        Require(values.size() == names.size(), 120, "批量数据格式错误");
        Row& row = rows.emplace_back();
        for (size_t i = 0; i < values.size(); ++i)
            row.Set({names.begin()[i], values[i]});
    }
    Require(!rows.empty(), 121, "批量数据为空");
    return rows;
}

Rows Page(Rows rows, const Row& request, std::initializer_list<const char*> filters) {
    const int64_t after = request.Whole("position_str");
    const int64_t most = request.Whole("request_num");
    Rows page;
    int64_t place = 0;
    for (Row& row : rows) {
        ++place;
        if (row["position_str"].empty())
            row.Set({"position_str", place});
        const auto agrees = [&](const char* name) {
            return request[name].empty() || Lower(request[name]) == Lower(row[name]);
        };
        if (row.Whole("position_str") > after && std::ranges::all_of(filters, agrees))
            page.push_back(std::move(row));
        if (most > 0 && std::ssize(page) == most)
            break;
    }
    return page;
}

}  // namespace peers::broker

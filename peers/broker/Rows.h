#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// The played broker: accounts, orders and money, without any network. Its texts are GBK.
namespace peers::broker {

struct Field {
    Field(std::string name, std::string value) : name(std::move(name)), value(std::move(value)) {}
    Field(std::string name, int64_t number) : name(std::move(name)), value(std::to_string(number)) {}
    Field(std::string name, int number) : Field(std::move(name), int64_t(number)) {}
    Field(std::string name, double) = delete;  // say how many decimals
    bool operator==(const Field&) const = default;

    std::string name, value;
};

// The fields of a request, or one row of an answer.
class Row {
public:
    Row() = default;
    Row(std::initializer_list<Field> fields) : m_fields(fields) {}
    bool operator==(const Row&) const = default;

    const std::string& operator[](std::string_view name) const;  // empty when absent
    bool Has(std::string_view name) const;
    int64_t Whole(std::string_view name) const;
    double Real(std::string_view name) const;
    Row& Set(Field field);
    Row& Set(const Row& others);
    const std::vector<Field>& Fields() const { return m_fields; }

private:
    std::vector<Field> m_fields;
};

using Rows = std::vector<Row>;

// Thrown by whatever will not do what it was asked, before it has changed anything.
struct Refusal {
    int number;
    std::string text;
};
void Require(bool condition, int number, const char* text);

std::string Decimal(double value, int decimals);
inline std::string Money(double yuan) {
    return Decimal(yuan, 2);
}
std::string Lower(std::string text);
std::vector<std::string> Split(std::string_view text, char separator);  // a separator at the end begins no part
// "a,b;c,d;" as rows with these names. Refuses the whole text when a row has another number of values.
Rows ListedRows(const std::string& text, std::initializer_list<const char*> names);

// Those rows that agree with the request in each named field that it fills; of them the page that it asks for.
// Rows are numbered by their place, unless they bring a "position_str".
Rows Page(Rows rows, const Row& request, std::initializer_list<const char*> filters = {});

}  // namespace peers::broker

#pragma once

#include <initializer_list>
#include <string>
#include <type_traits>

#include "platform/Types.h"

class CString;

namespace text {

// One value for FormatText, with its own type: a pattern can neither read too much nor misread a text object.
class FormatValue {
public:
    enum Kind { Signed, Unsigned, Real, Text, Pointer };

    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T> FormatValue(T value) : m_bytes(sizeof(T)) {
        if constexpr (std::is_enum_v<T>) {
            *this = FormatValue(static_cast<std::underlying_type_t<T>>(value));
        } else if constexpr (std::is_signed_v<T>) {
            m_kind = Signed;
            m_signed = value;
        } else {
            m_kind = Unsigned;
            m_unsigned = value;
        }
    }
    FormatValue(double value) : m_kind(Real), m_real(value) {}
    FormatValue(float value) : FormatValue(static_cast<double>(value)) {}
    FormatValue(long double value) : FormatValue(static_cast<double>(value)) {}
    FormatValue(const char* value) : m_kind(Text), m_text(value) {}
    FormatValue(const unsigned char* value) : FormatValue(reinterpret_cast<const char*>(value)) {}
    FormatValue(const std::string& value) : FormatValue(value.c_str()) {}
    FormatValue(const CString& value);
    FormatValue(const void* value) : m_kind(Pointer), m_pointer(value) {}
    FormatValue(std::nullptr_t) : FormatValue(static_cast<const char*>(nullptr)) {}

    Kind m_kind = Signed;
    size_t m_bytes = 8;
    union {
        long long m_signed;
        unsigned long long m_unsigned;
        double m_real;
        const char* m_text;
        const void* m_pointer;
    };
};

// The printf patterns, with "%I64d" and "%I32d". A precision of %s cuts at a whole character; a missing value
// and an empty pointer print nothing.
std::string FormatText(const char* pattern, std::initializer_list<FormatValue> values);

}  // namespace text

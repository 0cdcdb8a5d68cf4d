#include "outside/sharedon/Convert.h"

#include <cmath>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

std::string_view Start(const std::string& text, int length) {
    return std::string_view(text).substr(0, length > 0 ? length : std::string::npos);
}

}  // namespace

std::string Convert::gbk_2_utf8(const std::string& text, int length) {
    return text::GbkToUtf8(Start(text, length));
}

std::string Convert::utf8_2_gbk(const std::string& text, int length) {
    return text::Utf8ToGbk(Start(text, length));
}

std::string Convert::unicode_2_gbk(const std::u16string& text) {
    return text::Utf16ToGbk(text);
}

std::vector<std::string> CStringOperator::slice(const std::string& text, const std::string& separator) {
    return text::Split(text, separator);
}

std::string CStringOperator::join(const std::vector<std::string>& pieces, const std::string& separator) {
    std::string joined;
    for (size_t i = 0; i < pieces.size(); ++i)
        joined += (i ? separator : "") + pieces[i];
    return joined;
}

std::string CStringOperator::trim(const std::string& text) {
    return std::string(text::Trim(text));
}

bool Caculate::isEqualToZero(double value) {
    return std::abs(value) < 0.000001;
}

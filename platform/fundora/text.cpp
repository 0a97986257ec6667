#include "fundora/text.h"

#include <locale.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

#include "fundora/misc.h"

namespace {

char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }
char upper(char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; }

template <class Number>
std::optional<Number> read(std::string_view text) {
    text = tools::Trimmed(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc{} && end == text.data() + text.size() && !text.starts_with("+-") ? std::optional(value) : std::nullopt;
}

}  // namespace

std::string tools::FormatText(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatTextVA(format, arguments);
    va_end(arguments);
    return text;
}

std::string tools::FormatTextVA(const char* format, va_list arguments) {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const locale_t before = uselocale(plain);  // of this thread only
    char buffer[512];
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(buffer, sizeof buffer, format, arguments);
    std::string text(buffer, std::min<size_t>(std::max(length, 0), sizeof buffer - 1));
    if (length >= static_cast<int>(sizeof buffer)) {
        text.resize(length);
        std::vsnprintf(text.data(), text.size() + 1, format, again);
    }
    va_end(again);
    uselocale(before);
    return text;
}

std::string_view tools::Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    const size_t begin = text.find_first_not_of(blanks);
    return begin == std::string_view::npos ? std::string_view() : text.substr(begin, text.find_last_not_of(blanks) - begin + 1);
}

std::optional<double> tools::ReadNumber(std::string_view text) {
    const auto value = read<double>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::optional<int> tools::ReadInteger(std::string_view text) { return read<int>(text); }

std::string tools::ShortestNumber(double value) {
    char buffer[32];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr};
}

void tools::CopyUtf8(std::span<char> field, std::string_view text) {
    const std::string fitting = CutUtf8(text, field.size() - 1);
    std::fill(std::ranges::copy(fitting, field.begin()).out, field.end(), '\0');
}

std::string tools::AsciiLower(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(), lower);
    return result;
}

std::string tools::AsciiUpper(std::string_view text) {
    std::string result(text);
    std::ranges::transform(result, result.begin(), upper);
    return result;
}

bool tools::EqualIgnoringCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, lower, lower); }

#pragma once

// Reads text files of other programs, line by line and field by field. Nothing that a file holds can lead beyond its end.
//
//     TextLines_c lines(*content);
//     std::string_view line;
//     while (lines.Next(line)) {
//         FieldReader_c fields(line);
//         int number = 0;
//         std::string name;
//         if (!fields.Read(number, x, y, z) || !fields.Text(name)) return tellSyntaxError(line);
//     }
//
// Numbers must be finite and end at a blank, a comma, a quote or the end of the line. What was refused leaves its variable as it was.

#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// As std::from_chars, and with the exponents that Fortran writes: 0.5D+01
template <class T>
std::from_chars_result FromChars(std::string_view text, T& value) {
    std::from_chars_result read = std::from_chars(text.data(), text.data() + text.size(), value);
    const size_t length = read.ptr - text.data();
    if (!std::is_floating_point_v<T> || read.ec != std::errc() || length == text.size() || (text[length] | 0x20) != 'd') return read;
    std::string usual(text);
    usual[length] = 'E';
    read.ptr = text.data() + (std::from_chars(usual.data(), usual.data() + usual.size(), value).ptr - usual.data());
    return read;
}

class TextLines_c {
public:
    explicit TextLines_c(std::string_view content, size_t longest = 1023) : rest(content), longest(longest) {}

    bool Next(std::string_view& line) {  // without its end; a longer one comes in pieces
        if (rest.empty()) return false;
        const size_t end = rest.find('\n'), length = std::min(end, std::min(rest.size(), longest));
        line = rest.substr(0, length);
        rest.remove_prefix(length + (end == length));
        if (line.ends_with('\r')) line.remove_suffix(1);
        return true;
    }

private:
    std::string_view rest;
    size_t longest;
};

class FieldReader_c {
public:
    explicit FieldReader_c(std::string_view line) : rest(line) {}

    bool AtEnd() {
        Skip();
        return rest.empty();
    }
    std::string_view Rest() {
        Skip();
        return rest;
    }

    template <class... Numbers>
    bool Read(Numbers&... values) {  // all of them
        return (Number(values) && ...);
    }

    bool Text(std::string& text) {  // in double quotes, or one word; false: the line has ended, and the text is empty
        text.clear();
        if (AtEnd()) return false;
        const size_t closing = rest.front() == '"' ? rest.find('"', 1) : rest.npos;
        if (closing == rest.npos) return Word(text);
        text = rest.substr(1, closing - 1);
        rest.remove_prefix(closing + 1);
        return true;
    }

    bool Word(std::string& word) {
        word.clear();
        if (AtEnd()) return false;
        word = rest.substr(0, rest.find_first_of(" \t"));
        rest.remove_prefix(word.size());
        return true;
    }

private:
    void Skip() { rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size())); }

    template <class T>
    bool Number(T& value) {
        Skip();
        std::string_view digits = rest;
        if (digits.starts_with('+') && !digits.substr(1).starts_with('-')) digits.remove_prefix(1);
        T read{};
        const auto [end, error] = FromChars(digits, read);
        const size_t length = end - digits.data();
        if (error != std::errc() || !std::isfinite(double(read))) return false;
        if (length < digits.size() && std::string_view(" \t,\"").find(digits[length]) == std::string_view::npos) return false;
        value = read;
        rest = digits.substr(length);
        return true;
    }

    std::string_view rest;
};

// A number as C reads it: what stands at the beginning, whatever follows. The text moves on behind it. None: no number, or one beyond all
// sizes.
template <class T>
std::optional<T> TakeNumber(std::string_view& text) {
    std::string_view rest = text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
    if (rest.starts_with('+') && !rest.substr(1).starts_with('-')) rest.remove_prefix(1);
    T value{};
    const auto [end, error] = FromChars(rest, value);
    if (error != std::errc() || !(std::abs(double(value)) < 1e9)) return std::nullopt;
    text = rest.substr(end - rest.data());
    return value;
}

inline std::string OneWord(std::string text) {  // for a file whose fields end at blanks
    for (char& c : text)
        if (static_cast<unsigned char>(c) <= ' ') c = '_';
    return text.empty() ? "-" : text;
}

inline std::vector<std::string_view> SplitFields(std::string_view line, char separator) {  // at least one
    std::vector<std::string_view> fields;
    while (true) {
        const size_t end = line.find(separator);
        fields.push_back(line.substr(0, end));
        if (end == line.npos) return fields;
        line.remove_prefix(end + 1);
    }
}

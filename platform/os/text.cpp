/*
 * Converts text between UTF-8, UTF-16, UTF-32 and code pages, and changes case for comparing
 * names. next() decodes one UTF-8 character and append() encodes one; most of the public functions
 * are loops over these two, while other code pages go through iconv. Broken input does not stop a
 * conversion: it is read as code page 1252 or replaced by U+FFFD, depending on the function. The
 * chosen locale is shared state and decides what AnsiCodePage() answers.
 */
#include "os/text.h"

#include <iconv.h>
#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <array>
#include <map>

namespace {

// One above the last code point, so it is also the upper limit in next().
constexpr char32_t broken = 0x110000;  // no character

// Reads one character and moves behind it; over a broken byte alone
char32_t next(std::string_view text, size_t& at) {
    // Reads 0 beyond the end. That is no continuation byte, so a character cut off there comes out
    // as broken.
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(at);
    if (first < 0x80) {
        ++at;
        return first;
    }
    const size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    // Keeps the payload bits of the first byte: the mask is 0x1F, 0x0F or 0x07 for 2, 3 or 4
    // bytes. E2 82 AC starts with 2, becomes 0x82 and ends as 0x20AC.
    char32_t character = first & (0x7F >> length);
    // Bytes below 0xC2 are continuations or could only start an overlong form; those above 0xF4
    // would lead past the last code point.
    bool sound = first >= 0xC2 && first <= 0xF4;
    for (size_t i = 1; sound && i < length; ++i) {
        sound = (byte(at + i) & 0xC0) == 0x80;
        character = character << 6 | (byte(at + i) & 0x3F);
    }
    // Indexed by length, to refuse characters written longer than needed: E0 81 81 would give
    // 0x41, which is below 0x800. The halves of UTF-16 pairs are refused, too.
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    sound = sound && character >= smallest[length] && character < broken && (character < 0xD800 || character > 0xDFFF);
    // Only one byte is skipped after a fault, so sound characters right behind it are still found.
    at += sound ? length : 1;
    return sound ? character : broken;
}

void append(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
        return;
    }
    const int length = c < 0x800 ? 2 : c < 0x10000 ? 3 : 4;
    // The shift yields the length bits of the first byte: 0xC0, 0xE0 or 0xF0. U+20AC takes three
    // bytes, E2 82 AC.
    text += static_cast<char>((0xF00 >> length & 0xFF) | c >> 6 * (length - 1));
    for (int i = length - 2; i >= 0; --i) text += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

// Only 0x80 to 0x9F need the table; other bytes equal their code points. Bytes without a character
// in 1252, such as 0x81, stand for themselves, so there is always an answer.
char32_t from1252(unsigned char byte) {
    static constexpr std::array<char16_t, 32> high = {
        0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D, 0x017D, 0x8F,
        0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D, 0x017E, 0x0178};
    return byte >= 0x80 && byte < 0xA0 ? high[byte - 0x80] : byte;
}

std::string repaired(std::string_view text) {  // broken bytes read as 1252
    std::string whole;
    whole.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const size_t begin = at;
        const char32_t c = next(text, at);
        // next() moved by a single byte, so text[begin] is the broken one: "caf" followed by the
        // byte E9 becomes "café".
        append(whole, c == broken ? from1252(text[begin]) : c);
    }
    return whole;
}

bool isAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

class Converter_c {  // opening one is slow, so that each thread keeps those it has used
public:
    static iconv_t Get(const std::string& to, const std::string& from) {
        thread_local std::map<std::pair<std::string, std::string>, Converter_c> known;
        // Opens a converter only for a new pair of names. A failed opening is kept as well and not
        // tried again in this thread.
        return known.try_emplace({to, from}, to, from).first->second.converter;
    }
    Converter_c(const std::string& to, const std::string& from) : converter(iconv_open(to.c_str(), from.c_str())) {}
    ~Converter_c() {
        if (converter != none()) iconv_close(converter);
    }
    // A copy would close the same converter twice.
    Converter_c(const Converter_c&) = delete;
    Converter_c& operator=(const Converter_c&) = delete;
    static iconv_t none() { return reinterpret_cast<iconv_t>(-1); }

private:
    iconv_t converter;
};

// `onFault` appends a substitute for what stands at the place and answers how many bytes that was; 0 gives up.
template <class OnFault>
bool convert(iconv_t converter, std::string_view text, std::string& out, OnFault onFault) {
    if (converter == Converter_c::none()) return false;
    // Back to the initial state: the converter is reused, and an earlier text may have ended in
    // the middle of a shift sequence.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    char* input = const_cast<char*>(text.data());
    size_t left = text.size();
    while (left > 0) {
        char buffer[4096];
        char* output = buffer;
        size_t room = sizeof buffer;
        const size_t result = iconv(converter, &input, &left, &output, &room);
        out.append(buffer, output);
        // E2BIG only means that the buffer is full; its content was appended above, and the loop
        // goes on with the rest.
        if (result != static_cast<size_t>(-1) || errno == E2BIG) continue;
        const size_t skipped = std::min(onFault(std::string_view(input, left), out), left);
        // What was converted so far stays in `out`, so a caller that goes another way has to clear
        // it.
        if (skipped == 0) return false;
        input += skipped;
        left -= skipped;
    }
    return true;
}

std::string pageName(int codePage) { return "CP" + std::to_string(codePage); }

// Small or capital letters of single characters; nothing that depends on the user's language
char32_t changeCase(char32_t c, bool upper) {
    // ASCII needs no locale, so it works even where the one below cannot be opened; other
    // characters then stay unchanged.
    if (c < 0x80) return upper ? (c >= 'a' && c <= 'z' ? c - 32 : c) : (c >= 'A' && c <= 'Z' ? c + 32 : c);
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!locale) return c;
    return upper ? towupper_l(c, locale) : towlower_l(c, locale);
}

std::string changeCase(std::string_view text, bool upper) {
    std::string changed;
    changed.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const size_t begin = at;
        const char32_t c = next(text, at);
        // A broken byte is kept as it was, so changing the case does not alter damaged text
        // further.
        if (c == broken)
            changed += text[begin];
        else
            append(changed, changeCase(c, upper));
    }
    return changed;
}

// Both strings run in parallel: the letter at some place of `letters` with the sign gives the one
// at the same place of `joined`. Only small letters are listed, as NameKey() lowers its text
// first.
struct Accent_s {
    char32_t sign;
    std::u32string_view letters, joined;
};
constexpr Accent_s accents[] = {{0x300, U"aeiou", U"àèìòù"},
                                {0x301, U"aeiouycnszlr", U"áéíóúýćńśźĺŕ"},
                                {0x302, U"aeioucghjswy", U"âêîôûĉĝĥĵŝŵŷ"},
                                {0x303, U"aonui", U"ãõñũĩ"},
                                {0x304, U"aeiou", U"āēīōū"},
                                {0x306, U"agu", U"ăğŭ"},
                                {0x307, U"cegz", U"ċėġż"},
                                {0x308, U"aeiouy", U"äëïöüÿ"},
                                {0x30A, U"au", U"åů"},
                                {0x30B, U"ou", U"őű"},
                                {0x30C, U"cdenrstz", U"čďěňřšťž"},
                                {0x327, U"cst", U"çşţ"},
                                {0x328, U"aeiu", U"ąęįų"}};

char32_t joined(char32_t letter, char32_t sign) {  // 0: they stay apart
    const bool isKana = letter >= 0x3040 && letter < 0x3100;
    // The joined kana stand right behind the plain ones: U+304B with U+3099 is U+304C, and U+306F
    // with U+309A is U+3071.
    if (isKana && sign == 0x3099) return letter + 1;
    if (isKana && sign == 0x309A) return letter + 2;
    const auto accent = std::ranges::find(accents, sign, &Accent_s::sign);
    const size_t at = accent == std::end(accents) ? std::u32string_view::npos : accent->letters.find(letter);
    return at == std::u32string_view::npos ? 0 : accent->joined[at];
}

struct Locale_s {
    int id;
    const char* name;
    int codePage;
};
const Locale_s* findLocale(int id) {
    static constexpr Locale_s locales[] = {
        {1025, "ar-SA", 1256}, {1026, "bg-BG", 1251}, {1027, "ca-ES", 1252}, {1028, "zh-TW", 950},   {1029, "cs-CZ", 1250},
        {1030, "da-DK", 1252}, {1031, "de-DE", 1252}, {1032, "el-GR", 1253}, {1033, "en-US", 1252},  {1034, "es-ES", 1252},
        {1035, "fi-FI", 1252}, {1036, "fr-FR", 1252}, {1037, "he-IL", 1255}, {1038, "hu-HU", 1250},  {1039, "is-IS", 1252},
        {1040, "it-IT", 1252}, {1041, "ja-JP", 932},  {1042, "ko-KR", 949},  {1043, "nl-NL", 1252},  {1044, "nb-NO", 1252},
        {1045, "pl-PL", 1250}, {1046, "pt-BR", 1252}, {1048, "ro-RO", 1250}, {1049, "ru-RU", 1251},  {1050, "hr-HR", 1250},
        {1051, "sk-SK", 1250}, {1053, "sv-SE", 1252}, {1054, "th-TH", 874},  {1055, "tr-TR", 1254},  {1057, "id-ID", 1252},
        {1058, "uk-UA", 1251}, {1060, "sl-SI", 1250}, {1061, "et-EE", 1257}, {1062, "lv-LV", 1257},  {1063, "lt-LT", 1257},
        {1066, "vi-VN", 1258}, {2052, "zh-CN", 936},  {2055, "de-CH", 1252}, {2057, "en-GB", 1252},  {2058, "es-MX", 1252},
        {2060, "fr-BE", 1252}, {2064, "it-CH", 1252}, {2067, "nl-BE", 1252}, {2068, "nn-NO", 1252},  {2070, "pt-PT", 1252},
        {2077, "sv-FI", 1252}, {3076, "zh-HK", 950},  {3079, "de-AT", 1252}, {3081, "en-AU", 1252},  {3082, "es-ES", 1252},
        {3084, "fr-CA", 1252}, {4100, "zh-SG", 936},  {4105, "en-CA", 1252}, {4108, "fr-CH", 1252},  {5124, "zh-MO", 950},
        {5129, "en-NZ", 1252}, {6153, "en-IE", 1252}, {7177, "en-ZA", 1252}, {16393, "en-IN", 1252},
    };
    // Has to come before the next step, which would turn 4 into 1028, the traditional Chinese of
    // zh-TW.
    if (id == 4) id = 2052;     // plain Chinese is the simplified one
    // 7 becomes 1031, de-DE. What is not in the table gives null.
    if (id < 1024) id += 1024;  // a plain language: its first country
    const auto found = std::ranges::find(locales, id, &Locale_s::id);
    return found == std::end(locales) ? nullptr : found;
}

// One value for all threads. It has to be an id that findLocale() knows, because AnsiCodePage()
// uses the result without a test; SetThreadLocale() refuses others.
int threadLocale = 1033;

}  // namespace

std::string os::FromCodePage(std::string_view bytes, int codePage) {
    if (isAscii(bytes)) return std::string(bytes);
    if (codePage == 65001) return repaired(bytes);
    std::string text;
    // Takes one byte the code page cannot convert as 1252. It never answers 0, so convert() fails
    // only when there is no converter, and then the whole text is read as 1252.
    const auto western = [](std::string_view rest, std::string& out) {
        append(out, from1252(rest.front()));
        return size_t{1};
    };
    if (convert(Converter_c::Get("UTF-8", pageName(codePage)), bytes, text, western)) return text;
    text.clear();
    for (const char c : bytes) append(text, from1252(c));
    return text;
}

// A byte order mark decides first, then whether the bytes are sound UTF-8; only what is left is
// read in the given code page.
std::string os::ReadAsUtf8(std::string_view bytes, int codePage) {
    if (bytes.starts_with("\xEF\xBB\xBF")) return repaired(bytes.substr(3));
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF")) {
        // FF FE puts the low byte of each unit first, FE FF the high one. An odd byte at the end
        // is dropped.
        const size_t low = bytes.front() == '\xFF' ? 0 : 1;
        std::u16string wide;
        for (size_t i = 2; i + 1 < bytes.size(); i += 2)
            wide += static_cast<char16_t>(static_cast<unsigned char>(bytes[i + low]) | static_cast<unsigned char>(bytes[i + 1 - low]) << 8);
        return FromUtf16(wide);
    }
    return IsUtf8(bytes) ? std::string(bytes) : FromCodePage(bytes, codePage);
}

std::u16string os::ToUtf16(std::string_view utf8) {
    std::u16string wide;
    wide.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();) {
        char32_t c = next(utf8, at);
        if (c == broken) c = 0xFFFD;
        if (c >= 0x10000) {
            // 0xD7C0 is 0xD800 less the 0x40 that 0x10000 leaves after the shift: U+1F600 gives
            // D83D and then DE00.
            wide += static_cast<char16_t>(0xD7C0 + (c >> 10));
            c = 0xDC00 | (c & 0x3FF);
        }
        wide += static_cast<char16_t>(c);
    }
    return wide;
}

std::string os::FromUtf16(std::u16string_view wide) {
    std::string text;
    text.reserve(wide.size());
    for (size_t i = 0; i < wide.size(); ++i) {
        char32_t c = wide[i];
        if (c >= 0xD800 && c <= 0xDFFF) {
            // Only a high half directly followed by a low one is a pair, and the `++i` below
            // consumes the second. Any half alone becomes U+FFFD.
            const bool pair = c < 0xDC00 && i + 1 < wide.size() && wide[i + 1] >= 0xDC00 && wide[i + 1] <= 0xDFFF;
            c = pair ? 0x10000 + ((c & 0x3FF) << 10) + (wide[++i] & 0x3FF) : 0xFFFD;
        }
        append(text, c);
    }
    return text;
}

std::u32string os::ToUtf32(std::string_view utf8) {
    std::u32string characters;
    characters.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();) {
        const char32_t c = next(utf8, at);
        characters += c == broken ? U'\uFFFD' : c;
    }
    return characters;
}

bool os::IsUtf8(std::string_view text) {
    for (size_t at = 0; at < text.size();)
        if (next(text, at) == broken) return false;
    return true;
}

bool os::SetThreadLocale(int id) {
    if (!findLocale(id)) return false;
    threadLocale = id;
    return true;
}

int os::GetThreadLocale() { return threadLocale; }

std::string os::LocaleName(int id) {
    const Locale_s* locale = findLocale(id);
    if (!locale) return {};
    const std::string name = locale->name;
    // A plain language gets no country: 7 gives "de", 1031 gives "de-DE".
    return id < 1024 ? name.substr(0, 2) : name;
}

int os::AnsiCodePage() { return findLocale(threadLocale)->codePage; }

// Compares small letters by code point, not by the sorting rules of a language; a text that is the
// beginning of the other comes first.
int os::CompareNoCase(std::string_view a, std::string_view b) {
    for (size_t i = 0, j = 0; i < a.size() || j < b.size();) {
        if (i == a.size()) return -1;
        if (j == b.size()) return 1;
        const char32_t x = changeCase(next(a, i), false), y = changeCase(next(b, j), false);
        if (x != y) return x < y ? -1 : 1;
    }
    return 0;
}

// Gives one key for spellings that differ in case or in how accents are stored: "É" and "e"
// followed by U+0301 both become "é".
std::string os::NameKey(std::string_view name) {
    std::string key = ToLower(name);
    if (isAscii(key)) return key;
    std::u32string letters;
    for (const char32_t c : ToUtf32(key)) {
        // Tries each character as a sign on the letter before it; a sign without a joined form
        // stays as a character of its own.
        const char32_t both = letters.empty() ? 0 : joined(letters.back(), c);
        if (both)
            letters.back() = both;
        else
            letters += c;
    }
    key.clear();
    for (const char32_t c : letters) append(key, c);
    return key;
}
std::string os::ToLower(std::string_view text) { return changeCase(text, false); }
std::string os::ToUpper(std::string_view text) { return changeCase(text, true); }

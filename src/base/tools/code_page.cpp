/*
 * Converts texts between UTF-8, UTF-16 and the user's code page, and derives export names and
 * numbers from the language of the thread locale. Narrow input goes through readable(), except in
 * the strict StdWStringFromUtf8, which throws instead. The functions with a caller's buffer
 * convert into a standard string first and then hand it to copyInto. The language functions build
 * on the two parts that language() takes out of the locale id, and the file name functions share
 * one set of forbidden characters.
 */
#include "base/tools/code_page.h"

#include <algorithm>
#include <stdexcept>

#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "os/text.h"

namespace {

constexpr std::string_view notInFileNames = "<>:\"/\\*?|";

std::string readable(std::string_view text) {  // bytes from old files may still be in the user's code page
    // Valid UTF-8 is passed on unchanged, plain ASCII included; the code page is asked just for
    // bytes that cannot be UTF-8.
    return os::IsUtf8(text) ? std::string(text) : os::FromCodePage(text, os::AnsiCodePage());
}

template <class Character, class Text>
bool copyInto(Character* buffer, int length, const Text& text) {
    // The size must stay below the length to leave room for the terminator: 4 units need a length
    // of 5. On failure the buffer is not touched, so its content must not be used after false.
    if (!buffer || length < 1 || text.size() >= static_cast<size_t>(length)) return false;
    buffer[text.copy(buffer, text.size())] = 0;
    return true;
}

struct Language_s {  // of the thread locale
    int primary, sub;
};
Language_s language() {
    const int id = os::GetThreadLocale();
    // The low 10 bits hold the primary language, the bits above them the sublanguage: 0x0804 gives
    // primary 0x04 and sub 2.
    return {id & 0x3FF, id >> 10};
}

}  // namespace

bool cpAnsiToWide(const char* text, char16_t* buffer, int length) { return text && copyInto(buffer, length, StdWStringFromAnsi(text)); }
bool tool_wide_to_ansi(const char16_t* text, char* buffer, int length) { return text && copyInto(buffer, length, StdStringFromWide(text)); }
bool cpUtf8ToWide(const char* text, char16_t* buffer, int length) { return cpAnsiToWide(text, buffer, length); }
bool cpWideToUtf8(const char16_t* text, char* buffer, int length) { return tool_wide_to_ansi(text, buffer, length); }
int cpAnsiToWideLength(const char* text) { return text ? static_cast<int>(StdWStringFromAnsi(text).size()) + 1 : 0; }
int cpWideToAnsiLength(const char16_t* text) { return text ? static_cast<int>(StdStringFromWide(text).size()) + 1 : 0; }

std::string StdStringFromWide(const char16_t* text) { return text ? os::FromUtf16(text) : ""; }
std::u16string StdWStringFromAnsi(const char* text) { return text ? os::ToUtf16(readable(text)) : u""; }
std::string StdStringAnsiToUtf8(const std::string& text) { return readable(text); }
std::string StdStringUtf8ToAnsi(const std::string& text) { return readable(text); }

std::string StdWStringToUtf8(const std::u16string& text) {
    std::string converted = os::FromUtf16(text);
    // Converting back and comparing shows whether the text was altered on the way, as a surrogate
    // without its partner would be.
    if (os::ToUtf16(converted) != text) throw std::range_error("bad conversion");
    return converted;
}

std::u16string StdWStringFromUtf8(const std::string& text) {
    if (!os::IsUtf8(text)) throw std::range_error("bad conversion");
    return os::ToUtf16(text);
}

bool DStringToWide(const DString_c& text, std::u16string& wide) {
    wide = StdWStringFromAnsi(text);
    return true;
}

bool WideToDString(const std::u16string& wide, DString_c& text) {
    // Going through c_str() ends the result at the first NUL in the wide text.
    text = StdStringFromWide(wide.c_str());
    return true;
}

// The user's language ---------------------------------------------------------------------------------------------------------------------

int cpThreadLanguageClass() {
    const auto [primary, sub] = language();
    if (primary == 0x11) return 22;
    // Chinese needs the sublanguage too: 0x0404 has sub 1 and gives 24, 0x0804 has sub 2 and gives
    // 31, and other sublanguages get the general 30.
    if (primary == 0x04) return sub == 1 ? 24 : sub == 2 ? 31 : 30;
    return primary == 0x15 ? 28 : 30;
}

int cpExportCodePageNumber() {
    switch (cpThreadLanguageClass()) {
        case 22: return 932;
        case 24: return 950;
        case 31: return 936;
        case 28: return 1250;
    }
    return 1252;
}

const char* cpThreadLanguageCode() {
    static constexpr std::pair<int, const char*> codes[] = {{0x05, "csy"}, {0x07, "deu"}, {0x09, "enu"}, {0x0A, "esp"},
                                                            {0x0C, "fra"}, {0x0E, "hun"}, {0x10, "ita"}, {0x11, "jpn"},
                                                            {0x13, "nld"}, {0x15, "plk"}, {0x19, "rus"}};
    const auto [primary, sub] = language();
    if (primary == 0x04) return sub == 1 ? "cht" : sub == 2 ? "chs" : "none";
    if (primary == 0x16) return sub == 1 ? "ptb" : "ptg";
    const auto found = std::ranges::find(codes, primary, &std::pair<int, const char*>::first);
    return found == std::end(codes) ? "none" : found->second;
}

int cpGetExportCodePageName(DString_c& name) {
    const std::string chosen = optOptions_c::Get().GetString("QZ_EXPORT_CODEPAGE"), code = cpThreadLanguageCode();
    // The option wins over the language, so name stays untouched just when the option is empty and
    // the language has no code.
    if (chosen.empty() && code == "none") return 0;
    name = !chosen.empty() ? chosen : code == "jpn" ? "dos932" : code == "chs" ? "gb2312" : code == "cht" ? "big5" : "ansi_1252";
    return 1;
}

std::string cpThreadLocaleName() { return os::LocaleName(os::GetThreadLocale()); }

// File names ------------------------------------------------------------------------------------------------------------------------------

std::string cpMakeFileName(const char* text) {
    std::string name(text ? text : "");
    // Characters are replaced one for one, so the length stays: "a:b?.txt" becomes "a_b_.txt". The
    // set is pure ASCII and cannot hit a byte inside a longer UTF-8 character.
    std::ranges::replace_if(
        name, [](char c) { return notInFileNames.find(c) != std::string_view::npos; }, '_');
    return name;
}

bool cpIsValidFileName(const char* text) { return text && std::string_view(text).find_first_of(notInFileNames) == std::string_view::npos; }

int cpFreeText(char** text) {
    tool_free_string(text);
    return 1;
}

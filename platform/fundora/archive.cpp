#include "fundora/archive.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

enum class Kind_e { End, Open, Close, Word, Text };  // Word: a number, or a text without quotes
struct Item_s {
    Kind_e kind = Kind_e::End;
    std::string text;
};

bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

bool isPlain(std::string_view text) {  // needs no quotes
    const auto fits = [](char c) { return isLetter(c) || (c >= '0' && c <= '9') || c == '_' || c == '.' || c == '=' || c == '-'; };
    return !text.empty() && isLetter(text.front()) && std::ranges::all_of(text, fits);
}

}  // namespace

struct Archive_c::State_s {
    std::string path;
    int mode = 0;
    bool good = true;

    // Storing
    std::string written;
    int openSections = 0;
    void Write(std::string_view word) {
        if (!written.empty() && written.back() != '\n') written += ' ';
        written += word;
    }

    // Loading
    std::string content;
    size_t at = 0;
    Item_s Next() {  // and moves behind it
        constexpr std::string_view blanks = " \t\r\n";
        at = std::min(content.find_first_not_of(blanks, at), content.size());
        if (at == content.size()) return {};
        const char first = content[at];
        if (first == '{' || first == '}') {
            ++at;
            return Item_s{first == '{' ? Kind_e::Open : Kind_e::Close, {}};
        }
        if (first != '"') {
            const size_t end = std::min(content.find_first_of(" \t\r\n{}\"", at), content.size());
            return {Kind_e::Word, content.substr(std::exchange(at, end), end - at)};
        }
        Item_s item{Kind_e::Text, {}};
        for (++at; at < content.size() && content[at] != '"'; ++at) {
            if (content[at] != '\\' || at + 1 == content.size())
                item.text += content[at];
            else
                item.text += content[++at] == 'n' ? '\n' : content[at];
        }
        if (at == content.size()) return {};  // cut off in the middle
        ++at;
        return item;
    }
    Item_s Take(auto fits) {  // the next item when it fits; else it stays
        const size_t before = at;
        Item_s item = mode == Load ? Next() : Item_s{};
        good = item.kind != Kind_e::End && fits(item);
        if (!good) at = before;
        return item;
    }
};

Archive_c::Archive_c() : state(std::make_unique<State_s>()) {}
Archive_c::~Archive_c() { Close(); }

bool Archive_c::Open(std::string_view path, int mode) {
    Close();
    *state = {};
    if (mode != Store && mode != Load) return false;
    state->path = path;
    if (mode == Load) {
        auto content = tools::LoadFile(path);
        if (!content) return false;
        state->content = std::move(*content);
    }
    state->mode = mode;
    return true;
}

bool Archive_c::Close() {
    const int mode = std::exchange(state->mode, 0);
    if (mode != Store) return mode == Load;
    if (!state->written.ends_with('\n')) state->written += '\n';
    const bool stored = state->openSections == 0 && tools::SaveFile(state->path, state->written);
    if (!stored) logText(2, "Error: cannot store " + state->path + "\n");
    return stored;
}

bool Archive_c::IsStoring() const { return state->mode == Store; }
bool Archive_c::IsLoading() const { return state->mode == Load; }
bool Archive_c::Good() const { return state->good; }

bool Archive_c::WriteSectionBegin(std::string_view name) {
    if (!IsStoring() || !isPlain(name)) return false;
    if (!state->written.empty() && !state->written.ends_with('\n')) state->written += '\n';
    state->Write(std::string(name) + " {\n");
    ++state->openSections;
    return true;
}

bool Archive_c::WriteSectionEnd() {
    if (!IsStoring() || state->openSections == 0) return false;
    state->Write("}\n");
    --state->openSections;
    return true;
}

bool Archive_c::WriteVersionNumber(std::string_view text) {
    if (!IsStoring() || text.empty() || text.find_first_of(" \t\r\n{}\"") != std::string_view::npos) return false;
    state->Write("version " + std::string(text) + "\n");
    return true;
}

bool Archive_c::ReadSectionBegin(std::string_view name) {
    const size_t before = state->at;
    const auto begins = [&](const Item_s& item) {
        return item.kind == Kind_e::Word && item.text == name && state->Next().kind == Kind_e::Open;
    };
    state->Take(begins);
    if (!state->good) state->at = before;
    return std::exchange(state->good, true);  // a missing section is no fault
}

bool Archive_c::ReadSectionEnd() {
    bool skipped = false;
    for (int depth = 1; depth > 0;) {
        const Item_s item = IsLoading() ? state->Next() : Item_s{};
        if (item.kind == Kind_e::End) return false;
        depth += item.kind == Kind_e::Open ? 1 : item.kind == Kind_e::Close ? -1 : 0;
        skipped = skipped || depth > 0;
    }
    return !skipped;
}

bool Archive_c::ReadVersionNumber(std::string& text) {
    const size_t before = state->at;
    state->Take([](const Item_s& item) { return item.kind == Kind_e::Word && item.text == "version"; });
    const Item_s number = state->good ? state->Next() : Item_s{};
    state->good = number.kind == Kind_e::Word;
    if (state->good)
        text = number.text;
    else
        state->at = before;
    return state->good;
}

Archive_c& Archive_c::operator<<(int value) {
    if (IsStoring()) state->Write(std::to_string(value));
    return *this;
}

Archive_c& Archive_c::operator<<(double value) {
    if (IsStoring()) state->Write(tools::ShortestNumber(value));
    return *this;
}

Archive_c& Archive_c::operator<<(std::string_view text) {
    if (!IsStoring()) return *this;
    if (text == "\n") {
        state->written += '\n';
    } else if (isPlain(text)) {
        state->Write(text);
    } else {
        std::string quoted = "\"";
        for (const char c : text) quoted += c == '\n' ? "\\n" : c == '"' || c == '\\' ? std::string{'\\', c} : std::string(1, c);
        state->Write(quoted + '"');
    }
    return *this;
}

Archive_c& Archive_c::operator>>(int& value) {
    state->Take([&](const Item_s& item) {
        const auto number = item.kind == Kind_e::Word ? tools::ReadInteger(item.text) : std::nullopt;
        if (number) value = *number;
        return number.has_value();
    });
    return *this;
}

Archive_c& Archive_c::operator>>(double& value) {
    state->Take([&](const Item_s& item) {
        const auto number = item.kind == Kind_e::Word ? tools::ReadNumber(item.text) : std::nullopt;
        if (number) value = *number;
        return number.has_value();
    });
    return *this;
}

Archive_c& Archive_c::operator>>(std::string& text) {
    state->Take([&](const Item_s& item) {
        const size_t behind = state->at;
        const bool isSection = item.kind == Kind_e::Word && state->Next().kind == Kind_e::Open;
        state->at = behind;
        const bool isText = item.kind == Kind_e::Text || (item.kind == Kind_e::Word && isPlain(item.text) && !isSection);
        if (isText) text = item.text;
        return isText;
    });
    return *this;
}

#include "misc/dstv_types.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <cstring>

#include "exchange/api/text_fields.h"
#include "fundora/text.h"

namespace {

constexpr size_t mostTypes = 100, mostParameters = 15, longestValue = 14, columnsOfType = 9, columnsOfVariant = 16;

constexpr std::string_view keywords[std::tuple_size_v<dstvType_t>] = {
    "",   "",   "ST", "",   "FT", "MAT", "NAM", "DIN", "BD", "TOL", "LON", "PER", "DEP", "THR", "STR",  "NV",  "NH",   "PR", "HP", "BP",
    "DP", "E1", "E2", "E3", "E4", "E5",  "W1",  "W2",  "W3", "A1",  "UE",  "AF",  "AS",  "MH+", "MHZ+", "MH-", "MHZ-", "QH", "QHZ"};

std::vector<std::string_view> wordsOf(std::string_view line) {
    std::vector<std::string_view> words;
    for (size_t at = 0; (at = line.find_first_not_of(" \t", at)) != line.npos;) {
        const size_t end = std::min(line.find_first_of(" \t", at), line.size());
        words.push_back(line.substr(at, end - at));
        at = end;
    }
    return words;
}

// The lines that mean something, each with the header that it stands under
class List_c {
public:
    explicit List_c(std::string_view text) : lines(text, 199) {}

    bool Next() {
        for (std::string_view next; lines.Next(next);) {
            words = wordsOf(next);
            if (words.empty() || words[0].starts_with("//")) continue;
            line = next;
            if (words[0][0] != '*') return true;
            const std::string name(words[0].substr(1, longestValue));
            repeated = name == block && !header.empty() ? repeated + 1 : 0;
            block = name;
            header = words;
            headerLine = next;
            header.resize(std::min(header.size(), columnsOfVariant));
            isNewBlock = isNewBlock || !repeated;
        }
        return false;
    }

    std::string_view line, headerLine;
    std::vector<std::string_view> words, header;
    int repeated = 0;  // 0 types, 1 parameters, 2 variants
    bool isNewBlock = false;

private:
    TextLines_c lines;
    std::string block;
};

void set(dstvType_t& type, std::string_view keyword, std::string_view value) {
    const auto found = keyword.empty() ? std::end(keywords) : std::ranges::find(keywords, keyword);
    if (found == std::end(keywords))
        std::printf("Warning: Unknown joint attribute: %.*s\n", int(keyword.size()), keyword.data());
    else
        type[size_t(found - keywords)] = value.substr(0, longestValue);
}

double numberAt(std::string_view text) {
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

std::array<double, 3> sizesOf(std::string_view text) {  // "100-10-8"
    std::array<double, 3> sizes{};
    for (double& size : sizes) {
        size = numberAt(text);
        text.remove_prefix(std::min(text.find('-'), text.size() - !text.empty()) + !text.empty());
    }
    return sizes;
}

}  // namespace

bool dstvMatches(const std::string& filter, std::string_view text) {
    return filter.ends_with('*') ? text.starts_with(std::string_view(filter).substr(0, filter.size() - 1)) : text == filter;
}

bool dstvIsBefore(const std::string& a, const std::string& b) {
    const auto letters = [](const std::string& name) {
        return size_t(std::ranges::find_if_not(name, [](unsigned char c) { return std::isalpha(c); }) - name.begin());
    };
    const size_t ofA = letters(a), ofB = letters(b);
    if (const int order = std::strncmp(a.c_str(), b.c_str(), std::max(ofA, ofB))) return order < 0;
    return sizesOf(std::string_view(a).substr(ofA)) < sizesOf(std::string_view(b).substr(ofB));
}

const std::string& dstvValue(const dstvType_t& type, std::string_view keyword) {
    return type[size_t(std::ranges::find(keywords, keyword) - keywords)];
}

std::vector<std::string> dstvReadProfiles(std::string_view text, const std::string& standards) {
    std::vector<std::string> profiles;
    for (List_c list(text); list.Next();) {
        const auto& words = list.words;
        if (list.repeated || words.size() < 3 || list.line.find('=') != list.line.npos || !dstvMatches(standards, words[1])) continue;
        if (std::ranges::find(profiles, words[2]) == profiles.end()) profiles.emplace_back(words[2]);
    }
    std::ranges::stable_sort(profiles, dstvIsBefore);
    return profiles;
}

std::vector<dstvType_t> dstvReadTypes(std::string_view text, const std::string& profile) {
    std::vector<dstvType_t> types;
    std::vector<std::pair<std::string_view, std::string_view>> parameters;
    const auto tell = [](const char* format, std::string_view what) { std::printf(format, std::string(what).c_str()); };
    const auto isWhole = [&](const List_c& list) {
        if (list.words.size() == list.header.size()) return true;
        tell("Error in dstv-file, wrong number of parameters in line: %s\n", list.headerLine);
        return false;
    };
    for (List_c list(text); list.Next();) {
        const auto& words = list.words;
        if (std::exchange(list.isNewBlock, false)) parameters.clear();
        if (list.repeated == 0) {
            if (words.size() < 3 || words[2] != profile || !isWhole(list)) continue;
            const std::string name(words[0].substr(0, longestValue));
            if (std::ranges::any_of(types, [&](const dstvType_t& type) { return type[DSTV_NAME] == name; })) {
                tell("Warning: duplicate dstv-type found: %s\n", name);
            } else if (types.size() == mostTypes) {
                tell("Internal error: dstv MAXLIST reached. Type %s not collected.\n", name);
            } else {
                dstvType_t& type = types.emplace_back();
                type[DSTV_NAME] = name;
                for (size_t i = 1; i < std::min(words.size(), columnsOfType); ++i) set(type, list.header[i], words[i]);
            }
        } else if (list.repeated == 1) {
            if (parameters.size() == mostParameters)
                tell("Warning: too many parameter lines in dstv-file. Line not readed: %s\n", list.line);
            else if (words.size() >= 3)
                parameters.emplace_back(words[0], words[2]);
        } else if (list.repeated == 2 && isWhole(list)) {
            const auto found = std::ranges::find_if(types, [&](const dstvType_t& type) {
                const std::string_view name = type[DSTV_NAME];
                return words[0].starts_with(name.substr(0, name.size() - name.ends_with('*')));
            });
            if (found == types.end()) continue;
            dstvType_t type = *found;
            for (const auto& [keyword, value] : parameters) set(type, keyword, value);
            for (size_t i = 2; i < words.size(); ++i) set(type, list.header[i], words[i]);
            const bool isPattern = type[DSTV_NAME].ends_with('*');
            *found = type;
            if (!isPattern) continue;
            (*found)[DSTV_NAME] = words[0].substr(0, longestValue);
            if (types.size() < mostTypes)
                types.push_back(std::move(type));
            else
                tell("Warning: MAXLIST reached in duplicating dstv. Type %s not collected\n", type[DSTV_NAME]);
        }
    }
    return types;
}

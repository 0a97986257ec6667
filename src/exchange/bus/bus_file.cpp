/*
 * Breaks the text of a file into lines, sorts the records by their codes and hands them out one at
 * a time. The constructor does all the parsing and copies the data, so the content is not needed
 * afterwards. Records with the same code keep the order of the file. Take moves a counter for each
 * code, so that a record is given out once, and splits it into fields only then.
 */
#include "exchange/bus/bus_file.h"

#include <algorithm>

namespace {

constexpr size_t mostFields = 1000;  // far more than a building has grid lines

std::string_view withoutLeadingBlanks(std::string_view text) { return text.substr(std::min(text.find_first_not_of(' '), text.size())); }

std::vector<std::string_view> linesOf(std::string_view content) {  // in pieces of 80 columns
    constexpr size_t columns = 80;
    std::vector<std::string_view> lines;
    while (!content.empty()) {
        const size_t end = content.find('\n'), length = std::min({end, columns, content.size()});
        std::string_view line = withoutLeadingBlanks(content.substr(0, length));
        // Only a piece that reaches its line end is trimmed. A line of 100 characters gives pieces
        // of 80 and 20, and just the second one is.
        if (end <= columns) {
            line = line.substr(0, line.find('\r'));
            line = line.substr(0, line.find("          "));  // remarks stand behind a gap
        }
        lines.push_back(line);
        // The line break goes too, if the piece ends right before it.
        content.remove_prefix(length + (end == length));
    }
    return lines;
}

void repeat(std::string field, std::vector<std::string>& fields) {
    for (size_t star; (star = field.find('*')) != field.npos;) {
        const std::string value = field.substr(0, star);
        std::string_view rest = std::string_view(field).substr(star + 1);
        const int count = TakeNumber<int>(rest).value_or(0);
        for (int i = 1; i < count && fields.size() < mostFields; ++i) fields.push_back(value);
        // For 600*3 the loop above adds two values and the third stays in field, to be added at
        // the end. With a count of 0 the value is dropped.
        field = (count > 0 ? value : std::string()) + std::string(rest);
    }
    fields.push_back(field);
}

}  // namespace

busFile_c::busFile_c(std::string_view content) {
    const std::vector<std::string_view> lines = linesOf(content);
    if (std::ranges::any_of(lines, [](std::string_view line) { return line.find(',') != line.npos; })) separator = ',';
    std::string code;
    for (const std::string_view line : lines) {
        const size_t slash = line.find('/');
        if (slash == line.npos) continue;
        const std::string_view own = line.substr(0, slash), data = line.substr(slash + 1);
        // A continuation extends the latest record of the current code; before the first record it
        // is ignored.
        if (own == "C" || own == "0") {
            if (const auto last = records.find(code); last != records.end()) (last->second.texts.back() += separator) += data;
            continue;
        }
        // Without a code in front of the slash, the line starts another record of the code before
        // it.
        if (!own.empty()) code = own.substr(0, 3);
        records[code].texts.emplace_back(data);
    }
}

std::optional<busFields_c> busFile_c::Take(const std::string& code, bool repeats) {
    const auto found = records.find(code);
    if (found == records.end() || found->second.taken == found->second.texts.size()) return std::nullopt;
    std::vector<std::string> fields;
    for (const std::string_view part : SplitFields(found->second.texts[found->second.taken++], separator)) {
        const std::string field(withoutLeadingBlanks(part));
        repeats ? repeat(field, fields) : fields.push_back(field);
    }
    return busFields_c(std::move(fields));
}

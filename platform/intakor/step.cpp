/*
 * Reads and writes STEP files, the text format that IFC uses too. Parse makes one quick pass that
 * notes where each entity's text lies and which types it has, without keeping its values; Find and
 * Take parse an entity from that place when it is asked for. Parser_s does the work for both,
 * always on a view into the one text that File_c holds. In the other direction Writer_c collects
 * the text in memory entity by entity, and only Close puts it on disk.
 */
#include "intakor/step.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>
#include <fstream>
#include <sstream>

#include "fundora/file.h"
#include "fundora/text.h"
#include "os/text.h"

namespace step {

namespace {

// Depth is bounded because Value and List call each other and would use up the stack. The number
// of values is counted per parser, and Parse and Take make a new parser for each entity.
constexpr int deepest = 100, mostValues = 10'000'000;  // lists in lists, values in one entity

// Turns the escapes of a STEP string into UTF-8. Bytes that belong to no escape are passed on as
// they are.
std::string decode(std::string_view bytes) {  // between the quotes
    std::string text;
    // Gives the replacement character U+FFFD when digits are lacking or are not hexadecimal, so a
    // damaged escape spoils one character and not the whole text.
    const auto hex = [&](size_t at, int digits) -> char32_t {
        uint32_t value = 0;
        if (at + digits > bytes.size()) return 0xfffd;
        const auto [end, error] = std::from_chars(bytes.data() + at, bytes.data() + at + digits, value, 16);
        return error == std::errc() && end == bytes.data() + at + digits ? value : 0xfffd;
    };
    // Appends a code point as UTF-8: 0xe4 becomes the two bytes c3 a4. Beyond 0x10ffff nothing is
    // added.
    const auto add = [&](char32_t c) {
        if (c < 0x80) {
            text += static_cast<char>(c);
        } else if (c < 0x800) {
            text += static_cast<char>(0xc0 | c >> 6);
            text += static_cast<char>(0x80 | (c & 63));
        } else if (c < 0x10000) {
            text += static_cast<char>(0xe0 | c >> 12);
            text += static_cast<char>(0x80 | (c >> 6 & 63));
            text += static_cast<char>(0x80 | (c & 63));
        } else if (c < 0x110000) {
            text += static_cast<char>(0xf0 | c >> 18);
            text += static_cast<char>(0x80 | (c >> 12 & 63));
            text += static_cast<char>(0x80 | (c >> 6 & 63));
            text += static_cast<char>(0x80 | (c & 63));
        }
    };
    for (size_t i = 0; i < bytes.size();) {
        const std::string_view rest = bytes.substr(i);
        if (rest.starts_with("''")) {
            text += '\'';
            i += 2;
        } else if (rest.starts_with("\\X2\\") || rest.starts_with("\\X4\\")) {
            const int digits = rest[2] == '2' ? 4 : 8;
            for (i += 4; i < bytes.size() && bytes[i] != '\\'; i += digits) {
                char32_t c = hex(i, digits);
                if (c >= 0xd800 && c < 0xdc00 && digits == 4) {  // the first half of a pair
                    const char32_t low = hex(i + 4, 4);
                    if (low >= 0xdc00 && low < 0xe000) {
                        // D83D followed by DE00 gives 0x10000 + 0xf400 + 0x200 = 0x1f600. The
                        // extra step of 4 skips the second half, and the loop's own step the
                        // first.
                        c = 0x10000 + ((c - 0xd800) << 10) + (low - 0xdc00);
                        i += 4;
                    }
                }
                add(c);
            }
            // The loop can step past the end when digits are cut off, hence the limit.
            i = std::min(i + 4, bytes.size());  // \X0\ ends it
        } else if (rest.starts_with("\\X\\")) {
            // Two digits name one of the first 256 code points: \X\E4 is ä.
            add(hex(i + 3, 2));
            i = std::min(i + 5, bytes.size());
        } else if (rest.starts_with("\\S\\") && rest.size() > 3) {
            // The character stands for the one 128 places higher: \S\d is 100 + 128 = 228, again
            // ä.
            add(static_cast<unsigned char>(rest[3]) + 128u);
            i += 4;
        } else if (rest.starts_with("\\P") && rest.size() > 3 && rest[3] == '\\') {
            i += 4;  // another page of the alphabet: only the first is in use
        } else if (rest.starts_with("\\\\")) {
            text += '\\';
            i += 2;
        } else {
            text += bytes[i++];
        }
    }
    return text;
}

bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
bool isName(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' || c == '!'; }

}  // namespace

// The counterpart of decode. It goes through UTF-16, so a character beyond 0xffff comes out as two
// groups of four digits, which decode joins again.
std::string EncodeText(const std::string& text) {
    std::string bytes;
    bool coded = false;
    char digits[8];
    for (const char16_t c : os::ToUtf16(text)) {
        const bool plain = c >= 32 && c < 127;
        // Equal exactly when the mode has to change: a plain character inside a coded stretch, or
        // another one outside. "aäb" becomes a\X2\00E4\X0\b.
        if (plain == coded) {
            bytes += coded ? "\\X0\\" : "\\X2\\";
            coded = !coded;
        }
        if (!plain) {
            std::snprintf(digits, sizeof digits, "%04X", static_cast<unsigned>(c));
            bytes += digits;
        } else {
            bytes += static_cast<char>(c);
            if (c == '\'' || c == '\\') bytes += static_cast<char>(c);  // doubled
        }
    }
    // A text that ends with a coded character still has its stretch open.
    if (coded) bytes += "\\X0\\";
    return bytes;
}

Value_s Value_s::MakeReference(int id) {
    Value_s value;
    value.kind = Instance;
    value.integer = id;
    return value;
}

// Puts exactly one value inside; Text and Write read values[0] of a typed value without asking.
Value_s Value_s::MakeTyped(std::string type, Value_s held) {
    Value_s value(TypedValue, std::move(type));
    value.values.push_back(std::move(held));
    return value;
}

const std::string& Value_s::Text() const {
    static const std::string none;
    // Looks through the type around a value, so IFCLABEL('x') gives x. Other kinds give an empty
    // text, not an error.
    return kind == String ? text : kind == TypedValue ? values[0].Text() : none;
}

// An index behind the last value gives a default one, so entities with fewer values than expected
// can be read without a test.
const Value_s& Entity_s::operator[](size_t i) const {
    static const Value_s none;
    return i < values.size() ? values[i] : none;
}

// A recursive descent parser. A method that fails leaves at wherever it stopped, so after a
// failure the caller has to give up the statement rather than try another reading.
struct Parser_s {
    std::string_view text;
    size_t at = 0;
    int left = mostValues;

    void Skip() {
        for (;;) {
            while (at < text.size() && isSpace(text[at])) ++at;
            if (!text.substr(at).starts_with("/*")) return;
            // A comment that is never closed takes in the rest of the text.
            const size_t end = text.find("*/", at + 2);
            at = end == std::string_view::npos ? text.size() : end + 2;
        }
    }
    bool Take(char c) {
        Skip();
        if (at >= text.size() || text[at] != c) return false;
        ++at;
        return true;
    }
    std::string_view Name() {
        Skip();
        const size_t begin = at;
        while (at < text.size() && isName(text[at])) ++at;
        return text.substr(begin, at - begin);
    }
    bool List(std::vector<Value_s>& values, int depth) {  // behind its opening parenthesis
        if (Take(')')) return true;
        do {
            // The new element is filled in place. That works because the nested call adds to the
            // element's own list and never to this one, so the reference stays valid.
            if (!Value(values.emplace_back(), depth + 1)) return false;
        } while (Take(','));
        return Take(')');
    }
    bool Value(Value_s& value, int depth) {
        Skip();
        // Every value passes here, including those in nested lists, so both limits are tested in
        // one place.
        if (at >= text.size() || depth > deepest || --left < 0) return false;
        const char c = text[at];
        if (c == '$' || c == '*') {
            value.kind = c == '$' ? Value_s::Null : Value_s::Derived;
            ++at;
            return true;
        }
        if (c == '(') {
            ++at;
            value.kind = Value_s::Aggregate;
            return List(value.values, depth);
        }
        if (c == '\'') {
            const size_t begin = ++at;
            // Looks for the closing quote: a doubled one is part of the text and both its
            // characters are skipped. In 'it''s' the search stops at the last quote, and decode
            // makes one quote of the two.
            for (;; at += 2) {
                at = text.find('\'', at);
                if (at == std::string_view::npos) {
                    at = text.size();
                    return false;
                }
                if (!text.substr(at).starts_with("''")) break;
            }
            // The length is taken before at steps over the closing quote.
            value = Value_s(decode(text.substr(begin, at++ - begin)));
            return true;
        }
        if (c == '"') {  // binary
            const size_t end = text.find('"', at + 1);
            if (end == std::string_view::npos) return false;
            value = Value_s(std::string(text.substr(at + 1, end - at - 1)));
            at = end + 1;
            return true;
        }
        if (c == '.') {
            const size_t end = text.find('.', at + 1);
            if (end == std::string_view::npos) return false;
            value = Value_s::MakeEnum(std::string(text.substr(at + 1, end - at - 1)));
            at = end + 1;
            return true;
        }
        if (c == '#') {
            int id = 0;
            const auto [end, error] = std::from_chars(text.data() + at + 1, text.data() + text.size(), id);
            if (error != std::errc()) return false;
            at = end - text.data();
            value = Value_s::MakeReference(id);
            return true;
        }
        if (std::isdigit(static_cast<unsigned char>(c)) || c == '-' || c == '+') {
            // from_chars accepts a minus but no plus, so a leading plus is left out.
            const size_t begin = at + (c == '+');
            while (at < text.size() && (isName(text[at]) || text[at] == '.' || text[at] == '+')) ++at;
            const std::string_view number = text.substr(begin, at - begin);
            // Without a point or exponent it is an integer: 5 and 5. differ in kind. One too large
            // for its type makes the whole value fail.
            if (number.find_first_of(".eE") == std::string_view::npos) {
                value.kind = Value_s::Integer;
                return std::from_chars(number.data(), number.data() + number.size(), value.integer).ec == std::errc();
            }
            value.kind = Value_s::Number;
            return std::from_chars(number.data(), number.data() + number.size(), value.number).ec == std::errc() &&
                   std::isfinite(value.number);
        }
        const std::string_view type = Name();
        if (type.empty() || !Take('(')) return false;
        Value_s held;
        std::vector<Value_s> values;
        if (!List(values, depth)) return false;
        // A single value is held directly, so that Text finds a string in it; none or several are
        // held as one list.
        value = Value_s::MakeTyped(std::string(type), values.size() == 1 ? std::move(values[0]) : Value_s(std::move(values)));
        return true;
    }
    bool Entity(Entity_s& entity) {
        // A complex entity keeps an empty type. Each part becomes a typed value that holds a list,
        // even if the part has just one value.
        if (Take('(')) {  // (A(…)B(…))
            while (!Take(')')) {
                const std::string_view type = Name();
                std::vector<Value_s> values;
                if (type.empty() || !Take('(') || !List(values, 0)) return false;
                entity.values.push_back(Value_s::MakeTyped(std::string(type), Value_s(std::move(values))));
            }
            return true;
        }
        entity.type = Name();
        return !entity.type.empty() && Take('(') && List(entity.values, 0);
    }
    // Finds the end without building values. Semicolons in comments, strings and binaries are
    // passed over, so a text such as 'a;b' does not end the statement.
    size_t EndOfStatement() {  // the place of its ';'
        while (at < text.size()) {
            Skip();
            if (at >= text.size()) break;
            if (text[at] == ';') return at;
            if (text[at] == '\'' || text[at] == '"') {
                const size_t end = text.find(text[at], at + 1);
                if (end == std::string_view::npos) break;
                at = end + 1;  // a doubled quote begins the next piece
            } else {
                ++at;
            }
        }
        return std::string_view::npos;
    }
};

std::optional<File_c> File_c::Read(const std::string& path, std::string* error) {
    std::ifstream stream(path, std::ios::binary);
    std::ostringstream bytes;
    // Inserting a buffer that yields no characters also sets the failure flag, so an empty file is
    // refused here like an unreadable one.
    if (!(bytes << stream.rdbuf())) {
        if (error) *error = "the file cannot be read";
        return std::nullopt;
    }
    return Parse(std::move(bytes).str(), error);
}

std::optional<File_c> File_c::Parse(std::string bytes, std::string* error, const Progress_t& progress) {
    const auto refuse = [&](const char* why) -> std::optional<File_c> {
        if (error) *error = why;
        return std::nullopt;
    };
    File_c file;
    // The text is shared and constant, so it stays in one place when the File_c is moved or
    // copied, and the parser's view into it remains good.
    file.content = std::make_shared<const std::string>(std::move(bytes));
    Parser_s parser{*file.content};
    if (!(parser.Name() == "ISO-10303-21" && parser.Take(';'))) return refuse("this is no STEP file");

    bool data = false, ended = false;
    const size_t size = file.content->size();
    // Goes with taken, which counts the characters parsed on request. A file of 10 million
    // characters gets 50 + 1000 = 1050 million, enough to read it many times over.
    file.mostTaken = 50'000'000 + 100 * size;
    for (size_t told = 0; !ended;) {
        parser.Skip();
        // Asks about once per hundredth of the file, and at the very start.
        if (progress && parser.at >= told) {
            if (!progress(parser.at, size)) return refuse("cancelled");
            told = parser.at + size / 100;
        }
        const size_t begin = parser.at;
        const size_t end = parser.EndOfStatement();
        // Only the closing END-ISO-10303-21 ends the loop, so a text that stops before it arrives
        // here.
        if (end == std::string_view::npos) return refuse("the file is cut off");
        // The view ends before the semicolon, so a broken list cannot run into the next statement.
        // It begins at 0, so positions in it are positions in the file and can be stored.
        Parser_s statement{parser.text.substr(0, end), begin};
        parser.at = end + 1;
        if (statement.Take('#')) {
            int id = 0;
            const auto [rest, failed] = std::from_chars(statement.text.data() + statement.at, statement.text.data() + end, id);
            statement.at = rest - statement.text.data();
            if (!data || failed != std::errc() || id <= 0 || !statement.Take('=')) return refuse("an entity is malformed");
            file.places[id] = {statement.at, end};
            const bool complex = statement.Take('(');
            do {  // a complex entity is found by each of its types
                const std::string_view type = statement.Name();
                if (type.empty()) break;
                // Looks the name up as a view and makes a string only for a type that is new.
                const auto known = file.types.find(type);
                (known == file.types.end() ? file.types[std::string(type)] : known->second).push_back(id);
                std::vector<Value_s> passed;
                // The values of a part are read just to reach the next type name. If that fails
                // the entity stays in the index, and parsing it later gives nothing.
                if (complex && (!statement.Take('(') || !statement.List(passed, 0))) break;
            } while (complex && !statement.Take(')'));
            continue;
        }
        const std::string_view name = statement.Name();
        std::vector<Value_s> values;
        if (name == "END-ISO-10303-21")
            ended = true;
        else if (name == "DATA")
            data = true;
        else if (name == "ENDSEC")
            data = false;
        else if (!data && statement.Take('(') && statement.List(values, 0)) {
            // A header with fewer values than expected gives empty texts.
            const auto text = [&](size_t i) { return i < values.size() ? values[i].Text() : std::string(); };
            const auto texts = [&](size_t i) {
                std::vector<std::string> all;
                if (i < values.size())
                    for (const Value_s& value : values[i].List()) all.push_back(value.Text());
                return all;
            };
            Header_s& h = file.header;
            if (name == "FILE_DESCRIPTION") {
                h.description = texts(0);
                h.implementationLevel = text(1);
            } else if (name == "FILE_NAME") {
                h.name = text(0);
                h.timeStamp = text(1);
                h.author = texts(2);
                h.organisation = texts(3);
                h.preprocessor = text(4);
                h.originatingSystem = text(5);
                h.authorisation = text(6);
            } else if (name == "FILE_SCHEMA") {
                h.schemas = texts(0);
            }
        }
    }
    return file;
}

const Entity_s* File_c::Find(int id) const {
    // A failure is remembered as well, so the same number is not parsed twice. This fills a table
    // although the method is const, so two threads must not ask one File_c at the same time
    // without a lock.
    const auto [found, fresh] = entities.try_emplace(id);
    if (fresh)
        found->second = Take(id);
    else
        missing += id > 0 && !found->second;
    return found->second ? &*found->second : nullptr;
}

// Parses the entity anew on each call and keeps nothing, which suits entities needed just once.
// Numbers of 0 or less are not counted as missing.
std::optional<Entity_s> File_c::Take(int id) const {
    const auto place = places.find(id);
    missing += id > 0 && place == places.end();
    if (place == places.end() || IsExhausted()) return std::nullopt;
    // Counts the length of the text: a place from 120 to 200 adds 80.
    taken += place->second.end - place->second.begin;
    Parser_s parser{std::string_view(*content).substr(0, place->second.end), place->second.begin};
    Entity_s entity;
    return parser.Entity(entity) ? std::optional(std::move(entity)) : std::nullopt;
}

// The span points into the index and is valid as long as the file lives. The name has to match
// exactly.
std::span<const int> File_c::OfType(std::string_view name) const {
    const auto found = types.find(name);
    return found == types.end() ? std::span<const int>() : std::span<const int>(found->second);
}

std::vector<std::string_view> File_c::GetTypes() const {
    std::vector<std::string_view> names;
    for (const auto& [name, ids] : types) names.push_back(name);
    return names;
}

// Writing -----------------------------------------------------------------------------------------------------------------------------

Writer_c::Writer_c(const std::string& path, const std::string& schema, Header_s header) : path(path) {
    // A stamp given by the caller is kept, so the same input can give the same file.
    if (header.timeStamp.empty()) {
        const std::time_t now = std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
        std::tm utc{};
        gmtime_r(&now, &utc);
        char stamp[32];
        std::strftime(stamp, sizeof stamp, "%Y-%m-%dT%H:%M:%S", &utc);
        header.timeStamp = stamp;
    }
    const auto list = [](const std::vector<std::string>& texts) {
        std::vector<Value_s> values(texts.begin(), texts.end());
        // An empty list is written as (''), not as ().
        if (values.empty()) values.emplace_back("");
        return Value_s(std::move(values));
    };
    const auto line = [this](const char* name, std::initializer_list<Value_s> values) {
        text += name;
        Write(Value_s(std::vector<Value_s>(values)));
        text += ";\n";
    };
    text = "ISO-10303-21;\nHEADER;\n";
    line("FILE_DESCRIPTION", {list(header.description), header.implementationLevel});
    line("FILE_NAME", {header.name, header.timeStamp, list(header.author), list(header.organisation), header.preprocessor,
                       header.originatingSystem, header.authorisation});
    line("FILE_SCHEMA", {list({schema})});
    text += "ENDSEC;\nDATA;\n";
}

Writer_c::~Writer_c() = default;

// Appends one value, nested ones by recursion. A list brings its own parentheses, which is why Add
// hands over its values as one list.
void Writer_c::Write(const Value_s& value) {
    switch (value.kind) {
        case Value_s::Null: text += '$'; break;
        case Value_s::Derived: text += '*'; break;
        case Value_s::Integer: text += std::to_string(value.integer); break;
        case Value_s::Number: {
            // The format has no notation for infinity or NaN, so 0 is written for them.
            std::string number = tools::ShortestNumber(std::isfinite(value.number) ? value.number : 0);
            std::ranges::replace(number, 'e', 'E');
            // A real number needs a point: 5 becomes 5. and 1E-7 becomes 1.E-7. Without it a whole
            // number would be read back as an integer.
            if (number.find('.') == std::string::npos) number.insert(std::min(number.find('E'), number.size()), ".");
            text += number;
            break;
        }
        case Value_s::String: text += '\'' + EncodeText(value.text) + '\''; break;
        case Value_s::Enumeration: text += '.' + value.text + '.'; break;
        case Value_s::Instance: text += '#' + std::to_string(value.integer); break;
        case Value_s::TypedValue:
            text += value.text + '(';
            Write(value.values[0]);
            text += ')';
            break;
        case Value_s::Aggregate:
            text += '(';
            for (size_t i = 0; i < value.values.size(); ++i) {
                if (i) text += ',';
                Write(value.values[i]);
            }
            text += ')';
            break;
    }
}

// Returns the number of the new entity, for use in MakeReference. With last at 4 it writes #5= and
// returns 5.
int Writer_c::Add(std::string_view type, std::span<const Value_s> values) {
    text += '#' + std::to_string(++last) + '=' + std::string(type);
    Write(Value_s(std::vector<Value_s>(values.begin(), values.end())));
    text += ";\n";
    return last;
}

// Writes the parts in the order given, as in #7=(A(1)B(2)); so the caller has to bring them in the
// order the format asks for.
int Writer_c::AddComplex(std::initializer_list<std::pair<const char*, std::vector<Value_s>>> parts) {
    text += '#' + std::to_string(++last) + "=(";
    for (const auto& [type, values] : parts) {
        text += type;
        Write(Value_s(values));
    }
    text += ");\n";
    return last;
}

// Has to be called once, after the last entity: the destructor writes nothing, and a second call
// would append the ending again.
bool Writer_c::Close() {
    text += "ENDSEC;\nEND-ISO-10303-21;\n";
    ToolFile_c* file = gr_fopen(path, "w", false);
    if (!file) return false;
    const bool written = tool_fwrite(text, file);
    // The file is closed first, even if writing failed. gr_fmove runs only when writing and
    // closing both succeeded.
    return gr_fclose(&file) && written && gr_fmove(path);
}

}  // namespace step

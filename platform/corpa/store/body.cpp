/*
 * Writes records as JSON, reads them back and compares them, each time with a visitor that a
 * record's Visit leads through its fields. The writer leaves out what equals a twin, which is a
 * blank record for a whole body and another record for a difference. Members that the reader has
 * no use for are kept as text under the path of their struct, and the writer puts them back at the
 * same path. Raw records hold their body as text, which passes through unparsed.
 */
#include "corpa/store/body.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <forward_list>

#include "corpa/store/as.h"

namespace model::store {

namespace {

// Structs and lists that were begun. `children` counts those inside, which have no name when they are elements of a list.
struct Level_s {
    // Reader and writer both build their levels on this struct, and pathOf reads nothing else, so
    // both arrive at the same path for the same place.
    std::string_view name;
    // Stays 0 for structs, and then the path shows no size.
    size_t listSize = 0;
    size_t children = 0;
    size_t number = 0;  // among the parent's children
};

// Elements of a list are visited without a name; the key of a map may be an empty text.
bool isElement(std::string_view name) { return !name.data(); }

// The outermost struct has no name and number 0. The second struct in a list "parts" of three
// therefore has the path /0/parts:3/1.
template <class Level>
std::string pathOf(const std::vector<Level>& levels) {
    std::string path;
    for (const Level_s& level : levels) {
        path += '/';
        path += isElement(level.name) ? std::to_string(level.number) : std::string(level.name);
        if (level.listSize) path += ':' + std::to_string(level.listSize);  // elements are found again only while none was added or removed
    }
    return path;
}

// ---- Reading text

const char* skipSpace(const char* at, const char* end) {
    while (at != end && (*at == ' ' || *at == '\n' || *at == '\t' || *at == '\r')) ++at;
    return at;
}

const char* skipText(const char* at, const char* end) {  // from the opening quote to behind the closing one; null: none
    for (++at; at != end; ++at) {
        if (*at == '"') return at + 1;
        // Steps over the escaped character, so that an escaped quote doesn't end the text. A
        // backslash as the last character leaves the text unclosed.
        if (*at == '\\' && ++at == end) break;
    }
    return nullptr;
}

// Only tells where a word ends, not whether it is well formed: 1-2 passes here and is refused
// later by parseNumber.
constexpr auto ofWords = [] {  // characters of a number, true, false or null
    std::array<bool, 256> ofWords{};
    for (const char c : std::string_view("0123456789-+.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ"))
        ofWords[static_cast<unsigned char>(c)] = true;
    return ofWords;
}();
bool isOfWord(char c) { return ofWords[static_cast<unsigned char>(c)]; }

// Finds the end of a value without parsing it. A bracket, text or word that leaves the depth at 0
// ends the value. In [1,[2]],5 the depth goes 1, 2, 1, 0, and the result points to the comma
// before the 5.
const char* skipValue(const char* at, const char* end) {  // null: malformed
    int depth = 0;
    while (at != end) {
        switch (*at) {
            case '"':
                if (!(at = skipText(at, end))) return nullptr;
                break;
            case '{':
            case '[':
                ++depth;
                ++at;
                break;
            case '}':
            case ']':
                if (depth == 0) return nullptr;
                --depth;
                ++at;
                break;
            case ',':
            case ':':
                // Outside brackets a comma or colon can't begin a value.
                if (depth == 0) return nullptr;
                ++at;
                continue;
            case ' ': ++at; continue;
            default:
                if (!isOfWord(*at)) return nullptr;
                while (at != end && isOfWord(*at)) ++at;
        }
        if (depth == 0) return at;
    }
    return nullptr;
}

// Encodes one code point as UTF-8. For 0xe9 the second branch gives 0xc0 | 3 = 0xc3 and 0x80 |
// 0x29 = 0xa9.
void appendCodePoint(std::string& text, unsigned code) {
    if (code < 0x80) {
        text += static_cast<char>(code);
    } else if (code < 0x800) {
        text += static_cast<char>(0xc0 | code >> 6);
        text += static_cast<char>(0x80 | (code & 0x3f));
    } else if (code < 0x10000) {
        text += static_cast<char>(0xe0 | code >> 12);
        text += static_cast<char>(0x80 | (code >> 6 & 0x3f));
        text += static_cast<char>(0x80 | (code & 0x3f));
    } else {
        text += static_cast<char>(0xf0 | code >> 18);
        text += static_cast<char>(0x80 | (code >> 12 & 0x3f));
        text += static_cast<char>(0x80 | (code >> 6 & 0x3f));
        text += static_cast<char>(0x80 | (code & 0x3f));
    }
}

bool parseText(std::string_view raw, std::string& text) {  // with its quotes
    if (raw.size() < 2 || raw.front() != '"') return false;
    raw = raw.substr(1, raw.size() - 2);
    const size_t plain = raw.find('\\');
    // Texts without a backslash are copied in one go, and the loop below starts at the first
    // backslash.
    text.assign(raw.substr(0, plain));
    if (plain == raw.npos) return true;
    const auto hex = [&](size_t at, unsigned& code) {
        // from_chars stops at the first character that isn't a hexadecimal digit, so only a
        // pointer behind the fourth one proves that all four were digits.
        return at + 4 <= raw.size() && std::from_chars(raw.data() + at, raw.data() + at + 4, code, 16).ptr == raw.data() + at + 4;
    };
    for (size_t i = plain; i < raw.size(); ++i) {
        if (raw[i] != '\\') {
            text += raw[i];
            continue;
        }
        // Reading on is within bounds, as skipText has found a closing quote that isn't escaped: a
        // backslash in the text has a character behind it.
        switch (raw[++i]) {
            case 'n': text += '\n'; break;
            case 't': text += '\t'; break;
            case 'r': text += '\r'; break;
            case 'b': text += '\b'; break;
            case 'f': text += '\f'; break;
            case 'u': {
                unsigned code = 0, low = 0;
                if (!hex(i + 1, code)) return false;
                i += 4;
                // Characters above 0xffff are written as two halves. For d83d and de00 the code is
                // 0x10000 + (0x3d << 10) + 0x200 = 0x1f600. A half without its partner is appended
                // by itself.
                if (code >= 0xd800 && code < 0xdc00 && raw.substr(i + 1, 2) == "\\u" && hex(i + 3, low) && low >= 0xdc00 && low < 0xe000) {
                    code = 0x10000 + ((code - 0xd800) << 10) + (low - 0xdc00);
                    // Passes over the second half: backslash, u and four digits.
                    i += 6;
                }
                appendCodePoint(text, code);
                break;
            }
            default: text += raw[i];  // quote, backslash, slash
        }
    }
    return true;
}

// Nearly all lengths are as short as this: a whole number and a power of ten, both exact, so that their quotient is the nearest there is.
bool parseShort(std::string_view raw, double& value) {
    static constexpr double powers[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    const char *at = raw.data(), *const end = at + raw.size();
    const bool isNegative = at != end && *at == '-';
    at += isNegative;
    // Leaves at most 15 characters, so the digits stay below 10^15, under the 2^53 up to which a
    // double holds whole numbers exactly, and the table has the power for each place of the point.
    // Longer numbers go to from_chars.
    if (at == end || end - at >= std::ssize(powers)) return false;
    int64_t digits = 0;
    const char* point = nullptr;
    for (; at != end; ++at) {
        if (*at >= '0' && *at <= '9')
            digits = digits * 10 + (*at - '0');
        else if (*at == '.' && !point && at + 1 != end && at != raw.data() + isNegative)
            point = at;
        else
            return false;
    }
    // For 12.5 the digits are 125 and one character follows the point: 125 / 10.
    const double amount = static_cast<double>(digits) / powers[point ? end - point - 1 : 0];
    // The sign is applied to the double and not to the digits, as a whole number would lose the
    // sign of -0.
    value = isNegative ? -amount : amount;
    return true;
}

// Takes a number only when it fills the whole text and fits the type: 12.5 is refused as int32_t,
// and so is 3000000000. A refused text leaves the value as it was.
template <class T>
bool parseNumber(std::string_view raw, T& value) {
    if constexpr (std::is_same_v<T, double>)
        if (parseShort(raw, value)) return true;
    T read{};
    const auto [end, error] = std::from_chars(raw.data(), raw.data() + raw.size(), read);
    if (end != raw.data() + raw.size() || error != std::errc()) {
        if constexpr (std::is_same_v<T, double>) {  // what JSON has no number for
            if (raw == "null") {
                value = std::nan("");
                return true;
            }
            // Out of range for from_chars, which reports an error and so leads here. The writer
            // puts down the same words for values that aren't finite.
            if (raw == "1e999") {
                value = HUGE_VAL;
                return true;
            }
            if (raw == "-1e999") {
                value = -HUGE_VAL;
                return true;
            }
        }
        return false;
    }
    value = read;
    return true;
}

// Fills a record with the fields that its Visit asks for. Entering a struct or list cuts it into
// members without parsing their values; Take then finds the member for a field, and Leave keeps
// those that nobody used. Keys and values are views into the JSON text, which must outlive the
// reader.
class BodyReader_c : public FieldVisitor_i {
public:
    explicit BodyReader_c(Unknown_t& unknown) : unknown(unknown) {
        // Takes over the vectors of the last reader on this thread with the memory they have grown
        // to. A second reader alive at the same time finds empty ones and works just as well.
        std::swap(members, spareMembers);
        std::swap(scopes, spareScopes);
    }
    ~BodyReader_c() {
        // Only the memory is handed on; the members point into a text that may soon be gone.
        members.clear();
        scopes.clear();
        std::swap(members, spareMembers);
        std::swap(scopes, spareScopes);
    }
    BodyReader_c(const BodyReader_c&) = delete;
    BodyReader_c& operator=(const BodyReader_c&) = delete;

    // False when the text isn't a struct or a part that was entered is malformed. In the second
    // case the record may already hold some of the new values.
    bool Read(std::string_view json, Record_s& record) {
        if (!Enter({}, json, '{')) return false;
        record.Visit(*this);
        Leave();
        return sound;
    }

protected:
    void Value(std::string_view name, bool& value) override {
        Take(name, [&](std::string_view raw) {
            if (raw != "true" && raw != "false") return false;
            value = raw == "true";
            return true;
        });
    }
    void Value(std::string_view name, int32_t& value) override { Number(name, value); }
    void Value(std::string_view name, uint32_t& value) override { Number(name, value); }
    void Value(std::string_view name, int64_t& value) override { Number(name, value); }
    void Value(std::string_view name, std::string& value) override {
        Take(name, [&](std::string_view raw) { return parseText(raw, value); });
    }
    // The order of attempts decides the type: 5 becomes a whole number, 5.0 and 3000000000 become
    // doubles, and "5" in quotes stays a text, since a quote begins no number.
    void Value(std::string_view name, Value_t& value) override {
        Take(name, [&](std::string_view raw) {
            if (int32_t whole; parseNumber(raw, whole)) {
                value = whole;
                return true;
            }
            if (double number; parseNumber(raw, number)) {
                value = number;
                return true;
            }
            std::string text;
            if (!parseText(raw, text)) return false;
            value = std::move(text);
            return true;
        });
    }
    void Numbers(std::string_view name, double* values, size_t count) override {
        // The writer puts a single number down without brackets, too.
        if (count == 1) return Number(name, *values);
        Take(name, [&](std::string_view raw) {
            // Numbers beyond the count are passed over, and a shorter list leaves the remaining
            // values as they were.
            return Each(raw,
                        [&, i = size_t(0)](std::string_view number) mutable { return i == count || parseNumber(number, values[i++]); });
        });
    }
    void NumberList(std::string_view name, std::vector<double>& values) override { List(name, values); }
    void Reference(std::string_view name, int32_t& id) override { Number(name, id); }
    void References(std::string_view name, std::vector<int32_t>& ids) override { List(name, ids); }
    // Counts on Vector_c being three doubles in a row, so that two places are read as six numbers
    // starting at x.
    void Places(std::string_view name, Vector_c* p, size_t count, bool) override { Numbers(name, &p->x, 3 * count); }
    void PlaceList(std::string_view name, std::vector<Vector_c>& p) override {
        std::vector<double> numbers;
        List(name, numbers);
        // Three numbers make a place; a rest of one or two is dropped, so that seven numbers give
        // two places.
        p.resize(numbers.size() / 3);
        for (size_t i = 0; i < p.size(); ++i) p[i] = {numbers[3 * i], numbers[3 * i + 1], numbers[3 * i + 2]};
    }
    // Takes 24 doubles in a row, starting in toGlobal. The layout of geoTransformation_t is
    // thereby part of the stored format.
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 24); }
    void ValuesByName(std::string_view name, SharedValues_t& values) override {
        static thread_local std::map<std::string, SharedValues_t, std::less<>> known;  // by their text: most records repeat another's
        Take(name, [&](std::string_view raw) {
            if (!raw.starts_with('{')) return false;
            if (const auto found = known.find(raw); found != known.end()) {
                values = found->second;
                return true;
            }
            // A text is remembered only if reading it left nothing unknown. A later hit skips the
            // reading, and its unknown members would be lost without a trace.
            const size_t before = unknown.size();
            ChangeEach(name, values);
            constexpr size_t most = 1000;
            // Bounds the memory: the map starts again from empty when it holds 1000 texts.
            if (known.size() >= most) known.clear();
            if (sound && unknown.size() == before) known.emplace(raw, values);
            return true;
        });
    }

    // False when the field is missing or holds no struct. No scope was pushed then, so EndStruct,
    // which takes one away, must not follow.
    bool BeginStruct(std::string_view name) override {
        bool entered = false;
        Take(name, [&](std::string_view raw) { return entered = Enter(name, raw, '{'); });
        return entered;
    }
    void EndStruct() override { Leave(); }
    // Returns the number of elements in the text, whatever size the caller's list has. Unlike
    // BeginStruct it pushes a scope in either case, so EndList must follow.
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        bool entered = false;
        Take(name, [&](std::string_view raw) { return entered = Enter(name, raw, '['); });
        if (entered) return scopes.back().listSize;
        scopes.push_back(
            {{name, size}, members.size(), members.size(), 0, true});  // an empty one for EndList: every element stays as it is
        return size;
    }
    void EndList() override { Leave(); }
    bool Keys(std::vector<std::string>& keys) override {
        // Starts at the next member, so keys that were already passed aren't given.
        for (size_t i = scopes.back().next; i < members.size(); ++i) keys.emplace_back(members[i].key);
        return true;
    }

private:
    struct Member_s {
        const char* start = nullptr;  // of the key's quote
        std::string_view key, value;
        bool used = false;
    };
    struct Scope_s : Level_s {  // a struct or list that is being read; its members stand at the end of `members`
        // Indexes into members: where those of this scope begin, and where the next field is
        // expected.
        size_t first = 0, next = 0;
        uint64_t keys = 0;  // one bit for the look of each key: most fields that are left out are recognised by it
        bool isList = false;
        Scope_s(Level_s level, size_t first, size_t next, uint64_t keys, bool isList)
            : Level_s(level), first(first), next(next), keys(keys), isList(isList) {}
    };
    // "name" gives 4 * 5 + 110 + 3 * 101 = 433, and 433 & 63 = 49. Different keys may share a bit,
    // so a set bit proves nothing, but a clear one proves that the key is missing.
    static uint64_t look(std::string_view key) {
        if (key.empty()) return 1;
        return uint64_t(1) << ((key.size() * 5 + static_cast<unsigned char>(key.front()) + static_cast<unsigned char>(key.back()) * 3) &
                               63);
    }

    // Appends the members of one struct or list and pushes its scope only when the closing bracket
    // was found. Structs inside stay one uncut value until their own field is asked for.
    bool Enter(std::string_view name, std::string_view json, char open) {
        const char *at = skipSpace(json.data(), json.data() + json.size()), *end = json.data() + json.size();
        if (at == end || *at != open) return false;
        const bool isList = open == '[';
        const char close = isList ? ']' : '}';
        const size_t first = members.size();
        uint64_t keys = 0;
        for (at = skipSpace(at + 1, end); at != end && *at != close;) {
            Member_s member;
            if (!isList) {
                const char* behind = *at == '"' ? skipText(at, end) : nullptr;
                if (!behind) return Malformed(first);
                member.start = at;
                member.key = {at + 1, static_cast<size_t>(behind - at) - 2};
                // An escaped key can't be a view of the JSON text. Its plain form goes into a list
                // whose elements never move, so that the view stays good while others are added.
                if (member.key.find('\\') != member.key.npos) {
                    parseText({at, behind}, unescaped.emplace_front());
                    member.key = unescaped.front();
                }
                keys |= look(member.key);
                at = skipSpace(behind, end);
                if (at == end || *at != ':') return Malformed(first);
                at = skipSpace(at + 1, end);
            }
            const char* behind = skipValue(at, end);
            if (!behind) return Malformed(first);
            member.value = {at, static_cast<size_t>(behind - at)};
            members.push_back(member);
            at = skipSpace(behind, end);
            if (at != end && *at == ',') at = skipSpace(at + 1, end);
        }
        if (at == end) return Malformed(first);
        // Counts the structs and lists begun in the parent. Plain values aren't counted, neither
        // here nor in the writer.
        const size_t number = scopes.empty() ? 0 : scopes.back().children++;
        scopes.push_back({{name, isList ? members.size() - first : 0, 0, number}, first, first, keys, isList});
        return true;
    }
    // Runs before the scope is pushed, so taking back the appended members restores the state
    // before Enter. Returns false for the caller to pass on.
    bool Malformed(size_t first) {
        members.resize(first);
        return sound = false;
    }

    // Scopes must be left in the reverse order of entering: the members of the innermost one reach
    // to the end of the vector, and cutting there removes just these.
    void Leave() {
        const Scope_s& scope = scopes.back();
        if (!scope.isList) {
            std::string left;
            for (size_t i = scope.first; i < members.size(); ++i) {
                // A member is unused when no field asked for it or when its value was refused.
                // Lists are left out of this, as their elements have no key to be kept under.
                if (members[i].used) continue;
                if (!left.empty()) left += ',';
                // Copies the source text from the quote of the key to the end of the value, so the
                // writer can insert it again unparsed.
                left.append(members[i].start, members[i].value.data() + members[i].value.size());
            }
            // The path needs this scope, so it is built before the scope is taken away.
            if (!left.empty()) unknown.emplace_back(pathOf(scopes), std::move(left));
        }
        members.resize(scope.first);
        scopes.pop_back();
    }

    // Hands the value of a field to `parse`; one that it refuses counts as unknown.
    template <class Parse>
    void Take(std::string_view name, Parse parse) {
        Scope_s& scope = scopes.back();
        // Fields are mostly written in the order in which they are visited, so the next member is
        // tried before any search.
        size_t found = scope.next;
        if (scope.isList) {
            // The list has fewer elements than were asked for; the value stays as it is.
            if (found == members.size()) return;
        } else if (found == members.size() || members[found].key != name) {  // written in another order, or left out
            // Saves the search through all members for most fields that were left out.
            if (!(scope.keys & look(name))) return;
            for (found = scope.first; found < members.size() && members[found].key != name;) ++found;
            if (found == members.size()) return;
        }
        // Must come before parse, which may push a scope and so move the one that this reference
        // points to. For the same reason the member is reached by its index afterwards.
        scope.next = found + 1;
        const bool used = parse(members[found].value);  // may append members of a struct inside
        members[found].used = used;
    }
    template <class T>
    void Number(std::string_view name, T& value) {
        Take(name, [&](std::string_view raw) { return parseNumber(raw, value); });
    }
    template <class Function>
    static bool Each(std::string_view raw, Function function) {  // elements of a list of numbers
        // The closing bracket checked here is what stops the inner loops, which have no other
        // bound.
        if (raw.size() < 2 || raw.front() != '[' || raw.back() != ']') return false;
        for (size_t at = 1; at < raw.size() - 1;) {
            while (raw[at] == ' ') ++at;
            size_t end = at;
            while (raw[end] != ',' && raw[end] != ' ' && raw[end] != ']') ++end;  // which is the last one
            if (!function(raw.substr(at, end - at))) return false;
            while (raw[end] == ' ') ++end;
            // In [1, 2] the first number ends at the comma at 2, so the next search starts at 3.
            // The second ends at the bracket at 5, and 6 ends the loop.
            at = end + 1;
        }
        return true;
    }
    template <class T>
    void List(std::string_view name, std::vector<T>& values) {
        Take(name, [&](std::string_view raw) {
            // Cleared only when the field is there; a missing one leaves the list untouched.
            values.clear();
            return Each(raw, [&](std::string_view number) { return parseNumber(number, values.emplace_back()); });
        });
    }

    static thread_local std::vector<Member_s> spareMembers;  // of the last reader: a model has millions of bodies
    static thread_local std::vector<Scope_s> spareScopes;

    Unknown_t& unknown;
    std::vector<Member_s> members;
    std::vector<Scope_s> scopes;
    std::forward_list<std::string> unescaped;
    bool sound = true;
};

thread_local std::vector<BodyReader_c::Member_s> BodyReader_c::spareMembers;
thread_local std::vector<BodyReader_c::Scope_s> BodyReader_c::spareScopes;

// ---- Writing

class BodyWriter_c : public FieldVisitor_i {
public:
    // The text is appended to what the caller already has. The pointer is null when there are no
    // unknown members to put back.
    BodyWriter_c(std::string& out, const Unknown_t* unknown) : out(out), unknown(unknown) {}

    void Write(const Record_s& record, const Record_s& twin) {
        const char* first = reinterpret_cast<const char*>(&record);
        // Gives Twin the bytes of the record and the start of the other one, so both must be of
        // the same struct.
        twins = {first, first + record.Size(), reinterpret_cast<const char*>(&twin)};
        out += '{';
        // This level is never closed by Close, so the outer brackets stand even when nothing
        // differs: an unchanged record gives {}.
        levels.push_back({{}, out.size(), false, false});
        const_cast<Record_s&>(record).Visit(*this);  // this visitor changes nothing
        WriteUnknown();
        out += '}';
    }

protected:
    void Value(std::string_view name, bool& value) override {
        if (Begin(name, value)) out += value ? "true" : "false";
    }
    void Value(std::string_view name, int32_t& value) override {
        if (Begin(name, value)) Append(value);
    }
    void Value(std::string_view name, uint32_t& value) override {
        if (Begin(name, value)) Append(value);
    }
    void Value(std::string_view name, int64_t& value) override {
        if (Begin(name, value)) Append(value);
    }
    void Value(std::string_view name, std::string& value) override {
        if (Begin(name, value)) Append(value);
    }
    void Value(std::string_view name, Value_t& value) override {
        if (!Begin(name, value)) return;
        const size_t start = out.size();
        std::visit([&](const auto& held) { Append(held); }, value);
        // The reader tries whole numbers first, so a double 2 must be written as 2.0. An e marks
        // an exponent or an infinity and the n a null; these are read as doubles anyway.
        if (std::holds_alternative<double>(value) && out.find_first_of(".en", start) == out.npos) out += ".0";  // stays a double when read
    }
    void Numbers(std::string_view name, double* values, size_t count) override {
        const double* same = Twin(*values);
        // Compares bytes and not numbers: 0 and -0 differ, and a NaN equals the same NaN, which ==
        // would call different each time.
        if (!BeginUnless(same && std::memcmp(same, values, count * sizeof(double)) == 0, name)) return;
        if (count == 1) return Append(*values);
        AppendList(values, count);
    }
    void NumberList(std::string_view name, std::vector<double>& values) override {
        if (Begin(name, values)) AppendList(values.data(), values.size());
    }
    void Reference(std::string_view name, int32_t& id) override { Value(name, id); }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        if (Begin(name, ids)) AppendList(ids.data(), ids.size());
    }
    void Places(std::string_view name, Vector_c* p, size_t count, bool) override { Numbers(name, &p->x, 3 * count); }
    void PlaceList(std::string_view name, std::vector<Vector_c>& p) override {
        // Written as one flat list of numbers, three for each place, as the reader expects it.
        if (Begin(name, p)) AppendList(p.empty() ? nullptr : &p.front().x, 3 * p.size());
    }
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 24); }
    void ValuesByName(std::string_view name, SharedValues_t& values) override { ReadEach(name, values); }

    bool BeginStruct(std::string_view name) override {
        Open(name, 0, '{');
        return true;
    }
    void EndStruct() override {
        WriteUnknown();
        Close('}');
    }
    size_t BeginList(std::string_view name, size_t size, size_t twinSize) override {
        Open(name, size, '[');
        // Must follow Open, which resets the flag. A list of another length is written even when
        // the elements that both have are equal.
        differs = size != twinSize;
        return size;
    }
    void EndList() override { Close(']'); }
    // Makes the open struct or list be written even when all that it still holds equals the twin.
    void Missing() override { differs = true; }

private:
    struct Open_s : Level_s {
        size_t start;       // of the text before its name
        bool outerDiffers;  // what `differs` was outside
        bool always;        // written even when nothing in it differs
        Open_s(Level_s level, size_t start, bool outerDiffers, bool always)
            : Level_s(level), start(start), outerDiffers(outerDiffers), always(always) {}
    };

    // Structs and lists are written as they come and taken back when nothing in them differs.
    void Open(std::string_view name, size_t listSize, char bracket) {
        const bool always = isElement(name) || !twins.twin;  // an element of a list; an entry that the twin's map does not have
        const size_t number = levels.back().children++;
        // The length is taken before the name is written, so that cutting back to it also removes
        // the comma and the name.
        levels.push_back({{name, listSize, 0, number}, out.size(), differs, always});
        Name(name);
        out += bracket;
        // From here the flag speaks only of what is inside; the outer value waits in the level.
        differs = false;
    }
    void Close(char bracket) {
        const Open_s& level = levels.back();
        // After {"a":1, which is 6 long, opening b adds ,"b":{ to the text. If nothing in it
        // differs, the text is cut back to 6.
        if (differs || level.always)
            out += bracket;
        else
            out.resize(level.start);
        // A difference inside counts for everything around it. An entry without a twin counts even
        // when it is empty, while an equal element of a list doesn't, so that a list of equal
        // elements can still be taken back whole.
        differs |= level.outerDiffers || (level.always && !twins.twin);
        levels.pop_back();
    }

    // False when the field equals the twin's and may be left out; else its name stands there and the value follows.
    template <class T>
    bool Begin(std::string_view name, const T& value) {
        // Null means that the twin has no such field, and the value is written.
        const T* same = Twin(value);
        return BeginUnless(same && *same == value, name);
    }
    bool BeginUnless(bool same, std::string_view name) {
        // Elements are written even when equal, because the reader finds them by position. They
        // don't set the flag, though.
        if (same && !isElement(name)) return false;
        differs |= !same;
        Name(name);
        return true;
    }
    void Name(std::string_view name) {
        // Only the first member after an opening bracket goes without a comma. A bracket within a
        // text can't mislead this, since texts end with a quote.
        if (out.back() != '{' && out.back() != '[') out += ',';
        if (isElement(name)) return;
        Append(name);
        out += ':';
    }

    // Copies runs of plain characters in one go and stops only at those that need an escape. Bytes
    // of 0x80 and above pass unchanged, which keeps UTF-8 whole.
    void Append(std::string_view text) {
        out += '"';
        size_t plain = 0;
        for (size_t i = 0; i < text.size(); ++i) {
            const unsigned char c = static_cast<unsigned char>(text[i]);
            if (c >= 0x20 && c != '"' && c != '\\') continue;
            out.append(text, plain, i - plain);
            plain = i + 1;
            if (c >= 0x20) {
                (out += '\\') += text[i];
            } else {
                (out += "\\u00") += "0123456789abcdef"[c >> 4];
                out += "0123456789abcdef"[c & 15];
            }
        }
        out.append(text, plain, text.npos);
        out += '"';
    }
    void Append(const std::string& text) { Append(std::string_view(text)); }
    template <class T>
    requires std::is_arithmetic_v<T>
    void Append(T value) {
        if constexpr (std::is_same_v<T, double>) {
            if (!std::isfinite(value)) {
                out += std::isnan(value) ? "null" : value > 0 ? "1e999" : "-1e999";
                return;
            }
        }
        char digits[32];
        // Without a precision to_chars writes the shortest form that reads back as the same value.
        // That is at most 24 characters for a double and 20 for an int64_t.
        out.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
    }
    template <class T>
    void AppendList(const T* values, size_t count) {
        out += '[';
        for (size_t i = 0; i < count; ++i) {
            if (i) out += ',';
            Append(values[i]);
        }
        out += ']';
    }

    // Must run before the closing bracket is written, while the level is still there: both the
    // place in the text and the path depend on it.
    void WriteUnknown() {
        if (!unknown) return;
        const std::string path = pathOf(levels);
        for (const auto& [place, members] : *unknown) {
            if (place != path) continue;
            if (out.back() != '{') out += ',';
            out += members;
            // Otherwise Close would take the struct back, and the unknown members with it.
            differs = true;
        }
    }

    std::string& out;
    const Unknown_t* unknown;
    std::vector<Open_s> levels;
    bool differs = false;  // something was written that the twin does not have so
};

// ---- Comparing

class Comparison_c : public FieldVisitor_i {  // passes over what follows the first difference
public:
    // The view is only held, so the names must live as long as the comparison.
    explicit Comparison_c(std::span<const std::string_view> but) : but(but) {}

    bool IsSame(const Record_s& record, const Record_s& twin) {
        const char* first = reinterpret_cast<const char*>(&record);
        twins = {first, first + record.Size(), reinterpret_cast<const char*>(&twin)};
        const_cast<Record_s&>(record).Visit(*this);  // this visitor changes nothing
        return isSame;
    }

protected:
    void Value(std::string_view name, bool& value) override { Compare(name, value); }
    void Value(std::string_view name, int32_t& value) override { Compare(name, value); }
    void Value(std::string_view name, uint32_t& value) override { Compare(name, value); }
    void Value(std::string_view name, int64_t& value) override { Compare(name, value); }
    void Value(std::string_view name, std::string& value) override { Compare(name, value); }
    void Value(std::string_view name, Value_t& value) override { Compare(name, value); }
    void Numbers(std::string_view name, double* values, size_t count) override {
        const double* same = Twin(*values);
        // The list of exceptions is searched only after a difference was found, so equal fields
        // cost nothing more.
        if (isSame && !(same && std::memcmp(same, values, count * sizeof(double)) == 0)) isSame = IsPassedOver(name);
    }
    void NumberList(std::string_view name, std::vector<double>& values) override { Compare(name, values); }
    void Reference(std::string_view name, int32_t& id) override { Compare(name, id); }
    void References(std::string_view name, std::vector<int32_t>& ids) override { Compare(name, ids); }
    void Places(std::string_view name, Vector_c* p, size_t count, bool) override { Numbers(name, &p->x, 3 * count); }
    void PlaceList(std::string_view name, std::vector<Vector_c>& p) override { Compare(name, p); }
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 24); }
    void ValuesByName(std::string_view name, SharedValues_t& values) override { ReadEach(name, values); }

    bool BeginStruct(std::string_view name) override {
        // False keeps the visit out of structs that are excepted or come after the first
        // difference.
        if (!isSame || IsPassedOver(name)) return false;
        Enter();
        return true;
    }
    void EndStruct() override { --depth; }
    size_t BeginList(std::string_view, size_t size, size_t twinSize) override {
        Enter();
        // Lists of different length differ as a whole. The size is returned all the same, and the
        // structs among the elements are then refused by BeginStruct.
        isSame &= size == twinSize;
        return size;
    }
    void EndList() override { --depth; }
    void Missing() override { isSame = false; }

private:
    template <class T>
    void Compare(std::string_view name, const T& value) {
        const T* same = Twin(value);
        if (isSame && !(same && *same == value)) isSame = IsPassedOver(name);
    }
    // Exceptions hold for fields of the record itself. A field of the same name deeper inside
    // still counts.
    bool IsPassedOver(std::string_view name) const { return depth == 0 && std::ranges::count(but, name) != 0; }
    void Enter() {
        ++depth;
        isSame &= twins.twin != nullptr;  // else it is an entry that the twin's map does not have
    }

    std::span<const std::string_view> but;
    int depth = 0;
    bool isSame = true;
};

}  // namespace

// Appends to the text. With the blank record as twin, fields that still have their initial value
// are left out; the unknown members are those that ReadBody gathered for this record.
void WriteBody(const Record_s& record, std::string& out, const Unknown_t* unknown) {
    if (const RawRecord_s* const raw = AsRaw(record))
        out += raw->body;
    else
        BodyWriter_c(out, unknown && !unknown->empty() ? unknown : nullptr).Write(record, record.Blank());
}

bool ReadBody(std::string_view json, Record_s& record, Unknown_t& unknown) {
    // A raw record takes the text as it is, without a look at its form, so this can't fail.
    if (auto* raw = const_cast<RawRecord_s*>(AsRaw(record))) {
        raw->body = json;
        return true;
    }
    return BodyReader_c(unknown).Read(json, record);
}

// Holds just the fields in which the record differs from the other one, with the values of the
// first. Unknown members aren't part of it.
void WriteDifference(const Record_s& record, const Record_s& from, std::string& out) { BodyWriter_c(out, nullptr).Write(record, from); }

// The names in the last argument are fields that may differ without making the records unequal.
bool SameBody(const Record_s& a, const Record_s& b, std::span<const std::string_view> but) { return Comparison_c(but).IsSame(a, b); }

}  // namespace model::store

/*
 * Writes the fields of records as text lines and reads them back, both by walking a record with a
 * visitor. Writer_c and Reader_c build their paths with the same Path_c, so a text finds its field
 * again only if both walks enter and leave levels alike. The callers pass functions that translate
 * identifiers to names and back. dumpOf puts the lines of a whole store together, each headed by
 * the GUID and type of its object, and sorts them.
 */
#include "corpa/model/dump.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>
#include <sstream>

#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fundora/text.h"

namespace model {

using store::FieldVisitor_i;

namespace {

// A newline becomes a backslash and an n, so that each value stays on its one line; quotes and
// backslashes get a backslash before them.
std::string escaped(const std::string& text) {
    std::string out = "\"";
    for (const char c : text) {
        if (c == '\n')
            out += "\\n";
        else if (c == '"' || c == '\\')
            (out += '\\') += c;
        else
            out += c;
    }
    return out + "\"";
}

// Fails, with `out` untouched, unless the text stands in quotes; readValue uses this to tell
// strings from numbers.
bool unescape(const std::string& text, std::string& out) {
    if (text.size() < 2 || text.front() != '"' || text.back() != '"') return false;
    out.clear();
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        char c = text[i];
        // A backslash directly before the closing quote stands for itself: `i + 2` then reaches
        // the size, and the quote must not be taken as escaped.
        if (c == '\\' && i + 2 < text.size()) c = text[++i] == 'n' ? '\n' : text[i];
        out += c;
    }
    return true;
}

// std::to_chars gives the shortest text that reads back as the same double, at most 24 characters,
// so 32 are enough.
std::string numberText(double value) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

std::string valueText(const store::Value_t& value) {  // a double always shows that it is one
    if (const auto* text = std::get_if<std::string>(&value)) return escaped(*text);
    if (const auto* whole = std::get_if<int32_t>(&value)) return std::to_string(*whole);
    // to_chars writes 5.0 as "5", which readValue would take for an int32_t, so it becomes "5.0";
    // "1e+20", "inf" and "nan" hold one of the letters and stay as they are.
    const std::string text = numberText(std::get<double>(value));
    return text.find_first_of(".en") == std::string::npos ? text + ".0" : text;
}

bool readValue(const std::string& text, store::Value_t& value) {
    if (std::string plain; unescape(text, plain)) {
        value = plain;
        return true;
    }
    const char* end = text.data() + text.size();
    // Whole numbers are tried before doubles and must use up all of the text: for "5.0" this stops
    // at the point, so the value becomes a double.
    if (int32_t whole = 0; !text.empty() && std::from_chars(text.data(), end, whole).ptr == end) {
        value = whole;
        return true;
    }
    double number = 0;
    if (text.empty() || std::from_chars(text.data(), end, number).ptr != end) return false;
    value = number;
    return true;
}

// A list size above this makes Reader_c report a failure and read the list as empty.
constexpr size_t longestList = 1'000'000;

constexpr std::string_view lot = "lot";  // a plain number in the records, yet the identifier of a row
// Stands in a dump for a reference to an object that is found in none of the databases.
constexpr const char* missing = "missing";

class Path_c {  // where the visitor is: "seams.0.size"
public:
    // A call without a name uses up an index of the innermost level: in "seams" the first gives
    // "seams.0", the next "seams.1". Ask only once for each element.
    std::string Of(std::string_view name) {
        std::string path;
        for (const Level_s& level : levels) path += level.name + ".";
        if (!name.empty()) return path + std::string(name);
        return path + std::to_string(levels.empty() ? 0 : levels.back().next++);  // elements of lists have no name
    }
    // An element without a name takes the next index of the level around it, and its own elements
    // count from 0 again.
    void Enter(std::string_view name) {
        std::string path = std::string(name);
        if (name.empty()) path = std::to_string(levels.empty() ? 0 : levels.back().next++);
        levels.push_back({path, 0});
    }
    void Leave() { levels.pop_back(); }

private:
    struct Level_s {
        std::string name;
        int next;
    };
    std::vector<Level_s> levels;
};

class Writer_c : public FieldVisitor_i {
public:
    // `nameOf` is kept by reference and must outlive the writer.
    explicit Writer_c(const std::function<std::string(int)>& nameOf) : nameOf(nameOf) {}
    std::vector<std::string> lines;

private:
    void Line(std::string_view name, const std::string& value) { lines.push_back(path.Of(name) + " = " + value); }
    void Value(std::string_view name, bool& value) override { Line(name, value ? "1" : "0"); }
    void Value(std::string_view name, int32_t& value) override {
        // A lot of 0, or one that `nameOf` does not know, is written as the plain number.
        const std::string row = name == lot && value ? nameOf(value) : missing;
        Line(name, row == missing ? std::to_string(value) : row);
    }
    void Value(std::string_view name, uint32_t& value) override { Line(name, std::to_string(value)); }
    void Value(std::string_view name, int64_t& value) override { Line(name, std::to_string(value)); }
    void Value(std::string_view name, std::string& value) override { Line(name, escaped(value)); }
    void Value(std::string_view name, store::Value_t& value) override { Line(name, valueText(value)); }
    void Numbers(std::string_view name, double* values, size_t count) override {
        std::string text;
        for (size_t i = 0; i < count; ++i) text += (i ? " " : "") + numberText(values[i]);
        Line(name, text);
    }
    void NumberList(std::string_view name, std::vector<double>& values) override { Numbers(name, values.data(), values.size()); }
    void Reference(std::string_view name, int32_t& id) override { Line(name, id ? nameOf(id) : "-"); }
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        std::string text;
        for (const int id : ids) text += (text.empty() ? "" : " ") + (id ? nameOf(id) : "-");
        Line(name, text);
    }
    // Takes the points as one run of doubles, so two points give six numbers; x, y and z must lie
    // next to each other in Vector_c.
    void Places(std::string_view name, Vector_c* points, size_t count, bool) override { Numbers(name, &points->x, 3 * count); }
    void PlaceList(std::string_view name, std::vector<Vector_c>& points) override {
        Numbers(name, points.empty() ? nullptr : &points[0].x, 3 * points.size());
    }
    // Needs 24 doubles in a row from the first one of `toGlobal`; Reader_c::Frame relies on the
    // same layout.
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 24); }
    void ValuesByName(std::string_view name, store::SharedValues_t& values) override { ReadEach(name, values); }
    bool BeginStruct(std::string_view name) override {
        path.Enter(name);
        return true;
    }
    void EndStruct() override { path.Leave(); }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        path.Enter(name);
        // "size" has a name and so uses up no index: the first element is still 0.
        lines.push_back(path.Of("size") + " = " + std::to_string(size));
        return size;
    }
    void EndList() override { path.Leave(); }

    const std::function<std::string(int)>& nameOf;
    Path_c path;
};

// A field without a text keeps what the record holds. An unreadable number or string clears
// `fine`, but the walk goes on to the end.
class Reader_c : public FieldVisitor_i {
public:
    Reader_c(const FieldTexts_t& fields, const std::function<int(const std::string&)>& idOf) : fields(fields), idOf(idOf) {}
    bool fine = true;

private:
    const std::string* Find(std::string_view name) {
        const auto found = fields.find(path.Of(name));
        return found == fields.end() ? nullptr : &found->second;
    }
    template <class T>
    void Whole(std::string_view name, T& value) {
        const std::string* text = Find(name);
        if (text && std::from_chars(text->data(), text->data() + text->size(), value).ptr != text->data() + text->size()) fine = false;
    }
    void Value(std::string_view name, bool& value) override {
        if (const std::string* text = Find(name)) value = *text == "1";
    }
    void Value(std::string_view name, int32_t& value) override {
        // The writer puts either a GUID or a plain number here, so both are accepted.
        const std::string* text = name == lot ? Find(name) : nullptr;
        if (text && store::Guid_s::Parse(*text))
            value = idOf(*text);
        else
            Whole(name, value);
    }
    void Value(std::string_view name, uint32_t& value) override { Whole(name, value); }
    void Value(std::string_view name, int64_t& value) override { Whole(name, value); }
    void Value(std::string_view name, std::string& value) override {
        if (const std::string* text = Find(name); text && !unescape(*text, value)) fine = false;
    }
    void Value(std::string_view name, store::Value_t& value) override {
        if (const std::string* text = Find(name); text && !readValue(*text, value)) fine = false;
    }
    std::vector<double> ReadNumbers(std::string_view name) {
        std::vector<double> values;
        const std::string* text = Find(name);
        if (!text) return values;
        const char *at = text->data(), *end = at + text->size();
        while (at < end) {
            double value = 0;
            const auto [stop, error] = std::from_chars(at, end, value);
            if (error != std::errc()) {
                fine = false;
                return values;
            }
            values.push_back(value);
            // Steps over the one separator, but not past the end of the text.
            at = stop + (stop < end);
        }
        return values;
    }
    void Numbers(std::string_view name, double* out, size_t count) override {
        const std::vector<double> values = ReadNumbers(name);
        // Missing numbers leave the rest of `out` as it was, and surplus ones are dropped.
        std::copy_n(values.begin(), std::min(count, values.size()), out);
    }
    void NumberList(std::string_view name, std::vector<double>& out) override { out = ReadNumbers(name); }
    void Reference(std::string_view name, int32_t& id) override {
        if (const std::string* text = Find(name)) id = *text == "-" ? 0 : idOf(*text);
    }
    // Appends to the list, hence the need for an empty record. The text "- -" gives two references
    // of 0.
    void References(std::string_view name, std::vector<int32_t>& ids) override {
        const std::string* text = Find(name);
        for (size_t at = 0; text && at < text->size();) {
            const size_t end = std::min(text->find(' ', at), text->size());
            const std::string word = text->substr(at, end - at);
            ids.push_back(word == "-" ? 0 : idOf(word));
            at = end + 1;
        }
    }
    void Places(std::string_view name, Vector_c* points, size_t count, bool) override { Numbers(name, &points->x, 3 * count); }
    void PlaceList(std::string_view name, std::vector<Vector_c>& points) override {
        const std::vector<double> values = ReadNumbers(name);
        // Leftover numbers make no point: seven values give two.
        for (size_t i = 0; i + 2 < values.size(); i += 3) points.push_back({values[i], values[i + 1], values[i + 2]});
    }
    void Frame(std::string_view name, geoTransformation_t& system) override { Numbers(name, &system.toGlobal.r[0][0], 24); }
    void ValuesByName(std::string_view name, store::SharedValues_t& values) override { ChangeEach(name, values); }
    bool BeginStruct(std::string_view name) override {
        path.Enter(name);
        return true;
    }
    void EndStruct() override { path.Leave(); }
    size_t BeginList(std::string_view name, size_t, size_t) override {
        path.Enter(name);
        size_t size = 0;
        Whole("size", size);
        if (size > longestList) {
            fine = false;
            size = 0;
        }
        return size;
    }
    void EndList() override { path.Leave(); }
    bool Keys(std::vector<std::string>& keys) override {  // every name that follows the path of the map
        // Cutting the "x" off leaves the path with its trailing dot, so "values." does not match a
        // neighbour such as "values2".
        const std::string begin = path.Of("x").substr(0, path.Of("x").size() - 1);
        std::set<std::string> names;
        // The map is sorted, so all paths with this beginning stand in one row. "values.a.size"
        // and "values.a.0" both give "a", which the set keeps once.
        for (auto field = fields.lower_bound(begin); field != fields.end() && field->first.starts_with(begin); ++field)
            names.insert(field->first.substr(begin.size(), field->first.find('.', begin.size()) - begin.size()));
        keys.assign(names.begin(), names.end());
        return true;
    }

    const FieldTexts_t& fields;
    const std::function<int(const std::string&)>& idOf;
    Path_c path;
};

}  // namespace

std::vector<std::string> fieldsAsText(const store::Record_s& record, const std::function<std::string(int id)>& nameOf) {
    if (const auto* raw = dynamic_cast<const store::RawRecord_s*>(&record)) return {"body = " + escaped(raw->body)};
    Writer_c writer(nameOf);
    // Visit hands out fields that may be changed, so it needs a record that is not const; the
    // writer changes nothing in the clone.
    record.Clone()->Visit(writer);
    return std::move(writer.lines);
}

std::vector<std::string> roundedFieldsAsText(const store::Record_s& record, const std::function<std::string(int id)>& nameOf) {
    std::vector<std::string> lines = fieldsAsText(record, nameOf);
    for (std::string& line : lines) {
        const size_t value = line.find(" = ") + 3;
        if (line[value] == '"') continue;
        std::istringstream words(line.substr(value));
        line.resize(value);
        // Rounds to two decimals: 12.3449 becomes 12.34. Adding 0.0 turns the -0 that comes of
        // -0.001 into 0, as the two would differ as text.
        for (std::string word; words >> word; line += word + ' ')
            if (const auto number = tools::ReadNumber(word)) word = tools::ShortestNumber(std::round(*number * 100) / 100 + 0.0);
    }
    return lines;
}

std::string valueAsText(const store::Value_t& value) { return valueText(value); }
bool valueFromText(const std::string& text, store::Value_t& value) { return readValue(text, value); }

bool fieldsFromText(const FieldTexts_t& fields, const std::function<int(const std::string&)>& idOf, store::Record_s& record) {
    Reader_c reader(fields, idOf);
    record.Visit(reader);
    return reader.fine;
}

std::string dumpOf(const store::Store_c& database) {
    const std::function<std::string(int)> nameOf = [&](int id) {
        const store::Object_s* row = database.Find(id);
        for (const auto other : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})  // identifiers are those of the whole file
            if (!row) row = store::Db(other).Find(id);
        return row ? row->guid.Text() : missing;
    };
    std::vector<std::string> lines;
    for (const int id : database.Ids()) {
        const store::Object_s* row = database.Find(id);
        if (row->type == DB_DELETED_TRACE) continue;
        const std::string begin = row->guid.Text() + " " + std::string(TypeName(row->type)) + " ";
        lines.push_back(begin + "father = " + (row->father ? nameOf(row->father) : "-"));
        lines.push_back(begin + "owner = " + escaped(row->owner.Text()));
        for (const std::string& line : fieldsAsText(*row->record, nameOf)) lines.push_back(begin + line);
        if (row->attributes)
            for (const auto& [name, value] : *row->attributes) lines.push_back(begin + "@" + name.Text() + " = " + valueText(value));
    }
    // The order in which Ids() gives the rows must not show in the text. The end mark is added
    // after sorting, so it stays last.
    std::ranges::sort(lines);
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    return text.append(dumpEnd);
}

}  // namespace model

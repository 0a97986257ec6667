/*
 * Reads and writes values of model objects by name, as whole numbers, numbers or texts. Queries go
 * by mode to attributes by name, to report values, or to a paged listing of attributes that keeps
 * its remainder in a list between calls. Writing first settles what the attribute may hold, then
 * finds or creates the inner object if one is meant, then stores the value and triggers what
 * follows from it. When a read by name finds nothing, the caller is told a probable reason and
 * still gets 0.
 */
#include "openapi/model/properties_by_name.h"

#include <cstdio>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "ambra/attributes.h"
#include "base/options/opt_options.h"
#include "base/tools/dstring.h"
#include "corpa/objects/co_creator.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "reports/content/object_attributes.h"
#include "view/libio/plot_buffer.h"

namespace {

// Names are cut to this length both when reading and when writing, so a longer name finds the
// attribute it was stored under.
constexpr size_t longestName = 19;

struct Value_s {
    int32_t integer = 0;
    double number = 0;
    std::string text;
};

// Drops the fraction and stays within 32 bits: 2.9 gives 2, -2.9 gives -2, 1e12 gives 2147483647,
// and NaN or infinity gives 0. Clamping has to come before the cast, which is undefined for values
// out of range.
int32_t truncated(double value) { return std::isfinite(value) ? int32_t(std::clamp(value, double(INT32_MIN), double(INT32_MAX))) : 0; }

// A text that is no number is none, and a number is no text.
std::optional<Value_s> readAttribute(int id, const std::string& name, int type) {
    if (!qzAssert(type >= DOT_INTEGER && type <= DOT_TEXT, "!\"Erroneous property type encountered in GetProperties\"")) return {};
    const std::string known = tools::CutUtf8(name, longestName);
    Value_s value;
    if (type == DOT_TEXT ? !models().GetAttribute(id, known, value.text) : !models().GetAttribute(id, known, value.number)) return {};
    // For a text the number is still 0, so the integer is 0 as well.
    value.integer = truncated(value.number);
    return value;
}

void put(const Value_s& value, int i, dotPropertyQuery_t& query) {
    if (query.type == DOT_INTEGER) query.integers[i] = value.integer;
    if (query.type == DOT_DOUBLE) query.doubles[i] = value.number;
    if (query.type == DOT_TEXT) dotWrite(query.texts[i], value.text);
    query.found[i] = 1;
}

// Its result is 0 in each case, so callers can write "found || tellNothingOf(...)" and get 1 or 0.
// In mode 1 it asks again for a value of any type, to tell a wrong type from an unknown name; the
// type that comes back counts from 1, so 3 means a text, which callers ask for as 2.
int tellNothingOf(int id, const std::string& name, int mode) {  // an answer, too: programs ask whether there is something
    constexpr const char* known[] = {"", "a whole number (0)", "a number (1)", "a text (2)"};
    constexpr int any = 3;
    Value_s value;
    int type = 0;  // from 1
    if (mode == 1) tplGetObjectAttribute(name, id, value.text, value.integer, value.number, type, any);
    const std::string missing = mode == 0 ? "it has no attribute " + dotQuoted(name) + " of this type; mode 1 asks for values of reports"
                                : type > 0 && type <= any ? dotQuoted(name) + " is " + known[type]
                                                          : "reports know no value " + dotQuoted(name) + " of it";
    dotSuspect(models().dbGetObjectType(id) ? missing : "there is no such object");
    return 0;
}

// One hit among the names is enough for the answer 1; the found flags tell which. Values of names
// that were not found keep what the caller had there, and if all are missing, just the first name
// is explained.
int getAttributes(dotPropertyQuery_t& query) {
    int found = 0;
    for (int i = 0; i < std::min<int>(query.count, std::size(query.names)); ++i) {
        query.found[i] = 0;
        if (const auto value = readAttribute(query.id, dotRead(query.names[i]), query.type)) {
            put(*value, i, query);
            ++found;
        }
    }
    return found || tellNothingOf(query.id, dotRead(query.names[0]), query.mode);
}

int getReportValues(dotPropertyQuery_t& query) {
    if (query.type != DOT_TEXT) dotBuildWaitingConnections("");  // they shape it; its name they leave alone
    std::vector<std::string> names, texts;
    // All ten names are passed on; the count of the query plays no part in this mode.
    for (const auto& name : query.names) names.push_back(dotRead(name));
    const int wanted = query.type >= DOT_INTEGER && query.type <= DOT_TEXT ? query.type : 3;
    const bool isAnswered = tplGetObjectAttributes(names, query.id, wanted, texts, query.integers, query.doubles, query.found, nullptr);
    // Integers, numbers and flags went straight into the query, but texts arrive as strings and
    // still have to be copied into its fixed fields.
    for (size_t i = 0; query.type == DOT_TEXT && i < std::min(texts.size(), std::size(query.texts)); ++i)
        if (query.found[i]) dotWrite(query.texts[i], texts[i]);
    return isAnswered || tellNothingOf(query.id, names[0], query.mode);
}

struct Attribute_s {
    std::string name;
    int type;
    Value_s value;
};
// One list for the whole process: a listing that begins for another object replaces the one under
// way.
std::vector<Attribute_s> waiting;  // of the object that is being paged through

// The first call collects the attributes, and each call hands out up to ten and removes them. With
// 23 texts the calls deliver 10, 10 and 3, and the next one returns 0, which ends the caller's
// loop.
int pageAttributes(dotPropertyQuery_t& query) {
    if (query.isFirst) {
        waiting.clear();  // whatever an earlier caller has left
        if (!query.id || !models().dbGetObjectType(query.id)) return 0;
        // Names with two leading underscores and this one other name are kept from the caller.
        for (const model::AttributeRow_s& row : models().GetAttributes(query.id))
            if (row.type == query.type && !row.name.starts_with("__") && row.name != "gr_xaxes_reversed")
                waiting.push_back({row.name, row.type, {truncated(row.number), row.number, row.text}});
        if (waiting.empty()) return 1;
    }
    if (waiting.empty()) return 0;
    query.count = 0;
    // The type is compared again because a later call may ask for another type than the one the
    // list was collected for.
    const auto isWanted = [&](const Attribute_s& attribute) { return attribute.type == query.type; };
    while (query.count < int(std::size(query.names))) {
        const auto next = std::ranges::find_if(waiting, isWanted);
        if (next == waiting.end()) break;
        put(next->value, query.count, query);
        dotWrite(query.names[query.count++], next->name);
        waiting.erase(next);
    }
    return query.count > 0;
}

int getProperties(dotPropertyQuery_t& query) {
    switch (query.mode) {
        case 0: return getAttributes(query);
        case 1: return getReportValues(query);
        case 2: return pageAttributes(query);
        default: return dotRefuse("there are the modes 0, 1 and 2");
    }
}

std::optional<Value_s> readReportValue(int id, const std::string& name, int type) {
    if (type != DOT_TEXT) dotBuildWaitingConnections("");
    Value_s value;
    int answered = 0;
    const int wanted = type >= DOT_INTEGER && type <= DOT_TEXT ? type : 3;
    if (!tplGetObjectAttribute(name, id, value.text, value.integer, value.number, answered, wanted)) return {};
    return value;
}

// Redirects the entry to the inner object, creating it when it doesn't exist yet. The exchange
// sets sub to 0 and id becomes the inner one, so the entry that goes back to the caller addresses
// that object directly.
bool ownInner(dotPropertyEntry_t& entry) {  // the attribute of an object inside another one is its own
    const int sub = std::exchange(entry.sub, 0);
    if (sub <= 0) return true;
    int inner = models().GetSubObject(entry.id, sub);
    if (!inner) {
        inner = models().CreateSubObject(entry.id, sub);
        PlotBufferFlush();
    }
    if (!inner) return false;
    entry.id = inner;
    return true;
}

// For this one name the model decides by the object; for other names the attribute definitions do,
// and without definitions the answer is no.
bool mattersForNumbering(int id, const std::string& name) {
    if (name == "FixedMainView") return models().IsMainViewAttributeUsed(id);
    const environment::envAttributes_c* definitions = environment::Attributes();
    return definitions && definitions->IsNumbering(name);
}

// As its definition wants it: a date typed as a text becomes one. Nothing: the text is none.
std::optional<model::Value_t> asDefined(const std::string& name, const std::string& text) {
    const environment::envAttributes_c* definitions = environment::Attributes();
    // An empty text passes even for a numeric attribute, and so does any text when there are no
    // definitions.
    if (!definitions || text.empty() || !(definitions->SelectInt(name).found || definitions->SelectFloat(name).found)) return text;
    constexpr int dateUnits[] = {40, 41, 42};
    // A readable number is handed on as the text it came as; just dates are converted here.
    if (tools::ReadNumber(text)) return text;
    if (std::ranges::count(dateUnits, definitions->SelectInt(name).fieldType)) {
        optOptions_c& options = optOptions_c::Get();
        const int64_t date = tools::parse_date_string(text, options.IsImperialDate(), options.IsImperialTime());
        // A parsed result of 0 counts as unreadable, and a date beyond 32 bits is refused rather
        // than cut.
        return date && std::in_range<int32_t>(date) ? std::optional<model::Value_t>(int32_t(date)) : std::nullopt;
    }
    return std::nullopt;
}

int setProperty(dotPropertyEntry_t& entry) {
    const std::string name = tools::CutUtf8(dotRead(entry.name), longestName);
    if (entry.type == DOT_TEXT)
        dotWrite(entry.text, dotRead(entry.text));  // without half a letter at its end, at which the caller would fail
    if (entry.type < DOT_INTEGER || entry.type > DOT_TEXT) {
        std::printf("Erroneous property type encountered in SetProperty\n");
        return dotRefuse("attributes are whole numbers (0), numbers (1) or texts (2)");
    }
    if (name.empty()) return dotRefuse("the attribute has no name");
    const std::optional<model::Value_t> value = dotAttributeValue(name, entry.type, entry.integer, entry.number, dotRead(entry.text));
    if (!value) return 0;
    // Comes after the value has been accepted, so a refused value doesn't leave a newly created
    // inner object behind.
    return ownInner(entry) ? dotSetAttribute(entry.id, name, *value) : dotRefuse("there is no such object inside this one");
}

}  // namespace

std::optional<model::Value_t> dotAttributeValue(const std::string& name, int type, int32_t integer, double number,
                                                const std::string& text) {
    std::optional<model::Value_t> value;
    if (type == DOT_TEXT) {
        value = asDefined(name, text);
        if (!value) dotRefuse("it is an attribute for numbers or dates, and can't hold " + dotQuoted(text));
    } else if (type == DOT_DOUBLE && !std::isfinite(number)) {
        dotRefuse("the value is no number");
    } else if (environment::Attributes() && environment::Attributes()->SelectString(name).found) {
        dotRefuse("it is an attribute for texts (2), and a number would take the place of its text");
    } else {
        value = type == DOT_INTEGER ? model::Value_t(integer) : model::Value_t(number);
    }
    // Whatever type came in, a whole number goes out: the text "1" and the number 1.0 give 1,
    // while 2 or 0.5 gives 0.
    if (value && name == "OBJECT_LOCKED") {  // only the whole number 1 locks
        const double state = type == DOT_TEXT ? tools::ReadNumber(text).value_or(0) : type == DOT_DOUBLE ? number : integer;
        value = model::Value_t(int32_t(state == 1));
    }
    return value;
}

// Stores the value, then does what depends on it. An attribute without a definition is stored too,
// with a notice. The answer 2, for a value that was there already, skips the renumbering mark but
// not the refresh of a pour.
int dotSetAttribute(int id, const std::string& name, const model::Value_t& value) {
    if (environment::Attributes() && !environment::Attributes()->Exists(name))
        dotNotice("no attribute " + dotQuoted(name) + " is defined; it is kept, but no dialog shows it");
    const int answer = models().SetAttribute(id, name, value);
    if (!answer) return dotRefuse(models().dbGetObjectType(id) ? "the attribute can't be set" : "there is no such object");
    if (name == "POUR_TYPE") {  // the pour takes its colour and type from it
        // Null when the object can't be opened as a pour; otherwise the opened object is released
        // here.
        const std::unique_ptr<coPourObject_c> pour(model::GetCoCreatorInterface()->OpenPourObject(id));
        if (pour) pour->Modify();
    }
    if (answer != 2 && mattersForNumbering(id, name)) models().db_touch_object_Interface(id, 1);
    return answer;
}

int dotExportGetProperties(dotPropertyQuery_t* query) { return dotServeModel(getProperties, query); }
int dotExportSetProperty(dotPropertyEntry_t* entry) { return dotServeModel(setProperty, entry); }

int dotExportGetProperty(int id, const char* name, int kind, int type, DString_c* text, double* number, int* integer) {
    // The callback gets a reference to what the pointer points at, here the first character, and
    // its address gives back the whole name.
    const auto get = [&](const char& first) {
        const std::string known = &first;
        const std::optional<Value_s> value = kind == 0   ? readAttribute(id, known, type)
                                             : kind == 1 ? readReportValue(id, known, type)
                                                         : std::nullopt;
        if (!value) return tellNothingOf(id, known, kind) != 0;
        // Just the output that matches the type is written, and a null pointer there is skipped.
        if (type == DOT_INTEGER && integer) *integer = value->integer;
        if (type == DOT_DOUBLE && number) *number = value->number;
        if (type == DOT_TEXT && text) *text = value->text;
        return true;
    };
    return dotServeModel(get, name);
}

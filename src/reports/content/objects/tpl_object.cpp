/*
 * Turns a name from a template into a value of one model object. tplCreateContent picks a class by
 * content type; for a type without a class of its own, Answer goes through Lookup: listed fields,
 * then the model library's table, then the common values. A name with a point is a route: a
 * handler takes off its head, finds the related object and hands the rest to tplAskContent, which
 * makes a new object for it. An empty answer lets the caller try its next source, while a handler
 * that returns an empty text ends the search.
 */
#include "reports/content/objects/tpl_object.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/inquire/content_value.h"
#include "dialogs/object/attribute_texts.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "reports/content/custom_properties.h"
#include "reports/content/objects/tpl_assembly.h"
#include "reports/content/objects/tpl_bolt.h"
#include "reports/content/objects/tpl_drawing.h"
#include "reports/content/objects/tpl_others.h"
#include "reports/content/objects/tpl_part.h"
#include "reports/content/objects/tpl_project.h"
#include "reports/content/report_creation.h"
#include "reports/inquiry/attribute_section.h"

namespace {

using Q = const tplQuestion_s&;

optOptions_c& options() { return optOptions_c::Get(); }

// Without a point find gives npos, and npos + 1 wraps to 0, so rest is then the whole name;
// "ASSEMBLY.MAINPART.PROFILE" gives "MAINPART.PROFILE". Both views point into the caller's text,
// which has to outlive the question.
tplQuestion_s questionTo(tplObject_c& object, std::string_view name) {
    return {object, object.GetId(), name, name.substr(name.find('.') + 1)};
}

double leadingNumber(std::string_view text) {
    const auto value = Wenta::TplMake<Wenta::DtValue>();
    // Stays the result when GetDouble writes nothing.
    double number = 0;
    value->SetText(std::string(text).c_str());
    value->GetDouble(&number);
    return number;
}

tplAnswer_t today(Q) {
    int day, month, year;
    tools::get_current_date(day, month, year);
    return int(tools::DateAndTimeToSeconds(day, month, year, 0, 0, 0));
}

// One handler serves the TITLE and DR_TITLE rows: the last character is the number, so "DR_TITLE2"
// asks for title 2. A row that does not end in a digit must not use it.
tplAnswer_t title(Q q) { return qzGetReportTitle(q.name.back() - '0'); }

tplAnswer_t currentUser(Q) {
    // The environment variable wins over the user name of the database, even when it is set to an
    // empty text.
    const char* given = std::getenv("QAT_TPL_CURRENT_USER");
    return given ? given : db_get_username();
}

// "HISTORY.CREATED" asks for "CREATED". Unlike tplField::History, an entry that is not there is no
// value here, not an empty text.
tplAnswer_t historyValue(Q q) {
    std::string text;
    return q.object.GetHistoryValue(q.rest, text) ? tplAnswer_t(text) : std::nullopt;
}

tplAnswer_t advancedOption(Q q) {
    if (q.rest.find("PASSW") != q.rest.npos) return std::nullopt;  // templates come with models, and reports go to others
    const std::string value = options().GetString(q.rest);
    return value.empty() ? std::nullopt : tplAnswer_t(value);
}

tplAnswer_t connection(Q q) {
    const int father = models().GetFather(q.id);
    // An object that is its own father would be asked about itself; 0 makes tplAskContent give no
    // value instead.
    return tplAskContent("CONNECTION", father == q.id ? 0 : father, q.rest);
}

tplAnswer_t translatedText(Q q) {
    // The opening with its quote is 16 characters and the closing quote and bracket are 2:
    // TranslatedText("Bolt") has 22, which leaves 4 for the key. The row in commonValues matches
    // without the quote, so a shorter name can arrive, and the size check keeps the subtraction
    // from wrapping. The key is cut from the whole name, not from rest, as it may hold points
    // itself.
    constexpr size_t before = std::string_view("TranslatedText(\"").size(), behind = 2;
    if (q.name.size() < before + behind) return {};
    return diaGetLabelText(std::string(q.name.substr(before, q.name.size() - before - behind)).c_str());
}

tplAnswer_t attributeText(Q q) {  // as its dialog shows it: marks ask so
    const auto text = io_get_attribute_text(q.id, std::string(q.rest));
    return text ? tplAnswer_t(*text) : std::nullopt;
}

// Asked last by Lookup, except for names with a point that match here: those pass by the type's
// table. A row without a star matches the exact name, so "DATE" does not catch "DATE_STR". The
// names are views of literals and need no owner.
const tplFields_c commonValues{
    {"DATE", today},
    {"DATE_STR", [](Q) -> tplAnswer_t { return tools::get_current_date_string(options().IsImperialDate()); }},
    {"TIME", [](Q) -> tplAnswer_t { return tools::get_current_time_string(options().IsImperialTime()); }},
    {"TITLE1", title},
    {"TITLE2", title},
    {"TITLE3", title},
    {"DR_TITLE1", title},
    {"DR_TITLE2", title},
    {"DR_TITLE3", title},
    {"ANALYSIS_RESULTS", [](Q) -> tplAnswer_t { return analysisTextForSheets(); }},
    {"ANALYSIS_WEIGHT", [](Q) -> tplAnswer_t { return analysisTextOfWeight(analysisGetReportedModel()); }},
    {"MODEL_PATH", [](Q) -> tplAnswer_t { return db_get_project_directory_name(); }},
    {"CURRENT_USER", currentUser},
    {"PROGRAM_VERSION", [](Q) -> tplAnswer_t { return unx_get_version_label_text(); }},
    {"CONTENTTYPE", [](Q q) -> tplAnswer_t { return q.object.GetContentType(); }},
    {"CURRENT_DRAWING.*", [](Q q) { return tplAskContent("DRAWING", drawings::Drawings_i::Get()->GetActiveDrawingId(), q.rest); }},
    {"HISTORY.*", historyValue},
    {"ATTRIBUTE_TEXT.*", attributeText},
    {"ADVANCED_OPTION.*", advancedOption},
    {"CONNECTION.*", connection},
    {"TranslatedText(*", translatedText},
    {"PROJECT.*", [](Q q) { return tplAskContent("PROJECT", models().GetModelObject(), q.rest); }},
};

class tplTableObject_c : public tplObject_c {
public:
    using tplObject_c::tplObject_c;
    tplAnswer_t Answer(std::string_view name) override {
        const tplFields_c& fields = tplGetOwnFields(GetContentType());
        // A listed name is settled even when its field has no value, so it is not tried again as a
        // route below.
        if (tplAnswer_t value = Lookup(fields, GetContentType(), name); value || fields.Find(name)) return value;
        const auto [object, id, whole, rest] = questionTo(*this, name);
        // Equal means that there is no point and so no related object to go to.
        if (rest == whole) return {};
        const std::string_view related = name.substr(0, name.find('.'));
        // A type may be named in front of its own fields: on a WELD, "WELD.ID" is asked again as
        // "ID". The name gets shorter with each turn, so this ends.
        if (related == GetContentType()) return Answer(rest);
        if (related == "ASSEMBLY") return tplAskContent("ASSEMBLY", models().GetAssemblyOf(id), rest);
        if (related == "CAST_UNIT" && models().IsInCastUnit(id)) return tplAskContent("CAST_UNIT", models().GetAssemblyOf(id), rest);
        return related == "MAINPART" || related == "MAIN_PART" ? tplAskContent("PART", models().GetMainPart(id), rest) : std::nullopt;
    }
};

// Gives the constructors one plain signature, so that the map in tplCreateContent can hold them as
// function pointers.
template <class Content>
std::unique_ptr<tplObject_c> make(int id, int parent) {
    return std::make_unique<Content>(id, parent);
}

std::optional<std::string> optionLabel(int id, const std::string& name, const tplTypedValue_s& value) {
    // Doubles and texts cannot be choices of an option menu, so they have no label.
    const int* chosen = std::get_if<int>(&value);
    return chosen ? od_get_option_value_label(models().dbGetObjectType(id), name, *chosen, false) : std::nullopt;
}

// A list goes to others, and the mark of a part that has changed since may be that of its former equals.
tplAnswer_t markInReport(const char* table, int id, std::string_view name) {
    // Called for its effect, with the result dropped: the doubt that counts is the one taken after
    // the value has been read, so the order of these three statements matters.
    qzTakeNumberingDoubt();
    tplAnswer_t value = model::GetContentValue(table, id, name);
    std::string* const mark = value && qzTakeNumberingDoubt() ? std::get_if<std::string>(&*value) : nullptr;
    // "P/12" becomes "P/12(?)". An empty mark stays empty, and one that already ends so is not
    // marked twice.
    if (mark && !mark->empty() && !mark->ends_with("(?)")) *mark += "(?)";
    return value;
}

}  // namespace

// --- Values

double tplTypedValueToDouble(const tplTypedValue_s& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return leadingNumber(*text);
    return value.index() == 0 ? std::get<int>(value) : std::get<double>(value);
}

// Clamped before the cast, as casting a double beyond the range of int is undefined: 3e9 gives
// 2147483647. Fractions are cut towards zero, so 2.9 gives 2.
int tplTypedValueToInt(const tplTypedValue_s& value) { return int(std::clamp<double>(tplTypedValueToDouble(value), INT32_MIN, INT32_MAX)); }

// The type decides the look: the integer 5 is "5", the double 5 is "5.000".
std::string tplTypedValueToString(const tplTypedValue_s& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    return value.index() == 0 ? std::to_string(std::get<int>(value)) : tools::FormatText("%.3f", std::get<double>(value));
}

// Without a value `out` is left as it was. Otherwise exactly one of the three tests matches, since
// the variant holds one type at a time.
bool tplSetValueFromTyped(const tplAnswer_t& value, Wenta::DtValue* out) {
    if (!value) return false;
    if (const auto* integer = std::get_if<int>(&*value)) out->SetInt(*integer);
    if (const auto* real = std::get_if<double>(&*value)) out->SetDouble(*real);
    if (const auto* text = std::get_if<std::string>(&*value)) out->SetText(text->c_str());
    return true;
}

// --- Names

void tplFields_c::Add(Rows_t fields) {
    // The star is dropped and the rest kept as a prefix. emplace keeps the first of two equal
    // whole names, and prefixes are tried in their order, so a group given earlier to the
    // constructor prevails over a later one.
    for (const auto& [name, get] : fields)
        if (name.ends_with('*'))
            prefixes.emplace_back(name.substr(0, name.size() - 1), get);
        else
            whole.emplace(name, get);
}

tplFields_c::Get_t tplFields_c::Find(std::string_view name) const {
    // Whole names first lets a row make an exception to a prefix: in the reinforcement rows
    // "DIM_R_ALL" is found before "DIM_*" can catch it.
    if (const auto found = whole.find(name); found != whole.end()) return found->second;
    const auto found = std::ranges::find_if(prefixes, [name](const auto& field) { return name.starts_with(field.first); });
    return found == prefixes.end() ? nullptr : found->second;
}

// --- Objects

tplAnswer_t tplObject_c::Lookup(const tplFields_c& fields, const char* table, std::string_view name) {
    // Whatever a listed field returns is final, also no value. That is how a type hides a name
    // which the table or the common values would answer.
    if (const auto get = fields.Find(name)) return get(questionTo(*this, name));
    // "PROJECT.NAME" is such a route and skips the table. "DATE" has no point, so the table may
    // answer it first and the common value is the fallback.
    const bool isCommonRoute = name.find('.') != name.npos && commonValues.Find(name);
    if (table && !isCommonRoute)
        if (tplAnswer_t value = name.ends_with("_POS") ? markInReport(table, m_Id, name) : model::GetContentValue(table, m_Id, name)) {
            // For these three the table's value just shows that there is one; the answer is the
            // text that History writes by the date and time options.
            const bool isMoment = name == "CREATED" || name == "MODIFIED" || name == "TOUCHED";
            return isMoment ? tplField::History(questionTo(*this, name)) : value;
        }
    return GetCommonValue(name);
}

tplAnswer_t tplObject_c::GetCommonValue(std::string_view name) {
    const auto get = commonValues.Find(name);
    return get ? get(questionTo(*this, name)) : std::nullopt;
}

tplValueHolder tplObject_c::GetValueByName(std::string_view name) {
    tplValueHolder value = Wenta::TplMake<Wenta::DtValue>();
    GetValue(name, value.get());
    return value;
}

// The three typed getters below all read through this, so an override changes them together.
tplAnswer_t tplObject_c::GetTypedAttribute(const std::string& name) { return model::GetUserAttribute(m_Id, name); }

bool tplObject_c::GetStringValue(const std::string& name, std::string& text) {
    const tplAnswer_t value = GetTypedAttribute(name);
    if (!value) return false;
    // An integer with a label becomes that label; other values are written as
    // tplTypedValueToString does. On failure above, `text` is left untouched.
    text = optionLabel(m_Id, name, *value).value_or(tplTypedValueToString(*value));
    return true;
}

bool tplObject_c::GetDoubleValue(const std::string& name, double& real) {
    const tplAnswer_t value = GetTypedAttribute(name);
    if (!value) return false;
    real = tplTypedValueToDouble(*value);
    return true;
}

bool tplObject_c::GetIntValue(const std::string& name, int& integer) {
    const tplAnswer_t value = GetTypedAttribute(name);
    if (!value) return false;
    // Converts whatever type is stored: a double 7.9 gives 7, and a text is read as a number
    // first.
    integer = tplTypedValueToInt(*value);
    return true;
}

bool tplObject_c::GetHistoryValue(std::string_view name, std::string& text) const {
    constexpr std::string_view names[] = {"CREATE",  "CREATED",    "CREATED_BY",     "MODIFIED", "MODIFIED_BY", "MODIFIED_ACTION",
                                          "TOUCHED", "TOUCHED_BY", "TOUCHED_ACTION", "OWNER",    "COMMENT",     "REVISION_CODE"};
    // Cleared before the first exit, as tplField::History ignores the result and returns this
    // text.
    text.clear();
    model::Value_t value;
    // The list is a filter: a name outside it gives false without asking the model.
    if (!std::ranges::count(names, name) || !models().GetReportValue(m_Id, std::string(name), value)) return false;
    // An integer is taken for a moment and written with date and time; a value of another type is
    // written as it is.
    const int* date = std::get_if<int>(&value);
    text = date ? tools::get_date_time_string_ex(*date, {.withTime = true,
                                                         .withSeconds = true,
                                                         .imperialDate = options().IsImperialDate(),
                                                         .imperialTime = options().IsImperialTime()})
                : tplTypedValueToString(value);
    return true;
}

// By default another piece answers as the same content type, without a parent. tplSingleBar_c
// overrides this, as its bars need not be alike.
std::unique_ptr<tplObject_c> tplObject_c::OfPiece(int piece) { return tplCreateContent(m_ContentType, piece); }

std::unique_ptr<tplObject_c> tplCreateContent(const char* contentType, int id, int parent) {
    // Built once, at the first call. The keys are views, so types are compared by their text and
    // not by address. A class that needs more than an identifier and a parent, as tplSingleBar_c
    // does with its bar number, has no row.
    static const std::unordered_map<std::string_view, std::unique_ptr<tplObject_c> (*)(int, int)> classes{
        {"ASSEMBLY", make<tplAssembly_c>},
        {"BOLT", make<tplBolt_c>},
        {"CAST_UNIT", make<tplCastUnit_c>},
        {"DRAWING", make<tplDrawing_c>},
        {"REVISION", make<tplRevision_c>},
        {"HEADER", make<tplHeader_c>},
        {"HOLE", make<tplHole_c>},
        {"NUT", make<tplNut_c>},
        {"PART", make<tplPart_c>},
        {"PROJECT", make<tplProject_c>},
        {"STUD", make<tplStud_c>},
        {"WASHER", make<tplWasher_c>},
        {"ANTIMATERIAL", make<tplAntimaterial_c>},
        {"COMMENT", make<tplComment_c>},
        {"SIMILAR_ASSEMBLY",
         [](int id, int parent) -> std::unique_ptr<tplObject_c> {
             // The SIMILAR_ types share the class of the plain type and differ by the content type
             // handed on, which GetContentType then returns.
             return std::make_unique<tplAssembly_c>(id, parent, "SIMILAR_ASSEMBLY");
         }},
        {"SIMILAR_CAST_UNIT",
         [](int id, int parent) -> std::unique_ptr<tplObject_c> {
             return std::make_unique<tplCastUnit_c>(id, parent, "SIMILAR_CAST_UNIT");
         }},
        {"SIMILAR_PART",
         [](int id, int parent) -> std::unique_ptr<tplObject_c> { return std::make_unique<tplPart_c>(id, parent, "SIMILAR_PART"); }},
    };
    const auto found = classes.find(contentType);
    // An unknown type is no error: it gets the table object, so the result is not null. The object
    // keeps the pointer `contentType` itself, not a copy of the text.
    return found != classes.end() ? found->second(id, parent) : std::make_unique<tplTableObject_c>(id, contentType, parent);
}

tplAnswer_t tplAskContent(const char* contentType, int id, std::string_view name) {
    constexpr int longestRoute = 32;  // a template may chain "ASSEMBLY.MAINPART." without end
    // Counts the points still ahead: 32 pass, 33 give no value. Routes lose their head at each
    // step, so the first check already limits the whole chain.
    if (!id || std::ranges::count(name, '.') > longestRoute) return {};
    tplAnswer_t value = tplCreateContent(contentType, id)->Answer(name);
    // A route is not tried as a user-defined attribute here: the object at its end came through
    // this function with the last name alone and has done so already.
    if (value || name.find('.') != name.npos) return value;
    value = model::GetUserAttribute(id, std::string(name));
    // Related objects give the label of an option menu, not its number.
    if (const auto label = value ? optionLabel(id, std::string(name), *value) : std::nullopt) return *label;
    return value;
}

// --- Routes

tplAnswer_t tplGetHierarchicObjectValue(int id, std::string_view hierarchyType, std::string_view name) {
    // Several nodes may be of the wanted type. One without a value for the name is passed over,
    // and the first that has one wins. Identifier 0 gives an empty list and so no value.
    for (const int node : id ? models().GetRelated(id, DB_HIERARCHIC_OBJECT) : Ids_t())
        if (const tplAnswer_t type = tplAskContent("HIERARCHIC_OBJECT", node, "HIERARCHY_TYPE");
            type && tools::EqualIgnoringCase(tplTypedValueToString(*type), hierarchyType))
            if (tplAnswer_t value = tplAskContent("HIERARCHIC_OBJECT", node, name)) return value;
    return {};
}

bool tplGetUserAttributeType(int id, const std::string& name, int& type) {
    const tplAnswer_t value = model::GetUserAttribute(id, name);
    if (!value) return false;
    // An option menu is stored as an integer but reported as 2, text, because its label is what
    // gets shown. Otherwise the index of the variant is the type.
    type = optionLabel(id, name, *value) ? 2 : int(value->index());
    return true;
}

bool tplGetUserAttributeValue(tplObject_c& object, const std::string& name, Wenta::DtValue* out) {
    int type = 0;
    // The type is read by identifier but the value through the object, so an override of
    // GetTypedAttribute supplies what is written. At most one of the three branches runs.
    if (!tplGetUserAttributeType(object.GetId(), name, type)) return false;
    if (int integer; type == 0 && object.GetIntValue(name, integer)) out->SetInt(integer);
    if (double real; type == 1 && object.GetDoubleValue(name, real)) out->SetDouble(real);
    if (std::string text; type == 2 && object.GetStringValue(name, text)) out->SetText(text.c_str());
    return true;
}

bool tplLookUpValue(tplObject_c& object, const std::string& name, int customType, Wenta::DtValue* out) {
    // Rests on short-circuiting: the first source that returns true has settled the value, and the
    // later ones are not asked.
    return object.GetValue(name, out) || tplGetUserAttributeValue(object, name, out) ||
           (name.starts_with("CUSTOM.") && tplGetCustomPropertyValue(object, name, customType, out));
}

// --- Shared fields

tplAnswer_t tplField::UserDefined(Q q) { return q.object.GetTypedAttribute(std::string(q.name.substr(q.name.rfind('.') + 1))); }

tplAnswer_t tplField::AttributeText(Q q) {
    std::string text;
    // A false result is ignored and `text` stays empty. The answer thus counts as a value and
    // stops Lookup from going further.
    q.object.GetStringValue(std::string(q.name), text);
    return text;
}

tplAnswer_t tplField::History(Q q) {
    std::string text;
    q.object.GetHistoryValue(q.name, text);
    return text;
}

tplAnswer_t tplField::Level(Q q) {
    const int type = models().dbGetObjectType(q.id);
    // Chosen by the type of the object in the model, not by the content type that asks; anything
    // but an assembly or a pour is read as a part.
    const char* table = type == DB_ASSEMBLY ? "ASSEMBLY" : type == DB_POUR_OBJECT ? "POUR_OBJECT" : "PART";
    const tplAnswer_t level = model::GetContentValue(table, q.id, q.name);
    if (!level || q.name.ends_with("_UNFORMATTED")) return level;
    const double height = tplTypedValueToDouble(*level);
    // The limit is half a unit because three decimals of a thousandth are shown: -0.4 rounds to
    // zero and reads "+0.000", not "-0.000", while -0.6 reads "-0.001".
    const char* sign = height <= -0.5 ? "-" : "+";
    if (!conversion::get_use_imperial_units()) return sign + tools::FormatText("%.3f", std::abs(height) / 1000);
    const std::string text = conversion::auto_create_value_text(1, std::abs(height), 0, 0);
    // Feet without inches get them added: 12' becomes +12'-0".
    return sign + text + (text.ends_with('\'') ? "-0\"" : "");  // as figures beside it are written
}

// "LOGICAL_BUILDING_AREA.NAME" asks the matching node for "NAME". The type's name is compared
// without regard to case.
tplAnswer_t tplField::BuildingArea(Q q) { return tplGetHierarchicObjectValue(q.id, "Logical building area", q.rest); }
tplAnswer_t tplField::ObjectType(Q q) { return tplGetHierarchicObjectValue(q.id, "Object type hierarchy", q.rest); }
tplAnswer_t tplField::Drawing(Q q) { return tplAskContent("DRAWING", drawings::Drawings_i::Get()->GetDrawingOfObject(q.id), q.rest); }

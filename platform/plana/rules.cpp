// Tables of rules as texts: which views a drawing gets, how its objects are dimensioned, settings for single objects, filters.

#include <algorithm>
#include <array>
#include <map>

#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/hatches.h"
#include "plana/state.h"

namespace drawings {

namespace {

// Gives one piece more than there are separators, so even an empty text yields one piece and
// fields[0] can be read. A separator at the end leaves an empty last piece, which the parsers
// below have to reckon with.
std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> pieces(1);
    for (const char c : text)
        if (c == separator)
            pieces.emplace_back();
        else
            pieces.back() += c;
    return pieces;
}

}  // namespace

// Tables whose fields are separated by commas. In a name stands a sign that looks like one.
// --------------------------------------------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view commaInName = "\u201A";

// Puts the sign in place of each comma, so that a name such as "A,B" stays one field when the
// table is split; listedNames turns it back.
std::string listed(const std::string& name) {
    std::string out;
    for (const char c : name) c == ',' ? out += commaInName : out += c;
    return out;
}

std::vector<std::string> listedNames(const std::string& text) {
    // Splits first and restores the commas afterwards; the other way round, a comma out of a name
    // would be taken for a separator.
    std::vector<std::string> names = split(text, ',');
    for (std::string& name : names)
        for (size_t at = 0; (at = name.find(commaInName, at)) != name.npos;) name.replace(at, commaInName.size(), ",");
    return names;
}

}  // namespace

// Views: one line for each row, type;creation;label;file
// ------------------------------------------------------------------------------------

namespace {

// Keeps a row on one line with its four fields: A;B is written as A\sB. A backslash is doubled, so
// that a typed \s stays apart from a semicolon.
std::string escaped(const std::string& text) {
    std::string out;
    for (const char c : text) {
        if (c == '\n')
            out += "\\n";
        else if (c == ';')
            out += "\\s";
        else if (c == '\\')
            out += "\\\\";
        else
            out += c;
    }
    return out;
}

std::string unescaped(const std::string& text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        // A backslash that ends the text has nothing to escape and stands for itself.
        if (text[i] != '\\' || i + 1 == text.size()) {
            out += text[i];
            continue;
        }
        const char c = text[++i];
        // Any other sign after a backslash is taken as it is, which also turns a doubled backslash
        // back into one.
        out += c == 'n' ? '\n' : c == 's' ? ';' : c;
    }
    return out;
}

}  // namespace

std::vector<grclaDrawingViewCreationRow_ci> DrawingResources_i::ParseViewRows(const std::string& text) {
    std::vector<grclaDrawingViewCreationRow_ci> rows;
    for (const std::string& line : split(text, '\n')) {
        const std::vector<std::string> fields = split(line, ';');
        // The empty piece after the last line end has only one field and drops out here, as does a
        // row without a readable type. An unreadable creation only becomes 0. Texts are unescaped
        // after both splits, so a label can hold line ends and semicolons.
        const auto type = tools::ReadInteger(fields[0]);
        if (fields.size() != 4 || !type) continue;
        rows.push_back({*type, tools::ReadInteger(fields[1]).value_or(0), unescaped(fields[2]), unescaped(fields[3])});
    }
    return rows;
}

std::string DrawingResources_i::FormatViewRows(const std::vector<grclaDrawingViewCreationRow_ci>& rows) {
    std::string text;
    for (const auto& row : rows)
        text +=
            std::to_string(row.viewType) + ';' + std::to_string(row.creation) + ';' + escaped(row.label) + ';' + escaped(row.file) + '\n';
    return text;
}

// The labels are numbered front, back, top, bottom, while the rows come as front, top, back,
// bottom; SplitClassicViews has to use the same numbers. Only the 3D row carries a file.
std::string DrawingResources_i::FormatClassicViews(const drClassicViews_s& v) {
    return FormatViewRows({{GR_V_FRONT, v.front, v.labels[0], ""},
                           {GR_V_UP, v.top, v.labels[2], ""},
                           {GR_V_BACK, v.back, v.labels[1], ""},
                           {GR_V_DOWN, v.bottom, v.labels[3], ""},
                           {GR_V_SECTION, v.cuts, "", ""},
                           {GR_V_SIDE, v.end, "", ""},
                           {GR_V_3D, v.three_d, "", v.file_3d}});
}

void DrawingResources_i::SplitClassicViews(const std::string& text, drClassicViews_s& v) {
    // Reset first, so a view without a row keeps its default. Rows of other types are passed over,
    // and of two rows with one type the later counts.
    v = {};
    for (const auto& row : ParseViewRows(text)) switch (row.viewType) {
            case GR_V_FRONT:
                v.front = row.creation;
                v.labels[0] = row.label;
                break;
            case GR_V_UP:
                v.top = row.creation;
                v.labels[2] = row.label;
                break;
            case GR_V_BACK:
                v.back = row.creation;
                v.labels[1] = row.label;
                break;
            case GR_V_DOWN:
                v.bottom = row.creation;
                v.labels[3] = row.label;
                break;
            case GR_V_SECTION: v.cuts = row.creation; break;
            case GR_V_SIDE: v.end = row.creation; break;
            case GR_V_3D:
                v.three_d = row.creation;
                v.file_3d = row.file;
                break;
        }
}

// Dimensioning: filter,rule,parameter, for each row
// --------------------------------------------------------------------------------------------

std::vector<grclaViewSetDimensioningRow_c> DrawingResources_i::ParseDimensioningRules(const std::string& text) {
    // Each row closes with a comma, so two rows give seven pieces, the last one empty. The loop
    // takes the rows at 0 and 3 and stops at 6, since 6 + 2 is beyond the end.
    const std::vector<std::string> fields = listedNames(text);
    std::vector<grclaViewSetDimensioningRow_c> rows;
    for (size_t i = 0; i + 2 < fields.size(); i += 3) rows.push_back({fields[i], fields[i + 1], fields[i + 2]});
    return rows;
}

std::string DrawingResources_i::FormatDimensioningRules(const std::vector<grclaViewSetDimensioningRow_c>& rows) {
    std::string text;
    for (const auto& row : rows) text += listed(row.filter) + ',' + listed(row.rule) + ',' + listed(row.parameter) + ',';
    return text;
}

drRuleRegistry_c& DrawingResources_i::DimensioningRules() {
    static drRuleRegistry_c registry;
    return registry;
}

std::vector<drObjectGroupRule_s> DrawingResources_i::ParseObjectGroupRules(const std::string& text) {  // group,creation,x,y,tag,
    const std::vector<std::string> fields = listedNames(text);
    std::vector<drObjectGroupRule_s> rows;
    const auto number = [&](size_t i) { return tools::ReadInteger(fields[i]).value_or(0); };
    // Unlike the dimensioning rules, this asks for a piece after the fifth field: the one that the
    // closing comma leaves. One row gives six pieces, so 0 + 5 < 6 holds; without its closing
    // comma the last row would not be read.
    for (size_t i = 0; i + 5 < fields.size(); i += 5)
        rows.push_back({fields[i], number(i + 1), number(i + 2), number(i + 3), fields[i + 4]});
    return rows;
}

std::string DrawingResources_i::FormatObjectGroupRules(const std::vector<drObjectGroupRule_s>& rows) {
    std::string text;
    for (const auto& r : rows)
        text += listed(r.group) + ',' + std::to_string(r.creation) + ',' + std::to_string(r.x) + ',' + std::to_string(r.y) + ',' +
                listed(r.tag) + ',';
    return text;
}

// Settings for single objects
// --------------------------------------------------------------------------------------------------------------- "DefaultDisabled", then
// type name, filter file and attribute file for each row, all separated by commas.

namespace {

// Only the names go into the stored text, and GetClassifierRows passes over names it doesn't find
// here. After a change of name, rows stored under the old one would be missing from its results.
constexpr std::array<std::pair<int, const char*>, 16> classifiedTypes{{{3, "Part"},
                                                                       {4, "NPart"},
                                                                       {5, "Rebar"},
                                                                       {14, "NRebar"},
                                                                       {6, "PartMark"},
                                                                       {7, "NPartMark"},
                                                                       {8, "RebarMark"},
                                                                       {15, "NRebarMark"},
                                                                       {9, "JointMark"},
                                                                       {10, "BoltMark"},
                                                                       {12, "Bolt"},
                                                                       {13, "Weld"},
                                                                       {16, "WeldObject"},
                                                                       {11, "Dim"},
                                                                       {17, "SurfaceMark"},
                                                                       {18, "Surface"}}};

// Points into the given record, at the number under which the text of its settings is stored; null
// for a record that is neither a view nor a drawing.
int* classifierField(model::store::Record_s& record) {
    if (auto* view = dynamic_cast<drView_s*>(&record)) return &view->classifier;
    if (auto* drawing = dynamic_cast<drDrawing_s*>(&record)) return &drawing->classifier;
    return nullptr;
}

// Lets change alter the text of a view, or of the drawing itself if view is 0, and stores it.
// Returns false without calling change if no drawing is open or the view has no identifier.
bool editClassifier(int view, const std::function<void(std::string&)>& change) {
    DrawingDb_c* db = state().current;
    const int id = !db ? 0 : view ? all().GetIdentifierOfWorld(view) : db->PropertiesId();
    if (!id) return false;
    // The work is done on a copy, and the number that StoreText returns must be in its field
    // before Update writes it back.
    const auto record = db->store.Find(id)->record->Clone();
    int* const field = classifierField(*record);
    std::string text = all().GetStoredText(*field);
    change(text);
    *field = all().StoreText(*field, text);
    return db->store.Update(*record);
}

}  // namespace

void DrawingResources_i::ClearClassifier(int view) {
    editClassifier(view, [](std::string& text) { text.clear(); });
}

bool DrawingResources_i::AddClassifierRow(int view, int type, const std::string& filter, const std::string& attributes) {
    const auto found = std::ranges::find(classifiedTypes, type, &std::pair<int, const char*>::first);
    if (found == classifiedTypes.end() || filter.empty() || attributes.empty()) return false;
    return editClassifier(view, [&](std::string& text) {
        // As the first row, type 3 with filter beams and attributes thin gives
        // DefaultDisabled,Part,beams,thin. Later rows add only the last three fields, with a comma
        // ahead.
        if (text.empty()) text = "DefaultDisabled";
        text += ',' + std::string(found->second) + ',' + listed(filter) + ',' + listed(attributes);
    });
}

bool DrawingResources_i::GetClassifierRows(int view, std::vector<int>& types, std::vector<std::string>& filters,
                                           std::vector<std::string>& files) {
    types.clear();
    filters.clear();
    files.clear();
    const std::vector<std::string> fields = listedNames(GetClassifierText(view));
    // Starts at 1 to step over DefaultDisabled. No comma closes this text, so one row makes four
    // pieces and 1 + 2 < 4 just holds.
    for (size_t i = 1; i + 2 < fields.size(); i += 3) {
        const auto found = std::ranges::find_if(classifiedTypes, [&](const auto& type) { return type.second == fields[i]; });
        if (found == classifiedTypes.end()) continue;
        types.push_back(found->first);
        filters.push_back(fields[i + 1]);
        files.push_back(fields[i + 2]);
    }
    return !types.empty();
}

int DrawingResources_i::GetClassifierId() {
    const auto* d = state().current ? state().current->store.Get<drDrawing_s>(state().current->PropertiesId()) : nullptr;
    return d ? d->classifier : 0;
}

// A view that isn't found gives text number 0, not the text of the drawing.
std::string DrawingResources_i::GetClassifierText(int view) {
    const DrawingDb_c* db = state().current;
    const drView_s* found = db && view ? db->View(view) : nullptr;
    return all().GetStoredText(view ? (found ? found->classifier : 0) : GetClassifierId());
}

// Filters
// -------------------------------------------------------------------------------------------------------------------------------------

namespace {

std::map<std::pair<std::string, int>, std::string>& filterCache() {
    static std::map<std::pair<std::string, int>, std::string> cache;
    return cache;
}

}  // namespace

// A table that was cached as empty counts as found; on a miss ruleTable keeps what it held.
bool DrawingResources_i::GetCachedFilter(const std::string& file, int type, std::string& ruleTable) {
    const auto found = filterCache().find({file, type});
    if (found != filterCache().end()) ruleTable = found->second;
    return found != filterCache().end();
}
void DrawingResources_i::CacheFilter(const std::string& file, int type, const std::string& ruleTable) {
    filterCache()[{file, type}] = ruleTable;
}

void DrawingEvents_i::FiltersChanged() {
    // Emptied even with no drawing open, since the entries are kept by file and type and outlast a
    // drawing; only the event needs one.
    filterCache().clear();
    forgetHatches();
    if (state().current) PostEvent(GR_E_VIEW_CONTENT, 0, 0, 0, GR_O_DRAWING_VIEWS);
}

}  // namespace drawings

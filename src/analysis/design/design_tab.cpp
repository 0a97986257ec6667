/*
 * Shows the design parameters of an engine's code in the table of a dialog and takes the user's
 * values from there to a store, a part or a file. Rows are addressed by parameter identifier, and
 * DesignParUseDefault separates the code's own values from the user's, which are the ones that get
 * kept. Settings for a kind of part are held as text in the store under their file extension,
 * while a part holds numbers, so values are converted on the way to and from it. fill has to run
 * before values are set or taken, because it makes the rows and writes the DesignCode field that
 * the other functions read. The table functions work on the current dialog, which is why each
 * callback first opens a scope for its own.
 */
#include "analysis/design/design_tab.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "analysis/design/design_value_dialog.h"
#include "analysis/design/design_values.h"
#include "analysis/dialogs/column_options.h"
#include "analysis/manager/model_manager.h"
#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "calvix/analysis.h"
#include "dialogs/controls/column_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

using Row_t = dia_member_designpar_table_item_t;

// The value is the text of the table; it becomes a number only when it is applied to a part.
struct vamDesignParamEntry_t {
    int id;
    std::string value;
};
using Entries_t = std::vector<vamDesignParamEntry_t>;

// Identifiers run from 0 to 98; fill leaves out others, since forEachRow would not reach them.
constexpr int parameterCount = 99;
constexpr double unknown = -999;  // asks for the value of the code

struct Kind_s {
    const char* extension;
    int material;
    const char* first;  // value of parameter 48, which each kind begins with
} constexpr kinds[] = {{".prt_ad", 1, "0"}, {".crs_ad", 1, "0"}, {".clm_ad", 1, "0"}, {".cpl_ad", 1, "1"},
                       {".dia_ad", 1, "0"}, {".cbm_ad", 2, "0"}, {".ccl_ad", 2, "0"}, {".cpf_ad", 2, "1"},
                       {".cpn_ad", 2, "1"}, {".csl_ad", 2, "1"}, {".csf_ad", 2, "0"}};

std::map<std::string, Entries_t>& vamDesignParamStore() {
    static std::map<std::string, Entries_t> store;
    return store;
}
// Gives each kind its first value, but only while nothing at all is stored, so that values already
// taken or loaded stay.
void resetEmptyStore() {
    if (vamDesignParamStore().empty())
        for (const auto& [extension, material, first] : kinds) vamDesignParamStore()[extension] = {{48, first}};
}
bool isAsAtFirst(const std::pair<const std::string, Entries_t>& stored) {  // nobody has chosen it, and only some engines know it
    return stored.second.size() == 1 && stored.second.front().id == 48;
}
// An unknown extension gives 0, which classOf then turns into 1.
int materialOf(std::string_view extension) {
    const auto found = std::ranges::find(kinds, extension, &Kind_s::extension);
    return found == std::end(kinds) ? 0 : found->material;
}

// --- What the engine says

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

// Needed even without an active model, since the engine and the conversion between texts and
// numbers come from a model.
analysis::AnalysisModel_i* valueModel() {  // the active one, else the one that holds the defaults of parts
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model ? model : library().GetModelSet() ? library().GetModelSet()->GetPartDefaults() : nullptr;
}
std::string engine() { return valueModel() ? valueModel()->GetEngine() : std::string(); }
analysis::AnalysisModel_i* modelOf(const coAnalysisPart_c& part) {  // the active one, else the one whose values are shown
    analysis::ModelSet_i* const all = library().GetModelSet();
    // The identifier is looked up first, because the part may name a model that the set doesn't
    // hold.
    const bool isOfOne = all && !analysisGetCurrentModel() && std::ranges::count(all->GetIds(), part.GetModelId());
    return isOfOne ? all->Get(part.GetModelId()) : analysisGetReportedModel();
}
// Only 2 and 5 are classes of their own; 0, 3 or 7, for example, become 1.
int classOf(int material) { return material == 2 || material == 5 ? material : 1; }
std::string codeOf(int material, analysis::AnalysisModel_i* model) {  // "": there is no analysis model
    return model ? model->GetDesignCodeName(classOf(material)) : std::string();
}

// Plain numbers get ten decimals, so 2.5 becomes "2.5000000000". A coded kind holds a whole number
// for which the model supplies the text, or an empty one if it has none. A parameter the engine
// gives no value for shows 0 and does not count as a default.
std::string textOf(int material, int id, double value, bool& isDefault) {
    int kind = 0;
    if (!library().GetParameterValue(engine(), classOf(material), id, value, isDefault, kind)) {
        value = 0;
        isDefault = false;
    }
    std::string text;
    if (!vamIsCodedKind(kind)) return tools::FormatText("%.10f", value);
    return valueModel() && valueModel()->ValueToText(static_cast<int>(value), text) ? text : std::string();
}
// Goes through textOf so that a default is written just like a value in the table, which
// takeEdited relies on when it compares the two texts.
std::string defaultTextOf(int material, int id) {
    bool isDefault = false;
    return textOf(material, id, unknown, isDefault);
}

// The way back from textOf: a coded kind is translated by the model, anything else is read as a
// number, and text that is no number gives 0.
double valueOf(const std::string& code, int id, const std::string& text) {
    Parameter_s parameter;
    const bool isCoded = library().GetParameterDescription(engine(), code, id, parameter) && vamIsCodedKind(parameter.kind);
    if (!isCoded) return tools::ReadNumber(text).value_or(0);
    if (!valueModel()) return 0;
    const double value = valueModel()->TextToValue(text);
    valueModel()->Commit();
    return value;
}

// Decides by bits: 0x06 with "column" is true through 0x04, and with "contourplate" it is false.
bool appliesTo(int flags, std::string_view kind) {
    constexpr int hidden = 0x200, anyKind = 0x3e;
    const auto isOneOf = [kind](std::initializer_list<std::string_view> names) { return std::ranges::count(names, kind) > 0; };
    // Hidden wins over whatever other bits are set.
    if (flags & hidden) return false;
    // 0x3e is the sum of the bits 0x02 to 0x20 tested below. With none of them set the parameter
    // is meant for each kind, and for an empty kind these are the only ones left.
    if (!(flags & anyKind)) return true;
    const bool isBeam = isOneOf({"beam", "concrete_beam", "diaConcreteBeam"});
    // 0x02 covers beams and their cross sections, 0x20 the beams alone.
    return (flags & 0x02 && (isBeam || kind == "crosssection_attrib")) || (flags & 0x20 && isBeam) ||
           (flags & 0x04 && isOneOf({"column", "concrete_column", "diaConcreteColumn", "column_attrib"})) ||
           (flags & 0x08 && isOneOf({"contourplate", "concrete_slab", "diaConcreteSlab"})) ||
           (flags & 0x10 && isOneOf({"concrete_panel", "diaConcretePanel"}));
}

// --- The table of the current dialog

bool hasTab() {
    // What counts is that the attribute can be read, which tells that the dialog has such a tab;
    // whether it is visible is not looked at.
    int32_t isVisible = 0;
    return diaGetFieldAttribute("tabDesign", diaFieldVisible, &isVisible);
}
bool getRow(int id, Row_t& row) { return diaTableGetRowSelector(vamDesignTable, id, &row); }
void setRow(int id, const Row_t& row) { diaTableSetRow(vamDesignTable, id, FNK_BY_KEY, &row); }
template <class Use>
void forEachRow(Use use) {  // by their parameters
    // Asks for each possible identifier and skips those without a row. As it doesn't go by
    // position, use may write the row back during the loop.
    Row_t row;
    for (int id = 0; id < parameterCount; ++id)
        if (getRow(id, row)) use(id, row);
}
// Empty when the tab was filled without an analysis model. The functions that store, save and load
// take this as a sign that the table has nothing to offer.
std::string codeInForce() {
    std::string code;
    return diaFieldGetString("DesignCode", code) ? code : std::string();
}
int materialInForce() { return library().GetMaterialClassOfCode(engine(), codeInForce()); }

// A parameter that the present code doesn't have has no row, and its value is dropped here.
void setValue(int id, const std::string& value) {  // a user's
    Row_t row;
    if (!getRow(id, row)) return;
    tools::CopyUtf8(row.DesignParValue, value);
    row.DesignParUseDefault = 0;
    setRow(id, row);
}

void fill(const char* kind, int material, const std::map<int, double>& values, analysis::AnalysisModel_i* model) {
    const std::string code = codeOf(material, model);
    diaFieldSetString("AnalysisModel2", model ? model->GetName() : std::string());
    diaFieldSetString("DesignCode", code);
    for (const char* field : {"AnalysisModel2", "DesignCode"}) diaFieldSetAttribute0(field, false);
    diaTableDeleteAllRows(vamDesignTable);
    // The list depends on engine, code and material class, so the rows differ from one code to
    // another.
    for (const int id : library().GetDesignParameters(engine(), code, 0, classOf(material))) {
        Parameter_s parameter;
        if (id < 0 || id >= parameterCount || !library().GetParameterDescription(engine(), code, id, parameter) ||
            !appliesTo(parameter.flags, kind ? kind : ""))
            continue;
        Row_t row{};
        bool isDefault = false;
        const auto own = values.find(id);
        row.DesignParEnable = 1;
        tools::CopyUtf8(row.DesignParName, vamDesignName(parameter.nameKey));
        // Must come before DesignParUseDefault is set, because textOf also reports whether the
        // value is a default. A parameter without a value of its own asks for that of the code.
        tools::CopyUtf8(row.DesignParValue, textOf(material, id, own == values.end() ? unknown : own->second, isDefault));
        tools::CopyUtf8(row.DesignParUnit, vamDesignUnit(parameter.kind));
        row.DesignParUseDefault = isDefault;
        // The identifier becomes the key by which getRow and setRow find the row later.
        diaTableInsertRowAt(vamDesignTable, id, &row);
    }
}

// A parameter that is missing from the result is one left to the code.
Entries_t userValues() {
    Entries_t entries;
    forEachRow([&](int id, const Row_t& row) {
        if (!row.DesignParUseDefault) entries.push_back({id, row.DesignParValue});
    });
    return entries;
}

void takeEdited(int id) {  // it is the user's now, unless it still reads as the code's own value
    Row_t row;
    if (!getRow(id, row)) return;
    // An edited row is also switched on, or vamDesignTabApplyToObject would pass over it when it
    // takes enabled rows only.
    row.DesignParEnable = 1;
    // The flag is cleared but never set here, so a row that is already the user's stays so even if
    // its text equals the default.
    if (row.DesignParValue != defaultTextOf(materialInForce(), id)) row.DesignParUseDefault = 0;
    setRow(id, row);
}

// --- Files

std::string fileOf(const std::string& set, const char* extension) {
    // ".prt_ad" becomes ".prt_ad_design", and replacing "_ad_" by "_" makes that ".prt_design".
    std::string ending = std::string(extension) + "_design";
    for (size_t at = 0; (at = ending.find("_ad_", at)) != ending.npos;) ending.replace(at, 4, "_");
    return SanitizeAttributeFileName(ending, set);
}

// --- Events

int chosenPosition = 0;  // of the row that was selected last

bool selectedRow(int& id, Row_t& row) {
    int position = 1;
    if (!(diaTableGetSelectedRows(vamDesignTable, &id, &position, &row) > 0)) return false;
    chosenPosition = position;
    return true;
}
bool describe(int id, Parameter_s& parameter) { return library().GetParameterDescription(engine(), codeInForce(), id, parameter); }

int diaMemberDesignParamTableCb(const char* dialog) {
    // The value column is one for the whole table, but its choices depend on the parameter, so
    // they are set again for each row selected.
    const diaCurrentDialogScope_c scope{dialog};
    int id = 0;
    Row_t row;
    Parameter_s parameter;
    if (scope && selectedRow(id, row) && describe(id, parameter))
        adSetColumnOptions(dialog, vamDesignTable, "DesignParValue", vamDesignOptions(parameter.optionKey));
    return 0;
}

int diaMemberDesignParamTableActivateCb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    int id = 0;
    Row_t row;
    Parameter_s parameter;
    // Opens for a described parameter of the selected row, with its present text; a length opens
    // nothing.
    if (scope && selectedRow(id, row) && describe(id, parameter) && parameter.kind != DESIGN_LENGTH)
        vamDesignParamDialogOpen({id, engine(), codeInForce(), true, id, row.DesignParValue, dialog, vamDesignTable});
    return 0;
}

int diaMemberDesignParamValueCb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    int id = 0;
    Row_t row;
    if (scope && selectedRow(id, row)) takeEdited(id);
    return 0;
}

int diaMemberDesignParamDefaultCb(const char* dialog) {  // rows that the user has given back to the code
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return 0;
    const int material = materialInForce();
    // Takes the row by value because it is changed before it is written back. Rows with a user's
    // value are left alone.
    forEachRow([&](int id, Row_t row) {
        if (!row.DesignParUseDefault) return;
        tools::CopyUtf8(row.DesignParValue, defaultTextOf(material, id));
        setRow(id, row);
    });
    return 0;
}

const char* diaMemberDesignParamValueFormatCb(const char* dialog, const char* column, int type, const char* text) {
    const int formatted = diaGetTableCurrentFormatRow(dialog, vamDesignTable);
    // Uses the row that the table is formatting and, when it names none, the one selected last.
    // The identifier is then read from that position.
    int id = 0, position = formatted > 0 ? formatted : chosenPosition;
    Row_t row;
    Parameter_s parameter;
    if (!kit_dad_tablegetrow(vamDesignTable, &id, &position, &row) || !describe(id, parameter)) return nullptr;
    return vamFormatDesignValue(dialog, column, type, text, parameter.kind, parameter.optionKey);
}

}  // namespace

DA_CALLBACK(diaMemberDesignParamTableCb);
DA_CALLBACK(diaMemberDesignParamTableActivateCb);
DA_CALLBACK(diaMemberDesignParamValueCb);
DA_CALLBACK(diaMemberDesignParamDefaultCb);
DA_CALLBACK(diaMemberDesignParamValueFormatCb);

int vamDesignTabShow(const char* extension, const char* kind) {
    if (!extension || !hasTab()) return 0;
    // The code's values come first and the stored ones over them, so what isn't stored shows the
    // default.
    fill(kind, materialOf(extension), {}, analysisGetReportedModel());
    for (const auto& [id, value] : vamDesignParamStore()[extension]) setValue(id, value);
    return 1;
}

int vamDesignTabShowObject(const coAnalysisPart_c* part, const char* kind, int material) {
    if (!part || !hasTab()) return 0;
    // A copy, so that converting the strength below changes what is shown and not the part.
    std::map<int, double> values = part->Record().designValues;
    constexpr int yieldStrength = 1;
    constexpr double leastInPascal = 1e5;  // below, it is N/mm², as in models of before
    // A strength of 355 is below 100000 and becomes 355000000 Pa, while 235000000 is left as it
    // is.
    if (const auto strength = values.find(yieldStrength); strength != values.end() && strength->second < leastInPascal)
        strength->second *= 1e6;
    fill(kind, material, values, modelOf(*part));
    return 1;
}

int vamDesignTabStore(const char* extension) {
    if (!extension || !hasTab()) return 0;
    if (!codeInForce().empty()) vamDesignParamStore()[extension] = userValues();  // else it had nothing to show
    return 1;
}

int vamDesignApplyStored(const char* extension, coAnalysisPart_c* part) {
    if (!extension || !part) return 0;
    // Looked up with find, as the index operator would add an empty entry for an unknown
    // extension.
    const auto stored = vamDesignParamStore().find(extension);
    std::map<int, double> values;
    if (stored != vamDesignParamStore().end() && !isAsAtFirst(*stored))
        for (const auto& [id, text] : stored->second)
            values[id] = valueOf(codeOf(materialOf(extension), analysisGetReportedModel()), id, text);
    // Handed over even when empty, which leaves each parameter to the code.
    part->SetDesignValues(values);
    return 1;
}

int vamDesignTabApplyToObject(coAnalysisPart_c* part, bool onlyEnabled, int material) {
    if (!part || !hasTab()) return 1;
    constexpr int ofAllMaterials[] = {0, 1, 2, 3, 4, 5, 21, 23, 48, 70, 88, 89, 90, 91};
    const std::string code = codeInForce();
    const int materialOfCode = materialInForce();
    // Starts from the part's own values, so parameters that have no row or are passed over below
    // keep theirs.
    std::map<int, double> values = part->Record().designValues;
    forEachRow([&](int id, const Row_t& row) {
        // When the code is for another material than the part, only the listed parameters carry
        // over: with class 1 in force and a part of material 2, parameter 48 is taken and 7 is
        // not. A code of unknown material, 0, restricts nothing.
        if (materialOfCode && classOf(material) != materialOfCode && !std::ranges::count(ofAllMaterials, id)) return;
        if (onlyEnabled && !row.DesignParEnable) return;
        // Removing the value gives the parameter back to the code.
        if (row.DesignParUseDefault)
            values.erase(id);
        else
            values[id] = valueOf(code, id, row.DesignParValue);
    });
    part->SetDesignValues(values);
    return 1;
}

int vamDesignTabSetEnables(int on) {
    if (hasTab())
        forEachRow([on](int id, Row_t row) {
            row.DesignParEnable = on;
            setRow(id, row);
        });
    return 1;
}

bool vamDesignSetValue(int id, const std::string& value) {
    Row_t row;
    if (!getRow(id, row)) return false;
    tools::CopyUtf8(row.DesignParValue, value);
    setRow(id, row);
    // Reads the row again to compare it with the default, so the new value has to be in the table
    // by now.
    takeEdited(id);
    return true;
}

int vamDesignSaveFile(const char* set, const char* extension) {
    if (!set || !*set || !extension || !*extension || !hasTab()) return 0;
    const std::string name = fileOf(set, extension);
    ToolFile_c* const file = OpenAttributeFile(name, "w");
    if (!file) return 0;
    // Without a code in the table the stored values are written instead. A line is the identifier,
    // a blank and the text, such as "48 0".
    for (const auto& [id, value] : codeInForce().empty() ? vamDesignParamStore()[extension] : userValues())
        tool_fwrite(std::to_string(id) + ' ' + value + '\n', file);
    return CloseAttributeFile(file, name, "w");
}

int vamDesignLoadFile(const char* dialog, const char* set, const char* extension) {
    // Runs before the arguments are tested, so the first values exist even after a call that
    // returns 0.
    resetEmptyStore();
    if (!dialog || !set || !extension) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    if (scope && !hasTab()) return 1;
    // Found before anything is cleared, so a missing file leaves the present values as they were.
    const std::string path = FindAttributeFileInFolders(fileOf(set, extension));
    if (path.empty()) return 0;
    // Decides where the file goes: into the rows if the dialog shows a code, otherwise into the
    // store.
    const bool isShown = scope && !codeInForce().empty();
    const int material = materialOf(extension);
    // Every row goes back to the code first, so parameters that the file doesn't mention keep no
    // value from before.
    if (isShown)
        forEachRow([&](int id, Row_t row) {
            tools::CopyUtf8(row.DesignParValue, defaultTextOf(material, id));
            row.DesignParUseDefault = 1;
            setRow(id, row);
        });
    else
        vamDesignParamStore()[extension].clear();
    for (const std::string& line : tool_read_lines(path)) {
        char* rest = nullptr;
        const long id = std::strtol(line.c_str(), &rest, 10);
        // In "48 0" the number ends at 2, where the blank is, and the value is what follows,
        // further blanks included. Lines without a leading number or without a blank are skipped.
        const size_t blank = line.find(' ', static_cast<size_t>(rest - line.c_str()));
        if (rest == line.c_str() || blank == line.npos) continue;
        if (isShown)
            setValue(static_cast<int>(id), line.substr(blank + 1));
        else
            vamDesignParamStore()[extension].push_back({static_cast<int>(id), line.substr(blank + 1)});
    }
    return 1;
}

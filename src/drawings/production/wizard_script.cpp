/*
 * Reads the wizard language and carries out its statements. DrawingWizardDispatch makes one pass:
 * it resets the shared state, and Pass_c then takes words from WizardReader_c and calls the method
 * that belongs to each, which reads its own arguments from the same reader. The setting statements
 * act in the check as well as in the real pass, so that later statements are judged by what came
 * before. What they set waits in the shared state, or in the lists for the next drawings, until
 * create_drawings uses it. Drawings are made in the real pass alone, so a script has to be checked
 * first with the same WizardPass_s.
 */
#include "drawings/production/wizard_script.h"

#include <algorithm>
#include <cctype>
#include <cstdarg>
#include <functional>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/production/classifier_use.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/setting_scope.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "view/selection/filters/filter_classes.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// One row for each name that set_drawing_type accepts. An empty mode marks the types that are no
// multi-drawings, and much of the code below asks just that.
struct Type_s {
    const char* name;
    WizardType_e type;
    const char *dialog, *mode;  // of its properties; of multi-drawings
};
constexpr Type_s types[] = {{"assembly", WIZARD_ASSEMBLY, "adraw_dial", ""},
                            {"single", WIZARD_SINGLE, "wdraw_dial", ""},
                            {"multi_assembly", WIZARD_MULTI_ASSEMBLY, "mdraw_dial", "by_assemblies"},
                            {"multi_single", WIZARD_MULTI_SINGLE, "mdraw_dial", "by_parts"},
                            {"multi_assembly_with_layout", WIZARD_MULTI_ASSEMBLY_LAYOUT, "mdraw_dial", "by_assemblies_use_layout"},
                            {"multi_single_with_layout", WIZARD_MULTI_SINGLE_LAYOUT, "mdraw_dial", "by_parts_use_layout"},
                            {"cast_unit", WIZARD_CAST_UNIT, "cudraw_dial", ""}};

struct ObjectType_s {
    const char* name;
    int code;  // of the drawing library
};
constexpr ObjectType_s objectTypes[] = {
    {"Part", 3},         {"NeighborPart", 4}, {"Rebar", 5},     {"PartMark", 6},  {"Dimensioning", 11},    {"Weld", 13},
    {"SurfaceMark", 17}, {"RebarMark", 8},    {"JointMark", 9}, {"BoltMark", 10}, {"NeighborPartMark", 7}, {"Bolt", 12},
    {"WeldObject", 16},  {"Surface", 18}};

// Ties a name in the script to a member of the cloning options. canCreate tells whether the value
// "Create" is allowed beside "Ignore" and "Clone".
struct Option_s {
    const char* name;
    int DrawingCloningOptions::*option;
    bool canCreate;
};
constexpr Option_s cloningOptions[] = {{"Dimensions", &DrawingCloningOptions::dimensions, true},
                                       {"Texts", &DrawingCloningOptions::texts, false},
                                       {"Symbols", &DrawingCloningOptions::symbols, false},
                                       {"GraphicObjects", &DrawingCloningOptions::graphicObjects, false},
                                       {"ModelingWelds", &DrawingCloningOptions::modellingWelds, false},
                                       {"DrawingWelds", &DrawingCloningOptions::drawingWelds, false},
                                       {"RevisionMarks", &DrawingCloningOptions::revisionMarks, false},
                                       {"OtherMarks", &DrawingCloningOptions::otherMarks, true},
                                       {"TextFiles", &DrawingCloningOptions::textFiles, false},
                                       {"DWG_DXF", &DrawingCloningOptions::dwgFiles, false},
                                       {"HyperLinks", &DrawingCloningOptions::hyperlinks, false},
                                       {"LevelMarks", &DrawingCloningOptions::levelMarks, false}};

// Gives the first row of that name, or null. Callers name the row type themselves, because it
// can't be deduced from an array passed as a span.
template <class Row>
const Row* find(std::span<const Row> rows, const std::string& name, bool anyCase) {
    const auto found =
        std::ranges::find_if(rows, [&](const Row& row) { return anyCase ? tools::EqualIgnoringCase(row.name, name) : row.name == name; });
    return found == rows.end() ? nullptr : &*found;
}

// The options to begin with, for each pass and again after each create_drawings, so that what was
// set for one creation doesn't reach the next.
DrawingCloningOptions newCloningOptions() {
    DrawingCloningOptions options;
    options.source = 2;
    return options;
}

struct State_s {  // what the statements have set; one wizard runs at a time
    const Type_s* type = nullptr;
    // Indexed by WizardType_e, so WIZARD_CAST_UNIT must stay the last value there, or the array
    // gets too short.
    std::vector<grSettingName_t> sets[WIZARD_CAST_UNIT + 1];  // by type, see setsOf; an empty name: as applied last
    std::unique_ptr<selSelectFilter_c> filter;
    std::string templateFolder, templateDrawing;
    DrawingCloningOptions cloning = newCloningOptions();
} state;

// The four multi types share one list. For multi_single_with_layout the index is
// WIZARD_MULTI_ASSEMBLY, so a change between multi types keeps the attributes that were set.
std::vector<grSettingName_t>& setsOf(const Type_s& type) { return state.sets[*type.mode ? WIZARD_MULTI_ASSEMBLY : type.type]; }

class Pass_c {
public:
    Pass_c(std::string_view script, WizardLog_c& log, WizardPass_s& pass) : reader(script, log), log(log), pass(pass) {}

    // Takes statements until the script ends, one fails or the user cancels. The reader gives
    // false at the end as well as for text it can't read, so IsBroken decides at last which it
    // was.
    bool Run() {
        int done = 0;
        for (WizardToken_s word; reader.WizardReadToken(word);) {
            if (!RunStatement(word)) return false;
            ++done;
            if (pass.isCheck) {
                pass.statements = done;
                continue;
            }
            // Progress in percent by statements, not drawings: after the third of four it stands
            // at 75. The lower bound of 1 avoids a division by zero when no check has counted
            // them.
            cncl_set_progress_pos(1, done * 100 / std::max(pass.statements, 1));
            // Cancelling is no failure, hence true. It is asked here between statements; the
            // creation of drawings for several attribute sets has a flag of its own.
            if (cncl_cancel_pressed()) return true;
        }
        return !reader.IsBroken();
    }

private:
    using Statement_t = bool (Pass_c::*)();

    // Looks the word up with its case, and wants an opening bracket right behind it. The method
    // found then reads on up to the closing bracket, which leaves the reader at the next
    // statement.
    bool RunStatement(const WizardToken_s& word) {
        constexpr std::pair<std::string_view, Statement_t> statements[] = {
            {"create_drawings", &Pass_c::CreateDrawings},
            {"set_drawing_type", &Pass_c::SetDrawingType},
            {"set_drawing_attributes", &Pass_c::SetDrawingAttributes},
            {"set_filter", &Pass_c::SetFilter},
            {"set_template_drawing", &Pass_c::SetTemplateDrawing},
            {"set_cloning_option", &Pass_c::SetCloningOption},
            {"set_classifier", &Pass_c::SetClassifier},
            {"enable_default_classifiers", &Pass_c::EnableDefaultClassifiers},
            {"disable_default_classifiers", &Pass_c::DisableDefaultClassifiers}};
        const auto found = std::ranges::find(statements, word.text, &std::pair<std::string_view, Statement_t>::first);
        if (found == std::end(statements)) return Fail("Unknown key word '%s'\n", word.text);
        if (word.delimiter != '(') return Refuse({"", word.delimiter});
        return (this->*found->second)();
    }

    // --- Arguments

    bool Fail(const char* format, const std::string& name) {
        log.Write(format, name.c_str());
        return false;
    }
    bool Refuse(const WizardToken_s& token) {
        log.Write("Illegal syntax '%s %s'\n", token.text.c_str(), std::string(1, token.delimiter).c_str());
        return false;
    }
    // For places where a token has to follow. The reader has already logged text it couldn't read,
    // so a message is added only for a plain end of the script.
    bool Read(WizardToken_s& token) {
        if (reader.WizardReadToken(token)) return true;
        if (!reader.IsBroken()) log.Write("Unexpected end of file\n");
        return false;
    }
    // Reads one argument and insists on what ends it. An empty argument passes here, so statements
    // that can't do with one must ask themselves.
    bool Read(std::string& argument, char delimiter) {
        WizardToken_s token;
        if (!Read(token)) return false;
        argument = token.text;
        return token.delimiter == delimiter || Refuse(token);
    }

    // --- Statements

    bool SetDrawingType() {
        std::string name;
        if (!Read(name, ')')) return false;
        const Type_s* type = find<Type_s>(types, name, false);
        if (!type) return Fail("Unknown drawing type '%s'\n", name);
        // Set in the check too, since set_drawing_attributes and create_drawings fail without a
        // type. A later script without this statement goes on with the type of the last one.
        state.type = type;
        log.Write("set_drawing_type(%s)\n", name.c_str());
        return true;
    }

    bool SetDrawingAttributes() {
        std::vector<std::string> names;
        WizardToken_s token;
        do {
            if (!Read(token)) return false;
            names.push_back(token.text);
            // A multi type takes a single name: with multi_single, ("A", "B") is refused at the
            // comma. Without a type the comma passes, and the missing type is reported below.
            if (token.delimiter != ')' && (token.delimiter != ',' || (state.type && *state.type->mode))) return Refuse(token);
        } while (token.delimiter != ')');

        std::string all;
        for (const std::string& name : names) all += (all.empty() ? "" : ", ") + name;
        log.Write("set_drawing_attributes(%s)\n", all.c_str());
        if (!state.type) {
            log.Write("Illegal drawing type\n");
            return false;
        }
        // Attributes and a template exclude each other in create_drawings, and a template would
        // win. So naming attributes drops a template that was set earlier.
        state.templateFolder.clear();
        state.templateDrawing.clear();
        std::vector<grSettingName_t>& sets = setsOf(*state.type);
        sets.clear();
        // Unknown names are logged and left out. With ("standard", "Sheet 9") and no "Sheet 9",
        // the script goes on with "standard"; it fails when no name is left.
        for (const std::string& name : names)
            if (grIsSetting(state.type->dialog, name))
                sets.push_back(name);
            else
                log.Write("drawing attributes '%s' not found\n", name.c_str());
        return !sets.empty();
    }

    bool SetFilter() {
        std::string name;
        if (!Read(name, ')')) return false;
        state.filter = std::make_unique<selSelectFilter_c>();
        if (!state.filter->LoadByName(name)) {
            // A filter that didn't load must not stay, as CreateDrawings uses whatever filter it
            // finds here.
            state.filter.reset();
            return Fail("set_filter: filter not found '%s'\n", name);
        }
        log.Write("set_filter(%s)\n", name.c_str());
        return true;
    }

    bool SetTemplateDrawing() {
        std::string folder, drawing;
        if (!Read(folder, ':') || !Read(drawing, ')')) return false;
        // These stay for each create_drawings that follows, until set_drawing_attributes clears
        // them.
        state.templateFolder = folder;
        state.templateDrawing = drawing;
        log.Write("set_template_drawing(\"%s\" : \"%s\")\n", folder.c_str(), drawing.c_str());
        return true;
    }

    bool SetCloningOption() {
        std::string name, value;
        if (!Read(name, ':') || !Read(value, ')')) return false;
        log.Write("set_cloning_option(\"%s\" : \"%s\")\n", name.c_str(), value.c_str());
        const auto tell = [&] { log.Write("Illegal cloning option value %s for option %s\n", value.c_str(), name.c_str()); };
        const Option_s* option = find<Option_s>(cloningOptions, name, true);
        if (!option) {  // of another release: nothing that could be lost
            tell();
            return true;
        }
        constexpr const char* values[] = {"Ignore", "Clone", "Create"};
        // The position in the list is the value stored: 0, 1 or 2. "Dimensions" with "create"
        // stores 2, while "Texts" with "Create" finds nothing among its two values and fails.
        for (int i = 0; i < (option->canCreate ? 3 : 2); ++i)
            if (tools::EqualIgnoringCase(values[i], value)) {
                state.cloning.*option->option = i;
                return true;
            }
        tell();
        return false;
    }

    bool SetClassifier() {
        std::string name, filter, settings;
        if (!Read(name, ',')) return false;
        // Looked up before the other arguments are read, so a wrong type gets its own message and
        // not one about syntax.
        const ObjectType_s* type = find<ObjectType_s>(objectTypes, name, true);
        if (!type) return Fail("Illegal classifier type: %s\n", name);
        if (!Read(filter, ',') || !Read(settings, ')')) return false;
        log.Write("set_classifier(%s, %s, %s)\n", name.c_str(), filter.c_str(), settings.c_str());
        if (filter.empty() || settings.empty()) return false;
        // Rows gather until the next create_drawings, which forgets them after use. The check adds
        // them as well, and drops them in the same way.
        gratAddRowForNextDrawings({type->code, filter, settings});
        return true;
    }

    bool EnableDefaultClassifiers() { return SetDefaultClassifiers(true); }
    bool DisableDefaultClassifiers() { return SetDefaultClassifiers(false); }
    bool SetDefaultClassifiers(bool areOn) {
        std::string nothing;
        // Whatever stands between the brackets is read and ignored. The switch holds for the rest
        // of the pass, and DrawingWizardDispatch then puts the earlier setting back.
        if (!Read(nothing, ')')) return false;
        plana().ExchangeDefaultClassifiers(areOn);
        return true;
    }

    // --- Drawings

    bool CreateDrawings() {
        std::string comment;
        if (!Read(comment, ')')) return false;
        log.Write("create_drawings(%s)\n", comment.c_str());
        // This and the type are tested in the check too, so such a script stops before it has made
        // anything.
        if (mopGetSelectedObjects().empty()) {
            log.Write("Nothing selected!\n");
            return false;
        }
        if (!state.type) {
            log.Write("Illegal drawing type\n");
            return false;
        }
        bool isDone = true;
        if (!pass.isCheck) {
            // Brings the selection back at the end of the block. The next create_drawings thus
            // filters the user's selection again, not what this filter left of it.
            const grSelectionScope_c selection;
            if (state.filter) SelectFiltered();
            int made = 0;
            const bool isCloned = !state.templateFolder.empty() || !state.templateDrawing.empty();
            // With a folder or a drawing as template, the result is that of the cloning. Otherwise
            // the first half is true and nothing is cloned.
            isDone = !isCloned || CloneFromWizardTemplate(state.templateFolder, state.templateDrawing, KindOfType(), state.cloning, made);
            if (!isCloned) made = *state.type->mode ? CreateMulti() : CreateForAttributeSets();
            log.Write("%d drawings created\n", made);
            pass.made += made;
        }
        // Classifier rows and cloning options hold for one create_drawings. The type, attributes,
        // filter and template last until a statement changes them or the pass is over.
        gratForgetRowsForNextDrawings();
        state.cloning = newCloningOptions();
        return isDone;
    }

    static void SelectFiltered() {  // what gets drawings: not an assembly whose main part passes, when they are of its single parts
        const bool unusedPass = optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER");
        // Has to be fetched before the selection is emptied, since it is derived from it.
        const Ids_t objects = gr_selected_for_drawings(KindOfType());
        selt_unselect_all();
        for (const int object : objects) {
            // Goes down from an assembly to its main part, and on while that is an assembly
            // itself. The filter judges the part at the end of this chain, but the object that
            // gets selected is the one it began with.
            int judged = object;
            while (models().dbGetObjectType(judged) == DB_ASSEMBLY && models().GetMainPart(judged)) judged = models().GetMainPart(judged);
            if (state.filter->PassesFilter(judged, unusedPass)) selt_select_object(SELT_ADD, object, 0, sel_get_object_select_type(object));
        }
    }

    // Goes by the name in the table: the three names with "single" in them are of single parts,
    // "cast_unit" has its own kind, and the others are of assemblies. A type must have been set.
    static int KindOfType() {
        const std::string_view name = state.type->name;
        return name.find("single") != name.npos ? drawings::KIND_SINGLE_PART
               : name == "cast_unit"            ? drawings::KIND_CAST_UNIT_ALONE
                                                : drawings::KIND_ASSEMBLY;
    }

    static int CreateForAttributeSets() {
        int made = 0;
        bool isCancelled = false;
        // Goes over the whole selection once for each attribute set, so two sets can give an
        // object two drawings. With an empty list nothing is made.
        for (const grSettingName_t& name : setsOf(*state.type)) {
            if (isCancelled) break;
            const grSettingScope_c setting(state.type->dialog, name);
            made += CreateDrawingsForObjects(gr_selected_for_drawings(KindOfType()), KindOfType(), isCancelled);
        }
        return made;
    }

    static int CreateMulti() {
        const auto first = [](const auto& sets) { return sets.empty() ? "" : sets.front(); };
        const bool isOfParts = KindOfType() == drawings::KIND_SINGLE_PART;
        const grSettingScope_c whole(state.type->dialog, first(setsOf(*state.type)));
        // Settings for what stands in the multi-drawing, besides those of the sheet itself. They
        // come from the list of the plain type, so a script can set attributes for single first
        // and then for multi_single, and both take effect. Both scopes must last until the drawing
        // is made.
        const grSettingScope_c each(isOfParts ? "wdraw_dial" : "adraw_dial",
                                    first(state.sets[isOfParts ? WIZARD_SINGLE : WIZARD_ASSEMBLY]));
        bool isCancelled = false;
        return gr_make_multi_drawing(state.type->mode, isCancelled);
    }

    WizardReader_c reader;
    WizardLog_c& log;
    WizardPass_s& pass;
};

}  // namespace

// --- The log

std::string WizardLogPath(const dia_auto_drawings_t& record) {
    return tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), record.log_file_name);
}

namespace {

std::string now() {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_current_date_string(options.GetBool("QZ_IMPERIAL_DATE")) + ' ' +
           tools::get_current_time_string(options.GetBool("QZ_IMPERIAL_TIME"));
}

}  // namespace

WizardLog_c::WizardLog_c(const dia_auto_drawings_t& record) {
    // Without a log, or without a name for it, file stays null, and Write then does nothing.
    // Callers can write without asking first.
    if (record.create_log != dia_auto_drawings_t::NO_LOG && *record.log_file_name)
        file = tool_fopen(WizardLogPath(record), record.create_log == dia_auto_drawings_t::APPEND ? "a" : "w");
    Write("Wizard log start %s\n", now().c_str());
}

WizardLog_c::~WizardLog_c() {
    Write("Wizard log end %s\n", now().c_str());
    tool_fclose(&file);
}

void WizardLog_c::Write(const char* format, ...) {
    if (!file) return;
    va_list arguments;
    va_start(arguments, format);
    tool_fwrite(tools::FormatTextVA(format, arguments), file);
    va_end(arguments);
}

// --- Tokens

bool WizardReader_c::Next(char& c) {  // comments are left out
    for (;;) {
        if (at >= script.size()) return false;
        c = script[at++];
        if (c != '/' || at >= script.size() || script[at] != '*') return true;
        const size_t end = script.find("*/", at + 1);
        if (end == script.npos) {
            at = script.size();
            // Moving to the end first makes further reads stop at once.
            return Break("Unexpected end of file");
        }
        at = end + 2;
    }
}

// Gives false, so that a caller can log and fail in one return.
bool WizardReader_c::Break(const std::string& message) {
    isBroken = true;
    log.Write("%s\n", message.c_str());
    return false;
}

// Collects characters until a delimiter ends the token. The text can be empty, as between the
// brackets of "()". A quoted name is ended by its closing quote, and the next character that is no
// blank becomes the delimiter.
bool WizardReader_c::WizardReadToken(WizardToken_s& token) {
    constexpr size_t longest = 254;
    token = {};
    bool isQuoted = false;
    for (char c = 0; Next(c);) {
        if (c == '"' && !isQuoted) {
            // A quote may open a token but not stand inside an unquoted one: ab"c is refused.
            if (!token.text.empty()) return Break("Illegal syntax '" + token.text + " \"'");
            isQuoted = true;
            continue;
        }
        if (c == '"') {
            // A quote inside quotes needs the next character to be understood. A second quote adds
            // one to the text, so "a ""b"" c" reads as a "b" c; anything else means the name has
            // ended.
            if (!Next(c)) break;
            if (c != '"') {
                while (c == ' ')
                    if (!Next(c)) return !isBroken && Break("Unexpected end of file");
                token.delimiter = c;
                return true;
            }
        } else if (!isQuoted && std::isspace(static_cast<unsigned char>(c))) {
            // Blanks are dropped even within a name, so Sheet 2 without quotes becomes Sheet2.
            continue;
        } else if (!isQuoted && std::string_view(",(){}:").find(c) != std::string_view::npos) {
            token.delimiter = c;
            return true;
        }
        token.text += c;
        if (token.text.size() > longest) return Break("Name too long '" + token.text + "'");
    }
    // The script ends, with a statement or in the middle of one.
    const bool isAnyLeft = isQuoted || std::ranges::any_of(token.text, [](unsigned char c) { return std::isalnum(c); });
    // Behind the last statement, stray signs such as a semicolon are ignored, but a letter, a
    // digit or an open quote is a statement cut short. An end with nothing left isn't logged here,
    // and Read reports it when an argument was expected.
    return !isBroken && isAnyLeft && Break("Unexpected end of file");
}

// --- A pass

bool DrawingWizardDispatch(std::string_view script, WizardLog_c& log, WizardPass_s& pass) {
    // What the check, or an earlier run, has come to at its end is no beginning. Only the type lasts.
    for (std::vector<grSettingName_t>& sets : state.sets) sets.assign(1, "");
    // Cast units begin without any set, unlike the other types, which begin with the settings
    // applied last. Without set_drawing_attributes they get no drawings, unless from a template.
    state.sets[WIZARD_CAST_UNIT].clear();
    state.templateFolder.clear();
    state.templateDrawing.clear();
    // The setting is learned by exchanging it, so it is put back at once.
    const bool hadDefaults = plana().ExchangeDefaultClassifiers(false);
    plana().ExchangeDefaultClassifiers(hadDefaults);
    const int mode = pass.isCheck ? 0 : plana().ExchangeCreationMode(1);
    if (!pass.isCheck) cncl_display_cancel_dialog(1, "albl_Press_button_to_cancel_drawing_creation_");
    const bool isDone = Pass_c(script, log, pass).Run();
    // Reached after a failure or a cancel as well, since Run reports both by its result.
    if (!pass.isCheck) {
        cncl_delete_cancel_dialog();
        plana().ExchangeCreationMode(mode);
    }
    // Rows can be left when the script ended before a create_drawings took them. They must not get
    // into drawings made later by other means.
    gratForgetRowsForNextDrawings();
    plana().ExchangeDefaultClassifiers(hadDefaults);
    state.cloning = newCloningOptions();
    state.filter.reset();
    return isDone;
}

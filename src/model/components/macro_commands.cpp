/*
 * Starts and inserts components that are addressed by number or by name, and measures and draws
 * for them. A command clears the shared input buffer and sets up an input definition; later the
 * insert functions hand the picked input and the values of the current dialog to the model. The
 * numbered and plug-in inserts meet in macroInsertComponent, which notes what it is inserting, so
 * that macroIsBeingInserted can tell a new component from one that only runs again. Custom parts
 * are read in another database and given back in their own axes.
 */
#include "model/components/macro_commands.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_dispatch.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/component_commands.h"
#include "model/components/component_input.h"
#include "model/components/dialog_values.h"
#include "model/components/macro_input.h"
#include "model/lifecycle/warnings.h"
#include "view/dgl/temporary_graphics.h"
#include "view/manipulation/notices.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

namespace {

// Set by macroInsertComponent for the length of one insert; macroIsBeingInserted fills in the
// component, which is 0 until a match is found.
struct {
    int number = 0, component = 0;  // the first one of this number that runs
} inserted;

constexpr std::string_view prefix = "PLUGIN_";

// Cuts out the first occurrence wherever it stands, so "aPLUGIN_b" becomes "ab". That agrees with
// macroIsPluginCommand, which looks for the prefix anywhere in the name too.
std::string withoutPrefix(const std::string& name) {
    const size_t at = name.find(prefix);
    return at == std::string::npos ? name : name.substr(0, at) + name.substr(at + prefix.size());
}

// "12", "S12"; false: it is neither.
bool numberOf(const std::string& name, int& number) {
    // A lone "S" is too short for this branch and fails the digit test below.
    if (name.size() > 1 && name[0] == 'S') {
        number = 1000000 + std::atoi(name.c_str() + 1);
        return true;
    }
    // The number of leading characters to pass over, 0 or 1: "-5" gives -5, while "" and "-" have
    // no digit left and are refused. The unsigned char is needed because std::isdigit is undefined
    // for negative values.
    const size_t sign = name.starts_with('-') || name.starts_with('+');
    if (name.size() == sign || !std::all_of(name.begin() + sign, name.end(), [](unsigned char c) { return std::isdigit(c); })) return false;
    number = std::atoi(name.c_str());
    return true;
}

// Drops the input definition too, so that none from an earlier command stays current after the
// failure.
int tellNotFound() {
    macroInputDefDrop();
    cmdShowWarning("albl_Macro_not_found", diaGetLabelText("albl_System_not_able_to_locate_macro"));
    return 0;
}

// A known plug-in gets its input defined here and is inserted once that has been picked. Any other
// name must have a dialog whose first class can be selected, and is then started at once.
int runPluginCommand(const std::string& name) {
    macroInputDefDrop();
    if (IsPluginName(name)) {
        dia_set_object_dialog_class("macro", -1);
        dia_set_current_user_joint_name(name.c_str());
        return macroInputDefFromPlugin(name);
    }
    if (!jointSelectDialogClass(jointDialogOfName(name), 1)) return tellNotFound();
    macroStartPluginWithInput(name.c_str(), true);
    return 1;  // it asks for its input itself
}

bool collectPluginAttributes(const std::string& dialog, const std::string& plugin, model::PluginArguments_s& arguments) {
    macroParamList_t& values = macroParamListFree();
    std::string ownDialog;
    // Without readable dialog values the start may still go on with no arguments, provided the
    // plug-in's record names a dialog. With values, the first one that can't be converted ends the
    // copying and makes the answer false.
    if (!jointReadDialogValues(dialog, values)) return GetPluginRecordName(plugin, ownDialog) && !ownDialog.empty();
    return std::ranges::all_of(values.entries, [&](const macroParam_t& value) { return models().ToPluginArgument(value, arguments); });
}

bool is3dView() {
    switch (applGetViewType(wrld_get_current_world())) {
        case 1: return true;
        case 0: logPrintf(1, "Drawing temporary graphics in Grafo views is not supported.\n"); return false;
        default: logPrintf(1, "Internal error: Unknown view type.\n"); return false;
    }
}

// Members are set up in the order they stand: first the database is switched, then the global
// system begins. At the end the destructor's body puts the database back before that system ends.
struct LibraryScope_s {  // definitions lie in a database of their own
    int before = models().SetCurrentDatabase(2);
    geometry::SystemScope global{{}};
    ~LibraryScope_s() { models().SetCurrentDatabase(before); }
};

// The x axis runs from the origin to the second point; y is what remains of the way to the third
// after its share along x is taken off. With x = (1, 0, 0) and toPlane = (3, 4, 0) the share is 3,
// the rest (0, 4, 0), and y = (0, 1, 0). If no y remains, as with three points in a line, the
// default transformation is returned, as for an unreadable record.
geoTransformation_t systemOf(int definition) {
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(definition, DB_MACRO, record)) return {};
    const auto& [origin, xPoint, planePoint] = record.frame;
    const Vector_c x = geometry::Normalised(xPoint - origin), toPlane = planePoint - origin;
    const Vector_c y = geometry::Normalised(toPlane - x * geometry::Dot(toPlane, x));
    return geometry::Length(y) > 0 ? geometry::CoordinateSystem(origin, x, y) : geoTransformation_t();
}

void addEdges(int component, std::vector<model::Segment_s>& edges, int depth) {
    // The definition itself is at depth 0. Anything nested below depth 20 is left out without a
    // message, which also ends the recursion if definitions should contain each other.
    if (depth > 20) return;  // as deep as definitions may use each other
    for (const int member : models().GetChildren(component)) {
        const int type = models().dbGetObjectType(member);
        if (type == DB_MACRO) {
            addEdges(member, edges, depth + 1);
        } else if (type != DB_ANTIMATERIAL && type != DB_CUT && type != DB_WELD_CUT && type != DB_SCREW) {
            const std::vector<model::Segment_s> own = models().GetMemberEdges(member);
            edges.insert(edges.end(), own.begin(), own.end());
        }
    }
}

}  // namespace

int macroRunCommand(const char* name) {
    macroInputClear();
    const std::string wanted = name ? name : "";
    // Plug-ins are tried before numbers, so a plug-in called "12" would win over component 12.
    if (macroIsPluginCommand(wanted)) return runPluginCommand(withoutPrefix(wanted));
    int number = 0;
    if (!qzAssert(numberOf(wanted, number), "false")) return tellNotFound();
    if (macroInputDefFromComponentClass(number)) {
        dia_set_object_dialog_class("macro", number);
        return 1;
    }
    return tellNotFound();
}

// --- Inserting

int macroRunPluginOrMacro(macroInput_t& input, const char* name, macroParamList_t* values) {
    const jointDialogScope_c scope;
    const std::string wanted = name ? name : "";
    const macroInputDef_t* running = macroInputDefCurrent();
    int made = 0;
    // A plug-in goes in as number -1 with its name. Otherwise the running input definition decides
    // and the given name isn't used; with no definition, nothing is made.
    if (macroIsPluginCommand(wanted)) {
        const std::string plugin = withoutPrefix(wanted);
        jointSelectDialogClass(jointDialogOfName(plugin), 1);
        made = macroInsertComponent(-1, input, values, plugin, {});
    } else if (running && running->identifier) {
        // A negative identifier selects no dialog, so class flags and values come from the one
        // that is already current.
        if (running->identifier > 0) jointSelectDialogClass("macro", running->identifier);
        made = macroInsertComponent(running->identifier, input, values, {}, {});
    }
    if (!made) msgShowNumbered(msgNotCarriedOut, msgPrompt);
    models().EndInsert();
    return made;
}

int macroCreateCommonObject(int number, macroInput_t& input, macroParamList_t* values, const char* name) {
    const jointDialogScope_c scope;
    if (!jointSelectDialogClass("macro", number)) return 0;
    const int made = macroInsertComponent(number, input, values, {}, name ? name : "");
    models().EndInsert();
    return made;
}

int macroInsertComponent(int number, macroInput_t& input, macroParamList_t* values, const std::string& plugin, const std::string& name) {
    db_macro_c_tag component;
    component.joint_no = number;
    component.classFlags = od_get_class_flags(od_current_object_dialog()) | (plugin.empty() ? 0 : 0x400);
    component.name = (plugin.empty() ? name : plugin).substr(0, 81);
    macroParamList_t ofDialog;
    // The layers are added in turn and a name set again replaces its earlier value, so layer 3 has
    // the last word over 2 and 1.
    if (!values)
        for (const int layer : {1, 2, 3}) jointAddCurrentDialogValues(layer, ofDialog);
    // An insert can lead to another inside it, so the outer note is kept aside and put back
    // afterwards. The new note starts with component 0, which lets the first match claim it.
    const auto before = std::exchange(inserted, {.number = number});
    const int id = models().InsertMacro(component, input, values ? values : &ofDialog);
    inserted = before;
    return id;
}

bool macroIsBeingInserted(int component) {
    db_macro_c_tag record;
    // The first component asked about that has the noted number is taken for the new one. While 12
    // is being inserted, the first component 12 gets true here, and another 12 that runs again
    // because of it gets false.
    if (!inserted.component && models().ReadObjectRecord(component, DB_MACRO, record) && record.joint_no == inserted.number)
        inserted.component = component;
    return component && component == inserted.component;
}

int macroRunUserMacroWithPoints(const std::vector<Vector_c>& points) {
    macroParamList_t& values = macroParamListFree();
    const std::string name = dia_get_current_user_joint_name();
    if (name.empty() || points.empty()) return 0;
    // The answer is not needed: if the dialog can't be read, the list stays empty and the
    // component is inserted without values.
    jointReadDialogValues(macroIsPluginCommand(name) ? jointDialogOfName(withoutPrefix(name)) : name, values);
    return macroCreateUserMacroAtPoints(points, name, &values);
}

int macroCreateUserMacroAtPoints(const std::vector<Vector_c>& points, const std::string& name, const macroParamList_t* values) {
    if (name.empty() || points.empty() || jointRefuseEditedComponent(name)) return 0;
    db_macro_c_tag component;
    component.joint_no = -1;
    component.name = name;
    component.definition = models().FindDefinition(name, DB_MACRO);
    // A plug-in can do without a definition; for any other name a missing one means there is
    // nothing to insert.
    if (!component.definition && !IsPluginName(name)) return 0;
    component.points = points;
    return models().InsertMacro(component, {}, values);
}

// --- Plug-ins

bool macroIsPluginCommand(const std::string& name) { return name.find(prefix) != std::string::npos || IsPluginName(name); }

bool macroPluginIsContinuous(const char* plugin) {
    std::string dialog;
    return plugin && IsPluginName(plugin) && (GetPluginRecordFlag(plugin) || (GetPluginRecordName(plugin, dialog) && !dialog.empty()));
}

bool macroReadPluginValues(const std::string& plugin, model::PluginArguments_s& values) {
    std::string dialog;
    // The dialog named in the plug-in's record comes first; without one, the dialog is looked for
    // under the plug-in's own name.
    if (!GetPluginRecordName(plugin, dialog) || dialog.empty()) dialog = plugin;
    return collectPluginAttributes(dialog, plugin, values);
}

int macroStartPluginWithInput(const char* plugin, bool withInput) {
    const std::string name = plugin ? plugin : "";
    model::PluginArguments_s arguments;
    if (!macroReadPluginValues(name, arguments)) {
        cmdShowWarning("albl_Unable_to_start_plugin", diaGetLabelText("albl_Plugin_attributes_cannot_be_loaded_from_applied_values"));
        return 0;
    }
    // The model starts the plug-in only if this first way answers 0, and then only when the
    // plug-in manager is ready.
    if (dmStartPluginWithAttributes(-100000, name, arguments)) return 1;
    return pluginManagerReady() ? models().StartPlugin(name, arguments, withInput) : 0;
}

int macroRunPluginFromApi(const char* name) {
    if (!name || !macroRunPluginOrMacro(macroInputBuffer(), name, nullptr)) return 0;
    return GetPluginRecordFlag(withoutPrefix(name)) && models().CommitChanges();
}

bool macroIsPluginRunning() { return models().IsPluginRunning(); }

// --- Custom parts

bool macroGetCustomPartEdges(const std::string& name, std::vector<model::Segment_s>& edges) {
    const int definition = models().FindDefinition(name, DB_MACRO);
    if (!definition) return false;
    // The definition is looked up before the database is switched. Edges and frame must then be
    // read in the same global system, or toLocal wouldn't fit the edges.
    const LibraryScope_s scope;
    std::vector<model::Segment_s> found;
    addEdges(definition, found, 0);
    const geoTransformation_t system = systemOf(definition);
    // The edges are appended; what the caller's list already held stays in front.
    for (const auto& [a, b] : found)
        edges.push_back({geometry::TransformPoint(system.toLocal, a), geometry::TransformPoint(system.toLocal, b)});
    return true;
}

bool macroGetCustomPartExtrema(const std::string& name, Vector_c& min, Vector_c& max) {
    const int definition = models().FindDefinition(name, DB_MACRO);
    geometry::Extrema_c stored, box;
    if (!definition || !models().GetDefinitionExtrema(definition, stored)) return false;
    const LibraryScope_s scope;
    const geoTransformation_t system = systemOf(definition);
    // All eight corners are transformed, since in turned axes others than min and max can lie
    // outermost. For a unit square seen in axes turned by 45 degrees, (0, 0) and (1, 1) both get y
    // = 0, while (1, 0) and (0, 1) get -0.71 and 0.71.
    for (const double x : {stored.min.x, stored.max.x})
        for (const double y : {stored.min.y, stored.max.y})
            for (const double z : {stored.min.z, stored.max.z}) box.Add(geometry::TransformPoint(system.toLocal, {x, y, z}));
    min = box.min;
    max = box.max;
    return true;
}

// --- Temporary graphics

int macroDrawTemporaryGraphics(const std::vector<Vector_c>& line, int colour) {
    return is3dView() ? dglTemporaryAddPolyline(line, colour) : 0;
}

int macroDrawTemporaryGraphicsSized(const std::vector<Vector_c>& polygon, int colour, double size) {
    return is3dView() ? dglTemporaryAddPolygonSurface(polygon, colour, size) : 0;
}

int macroDrawTemporaryText(const Vector_c& at, const std::string& text, int colour) {
    return is3dView() ? dglTemporaryAddText(at, text, colour) : 0;
}

// Nodes and links that a user has made.

#include <string_view>
#include <utility>
#include <vector>

#include "analysis/dialogs/analysis_objects.h"
#include "analysis/dialogs/applied_dialog.h"
#include "analysis/dialogs/restraints.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "geometry/vector_math.h"
#include "view/selection/selection_table.h"

namespace {

// One list of members from which the record, the field table and the layout are expanded, so a row
// added here appears in all three. Members ending in _enable are the ticks; setEnables finds them
// by that ending.
#define NODE_MEMBERS(ROW)               \
    ROW(int, manual_support)            \
    ROW(double, support1_localx_x)      \
    ROW(double, support1_localx_y)      \
    ROW(double, support1_localx_z)      \
    ROW(double, support1_localy_x)      \
    ROW(double, support1_localy_y)      \
    ROW(double, support1_localy_z)      \
    AD_DIRECTIONS(ROW, int, type1)      \
    AD_DIRECTIONS(ROW, double, spring1) \
    ROW(int, manual_support_enable) ROW(int, support1_rotation_enable) AD_DIRECTIONS(ROW, int, type1_enable)
// Works as the list above. The three localy members hold one direction, and its z component is in
// localy_x_2.
#define LINK_MEMBERS(ROW)               \
    ROW(double, localy_x)               \
    ROW(double, localy_y)               \
    ROW(double, localy_x_2)             \
    ROW(int, optionmenu_user_releases)  \
    AD_DIRECTIONS(ROW, int, type1)      \
    AD_DIRECTIONS(ROW, double, spring1) \
    AD_DIRECTIONS(ROW, int, type2)      \
    AD_DIRECTIONS(ROW, double, spring2) \
    ROW(int, localy_direction_enable)   \
    ROW(int, user_releases_enable) AD_DIRECTIONS(ROW, int, type1_enable) AD_DIRECTIONS(ROW, int, type2_enable)

#define MEMBER(type, name) type name;
struct dia_analysis_node_dialog_t {
    char get_menu[81], saveas_file[81];
    NODE_MEMBERS(MEMBER)
};
struct dia_analysis_nodelink_dialog_t {
    char get_menu[81], saveas_file[81];
    LINK_MEMBERS(MEMBER)
};
#undef MEMBER

DA_RECORD(dia_analysis_node_dialog_t);
DA_RECORD(dia_analysis_nodelink_dialog_t);
// The member's name doubles as the name of the dialog field, so renaming a member also changes the
// field it is bound to. Record_t is whichever one the surrounding namespace declares, which lets
// both dialogs share these macros.
#define FIELD(type, name) DA_FIELD(Record_t, #name, name),
#define VALUE(type, name) GR_FIELD(Record_t, name),

namespace node {
using Record_t = dia_analysis_node_dialog_t;
constexpr da_field_t fields[] = {FIELD(char, get_menu) FIELD(char, saveas_file) NODE_MEMBERS(FIELD){}};
constexpr gr_resource_field_t layout[] = {VALUE(char, get_menu) VALUE(char, saveas_file) NODE_MEMBERS(VALUE)};
// The dialog edits shown; applied is the second record given to the base class. It begins with x
// as (1, 0, 0) and y as (0, 1, 0), because all zeros would describe no axes.
Record_t shown{}, applied = [] {
    Record_t record{};
    record.support1_localx_x = record.support1_localy_y = 1;
    return record;
}();
}  // namespace node
DA_DIALOG(analysis_node_dialog, node::fields);

namespace link {
using Record_t = dia_analysis_nodelink_dialog_t;
constexpr da_field_t fields[] = {FIELD(char, get_menu) FIELD(char, saveas_file) LINK_MEMBERS(FIELD){}};
constexpr gr_resource_field_t layout[] = {VALUE(char, get_menu) VALUE(char, saveas_file) LINK_MEMBERS(VALUE)};
Record_t shown{}, applied{};
}  // namespace link
DA_DIALOG(analysis_nodelink_dialog, link::fields);
#undef FIELD
#undef VALUE

constexpr char nodeDialog[] = "analysis_node_dialog", linkDialog[] = "analysis_nodelink_dialog";

int32_t integer(const char* field) {
    int32_t value = 0;
    diaGetFieldValue(field, &value);
    return value;
}

// Gives unit length, so (0, 300, 0) becomes (0, 1, 0). A vector of length 0.01 or less is returned
// unchanged, since a zero vector has no direction to scale.
Vector_c direction(const Vector_c& v) { return geometry::Length(v) > 0.01 ? geometry::Normalised(v) : v; }

// Sets every tick of the dialog to the same value, choosing the layout by the dialog's name. Any
// name other than the node dialog's is taken as the link dialog's.
void setEnables(const char* dialog, int on) {
    const auto& layout = std::string_view(dialog) == nodeDialog ? std::span<const gr_resource_field_t>(node::layout) : link::layout;
    for (const gr_resource_field_t& field : layout)
        if (field.name.ends_with("_enable")) diaSetFieldValue(std::string(field.name).c_str(), &on);
}

// Loaded values can change which fields apply, so the dialog is told to update. Failed loads and
// other dialogs are ignored.
void onLoadAll(const char* dialog, const char*, int result) {
    if (result && dialog && (std::string_view(dialog) == nodeDialog || std::string_view(dialog) == linkDialog))
        diaSendCommandToDialog(dialog, "update", nullptr);
}

// What both have in common: they edit objects of one class, each in turn.
template <class Object, class Record>
class ObjectDialog_c : public adAppliedDialog_c<Record> {
public:
    ObjectDialog_c(const DString_c& name, const DString_c& definition, Record& record, Record& applied, const char* extension)
        : adAppliedDialog_c<Record>(name, definition, record, applied, extension) {
        diaRegisterLoadAllCallback(onLoadAll);
    }
    ~ObjectDialog_c() override { diaUnregisterLoadAllCallback(onLoadAll); }
    // Applies the typed values to each selected object in turn. Ids up to 10 and objects of
    // another class are passed over, and a selection without a fitting object counts as success.
    bool CanModify() override {
        if (!diaGetFieldValues()) return false;
        const std::vector<da_field_t> kept = diaKeptFields(this->m_Name, this->m_DefinitionName);
        // Read below overwrites record with the object's values, so what the user typed is set
        // aside first.
        const Record typed = record;
        bool isDone = true;
        for (const int id : selt_get_selected_ids()) {
            Object object;
            if (id <= 10 || !object.Select(id)) continue;
            Read(object);
            // After the exchange own holds the object's values and record the typed ones; the next
            // line puts the object's values back into the kept fields. Each object thus keeps its
            // own values there instead of those of the object before it.
            const Record own = std::exchange(record, typed);
            diaPutOwnValues(kept, &record, &own);
            Write(object);
            // The first failure ends the loop. Objects handled before it have already been
            // modified.
            if (!(isDone = object.Modify())) break;
        }
        // Restores the typed values, so the record doesn't end up holding those of the last
        // object.
        record = typed;
        return isDone;
    }
    // Only fills the record and shows it; the object is not changed.
    bool GetFromObject(const int* id) override {
        Object object;
        if (!id || *id <= 10 || !object.Select(*id)) return false;
        Read(object);
        return this->ShowRecord();
    }

protected:
    using adAppliedDialog_c<Record>::record;
    void SetEnables(int on) override { setEnables(this->m_Name, on); }
    virtual void Read(const Object&) = 0;
    virtual void Write(Object&) = 0;
};

class diaAnalysisNode_ci : public ObjectDialog_c<coAnalysisNode_c, node::Record_t> {
public:
    diaAnalysisNode_ci(const DString_c& name, const DString_c& definition)
        : ObjectDialog_c(name, definition, node::shown, node::applied, ".adnode") {
        // Called here and not in the base class, because during the base constructor this override
        // can't be reached yet.
        Update();
    }

private:
    void Read(const coAnalysisNode_c& node) override {
        // The frame is three points: an origin and one point along each axis, so the directions
        // are differences. With the origin at (1000, 0, 0) and the second point at (1000, 500, 0),
        // x becomes (0, 1, 0). If there is no frame, the record keeps the axes it held.
        if (Vector_c p[3]; node.GetFrame(p)) {
            const Vector_c x = direction(p[1] - p[0]), y = direction(p[2] - p[0]);
            record.support1_localx_x = x.x;
            record.support1_localx_y = x.y;
            record.support1_localx_z = x.z;
            record.support1_localy_x = y.x;
            record.support1_localy_y = y.y;
            record.support1_localy_z = y.z;
        }
        Restraint_s support;
        node.GetSupport(support);
        adReadRestraint(support, AD_RESTRAINT_FIELDS(record, 1));
        record.manual_support = node.IsSupported();
    }
    void Write(coAnalysisNode_c& node) override {
        // Comes before the test below, so a node that gains its support here also receives axes
        // and restraint, and one that loses it receives neither.
        if (record.manual_support_enable) node.SetSupported(record.manual_support != 0);
        if (!node.IsSupported()) return;
        if (record.support1_rotation_enable)
            node.SetFrame({{},
                           {record.support1_localx_x, record.support1_localx_y, record.support1_localx_z},
                           {record.support1_localy_x, record.support1_localy_y, record.support1_localy_z}});
        Restraint_s support;
        // Starts from the node's present support, which adWriteRestraint then changes; it is
        // stored only if that call returns true.
        node.GetSupport(support);
        if (adWriteRestraint(AD_RESTRAINT_FIELDS(record, 1), true, support)) node.SetSupport(support);
    }
    void Update() override {
        // Asks the field and not the record, since the user may have changed it without
        // confirming.
        const bool isSupported = integer("manual_support") != 0;
        adUpdateRestraintFields("1", true, isSupported);
        for (const char* field : {"optionmenu_rotated1", "pb_set_support1_rotation"})
            diaSetFieldAttributeFlag(field, diaFieldSensitive, isSupported);
        adUpdateRotatedOption("1");
    }
};

class diaAnalysisNodeLink_ci : public ObjectDialog_c<coAnalysisNodeLink_c, link::Record_t> {
public:
    diaAnalysisNodeLink_ci(const DString_c& name, const DString_c& definition)
        : ObjectDialog_c(name, definition, link::shown, link::applied, ".adlink") {
        Update();
    }

private:
    // Reads the local y direction and the releases of both ends; end 1 goes to the members
    // numbered 1 and end 2 to those numbered 2.
    void Read(const coAnalysisNodeLink_c& link) override {
        Vector_c y;
        link.GetLocalY(y);
        y = direction(y);
        record.localy_x = y.x;
        record.localy_y = y.y;
        record.localy_x_2 = y.z;
        Restraint_s a, b;
        bool isUsers = false;
        link.GetReleases(a, b, isUsers);
        adReadRestraint(a, AD_RESTRAINT_FIELDS(record, 1));
        adReadRestraint(b, AD_RESTRAINT_FIELDS(record, 2));
        record.optionmenu_user_releases = isUsers;
    }
    void Write(coAnalysisNodeLink_c& link) override {
        Restraint_s a, b;
        bool isUsers = false;
        // Fetches the present releases first, because SetReleases takes both ends and the flag
        // together. What isn't ticked or written over is handed back as it was.
        link.GetReleases(a, b, isUsers);
        if (record.user_releases_enable) isUsers = record.optionmenu_user_releases != 0;
        // The typed releases count only if the link uses the user's own, whether that was just
        // chosen or already so.
        if (isUsers) {
            adWriteRestraint(AD_RESTRAINT_FIELDS(record, 1), true, a);
            adWriteRestraint(AD_RESTRAINT_FIELDS(record, 2), true, b);
        }
        link.SetReleases(a, b, isUsers);
        if (record.localy_direction_enable) link.SetLocalY({record.localy_x, record.localy_y, record.localy_x_2});
    }
    // Both ends follow the one menu of user releases. Besides the fields of each restraint, the
    // ticks of its types become insensitive; their names are put together from the direction,
    // "_type", the end and "_enable".
    void Update() override {
        for (const char* end : {"1", "2"}) {
            const bool isUsers = integer("optionmenu_user_releases") != 0;
            adUpdateRestraintFields(end, false, isUsers);
            for (const char* each : adDirections)
                diaSetFieldAttributeFlag(each + ("_type" + std::string(end) + "_enable"), diaFieldSensitive, isUsers);
        }
    }
};

// --- Events

int onChange(const char* dialog, const char* field, const char* enable) {  // of both dialogs
    const diaCurrentDialogScope_c scope{dialog};
    // A null field becomes an empty name, which matches none of the cases below.
    const std::string_view name = field ? field : "";
    if (!scope) return 0;
    const bool isOfAxes = name == "pb_set_support1_rotation" || name == "optionmenu_rotated1";
    diaEnableOnCB(dialog, isOfAxes ? nullptr : field, enable);
    if (name.starts_with("restraint_combination")) {
        bool isSupport = false;
        // The last character of the field's name is the end: restraint_combination2 changes the
        // restraint of end 2. The name can't be empty here, as it has matched the prefix.
        adTakeRestraintCombination(std::string(name.substr(name.size() - 1)), integer(field), isSupport);
    }
    if (name == "pb_set_support1_rotation") adSupportAxesFromPlane("1");
    // This menu has its own handler and leaves without the general update, unlike the button for
    // picking the axes, which goes on to it.
    if (name == "optionmenu_rotated1") {
        adSupportRotationChanged("1");
        return 0;
    }
    diaSendCommandToDialog(dialog, "update", nullptr);
    return 0;
}

// The dialog is shown before the id is sent, as the command needs an open dialog to receive it.
// The address is that of a local parameter and is valid only during the call.
bool show(const char* dialog, int id) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialogByName(dialog) && manager->SendCommandData(dialog, "COMMAND_GET", &id);
}

}  // namespace

DIA_FACTORY(diaAnalysisNode_ci);
DIA_FACTORY(diaAnalysisNodeLink_ci);
DA_CALLBACK_AS(diaAnalysisNodeVCB, onChange);
DA_CALLBACK_AS(diaAnalysisNodeLinkVCB, onChange);

bool diaShowAnalysisNodeDialogFor(int node) { return show(nodeDialog, node); }
bool diaShowAnalysisNodeLinkDialogFor(int link) { return show(linkDialog, link); }

gr_resource_t adNodeLayout() { return {"dia_analysis_node_dialog_t", node::layout}; }
gr_resource_t adNodeLinkLayout() { return {"dia_analysis_nodelink_dialog_t", link::layout}; }

// Returns the record that the open dialog edits, as an untyped pointer; it must be read with the
// layout of the same dialog. Any other name gives null.
void* adObjectDialogRecord(std::string_view dialog) {
    return dialog == nodeDialog ? static_cast<void*>(&node::shown) : dialog == linkDialog ? &link::shown : nullptr;
}

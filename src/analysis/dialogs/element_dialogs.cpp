// Single nodes and edges of the parts of the active analysis model.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "analysis/dialogs/analysis_objects.h"
#include "analysis/dialogs/applied_dialog.h"
#include "analysis/dialogs/restraints.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "geometry/vector_math.h"
#include "view/selection/operation_lists.h"

namespace {

// The values are compared with the kind that GetElement reports for a picked element, so they have
// to agree with it.
enum Kind_e { BAR_NODE = 1, AREA_NODE, AREA_EDGE };
constexpr int typed = 7;  // of offsets: the user gives all three directions

// Each list is expanded twice, with MEMBER into the members of a record and with FIELD into the
// descriptions of its dialog fields. A value added here reaches both, which keeps them in step.
#define OFFSET_MEMBERS(ROW) ROW(int, offset_type) ROW(double, offset_x) ROW(double, offset_y) ROW(double, offset_z)
#define SUPPORT_MEMBERS(ROW) AD_DIRECTIONS(ROW, int, type1) AD_DIRECTIONS(ROW, double, spring1)
#define OFFSET_ENABLES(ROW) ROW(int, offset_type_enable) ROW(int, offset_enable)

#define MEMBER(type, name) type name;
struct dia_analysis_bar_node_dialog_t {
    char get_menu[81], saveas_file[81];
    OFFSET_MEMBERS(MEMBER) OFFSET_ENABLES(MEMBER)
};
struct dia_analysis_area_node_dialog_t {  // alike, but with values of its own
    char get_menu[81], saveas_file[81];
    OFFSET_MEMBERS(MEMBER) OFFSET_ENABLES(MEMBER)
};
struct dia_analysis_area_edge_dialog_t {
    char get_menu[81], saveas_file[81];
    OFFSET_MEMBERS(MEMBER) SUPPORT_MEMBERS(MEMBER) OFFSET_ENABLES(MEMBER) AD_DIRECTIONS(MEMBER, int, type1_enable)
};
#undef MEMBER

DA_RECORD(dia_analysis_bar_node_dialog_t);
DA_RECORD(dia_analysis_area_node_dialog_t);
DA_RECORD(dia_analysis_area_edge_dialog_t);
// Record_t is whatever the surrounding namespace names so, which lets the same lists describe
// different records. The comma at the end is part of the macro, therefore the tables below have
// none before their closing {}.
#define FIELD(type, name) DA_FIELD(Record_t, #name, name),
namespace point {
using Record_t = dia_analysis_bar_node_dialog_t;
constexpr da_field_t fields[] = {FIELD(char, get_menu) FIELD(char, saveas_file) OFFSET_MEMBERS(FIELD) OFFSET_ENABLES(FIELD){}};
}  // namespace point
namespace edge {
using Record_t = dia_analysis_area_edge_dialog_t;
constexpr da_field_t fields[] = {FIELD(char, get_menu) FIELD(char, saveas_file) OFFSET_MEMBERS(FIELD) SUPPORT_MEMBERS(FIELD)
                                     OFFSET_ENABLES(FIELD) AD_DIRECTIONS(FIELD, int, type1_enable){}};
}  // namespace edge
#undef FIELD
DA_DIALOG(dia_analysis_bar_node_dialog, point::fields);
// This dialog uses the table made for the bar node record. That works as long as both records have
// the same members in the same order, and so the same offsets.
DA_DIALOG(dia_analysis_area_node_dialog, point::fields);
DA_DIALOG(dia_analysis_area_edge_dialog, edge::fields);

// For a node, i is its number or that of the corner and j has no meaning; for an edge, i is the
// contour and j the edge.
struct Element_s {  // of a physical part
    int part = 0, i = 0, j = 0;
};

// The selected ones of a kind, as picked on their analysis parts
std::vector<Element_s> selected(int kind) {
    std::vector<Element_s> elements;
    for (const auto& [id, sub, type] : sel_get_selected_rows()) {
        Element_s element;
        coAnalysisPart_c part;
        // The last condition assigns on purpose: it stores the physical part and drops the element
        // if there is none. Rows that are no analysis parts, or elements of another kind, are left
        // out as well.
        if (int found = 0; models().GetObjectType(id) == DB_ANALYSIS_PART && part.Select(id) &&
                           part.GetElement(sub, found, element.i, element.j) && found == kind && (element.part = part.GetPartId()))
            elements.push_back(element);
    }
    return elements;
}

// Common part of the three dialogs. Show fills the record through Read and remembers the offset it
// displayed; CanModify reads the fields and passes each selected element to Write, which decides
// by the enable flags and that remembered offset what to change.
template <class Record>
class ElementDialog_c : public adAppliedDialog_c<Record> {
public:
    ElementDialog_c(const DString_c& name, const DString_c& definition, int kind, const char* extension)
        : adAppliedDialog_c<Record>(name, definition, shown, applied, extension), kind(kind) {}
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        Element_s element;
        // The count that sscanf returns must match exactly: "12 3" is node 3 of part 12, "12 0 3"
        // is edge 3 of contour 0. A node dialog refuses three numbers, an edge dialog two.
        const int wanted = kind == AREA_EDGE ? 3 : 2;
        if (command == "COMMAND_GET" && std::sscanf(value, "%d %d %d", &element.part, &element.i, &element.j) == wanted) Show(element);
        return false;
    }
    // The writing itself happens here, not just the check. It fails without a model or if the
    // fields can't be read; an empty selection is no failure.
    bool CanModify() override {
        analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
        if (!model || !diaGetFieldValues()) return false;
        Ids_t changed;
        // Write must stand before the test for duplicates: the second node of a part has to be
        // written although the part is already noted. Each changed part is then updated once.
        for (const Element_s& element : selected(kind))
            if (Write(*model, element) && !std::ranges::count(changed, element.part)) changed.push_back(element.part);
        if (!changed.empty()) {
            model->UpdateParts(changed);
            models().CommitChanges();
        }
        // Reads the stored values back. With one selected element this also renews the offset that
        // later changes are measured against.
        Get();
        return true;
    }
    bool Get() override {  // one at a time
        const std::vector<Element_s> elements = selected(kind);
        return elements.size() == 1 && Show(elements.front());
    }

protected:
    using adAppliedDialog_c<Record>::record;
    virtual void Read(analysis::AnalysisModel_i&, const Element_s&) = 0;
    virtual bool Write(analysis::AnalysisModel_i&, const Element_s&) = 0;  // whether something has changed
    // The three directions can be edited just for the type in which the user gives them.
    void Update() override {
        int32_t type = 0;
        diaGetFieldValue("offset_type", &type);
        for (const char* field : {"offset_x", "offset_y", "offset_z", "offset_enable"})
            diaSetFieldAttributeFlag(field, diaFieldSensitive, type == typed);
    }
    void SetEnables(int on) override {
        for (const char* field : {"offset_type_enable", "offset_enable"}) diaSetFieldValue(field, &on);
    }
    bool Show(const Element_s& element) {
        analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
        if (!model) return false;
        Read(*model, element);
        // Must follow Read, which puts the offset of this element into the record. OffsetFor
        // compares with it to learn which directions the user has changed.
        shownOffset = Offset();
        this->ShowRecord();
        diaNoteShownObject(diaNextObject);  // Modify gives the selected ones what is changed from now on
        return true;
    }
    void SetOffset(int type, const Vector_c& offset) {
        record.offset_type = type;
        record.offset_x = offset.x;
        record.offset_y = offset.y;
        record.offset_z = offset.z;
    }
    Vector_c Offset() const { return {record.offset_x, record.offset_y, record.offset_z}; }
    Vector_c OffsetFor(Vector_c own) const {  // one of several elements keeps it in the directions that were not changed
        const Vector_c typed = Offset();
        // If no direction was changed, the whole offset is given to the element, so that the
        // displayed one can be copied to others. The same holds if no element has been shown yet.
        if (!shownOffset || geometry::Length(typed - *shownOffset) < noise) return typed;
        // With (10, 0, 0) shown and (10, 0, 5) in the fields, an element that has (3, 4, 0) gets
        // (3, 4, 5): x and y were not touched.
        for (double Vector_c::*axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            if (std::abs(typed.*axis - *shownOffset.*axis) >= noise) own.*axis = typed.*axis;
        return own;
    }

    // Smaller differences count as unchanged.
    static constexpr double noise = 1e-6;
    // One pair for each record type, which is why the two node dialogs need separate records: with
    // a common one they would share their values.
    static inline Record shown{}, applied{};
    std::optional<Vector_c> shownOffset;  // of the element that fills the dialog
    const int kind;
};

class diaAnalysisBarNode_ci : public ElementDialog_c<dia_analysis_bar_node_dialog_t> {
public:
    diaAnalysisBarNode_ci(const DString_c& name, const DString_c& definition) : ElementDialog_c(name, definition, BAR_NODE, ".adbarnode") {
        // Called from here and not from the base constructor, where a virtual call would not reach
        // an override of the derived class.
        Update();
    }

private:
    void Read(analysis::AnalysisModel_i& model, const Element_s& e) override {
        Vector_c offset;
        model.GetBarNodeOffset(e.part, e.i, offset);
        SetOffset(model.GetBarNodeOffsetType(e.part, e.i), offset);
    }
    bool Write(analysis::AnalysisModel_i& model, const Element_s& e) override {
        Vector_c own;
        model.GetBarNodeOffset(e.part, e.i, own);
        // The two results are kept apart because || stops at the first true: the offset stands on
        // the left and the type is already set, so neither change is skipped on account of the
        // other.
        const bool isType = record.offset_type_enable && model.SetBarNodeOffsetType(e.part, e.i, record.offset_type);
        return (record.offset_enable && record.offset_type && model.SetBarNodeOffset(e.part, e.i, OffsetFor(own))) || isType;
    }
};

class diaAnalysisAreaNode_ci : public ElementDialog_c<dia_analysis_area_node_dialog_t> {
public:
    diaAnalysisAreaNode_ci(const DString_c& name, const DString_c& definition)
        : ElementDialog_c(name, definition, AREA_NODE, ".adareanode") {
        Update();
    }

private:
    void Read(analysis::AnalysisModel_i& model, const Element_s& e) override {
        Vector_c offset;
        model.GetAreaNodeOffset(e.part, e.i, offset);
        SetOffset(model.GetAreaNodeOffsetType(e.part, e.i), offset);
    }
    // Goes by the same order as for bar nodes: the own offset is read before anything is set, so
    // that OffsetFor starts from what the corner had.
    bool Write(analysis::AnalysisModel_i& model, const Element_s& e) override {
        Vector_c own;
        model.GetAreaNodeOffset(e.part, e.i, own);
        const bool isType = record.offset_type_enable && model.SetAreaNodeOffsetType(e.part, e.i, record.offset_type);
        return (record.offset_enable && model.SetAreaNodeOffset(e.part, e.i, OffsetFor(own))) || isType;
    }
};

class diaAnalysisAreaEdge_ci : public ElementDialog_c<dia_analysis_area_edge_dialog_t> {
public:
    diaAnalysisAreaEdge_ci(const DString_c& name, const DString_c& definition)
        : ElementDialog_c(name, definition, AREA_EDGE, ".adareaedge") {
        Update();
    }

private:
    void Read(analysis::AnalysisModel_i& model, const Element_s& e) override {
        Vector_c a, b;
        // An edge has an offset at each end, but the dialog shows one: (0, 0, 10) and (0, 0, 30)
        // appear as (0, 0, 20). isEven tells Update and SetEnables that this is an average.
        model.GetAreaEdgeOffsets(e.part, e.i, e.j, isEven, a, b);
        SetOffset(model.GetAreaEdgeOffsetType(e.part, e.i, e.j), (a + b) / 2);
        // Code 1 in all six directions stands for an edge that nothing holds, as Write counts any
        // other code as held. It is the starting value for an edge without a support.
        Restraint_s support{{1, 1, 1, 1, 1, 1}, {}};
        model.GetEdgeSupport(e.part, e.i, e.j, support);
        adReadRestraint(support, AD_RESTRAINT_FIELDS(record, 1));
    }
    bool Write(analysis::AnalysisModel_i& model, const Element_s& e) override {
        // A local flag, since the member describes the edge on display and not the one being
        // written.
        bool isOwnEven = true;
        Vector_c a, b;
        model.GetAreaEdgeOffsets(e.part, e.i, e.j, isOwnEven, a, b);
        const bool isType = record.offset_type_enable && model.SetAreaEdgeOffsetType(e.part, e.i, e.j, record.offset_type);
        const bool isMoved =
            record.offset_enable && record.offset_type == typed && model.SetAreaEdgeOffset(e.part, e.i, e.j, OffsetFor((a + b) / 2));
        // Starts from the support that the edge has, so that directions whose values are not
        // written keep theirs.
        Restraint_s support{{1, 1, 1, 1, 1, 1}, {}};
        const bool wasSupported = model.GetEdgeSupport(e.part, e.i, e.j, support);
        const bool isWritten = adWriteRestraint(AD_RESTRAINT_FIELDS(record, 1), true, support);
        const bool isHeld = std::ranges::any_of(support.code, [](int code) { return code != 1; });
        // An edge that had no support gets none as long as all codes are 1. One that had a support
        // is written even then, which is how it is released.
        return (isWritten && (isHeld || wasSupported) && model.SetEdgeSupport(e.part, e.i, e.j, support)) || isMoved || isType;
    }
    void Update() override {
        ElementDialog_c::Update();
        adUpdateRestraintFields("1", true);
        diaFieldSetLabelText("textlabel_explanation", isEven ? "" : diaGetLabelText("albl_ad_unequal_offsets"));
    }
    void SetEnables(int on) override {
        // The base sets offset_enable as well, so it has to run before the line that may switch it
        // off again.
        ElementDialog_c::SetEnables(on);
        for (const char* direction : adDirections) diaSetFieldValue((std::string(direction) + "_type1_enable").c_str(), &on);
        if (const int32_t off = 0; !isEven) diaSetFieldValue("offset_enable", &off);  // else both ends would get their average
    }

    // Set by Read. It starts as true so that a dialog without an element shows no explanation
    // about unequal offsets.
    bool isEven = true;
};

// A change in a field ticks its enable box, so that Modify writes the value, and then has the
// dialog refresh what depends on it.
int onChange(const char* dialog, const char* field, const char* enable) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return 0;
    diaEnableOnCB(dialog, field, enable);
    diaSendCommandToDialog(dialog, "update", nullptr);
    return 0;
}

int diaEdgeRestraintCombinationCB(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope{dialog};
    int32_t value = 0;
    if (!scope || !field || !diaGetFieldValue(field, &value)) return 0;
    bool isSupport = false;
    // The "1" selects the fields with the suffix 1, such as type1. The call demands isSupport, but
    // nothing here needs it.
    adTakeRestraintCombination("1", value, isSupport);
    diaSendCommandToDialog(dialog, "update", nullptr);
    return 1;
}

// The dialog must be open before it can receive the element. The result tells that it was opened,
// not that the element was found.
bool show(const char* dialog, const std::string& element) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->ShowDialogByName(dialog)) return false;
    manager->SendCommandValue(dialog, "COMMAND_GET", element);
    return true;
}

}  // namespace

DIA_FACTORY(diaAnalysisBarNode_ci);
DIA_FACTORY(diaAnalysisAreaNode_ci);
DIA_FACTORY(diaAnalysisAreaEdge_ci);
DA_CALLBACK_AS(diaAnalysisBarNodeVCB, onChange);
DA_CALLBACK_AS(diaAnalysisAreaNodeVCB, onChange);
DA_CALLBACK_AS(diaAnalysisAreaEdgeVCB, onChange);
DA_CALLBACK(diaEdgeRestraintCombinationCB);

bool diaShowAnalysisBarNodeDialogFor(int part, int node) {
    return show("dia_analysis_bar_node_dialog", std::to_string(part) + ' ' + std::to_string(node));
}
bool diaShowAnalysisAreaNodeDialogFor(int part, int corner) {
    return show("dia_analysis_area_node_dialog", std::to_string(part) + ' ' + std::to_string(corner));
}
bool diaShowAnalysisAreaEdgeDialogFor(int part, int contour, int edge) {
    // The order of the numbers is the one that OnCommandValue scans: part, contour, edge.
    return show("dia_analysis_area_edge_dialog", std::to_string(part) + ' ' + std::to_string(contour) + ' ' + std::to_string(edge));
}

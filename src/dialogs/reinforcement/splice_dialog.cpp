/*
 * Runs the dialog for the attributes of rebar splices, from opening and applying to changing the
 * selected splices. All methods share one record, shown, which is handed to Display; they read the
 * fields into it before using it and write the fields again after changing it. Apply copies it to
 * the applied values, CanModify writes it to the model, and GetFromObject fills it from a splice.
 * The user's attributes are kept under a dialog name of their own and follow along at each of
 * these steps.
 */
#include <memory>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/object/rebar_warnings.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/reinforcement/rebar_values.h"
#include "geometry/current_system.h"
#include "model/operations/splice_laps.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "rebar_splice", *objectDialog = "rebar_splice";  // the second one is that of the user's attributes
// The order gives the values of Type in the record, 0 to 4.
enum JointType_e { LapLeft, LapRight, LapBoth, Muff, Weld };

dia_rebar_splice_attr_t& shown = diaGetRebarSpliceDialogRecord();

// Gives null for an id up to 10, for an object of another type and for a splice that cannot be
// selected, so callers need just one test.
std::unique_ptr<coRebarSplice_c> spliceOf(int id) {
    if (id <= 10 || models().dbGetObjectType(id) != DB_REBAR_SPLICE) return nullptr;
    auto splice = std::make_unique<coRebarSplice_c>();
    return splice->Select(id) ? std::move(splice) : nullptr;
}

class diaRebarSplice_ci : public diaCommonDialog_ci {
public:
    // The record is filled and its check boxes set before Display receives it. If that fails, the
    // menu and the fields are left alone.
    diaRebarSplice_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        shown = diaGetRebarSpliceAttributes();
        if (const diaObjectDialogScope_c own{objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
        diaSetRebarEnables(shown, diaGetDialogEnableState());
        if (!Display(&shown)) return;
        FillAttributeFileOptionMenu("get_menu", ".rsp");
        Show();
    }

    ~diaRebarSplice_ci() override { dia_close_object_dialog(objectDialog); }

    bool OnCommand(const DString_c& command) override {
        if (command == "JOINT_TYPE_CHANGED") {
            // FollowType looks at shown.Type, which is still the old one until the fields are
            // read.
            if (!diaGetFieldValues()) return false;
            FollowType();
            return true;
        }
        if (command == "VALUES_LOADED") return Show();
        if (command == "COMMAND_USER_ATTRIBUTES") {
            od_load_dialog_values(dialogName, objectDialog);
            return true;
        }
        return diaCommonDialog_ci::OnCommand(command);
    }

    bool Apply() override {
        if (!diaGetFieldValues()) return false;
        // Tested before the copy, so a refused length leaves the applied values as they were.
        if (shown.LapLength < 0) {
            msgShowInfo("info", "lap_length_not_negative");
            return false;
        }
        diaGetRebarSpliceAttributes() = shown;
        if (const diaObjectDialogScope_c scope{objectDialog}) od_dial_attr_to_applied_attr(1, od_current_object_dialog());
        return true;
    }
    bool Ok() override { return Apply(); }

    // This does the modifying itself. A splice that refuses a value or cannot be stored is skipped
    // and the others go on; the result is false only if none was modified.
    bool CanModify() override {
        const diaCurrentDialogScope_c dialog{m_Name};
        if (!dialog || !diaGetFieldValues()) return false;
        const geometry::SystemScope global{geoTransformation_t()};
        const model::ChangeBracket bracket;
        Ids_t modified;
        for (const int id : models().MapSelection(selt_get_selected_ids()))
            if (const auto splice = spliceOf(id); splice && diaWriteRebarSplice(shown, *splice) && splice->Modify()) {
                // Works from the id, so the splice has to be stored by Modify first.
                mopLapBars(id);
                diaTellShortLap(*splice);
                modified.push_back(id);
            }
        // Only splices that were really stored get the user's attributes.
        if (shown.more_enable) uda_modify_objects_with_dialog(objectDialog, modified);
        return !modified.empty();
    }

    // A null id is looked up as 0, which gives no splice, so *id further down is reached only with
    // a valid pointer.
    bool GetFromObject(const int* id) override {
        const auto splice = spliceOf(id ? *id : 0);
        if (!splice || !diaGetFieldValues() || !diaReadRebarSplice(*splice, shown)) return false;
        diaSetRebarEnables(shown, diaGetDialogEnableState());
        od_update_user_attribute_dialog(objectDialog, *id);
        return Show();
    }

    // The fields are read first, or writing them back at the end would discard what the user has
    // typed. With a state of 0 and the offset ticked, all boxes go off except that of the offset.
    bool SetAllEnables(const int* state) override {
        diaGetFieldValues();
        const int offset = shown.OffsetEnable;  // ticked by hand only
        diaSetRebarEnables(shown, *state);
        shown.OffsetEnable = offset;
        return diaSetFieldValues();
    }

private:
    bool Show() {
        if (!diaSetFieldValues()) return false;
        // Needed after each filling of the fields, as the new type may differ from the one before.
        FollowType();
        return true;
    }

    static void FollowType() {  // only laps can be staggered
        for (const char* field : {"ChkButSpliceBarPositions", "OptMenuSpliceBarPositions"})
            diaFieldSetAttribute0(field, shown.Type != Muff && shown.Type != Weld);
    }
};

// A callback has no dialog object at hand, so it sends a command that OnCommand answers.
int diaJointTypeChangedCB(const char* dialog, const char* field, const char* toggle) {
    diaSendCommandToDialog(dialog, "JOINT_TYPE_CHANGED", nullptr);
    return diaEnableOnCB(dialog, field, toggle);
}

int diaBarPositionsChangedCB(const char* dialog, const char* field, const char* toggle) { return diaEnableOnCB(dialog, field, toggle); }

}  // namespace

DIA_FACTORY(diaRebarSplice_ci);
DA_CALLBACK(diaJointTypeChangedCB);
DA_CALLBACK(diaBarPositionsChangedCB);

bool diaShowRebarSpliceDialog() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog(dialogName, "rebar_splice_attr");
}

int dia_set_rebar_splice_dialog_from_object(int id) {
    // The id is tested before the dialog opens, so a wrong one does not bring up a dialog without
    // a splice.
    return spliceOf(id) && diaShowRebarSpliceDialog() && diaGetDialogManager()->SendCommandData(dialogName, "COMMAND_GET", &id);
}

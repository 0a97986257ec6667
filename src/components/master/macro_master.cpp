/*
 * Runs a macro in one of three ways, which jts_execute_macro tries in this order: plug-in, custom
 * definition, standard number. A ComponentRun names the component that new objects go to, and is
 * held as a local until the run is over. Standard numbers go either to a function called directly
 * or, once their application is connected, out through mcmd_run_macro. An answer of 0 or less
 * means failure, but jts_build_macro turns it into 1 for the exchange macros.
 */
#include "components/master/macro_master.h"

#include <algorithm>

#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "components/master/applications.h"
#include "components/master/component_numbers.h"
#include "components/master/run_common.h"
#include "components/rpc/client_calls.h"
#include "corpa/records/component.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialog_scope.h"
#include "exchange/exchange_macros.h"

using component::qz_macro_t;

namespace {

constexpr jntmComponent_t jntmPrecastOnlyMacros[] = {{3, 80}, {14, 51}, {14, 60}, {14, 52}, {14, 55}, {14, 56}, {14, 66}};
constexpr int lastNumberOfDeveloper = 499;
constexpr int exchangeMacros[] = {FirstMacro + 4, FirstMacro + 5, FirstMacro + 7, FirstMacro + 8};

// What a macro makes is its own only when it can be modified or follows its input; else it goes where the macro itself belongs.
model::ComponentRun ownerOfNewObjects(const db_macro_c_tag& macro, bool isOwner) {
    return model::ComponentRun(isOwner ? macro.id : macro.father);
}

// The number comes apart from the record because jts_run_standard_macro may have taken FirstMacro
// off joint_no. What a run changes in this record doesn't go back to the macro.
qz_macro_t callRecord(const db_macro_c_tag& macro, int number) {
    qz_macro_t call;
    call.Set(call.id, macro.id);
    call.Set(call.main, macro.main);
    call.Set(call.group, macro.group);
    call.Set(call.kind, macro.kind);
    call.Set(call.number, number);
    call.Set(call.positionIndex, macro.positionIndex);
    call.Set(call.detailType, macro.detailType);
    call.Set(call.origin, macro.frame[0]);
    call.Set(call.xPoint, macro.frame[1]);
    call.Set(call.planePoint, macro.frame[2]);
    return call;
}

int runPlugin(db_macro_c_tag& macro) {
    // The flag and the precast check go by the name in the passed record, before jntmRunPlugin
    // replaces it with the stored one.
    const model::ComponentRun owner = ownerOfNewObjects(macro, GetPluginRecordFlag(macro.name));
    const bool isPrecastOnly = macro.name == "HollowCoreLiftingLoops" || macro.name == "StrandPattern";
    return isPrecastOnly && !jntmCheckPrecastOnly(macro.main) ? 0 : jntmRunPlugin(macro.id, macro);
}

}  // namespace

int jts_run_standard_macro(db_macro_c_tag& macro) {
    const jointCurrentScope_c restoring;  // the user places the one next that was current
    const diaObjectDialogScope_c dialog{"macro"};
    const bool isDescribed = dialog && od_select_current_class(macro.joint_no, od_current_object_dialog());
    const od_object_s* const described = isDescribed ? od_current_object() : nullptr;
    const model::ComponentRun owner = ownerOfNewObjects(macro, described && (described->iconMenuNumber || described->dependMenuNumber));
    if (!jntmCheckPrecastOnlyJoint(macro.main, macro.joint_no, jntmPrecastOnlyMacros)) return 0;

    // A number k * NumbersOfDeveloper + FirstMacro + 3 becomes k * NumbersOfDeveloper + 3, so the
    // developer's share stays in it.
    const bool isOfSystemKind = macro.joint_no < NumbersOfDeveloper || macro.joint_no % NumbersOfDeveloper >= FirstMacro;
    const int number = isOfSystemKind ? macro.joint_no - FirstMacro : macro.joint_no;
    qz_macro_t call = callRecord(macro, number);
    switch (number) {
        case 4: return user_macro_4(call);
        case 5: return user_macro_5(call);
        case 7: return macro_7(call);
        case 8: return macro_8(call);
    }
    // Of a developer's numbers one with the remainder 499 may still run; 500 is refused before an
    // application is connected.
    if (number > NumbersOfDeveloper && number % NumbersOfDeveloper > lastNumberOfDeveloper) return 0;
    return jntmConnectApplication(number) ? mcmd_run_macro(call) : 0;
}

int jts_run_custom_macro(db_macro_c_tag& macro) { return jntmRunCustom(macro.id, DB_MACRO, macro.name); }

int jts_build_macro(db_macro_c_tag& macro) {
    const int result = jts_execute_macro(macro);
    return std::ranges::count(exchangeMacros, macro.joint_no) ? 1 : result;
}

int jts_execute_macro(db_macro_c_tag& macro) {
    const jntmRunScope_c restored;
    // A flagged name is enough for the plug-in way, even when the model doesn't count the macro as
    // a plug-in component.
    if (models().IsPluginComponent(macro) || (!macro.name.empty() && GetPluginRecordKindFlag(macro.name))) return runPlugin(macro);
    if (!models().IsCustomComponent(macro)) return jts_run_standard_macro(macro);
    const model::ComponentRun owner(macro.id);
    return jts_run_custom_macro(macro);
}

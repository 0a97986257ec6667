/*
 * Holds what connections and macros share when they run: a scope that puts back the model's state,
 * the check for precast parts, and the ways through a custom definition or a plug-in. The checks
 * answer 1 to go on, and both ways answer 0 when they can't start. Scope and custom run each bring
 * back the database they found.
 */
#include "components/master/run_common.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "components/commands/component_creation.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "dialogs/questions/questions.h"

jntmRunScope_c::jntmRunScope_c()
    : plane(geometry::Current()),
      solidMode(models().GetSolidMode()),
      database(models().GetCurrentDatabase()),
      collection(ucmdStartCollecting()) {}

// The collection isn't named here: as a member it is released after this body, when plane, solid
// mode and database are already back.
jntmRunScope_c::~jntmRunScope_c() {
    models().SetSolidMode(solidMode);
    geometry::SetCurrent(plane);
    models().SetCurrentDatabase(database);
}

int jntmCheckPrecastOnly(int main) {
    constexpr int steel = 1;
    // Without a main part nothing can be said against the component, so it may run and nobody is
    // asked.
    if (main <= 0 || models().GetPartClassification(main) != steel) return 1;
    diaAskQuestionRemembered("Vorsk Girdex", "main_frame", "win_message", "albl_This_component_can_be_used_only_with_precast_parts",
                             {"albl__OK"}, diaGetLabelText("albl_do_not_show_this_message_again"));
    return 0;
}

int jntmCheckPrecastOnlyJoint(int main, int component, std::span<const jntmComponent_t> table) {
    const jntmComponent_t own{models().GetApplicationNumber(component), models().GetBaseNumber(component)};
    return !std::ranges::count(table, own) || jntmCheckPrecastOnly(main);
}

int jntmRunCustom(int id, int type, const std::string& name) {
    const int before = models().GetCurrentDatabase();
    models().SetCurrentDatabase(model::store::DB_MODEL);
    const int definition = models().FindDefinition(name, type);
    model::Placement_s placement;
    Ids_t made;
    // Each step needs the one before it: a definition of 0 or a failed placement leaves the model
    // untouched. The database is put back in either case.
    const bool done =
        definition && models().GetPlacement(id, definition, placement) && models().ApplyDefinition(placement, definition, id, made);
    models().SetCurrentDatabase(before);
    return done;
}

int jntmRunPlugin(int id, db_component_fields_s& component) {
    models().MakeCurrent(id);
    db_joint_c_tag connection;
    db_macro_c_tag macro;
    // The stored name replaces the caller's, in the caller's record too. If neither record can be
    // read, the name that was passed in is tested.
    if (models().ReadObjectRecord(id, DB_JOINT, connection)) component.name = connection.name;
    if (models().ReadObjectRecord(id, DB_MACRO, macro)) component.name = macro.name;
    if (!IsPluginName(component.name)) return 0;
    model::PluginArguments_s own;  // also long after its dialog was closed
    for (const model::ComponentAttribute_s& attribute : models().GetComponentAttributes(id)) {
        // The type must agree with what the variant holds, since std::get throws otherwise;
        // attributes of other types are left out.
        if (attribute.type == 0) own.integers.emplace_back(attribute.name, std::get<int32_t>(attribute.value));
        if (attribute.type == 1) own.doubles.emplace_back(attribute.name, std::get<double>(attribute.value));
        if (attribute.type == 2) own.texts.emplace_back(attribute.name, std::get<std::string>(attribute.value));
    }
    models().StartPlugin(component.name, own, 0);
    return RunCurrentPlugin(id, component.name);
}

// A click on an end plate selects its connection, or the component around that. What users do then reaches the plate.

#include <gtest/gtest.h>

#include <functional>

#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "components/rpc/rpclib.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "drawings/production/drawing_services.h"
#include "fundora/file.h"
#include "model/operations/selected_objects.h"
#include "reports/content/objects/tpl_drawing.h"
#include "reports/content/report_creation.h"
#include "support/system.h"
#include "view/drawers/solid_dump.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Replaces the whole selection with one object. Listeners are told last, when the new selection is
// complete, so open dialogs read the right one.
void select(int id) {
    selt_unselect_all();
    selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    sel_notify_listeners();
}

// Creates a beam from a to b and returns its id; the up vector settles how the profile is turned
// about its axis. Columns are made the same way, with b above a.
int member(const char* profile, Vector_c a, Vector_c b, Vector_c up) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.name = "MEMBER";
    part.up = up;
    return models().CreateBeam(part, a, b);
}

}  // namespace

TEST(SelectedComponent, StandsForWhatItHasMade) {
    System system;
    system.NewModel();
    const int column = member("HEA240", {0, 0, 0}, {0, 0, 4000}, {0, 1, 0}),
              beam = member("IPE400", {0, 0, 3000}, {6000, 0, 3000}, {0, -1, 0});
    db_macro_c_tag around;
    // The component has to be stored first, because its id is what the run below is opened with.
    ASSERT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Insert(around));
    db_joint_c_tag joint;
    joint.joint_no = 101;
    {
        // What is created while the run lives becomes a child of the component, which the check of
        // GetFather below confirms. The braces end the run before the changes are committed.
        const model::ComponentRun run(around.id);
        ASSERT_TRUE(models().InsertComponent(joint, column, {beam}, {}));
    }
    models().CommitChanges();
    const int connection = models().db_last_object_id(DB_JOINT);
    const Ids_t plates = models().GetChildren(connection, DB_PART), welds = models().GetChildren(connection, DB_WELDING);
    // Guards the indexing that follows: with exactly one plate and one weld, plates[0] and
    // welds[0] are the ones meant.
    ASSERT_TRUE(plates.size() == 1 && welds.size() == 1 && models().GetFather(connection) == around.id);
    // The plate is welded to the beam, so the beam's assembly is the one that drawings and lots
    // must come up with.
    const int plate = plates[0], unit = models().GetAssemblyOf(beam);
    // The order matters: parts are numbered, then all are selected, and drawings are made from
    // that selection. A step that fails keeps the later ones from running.
    ASSERT_TRUE(drive::RunAction("NumberModified") && drive::RunAction("SelectAll") && drive::RunAction("CreateAssemblyDrawings"));
    ASSERT_TRUE(drive::RunAction("DrawingList"));

    const auto weight = [] {
        drive::RunAction("InquireCenterOfGravity");
        const std::string text = drive::Text("qz_inquire", "inquire_object");
        // If the text is missing, find gives npos, and min turns that into the text's length. The
        // result is then an empty string instead of an exception from substr.
        return text.substr(std::min(text.find("Total weight"), text.size()));
    };
    select(plate);
    // Measured with the plate itself selected; the connection and the component must later give
    // this same text.
    const std::string weightOfPlate = weight();
    ASSERT_NE(weightOfPlate, "");
    db_lot_c_tag lot;
    lot.number = 7;
    lot.name = "Lorry";
    lot.max_weight = 1000;
    ASSERT_TRUE(Db().Insert(lot));

    // Holds the id of the current round. The actions capture it by reference, so one that disturbs
    // the selection can restore it.
    int selected = 0;
    // Each entry runs one user command on the current selection and tells whether it got to the
    // plate, its weld or its assembly. The table is run twice, so an entry has to leave the model
    // fit for the next one and for its own second run.
    const struct {
        const char* name;
        std::function<bool()> isReached;
    } actions[] = {
        {"weight", [&] { return weight() == weightOfPlate; }},
        {"solids", [&] { return glObjectsWithSolids(false).contains(plate); }},
        {"text file",
         [&] {
             // Emptied first, or the text written in the first round would satisfy the second.
             tools::SaveFile("model.asc", "");
             return drive::RunAction("ExportASCII") && tools::LoadFile("model.asc")->find("PL10*180") != std::string::npos;
         }},
        {"preliminary mark",
         [&] {
             std::string mark;
             // The mark is removed beforehand for the same reason: only a newly assigned one may
             // count.
             models().RemoveAttribute(plate, "PRELIM_MARK");
             return drive::RunAction("AssignPreliminaryNumbers") && models().GetAttribute(plate, "PRELIM_MARK", mark);
         }},
        {"drawings",
         [&] {
             gr_drawing_list_t list;
             return gr_drawings_of_selected_objects(list) == 1 && tplGetDrawnObject(list[0].id) == unit;
         }},
        {"list",
         [&] {
             const auto isListed = [](const char* list, const char* row) {
                 return qzCreateReport(list, "selected.qzr", "selected", "", "", "", true) &&
                        tools::LoadFile("selected.qzr")->find(row) != std::string::npos;
             };
             return isListed("part_list", "PL10*180") && isListed("weld_list", "Welds 1") && isListed("assembly_list", "IPE400");
         }},
        {"lot",
         [&] {
             drive::RunAction("Lots");
             system.Press("lot_attrib", "fill");
             drive::SelectRows("lotting", "lot_list", {1});
             // Selecting again while the lot dialog is open makes the listeners run, and the
             // dialog should then announce one assembly to be added.
             select(selected);
             const bool isTold = drive::Text("lotting", "new_diff") == "1";
             system.Press("lotting", "apply");
             // Read before the undo, which takes the assembly out of the lot again so that the
             // second round starts alike.
             const bool isDone = models().LotAssemblies(lot.id) == Ids_t{unit};
             drive::RunAction("Undo");
             drive::CloseFrame("lotting");
             drive::CloseFrame("lot_attrib");
             return isTold && isDone;
         }},
        {"weld number",
         [&] {
             drive::RunAction("NumberWelds");
             drive::SetCheck("dia_weld_numbering", "WeldNumberOnlySelectedWelds", true);
             system.Press("dia_weld_numbering", "ok");
             const bool isDone = Db().Get<db_weld_s>(welds[0])->number == 1;
             drive::RunAction("Undo");
             return isDone;
         }},
        {"number",
         [&] {
             model::Position_s position;
             // Compares the text shown in the dialog with the position stored for the plate, not
             // with a fixed number.
             const bool isShown = drive::RunAction("AssignPositionNumber") && models().GetPosition(plate, position) &&
                                  drive::Text("assign_part_number", "PositionText") == position.text;
             drive::CloseFrame("assign_part_number");
             return isShown;
         }},
        {"lock",
         [&] {
             system.Run("acmdLockSelectedObjects");
             // A refused deletion proves the lock. Setting an attribute after unlocking proves
             // that the plate can be changed again, as the explosion needs.
             const bool isLocked = !models().DeleteObject(plate);
             system.Run("acmdUnLockSelectedObjects");
             return isLocked && models().SetAttribute(plate, "comment", "free");
         }},
        {"explosion",
         [&] {
             // The answer is laid ready before the action that asks the question.
             system.Answer("welds and bolts", 1);
             const bool isDone = drive::RunAction("ExplodeAssembly") && models().GetAssemblyOf(plate) != unit;
             drive::RunAction("Undo");
             // The plate must be back in the beam's assembly, or the second round would have
             // nothing to explode.
             return isDone && models().GetAssemblyOf(plate) == unit;
         }},
    };
    for (const int id : {connection, around.id})
        for (const auto& [name, isReached] : actions) {
            // Selected afresh before each action, since the one before may have changed the
            // selection; the same expression records the id for the lot entry.
            select(selected = id);
            EXPECT_TRUE(isReached()) << name << " of the " << (id == connection ? "connection" : "component around it");
        }
    rpc_CloseAllConnections();
}

TEST(SelectedComponent, OfATrussTheAnalysisTakesTheMembers) {
    System system;
    system.NewModel();
    db_macro_c_tag truss;
    ASSERT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Insert(truss));
    Ids_t members;
    {
        const model::ComponentRun run(truss.id);
        // Braced initialisers are evaluated from left to right, so the ids stand in the order of
        // creation, horizontal member first.
        members = {member("HEA200", {0, 0, 3000}, {6000, 0, 3000}, {0, 1, 0}), member("HEA200", {0, 0, 0}, {0, 0, 3000}, {0, 1, 0})};
        // Made within the same run, so it belongs to the truss as well, but it's left out of
        // members: the analysis is expected to pass over it.
        ASSERT_TRUE(member("PL10*180", {0, 0, 2900}, {0, 300, 2900}, {0, 0, 1}));  // a gusset
    }
    models().CommitChanges();
    select(truss.id);
    // Only the truss is selected, yet its two members must come back, without the gusset.
    EXPECT_EQ(mopGetSelectedForFrame(), members);
    ASSERT_TRUE(drive::RunAction("NewAnalysisModel"));
    // Confirming the dialog creates the model from the selection still in force, so its parts must
    // equal the same two ids.
    system.Press("diaAnalysisModelAttributesNew", "ok");
    ASSERT_TRUE(analysisGetCurrentModel());
    EXPECT_EQ(analysisGetCurrentModel()->GetParts(), members);
}

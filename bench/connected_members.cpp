// What it costs to change many members with all that connects them: blocks of a braced frame, connected by the rules.
//
//     bench_connected_members [--cpu] [BLOCKS…]

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/master/repeated_runs.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "cost_table.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_exit.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Builds blocks of a braced frame, connects them by the automatic connection and times what it
// costs to change the profile of many members and to undo that. For each size main sets up a new
// system and model, then connects, selects and changes in this order. The selection links the
// steps: select leaves the wanted members selected, and changeProfile works on them through a
// dialog. The times gather in one table, which is printed after the last size.
constexpr int lines = 6, floors = 4;
constexpr double span = 6000, height = 4000;

int member(const char* name, const char* profile, const Vector_c& a, const Vector_c& b, const Vector_c& up) {
    db_part_s part;
    part.name = name;
    part.profile = profile;
    part.material = "S235JR";
    part.up = up;
    return models().CreateBeam(part, a, b);
}

// One block has 6 * 6 * 4 = 144 columns, 120 girders, 120 beams and 40 braces, together 424 parts.
void buildBlock(int number) {
    // A block is 5 * 6000 = 30000 wide and the next begins at 60000, so that blocks do not touch.
    const auto at = [&](int i, int j, int floor) { return Vector_c{number * 60'000. + i * span, j * span, floor * height}; };
    const Vector_c down{0, 0, -300};
    for (int floor = 0; floor < floors; ++floor)
        for (int i = 0; i < lines; ++i)
            for (int j = 0; j < lines; ++j) {
                member("COLUMN", "HEB300", at(i, j, floor), at(i, j, floor + 1), {0, 1, 0});
                if (i + 1 < lines) member("GIRDER", "IPE400", at(i, j, floor + 1) + down, at(i + 1, j, floor + 1) + down, {0, 0, 1});
                if (j + 1 < lines) member("BEAM", "IPE300", at(i, j, floor + 1) + down, at(i, j + 1, floor + 1) + down, {0, 0, 1});
                if (j + 1 < lines && i % 5 == 0)
                    member("BRACE", "L80*80*8", at(i, j, floor) - down, at(i, j + 1, floor + 1) + down, {0, 0, 1});
            }
    models().CommitChanges();
}

void select(const std::string& name, double lowest = -1e9, double highest = 1e9) {
    drSelection_t chosen;
    for (const int id : Db().Ids(DB_PART)) {
        const auto* part = Db().Get<db_part_s>(id);
        // The height of a part is that of its start point. The lower bound is included and the
        // upper is not.
        const double z = Db().Get<db_point_s>(part->start)->p.z;
        if (part->name == name && z >= lowest && z < highest) chosen.push_back({id, 0, sel_get_object_select_type(id)});
    }
    act("UnselectAll");
    selt_add_list(chosen, true);
    std::fprintf(stderr, "%zu times %s\n", chosen.size(), name.c_str());
}

void tellStatus(const char* after) {
    int warn = 0, failed = 0;
    for (const int id : Db().Ids(DB_JOINT)) {
        warn += models().GetJointStatus(id) == 1;
        failed += models().GetJointStatus(id) == 2;
    }
    std::fprintf(stderr, "after %s: %zu connections, %d warn, %d have failed; %d runs\n", after, Db().Count(DB_JOINT), warn, failed,
                 jntmCountRuns());
}

// Needs the members selected beforehand. Opening and filling the dialog is not timed, just the
// press on modify and the undo. The undo also lets the next change start from the old profiles,
// and the dialog is closed so that the next call opens its own.
void changeProfile(Table_c& table, const std::string& row, const char* action, const std::string& dialog, const std::string& profile) {
    act(action);
    play("push " + dialog + " get");
    play("push " + dialog + " all_values");
    play("set " + dialog + " profile " + profile);
    table.Time(row, [&] { drive::PressButton(dialog, "modify"); });
    tellStatus(row.c_str());
    table.Time("  undo that", [] { act("Undo"); });
    act("UnselectAll");
    drive::CloseFrame(dialog);
}

}  // namespace

int main(int argc, char** argv) {
    const std::vector<int> sizes = readSizes(argc, argv);
    Table_c table;
    for (const int blocks : sizes) {
        System system;
        table.AddRun(blocks);
        system.NewModel();
        // Keeps an automatic save from falling into one of the timed steps.
        optOptions_c::Get().SetBool("QZ_AUTOSAVE_ENABLED", false);
        for (int i = 0; i < blocks; ++i) buildBlock(i);
        act("FitWorkArea");
        openShadedView();
        act("SelectAll");
        act("AutoConnection");
        table.Time("connect all", [] { vgRunScriptLine("push diaAutoConnection connect", nullptr); });
        play("push diaAutoConnection close");
        tellStatus("connecting");
        select("BRACE");
        changeProfile(table, "profile of all braces", "PartProperties", "part_attrib", "L90*90*9");
        // Takes the columns that start at z = 0; those of the next storey start at 4000.
        select("COLUMN", -1, 1);
        changeProfile(table, "profile of a storey's columns", "ColumnProperties", "column_attrib", "HEB280");
    }
    table.Print("blocks");
    // Brings the table out before the exit function runs, whatever that does to the process.
    std::fflush(stdout);
    applExitFunction();
    return 0;
}

/*
 * Plays longer pieces of work as fixed lines, from parts to connections, reinforcement, drawings,
 * reports and files. DoJob tidies up, picks one of six jobs and sends its lines in order, filling
 * in some choices by dice. WorkOnDrawing opens a drawing and hands over to DoSomething, which may
 * start another job.
 */
#include "fenestra/inside/actions.h"
#include "user.h"

using fenestra::Object_s;

namespace {

using Lines_t = std::vector<Session_c::Words_t>;

// Two columns 4000 apart and a beam from one to the other at height 2000, so that the connections
// find parts that meet. The interrupt ends the beam command, which would otherwise be left
// waiting.
const Lines_t frame{{"action", "CreateColumn"}, {"keyin", "0,0"},      {"action", "CreateColumn"}, {"keyin", "4000,0"},
                    {"action", "CreateBeam"},   {"keyin", "0,0,2000"}, {"keyin", "4000,0,2000"},   {"action", "Interrupt"}};
const Lines_t connections{{"action", "SelectAll"}, {"action", "AutoConnection"}, {"push", "diaAutoConnection", "connect"}};
const Lines_t concrete{{"action", "CreateConcreteBeam"}, {"keyin", "0,3000"}, {"keyin", "5000,3000"}, {"action", "Interrupt"}};
const Lines_t numbers{{"action", "SelectAll"}, {"action", "NumberModified"}};
const Lines_t ncFiles{{"action", "CreateNCFiles"}, {"set", "diaNCFilesDialog", "PartsOption", "0"}, {"push", "diaNCFilesDialog", "create"}};
// The drawings must be selected in the list first; both printing and export follow from that
// selection.
const Lines_t prints{{"action", "DrawingList"},    {"push", "Drawing_selection", "select_all"},
                     {"action", "PrintDrawings"},  {"set", "Plot", "plot_to_file", "1"},
                     {"push", "Plot", "butPrint"}, {"close", "Plot"},
                     {"action", "ExportDrawings"}, {"push", "diaExportDrawings", "export"}};

}  // namespace

// What a user makes in the end takes steps that hardly ever come together by chance.
void User_c::DoJob() {
    // The result of a line is not looked at: if one fails to take effect, the rest is played all
    // the same.
    const auto play = [&](const Lines_t& lines) {
        for (const Session_c::Words_t& line : lines) session.Do(line);
    };
    Tidy();
    switch (dice.Between(1, 6)) {
        case 1: play(frame); return play(connections);
        case 2:
            play(concrete);
            // These come after the beam, so that there is concrete to pick. They go by script, as
            // RunByScript supplies the picks itself.
            for (const char* name : {"CreateRebarGroup", "CreateSingleRebar", "CreateRebarMesh"})
                if (const Object_s* action = fenestra::SearchRoot("action", name)) RunByScript(*action);
            return;
        case 3:
            play(numbers);
            session.Do({"action", dice.OneOf({"CreateSinglePartDrawings", "CreateAssemblyDrawings", "CreateCastUnitDrawings"})});
            return dice.Percent(30) ? play(prints) : WorkOnDrawing();
        case 4:
            play(numbers);
            session.Do({"action", "CreateReport"});
            session.Do({"set", "qz_report_dialog", "show_report", std::to_string(dice.Between(0, 1))});
            session.Do({"select", "qz_report_dialog", "qz_report_list", std::to_string(dice.Between(1, 16))});
            return void(session.Do({"push", "qz_report_dialog", dice.OneOf({"create_all", "create_selected"})}));
        case 5: play(numbers); return play(ncFiles);
        default: {
            const std::string type = dice.OneOf({"SDNF (steel detailing)", "SDNF (plant design)", "XML", "HLI", "Plain text"});
            // Export comes first, with the same type and file name, so that the import has
            // something to read.
            for (const auto& [action, dialog] : {std::pair("ExportParts", "macro_1000007"), {"ImportParts", "macro_1000008"}}) {
                session.Do({"action", "SelectAll"});
                session.Do({"action", action});
                session.Do({"set", dialog, "type", type});
                session.Do({"set", dialog, "file", "parts.txt"});
                session.Do({"push", dialog, "create_button"});
            }
        }
    }
}

void User_c::WorkOnDrawing() {
    session.Do({"action", "DrawingList"});
    session.Do({"activate", "Drawing_selection", "dia_draw_select_list", std::to_string(dice.Between(1, 3))});
    // A step may be a job that tidies up and so closes the drawing; the remaining steps then go on
    // without it. Nesting dies out: 31.5 steps on average, times 4 in 100, 1 in 6 and 70 in 100,
    // make about 0.15 further visits.
    for (int steps = dice.Between(3, 60); steps > 0; --steps) DoSomething();
    session.Do({"action", dice.OneOf({"SaveDrawing", "CloseDrawing"})});
}

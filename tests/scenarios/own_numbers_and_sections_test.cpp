/*
 * Drives modelling commands through scripts, actions and dialogs, then compares the model database
 * or the written files with exact expectations. Periphery adds selecting and a textual picture of
 * all parts to ModelView. Its tests draw something with Do, run an action or press a dialog's
 * button, and read the records back. An action that works on the selection needs Select before it.
 * The last test needs no model: it writes text as a PDF and lets pdftotext read it back.
 */
#include <fstream>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/model/model_view.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/pour.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "lineara/text_pages.h"
#include "misc/objects/rebar_commands.h"
#include "os/process.h"
#include "shell/startup/appl_script.h"
#include "support/folders.h"
#include "view/selection/selection_table.h"

// Commands beside the main road: parts as plain text, numbers and profiles of one's own, pours, bars and their parts.

namespace drive = fenestra::drive;

namespace {

class Periphery : public ModelView {
protected:
    // Clears the table first, so that a command run afterwards works on just these ids and not on
    // those of an earlier step.
    static void Select(const Ids_t& ids) {
        selt_clear_table();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, library().dbGetObjectType(id));
    }
    // Gives one line per part, sorted, so that two models compare equal whatever ids their parts
    // have and in whatever order they were made.
    static std::vector<std::string> Parts() {
        std::vector<std::string> parts;
        for (const int id : all(DB_PART)) {
            const auto part = read<db_part_s>(id);
            Vector_c p[3];
            library().GetCoordinateSystem(id, p);
            std::string line = part.partNumber.prefix + ' ' + part.name + ' ' + part.profile + ' ' + part.material;
            // The third point counts only as a direction: its offset from the origin is brought to
            // length 1000. The small addition keeps rounding noise from printing a minus sign:
            // -0.000001 becomes 0.000009 and prints as 0.000, not as -0.000.
            for (const Vector_c& v : {p[0], p[1], geometry::Normalised(p[2] - p[0]) * 1000})
                line += tools::FormatText(" (%.3f %.3f %.3f)", v.x + 1e-5, v.y + 1e-5, v.z + 1e-5);
            parts.push_back(line);
        }
        std::ranges::sort(parts);
        return parts;
    }
};

}  // namespace

TEST_F(Periphery, PartsGoThroughPlainText) {
    // The remainders mix the cases. Beam 4, for example, has no name, profile IPE300, rotation 0
    // and depth 1, and runs from (0, 4000, 100) to (4004, 2800, 1000). Beam 5 is the one without a
    // prefix.
    for (int i = 0; i < 9; ++i) {
        db_part_s beam;
        ASSERT_TRUE(dia_new_part_from_object_name("", beam));
        beam.name = i == 4 ? "" : i % 2 ? "EDGE BEAM" : "BEAM";
        if (i == 5) beam.partNumber.prefix.clear();
        beam.profile = i % 3 ? "IPE300" : "HEA200";
        beam.place.rotation = i % 4;
        beam.place.depth = i % 3;
        library().CreateBeam(beam, {0, i * 1000.0, 100}, {4000.0 + i, i * 700.0, i * 250.0});
    }
    // A column is the tenth part, so that a vertical one goes through the text as well.
    Do("ail_create_column", "", "9000,0");
    library().CommitChanges();
    const std::vector<std::string> parts = Parts();
    ASSERT_EQ(parts.size(), 10u);
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    Select(all(DB_PART));
    ASSERT_TRUE(drive::RunAction("ExportASCII"));
    const std::string text = tools::LoadFile(sysSystemDirectories_c::GetModelDirectory() + "/model.asc").value_or("");

    system.CloseModel();
    system.NewModel("other");
    // The stream is a temporary, so the file is written out and closed at the end of this
    // statement, before the import reads it. The exported text stands between entries written by
    // hand; the comparison after the import holds only if none of those adds a line to Parts().
    std::ofstream(sysSystemDirectories_c::GetModelDirectory() + "/import.asc")
        << "* a comment\n\n1 PL20 0\n3\n0 0 0\n1 0 0\n1 1 0\nPL1 PLATE\nS235JR\n"
        << text << "6 HEA300 1\n1 2 3 4 5 6\nP X\nS235JR\n0\n0,0,0\n6000,25 0,0 3000,5\n0,0,1000\n"  // decimals behind a comma
        << "7 NOSUCHPROFILE 1\n1 2 3 4 5 6\nP X\nS235JR\n0\n0,0,0\n1,0\n";
    ASSERT_TRUE(drive::RunAction("ImportASCII"));
    EXPECT_EQ(Parts(), parts);
    ASSERT_TRUE(drive::RunAction("ImportASCII"));
    EXPECT_EQ(Parts(), parts) << "once more: they stand there already";
    while (!Parts().empty()) ASSERT_TRUE(drive::RunAction("Undo"));
}

// A polygon of two legs, 3000 and 2000 long, comes back as two straight parts, each with the name
// of the bent one.
TEST_F(Periphery, ABentPartGoesThroughPlainTextInPieces) {
    Do("ail_create_polygon_profile", "beam", "0,0 3000,0 3000,2000 finish");
    auto bent = read<db_part_s>(all(DB_PART).back());
    bent.partNumber.prefix = "two words";  // in a file whose fields end at blanks
    ASSERT_TRUE(models().db_update_Interface(bent));
    Select(all(DB_PART));
    ASSERT_TRUE(drive::RunAction("ExportASCII"));
    // With the original gone, whatever parts are found later come from the text.
    library().DeleteObjects(all(DB_PART));
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    // Export writes model.asc while import reads import.asc, so the text has to be carried from
    // one to the other.
    ASSERT_TRUE(tools::SaveFile(folder + "/import.asc", tools::LoadFile(folder + "/model.asc").value_or("")));
    ASSERT_TRUE(drive::RunAction("ImportASCII"));
    std::vector<double> lengths;
    for (const int id : all(DB_PART)) {
        lengths.push_back(geometry::Distance(library().GetAxisPoints(id)[0], library().GetAxisPoints(id)[1]));
        // If the blank in the prefix split that field in two, the fields behind it would shift and
        // the name would come out wrong.
        EXPECT_EQ(read<db_part_s>(id).name, bent.name);
    }
    // Compares the order too: the leg drawn first has to come first.
    EXPECT_EQ(lengths, (std::vector<double>{3000, 2000}));
}

TEST_F(Periphery, ASeriesThatReachesTheNextOneGoesOnWithoutAnError) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,1000 5000,1000");
    auto second = read<db_part_s>(all(DB_PART).back());
    // Only this beam starts at 2. The first run thus gives P\1 to the longer beam and P\2 to this
    // one, and the series from 1 has no free number directly after its first.
    second.partNumber.start = 2;
    ASSERT_TRUE(models().db_update_Interface(second));
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    Do("ail_create_part_by_two_points", "beam", "0,2000 4000,2000");
    EXPECT_TRUE(vgRunScriptLine("action NumberModified", nullptr));
    // The run counts as successful, and the overlap of the series is told in the status bar
    // instead.
    EXPECT_NE(std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("One series of parts"), std::string::npos);
    // A set drops duplicates, so three entries for three beams also prove that no two share a
    // mark. The new beam has to skip the taken 2 and get 3.
    std::set<std::string> marks;
    for (const int id : all(DB_PART))
        if (model::Position_s position; library().GetPosition(id, position)) marks.insert(position.text);
    EXPECT_EQ(marks, (std::set<std::string>{"P\\1", "P\\2", "P\\3"}));
}

TEST_F(Periphery, ASeriesTakesNoMarkOfADeletedPartOfTheNextOne) {  // for its like may come again
    // Draws the same beam each time, with the same length and start number, so that the second one
    // equals the deleted one.
    const auto draw = [this] {
        Do("ail_create_part_by_two_points", "beam", "0,2000 5000,2000");
        auto second = read<db_part_s>(all(DB_PART).back());
        second.partNumber.start = 2;
        EXPECT_TRUE(models().db_update_Interface(second));
    };
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,1000 6000,1000");
    draw();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    ASSERT_TRUE(models().DeleteObjects(Ids_t{all(DB_PART).back()}));
    auto changed = read<db_part_s>(all(DB_PART).front());
    // The first two beams were alike and shared P\1. With another material the front one needs a
    // new number, and the next in its series would be 2, which the deleted beam had.
    changed.material = "S355JR";
    ASSERT_TRUE(models().db_update_Interface(changed));
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    draw();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    // Joined in the order of the ids, so it also matters which beam has which mark: the changed
    // one 3, its former twin still 1, and the redrawn one 2 again.
    std::string marks;
    for (const int id : all(DB_PART))
        if (model::Position_s position; library().GetPosition(id, position)) marks += position.text + ' ';
    EXPECT_EQ(marks, "P\\3 P\\1 P\\2 ");
}

TEST_F(Periphery, AnOwnNumberTakesThePlaceOfTheComputedOne) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,1000 6000,1000 0,2000 5000,2000");
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    const Ids_t parts = all(DB_PART);
    ASSERT_EQ(parts.size(), 3u);
    // A part without a position gives "none", so a missing number shows up in the compared text.
    const auto mark = [](int id) {
        model::Position_s position;
        return library().GetPosition(id, position) ? position.text : "none";
    };
    EXPECT_EQ(mark(parts[0]) + mark(parts[1]) + mark(parts[2]), "P\\1P\\1P\\2");
    // The second beam has the same mark but is not selected. It has to keep P\1 when the first
    // becomes P\50, so the own number belongs to the part and not to the mark.
    Select({parts[0]});
    ASSERT_TRUE(drive::RunAction("AssignPositionNumber"));
    EXPECT_EQ(drive::Text("assign_part_number", "PositionText"), "P\\1");
    ASSERT_TRUE(drive::Type("assign_part_number", "Position", "50"));
    system.Press("assign_part_number", "AssignPB");
    EXPECT_EQ(mark(parts[0]) + mark(parts[1]) + mark(parts[2]), "P\\50P\\1P\\2");
}

TEST_F(Periphery, ADrawnSectionIsAProfile) {
    auto& profiles = *catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    for (int time = 0; time < 2; ++time) {  // the second time it has been deleted
        profiles.RemoveCrossSection("OWN1", true);
        // Five picks go round a rectangle of 100 by 200 and back to its start; the sixth is its
        // middle.
        Do("ail_define_user_cross_sec", "", "0,0 0,200 100,200 100,0 0,0 50,100");
        ASSERT_TRUE(drive::Type("userprof_dialog", "csname", "OWN1"));
        system.Press("userprof_dialog", "ok");
        ASSERT_TRUE(profiles.IsLibraryProfile("OWN1")) << time;
    }
    db_part_s beam;
    ASSERT_TRUE(dia_new_part_from_object_name("", beam));
    beam.profile = "OWN1";
    const int id = library().CreateBeam(beam, {0, 0, 0}, {1000, 0, 0});
    solids::Mass_s mass;
    EXPECT_TRUE(library().GetMassProperties(id, mass));
    // 100 * 200 * 1000 is 20,000,000 cubic millimetres: the drawn outline has to come out as a
    // full solid, not merely as a known name.
    EXPECT_NEAR(mass.volume, 100 * 200 * 1000, 1);
}

TEST_F(Periphery, PoursHaveNumbersAndTypes) {
    Do("ail_create_part_by_two_points", "concrete_beam", "0,0 6000,0");
    auto part = read<db_part_s>(all(DB_PART).front());
    part.castUnitType = 1;
    ASSERT_TRUE(library().db_update_Interface(part));
    // The part's record has to be changed before this call, which is expected to leave exactly one
    // pour in the model.
    library().UpdatePours(0);
    library().CommitChanges();
    ASSERT_EQ(all(DB_POUR_OBJECT).size(), 1u);
    const int pour = all(DB_POUR_OBJECT).front();
    Select({pour});
    ASSERT_TRUE(dia_set_dialog_from_selection(""));
    const std::string dialog = "pour_object_1";
    ASSERT_TRUE(drive::Type(dialog, "POUR_NUMBER", "P7"));
    // Typing alone changes just the dialog; the button writes the number to the selected pour, and
    // the check reads it from the database.
    system.Press(dialog, "modify_button");
    EXPECT_EQ(read<db_pour_s>(pour).number, "P7");
}

TEST_F(Periphery, BarsAreAttachedGroupedAndLetGo) {
    Do("ail_create_part_by_two_points", "concrete_beam", "0,0 6000,0");
    // Three parallel bars, at -100, 0 and 100 across the beam. The first pick of each lies on the
    // beam, which becomes the host.
    for (const char* picks : {"3000,0 0,-100 6000,-100 0,0+", "3000,0 0,0 6000,0 0,0+", "3000,0 0,100 6000,100 0,0+"})
        Do("ail_create_single_rebar", "", picks);
    const Ids_t bars = all(DB_REBAR);
    ASSERT_EQ(bars.size(), 3u);
    const auto hostOf = [](int id) { return read<db_rebar_s>(id).part; };
    const int beam = all(DB_PART).front();
    ASSERT_EQ(hostOf(bars[0]), beam);
    Select({bars[0]});
    ASSERT_TRUE(drive::RunAction("DetachRebar"));
    EXPECT_EQ(hostOf(bars[0]), 0);
    // Works on the selection left from the detaching, still the first bar alone.
    EXPECT_TRUE(AttachSelectedRebars(beam));
    EXPECT_EQ(hostOf(bars[0]), beam);
    Select(bars);
    EXPECT_TRUE(GroupRebars({}, bars[1]));
    ASSERT_EQ(all(DB_REBAR).size(), 1u);
    // Selected anew from the database, since grouping has turned three bars into one object and
    // the old list of ids no longer describes the model.
    Select(all(DB_REBAR));
    EXPECT_EQ(library().GetRebars(beam).size(), 1u);
    ASSERT_TRUE(drive::RunAction("UngroupRebars"));
    EXPECT_EQ(all(DB_REBAR).size(), 3u);
}

TEST_F(Periphery, WeldsBecomePolygonWelds) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0");
    Do("ail_create_part_by_two_points", "beam", "3000,150 3000,2000");
    const Ids_t parts = all(DB_PART);
    db_weld_s weld;
    weld.seams[0].type = weld.seams[1].type = 10;
    weld.seams[0].size = 6;
    weld.seams[1].size = 4;
    const int id = library().CreateWeld(weld, parts[0], parts[1]);
    library().CommitChanges();
    ASSERT_GT(id, 0);
    Select({id});
    ASSERT_TRUE(drive::RunAction("ConvertToPolygonWeld"));
    // Each weld becomes a short text: whether it has the old id, its two sizes and its number of
    // points. So the first result keeps the id and three are new, and the size 4 of the second
    // seam moves to the first seam of its own welds.
    std::string welds;
    for (const int one : all(DB_WELDING)) {
        const auto made = read<db_weld_s>(one);
        welds += tools::FormatText("%d %g %g %zu|", one == id, made.seams[0].size, made.seams[1].size, made.polygon.size());
    }
    EXPECT_EQ(welds, "1 6 0 2|0 6 0 2|0 4 0 2|0 4 0 2|") << "at each flange one run above and one below";

    // Every case starts without welds, so that the counts concern its own results alone. The
    // record itself is reused and goes on from case to case with what was set before.
    library().DeleteObjects(all(DB_WELDING));
    weld.seams[0] = {};
    Select({library().CreateWeld(weld, parts[0], parts[1])});
    ASSERT_TRUE(drive::RunAction("ConvertToPolygonWeld"));
    EXPECT_EQ(all(DB_WELDING).size(), 2u) << "none above, where the weld has no size";

    weld.seams[0] = weld.seams[1];
    weld.seams[1] = {};
    optOptions_c::Get().SetBool("QZ_AISC_WELD_MARK", true);
    library().DeleteObjects(all(DB_WELDING));
    Select({library().CreateWeld(weld, parts[0], parts[1])});
    ASSERT_TRUE(drive::RunAction("ConvertToPolygonWeld"));
    // Set back at once, because the later cases expect a single size in the first seam again.
    optOptions_c::Get().SetBool("QZ_AISC_WELD_MARK", false);
    ASSERT_EQ(all(DB_WELDING).size(), 2u) << "on the other side";
    EXPECT_EQ(read<db_weld_s>(all(DB_WELDING)[0]).seams[1].size, 4) << "of which each is now the arrow's";

    library().DeleteObjects(all(DB_WELDING));
    db_part_s tube;
    tube.profile = "PD114.3*5";
    tube.material = "S235JR";
    weld.around = true;
    weld.seams[0] = {};
    weld.seams[1].type = 10;
    weld.seams[1].size = 6;
    Select({library().CreateWeld(weld, parts[0], library().CreateBeam(tube, {1000, 0, 0}, {1000, 0, 500}))});
    ASSERT_TRUE(drive::RunAction("ConvertToPolygonWeld"));
    ASSERT_EQ(all(DB_WELDING).size(), 1u);
    const auto around = read<db_weld_s>(all(DB_WELDING)[0]);
    EXPECT_EQ(around.seams[0].size, 6);
    double length = 0;
    // Adds up the stretches between neighbouring points, so a ring counts in full only if its
    // first point is repeated at the end. The circumference is about 359 mm; straight stretches
    // fall slightly short of it, hence the tolerance.
    for (size_t i = 1; i < around.polygon.size(); ++i) length += geometry::Distance(around.polygon[i - 1], around.polygon[i]);
    EXPECT_NEAR(length, M_PI * 114.3, 3) << "and not one for each facet";

    library().DeleteObjects(all(DB_WELDING));
    weld.seams[0].type = 10;
    weld.seams[0].size = 5;
    Select({library().CreateWeld(weld, parts[0], all(DB_PART)[2])});
    // The second pass converts what the first has made, under the same selection. Here both sides
    // have the same path, so one weld keeps the sizes 5 and 6 instead of being split.
    for (const char* when : {"around a part", "along a polygon"}) {
        ASSERT_TRUE(drive::RunAction("ConvertToPolygonWeld"));
        ASSERT_EQ(all(DB_WELDING).size(), 1u) << when;
        const auto made = read<db_weld_s>(all(DB_WELDING)[0]);
        EXPECT_GT(made.polygon.size(), 1u) << when;
        EXPECT_EQ(std::pair(made.seams[0].size, made.seams[1].size), std::pair(5.0, 6.0)) << when;
    }
}

TEST(TextPages, KeepColumnsAndPages) {
    const TemporaryFolder folder;
    const std::string pdf = folder / "parts.pdf", text = folder / "parts.txt";
    constexpr TextGrid_s page{50, 297, 50, 280, 20, 62};
    ASSERT_TRUE(WriteTextGrid(pdf, "Parts\r\n\tIPE300 and its holes\n\fSecond page\n", "", page));
    // A pitch of 7.087 points is 2.5 mm, which is 50 mm shared by 20 columns. With it pdftotext
    // gives back each column as one character.
    auto reader = os::Start("pdftotext", {"-layout", "-fixed", "7.087", pdf, text});
    ASSERT_TRUE(reader && reader->Wait() == 0);
    // The tab fills 8 columns and "IPE300 and i" another 12, so the line is full at 20 and the
    // rest goes on below. pdftotext itself ends each page with a form feed.
    EXPECT_EQ(readFile(text), "Parts\n        IPE300 and i\nts holes\n\fSecond page\n\f");

    // The first word has its umlaut as one Latin-1 byte and the second as two bytes of UTF-8; both
    // have to come out as the same letter.
    ASSERT_TRUE(WriteTextGrid(pdf, "St\xFCtze \xC3\xBC\fNext", "", page)) << "one letter as old files have it";
    reader = os::Start("pdftotext", {"-layout", "-fixed", "7.087", pdf, text});
    ASSERT_TRUE(reader && reader->Wait() == 0);
    EXPECT_EQ(readFile(text), "Stütze ü\n\fNext\n\f");
    EXPECT_FALSE(WriteTextGrid("/no/such/folder/x.pdf", "Parts", "", page));
}

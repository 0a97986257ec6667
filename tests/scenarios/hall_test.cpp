// The hall of the demonstration: what the workshop gets about a part is the same in list, NC file and drawing, and a change reaches
// what shows it, and nothing else.

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <numeric>
#include <regex>
#include <set>
#include <sstream>
#include <utility>

#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/parts/part_values.h"
#include "drawings/attributes/attribute_sets.h"
#include "fundora/directory.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/making/making.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/records/list_entry.h"
#include "shell/startup/appl_script.h"
#include "support/list_text.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using Texts_t = std::set<std::string>;

namespace {

// ASSERT leaves only this function, so a caller goes on after a refused line unless it asks
// HasFatalFailure. The string is static because the lambda captures nothing.
void play(const std::string& line) {
    static std::string told;
    told.clear();
    ASSERT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; })) << line << '\n' << told;
}

// Filled from three sources, the list, the NC file and the drawing; the default comparison lets
// whole maps of pieces be compared at once.
struct Piece_s {  // what there is to know about a mark
    int count = 0, holes = 0;
    long length = 0;
    std::string profile;
    bool operator==(const Piece_s&) const = default;
};
using Pieces_t = std::map<std::string, Piece_s>;  // by file name: "P_1"
// With this a failed comparison prints a line such as "10 x HEA300 4970 with 8 holes" instead of
// raw bytes.
std::ostream& operator<<(std::ostream& out, const Piece_s& p) {
    return out << p.count << " x " << p.profile << ' ' << p.length << " with " << p.holes << " holes";
}

// Builds the hall from the example script for each test anew and stops short of saving it, so a
// test that needs the model on disk saves it itself.
class Hall : public testing::Test {
protected:
    Hall() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel("hall", false);
        std::ifstream script(runFolder() + "/examples/hall.txt");
        std::string line;
        // Passes over the beginning of the script and leaves "action SelectAll" in line, which is
        // then the first one played below.
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        // Ends at the first refused line, as what follows would work on a half-built hall, or
        // before the line that saves.
        do play(line);
        while (!HasFatalFailure() && std::getline(script, line) && line != "action acmd_save_model");
        InitDrawingAttributeSets();  // the script asks for a scale
    }
    // The script and the tests change these values, which are shared by the whole process.
    ~Hall() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    std::string Model(const std::string& file) const { return system / ("hall/" + file); }
    // The key is the file name without its four last characters: "P_1.nc1" is found as "P_1".
    std::map<std::string, std::string> NcFiles() const {
        std::map<std::string, std::string> files;
        for (const std::string& name : tool_get_files_from_dir(Model("DSTV_Profiles"), "*.nc1"))
            files[name.substr(0, name.size() - 4)] = readFile(Model("DSTV_Profiles/" + name));
        return files;
    }
    static void SelectForDrawing(const std::string& view) {
        std::istringstream dialog(drive::Dump("Create GA-drawing"));
        int row = 0;
        // The count returns to 0 at the line that names the list and grows by one with each row
        // that doesn't fit. If the second row is the wanted one, the loop stops with row at 1, and
        // row + 1 selects row 2. The blank before the name keeps a longer word with the same
        // ending from matching.
        for (std::string line; std::getline(dialog, line) && !line.ends_with(' ' + view);)
            row = line.find("dia_view_name_list") == line.npos ? row + 1 : 0;
        play("select \"Create GA-drawing\" dia_view_name_list " + std::to_string(row + 1));
    }
    // By identifier, so that marks before and after a change can be compared part by part; a part
    // without a position is left out.
    static std::map<int, std::string> Marks() {  // of all parts
        std::map<int, std::string> marks;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (model::Position_s position; models().GetPosition(id, position)) marks[id] = position.text;
        return marks;
    }
    // The keys of the drawings whose status is no longer STATUS_EXISTS; an empty set means that no
    // drawing is out of date.
    static Texts_t OldDrawings() {
        auto& all = *drawings::Drawings_i::Get();
        Texts_t old;
        for (const int id : all.GetAllDrawingIds())
            if (db_drawing_c_tag drawing; all.ReadDrawingEntry(id, drawing) && all.GetDrawingStatus(id) != drawings::STATUS_EXISTS)
                old.insert(drawing.key);
        return old;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

// The head of the file is read by line number, counted from 0: quantity in 7, profile in 8, length
// in 10. A shorter file makes at() throw.
Piece_s fromNcFile(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);) lines.push_back(line);
    Piece_s piece;
    piece.count = std::stoi(lines.at(7));
    piece.length = std::lround(std::stod(lines.at(10)));
    std::istringstream(lines.at(8)) >> piece.profile;
    bool isHole = false;
    for (const std::string& line : lines) {
        // Counted before the flag is renewed. A line that starts without a blank opens a block,
        // and only "BO" turns counting on; the indented lines below it are the holes, until the
        // next block begins.
        piece.holes += isHole && line.starts_with("  ");
        if (!line.starts_with(' ')) isHole = line.starts_with("BO");
    }
    return piece;
}

// Its texts: the row of the table of parts, the quantity in the title block, and "4 Ø18" beside each group of holes.
Piece_s fromDrawing(const std::string& dxf, const std::string& mark) {
    std::istringstream stream(dxf);
    std::vector<std::string> texts;
    // The file consists of pairs of lines, a group code and its value. Code 0 starts a new entity
    // and names its kind, and code 1 holds the string of a TEXT, so kind must be remembered from
    // one pair to the next.
    for (std::string code, value, kind; std::getline(stream, code) && std::getline(stream, value);) {
        if (std::stoi(code) == 0) kind = value;
        if (std::stoi(code) == 1 && kind == "TEXT") texts.push_back(value);
    }
    Piece_s piece;
    // The diameter sign may stand as the character or as the DXF code %%c. "4 Ø18" adds 4 holes.
    const std::regex holes("([0-9]+) (Ø|%%[cC])[0-9]+");
    for (size_t i = 0; i < texts.size(); ++i) {
        if (std::smatch found; std::regex_match(texts[i], found, holes)) piece.holes += std::stoi(found[1]);
        // The mark also occurs outside the table. A row is recognized by the "1" after it, with
        // profile and length as the next two texts.
        if (texts[i] == mark && i + 3 < texts.size() && texts[i + 1] == "1") {
            piece.profile = texts[i + 2];
            piece.length = std::stol(texts[i + 3]);
        }
        // The number is the text that directly follows its label.
        if (texts[i] == "Quantity") piece.count = std::stoi(texts[i + 1]);
    }
    return piece;
}

}  // namespace

TEST_F(Hall, IsTheSameInListsNcFilesAndDrawings) {
    EXPECT_EQ(readFile(Model("ClashCheck.log")).find("Clash ->"), std::string::npos);

    Pieces_t listed, cut, drawn;
    std::istringstream list(readFile(Model("part_list.qzr")));
    for (std::string line; std::getline(list, line);) {
        std::istringstream words(line);
        std::string mark, material;
        Piece_s piece;
        // Headings and sums fail here, because their second word is no number or a field is
        // missing. Assemblies and other marks are kept out by the prefix.
        if (words >> mark >> piece.count >> piece.profile >> material >> piece.length && mark.starts_with("P\\"))
            listed["P_" + mark.substr(2)] = piece;
    }
    ASSERT_EQ(listed.size(), 11u);
    for (const auto& [name, text] : NcFiles()) cut[name] = fromNcFile(text);
    for (auto& [name, piece] : listed) {
        // The list tells nothing about holes, so it borrows them from the NC file; they are really
        // tested when the drawing is compared. A part without NC file gets an empty piece in cut,
        // which then differs from the list.
        piece.holes = cut[name].holes;
        // The NC file may give a plate by its thickness alone, as "PL10". The beginning has to
        // agree, and then the full name is taken over for the comparison.
        if (cut[name].profile != piece.profile && piece.profile.starts_with(cut[name].profile))
            cut[name].profile = piece.profile;  // PL10*386
        drawn[name] = fromDrawing(readFile(Model("PlotFiles/" + name + ".dxf")), "P\\" + name.substr(2));
    }
    EXPECT_EQ(cut, listed);
    EXPECT_EQ(drawn, listed);
    // Holes of one piece times the number of such pieces: 40 + 160 + 104 + 24 = 328.
    const int holes =
        std::accumulate(cut.begin(), cut.end(), 0, [](int sum, const auto& each) { return sum + each.second.count * each.second.holes; });
    EXPECT_EQ(holes, 10 * 4 + 10 * 8 * 2 + (16 + 10) * 4 + 12 * 2) << "anchors; two parts at each girder, eaves beam and brace";

    for (const auto& [file, line] : {std::pair("bolt_list.qzr", "Bolts 172"),
                                     {"rebar_list.qzr", "R\\1 220 16 B500B 00 1400"},
                                     {"sdnf_hall.dat", "\"IPE450\" \"S355JR\""}})
        EXPECT_NE(squeezed(readFile(Model(file))).find(line), std::string::npos) << readFile(Model(file));

    // The length is asked of the assembly to which the slab belongs, not of the slab itself.
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::store::Value_t length; model::store::Db().Get<db_part_s>(id)->name == "SLAB") {
            ASSERT_TRUE(models().GetReportValue(models().GetAssemblyOf(id), "LENGTH", length));
            EXPECT_EQ(std::get<double>(length), 25500) << "as long as its slab";
        }

    for (const char* line : {"action DisplayAnalysisModelsDialog", "select diaAnalysisModels tableAnalysisModels 1",
                             "action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase Snow"})
        play(line);
    const std::string results = drive::Dump("diaAnalysisResults");
    // Takes the third value of the rows that begin with "0, 0"; their sum is what the supports
    // carry under snow.
    const std::regex reaction("0, 0 \\| [-0-9.]+ \\| 0 \\| ([0-9.]+) ");
    double carried = 0;
    for (std::sregex_iterator at(results.begin(), results.end(), reaction), end; at != end; ++at) carried += std::stod((*at)[1]);
    // The girder rises by 0.6 over 12, so it is 12.015 long, and 6 times that is 72.09.
    EXPECT_NEAR(carried, 6 * std::hypot(12, 0.6), 0.01) << results;

    for (const char* line : {"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"}) play(line);
    analysis::AnalysisModel_i& whole = *analysisGetCurrentModel();
    // A set, since many members share a name; what matters is that no other kind of part became a
    // member.
    std::set<std::string> carrying;
    for (const int member : whole.GetMembers()) carrying.insert(model::store::Db().Get<db_part_s>(whole.GetMemberPart(member))->name);
    EXPECT_EQ(carrying, (std::set<std::string>{"BRACE", "COLUMN", "EAVES", "GIRDER"})) << "no plate of a connection";
}

TEST_F(Hall, AChangeReachesWhatShowsItAndNothingElse) {
    ASSERT_TRUE(system.SaveModel());
    const std::map<int, std::string> before = Marks();
    const auto files = NcFiles();
    ASSERT_EQ(OldDrawings(), Texts_t{});

    // Finds the girder by the y of its first axis point. The dialog is filled from the part with
    // get, so that modify changes nothing but the profile. Changing and numbering are two steps
    // for undo.
    const auto changeGirder = [&](double y, const std::string& profile) {
        for (const auto& [id, mark] : before)
            if (const auto* part = model::store::Db().Get<db_part_s>(id); part->name == "GIRDER" && models().GetAxisPoints(id).at(0).y == y)
                play("objects " + std::to_string(id));
        for (const std::string& line :
             std::vector<std::string>{"action PartProperties", "push part_attrib get", "set part_attrib profile " + profile,
                                      "push part_attrib modify", "push part_attrib cancel", "action NumberModified"})
            play(line);
    };
    // The check below names what this one girder touches: itself, its two end plates and the two
    // columns.
    changeGirder(12000, "IPE500");  // on line C
    const auto check = [&] {
        // A multiset, because two columns and two end plates are expected and a third would have
        // to show. A part that wasn't there before counts as changed.
        std::multiset<std::string> changed;
        for (const auto& [id, mark] : Marks())
            if (!before.contains(id) || before.at(id) != mark) changed.insert(model::store::Db().Get<db_part_s>(id)->name);
        EXPECT_EQ(changed, (std::multiset<std::string>{"COLUMN", "COLUMN", "END PLATE", "END PLATE", "GIRDER"}));
        EXPECT_EQ(OldDrawings(),
                  (Texts_t{"A [C\\5]", "A [C\\6]", "A [G\\1]", "G   [1]", "W [P\\1]", "W [P\\2]", "W [P\\3]", "W [P\\1002]"}));
    };
    check();
    for (const char* line :
         {"action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "push diaNCFilesDialog create", "push diaNCFilesDialog close"})
        play(line);
    Texts_t written;
    // A file counts if it is new or its text differs; one that was merely written again with the
    // same content doesn't.
    for (const auto& [name, text] : NcFiles())
        if (!files.contains(name) || files.at(name) != text) written.insert(name);
    EXPECT_EQ(written, (Texts_t{"P_1", "P_2", "P_3", "P_1002", "P_9", "P_10", "P_11", "P_1004"}));

    // Twice, for the numbering and then for the profile. Marks and drawing states have to come
    // back along with the parts.
    play("action Undo");
    play("action Undo");
    EXPECT_EQ(Marks(), before);
    EXPECT_EQ(OldDrawings(), Texts_t{});
    play("action Redo");
    play("action Redo");
    check();
    ASSERT_TRUE(system.SaveModel());
    // Closed and opened again, so that the check reads marks and outdated drawings from what was
    // saved and not from memory.
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    check();

    // The option belongs to the whole process, so the old value is kept and put back right after
    // the change.
    const int cloning = std::exchange(m3_options.m3_automatic_cloning, 1);
    changeGirder(18000, "IPE400");
    m3_options.m3_automatic_cloning = cloning;
    // Counts the dimensions of a drawing opened in the background, and closes it so that the next
    // one can be opened.
    const auto dimensions = [](const char* key) {
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.OpenDrawing(all.FindDrawing(key), 3)) << key;
        const size_t count = all.GetObjectIds(GR_O_DIMENSION).size();
        all.CloseBackgroundDrawing();
        return count;
    };
    EXPECT_EQ(dimensions("A [G\\3]"), dimensions("A [G\\1]")) << "also those of skewed ends";
}

// What a fitter reads from its plans.
TEST_F(Hall, ShowsWhereItsMembersStandAtTheScaleThatIsAskedFor) {
    for (const char* line : {"action GADrawingProperties", "push gdraw_dial gr_gdraw_diming", "push gdcd_dial btnAddRule",
                             "push gdcd_dial ok", "push gdraw_dial apply", "action CreateGADrawing"})
        play(line);
    auto& all = *drawings::Drawings_i::Get();
    // What is compared between drawings. The dimensions are a multiset, as equal bays give the
    // same text several times.
    struct Sheet_s {
        double scale = 0, width = 0;
        std::multiset<std::string> dimensions;
        int struckMarks = 0;
    };
    // Opens the drawing in the background, so everything has to be copied into the sheet before it
    // is closed at the end.
    const auto read = [&](int drawing) {
        Sheet_s sheet;
        EXPECT_TRUE(all.OpenDrawing(drawing, 3));
        drExtents_s extents;
        EXPECT_TRUE(all.GetDrawingExtents(extents));
        sheet.width = extents.width;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION)) {
            drDimension_s d;
            EXPECT_TRUE(all.ReadRecord(id, d));
            const Vector_c way = d.points[1] - d.points[0];
            // The cross product gives the distance across the direction of the dimension's lines:
            // points 3000 and 400 apart with direction (0, 1) measure 3000, so the offset along
            // the lines doesn't count.
            sheet.dimensions.insert(all.FormatDimension(d, std::abs(way.x * d.direction.y - way.y * d.direction.x)));
        }
        std::vector<std::pair<Vector_c, Vector_c>> lines;
        const auto addLine = [&lines](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
            if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece)) lines.emplace_back(line->m_Start, line->m_End);
        };
        // The lines of parts and dimensions must be gathered completely before the marks are
        // tested against them.
        for (const int type : {GR_O_DRAWING_PART, GR_O_DIMENSION})
            for (const int id : all.GetObjectIds(type))
                if (const auto tree = all.CreatePresentation(*all.GetObjectById(id))) grprForEach(*tree, addLine);
        for (const int id : all.GetObjectIds(GR_O_MARK))
            for (const drawings::Rect_s& text : drawings::textsOf(id))
                sheet.struckMarks +=
                    std::ranges::any_of(lines, [&](const auto& line) { return text.IsCrossedBy(line.first, line.second); });
        sheet.scale = all.GetViewObject(all.GetViews().at(0), 0)->GetScale();
        all.CloseBackgroundDrawing();
        return sheet;
    };
    int last = 0;
    const auto draw = [&](const char* view) {
        SelectForDrawing(view);
        play("push \"Create GA-drawing\" create");
        // The drawing just created is taken to be the one with the highest identifier.
        last = std::ranges::max(all.GetAllDrawingIds());
        return read(last);
    };
    constexpr int longestOfA2 = 584;
    const Sheet_s elevation = draw("GRID A");
    // The next draw overwrites last, and this drawing is updated further below.
    const int elevationDrawing = last;
    const Sheet_s usual = draw("PLAN +5000");
    EXPECT_EQ(elevation.dimensions, (std::multiset<std::string>{"5000", "5000", "600", "12000", "30", "200", "600"}))
        << "to no middle of a plate; below the columns their grout, the slab and its footings";
    // The width of 12000, the whole length of 24000 and its four bays of 6000.
    EXPECT_EQ(usual.dimensions, (std::multiset<std::string>{"12000", "24000", "6000", "6000", "6000", "6000"}));
    EXPECT_EQ(elevation.struckMarks + usual.struckMarks, 0);
    EXPECT_EQ(usual.width, longestOfA2) << "on A3 it would be smaller than one builds by";
    EXPECT_LE(usual.scale, 100);

    for (const char* line :
         {"action CreateBeam", "keyin 0,3000,5000", "keyin 12000,3000,5600", "action Interrupt", "action NumberModified"})
        play(line);
    int keep = 0;
    EXPECT_TRUE(all.UpdateDrawing(last, 1, keep));
    const Sheet_s updated = read(last);
    // The new beam at 3000 divides a bay of 6000 into two halves.
    EXPECT_EQ(updated.dimensions.count("3000"), 2u);
    EXPECT_EQ(updated.struckMarks, 0) << "by the line of the new beam or by what measures it";

    // The footings are found by their profile, and their identifiers are joined into one line, so
    // that they are selected and changed together.
    std::string footings = "objects";
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::store::Db(model::store::DB_MODEL).Get<db_part_s>(id)->profile == "1500*1500") footings += ' ' + std::to_string(id);
    for (const std::string& line :
         {footings, std::string("action PadFootingProperties"), std::string("push diaConcretePadFooting get"),
          std::string("set diaConcretePadFooting profile 1800*1800"), std::string("push diaConcretePadFooting modify"),
          std::string("push diaConcretePadFooting cancel"), std::string("action NumberModified")})
        play(line);
    EXPECT_TRUE(all.UpdateDrawing(elevationDrawing, 1, keep));
    EXPECT_EQ(read(elevationDrawing).struckMarks, 0) << "by the footings, which have grown";

    for (const char* line :
         {"push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 50", "push gdv_dial ok", "push gdraw_dial apply"})
        play(line);
    const Sheet_s asked = draw("PLAN +5000");
    // A scale that is asked for wins over the size of the sheet: at 50 the same plan needs more
    // than the width that was enough before.
    EXPECT_EQ(asked.scale, 50);
    EXPECT_GT(asked.width, longestOfA2);
    // The scale and the added rule were applied to settings that other tests in this process use
    // as well.
    InitDrawingAttributeSets();
}

TEST_F(Hall, GivesRoomToMarksThatAreTurnedOnLater) {
    auto& all = *drawings::Drawings_i::Get();
    // Without the old drawings, select_all further below takes just those created here.
    for (const int drawing : all.GetAllDrawingIds()) EXPECT_TRUE(all.DeleteDrawing(drawing));
    // The drawings are created with part marks off and are then modified with marks on, so room
    // has to be found on sheets that are already laid out. The property dialog stays open for this
    // second round.
    for (const char* line :
         {"action AssemblyDrawingProperties",
          "tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/View creation\"",
          "set adraw_dial gr_adraw_pmark_en 1", "push adraw_dial gr_adraw_pmark", "set adpm_dial create No", "push adpm_dial ok",
          "push adraw_dial apply", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList",
          "push Drawing_selection select_all", "push adraw_dial gr_adraw_pmark", "set adpm_dial create Yes", "push adpm_dial ok",
          "push adraw_dial modify", "action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint", "push Plot cancel"})
        play(line);  // printing would tell of marks beyond the sheet
    InitDrawingAttributeSets();
}

TEST_F(Hall, TellsOfViewsThatTheirSheetCutsOff) {
    auto& all = *drawings::Drawings_i::Get();
    for (const int drawing : all.GetAllDrawingIds()) EXPECT_TRUE(all.DeleteDrawing(drawing));
    // With autoscale off the views keep a scale at which they don't fit. Each expect stands
    // directly before the action whose message it awaits: one when the drawings are created, one
    // that names the slab when they are printed.
    for (const char* line :
         {"action CastUnitDrawingProperties", "push cudraw_dial all_values",
          "tree cudraw_dial gratCastUnitDrawingAttributesMenuTree select \"Cast unit drawing properties/Layout\"",
          "set cudraw_dial gr_wdl_autoscale No", "push cudraw_dial apply", "action SelectAll", "expect \"too large for their sheet\"",
          "action CreateCastUnitDrawings", "action DrawingList", "push Drawing_selection select_all", "action PrintDrawings",
          "set Plot plot_to_file 1", "expect \"] SLAB\"", "push Plot butPrint", "push Plot cancel"})
        play(line);
    // Autoscale would otherwise stay off for the tests that follow.
    InitDrawingAttributeSets();
}

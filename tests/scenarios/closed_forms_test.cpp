// Small structures that an engineer can check by hand: modelled, loaded and calculated by the program's own commands, and read off its
// results. Units as the dialogs have them: mm, kN, kNm.

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numbers>
#include <random>
#include <sstream>

#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/crud.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

using Words_t = std::vector<std::string>;

// Splits at the separator and drops empty pieces, so several blanks in a row count as one. A piece
// made of blanks is not empty and stays, which matters for tables: a blank cell between two bars
// keeps its place and the columns after it don't shift.
Words_t wordsOf(const std::string& line, char separator = ' ') {
    std::istringstream text(line);
    Words_t words;
    for (std::string word; std::getline(text, word, separator);)
        if (!word.empty()) words.push_back(word);
    return words;
}

// Puts a text in place of each occurrence of one character. The short notation of the tables
// depends on it: an underscore stands for a blank inside a word, so that wordsOf doesn't split
// "Slab_-_rigid_diaphragm", and the commas of a place become whatever the command or the table of
// results uses.
std::string replaced(const std::string& text, char what, const char* by) {
    std::string done;
    for (const char c : text) done += c == what ? std::string(by) : std::string(1, c);
    return done;
}

void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
// The quotes keep a value with blanks, such as "Support fixed", together as one argument of the
// script line.
void set(const std::string& dialog, const std::string& field, const std::string& value) {
    play("set " + dialog + ' ' + field + " \"" + value + '"');
}

// --- Parts: "IPE300 0,0,0 6000,0,0 pinned joint split_count=1", "slab 200 0,0,0 … IsOnGround=Yes"
// An end is one of these, a "pin" about y alone, or a support of six letters for x y z and about them: x fixed, o free, s a spring of 1000
const std::map<std::string, const char*> ends{
    {"fixed", "Support fixed"}, {"pinned", "Support pinned"}, {"joint", "Connected"}, {"hinge", "Connected by a hinge"}};
// Six letters from x, o and s, so none of the named ends can be mistaken for it: "pinned" has six
// letters, too, but others. "oxsooo" leaves x free, holds y, puts a spring under z and leaves all
// three rotations free.
bool isSupport(const std::string& word) { return word.size() == 6 && word.find_first_not_of("xos") == word.npos; }
// Two commas make a place, as in "0,0,3000". Profiles, ends and settings have none in this
// notation, so the functions below can pick the places out of a line wherever they stand.
bool isPlace(const std::string& word) { return std::ranges::count(word, ',') == 2; }

// The part with the highest id, or 0 when the model has no parts. It is the one just created as
// long as ids grow, so it has to be asked for right after the command that made the part and
// before another one is added.
int newestPart() {
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    return parts.empty() ? 0 : *std::ranges::max_element(parts);
}

// Fills in the properties of a part, then creates it between the places in its line. The usual
// values are written first and the "part." words after them, so that a word in the line wins over
// the default for the same field. Ends and analysis settings in the line are left for setAnalysis,
// which needs the analysis model.
void addBar(const Words_t& words) {
    const std::map<std::string, std::string> usual{{"profile", words[0]},        {"material", "S235JR"}, {"name", "BEAM"},
                                                   {"position_depth", "Middle"}, {"rotation", "Top"},    {"position_plane", "Middle"}};
    play("action PartProperties");
    for (const auto& [field, value] : usual) set("part_attrib", field, value);
    for (const std::string& word : words)
        if (word.starts_with("part."))
            set("part_attrib", word.substr(5, word.find('=') - 5), replaced(word.substr(word.find('=') + 1), '_', " "));
    play("push part_attrib ok");
    // Gathers the places into one argument: "0,0,0 6000,0,0" becomes "pos#0:0:0;6000:0:0". The
    // prefix goes before the first place only, and a semicolon separates the ones after it.
    std::string picks;
    for (const std::string& word : words)
        if (isPlace(word)) picks += (picks.empty() ? "pos#" : ";") + replaced(word, ',', ":");
    play("run acmd_create_part_by_two_points beam " + picks);
}

// Expects the thickness as the second word and the corners after it. The corners are typed in
// order, and then the first one, words[2], is typed again to close the outline before the key ends
// the command.
void addSlab(const Words_t& words) {
    play("action ConcreteSlabProperties");
    set("diaConcreteSlab", "profile", words[1]);
    play("push diaConcreteSlab ok");
    play("action CreateConcreteSlab");
    for (const std::string& word : words)
        if (isPlace(word)) play("keyin " + word);
    play("keyin " + words[2]);
    play("key 27");
}

// Runs the polygon cut on the slab with the places of the line as corners. Unlike in addSlab the
// first corner is not repeated at the end. The prefix here is "posc#", where a beam's points take
// "pos#".
void cutOpening(int slab, const Words_t& words) {
    std::string picks;
    for (const std::string& word : words)
        if (isPlace(word)) picks += (picks.empty() ? "posc#" : ";") + replaced(word, ',', ":");
    play("run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + ' ' + picks);
}

// Cuts a round hole with a cylinder: "hole D2000 3000,2000,-1000 3000,2000,1000" makes an upright
// bar of 2 m diameter that reaches well through a 200 mm slab. The first word is dropped, so
// addBar finds the profile where it looks for it. The bar is then selected and deleted, or its own
// weight would be counted among the loads and it would enter the analysis as a member.
void drillHole(int slab, const Words_t& words) {  // by a bar that goes away
    addBar({words.begin() + 1, words.end()});
    // Read at once, while the drill is still the newest part. Its id is needed twice, for the cut
    // and for the deletion.
    const std::string drill = std::to_string(newestPart());
    play("run acmd_create_cut_with_part \"\" obj#" + std::to_string(slab) + " obj#" + drill);
    play("objects " + drill);
    play("key 46");
}

// Selects a part and passes the analysis words of its line on to the dialog for its kind. It comes
// after the analysis model has been made and before the calculation. Settings that the line
// doesn't mention are left as the program proposed them, for example the ends of a brace that is
// given by its profile and two points alone.
void setAnalysis(int part, const Words_t& words) {
    play("objects " + std::to_string(part));
    play("action AnalysisPartProperties");
    const std::string dialog = words[0] == "slab" ? "analysis_part_xm_slab_dialog" : "analysis_part_beam_dialog";
    // Counts the ends met so far, so the first end word belongs to the start of the bar and the
    // second to its end. In "xxxxox joint" the start gets the support by letters and the end
    // becomes "Connected". A line with a single end word sets the start and leaves the other end
    // as it was.
    int end = 0;
    for (const std::string& word : words) {
        if (const auto known = ends.find(word); known != ends.end())
            set(dialog, "restraint_combination" + std::to_string(++end), known->second);
        if (isSupport(word) || word == "pin") {
            // A pin uses the same six directions as a support, with everything held but the
            // rotation about y. The difference is made by the next fields, where it is a
            // connection to other members and not a support to the ground.
            const std::string number = std::to_string(++end), freedom = word == "pin" ? "xxxxox" : word;
            set(dialog, "restraint_combination" + number, "User-defined");
            set(dialog, "support" + number, word == "pin" ? "A connection" : "A support");
            for (size_t i = 0; i < 6; ++i) {
                // The letters are in the order of this list: three displacements, then three
                // rotations. In "oxsooo" the third letter is s, so uz becomes a spring and its
                // stiffness is written as well.
                const std::string direction = std::array{"ux", "uy", "uz", "rx", "ry", "rz"}[i];
                set(dialog, direction + "_type" + number, freedom[i] == 'x' ? "Fixed" : freedom[i] == 'o' ? "Free" : "Spring");
                if (freedom[i] == 's') set(dialog, direction + "_spring" + number, "1000");
            }
        }
        // What is left of the form name=value goes to the field of that name, with underscores
        // turned into blanks. Words that begin with "part." were used by addBar and are no fields
        // of this dialog.
        if (const size_t is = word.find('='); is != word.npos && !word.starts_with("part."))
            set(dialog, word.substr(0, is), replaced(word.substr(is + 1), '_', " "));
    }
    // The first button applies the settings to the selected part, the second one closes the
    // dialog. Closing it without the first would lose them.
    play("push " + dialog + " modify");
    play("push " + dialog + " cancel");
}

// --- Loads: "Line pz1=-10 0,0,0 6000,0,0"
void addLoad(const Words_t& words) {
    // Maps the first word of a load to the last part of its dialog's name. The menu commands use
    // the word itself, "CreateLineLoad" for example, so just the dialog needs this table. A word
    // that isn't listed makes at() throw, which fails the test at once.
    const std::map<std::string, std::string> dialogs{{"Point", "PointLoad"},
                                                     {"Line", "LineLoad"},
                                                     {"Area", "AreaLoad"},
                                                     {"Uniform", "DistributedLoad"},
                                                     {"Temperature", "TemperatureLoad"}};
    const std::string dialog = "diaLoadM" + dialogs.at(words[0]);
    play("action " + words[0] + "LoadProperties");
    set(dialog, "optmnu_load_group", "Live load");
    for (const std::string& word : words)
        if (const size_t is = word.find('='); is != word.npos) {
            const std::string name = word.substr(0, is), value = replaced(word.substr(is + 1), '_', " ");
            // Lets the lines use short names for magnitudes: pz1, Pz, mxx and t1 become fields
            // such as "loadm_pz1_input". Longer names like PrimaryAxisX or TemperatureChange, and
            // short ones that begin otherwise, are written as they stand. The test is by length
            // and first letter, so a new field of up to three letters that begins with p, P, m or
            // t would be taken for a magnitude.
            const bool isMagnitude = name.size() < 4 && (name[0] == 'p' || name[0] == 'P' || name[0] == 'm' || name[0] == 't');
            set(dialog, isMagnitude ? "loadm_" + name + "_input" : name, value);
        }
    play("push " + dialog + " ok");
    // The properties have been confirmed before the command starts, so the load takes them over.
    // The places are typed in the order of the line, and the last key ends the command, whose
    // number of points differs from one kind of load to the next.
    play("action Create" + words[0] + "Load");
    for (const std::string& word : words)
        if (isPlace(word)) play("keyin " + word);
    play("key 27");
}

// --- Results as the dialog shows them: "0,0,0 Fz" is a reaction, "3000,0,0 z" how a node moves, "IPE300 My" the greatest of its members
double shown(const std::string& what, const std::string& dump) {
    // Two words are needed, where to look and which column. The first decides between nodes and
    // members; for a node, a quantity that begins with F or M is a reaction and anything else a
    // displacement. "IPE300 My" starts with a profile and so goes to the members, although its
    // quantity begins with M.
    const Words_t asked = wordsOf(what);
    const bool isNode = isPlace(asked[0]), isReaction = isNode && (asked[1][0] == 'F' || asked[1][0] == 'M');
    const std::string table = isReaction ? "tableReactions" : isNode ? "tableNodes" : "tableMembers";
    // The tables write a place with a blank after each comma, "0, 0, 3000", and rows are compared
    // with it as a whole.
    const std::string place = replaced(asked[0], ',', ", ");
    // Zero means that the headings of the table haven't been read yet. It is set back at each
    // table title, so that every table gets its own headings.
    size_t column = 0;
    double most = 0;
    bool isInside = false;
    for (const std::string& line : wordsOf(dump, '\n')) {
        // A title line starts a table, and the rows after it belong to that table until the next
        // title. The flag follows the wanted table, which lets the loop pass over the rows of the
        // other ones.
        if (line.find(" table ") != line.npos) {
            isInside = line.find(table) != line.npos;
            column = 0;
            continue;
        }
        Words_t cells = wordsOf(line, '|');
        if (!isInside || cells.size() < 3) continue;
        for (std::string& cell : cells) cell = std::string(tools::Trimmed(cell));
        if (!column) {  // the headings
            // A heading is the quantity followed by a comma, as before a unit, the bare quantity,
            // or a change written with a delta. So "z" finds "Δz," as well as "z". The comma keeps
            // a short name from matching a longer one that begins with it.
            const auto found = std::ranges::find_if(cells, [&](const std::string& cell) {
                return cell.starts_with(asked[1] + ',') || cell == asked[1] || cell.starts_with("Δ" + asked[1] + ',');
            });
            // If there is no such heading, the column becomes the number of cells. Reading a row
            // of that width through at() then throws, instead of taking a value from somewhere
            // else.
            EXPECT_NE(found, cells.end()) << asked[1];
            column = static_cast<size_t>(found - cells.begin());
            continue;
        }
        // A node has to match exactly, whereas a member is found by its profile anywhere in the
        // third cell. The value is therefore the extreme over all members of that profile.
        // Structures that need the value of one particular bar give it a profile of its own, as
        // with IPE160 among IPE140.
        if (isNode ? cells[1] != place : cells[2].find(asked[0]) == std::string::npos) continue;
        const double value = tools::ReadNumber(cells.at(column)).value_or(0);
        // Compares sizes but keeps the sign, so of -45 and 30 the answer is -45. Of two values of
        // the same size the later row wins. A cell that isn't a number counts as 0, and 0 is the
        // answer, too, when no row matches.
        if (std::abs(value) >= std::abs(most)) most = value;
    }
    return most;
}

// Three bays of 7.2 m between two rows of beams, 3 m apart
const std::vector<const char*> threeBays{"IPE300 0,0,0 7200,0,0 pinned hinge",           "IPE300 7200,0,0 14400,0,0 pinned hinge",
                                         "IPE300 14400,0,0 21600,0,0 pinned pinned",     "IPE300 0,3000,0 7200,3000,0 pinned hinge",
                                         "IPE300 7200,3000,0 14400,3000,0 pinned hinge", "IPE300 14400,3000,0 21600,3000,0 pinned pinned"};

// Two storeys whose walls are braced on the far sides only: rigid floors hold the first column
const std::vector<const char*> twoFloors{
    "HEA200 0,0,0 0,0,6000 fixed joint",
    "HEB300 4000,0,0 4000,0,6000 fixed joint",
    "HEB300 0,4000,0 0,4000,6000 fixed joint",
    "HEB300 4000,4000,0 4000,4000,6000 fixed joint",
    "IPE200 0,0,3000 4000,0,3000 hinge hinge",
    "IPE200 0,0,3000 0,4000,3000 hinge hinge",
    "IPE200 0,0,6000 4000,0,6000 hinge hinge",
    "IPE200 0,0,6000 0,4000,6000 hinge hinge",
    "SHS50*4 0,4000,0 4000,4000,3000",
    "SHS50*4 0,4000,3000 4000,4000,6000",
    "SHS50*4 4000,0,0 4000,4000,3000",
    "SHS50*4 4000,0,3000 4000,4000,6000",
    "slab 200 0,0,3000 4000,0,3000 4000,4000,3000 0,4000,3000 analysis_class_type=Slab_-_rigid_diaphragm",
    "slab 200 0,0,6000 4000,0,6000 4000,4000,6000 0,4000,6000 analysis_class_type=Slab_-_rigid_diaphragm"};

// One line of the table below: what to build, what to load it with, and which results to expect.
// Parts and loads are in the notation that addBar, addSlab, setAnalysis and addLoad read, and the
// first word of each wanted pair in that of shown. The fields are filled by position, so a new one
// belongs at the end with a default if the existing entries are to stay as they are.
struct Structure_s {
    const char* name;
    std::vector<const char*> parts, loads;
    std::vector<std::pair<const char*, double>> wanted;
    // addLoad puts its loads into the group "Live load", so this is where most entries look. Those
    // that test the weight of the parts have no loads and name "Permanent" instead.
    const char* loadCase = "Live load";
};

// IPE300, as the tables have it
constexpr double E = 210, G = E / 2.6, area = 5381, Iy = 8356e4, Iz = 603.8e4, web = area / 2;  // kN, mm
// Sag in mm in the middle of a simply supported IPE300, from bending and from shear in the web. q
// comes in kN/m and is divided by 1000 to match kN and mm. For 10 kN/m on 6000 mm bending gives
// 9.62 and shear 0.21, together 9.82 mm. Without the second term the result would be off by 2 %,
// more than AreMet allows.
double sagOf(double q, double l) { return 5 * q / 1000 * std::pow(l, 4) / (384 * E * Iy) + q / 1000 * l * l / (8 * G * web); }

// The signs are those of the program: an upward reaction is positive, a displacement downwards
// negative, and a sagging moment in a beam negative. For the first entry 10 kN/m on 6 m make 60
// kN, so 30 at each support, and 10 * 36 / 8 = 45 kNm, written as -45. Over the middle support of
// two spans the beam hogs, hence +80. Wanted values are kept as formulas where that shows where
// they come from. A name becomes part of a test's name and has to be unique.
const Structure_s structures[] = {
    // Beams
    {"BeamUnderAUniformLoad",
     {"IPE300 0,0,3000 6000,0,3000 pinned pinned"},
     {"Line pz1=-10 0,0,3000 6000,0,3000"},
     {{"0,0,3000 Fz", 30}, {"IPE300 My", -45}, {"IPE300 z", -sagOf(10, 6000)}}},
    {"BeamUnderAForceInItsMiddle",
     {"IPE300 0,0,0 0,6000,0 pinned pinned"},
     {"Point Pz=-20 0,3000,0"},
     {{"0,6000,0 Fz", 10}, {"IPE300 My", -30}, {"IPE300 z", -20 * std::pow(6000, 3) / (48 * E * Iy) - 20 * 6000 / (4 * G * web)}}},
    {"CantileverUnderForcesAtItsTip",
     {"IPE300 0,0,0 4000,0,0 fixed joint"},
     {"Point Px=3 Py=2 Pz=-7 mxx=0.2 myy=5 mzz=1 4000,0,0"},
     {{"0,0,0 Fx", -3}, {"0,0,0 Fy", -2}, {"0,0,0 Fz", 7}, {"0,0,0 Mx", -0.2}, {"0,0,0 My", -33}, {"0,0,0 Mz", -9}}},
    {"BeamClampedAtBothEnds",
     {"IPE300 0,0,0 8000,0,0 fixed fixed"},
     {"Line pz1=-12 0,0,0 8000,0,0"},
     {{"0,0,0 Fz", 48}, {"0,0,0 My", -64}, {"8000,0,0 My", 64}, {"IPE300 z", -0.2 * sagOf(12, 8000) - 0.8 * 12e-3 * 64e6 / (8 * G * web)}}},
    {"CantileverUnderAForceBesideIt",  // on a bracket
     {"HEB260 0,0,0 2000,0,0 fixed joint"},
     {"Point Pz=-100 Dy_input=500 1000,400,0"},
     {{"0,0,0 Fz", 100}, {"0,0,0 Mx", 40}, {"0,0,0 My", -100}}},
    {"CantileverUnderAForceAtItsEdge",
     {"HEB260 0,0,0 2000,0,0 fixed joint"},
     {"Point Pz=-100 1000,130,130"},
     {{"0,0,0 Mx", 0}, {"0,0,0 My", -100}}},
    {"ClampedBeamUnderAForceAtAThird",
     {"IPE300 0,0,0 12000,0,0 fixed fixed"},
     {"Point Pz=-27 4000,0,0"},
     {{"0,0,0 My", -27 * 4 * 64 / 144.0}, {"12000,0,0 My", 27 * 16 * 8 / 144.0}, {"0,0,0 Fz", 27 * 64 * 20 / 1728.0}}},
    {"BeamClampedAtOneEnd",
     {"IPE300 0,0,0 8000,0,0 fixed pinned"},
     {"Line pz1=-10 0,0,0 8000,0,0"},
     {{"0,0,0 Fz", 50}, {"8000,0,0 Fz", 30}, {"0,0,0 My", -80}}},
    {"BeamOverTwoSpans",
     {"IPE300 0,0,0 8000,0,0 pinned joint", "IPE300 8000,0,0 16000,0,0 pinned pinned"},
     {"Line pz1=-10 0,0,0 16000,0,0"},
     {{"0,0,0 Fz", 30}, {"8000,0,0 Fz", 100}, {"IPE300 My", 80}}},
    {"BeamOverThreeSpans",
     {"IPE300 0,0,0 8000,0,0 pinned pinned", "IPE300 8000,0,0 16000,0,0 joint pinned", "IPE300 16000,0,0 24000,0,0 joint pinned"},
     {"Line pz1=-10 0,0,0 24000,0,0"},
     {{"0,0,0 Fz", 32}, {"8000,0,0 Fz", 88}, {"IPE300 My", 64}}},
    {"BeamWithAHingeBesideItsSupport",
     {"IPE300 0,0,0 8000,0,0 fixed joint", "IPE300 8000,0,0 14000,0,0 hinge pinned"},
     {"Line pz1=-10 0,0,0 14000,0,0"},
     {{"0,0,0 Fz", 110}, {"14000,0,0 Fz", 30}, {"0,0,0 My", -560}}},
    {"BeamOnASpring",
     {"IPE300 0,0,0 6000,0,0 fixed oxsooo"},
     {"Line pz1=-10 0,0,0 6000,0,0"},
     {{"6000,0,0 Fz",
       (10e-3 * std::pow(6000, 4) / (8 * E * Iy) + 10e-3 * 18e6 / (G * web)) / (1 + std::pow(6000, 3) / (3 * E * Iy) + 6000 / (G * web))}}},
    {"BeamOnEdge",
     {"IPE300 0,0,0 4000,0,0 fixed joint part.rotation=Front"},
     {"Point Pz=-1 4000,0,0"},
     {{"4000,0,0 z", -std::pow(4000, 3) / (3 * E * Iz) - 4000 / (G * web)}, {"0,0,0 My", -4}}},
    {"AngleThatGivesWayToTheSide",
     {"L100*100*10 0,0,0 2000,0,0 fixed joint"},
     {"Point Pz=-1 2000,0,0"},  // I = 177, about its own axes 280 and 73 cm4
     {{"2000,0,0 z", -8e9 / (6 * E * 1e4) * (1 / 280.0 + 1 / 73.0)}}},
    {"WebThatIsSheared",  // 4743 mm2 by EN 1993-1-1, 6.2.6
     {"HEB300 0,0,0 50,0,0 fixed joint"},
     {"Point Pz=-1000 50,0,0"},
     {{"HEB300 Utilisation", std::numbers::sqrt3 * 1000 / 4743 / 0.235}}},
    {"TaperedBeamUnderAnEvenMoment",  // the narrow end, 200 high, bears most
     {"HI600-200-10-15*200 0,0,0 6000,0,0 pinned pinned"},
     {"Point Pz=0 myy=60 0,0,0", "Point Pz=0 myy=-60 6000,0,0"},
     {{"HI600-200-10-15*200 My", -60}, {"HI600-200-10-15*200 Utilisation", 60e6 * 100 / (200 * 8e6 - 190 * 4.913e6) * 12 / 235}}},
    {"SlopingBeam",
     {"IPE300 0,0,0 4000,0,3000 fixed joint"},
     {"Line pz1=-10 0,0,0 4000,0,3000"},
     {{"0,0,0 Fz", 50}, {"0,0,0 My", -100}, {"IPE300 N", -30}}},
    {"DeepBeamOfConcrete",
     {"1000*300 0,0,0 3000,0,0 pinned pinned part.material=C25/30"},
     {"Line pz1=-1000 0,0,0 3000,0,0"},  // E = 31 kN/mm², I = 2.5e10 mm4
     {{"1000*300 z", -(5 * 81e12 / (384 * 31 * 2.5e10) + 9e6 / (8 * 31 / 2.4 * 250e3))}}},
    {"QuarterOfACircle",
     {"IPE300 0,0,0 3000,3000,0 fixed joint part.beam_curve=Plane_XY part.radius=3000 part.no_of_segments=12"},
     {"Point Pz=-10 3000,3000,0"},
     {{"0,0,0 Fz", 10}, {"0,0,0 Mx", 30}, {"0,0,0 My", -30}}},

    // Loads
    {"LoadThatFades",
     {"IPE300 0,0,0 6000,0,0 pinned pinned"},
     {"Line LoadFormOptionmenu=Trapezoid pz1=-12 pz2=0 0,0,0 6000,0,0"},
     {{"0,0,0 Fz", 24}, {"6000,0,0 Fz", 12}, {"IPE300 My", -12 * 36 / (9 * std::numbers::sqrt3)}}},
    {"LoadOnAPieceOfABeam",
     {"IPE300 0,0,0 6000,0,0 pinned pinned"},
     {"Line pz1=-10 a_imput=1000 b_input=2000 0,0,0 6000,0,0"},
     {{"0,0,0 Fz", 17.5}, {"6000,0,0 Fz", 12.5}}},
    {"LineOnTopOfAJoistThatStandsOnGirders",
     {"IPE400 0,0,3000 6000,0,3000 pinned pinned part.position_depth=Behind",
      "IPE400 0,5000,3000 6000,5000,3000 pinned pinned part.position_depth=Behind",
      "IPE200 3000,0,3000 3000,5000,3000 hinge hinge part.position_depth=Front"},
     {"Line pz1=-6 3000,0,3200 3000,5000,3200"},
     {{"IPE200 My", -6 * 25 / 8.0}, {"IPE400 My", -15 * 6 / 4.0}}},
    {"LineThatEndsOnCantilevers",
     {"IPE300 0,0,0 2000,0,0 fixed joint", "IPE300 0,3000,0 2000,3000,0 fixed joint"},
     {"Line pz1=-6 2000,0,0 2000,3000,0"},
     {{"0,0,0 Fz", 9}, {"0,3000,0 Fz", 9}, {"0,0,0 My", -18}, {"IPE300 Vz", -9}}},
    {"MomentInTheMiddle",
     {"IPE300 0,0,0 6000,0,0 pinned pinned"},
     {"Point Pz=0 myy=12 3000,0,0"},
     {{"0,0,0 Fz", -2}, {"6000,0,0 Fz", 2}, {"IPE300 My", 6}}},
    {"TorsionAlongABeam",
     {"IPE300 0,0,0 6000,0,0 fixed fixed"},
     {"Line t1=0.5 0,0,0 6000,0,0"},
     {{"0,0,0 Mx", -1.5}, {"6000,0,0 Mx", -1.5}}},
    {"WarmBeamBetweenWalls",
     {"IPE300 0,0,0 6000,0,0 fixed fixed"},
     {"Temperature TemperatureChange=20 0,0,0 6000,0,0"},
     {{"IPE300 N", -E* area * 12e-6 * 20}}},
    {"WarmBeamThatMayGrow",
     {"IPE300 0,0,0 6000,0,0 fixed joint"},
     {"Temperature TemperatureChange=20 0,0,0 6000,0,0"},
     {{"6000,0,0 x", 12e-6 * 20 * 6000}, {"IPE300 N", 0}}},
    {"BeamWithAWarmTop",
     {"IPE300 0,0,0 6000,0,0 pinned pinned"},
     {"Temperature TempDiffTopToBottom=30 0,0,0 6000,0,0"},
     {{"IPE300 z", 12e-6 * 30 / 300 * 36e6 / 8}, {"IPE300 My", 0}}},
    {"BeamThatIsTooLong",
     {"IPE300 0,0,0 6000,0,0 fixed fixed"},
     {"Temperature LoadSelection=Initial_axial_elongation AxialElongation=3 0,0,0 6000,0,0"},
     {{"IPE300 N", -E* area * 3 / 6000}}},
    {"OwnWeight", {"HEB300 0,3000,0 3000,3000,4000 fixed fixed"}, {}, {{"0,3000,0 Fz", 117 * 2.5 * 9.81e-3}}, "Permanent"},

    // Columns, frames and trusses
    {"ColumnHeldAtEachStorey",  // 3 m of HEA200 keep 0.761 of 1265 kN
     {"HEA200 0,0,0 0,0,6000 fixed joint", "IPE200 0,0,3000 3000,0,3000 hinge pinned", "IPE200 0,0,3000 0,3000,3000 hinge pinned",
      "IPE200 0,0,6000 3000,0,6000 hinge pinned", "IPE200 0,0,6000 0,3000,6000 hinge pinned"},
     {"Point Pz=-300 0,0,6000"},
     {{"HEA200 Utilisation", 300 / 962.0}}},
    {"ColumnThatFloorsHold", twoFloors, {"Point Pz=-300 0,0,6000"}, {{"HEA200 Utilisation", 300 / 962.0}}},
    {"StrutThatBeamsHoldSideways",  // about its own y axis it buckles on all of its 6 m, by a slenderness of 1.4: 0.345 of 1265 kN
     {"HEA200 0,0,0 6000,0,0 xxxxox oxxxox part.rotation=Front", "IPE160 3000,0,0 3000,3000,0 hinge pinned"},
     {"Point Px=-300 Pz=0 6000,0,0"},
     {{"HEA200 N", -300}, {"HEA200 Utilisation", 300 / 501.0}}},
    {"CantileverWhoseWebIsSheared",  // the outer fibre decides: 1500 cm³ at 235 N/mm²
     {"IPE450 0,0,0 2000,0,0 fixed"},
     {"Point Pz=-172 2000,0,0"},
     {{"IPE450 My", 344}, {"IPE450 Utilisation", 344 / 352.5}}},
    {"ForceBesideAColumn",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 0,0,4000 1000,0,4000 joint joint"},
     {"Point Pz=-50 1000,0,4000"},
     {{"0,0,0 Fz", 50}, {"0,0,0 My", -50}, {"HEB300 N", -50}}},
    {"ForceAtTheFaceOfAColumn",
     {"HEB300 0,0,0 0,0,4000 fixed joint"},
     {"Point Pz=-100 150,0,3000"},
     {{"0,0,0 Fz", 100}, {"0,0,0 My", -15}}},
    {"FrameOnHingesUnderWind",
     {"SHS200*8 0,0,0 0,0,4000 xxxxox joint", "SHS200*8 6000,0,0 6000,0,4000 xxxxox joint", "SHS200*8 0,0,4000 6000,0,4000 joint joint"},
     {"Point Px=10 0,0,4000"},
     {{"0,0,0 Fx", -5}, {"6000,0,0 Fx", -5}, {"0,0,0 Fz", -40 / 6.0}, {"6000,0,0 Fz", 40 / 6.0}, {"SHS200*8 My", -20}}},
    {"FrameOnHingesUnderSnow",  // H = q l² / 4h (2k + 3), k = h / l
     {"SHS200*8 0,0,0 0,0,5000 xxxxox joint", "SHS200*8 10000,0,0 10000,0,5000 xxxxox joint", "SHS200*8 0,0,5000 10000,0,5000 joint joint"},
     {"Line pz1=-6 0,0,5000 10000,0,5000"},
     {{"0,0,0 Fx", 600 / 80.0}, {"10000,0,0 Fx", -600 / 80.0}, {"0,0,0 Fz", 30}}},
    {"ClampedFrameUnderWind",  // M = P h (3k + 1) / 2 (6k + 1), k = h / l
     {"SHS200*8 0,0,0 0,0,6000 fixed joint", "SHS200*8 12000,0,0 12000,0,6000 fixed joint", "SHS200*8 0,0,6000 12000,0,6000 joint joint"},
     {"Point Px=10 0,0,6000"},
     {{"0,0,0 My", -60 * 2.5 / 8 * 1.0}, {"12000,0,0 My", -60 * 2.5 / 8 * 1.0}, {"0,0,0 Fz", -60 * 3 * 0.5 / (12 * 4)}}},
    {"GirderOnHingesBetweenColumns",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 8000,0,0 8000,0,4000 fixed joint", "IPE300 0,0,4000 8000,0,4000 hinge hinge"},
     {"Line pz1=-10 0,0,4000 8000,0,4000"},
     {{"0,0,0 Fz", 40}, {"0,0,0 My", 0}, {"IPE300 My", -80}}},
    {"GirderBelowTheHeadsOfItsColumns",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 8000,0,0 8000,0,4000 fixed joint", "IPE300 0,0,3900 8000,0,3900 hinge hinge",
      "IPE200 4000,0,3900 4000,3000,3900 hinge pinned"},
     {"Line pz1=-10 0,0,3900 8000,0,3900"},
     {{"0,0,0 Fz", 40}, {"IPE300 My", -80}, {"IPE300 N", 0}}},
    {"GirderThatKeepsItsAxis",  // 200 mm beside the column's
     {"HEB300 0,0,0 0,0,4000 fixed joint", "IPE300 200,0,4000 2200,0,4000 joint joint keep_axis=Yes"},
     {"Point Pz=-10 2200,0,4000"},
     {{"0,0,0 Fz", 10}, {"0,0,0 My", -22}, {"IPE300 My", 20}}},
    {"BeamsOnBothSidesOfAnExpansionJoint",
     {"IPE300 0,0,0 5800,0,0 pinned pinned", "IPE300 6000,0,0 12000,0,0 pinned pinned"},
     {"Line pz1=-10 0,0,0 5800,0,0"},
     {{"0,0,0 Fz", 29}, {"5800,0,0 Fz", 29}, {"6000,0,0 Fz", 0}, {"12000,0,0 Fz", 0}}},
    {"CraneBeamsOnCorbels",  // which lie 250 mm lower
     {"HEB300 0,0,0 0,0,3600 fixed joint", "HEB300 6000,0,0 6000,0,3600 fixed joint", "HEB300 12000,0,0 12000,0,3600 fixed joint",
      "HEB200 0,0,2900 0,400,2900 joint joint", "HEB200 6000,0,2900 6000,400,2900 joint joint",
      "HEB200 12000,0,2900 12000,400,2900 joint joint", "IPE400 0,400,3200 6000,400,3200 hinge hinge",
      "IPE400 6000,400,3200 12000,400,3200 hinge hinge"},
     {"Point Pz=-100 3000,400,3200", "Point Py=10 Pz=0 3000,400,3200"},
     {{"0,0,0 Fz", 50}, {"0,0,0 Mx", 20 + 16}, {"6000,0,0 Mx", 20 + 16}, {"HEB200 N", 5}}},
    {"GirderOnACorbelBesideTheColumn",
     {"HEB300 0,0,0 0,0,6000 fixed joint", "HEB200 0,0,3000 500,0,3000 joint joint", "IPE300 500,0,3000 6500,0,3000 hinge pinned"},
     {"Line pz1=-10 500,0,3000 6500,0,3000"},
     {{"6500,0,3000 Fz", 30}, {"0,0,0 Fz", 30}, {"IPE300 My", -45}, {"HEB200 My", 15}}},
    {"TriangleOfThreeBars",
     {"SHS100*5 0,0,0 4000,0,3000 pin pin", "SHS100*5 4000,0,3000 8000,0,0 pin pin", "SHS100*4 0,0,0 8000,0,0 xxxxox oxxxox"},
     {"Point Pz=-60 4000,0,3000"},
     {{"0,0,0 Fz", 30}, {"SHS100*5 N", -50}, {"SHS100*4 N", 40}}},
    {"TrussOfSevenBars",  // two panels of 4 m, 3 m high
     {"SHS100*4 0,0,0 4000,0,0 xxxxox pin", "SHS100*4 4000,0,0 8000,0,0 joint oxxxox", "SHS100*5 2000,0,3000 6000,0,3000 pin pin",
      "SHS80*4 0,0,0 2000,0,3000 pin pin", "SHS80*4 2000,0,3000 4000,0,0 pin pin", "SHS80*4 4000,0,0 6000,0,3000 pin pin",
      "SHS80*4 6000,0,3000 8000,0,0 pin pin"},
     {"Point Pz=-60 4000,0,0"},
     {{"0,0,0 Fz", 30}, {"SHS100*5 N", -40}, {"SHS100*4 N", 20}}},
    {"TrussWhosePostsAndBracesStopAtItsChords",  // the force in these is the moment by the distance of their axes
     {"SHS60*5 0,0,0 3000,0,0 xxxxox pin", "SHS60*5 3000,0,0 6000,0,0 joint oxxxox", "SHS60*4 0,0,1000 3000,0,1000 joint pin",
      "SHS60*4 3000,0,1000 6000,0,1000 joint joint", "SHS50*4 0,0,30 0,0,970 pin pin", "SHS50*4 3000,0,30 3000,0,970 pin pin",
      "SHS50*4 6000,0,30 6000,0,970 pin pin", "SHS40*4 90,0,970 2910,0,30 pin pin", "SHS40*4 5910,0,970 3090,0,30 pin pin"},
     {"Point Pz=-20 3000,0,0"},
     {{"SHS60*4 N", -30}, {"SHS40*4 N", 10 * std::hypot(1, 3)}}},
    {"RodsThatTakeOnlyTension",
     {"SHS100*5 0,0,0 0,0,4000 xxxxox joint", "SHS100*5 5000,0,0 5000,0,4000 xxxxox joint", "SHS100*5 0,0,4000 5000,0,4000 pin pin",
      "SHS50*4 0,0,0 5000,0,4000 analysis_class_type=Beam_-_tension_only",
      "SHS50*4 5000,0,0 0,0,4000 analysis_class_type=Beam_-_tension_only"},
     {"Point Px=30 Pz=0 0,0,4000", "Point Px=0 Pz=-100 5000,0,4000"},
     {{"SHS50*4 N", 30 * std::hypot(5, 4) / 5}, {"0,0,0 Fx", -30}}},
    {"CrossOfTwoBeams",
     {"IPE300 0,4000,0 8000,4000,0 pinned pinned", "IPE300 4000,0,0 4000,8000,0 pinned pinned"},
     {"Point Pz=-40 4000,4000,0"},
     {{"0,4000,0 Fz", 10}, {"4000,0,0 Fz", 10}, {"IPE300 My", -40}}},
    {"ThreeLegs",
     {"SHS100*5 3000,0,0 0,0,4000 xxxooo hinge", "SHS100*5 -1500,2598.076,0 0,0,4000 xxxooo hinge",
      "SHS100*5 -1500,-2598.076,0 0,0,4000 xxxooo joint"},
     {"Point Pz=-60 0,0,4000"},
     {{"3000,0,0 Fz", 20}, {"3000,0,0 Fx", -15}, {"SHS100*5 N", -25}}},

    // Floors, walls and roofs
    {"SlabBetweenTwoBeams",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,4000,0 6000,4000,0 pinned pinned", "slab 200 0,0,0 6000,0,0 6000,4000,0 0,4000,0"},
     {"Uniform pz1=-5 0,0,0 6000,0,0 6000,4000,0 0,4000,0 0,0,0"},
     {{"0,0,0 Fz", 30}, {"6000,4000,0 Fz", 30}, {"IPE300 My", -45}}},
    {"SlabAndItsWeight",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,4000,0 6000,4000,0 pinned pinned", "slab 200 0,0,0 6000,0,0 6000,4000,0 0,4000,0"},
     {},
     {{"0,0,0 Fz", (0.2 * 6 * 2500 + 42.2 * 3) * 9.81e-3}},
     "Permanent"},
    {"SlabWithAnOpening",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,4000,0 6000,4000,0 pinned pinned", "slab 200 0,0,0 6000,0,0 6000,4000,0 0,4000,0",
      "cut 2000,1000,0 4000,1000,0 4000,3000,0 2000,3000,0"},
     {},
     {{"0,0,0 Fz", (0.2 * 5 * 2500 + 42.2 * 3) * 9.81e-3}},
     "Permanent"},
    {"SlabWithARoundHole",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,4000,0 6000,4000,0 pinned pinned", "slab 200 0,0,0 6000,0,0 6000,4000,0 0,4000,0",
      "hole D2000 3000,2000,-1000 3000,2000,1000"},
     {},
     {{"0,0,0 Fz", (0.2 * (24 - std::numbers::pi) / 4 * 2500 + 42.2 * 3) * 9.81e-3}},
     "Permanent"},
    {"SlabOnTheGround",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 6000,0,0 6000,0,4000 fixed joint",
      "slab 200 0,0,0 6000,0,0 6000,4000,0 0,4000,0 supported=Yes"},
     {},
     {{"0,0,0 Fz", 117 * 4 * 9.81e-3}},
     "Permanent"},
    {"PartitionAcrossAFloorOfBeams",  // from the middle of one bay to that of the next
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,3000,0 6000,3000,0 pinned pinned", "IPE300 0,6000,0 6000,6000,0 pinned pinned"},
     {"Line pz1=-10 3000,1500,0 3000,4500,0"},
     {{"0,3000,0 Fz", 11.25}}},
    {"PartitionAskewOverJoists",  // each gets what lies beside it
     {"IPE300 0,0,0 0,6000,0 pinned pinned", "IPE400 3000,0,0 3000,6000,0 pinned pinned", "IPE300 6000,0,0 6000,6000,0 pinned pinned"},
     {"Line pz1=-6 0,0,0 6000,6000,0"},
     {{"IPE400 My", -6 * std::numbers::sqrt2 * 36 / 12}, {"3000,0,0 Fz", 6 * std::numbers::sqrt2 * 6 / 4}}},
    {"FloorOnJoistsOfATurnedBuilding",  // by 7 to 24, with the direction that the dialog offers. Its fourth value follows the others
     {"IPE400 6000,0,0 4320,5760,0 pinned pinned", "IPE400 11760,1680,0 10080,7440,0 pinned pinned",
      "IPE200 6000,0,0 11760,1680,0 hinge hinge", "IPE240 5160,2880,0 10920,4560,0 hinge hinge",
      "IPE200 4320,5760,0 10080,7440,0 hinge hinge"},
     {"Area pz1=-5 pz2=-5 pz3=-5 6000,0,0 11760,1680,0 10080,7440,0"},
     {{"IPE240 My", -15 * 36 / 8.0}, {"IPE200 My", -7.5 * 36 / 8}, {"6000,0,0 Fz", 45}}},
    {"MachineOnASlabOverJoists",
     {"IPE400 0,0,0 0,6000,0 pinned pinned", "IPE400 6000,0,0 6000,6000,0 pinned pinned", "IPE240 0,2000,0 6000,2000,0 hinge hinge",
      "IPE200 0,4000,0 6000,4000,0 hinge hinge", "slab 200 0,0,300 6000,0,300 6000,6000,300 0,6000,300"},
     {"Point Pz=-20 3000,2500,400"},
     {{"IPE240 My", -15 * 6 / 4.0}, {"IPE200 My", -5 * 6 / 4.0}}},
    {"FloorThatSpansBothWays",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,6000,0 6000,6000,0 pinned pinned", "IPE300 0,0,0 0,6000,0 pinned pinned",
      "IPE300 6000,0,0 6000,6000,0 pinned pinned"},
     {"Area pz1=-5 pz2=-5 pz3=-5 pz4=-5 LoadSpanning=Double 0,0,0 6000,0,0 6000,6000,0"},
     {{"0,0,0 Fz", 45}, {"6000,6000,0 Fz", 45}, {"IPE300 My", -15 * 36 / 12.0}}},
    {"SlabThatSpansBothWays",  // triangles on its short sides
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,9000,0 6000,9000,0 pinned pinned", "IPE500 0,0,0 0,9000,0 pinned pinned",
      "IPE500 6000,0,0 6000,9000,0 pinned pinned",
      "slab 200 0,0,0 6000,0,0 6000,9000,0 0,9000,0 loadgen_group1=Live_load LoadGenerationValue1=5"},
     {"Point Pz=-0.001 0,0,0"},
     {{"IPE300 My", -15 * 36 / 12.0}, {"IPE500 My", -15 * 81 / 24.0 * (3 - 4 / 9.0)}}},
    {"SlabTwiceAsLongAsWide",  // it spans the short way
     {"IPE300 0,0,0 3000,0,0 pinned pinned", "IPE300 0,9000,0 3000,9000,0 pinned pinned", "IPE500 0,0,0 0,9000,0 pinned pinned",
      "IPE500 3000,0,0 3000,9000,0 pinned pinned",
      "slab 200 0,0,0 3000,0,0 3000,9000,0 0,9000,0 loadgen_group1=Live_load LoadGenerationValue1=4"},
     {"Point Pz=-0.001 0,0,0"},
     {{"IPE300 My", 0}, {"IPE500 My", -6 * 81 / 8.0}}},
    {"FloorLoadOnTopOfASlab",  // 200 above joists that are less deep than their girders
     {"IPE500 0,0,3000 6000,0,3000 pinned pinned part.position_depth=Behind",
      "IPE500 0,5000,3000 6000,5000,3000 pinned pinned part.position_depth=Behind",
      "IPE200 0,0,3000 0,5000,3000 hinge hinge part.position_depth=Behind",
      "IPE200 3000,0,3000 3000,5000,3000 hinge hinge part.position_depth=Behind",
      "IPE200 6000,0,3000 6000,5000,3000 hinge hinge part.position_depth=Behind"},
     {"Uniform pz1=-2 0,0,3200 6000,0,3200 6000,5000,3200 0,5000,3200 0,0,3200"},
     {{"0,0,3000 Fz", 15}, {"IPE200 My", -6 * 25 / 8.0}}},
    {"FloorOfThreeBays",
     threeBays,
     {"Area pz1=-4 pz2=-4 pz3=-4 pz4=-4 PrimaryAxisX=0 PrimaryAxisY=1 0,0,0 21600,0,0 21600,3000,0"},
     {{"0,0,0 Fz", 21.6}, {"7200,0,0 Fz", 43.2}, {"IPE300 Vz", 21.6}, {"IPE300 My", -21.6 * 7.2 / 4}}},
    {"UniformLoadOnThreeBays",
     threeBays,
     {"Uniform pz1=-4 PrimaryAxisX=0 PrimaryAxisY=1 0,0,0 21600,0,0 21600,3000,0 0,3000,0 0,0,0"},
     {{"0,0,0 Fz", 21.6}, {"7200,0,0 Fz", 43.2}, {"IPE300 Vz", 21.6}, {"IPE300 My", -21.6 * 7.2 / 4}}},
    {"PartitionBetweenTwoRowsOfBeams",
     threeBays,
     {"Line pz1=-10 0,1500,0 21600,1500,0"},
     {{"0,0,0 Fz", 18}, {"7200,0,0 Fz", 36}, {"IPE300 Vz", 18}, {"IPE300 My", -18 * 7.2 / 4}}},
    {"WindOnAWallOfColumns",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 0,5000,0 0,5000,4000 fixed joint", "HEB300 0,10000,0 0,10000,4000 fixed joint"},
     {"Area px1=1 px2=1 px3=1 px4=1 PrimaryAxisX=0 PrimaryAxisY=1 0,0,0 0,10000,0 0,10000,4000"},
     {{"0,5000,0 Fx", -20}, {"0,0,0 Fx", -10}, {"0,5000,0 My", -40}}},
    {"WindOnRails",  // all as the dialog offers it: the direction is square to the wall
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 0,6000,0 0,6000,4000 fixed joint", "IPE300 0,0,2000 0,6000,2000",
      "IPE200 0,0,4000 0,6000,4000"},
     {"Area px1=1 px2=1 px3=1 px4=1 0,0,0 0,6000,0 0,6000,4000"},
     {{"0,0,0 Fx", -12}, {"IPE300 Vy", 3}, {"IPE300 Mz", 4.5}, {"IPE200 Mz", 4.5}}},
    {"BeamsBelowARigidFloor",
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE300 0,6000,0 6000,6000,0 pinned pinned",
      "slab 250 0,0,150 6000,0,150 6000,6000,150 0,6000,150 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Line pz1=-10 0,0,0 6000,0,0"},
     {{"0,0,0 Fx", 0}, {"IPE300 My", -45}}},
    {"BeamsOfTwoHeightsBelowARigidFloor",  // only the floor holds the loaded one along its axis, and doesn't clamp it
     {"IPE500 0,0,0 6000,0,0 pinned pinned", "IPE500 0,6000,0 6000,6000,0 pinned pinned", "IPE300 0,3000,100 6000,3000,100 oxxxoo oxxxoo",
      "slab 250 0,0,250 6000,0,250 6000,6000,250 0,6000,250 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Line pz1=-10 0,3000,100 6000,3000,100"},
     {{"IPE300 My", -45}}},
    {"RigidFloorOverColumnsOfTwoHeights",  // the lower one hangs in it and helps nobody
     {"HEB300 0,0,0 0,0,3000 fixed joint", "HEB300 0,3000,0 0,3000,3000 fixed joint", "HEB300 6000,0,0 6000,0,2900 pinned joint",
      "slab 250 0,0,3150 6000,0,3150 6000,3000,3150 0,3000,3150 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Point Px=10 0,0,3000", "Point Px=10 0,3000,3000"},
     {{"0,0,0 Fx", -10}, {"0,3000,0 Fx", -10}, {"6000,0,0 Fx", 0}}},
    {"WindOnRailsOfTheOtherWall",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 6000,0,0 6000,0,4000 fixed joint", "IPE300 0,0,2000 6000,0,2000",
      "IPE200 0,0,4000 6000,0,4000"},
     {"Area py1=1 py2=1 py3=1 py4=1 0,0,0 6000,0,0 6000,0,4000"},
     {{"0,0,0 Fy", -12}, {"IPE300 Mz", -4.5}, {"IPE200 Mz", -4.5}}},
    {"WindOnABeamBelowARigidFloor",  // which takes it
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE200 0,4000,0 6000,4000,0 pinned pinned",
      "slab 200 0,0,100 6000,0,100 6000,4000,100 0,4000,100 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Line py1=4 0,0,0 6000,0,0"},
     {{"IPE300 Mz", 0}, {"0,0,0 Fy", -12}}},
    {"WarmBeamBelowARigidFloor",  // it buckles only upwards: 0.920 of 1265 kN
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE200 0,4000,0 6000,4000,0 pinned pinned",
      "slab 200 0,0,250 6000,0,250 6000,4000,250 0,4000,250 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Temperature TemperatureChange=20 0,-100,-100 6000,100,100"},
     {{"IPE300 N", -E* area * 12e-6 * 20}, {"IPE300 Utilisation", E* area * 12e-6 * 20 / (0.920 * 0.235 * area)}}},
    {"WindOnABeamThatCrossesAnOpening",  // whose ends the floor clamps sideways
     {"IPE300 0,0,0 6000,0,0 pinned pinned", "IPE200 0,2000,0 6000,2000,0 pinned pinned",
      "slab 200 0,0,100 6000,0,100 6000,4000,100 0,4000,100 analysis_class_type=Slab_-_rigid_diaphragm",
      "cut 1000,1000,100 5000,1000,100 5000,3000,100 1000,3000,100"},
     {"Line py1=1 0,2000,0 6000,2000,0"},
     {{"IPE200 Mz", 3}}},
    {"ColumnWithASpliceAboveARigidFloor",  // a beam over two equal spans
     {"HEB240 0,0,0 0,0,3500 pinned joint", "HEB240 0,0,3500 0,0,6000 joint joint", "IPE300 0,0,3000 4000,0,3000 hinge fixed",
      "IPE300 0,0,6000 4000,0,6000 hinge fixed", "IPE300 4000,0,3000 4000,4000,3000 fixed fixed",
      "IPE300 4000,0,6000 4000,4000,6000 fixed fixed",
      "slab 200 0,0,3100 4000,0,3100 4000,4000,3100 0,4000,3100 analysis_class_type=Slab_-_rigid_diaphragm",
      "slab 200 0,0,6100 4000,0,6100 4000,4000,6100 0,4000,6100 analysis_class_type=Slab_-_rigid_diaphragm"},
     {"Point Px=0 Py=32 Pz=0 0,0,4500"},
     {{"HEB240 My", 19.5}}},

    // What holds what
    {"ColumnWithASpliceBelowItsBeam",  // 300 mm; it doesn't go on twice
     {"HEB240 0,0,0 0,0,3300 fixed joint", "HEB240 0,0,3300 0,0,7000 joint joint",
      "IPE450 0,0,3600 4000,0,3600 hinge pinned part.position_depth=Behind"},
     {"Point Pz=-1000 0,0,7000"},
     {{"0,0,7000 z", -1000 * 7000 / (E * 10600)}}},
    {"ColumnsThatAreAllClamped",  // at their splice, too, where nothing but the lower one is
     {"HEB240 0,0,0 0,0,4400 fixed joint", "HEB240 0,0,4400 0,0,7000 fixed joint"},
     {"Point Px=1 Pz=-10 0,0,7000"},
     {{"0,0,0 Fz", 10}, {"0,0,0 My", -7}}},
    {"JoistsOnAGirderBesideItsColumns",  // one touches the column's head, the other one does not: neither clamps the hinged girder
     {"HEB240 0,0,0 0,0,5000 fixed joint", "HEB240 9000,0,0 9000,0,5000 fixed joint",
      "IPE400 0,0,5000 9000,0,5000 hinge hinge part.position_depth=Behind part.name=GIRDER",
      "IPE180 150,0,5000 150,6000,5000 hinge pinned part.position_depth=Front",
      "IPE180 8800,0,5000 8800,6000,5000 hinge pinned part.position_depth=Front"},
     {"Line pz1=-5 name_filter=GIRDER 0,0,5000 9000,0,5000"},
     {{"IPE400 My", -5 * 81 / 8.0}, {"HEB240 My", 0}}},
    {"WindOnPostsNamedByTwoWords",
     {"HEA200 0,0,0 0,0,6000 fixed joint part.name=COLUMN", "HEA200 6000,0,0 6000,0,6000 fixed joint part.name=GABLE_POST",
      "HEA200 12000,0,0 12000,0,6000 fixed joint part.name=COLUMN", "HEA200 9000,0,0 9000,0,6000 fixed joint part.name=POST_GABLE"},
     {"Area py1=1 py2=1 py3=1 py4=1 name_filter=GABLE_POST_COLUMN 0,0,0 12000,0,0 12000,0,6000"},
     {{"0,0,0 Fy", -18}, {"6000,0,0 Fy", -36}, {"9000,0,0 Fy", 0}, {"12000,0,0 Fy", -18}}},
    {"JoistsBetweenGirdersBesideTheirColumn",
     {"HEB240 0,0,0 0,0,8000 fixed joint", "HEB240 9000,0,0 9000,0,8000 fixed joint",
      "IPE400 0,0,5000 9000,0,5000 hinge hinge part.position_depth=Behind part.name=GIRDER",
      "IPE180 150,0,5000 150,6000,5000 hinge pinned part.position_depth=Behind"},
     {"Line pz1=-5 name_filter=GIRDER 0,0,5000 9000,0,5000"},
     {{"IPE400 My", -5 * 81 / 8.0}, {"HEB240 My", 0}}},
    {"BeamOnAShallowerGirder",
     {"HEB240 6000,0,4200 6000,6000,4200 pinned pinned part.position_depth=Behind",
      "IPE300 0,3000,4500 12000,3000,4500 pinned pinned part.position_depth=Behind"},
     {"Line pz1=-10 0,3000,4500 12000,3000,4500"},
     {{"HEB240 My",
       -1.5 * sagOf(10, 12000) /
           (std::pow(12000, 3) / (48 * E * Iy) + 12000 / (4 * G * web) + std::pow(6000, 3) / (48 * E * 11259e4) + 6000 / (4 * G * 5300))}}},
    {"BraceThatPassesBelowPurlins",  // 56 mm: it buckles over 8485 mm, where 0.0947 of 251 kN are left
     {"CHS88.9*4 0,0,0 6000,6000,0 pinned oxxxoo", "IPE160 2000,0,180 2000,6000,180 pinned pinned",
      "IPE160 4000,0,180 4000,6000,180 pinned pinned"},
     {"Point Px=-14.142 Py=-14.142 Pz=0 6000,6000,0"},
     {{"CHS88.9*4 N", -20}, {"CHS88.9*4 Utilisation", 20 / 23.75}}},
    {"HallsOnBothSidesOfAnExpansionJoint",  // 160 mm between their columns
     {"HEB240 0,0,0 0,0,4500 fixed joint", "HEB240 6000,0,0 6000,0,4500 fixed joint", "HEB240 6400,0,0 6400,0,4500 fixed joint",
      "HEB240 12400,0,0 12400,0,4500 fixed joint", "IPE400 0,0,4500 6000,0,4500 hinge hinge",
      "IPE400 6400,0,4500 12400,0,4500 hinge hinge"},
     {"Point Px=20 Pz=0 0,0,4500"},
     {{"0,0,0 Fx", -10}, {"6000,0,0 Fz", 0}, {"6400,0,0 Fx", 0}}},
    {"RaftersOnAPostThatEndsBelowThem",  // the post's load goes straight down, and the roof keeps its slope
     {"IPE300 0,0,4000 4000,0,4800 xxxxoo joint part.position_depth=Behind",
      "IPE300 4000,0,4800 8000,0,4000 joint oxxxoo part.position_depth=Behind", "HEB240 4000,0,0 4000,0,4500 pinned joint"},
     {"Point Pz=-10 4000,0,4800"},
     {{"4000,0,0 Fz", 10}, {"4000,0,4800 z", -10 * 4800 / (E * 10600)}}},
    {"BeamThatStopsShortOfItsColumn",  // by 60 mm, and carries a joist there
     {"HEB240 0,0,0 0,0,5000 fixed joint", "IPE400 180,0,4000 6000,0,4000 hinge pinned part.position_depth=Behind",
      "IPE180 250,0,4000 250,4000,4000 hinge pinned part.position_depth=Front"},
     {"Point Pz=-10 3090,0,4000"},
     {{"0,0,0 Fz", 5}}},
    {"PurlinsOnStoolsThatATieJoins",  // 60 and 25 mm above their girders
     {"IPE300 0,0,0 6000,0,0 xxxxoo xxxxoo", "IPE300 0,4000,0 6000,4000,0 xxxxoo xxxxoo",
      "IPE140 2000,0,210 2000,4000,210 hinge hinge part.position_depth=Front",
      "IPE160 4000,0,175 4000,4000,175 hinge hinge part.position_depth=Front", "D20 2000,2000,280 4000,2000,255 hinge hinge"},
     {"Point Pz=-12 2000,2000,210"},
     {{"0,0,0 Fz", 4}, {"6000,4000,0 Fz", 2}, {"IPE140 My", -12}}},
    {"BraceAtAPostThatEndsBelowItsRafters",  // it stays below them, too, and pulls neither down nor beyond the ridge
     {"HEB240 0,0,0 0,0,4000 fixed joint", "HEB240 6000,0,0 6000,0,4300 fixed joint", "HEB240 12000,0,0 12000,0,4000 fixed joint",
      "IPE400 0,0,4000 6000,0,4600 hinge hinge part.position_depth=Behind",
      "IPE400 6000,0,4600 12000,0,4000 hinge hinge part.position_depth=Behind", "CHS114.3*5 0,0,500 6000,0,4300 hinge hinge"},
     {"Point Pz=-10 3000,0,4300"},
     {{"IPE400 My", -15}, {"6000,0,4600 z", -5 * 4600 / (E * 10600)}}},
    {"BracketOnAColumnWithAHingedFoot",  // which doesn't let it turn about its own axis
     {"HEB240 0,0,0 0,0,4000 pinned joint", "IPE300 0,0,4000 0,4000,4000 hinge pinned", "IPE300 0,0,4000 4000,0,4000 hinge pinned",
      "HEB200 0,0,2000 800,0,2000 joint joint"},
     {"Point Py=1 Pz=0 800,0,2000"},
     {{"0,0,0 Mz", -0.8}, {"0,0,0 Fy", -0.5}}},
    {"SnowOverABracedRoofThatEndsBesideItsLastPurlin",  // 300 mm, in which a brace is nearer
     {"IPE400 0,0,0 6000,0,0 pinned pinned", "IPE400 0,6000,0 6000,6000,0 pinned pinned",
      "IPE160 0,0,200 0,6000,200 hinge hinge part.position_depth=Front",
      "IPE180 3000,0,200 3000,6000,200 hinge hinge part.position_depth=Front",
      "IPE200 5700,0,200 5700,6000,200 hinge hinge part.position_depth=Front", "CHS88.9*4 0,0,0 6000,6000,0 hinge hinge"},
     {"Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 PrimaryAxisX=1 PrimaryAxisY=0 0,0,200 6000,0,200 6000,6000,200"},
     {{"IPE200 My", -(1.35 + 0.3 * (1 + 0.15 / 2.7)) * 36 / 8}, {"CHS88.9*4 My", 0}}},
    {"DeckWithoutAJoistAtOneEdge",  // it reaches out over the first one, and lifts the next
     {"IPE400 0,0,0 6000,0,0 pinned pinned", "IPE400 0,6000,0 6000,6000,0 pinned pinned", "IPE200 1500,0,0 1500,6000,0 hinge hinge",
      "IPE220 3000,0,0 3000,6000,0 hinge hinge", "IPE240 4500,0,0 4500,6000,0 hinge hinge", "IPE270 6000,0,0 6000,6000,0 hinge hinge"},
     {"Area pz1=-5 pz2=-5 pz3=-5 pz4=-5 0,0,0 6000,0,0 6000,6000,0"},
     {{"0,0,0 Fz", 45},
      {"IPE200 My", -5 * (1.5 * (1 + 0.75 / 1.5) + 0.75) * 36 / 8},
      {"IPE220 My", -5 * (1.5 - 1.5 * 0.75 / 1.5) * 36 / 8},
      {"IPE240 My", -5 * 1.5 * 36 / 8}}},
    {"DeckWithoutJoistsAtBothEdges",
     {"IPE400 0,0,0 6000,0,0 pinned pinned", "IPE400 0,6000,0 6000,6000,0 pinned pinned", "IPE200 2000,0,0 2000,6000,0 hinge hinge",
      "IPE220 4000,0,0 4000,6000,0 hinge hinge"},
     {"Area pz1=-5 pz2=-5 pz3=-5 pz4=-5 0,0,0 6000,0,0 6000,6000,0"},
     {{"0,0,0 Fz", 45}, {"IPE200 My", -5 * 3 * 36 / 8.0}, {"IPE220 My", -5 * 3 * 36 / 8.0}}},
    {"ColumnBesideTheAxisOfTheOneBelow",  // with a beam at the step, which holds nothing
     {"HEA600 0,0,0 0,0,4000 fixed joint", "HEA300 150,0,4000 150,0,7000 joint joint", "IPE200 0,0,4000 0,4000,4000 joint joint"},
     {"Point Pz=-100 150,0,7000"},
     {{"0,0,0 My", -15}, {"HEA600 Mz", 15}, {"HEA600 Vy", 0}, {"HEA300 Mz", 0}}},
    {"CraneBeamAtTheEndOfABracket",  // its flange reaches there
     {"HEA400 0,0,0 0,0,7000 fixed joint", "HEA400 0,6000,0 0,6000,7000 fixed joint", "HEA240 0,0,4500 600,0,4500 joint joint",
      "HEA240 0,6000,4500 600,6000,4500 joint joint", "HEA300 450,0,4615 450,6000,4615 hinge hinge part.position_depth=Front"},
     {"Point Pz=-100 450,3000,4615"},
     {{"0,0,0 My", -50 * 0.45}, {"HEA240 My", 50 * 0.45}}},
    {"MonorailWithAGapBelowThreeBeams",  // 70 mm
     {"IPE300 0,-500,0 0,500,0 xxxoxo xxxoxo", "IPE300 3000,-500,0 3000,500,0 xxxoxo xxxoxo", "IPE300 6000,-500,0 6000,500,0 xxxoxo xxxoxo",
      "IPE240 0,0,-220 6000,0,-220 part.position_depth=Behind"},
     {"Point Pz=-10 3000,0,-220"},
     {{"3000,-500,0 Fz", 5}}},
    {"FootThatIsFreeToTwist",  // the clamped one takes all
     {"CHS323.9*12.5 0,0,0 0,0,3600 pinned joint", "CHS323.9*12.5 6000,0,0 6000,0,3600 fixed joint",
      "HEA200 0,0,3600 6000,0,3600 joint joint"},
     {"Point Py=10 3000,0,3600"},
     {{"0,0,0 Mz", 0}, {"6000,0,0 Mz", 30}}},
    {"FootThatAloneKeepsItsColumnFromSpinning",
     {"HEA200 0,0,0 0,0,3600 pinned joint", "HEA200 0,0,3600 0,1000,3600 joint joint", "IPE200 0,0,3600 6000,0,3600 hinge fixed"},
     {"Point Px=10 0,1000,3600"},
     {{"0,0,0 Mz", 10}}},
    {"SnowInThePlaneOfRafters",  // 222 mm below the purlins that carry it
     {"IPE300 0,0,0 6000,0,0 xxxxoo xxxxoo", "IPE300 0,5000,0 6000,5000,0 xxxxoo xxxxoo", "IPE140 0,0,222 0,5000,222 hinge hinge",
      "IPE160 3000,0,222 3000,5000,222 hinge hinge", "IPE140 6000,0,222 6000,5000,222 hinge hinge"},
     {"Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,0,0 6000,0,0 6000,5000,0"},
     {{"IPE160 My", -3 * 25 / 8.0}, {"IPE140 My", -1.5 * 25 / 8}}},
    {"SnowBelowPurlinsThatOverhang",
     {"IPE300 0,600,0 6000,600,0 xxxxoo xxxxoo", "IPE300 0,5600,0 6000,5600,0 xxxxoo xxxxoo", "IPE140 0,0,220 0,6200,220 joint joint",
      "IPE160 3000,0,230 3000,6200,230 joint joint", "IPE140 6000,0,220 6000,6200,220 joint joint"},
     {"Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,0,0 6000,0,0 6000,6200,0"},
     {{"IPE160 Vz", 7.5}, {"0,600,0 Fz", 9.3}}},
    {"SnowOnPurlinsThatAreDeeperThanTheirGirders",  // drawn in the girders, at the underside, the middle and the top of the purlins
     {"HEA200 0,0,0 6000,0,0 xxxxoo xxxxoo", "HEA200 0,6000,0 6000,6000,0 xxxxoo xxxxoo",
      "IPE220 0,-1000,95 0,7000,95 joint joint part.position_depth=Front",
      "IPE240 3000,-1000,95 3000,7000,95 joint joint part.position_depth=Front",
      "IPE220 6000,-1000,95 6000,7000,95 joint joint part.position_depth=Front"},
     {"Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,-1000,0 6000,-1000,0 6000,7000,0",
      "Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,-1000,95 6000,-1000,95 6000,7000,95",
      "Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,-1000,205 6000,-1000,205 6000,7000,205",
      "Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 0,-1000,315 6000,-1000,315 6000,7000,315"},
     {{"IPE240 My", -4 * 3 * (36 / 8.0 - 0.5)}}},
    {"WindOnRailsThatAreDeeperThanTheirPosts",
     {"HEA140 0,0,0 0,0,4000 fixed joint", "HEA140 0,6000,0 0,6000,4000 fixed joint", "IPE160 -146.5,0,2000 -146.5,6000,2000 hinge hinge",
      "IPE160 -146.5,0,3900 -146.5,6000,3900 hinge hinge"},
     {"Area px1=1 px2=1 px3=1 px4=1 0,0,0 0,6000,0 0,6000,3900"},
     {{"0,0,0 Fx", -11.7}, {"IPE160 Mz", 0.95 * 36 / 8.0}}},
    {"SnowDrawnFlatBelowAPitchedRoof",  // at its eaves
     {"IPE300 0,0,0 6000,0,1200 fixed joint", "IPE300 6000,0,1200 12000,0,0 joint fixed", "IPE300 0,5000,0 6000,5000,1200 fixed joint",
      "IPE300 6000,5000,1200 12000,5000,0 joint fixed", "IPE140 3000,0,825 3000,5000,825 hinge hinge",
      "IPE160 6000,0,1430 6000,5000,1430 hinge hinge", "IPE140 9000,0,825 9000,5000,825 hinge hinge"},
     {"Area pz1=-1 pz2=-1 pz3=-1 pz4=-1 3000,0,0 9000,0,0 9000,5000,0"},
     {{"IPE160 My", -3 * 25 / 8.0}, {"IPE140 My", -1.5 * 25 / 8}}},
    {"WindInThePlaneOfColumnsBehindTheirRails",
     {"HEB300 0,0,0 0,0,4000 fixed joint", "HEB300 0,6000,0 0,6000,4000 fixed joint", "IPE160 -195,0,2000 -195,6000,2000 hinge hinge",
      "IPE160 -195,0,3900 -195,6000,3900 hinge hinge"},
     {"Area px1=1 px2=1 px3=1 px4=1 0,0,0 0,6000,0 0,6000,3900"},
     {{"0,0,0 Fx", -11.7}, {"IPE160 Mz", 0.95 * 36 / 8.0}}},
    {"SnowOnRafters",  // by the area of the roof itself
     {"IPE300 0,0,0 4000,0,3000 fixed joint", "IPE300 0,3000,0 4000,3000,3000 fixed joint"},
     {"Area pz1=-2 pz2=-2 pz3=-2 pz4=-2 PrimaryAxisX=0 PrimaryAxisY=1 0,0,0 4000,0,3000 4000,3000,3000"},
     {{"0,0,0 Fz", 15}, {"0,3000,0 Fz", 15}, {"0,0,0 My", -30}}},
};

// GoogleTest appends this to the name of the test, so that a single structure can be run by a
// filter. It accepts letters, digits and underscores only, which is why the names in the table
// have no blanks or hyphens.
std::string nameOf(const testing::TestParamInfo<Structure_s>& info) { return info.param.name; }

// GoogleTest finds this function by the namespace of its argument, so it has to stay in the same
// one as the struct. Without it a failing test would print the raw bytes of the parameter.
void PrintTo(const Structure_s& structure, std::ostream* out) { *out << structure.name; }

// Needs no members: the structure comes in as the parameter, and System is created in the test
// body, so that it is set up and torn down for each structure.
class ClosedForms : public testing::TestWithParam<Structure_s> {};

}  // namespace

// Models it, calculates, and answers what the window of results shows.
static std::string calculate(System& system, const std::vector<std::string>& lines, const std::vector<std::string>& loads,
                             const char* loadCase) {
    system.NewModel();
    // Ordered by id, which does two things: the last entry is the newest part, and the analysis
    // settings are applied in the order of creation. The words are kept because the ends in them
    // can't be set before the analysis model exists.
    std::map<int, Words_t> parts;
    for (const std::string& line : lines) {
        const Words_t words = wordsOf(line);
        // Openings and holes are no parts of their own. They go into the part added last, so their
        // line has to follow that of the slab, and nothing is entered in the map for them.
        if (words[0] == "cut" || words[0] == "hole") {
            (words[0] == "cut" ? cutOpening : drillHole)(parts.rbegin()->first, words);
            continue;
        }
        if (words[0] == "slab")
            addSlab(words);
        else
            addBar(words);
        parts[newestPart()] = words;
    }
    // The loads come after all the parts and before the selection, so that SelectAll finds both in
    // place when the analysis model is made from it.
    for (const std::string& line : loads) addLoad(wordsOf(line));
    play("action SelectAll");
    play("action NewAnalysisModel");
    play("push diaAnalysisModelAttributesNew ok");
    // This waits until the new analysis model has been confirmed, because the ends are set for its
    // members, and it precedes the calculation, which has to use them.
    for (const auto& [id, words] : parts) setAnalysis(id, words);
    // Prepared before the command that brings up the question, since the answer can't be given
    // while the command is waiting for it. A second calculation needs it again, as a later test
    // shows.
    system.Answer("qualified", 1);
    play("action RunAnalysis");
    // The load case is chosen after the window is open and before it is dumped: the dump holds
    // what the window shows at that moment, so the order decides which case the numbers belong to.
    play("action DisplayAnalysisResults");
    set("diaAnalysisResults", "optLoadCase", loadCase);
    return drive::Dump("diaAnalysisResults");
}

// Calculates a structure once and reads all its wanted values from the same dump. Each value may
// be off by 1 % and 0.0011 more. The fixed part serves the values that should be 0, for which a
// percentage leaves no room; for 30 kN the limit is 0.3011.
TEST_P(ClosedForms, AreMet) {
    System system;
    const Structure_s& structure = GetParam();
    const std::string dump = calculate(system, {structure.parts.begin(), structure.parts.end()},
                                       {structure.loads.begin(), structure.loads.end()}, structure.loadCase);
    for (const auto& [what, wanted] : structure.wanted)
        EXPECT_NEAR(shown(what, dump), wanted, 0.01 * std::abs(wanted) + 0.0011) << what << " in\n" << dump;
}
// Makes one test of each entry, with names such as Small/ClosedForms.AreMet/SlopingBeam.
INSTANTIATE_TEST_SUITE_P(Small, ClosedForms, testing::ValuesIn(structures), nameOf);

// The column HEA200 carries 300 of the 962 kN it can bear over a storey, about 31 %, so the
// optimisation ought to find something lighter. The test looks for a cell that begins with "HEA1",
// which fits the sections from HEA100 to HEA180 and not the present one.
TEST(Frames, WithRigidFloorsGetProposals) {
    System system;
    // Copied into strings of its own, so that braces can be added without changing the list that
    // the table of structures uses, too.
    std::vector<std::string> braced(twoFloors.begin(), twoFloors.end());
    for (const char* brace : {"SHS50*4 0,0,0 4000,0,3000", "SHS50*4 0,0,3000 4000,0,6000"}) braced.emplace_back(brace);  // no floor turns
    calculate(system, braced, {"Point Pz=-300 0,0,6000"}, "Live load");
    play("action OptimiseAll");
    const std::string proposed = drive::Dump("diaAnalysisOptimisation");
    EXPECT_NE(proposed.find("| HEA1"), proposed.npos) << "300 kN are little for 3 m of HEA200\n" << proposed;
}

// A wide flange lies on its side, where it is much less stiff, and the floor above holds it. The
// proposals have to respect the limits of deflection as well as strength, so the check of
// deflections is switched on and the structure is calculated a second time before they are asked
// for.
TEST(Frames, WithABeamThatLiesFlatBelowARigidFloorGetProposalsThatBendLittle) {
    System system;
    calculate(system,
              {"HEA300 0,0,0 6000,0,0 pinned pinned part.rotation=Front", "IPE300 0,4000,0 6000,4000,0 pinned pinned",
               "slab 200 0,0,250 6000,0,250 6000,4000,250 0,4000,250 analysis_class_type=Slab_-_rigid_diaphragm"},
              {"Line pz1=-5 0,0,0 6000,0,0"}, "Live load");
    const auto checkDeflections = [](const std::string& isWanted) {
        // Generates the load combinations with or without the kind that deflections need and sets
        // the option of the optimisation to match, so that the two agree. The literals are wrapped
        // in std::string because a braced list in a loop must have elements of one type, and the
        // lines with the argument are strings already.
        for (const std::string& line :
             {std::string("action LoadCombinations"), std::string("push dia_all_combinations generate"),
              "set dia_load_combination_generation_ec kind_7 " + isWanted, std::string("push dia_load_combination_generation_ec ok"),
              std::string("push dia_all_combinations ok"), "option main_menu ad_optimise_sls " + isWanted})
            play(line);
    };
    checkDeflections("1");
    // calculate has used up its own answer for the first run. This run takes the new combinations
    // into account and asks again.
    system.Answer("qualified", 1);
    play("action RunAnalysis");
    play("action OptimiseAll");
    const std::string proposed = drive::Dump("diaAnalysisOptimisation");
    // Looks for a row in which HEA300 is followed directly by a cell with another HEA section. The
    // second beam is an IPE300 and can't match.
    EXPECT_NE(proposed.find("| HEA300 | HEA"), proposed.npos) << proposed;
    // Set back, so that the option doesn't stay on for what is run afterwards.
    checkDeflections("0");
}

// The force stands 400 mm beside a beam whose ends are free to twist, so its 100 * 0.4 = 40 kNm
// about the axis find no support. The vertical part still has to arrive, 50 kN at each end, and
// the user has to be warned exactly once. The Dy_input of 500 lets the load reach a part that far
// away.
TEST(Frames, TellOfForcesBesideThemThatTheirEndsCannotHold) {
    System system;
    const std::string dump =
        calculate(system, {"IPE300 0,0,0 4000,0,0 pinned pinned"}, {"Point Pz=-100 Dy_input=500 2000,400,0"}, "Live load");
    EXPECT_NEAR(shown("0,0,0 Fz", dump), 50, 0.01) << dump;
    const auto isTold = [](const std::string& line) { return line.find("400 mm beside the part that carries it") != line.npos; };
    EXPECT_EQ(std::ranges::count_if(analysisGetCurrentModel()->GetWarnings(), isTold), 1);
}

// --- Any structure: what the supports give is what the loads ask for, in size and place

namespace {

// Source of the random choices. The same seed repeats the same sequence, so a structure that fails
// can be built again from the number in the message. Each choice takes one draw, which means that
// a draw added or removed in makeAnything changes everything that follows it for every seed.
class Chance_c {
public:
    explicit Chance_c(unsigned seed) : engine(seed) {}
    // Both limits are included: From(35, 70) takes the remainder by 36, which is 0 to 35, and adds
    // 35. The upper limit must not be below the lower one, as a difference of one would divide by
    // zero.
    int From(int least, int most) { return least + static_cast<int>(engine() % static_cast<unsigned>(most - least + 1)); }
    bool Coin() { return From(0, 1) != 0; }

private:
    std::mt19937 engine;  // the same on every machine, unlike distributions
};

// A generated structure in the notation of the table above, together with the sum of its loads.
// There are no wanted values for its members; the sums are what the reactions have to balance.
struct Anything_s {
    std::vector<std::string> parts, loads;
    Vector_c force, moment;  // of all loads, about the origin. kN, kNm
    double size = 0;         // of their forces

    // Adds one resultant force at its place. Dividing by 1000 turns mm into m, so the moment is in
    // kNm: 30 kN downwards at 6000,0,0 give 180 about y. The size adds up lengths, which don't
    // cancel as opposite forces do, so it is a fair measure for the tolerances.
    void Count(const Vector_c& at, const Vector_c& by) {
        force += by;
        moment += geometry::Cross(at / 1000, by);
        size += geometry::Length(by);
    }
};

Anything_s makeAnything(unsigned seed) {
    Chance_c chance(seed);
    Anything_s made;
    // Zero is listed twice, so two structures in five on average stand square to the axes. One
    // degree is there as the angle that is almost square, where directions are easily confused.
    const double turn = std::array{0, 0, 1, 17, 45}[static_cast<size_t>(chance.From(0, 4))] * std::numbers::pi / 180;
    const double a = chance.From(35, 70) * 100, b = chance.From(30, 60) * 100, h = chance.From(28, 45) * 100;
    // Turns the plan about the z axis and moves it 6 m along x. All places go through here, so the
    // rest of the function can think in an upright grid of a and b.
    const auto at = [turn](double x, double y, double z) {
        return Vector_c{6000 + x * std::cos(turn) - y * std::sin(turn), x * std::sin(turn) + y * std::cos(turn), z};
    };
    // Three decimals, as a turned corner has no round coordinates. The same point gives the same
    // text wherever it is used, so members that share a corner still meet there.
    const auto text = [](const Vector_c& p) { return tools::FormatText("%.3f,%.3f,%.3f", p.x, p.y, p.z); };
    const auto bar = [&](const char* profile, const Vector_c& from, const Vector_c& to, const std::string& atEnds) {
        // The parentheses matter: a blank added to the profile directly would move the pointer
        // instead of joining texts. Inside them the blank is joined to a string first.
        made.parts.push_back(profile + (' ' + text(from)) + ' ' + text(to) + ' ' + atEnds);
    };
    const auto point = [&](const Vector_c& p, const Vector_c& by) {
        made.loads.push_back(tools::FormatText("Point Px=%g Py=%g Pz=%g ", by.x, by.y, by.z) + text(p));
        made.Count(p, by);
    };
    const auto line = [&](const Vector_c& from, const Vector_c& to, const Vector_c& by) {
        made.loads.push_back(tools::FormatText("Line px1=%g py1=%g pz1=%g ", by.x, by.y, by.z) + text(from) + ' ' + text(to));
        // An even line load acts as one force in its middle. Its value is per metre, so the length
        // is turned from mm into m: 7 kN/m on 3000 mm count as 21 kN.
        made.Count((from + to) / 2, by * (geometry::Distance(from, to) / 1000));
    };
    // Writes the outline with the first corner repeated, as the Uniform loads in the table have
    // it. The spanning is left to chance, since it changes which beams carry the load but not the
    // sum that the supports have to give.
    const auto floor = [&](const std::array<Vector_c, 4>& p, double pressure) {  // a parallelogram
        made.loads.push_back(tools::FormatText("Uniform LoadSpanning=%s pz1=%g", chance.Coin() ? "Single" : "Double", pressure));
        for (const size_t i : {0, 1, 2, 3, 0}) made.loads.back() += ' ' + text(p[i]);
        // The middle of a diagonal is the centre of a parallelogram, and the length of the cross
        // product of two sides is its area; other shapes of four corners would be counted wrongly.
        // 4000 by 3000 mm give 12 m², so -2 kN/m² make 24 kN downwards. On a slope this is the
        // area of the roof itself and not of its plan.
        made.Count((p[0] + p[2]) / 2, {0, 0, pressure * geometry::Length(geometry::Cross(p[1] - p[0], p[3] - p[0])) / 1e6});
    };
    // Sideways in both directions, but always downwards by at least 1, so no load is zero.
    // random(9) stays within 9 to the sides and 36 down.
    const auto random = [&](int most) { return Vector_c(chance.From(-most, most), chance.From(-most, most), -chance.From(1, 4 * most)); };

    enum Kind_e { FLOOR, SLAB, ECCENTRIC, ROOF, CANTILEVERS };
    const int kind = chance.From(FLOOR, CANTILEVERS);
    // Three arms clamped at one end, rising or falling by up to 1 m, with a line load along their
    // tips, a floor on them and a force at the middle tip. The kind has no columns or bays, so it
    // returns before the frame is built. The profiles include an angle, which bends sideways under
    // a vertical load.
    if (kind == CANTILEVERS) {
        const double rise = chance.From(-10, 10) * 100;
        for (const int i : {0, 1, 2})
            bar(std::array{"IPE300", "HEB200", "L100*100*10"}[static_cast<size_t>(chance.From(0, 2))], at(0, i * b, 3000),
                at(a / 2, i * b, 3000 + rise), "fixed joint");
        line(at(a / 2, 0, 3000 + rise), at(a / 2, 2 * b, 3000 + rise), {0, 0, -5});
        floor({at(0, 0, 3000), at(a / 2, 0, 3000 + rise), at(a / 2, 2 * b, 3000 + rise), at(0, 2 * b, 3000)}, -2);
        point(at(a / 2, b, 3000 + rise), random(9));
        return made;
    }
    // Just one of the two differs from 0, and only for its own kind. A roof rises by 5 to 30 % of
    // the bay towards the middle row. In the eccentric kind the beams run 10 to 250 mm below the
    // heads of their columns.
    const double ridge = kind == ROOF ? a * chance.From(5, 30) / 100 : 0, below = kind == ECCENTRIC ? chance.From(1, 25) * 10 : 0;
    // Heights of the beams at the three rows of columns. With h = 3000 and a ridge of 600 they are
    // 3000, 3600 and 3000; with beams 100 lower, 2900 at all three.
    const double z[] = {h - below, h - below + ridge, h - below};
    // Three rows of two columns with a beam across each row. The columns go up to h, or to the
    // ridge in the middle row, and take no notice of the lowered beams, so that these meet them
    // below their heads.
    for (const int i : {0, 1, 2}) {
        for (const int j : {0, 1}) bar("HEB200", at(i * a, j * b, 0), at(i * a, j * b, h + (i == 1 ? ridge : 0)), "fixed joint");
        bar("IPE240", at(i * a, 0, z[i]), at(i * a, b, z[i]), chance.Coin() ? "hinge hinge" : "joint joint");
    }
    // Two bays, each with a beam along either side, a joist between them and a load on its floor.
    for (const int i : {0, 1}) {
        for (const int j : {0, 1})
            bar("IPE300", at(i * a, j * b, z[i]), at((i + 1) * a, j * b, z[i + 1]), chance.Coin() ? "hinge joint" : "joint joint");
        // The joist stands at 30 to 70 % of the bay, and its height is interpolated between the
        // rows so that it lies on the sloping beams: at 0.4 between 3000 and 3600 it is 3240.
        const double inner = chance.From(3, 7) / 10.0, height = std::lerp(z[i], z[i + 1], inner);
        bar("IPE200", at((i + inner) * a, 0, height), at((i + inner) * a, b, height), "hinge hinge");
        floor({at(i * a, 0, z[i]), at((i + 1) * a, 0, z[i + 1]), at((i + 1) * a, b, z[i + 1]), at(i * a, b, z[i])}, -chance.From(1, 8));
    }
    // A slab over both bays at the height of the beams, with a force on it. The force stands at
    // tenths of the bay and the width, never on the outer edge, so as a rule it has to get to the
    // beams through the slab.
    if (kind == SLAB) {
        made.parts.push_back("slab 200");
        for (const Vector_c& corner : {at(0, 0, h), at(2 * a, 0, h), at(2 * a, b, h), at(0, b, h)}) made.parts.back() += ' ' + text(corner);
        point(at(chance.From(1, 19) * a / 10, chance.From(1, 9) * b / 10, h), {0, 0, -30});  // between the beams
    }
    // Left out for the roof: the line may pass the middle row, and a straight line at one height
    // would not lie in two slopes. Elsewhere it runs askew at the level of the beams, from the
    // first bay to somewhere between 0.6 and 1.9 of a.
    if (kind != ROOF)
        line(at(a * 0.3, b * 0.2, h - below), at(a * chance.From(6, 19) / 10, b * 0.8, h - below), {0, 0, -7});  // a partition
    // It starts in the first four tenths of the bay and ends in the last ones, so the load is at
    // least a fifth of the bay long. The heights are interpolated to keep it on the beam at the
    // front.
    const double from = chance.From(0, 4) / 10.0, to = chance.From(6, 10) / 10.0;
    line(at(from * a, 0, std::lerp(z[0], z[1], from)), at(to * a, 0, std::lerp(z[0], z[1], to)), random(4));
    point(at(2 * a, b, z[2]), random(12));
    return made;
}

// The parameter is an int and not a structure, so that making the structures is part of the test
// and takes no time when the tests are merely listed.
class Anything : public testing::TestWithParam<int> {};

}  // namespace

// Checks equilibrium instead of known results: for each of ten structures the forces and moments
// of the supports have to cancel those of the loads. The weight of the parts is in another load
// case, so it needs no place in the sums. A load that gets lost, is counted twice or is moved too
// far shows up here whatever the structure looks like.
TEST_P(Anything, GivesItsLoadsToItsSupports) {
    for (int i = 0; i < 10; ++i) {
        // Parameter 3 runs the seeds 30 to 39, so no two tests share one. The trace adds the seed
        // to each failure message, which is all that is needed to build that structure again.
        const int seed = 10 * GetParam() + i;
        SCOPED_TRACE(seed);
        System system;
        const Anything_s made = makeAnything(static_cast<unsigned>(seed));
        const std::string dump = calculate(system, made.parts, made.loads, "Live load");
        Vector_c force, moment;
        bool isInside = false;
        for (const std::string& line : wordsOf(dump, '\n')) {
            if (line.find(" table ") != line.npos) isInside = line.find("tableReactions") != line.npos;
            const Words_t cells = wordsOf(line, '|');
            // A row of reactions has the place in cell 1, forces in 2 to 4 and moments in 5 to 7,
            // hence eight cells at least. The headings are as long, but have no number in cell 2
            // and are passed over that way.
            if (!isInside || cells.size() < 8 || !tools::ReadNumber(cells[2])) continue;
            const auto triple = [](const Words_t& of, size_t first) {
                // An unreadable number becomes NAN, which spreads through the sums and makes both
                // comparisons at the end false. Zero would hide it, because the rest might still
                // seem to balance.
                const auto number = [&of](size_t place) { return tools::ReadNumber(of.at(place)).value_or(NAN); };
                return Vector_c{number(first), number(first + 1), number(first + 2)};
            };
            const Vector_c place = triple(wordsOf(cells[1], ','), 0), reaction = triple(cells, 2);
            force += reaction;
            // Each support adds the moment of its force about the origin and the one it holds
            // itself. Places are divided by 1000 as in Count, so that both sums are in kNm about
            // the same point.
            moment += geometry::Cross(place / 1000, reaction) + triple(cells, 5);
        }
        // Reactions point against the loads, so the sum of both should vanish. Forces have to
        // agree to 0.1 %: with 400 kN of loads 0.41 kN may be left.
        EXPECT_LT(geometry::Length(force + made.force), 0.001 * made.size + 0.01) << dump;
        // Moments get more room, since a load is carried over to the axis of a member near it. The
        // factor is a distance in metres: 400 kN may be out by 0.1 m on average, which is 40 kNm.
        EXPECT_LT(geometry::Length(moment + made.moment), 0.1 * made.size) << "within 100 mm of where they were placed\n" << dump;
    }
}
// The upper limit is not included, so the parameters are 0 to 9, and with ten seeds each the test
// covers the seeds 0 to 99.
INSTANTIATE_TEST_SUITE_P(Random, Anything, testing::Range(0, 10));

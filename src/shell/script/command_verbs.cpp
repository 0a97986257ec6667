// Verbs that start commands, and give them their input.

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <sstream>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "commands/named_callbacks.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/drive.h"
#include "fenestra/overview.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "shell/script/verbs.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_pictures.h"
#include "view/windows/view_windows.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"

using namespace fenestra;

namespace {

// An empty text gives no pieces, and a separator at the end adds none: "6000:0:" gives two, while
// "6000::0" gives three with an empty one in the middle.
std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream, piece, separator);) pieces.push_back(piece);
    return pieces;
}

// Judges by the form alone. The three kinds of positions need points of exactly three numbers, so
// pos#0:0:0;6000:0:0 passes and pos#6000:0 does not. For obj and world just the word before the
// sign is checked; whether such an object exists is not asked here.
bool isPick(const std::string& word) {
    const size_t mark = word.find('#');
    if (mark == word.npos) return false;
    const std::string kind = word.substr(0, mark);
    if (kind != "pos" && kind != "poso" && kind != "posc") return kind == "obj" || kind == "world";
    return std::ranges::all_of(split(word.substr(mark + 1), ';'), [](const std::string& point) {
        const auto numbers = split(point, ':');
        return numbers.size() == 3 && std::ranges::all_of(numbers, [](const std::string& text) { return !!tools::ReadNumber(text); });
    });
}

// The words are the verb, the callback, its parameter and then the picks. With picks they go
// straight to the named callback; without them the line is handed on as one of the verb
// "callback", which also comes through here.
applProblem_t runCallback(applScriptLine_s& line) {
    std::vector<std::string>& words = line.words;
    if (!da_findcallback(words[1].c_str())) return "there is no callback " + applInQuotes(words[1]);
    // Fewer than four words means that no pick was given. If the callback is known to have
    // commands with a step, it is refused here, before it starts and waits for input.
    if (words.size() < 4) {
        if (!drive::CommandsWithStep(words[1]).empty()) return applInQuotes(words[1]) + " needs picks such as pos#6000:0:0 or obj#12";
        words[0] = "callback";
        return applRunKitOperation(line);
    }
    if (!models().IsModelOpen()) return applNoModel;
    // The pointers borrow the texts of line.words, which therefore must not change before the call
    // returns. Each pick is checked before anything is started, so a wrong one at the end leaves
    // the model as it was.
    std::vector<const char*> texts;
    for (size_t i = 1; i < words.size(); ++i) {
        if (i >= 3 && !isPick(words[i])) return applInQuotes(words[i]) + " is no pick such as pos#6000:0:0 or obj#12";
        texts.push_back(words[i].c_str());
    }
    acmd_execute_named_callback(texts.data(), static_cast<int>(texts.size()));
    return {};
}

// The position dialog opens with the first key; its OK button hands the text to the command.
applProblem_t keyIn(applScriptLine_s& line) {
    // For 6000,0 the callback gets "6" as its parameter, and then the whole text is typed into the
    // field. If that field cannot be reached, the dialog has not opened, which is told as no
    // command waiting.
    const std::string& position = line.words[1];
    drive::Run({"callback", {std::string("acmdKeyInCB"), position.substr(0, 1)}}, nullptr);
    if (!drive::Type("KeyIn", "LocationTF", position)) return "no command waits for a position";
    if (!drive::PressButton("KeyIn", "keyin_ok")) return "the position dialog cannot be confirmed";
    return {};
}

// The former selection is dropped first, so a line without identifiers just clears it. A wrong
// word does not end the loop: the others are still selected, and the last problem is the one
// returned.
applProblem_t selectObjects(applScriptLine_s& line) {
    selt_unselect_all();
    applProblem_t problem;
    for (size_t i = 1; i < line.words.size(); ++i)
        if (line.words[i].find(':') != std::string::npos)
            problem = applInQuotes(line.words[i]) + " is no whole object: pick ends and corners in a view";
        else if (!selt_select_object_by_text(line.words[i].c_str(), false))
            problem = "there is no object " + applInQuotes(line.words[i]) + " to select";
    sel_notify_listeners();
    return problem;
}

applProblem_t openPlan(applScriptLine_s& line) {
    if (!models().IsModelOpen()) return applNoModel;
    // Has to exist before the shared settings are changed, as it stands for their return to the
    // former values on each way out.
    const diaViewSettingsScope_c restored;
    diaSharedViewSettings().v1_view_type = diaSharedViewSettings().v1_perspective = 0;
    std::strcpy(diaSharedViewSettings().v1_name, "Plan");
    // Asked before the view is opened, while the number is still free; afterwards it leads to the
    // window of the new view.
    const int view = applGetFreeModelViewNumber();
    if (!wrld_open_view_on_work_plane()) return "no further view can be opened";
    models().CommitChanges();
    line.shown = std::string(applGetViewFirstWindowName(view)) + '\n';
    return {};
}

// Without angles the rotation in the shared settings is used as it stands. If one angle is given
// the other is needed too, and "perspective" counts only as the third word after the verb.
applProblem_t openRenderedView(applScriptLine_s& line) {
    if (!models().IsModelOpen()) return applNoModel;
    const diaViewSettingsScope_c restored;
    dia_view1_dialog_t& settings = diaSharedViewSettings();
    settings.v1_view_type = settings.v1_perspective = 1;
    settings.sd_object_display_type = settings.sd_joint_object_display_type = 2;  // opaque
    // A million millimetres, thus a kilometre up and down from the work plane.
    settings.v1_depth_up = settings.v1_depth_down = 1e6;
    if (line.words.size() > 1) {
        const auto turn = tools::ReadNumber(line.Word(1)), tilt = tools::ReadNumber(line.Word(2));
        if (!turn || !tilt) return "the angles are two numbers of degrees";
        settings.v1_rotate_z = *turn;
        settings.v1_rotate_x = *tilt;
    }
    settings.v1_projection = line.Word(3) == "perspective";
    const int view = applGetFreeModelViewNumber();
    // The fit is tried only on a view that was opened. If either fails, nothing is committed here.
    if (!wrld_open_view_on_work_plane() || !wrld_fit_workarea(view, 0)) return "no further view can be opened";
    models().CommitChanges();
    return {};
}

applProblem_t savePicture(applScriptLine_s& line) {
    drawings::Drawings_i::Get()->DispatchEvents();  // what waits to be drawn or closed
    const char* active = dau_getactiveworkareaname();
    // Brings the short forms into the full order of file, window and paper: "picture a.png 297 210
    // 600" gets the name of the active window before 297. Without an active window an empty text
    // goes in, since a string cannot be made from a null pointer.
    if (line.words.size() == 2 || tools::ReadNumber(line.words[2])) line.words.insert(line.words.begin() + 2, active ? active : "");
    // These references are taken after the insertion, which may move the words in memory and would
    // leave earlier ones dangling.
    const std::string &file = line.words[1], &window = line.words[2];
    if (!kit_daw_getworkareastate(window.c_str())) return "no window " + applInQuotes(window) + " is open";
    const applProblem_t failed =
        "the picture cannot be drawn, or " + applInQuotes(std::filesystem::absolute(file).string()) + " cannot be written";
    // Three words are the verb, the file and the window, so the window is saved as it is. An empty
    // problem means success, here and in the other verbs.
    if (line.words.size() <= 3) return glWriteWindowPicture(window.c_str(), file) ? "" : failed;
    // Width and height may have decimals, but the resolution has to be a whole number. If one of
    // them is missing or unreadable, nothing is drawn.
    const auto width = tools::ReadNumber(line.Word(3)), height = tools::ReadNumber(line.Word(4));
    const auto resolution = tools::ReadInteger(line.Word(5));
    if (!width || !height || !resolution) return "paper is written like 297 210 600";
    if (!glHasWindowForDrawingView(window.c_str())) return "only rendered views are drawn for paper";
    return glWriteLargeBitmap(applGetViewNumberFromName(window.c_str()), *resolution, *width, *height, false, 1, true, file) ? "" : failed;
}

// Feet and inches have their signs, also beside plain numbers of millimetres: 9'-6" or 2743
applProblem_t useMouse(applScriptLine_s& line) {
    constexpr int ofLength = 10;
    // Begins behind the name of the work area, which is left as it was written.
    for (size_t i = 2; i < line.words.size(); ++i) {
        // Only words with a foot or inch sign are converted: 9'-6" is 114 inches and becomes
        // 2895.600000, while 6000 stays as typed. A result of 0 leaves the word unchanged.
        const double length = line.words[i].find_first_of("'\"") == std::string::npos ? 0 : untParseUnitValue(ofLength, line.words[i]);
        if (length != 0) line.words[i] = tools::FormatText("%.6f", length);
    }
    return applRunKitOperation(line);
}

}  // namespace

// Each row has the verb, the words it takes, its help text and its function. The function gets the
// whole line with the verb in front, which is how applRunKitOperation can serve several of them,
// and why runCallback rewrites the first word.
const applScriptVerbs_t applCommandVerbs{
    {"action", "NAME [PARAMETER]", "a menu entry or tool button, by the name of its action; \"actions\" lists them", applRunKitOperation},
    {"menu", "MENU PATH", "a menu entry by its texts: menu main_menu Edit/Undo", applRunKitOperation},
    {"option", "FRAME OPTION VALUE", "a switch or a list of a toolbar, or a switch of the menu FRAME", applRunKitOperation},
    {"toolproperties", "TOOLBAR BUTTON", "a double click on a tool button: the properties of what it makes", applRunKitOperation},
    {"key", "NUMBER", "a key by its virtual code: 27 Esc, 46 Delete", applRunKitOperation},
    {"keyin", "POSITION",
     "a typed position for the command that waits: 6000,0 or 6000,0,3600; 5000<30 polar;\n"
     "@0,0,3600 from the last pick, !0,0,0 global.\n"
     "An outline ends with its first point again, an open line with its last one",
     keyIn},
    {"objects", "[ID…]", "selects these and no others; \"parts\" tells the identifiers", selectObjects},
    {"run", "CALLBACK [PARAMETER PICK…]",
     "a named callback with what was picked: run acmd_create_column \"\" pos#0:0:0\n"
     "  pos#X:Y:Z;X:Y:Z    points, each a pick of its own\n"
     "  poso#…  posc#…     a line of points, open or closed\n"
     "  obj#12;15          objects; obj#12:1 a corner of one, obj#ID<GUID> by its GUID\n"
     "  world#1            the view of the picks that follow",
     runCallback},
    {"callback", "NAME [PARAMETER]", "the same without picks, as recorded macros have it", runCallback},
};

// Rows of the same form. The three verbs that point at a place go through useMouse, so feet and
// inches are turned into millimetres before the general operation sees them.
const applScriptVerbs_t applViewVerbs{
    {"plan", "", "opens a flat view of the work plane to pick in, and tells its work area", openPlan},
    {"view3d", "[TURN TILT [perspective]]", "opens a rendered view of the whole model: view3d -30 20; from above 0 90", openRenderedView},
    {"picture", "FILE [WORKAREA] [WIDTH HEIGHT DPI]",
     "saves a view, or else the active one, as PNG; with the size of a paper in millimetres a rendered view for printing", savePicture},
    {"pick", "WORKAREA X Y Z [BUTTON KEYS]",
     "a click: pick \"View_01 window_1\" 6000 0 0. Selects while no command waits.\n"
     "Plain numbers are millimetres in each environment; feet and inches have their signs, also in drag and doubleclick: 20' 9'-6\"\n"
     "Button 1 left, 2 middle (ends a line of points); keys: 4 Shift adds, 8 Ctrl toggles.\n"
     "A rendered view takes just this point, as recorded picks have snapped already; drag from it to itself to snap",
     useMouse},
    {"drag", "WORKAREA X Y X Y [BUTTON KEYS]",
     "selects by a window. In a rendered view each point has its Z too, or both lie at 0;\n"
     "button 2 pans there, and with keys 8 turns",
     useMouse},
    {"doubleclick", "WORKAREA X Y [Z]", "opens the properties of what is there; Z in a rendered view only", useMouse},
    {"openpopup", "PLACE [FIELD]", "the context menu of a work area, or of a field of a dialog", applRunKitOperation},
    {"popup", "ENTRY", "an entry of that menu", applRunKitOperation},
};

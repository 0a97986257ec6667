/*
 * Acts as a random user of the program: DoSomething rolls the dice for one step, and nearly
 * everything that follows goes to the program as a line of words through session.Do. RunAction is
 * the main path: it starts an action, visits the dialogs that this has opened, feeds the waiting
 * command with clicks and key-ins, and remembers what had an effect, so that Action can choose it
 * again. Point and Target share lastPoint, which makes later places gather near earlier ones. Tidy
 * leads back to a state without open dialogs, or throws.
 */
#include "user.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/toolbars.h"
#include "fundora/text.h"
#include "shell/script/appl_drawing_summary.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

using namespace fenestra;
using std::to_string;

namespace {

// Ten significant digits: a coordinate 1e-9 beside 1000 is written as 1000, while beside 0 it
// stays 1e-09.
std::string number(double value) { return tools::FormatText("%.10g", value); }

std::string joined(const Vector_c& point, char separator) {
    return number(point.x) + separator + number(point.y) + separator + number(point.z);
}

// The point is a copy that is converted in place, so the caller keeps its own coordinates.
Vector_c shownIn(const std::string& view, Vector_c point) {
    wrld_points_to_view_display_coordinates(applGetViewNumberFromName(view.c_str()), std::span(&point, 1));
    return point;
}

constexpr char sheet[] = "View_10 window_1";

std::vector<Vector_c> placesOnSheet() {  // where a click meets an object of the open drawing
    std::istringstream lines(applGetDrawingObjects());
    std::string line, kind;
    std::vector<Vector_c> places;
    // The first line is dropped unparsed; objects are read from the second on.
    std::getline(lines, line);
    while (std::getline(lines, line)) {
        std::istringstream words(line);
        int id = 0;
        // A line must begin with a word, a whole number and two more numbers, or it is passed
        // over; what comes after them is ignored. If no place is left, Click and Drag turn to the
        // other open views.
        if (Vector_c at; words >> kind >> id >> at.x >> at.y) places.push_back(at);
    }
    return places;
}

bool has(const std::string& text, std::string_view piece) { return text.find(piece) != std::string::npos; }
// False while no command is on the stack. When true, FeedCommand clicks instead of keying in, and
// Click aims at an object in 90 instead of 15 of 100 cases.
bool waitsForObject() { return acmd_stack_get_top() && acmd_stack_get_top()->state.parameter == "SCROLL_PAN_ONLY"; }

}  // namespace

// An open dialog gets the step in 60 of 100 cases. Otherwise one roll decides: 4 a whole job, 46
// an action, 8 the dialog of selected objects, 15 a callback by script, 9 a selection, 3 a toggle,
// 3 a popup, 12 a disturbance. DoJob can come back here through WorkOnDrawing, so steps may nest.
void User_c::DoSomething() {
    const auto dialogs = openDialogs();
    if (!dialogs.empty() && dice.Percent(60)) return VisitDialog(dice.OneOf(dialogs));
    // Click drops the views of other types nine times in ten, so without one of type 0 it would
    // mostly return with nothing done.
    if (std::ranges::none_of(applGetOpenViewIds(), [](int view) { return applGetViewType(view) == 0; })) session.Do({"plan"});

    const int choice = dice.Between(1, 100);
    if (choice <= 4) return DoJob();
    if (choice <= 50) return RunAction(Action());
    if (choice <= 58) {
        // Selects first, so that the dialog has objects to show.
        Select();
        return RunAction("acmd_display_selected_object_dialog");
    }
    if (choice <= 73) return RunByScript();
    if (choice <= 82) return Select();
    if (choice <= 85) return Toggle();
    if (choice <= 88) return UsePopup();
    Disturb();
}

// The order counts: first the running command ends, then sketch, component editor, drawing and
// plan are left, and only then are the remaining dialogs closed. Callers may rely on no dialog
// being open afterwards, since anything else ends in an exception.
void User_c::Tidy() {
    session.Do({"action", "Interrupt"});
    const int answer = std::exchange(session.fixedAnswer, 2);  // not saved: a sketch without a name would ask for one, and stay open
    session.Do({"action", "SketchClose"});  // the model can't be saved while a cross section is drawn, a component edited or a plan open
    session.fixedAnswer = answer;
    session.Do({"action", "CloseComponentEditor"});
    session.Do({"action", "CloseDrawing"});
    // Answers whichever of the two questions is open; a dialog that is not open is not pushed.
    const auto leavePlan = [&] {
        for (const auto& [dialog, button] : {std::pair("plan_close_plan_dialog2", "later"), {"plan_close_plan_dialog", "discard"}})
            if (std::ranges::count(openDialogs(), dialog)) session.Do({"push", dialog, button});
    };
    leavePlan();  // the question may have been open for a while
    if (session.Do({"action", "ClosePlan"})) leavePlan();
    // Passes 0 and 1 close with the usual answer, passes 2 to 4 with answer 2. The limit of five
    // keeps dialogs that open each other from holding the loop forever.
    for (int pass = 0; pass < 5; ++pass) {       // one may open another as it goes
        if (pass == 2) session.fixedAnswer = 2;  // rules that are to be saved stay open for a name
        for (const std::string& dialog : openDialogs()) session.Do({"close", dialog});
    }
    session.fixedAnswer = answer;
    if (const auto left = openDialogs(); !left.empty()) throw Failure_s("this dialog cannot be closed: " + left[0]);
}

// --- Commands ------------------------------------------------------------------------------------

// Any that is enabled, also those that only a key or a script reaches; more often what the menu shows, and what has been of use.
std::string User_c::Action() {
    const int choice = dice.Between(1, 100);
    if (choice <= 25 && !fruitful.empty()) return dice.OneOf(fruitful);
    // A roll above 75 leaves the list empty on purpose: it then takes the same way to the enabled
    // actions as a menu that offers nothing. While nothing is fruitful yet, rolls up to 25 count
    // as commands of the menu.
    const Objects_t actions = choice <= 50 ? onlyCommands(actionsOfMenu()) : choice <= 75 ? actionsOfMenu() : Objects_t();
    return dice.OneOf(actions.empty() ? enabledActions() : actions)->Name();
}

// Compares the open dialogs and the count of commands before and after the action to learn whether
// it had an effect.
void User_c::RunAction(const std::string& action) {
    const int before = session.tally.commands;
    const bool hasWaited = IsCommandWaiting();
    const auto dialogs = openDialogs();
    session.Do({"action", action});
    const bool hasDialog = openDialogs().size() > dialogs.size();
    for (const std::string& dialog : openDialogs())
        if (!std::ranges::count(dialogs, dialog)) VisitDialog(dialog);
    const int atOnce = session.tally.commands;
    FeedCommand();
    // If another command was already waiting, the picks may have completed that one, so only the
    // count before feeding is used. With 7 before, 7 at once and 8 after the picks, the action is
    // fruitful only if nothing had waited.
    const bool isFruitful = hasDialog || (hasWaited ? atOnce : session.tally.commands) > before;
    // Each name is kept once, so that an action does not gain weight with every success.
    if (isFruitful && !std::ranges::count(fruitful, action)) fruitful.push_back(action);
    // In the remaining 15 of 100 cases the command goes on waiting, and the next step meets it
    // half done.
    if (IsCommandWaiting() && dice.Percent(85)) Interrupt();
}

void User_c::FeedCommand() {
    // The limit of 12 is for commands that take picks without end; one that finishes earlier ends
    // the loop.
    for (int picks = dice.Between(1, 12); picks > 0 && IsCommandWaiting(); --picks) {
        const int choice = dice.Between(1, 100);
        if (choice <= 5)
            Disturb();
        else if (choice <= 20)
            Click(2);
        else if (choice <= 25)
            Drag();
        else if (choice <= 55 && !waitsForObject())
            KeyIn();
        else
            Click(1);
    }
}

// What may come at any moment, also between two picks.
void User_c::Disturb() {
    // Rolls 9 and 10 both reach the default, so undo and redo make up a fifth, with two undos to a
    // redo on average.
    switch (dice.Between(1, 10)) {
        case 1: return Interrupt();
        case 2: return Select();
        case 3: return Click(dice.Between(1, 3));
        case 4: return Drag();
        case 5: return PressKey();
        // Unlike in RunAction, nothing follows here: a dialog that this opens stays for a later
        // step to visit.
        case 6: return void(session.Do({"action", dice.OneOf(enabledActions())->Name()}));
        case 7: return void(session.Do({"action", dice.OneOf({"DeleteSelected", "NumberModified", "acmd_save_model"})}));
        case 8:
            // Rare, 3 in 100 disturbances, as each closed view leaves fewer to click in.
            if (const auto views = openViews(); !views.empty() && dice.Percent(30)) session.Do({"close", dice.OneOf(views)});
            return;
        default: session.Do({"action", dice.OneOf({"Undo", "Undo", "Redo"})});
    }
}

void User_c::Interrupt() {
    // Must be counted before the line below, which may end the command; adds 0 if none is waiting.
    session.tally.interrupts += IsCommandWaiting();
    dice.Percent(50) ? session.Do({"action", "Interrupt"}) : session.Do({"key", "27"});
}

// Keys are sent as decimal codes, 'X' as 88. The casts give the list a single element type.
void User_c::PressKey() { session.Do({"key", to_string(dice.OneOf({8, 9, 13, 27, 32, 46, int('X'), int('Y'), int('Z'), int('5')}))}); }

// The callbacks of a command, each with the picks that its description asks for before it: these reach what no click hits.
void User_c::RunByScript() {
    const Objects_t actions = dice.Percent(80) ? onlyCommands(actionsOfMenu()) : onlyCommands(enabledActions());
    if (!actions.empty()) RunByScript(*dice.OneOf(actions));
}

// Walks through the states of the command, gathering picks, and builds the line anew at each state
// that has a callback. So the last such state is what gets run, with the picks of all states up to
// it. A callback before the first pick is passed over.
void User_c::RunByScript(const Object_s& action) {
    const std::string parameter = action.Text("COMMANDPARAMETER");
    Session_c::Words_t picks, line;
    for (const Object_s* state : SearchRoot("command", action.Text("COMMAND"))->children) {
        AddPicks(*state, parameter, picks);
        if (!state->Find("CALLBACK") || picks.empty()) continue;
        // The text "\2" stands for the parameter of the action itself.
        const std::string own = state->Text("CALLBACKPARAMETER");
        line = {"run", state->Text("CALLBACK"), own == "\2" ? parameter : own};
        line.insert(line.end(), picks.begin(), picks.end());
    }
    if (!line.empty()) session.Do(line);
}

// Appends what one state asks for, after the picks of its subcommand. The parameter is resolved at
// each level before it is handed down, so a "\2" deep inside still ends up as the action's own.
void User_c::AddPicks(const Object_s& state, const std::string& parameter, Session_c::Words_t& picks) {
    const auto parameterOf = [&](const char* attribute) { return state.Text(attribute) == "\2" ? parameter : state.Text(attribute); };
    if (const Object_s* called = SearchRoot("subcommand", state.Text("SUBCOMMAND")); called && state.Find("SUBCOMMAND"))
        for (const Object_s* inner : called->children) AddPicks(*inner, parameterOf("SUBCOMMANDPARAMETER"), picks);

    const std::string input = state.Text("INPUT");
    std::string list;
    if (has(input, "obj") || has(input, "face") || has(input, "corner")) {
        const std::string types = parameterOf("INPUTPARAMETER");
        // Up to three objects for an area or a sequence, else one. Objects 12 and 15 with corners
        // give ";12:3;15:0"; the leading separator is cut off below, or joins the list to an
        // earlier one.
        for (const int id : Objects(types, has(input, "area") || has(input, "sequence") ? 3 : 1))
            list += ';' + to_string(id) + (has(types + input, "CORNER") ? ':' + to_string(dice.Between(0, 5)) : "");
        // "obj#12" followed by ";15" becomes "obj#12;15", one pick instead of two.
        if (has(input, "sequence") && !picks.empty() && picks.back().starts_with("obj#") && dice.Percent(70))
            picks.back() += list;  // the list goes on
        else if (!list.empty())
            picks.push_back("obj#" + list.substr(1));
    } else if (has(input, "polygon")) {
        for (int count = dice.Between(1, 6); count > 0; --count) list += ';' + joined(Point(), ':');
        picks.push_back(dice.OneOf({"poso#", "posc#"}) + list.substr(1));
    } else if (!input.empty()) {
        picks.push_back("pos#" + joined(Point(), ':'));
    }
}

// --- Places and objects --------------------------------------------------------------------------

// Few enough for parts to meet, cross and coincide.
Vector_c User_c::Point() {
    const int choice = dice.Between(1, 100);
    if (choice <= 4) return lastPoint;
    // This offset and the far point below do not change lastPoint, so one odd place does not draw
    // the following ones after it.
    if (choice <= 7) return lastPoint + Vector_c{dice.OneOf({1e-9, 0.001, 0.1, 1.0}), 0, 0};
    if (choice <= 8) return {dice.OneOf({1e6, -1e7, 1e9}), 0, dice.OneOf({0.0, 1e6})};
    if (choice <= 30) return lastPoint = lastPoint + Vector_c{dice.Between(-3, 3) * 100.0, dice.Between(-3, 3) * 100.0, 0};
    // A grid of 7 by 7 places, 1000 apart, mostly at height 0.
    return lastPoint = {dice.Between(0, 6) * 1000.0, dice.Between(0, 6) * 1000.0, dice.Percent(75) ? 0 : dice.Between(-1, 3) * 1000.0};
}

// Mostly of the types that are asked for.
std::vector<int> User_c::Objects(const std::string& types, int most) {
    const model::store::Store_c& database = model::store::Db(model::store::DB_MODEL);
    const std::vector<int> wanted = dice.Percent(90) ? acmd_parse_pick_types(types.c_str()) : std::vector<int>();
    std::vector<int> all, ids;
    // Corners are looked up as parts; AddPicks appends the number of the corner.
    for (const int type : wanted)
        for (const int id : database.Ids(type == DB_POLYGON_CORNER ? DB_PART : type)) all.push_back(id);
    // Reached when no type was asked for or none of the wanted objects exists. The ids stay empty
    // only if this finds nothing either.
    if (all.empty())
        for (const int id : database.Ids())
            if (SelectType(*database.Find(id)->record, false)) all.push_back(id);
    // Draws with repetition, so the same id may come twice. The caller's limit must be at least 1.
    for (int count = all.empty() ? 0 : dice.Between(1, most); count > 0; --count) ids.push_back(dice.OneOf(all));
    return ids;
}

// The middle of an object's box: from 0 to 4000 gives 2000. It becomes lastPoint, so later points
// fall near the object. Without an object or a box, any point will do.
Vector_c User_c::Target(const std::string& types) {
    const std::vector<int> ids = Objects(types, 1);
    geometry::Extrema_c box;
    if (ids.empty() || !model::Model_i::Get()->GetExtrema(ids[0], 4, box)) return Point();
    return lastPoint = (box.min + box.max) * 0.5;
}

// --- The mouse and the keys ----------------------------------------------------------------------

void User_c::Click(int button) {
    if (const auto places = placesOnSheet(); !places.empty() && dice.Percent(90)) {
        // Three in ten clicks are moved by up to 40 each way, to hit beside the object.
        const Vector_c at =
            dice.OneOf(places) + (dice.Percent(30) ? Vector_c{dice.Between(-40, 40) * 1., dice.Between(-40, 40) * 1., 0} : Vector_c{});
        if (dice.Percent(5)) return void(session.Do({"doubleclick", sheet, number(at.x), number(at.y)}));
        return void(session.Do({"pick", sheet, number(at.x), number(at.y), "0", to_string(button), dice.Percent(80) ? "0" : "4"}));
    }
    auto views = openViews();
    if (dice.Percent(90))
        std::erase_if(views, [](const std::string& name) { return applGetViewType(applGetViewNumberFromName(name.c_str())); });
    if (views.empty()) return;
    const std::string view = dice.OneOf(views);
    Vector_c point = dice.Percent(waitsForObject() ? 90 : 15) ? Target(dice.Percent(75) ? "DB_PART" : "") : Point();
    // Only views of type 0 get converted coordinates; the others receive the point as it is.
    if (applGetViewType(applGetViewNumberFromName(view.c_str())) == 0) point = shownIn(view, point);
    const int keys = dice.Percent(94) ? 0 : dice.OneOf({4, 8});
    session.Do({"pick", view, number(point.x), number(point.y), number(point.z), to_string(button), to_string(keys)});
}

void User_c::Drag() {
    if (const auto places = placesOnSheet(); !places.empty() && dice.Percent(90)) {
        const Vector_c from = dice.OneOf(places), to = from + Vector_c{dice.Between(-100, 100) * 1., dice.Between(-100, 100) * 1., 0};
        return void(session.Do({"drag", sheet, number(from.x), number(from.y), number(to.x), number(to.y)}));
    }
    const auto views = openViews();
    if (views.empty()) return;
    const std::string view = dice.OneOf(views);
    // The second point may be a step from the first, as Point remembers it.
    const Vector_c from = shownIn(view, Point()), to = shownIn(view, Point());
    session.Do({"drag", view, number(from.x), number(from.y), number(to.x), number(to.y), to_string(dice.OneOf({1, 1, 1, 2})),
                to_string(dice.OneOf({0, 0, 4, 8}))});
}

void User_c::KeyIn() {
    const int choice = dice.Between(1, 100);
    // Drawn even if the text is replaced below, so lastPoint moves on in any case.
    std::string text = joined(Point(), ',');
    if (choice <= 10) text.insert(0, dice.OneOf({"@", "!", "$", "#"}));
    if (choice > 90)
        text = dice.OneOf(
            {"500", "0", "-", "1000<45", "@2000<30<60", "#700", "3*500,0", ",,", "1,2,3,4", "1e30,0", "1e999,0", "1,nan", "0<0", "5x"});
    session.Do({"keyin", text});
}

void User_c::Select() {
    if (dice.Percent(15)) return void(session.Do({"action", dice.OneOf({"SelectAll", "UnselectAll", "InvertSelection"})}));
    // If no object is found, the line goes out with no ids.
    Session_c::Words_t line{"objects"};
    for (const int id : Objects(dice.Percent(50) ? "DB_PART" : "", 4)) line.push_back(to_string(id));
    session.Do(line);
}

// --- Menus and toolbars --------------------------------------------------------------------------

void User_c::Toggle() {  // entries that name no action
    Object_s& frame = *FindFrame("main_frame");
    if (Object_s* menu = shownMenu(); menu && dice.Percent(60)) {
        const Objects_t entries = objectsBelow(*menu, [](const Object_s& entry) { return entry.Find("CALLBACK"); });
        if (entries.empty()) return;
        std::string path;
        // Climbs from the entry to the menu and puts each name in front, which gives
        // "/outer/inner"; the first slash is cut off below.
        for (const Object_s* entry = dice.OneOf(entries); entry != menu; entry = entry->parent) path.insert(0, '/' + entry->Name());
        session.Do({"menu", menu->Name(), path.substr(1)});
    } else if (const Objects_t options = objectsBelow(frame, [](const Object_s& o) { return o.Is("checkoption"); }); !options.empty()) {
        const Object_s& option = *dice.OneOf(options);
        // Sends the opposite of the present value, so that the option really changes.
        session.Do({"option", frame.Name(), option.Name(), to_string(!CheckValue(option))});
    }
}

void User_c::UsePopup() {
    const auto views = openViews();
    if (views.empty()) return;
    const std::string view = dice.OneOf(views);
    const std::vector<std::string> entries = session.OpenPopup(view);
    if (entries.empty()) return;
    session.Do({"popup", dice.OneOf(entries)});
    // The entry may have started a command that now waits for picks.
    FeedCommand();
}

// What the open drawing holds, written to the session log for developers.

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "drawings/editor/test_commands.h"
#include "drawings/selection/selection_info.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "plana/records/view.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The library numbers its type names from GR_O_MODEL_VIEW, so that type asks for name 0.
std::string typeName(int type) { return plana().GetTypeName(type - GR_O_MODEL_VIEW); }

// For a view the id is that of the view itself, so its world is looked up and put first. The text
// has no line end, because it serves both the status bar and the log.
std::string grcmdTestDescribeObject(const drSelected_s& item) {
    if (item.type != GR_O_DRAWING_VIEWS)
        return tools::FormatText("ID: %i; Type: %s(%i); SubId: %i;", item.id, typeName(item.type).c_str(), item.type, item.sub);
    return tools::FormatText("WORLD: %i; Type: %s(%i); SubId: %i; View ID: %i;", plana().GetWorldOfView(item.id),
                             typeName(item.type).c_str(), item.type, item.sub, item.id);
}

// Objects of the model, with how often they are shown
void grcmdTestLogModelObjectSummary() {
    // shown counts drawn parts and objects the model objects behind them: one bolt group drawn in
    // three places adds 3 to the first and 1 to the second.
    struct Kind_s {
        int kind;
        const char* name;
        int shown = 0;
        std::set<int> objects{};
    };
    Kind_s kinds[] = {
        {GR_K_PART, "DB_PART"},   {GR_K_BOLT, "DB_BOLT"},       {GR_K_REBAR, "DB_REBAR"},          {GR_K_SURFACING, "DB_SURFACING"},
        {GR_K_JOINT, "DB_JOINT"}, {GR_K_CHAMFER, "DB_CHAMFER"}, {GR_K_POUR_BREAK, "DB_POUR_BREAK"}};
    std::set<int> unknown;
    for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART)) {
        const int object = plana().GetModelObject(id), kind = plana().GetModelObjectKind(object);
        const auto row = std::ranges::find(kinds, kind, &Kind_s::kind);
        if (row != std::end(kinds)) {
            ++row->shown;
            row->objects.insert(object);
        } else if (unknown.insert(object).second) {
            // The set holds objects, not kinds: an unknown object drawn twice is logged once, but
            // two objects of the same unknown kind give two lines.
            logPrintf(1, "Unknown type: %d\n", kind);
        }
    }
    logText(1, "Model objects  (Type, number of GR_O_DRAWING_PARTs, number of unique model objects):\n");
    for (const Kind_s& row : kinds) logPrintf(1, "%30s    %5d, %5d\n", row.name, row.shown, int(row.objects.size()));
}

// The names come from the bits of placement, except for the reflected view, whose bit is in flags.
// Each name ends in a blank so that they can simply be joined; a view with none of the bits gives
// an empty text.
std::string flagNames(const drView_s& view) {
    constexpr struct {
        uint32_t bit;
        const char* name;
    } names[] = {{DR_VIEW_INVISIBLE, "Invisible "},
                 {DR_VIEW_SECTION, "AssociativeCutView (invisible) "},
                 {DR_VIEW_DETAIL, "Detail "},
                 {DR_VIEW_KEY_PLAN, "KeyPlan "},
                 {DR_VIEW_KEY_PLAN_CONTAINER, "KeyPlanContainer "},
                 {DR_VIEW_KEEPS_PLACE, "Fixed "},
                 {DR_VIEW_MOVED, "Moved "},
                 {DR_VIEW_3D_BY_HAND, "3DManual "},
                 {DR_VIEW_SINGLE_PART_2, "SinglePartView "}};
    std::string text;
    for (const auto& row : names)
        if (view.placement & row.bit) text += row.name;
    return view.flags & DR_VIEW_REFLECTED ? text + "ReflectedView " : text;
}

// Types count from 1 and the table from 0, so type 1 gives the first name and 16 the last, while 0
// or 17 gives the text with the number. The order of the names is therefore fixed.
std::string viewTypeName(int type) {
    constexpr const char* names[] = {"Front ",
                                     "Up",
                                     "Back",
                                     "Down",
                                     "Side",
                                     "Screw",
                                     "Section ",
                                     "Model ",
                                     "GrabView ",
                                     "Container ",
                                     "Left ",
                                     "Right ",
                                     "LinkedContainer ",
                                     "CopiedContainer ",
                                     "MiddleSection ",
                                     "3D "};
    return type >= 1 && type <= int(std::size(names)) ? names[type - 1] : "Unkown (" + std::to_string(type) + ")";
}

// The format must take six floating-point values, the minimum and maximum of x, then of y, then of
// z.
void logBox(const char* format, const drBox_s& b) {
    logText(1, tools::FormatText(format, b.min.x, b.max.x, b.min.y, b.max.y, b.min.z, b.max.z));
}

// xPoint and yPoint are points on the axes, so the origin is subtracted to get directions: an
// origin at (10, 0, 0) with xPoint at (11, 0, 0) is logged as (1, 0, 0). The format must take nine
// floating-point values.
void logSystem(const char* format, const drCoordinateSystem_s& s) {
    const Vector_c x = s.xPoint - s.origin, y = s.yPoint - s.origin;
    logText(1, tools::FormatText(format, s.origin.x, s.origin.y, s.origin.z, x.x, x.y, x.z, y.x, y.y, y.z));
}

void logView(int id) {
    drView_s view;
    plana().ReadRecord(id, view);
    const std::string names = flagNames(view) + "   Type=" + viewTypeName(view.view_type);
    logText(1, '\n' + std::string(80, '-') + '\n');
    logPrintf(1, "World=%d     Type=%d    Flags=%d     %s\n", view.world, view.view_type, int(view.flags), names.c_str());
    logPrintf(1, "CutGroup=%d   drawing_group=%d    part_id=%d   father_drawing_id=%d   scale=%.2f\n", view.cut_group, view.drawing_group,
              view.part_id, view.father_drawing, view.scale);
    logBox("Extrema box: X: %.1f - %.1f   Y:%.1f - %.1f   down,up:%.1f, %.1f\n", view.box);
    logSystem("Origo:  %.1f, %.1f, %.1f   X-Dir: %.1f, %.1f, %.1f    Y-Dir: %.1f, %.1f, %.1f\n", view.system);
    logBox("DISP Extrema box: X: %.1f, %.1f   Y:%.1f, %.1f   down,up:%.1f, %.1f\n", view.display_box);
    // Compares coordinate by coordinate with a tolerance of 0.01, so systems that differ by 0.005
    // are logged as equal and the second one isn't written out.
    const auto isNear = [](const Vector_c& a, const Vector_c& b) {
        return std::abs(a.x - b.x) <= 0.01 && std::abs(a.y - b.y) <= 0.01 && std::abs(a.z - b.z) <= 0.01;
    };
    const drCoordinateSystem_s &own = view.system, &shown = view.display_system;
    if (isNear(own.origin, shown.origin) && isNear(own.xPoint, shown.xPoint) && isNear(own.yPoint, shown.yPoint))
        logText(1, "Disp Origo, X-Dir, Y-Dir: Equal\n");
    else
        logSystem("Disp Origo:  %.1f, %.1f, %.1f   X-Dir: %.1f, %.1f, %.1f    Y-Dir: %.1f, %.1f, %.1f\n", shown);
    logPrintf(1, "d_origo: %.1f, %.1f\n", view.origin.x, view.origin.y);
    const drFrame_s frame = plana().GetViewFrame(id);
    logPrintf(1, "Frame origin: (x,y): %.1f, %.1f\n    Width: %.1f, Height: %.1f\n", frame.origin.x, frame.origin.y, frame.width,
              frame.height);
}

// Gives an empty text both for drawing 0 and for one whose entry can't be read.
// grcmdTestLogViewLinks takes that as having no drawing to name.
std::string drawingName(int drawing) {
    db_drawing_c_tag entry;
    return drawing && plana().ReadDrawingEntry(drawing, entry) ? entry.key : std::string();
}

}  // namespace

int grcmdTestLogRowCounts() {
    logText(1, "\n\nDrawing db table row counts:\n\n");
    // A negative count leaves the type out, while a table with 0 rows is still listed.
    for (int type = 254; type <= 325; ++type)
        if (const int count = plana().GetRowCount(type); count >= 0)
            logPrintf(1, "%30s    Count:%5d\n", plana().GetTableName(type).c_str(), count);
    logText(1, "\n");
    grcmdTestLogModelObjectSummary();
    plana().ReportDatabase();
    return 1;
}

// Collects the points of all dimensions in a set and expects GetZeroPoints to return as many as it
// was given. A set with 4 points and 3 zero points is logged and makes the result false, but the
// loop goes on so that one run reports them all. Members that can't be read add no points, and a
// set without points passes.
bool grcmdTestCheckDrawingDatabase() {
    bool isConsistent = true;
    logText(1, "\n--- Starting drawing database check ---\n");
    for (const int set : plana().GetObjectIds(GR_O_DIM_SET)) {
        std::vector<Vector_c> points;
        for (const int id : plana().GetMembers(set))
            if (drDimension_s dimension; plana().ReadRecord(id, dimension))
                points.insert(points.end(), dimension.points.begin(), dimension.points.end());
        if (points.empty() || plana().GetZeroPoints(points).size() == points.size()) continue;
        isConsistent = false;
        logPrintf(1, "Warning! Dimension set ID: %d -- zero points are not consistent!\n", set);
    }
    logText(1, "Dimension set zero points checked\n--- Drawing database check complete. ---\n\n");
    return isConsistent;
}

int grcmdTestLogViewSummary() {  // of the selected views, without any of all
    std::map<int, int> views;    // by world
    // Views of the same world share an entry of the map, so the last one found replaces the
    // others. Each world is logged once, in ascending order, whatever the order of selection.
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (item.type == GR_O_DRAWING_VIEWS) views[plana().GetWorldOfView(item.id)] = item.id;
    // Also taken when something is selected but no view is among it.
    if (views.empty())
        for (const int id : plana().GetViews()) views[plana().GetWorldOfView(id)] = id;
    for (const auto& [world, id] : views) logView(id);
    logText(1, std::string(80, '-') + "\n\n");
    return 1;
}

int grcmdTestLogViewLinks() {
    constexpr int linked = 13, copied = 14;
    int all = 0, containers = 0, copies = 0, links = 0;
    for (const int id : plana().GetViews()) {
        const auto view = plana().GetViewObject(id, 0);
        if (!view) continue;
        // The three tests are independent, so one view can raise several of the totals. The
        // summary derives nViews by subtraction: 5 views with 2 containers give 3.
        const bool isContainer = view->IsContainer(), isCopy = view->GetKind() == copied, isLink = view->GetKind() == linked;
        ++all;
        containers += isContainer;
        copies += isCopy;
        links += isLink;
        const std::string kind =
            std::string(isContainer ? "Container " : "") + (isCopy ? "- Copied Container " : "") + (isLink ? "- Linked Container " : "");
        // Preset to 0 so that drawingName returns empty texts for drawings that
        // GetContainerDrawings doesn't fill in.
        int container = 0, drawings[2] = {};
        const int world = view->GetWorld();
        plana().GetContainerDrawings(world, container, drawings);
        const std::string first = drawingName(drawings[0]), second = drawingName(drawings[1]),
                          father = drawingName(view->Fields().father_drawing);
        // Both names are needed for a link to be reported. If either is missing, a container falls
        // back on its father drawing, and other views are left out of the listing though they stay
        // in the totals.
        if (!first.empty() && !second.empty())
            logPrintf(1, "%sView with world=%d, viewid=%d and ModelContainerViewId=%d is linked to these drawings:\n%s\n%s\n", kind.c_str(),
                      world, id, container, first.c_str(), second.c_str());
        else if (isContainer && !father.empty())
            logPrintf(1, "%sView with world=%d should be linked to this drawing (based on FatherDrawingId): %s\n", kind.c_str(), world,
                      father.c_str());
    }
    logPrintf(1, "nAllViews: %d\nnViews: %d\nnContainerViews: %d\nnCopiedContainerViews: %d\nnLinkedContainerViews: %d\n", all,
              all - containers, containers, copies, links);
    return 1;
}

// The status bar has room for one description only, so several objects get a pointer to the log
// there. The log lists the objects in either case; with nothing selected the status bar keeps its
// old text.
int grcmdTestShowSelectedObject() {
    const drSelection_t items = grseSelectionInfo_c().Items();
    if (items.empty()) {
        logText(1, "No objects selected\n\n");
        return 1;
    }
    const std::string told = items.size() == 1 ? "Selected Object: " + grcmdTestDescribeObject(items.front())
                                               : "Multiple selected objects, check log file for report!";
    kit_daf_setstatusbartext("main_frame", "status_text_1", told.c_str());
    logText(1, "\n\nSelected drawing object(s) ID and Type:\n\n");
    for (const drSelected_s& item : items) logPrintf(1, "    %s \n", grcmdTestDescribeObject(item).c_str());
    logText(1, "\n");
    return 1;
}

int grcmdTestPluginSummary() {
    for (const int id : plana().GetObjectIds(GR_O_PLUGIN)) {
        const auto object = plana().GetObjectById(id);
        // The cast gives null for a missing object as well as for one of another class, and both
        // are skipped. plugin points into object, which has to stay alive for the whole turn of
        // the loop.
        const auto* plugin = dynamic_cast<const grclaPlugin_c*>(object.get());
        if (!plugin) continue;
        logPrintf(1, "-- Sumary for plugin Id: %d World: %d: Name: %s \n", id, plugin->GetViewId(), plugin->GetName().c_str());
        for (const int child : plugin->GetChildren())
            logPrintf(1, "    Child object id: %d World: %d: Type: %s Has parents: %s\n", child, plana().GetViewOfObject(child),
                      typeName(plana().GetObjectType(child)).c_str(), grclaPlugin_c::IsPluginChild(child) ? "Yes" : "No");
        // Counts positions, not logged lines: an input with neither object nor points writes
        // nothing but still takes its number, so the one after input 0 and an empty input 1 is
        // logged as 2. Of an input with several points only the first is written.
        int number = 0;
        for (const drPluginInput_s& input : plugin->Fields().inputs) {
            if (input.object)
                logPrintf(1, "    Object Input(%d): Object %d\n", number, input.object);
            else if (!input.points.empty())
                logPrintf(1, "    Point Input(%d): %f, %f\n", number, input.points[0].x, input.points[0].y);
            ++number;
        }
        // Starts again at 0 for the attributes, which have their own numbering.
        number = 0;
        for (const auto& [name, value] : plugin->GetAttributes()) {
            // An attribute holds one of several types, so each is tried in turn and the format
            // follows the one that matches.
            if (const auto* whole = std::get_if<int>(&value))
                logPrintf(1, "    Attribute(%d): %s Value: %d \t[int]\n", number, name.c_str(), *whole);
            else if (const auto* real = std::get_if<double>(&value))
                logPrintf(1, "    Attribute(%d): %s Value: %f \t[double]\n", number, name.c_str(), *real);
            else if (const auto* text = std::get_if<std::string>(&value))
                logPrintf(1, "    Attribute(%d): %s Value: %s \t[string]:\n", number, name.c_str(), text->c_str());
            ++number;
        }
    }
    return 1;
}

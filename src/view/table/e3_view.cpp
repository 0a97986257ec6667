/*
 * Compares two records of a view to find the least work that brings its graphics up to date, and
 * reads and writes the rows themselves. applCompareViewRecords puts the comparisons together: a
 * change of work area or depth alone gives a reach, other changes of geometry ask for the whole
 * content, and changes of display flags give masks of objects to add and remove. The remaining
 * functions change rows, keep the corners of the work area in line with the depth, and load
 * representations and colours.
 */
#include "view/table/e3_view.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "dialogs/attributes/attribute_files.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/vector_math.h"
#include "groups/applied_representation.h"
#include "plana/drawings.h"
#include "shell/views/user_setup.h"
#include "view/drawers/representation_cache.h"
#include "view/table/application_view.h"

namespace {

// A difference of 0.004 counts as equal and one of 0.02 does not. The same tolerance serves
// coordinates and the elements of matrices.
bool differs(double a, double b) { return std::abs(a - b) > 0.01; }
bool differs(std::span<const double> a, std::span<const double> b) {
    return !std::ranges::equal(a, b, [](double x, double y) { return !differs(x, y); });
}
bool differs(const Vector_c& a, const Vector_c& b) { return differs(a.x, b.x) || differs(a.y, b.y) || differs(a.z, b.z); }
bool differs(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b) {
    // The nine numbers of the rotation are read as one run starting at the first row, so the rows
    // must lie one after another in memory.
    return differs(std::span(a.r[0], 9), std::span(b.r[0], 9)) || differs(a.t, b.t);
}

}  // namespace

// What has changed

bool applViewSystemsDiffer(const geoTransformation_t& a, const geoTransformation_t& b) {
    return differs(a.toGlobal, b.toGlobal) || differs(a.toLocal, b.toLocal);
}

bool applViewDisplayFlagsDiffer(const applView_t& old, const applView_t& now) {
    // Of flags_e only bit 0x10 counts here; the tests for representation and geometry look at
    // other bits of it.
    return old.flags_a != now.flags_a || old.flags_b != now.flags_b || (old.flags_e ^ now.flags_e) & 0x10;
}

bool applViewRepresentationDiffers(const applView_t& old, const applView_t& now) {
    // The mask is the union of the form bits in the table of applCompareViewRecords, 0x7ff and
    // 0x3c00000, and of 0x10000000, the bit for pours in flags_c.
    return (old.flags_c ^ now.flags_c) & 0x13c007ff || (old.flags_e ^ now.flags_e) & 0x4;
}

bool applViewGeometryDiffers(const applView_t& old, const applView_t& now) {
    // Any difference found here sets keep in applCompareViewRecords, unless it lies in work area
    // and depth alone. A new field that affects the whole content belongs in this list.
    return old.plane_flag != now.plane_flag || differs(old.plane, now.plane) ||                             //
           old.limit_ranges != now.limit_ranges || differs(old.depth_up, now.depth_up) ||                   //
           differs(old.depth_down, now.depth_down) || differs(old.box_min, now.box_min) ||                  //
           differs(old.box_max, now.box_max) || applViewSystemsDiffer(old.view_system, now.view_system) ||  //
           old.flags_d != now.flags_d || old.joint_text != now.joint_text ||                                //
           old.point_type != now.point_type || differs(old.text_value, now.text_value) ||                   //
           (old.flags_e ^ now.flags_e) & 0x10000084 || old.representation != now.representation ||          //
           old.view_filter != now.view_filter || old.filter_number != now.filter_number;
}

static applReach_e compareReach(const applView_t& old, const applView_t& now) {  // the same when anything else differs, too
    // A copy of the old record takes over the new box and depths. Whatever still differs from the
    // new record is then something other than reach.
    applView_t alike = old;
    alike.box_min = now.box_min;
    alike.box_max = now.box_max;
    alike.depth_up = now.depth_up;
    alike.depth_down = now.depth_down;
    const bool isAllElseAlike = !applViewGeometryDiffers(alike, now) && !applViewDisplayFlagsDiffer(old, now) &&
                                !applViewRepresentationDiffers(old, now) &&
                                !applViewSystemsDiffer(old.display_system, now.display_system) && old.projection == now.projection &&
                                old.rotate_z == now.rotate_z && old.rotate_x == now.rotate_x;
    // The second test catches records without any difference in geometry, which would otherwise
    // pass as grown.
    if (!isAllElseAlike || !applViewGeometryDiffers(old, now)) return APPL_REACH_SAME;
    const auto reaches = [](const Vector_c& far, const Vector_c& near) { return far.x >= near.x && far.y >= near.y && far.z >= near.z; };
    // Growing means that no side moves inwards. With depth_up going from 500 to 800 the reach is
    // larger, but if box_max.x also falls from 1000 to 900 it is smaller.
    const bool hasGrown = reaches(old.box_min, now.box_min) && reaches(now.box_max, old.box_max) && now.depth_up >= old.depth_up &&
                          now.depth_down >= old.depth_down;
    return hasGrown ? APPL_REACH_LARGER : APPL_REACH_SMALLER;
}

applViewOpenData_t applCompareViewRecords(const applView_t& old, const applView_t& now) {
    // APPL_REACH_SAME is 0 and so falls through to the full comparison. keep is set to 0 because
    // its default of 1 would ask for everything.
    if (const applReach_e reach = compareReach(old, now)) return {.keep = 0, .reach = reach};
    applViewOpenData_t data{0, applViewGeometryDiffers(old, now)};
    // Sorts changed bits by whether they are set now: changed 0x6 with present 0x2 puts 0x2 into
    // on and 0x4 into off.
    const auto note = [&](unsigned changed, unsigned present) {
        data.on |= changed & present;
        data.off |= changed & ~present;
    };

    // Objects that appear or disappear, and what is drawn together with them
    const unsigned a = old.flags_a ^ now.flags_a, b = old.flags_b ^ now.flags_b;
    note(a & 0xf9ea407f, now.flags_a);
    note(b & 0x46043f80, now.flags_b);
    // Bits 0x8000 and 0x100000 are in neither mask above. They follow bit 0x4 of flags_a and bit
    // 0x200 of flags_b, so switching 0x4 on puts 0x8004 into on.
    if (a & 0x4) note(0x8000, now.flags_a & 0x4 ? 0x8000 : 0);
    if (b & 0x200) note(0x100000, now.flags_b & 0x200 ? 0x100000 : 0);
    note((old.flags_e ^ now.flags_e) & 0x10, now.flags_e);

    // Objects that stay and look different: they go and come again
    struct Form_s {
        unsigned inModel, inComponents, forms;
    };
    // Each row links form bits of flags_c to the bits of flags_a and flags_b for the objects drawn
    // in that form. A change of 0x40 hits the second row, and with 0x8 and 0x400 both set now it
    // gives 0x408.
    static constexpr Form_s table[] = {
        {0x2, 0x100, 0x603}, {0x8, 0x400, 0x7c}, {0x20, 0x1000, 0x180}, {0x8000000, 0x2000000, 0xc00000}, {0x800000, 0x4000000, 0x3000000}};
    unsigned again = (a & 0x20000 ? 0x8 : 0) | (b & 0x40000 ? 0x400 : 0);  // holes are drawn with the bolts
    for (const auto& [inModel, inComponents, forms] : table)
        if ((old.flags_c ^ now.flags_c) & forms) again |= (now.flags_a & inModel) | (now.flags_b & inComponents);
    // A bit in both masks makes the objects disappear and then appear in their new form.
    data.on |= again;
    data.off |= again;
    return data;
}

// Rows

bool applUpdateViewRow(const applView_t& row) { return models().UpdateView(row); }

bool applUpdateViewRowAndRedraw(const applView_t& row) {
    const bool done = applUpdateViewRow(row);
    // Delivers the waiting messages before returning, also when the update failed.
    drawings::Drawings_i::Get()->DispatchEvents();
    return done;
}

bool applDeleteViewRowByKey(int row) { return models().DeleteView(row); }

bool applPassViewRowToModel(const applView_t& row) { return models().UpdateViewQuietly(row); }

std::vector<applView_t> applReadAllViewRows() {
    // The rows are copied, so callers can update them while they go through the list.
    std::vector<applView_t> rows;
    for (const applView_t& row : models().ListModelViews()) rows.push_back(row);
    return rows;
}

void applClearPourDisplayFlags() {
    constexpr unsigned poursA = 0x20000000, poursC = 0x10000000;
    for (applView_t& row : applReadAllViewRows()) {
        // Rows with neither bit are skipped, so that views without pours are not written.
        if (!(row.flags_a & poursA) && !(row.flags_c & poursC)) continue;
        row.flags_a &= ~poursA;
        row.flags_c &= ~poursC;
        applUpdateViewRow(row);
    }
}

void applOrderViewCorners(applView_t& row) {
    // Each coordinate is swapped on its own, so afterwards box_min is not above box_max in any
    // direction.
    for (double Vector_c::*coordinate : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
        if (row.box_min.*coordinate > row.box_max.*coordinate) std::swap(row.box_min.*coordinate, row.box_max.*coordinate);
}

void applUpdateViewCornersFromDepth(applView_t& row) {
    // Depth down counts as positive, hence the sign: depths of 200 down and 500 up put the corners
    // at z -200 and 500 in the view system, with their x and y there unchanged.
    for (const auto& [corner, depth] : {std::pair(&row.box_min, -row.depth_down), std::pair(&row.box_max, row.depth_up)}) {
        Vector_c inView = geometry::TransformPoint(row.view_system.toLocal, *corner);
        inView.z = depth;
        *corner = geometry::TransformPoint(row.view_system.toGlobal, inView);
    }
    // In a turned or tilted view system the way back to global coordinates can exchange smaller
    // and larger values.
    applOrderViewCorners(row);
}

// Representation and colours

void applLoadViewRepresentation(const char* name) {
    if (!name) return;
    const std::string file = diaFindAttributeFile(".rep", name);
    drResetRepresentationCache();
    // This only queues the message for view 1, which can therefore be posted before the
    // representation is applied; DispatchEvents delivers it at the end.
    applPostOpenView(1);
    diaApplySavedRepresentation(file.c_str());
    drawings::Drawings_i::Get()->DispatchEvents();
}

bool applReadColorFile() {
    std::string folders = applJoinPath(db_get_project_directory_name(), "attributes");
    // The folders are joined by semicolons, the attributes of the project first. An option that is
    // not set adds nothing, not even an empty entry.
    for (const char* option : {"QZ_PROJECT", "QZ_FIRM"})
        if (const std::string folder = optOptions_c::Get().GetString(option); !folder.empty()) folders += ';' + folder;
    const ToolFilePtr file = tool_open(tools::LocateFile(folders, "qz_colors.clr"), "r");
    if (!file) return false;
    for (std::string line; tool_read_line(file.get(), line);)
        if (line.starts_with("CC16")) applApplyColorLine(line);
    return true;
}

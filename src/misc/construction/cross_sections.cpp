/*
 * Turns drawn contours into user profiles in the catalog. Drawn points are moved into the plane of
 * the view, checked, given their direction and shown, and then wait in drawn and drawnFrom while a
 * dialog asks for the name. Its OK callback hands them to insert, which numbers the points and
 * adds them to the profile manager. A polygon that comes with a name skips the dialog and the
 * view, is split into outline and holes, and goes to insert directly.
 */
#include "misc/construction/cross_sections.h"

#include <algorithm>

#include "base/catalog_library.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "catalogs/profiles/catalog_files.h"
#include "dialogs/controls/field_helpers.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "view/dgl/symbols.h"
#include "view/drawers/dr_kernel.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

using geometry::Distance;

namespace {

constexpr const char* dialogName = "userprof_dialog";

using Contours_t = std::vector<std::vector<Vector_c>>;  // the outline, then the holes

Contours_t drawn;  // until it has a name
Vector_c drawnFrom;

double area(const std::vector<Vector_c>& points) { return geometry::AreaVector(points).z; }  // above 0 counter-clockwise

void orient(Contours_t& contours) {  // holes run the other way round
    // The first contour must have a positive area and the others a negative one. An outline of -50
    // is reversed, and so is a hole of +50.
    for (size_t i = 0; i < contours.size(); ++i)
        if ((area(contours[i]) > 0) != (i == 0)) std::ranges::reverse(contours[i]);
}

// Null: it is in the catalog, and the new one has no name.
const char* insert(const std::string& name, const Contours_t& contours, const Vector_c& reference) {
    constexpr int numbersOfContour = 1000;
    if (name.empty()) {
        logPrintf(1, "Illegal cross section type name. Change name !\n");
        return "invname";
    }
    if (!profiles()) return "insfail";
    if (profiles()->UserProfileExists(name) || profiles()->GetProfileByName(name)) {
        logPrintf(1, "Cross section %s already defined ! \n", name.c_str());
        return "csnameinuse";
    }
    // The number is taken before the points are added, and the update at the end uses it for the
    // whole profile.
    const int number = profiles()->GetLastUserProfileNumber() + 1;
    bool isTaken = true;
    for (size_t contour = 0; contour < contours.size(); ++contour)
        for (size_t i = 0; i < contours[contour].size(); ++i) {
            CrossSectionPoint point;
            point.profile = name;
            // Each contour has its own thousand: the outline counts 1, 2, 3, the first hole 1001,
            // 1002 and the second 2001. The number is what tells the contours apart, so a contour
            // must not have more than 1000 points.
            point.number = int(1 + numbersOfContour * contour + i);
            point.x = contours[contour][i].x - reference.x;
            point.y = contours[contour][i].y - reference.y;
            // After the first refusal no more points are added, and the update below is skipped as
            // well.
            isTaken = isTaken && profiles()->AddUserProfilePoint(point);
        }
    if (!isTaken || !profiles()->UpdateUserProfile(number)) {
        logPrintf(1, "Cross section not inserted. Change name !\n");
        return "csnotinserted";
    }
    logPrintf(1, "Cross section inserted \n");
    return nullptr;
}

void show(const Contours_t& contours, const Vector_c& reference, int view) {
    constexpr int colour = 3;
    constexpr double arm = 100;
    Contours_t lines = contours;
    // Closes the line for display. This is done on a copy, so that the contours to be stored do
    // not get their first point twice. No contour may be empty here; define has seen to that.
    for (auto& line : lines) line.push_back(line.front());
    lines.push_back({reference - Vector_c{arm, 0, 0}, reference + Vector_c{arm, 0, 0}});
    lines.push_back({reference - Vector_c{0, arm, 0}, reference + Vector_c{0, arm, 0}});
    for (auto& line : lines) {
        // Views of type 1 take their lines in global coordinates, the others in the current
        // system. That is the system of the view while define calls this.
        if (applGetViewType(view) != 1) {
            ndr_polyline(line, 1);
            continue;
        }
        for (Vector_c& p : line) p = geometry::ToGlobal(p);
        dglShowTemporaryPolyline(view, line, colour);
    }
}

int define(Contours_t contours, Vector_c reference, int view) {
    if (contours.empty() || std::ranges::any_of(contours, [](const auto& points) { return points.size() < 3; })) {
        msgShowNumbered(msgTooFewCorners, msgPromptAndBell);
        return 0;
    }
    // Points go to global coordinates while the caller's system is still the current one. Only
    // then does the system of the view take over, and they are brought into that, so that x and y
    // lie in the plane of the view.
    for (auto& points : contours)
        for (Vector_c& p : points) p = geometry::ToGlobal(p);
    reference = geometry::ToGlobal(reference);
    geoTransformation_t system = geometry::Current();
    wrld_get_view_transformation(view, system);
    const geometry::SystemScope inView(system);
    for (auto& points : contours)
        for (Vector_c& p : points) p = geometry::ToLocal(p);
    reference = geometry::ToLocal(reference);
    constexpr double none = 1;  // seen from its edge: a work plane that stands upright to the view
    // This holds for holes as well as for the outline. A 100 by 50 rectangle seen from its edge
    // shrinks to a line with an area of 0.
    if (std::ranges::any_of(contours, [](const auto& points) { return std::abs(area(points)) < none; })) {
        msgShowByMode("prdb", "cross_section_seen_from_its_edge", msgPromptAndBell);
        return 0;
    }
    orient(contours);
    show(contours, reference, view);
    if (diaDisplayKitDialog(dialogName, dialogName, nullptr) != 0) return 0;
    // Stored only once the dialog is up. The OK callback takes the contours from here, as the
    // view's system is gone by then.
    drawn = std::move(contours);
    drawnFrom = reference;
    return 1;
}

// A point that repeats the first one of its contour closes that.
Contours_t split(std::span<const Vector_c> points) {
    constexpr double same = 1e-6;
    Contours_t contours;
    // Takes one contour in each pass. A B C D A E F G E gives the outline A B C D, where the
    // second A ends it, then the hole E F G. A last contour that is not closed runs to the end of
    // the points.
    for (size_t start = 0; start + 2 < points.size();) {
        size_t end = start + 1;
        while (end < points.size() && Distance(points[end], points[start]) >= same) ++end;
        // Fewer than three points before the repeat make no contour, and what follows them is
        // dropped too.
        if (end - start < 3) break;
        std::vector<Vector_c>& contour = contours.emplace_back();
        // Points that repeat the one before them are left out.
        for (size_t i = start; i < end; ++i)
            if (i == start || Distance(points[i], points[i - 1]) > same) contour.push_back(points[i]);
        start = end + 1;
    }
    return contours;
}

int dia_userprof_okCB() {
    const diaCurrentDialogScope_c scope{dialogName};
    std::string name;
    if (!scope || !diaFieldGetString("csname", name)) return 0;
    if (!qzAssert(!drawn.empty(), "Internal error: dia_userprof_okCB crosssection points not found!\n")) {
        diaDeleteKitDialog(dialogName);
        return 0;
    }
    if (const char* const problem = insert(name, drawn, drawnFrom)) {
        msgShowByMode("prdb", problem, msgPromptAndBell);
        return FNK_ERROR_REFUSED;  // the dialog stays, with what was drawn
    }
    diaDeleteKitDialog(dialogName);
    // Emptied only after the insertion succeeded. A refused name leaves the contours here for the
    // next try.
    drawn.clear();
    diaSaveProfilesToModelFolder();
    msgShowInfoText("prdb", "cross_section_added", name);
    return 0;
}

int dia_userprof_cancelCB() {
    diaDeleteKitDialog(dialogName);
    return 0;
}

}  // namespace

DA_CALLBACK(dia_userprof_okCB);
DA_CALLBACK(dia_userprof_cancelCB);

int DefineUserCrossSection(const std::vector<Vector_c>& outline, const Vector_c& reference, int view) {
    return define({outline}, reference, view);
}

int DefineUserCrossSectionWithHoles(const std::vector<std::vector<Vector_c>>& contours, const Vector_c& reference, int view) {
    return define(contours, reference, view);
}

int InsertCrossSectionFromPolygon(const std::string& name, std::span<const Vector_c> points) {
    Contours_t contours;
    if (!optOptions_c::Get().GetBool("QZ_DO_NOT_USE_INSERTCS_WITH_HOLES")) orient(contours = split(points));
    // With the option set, or when no contour could be split off, all points form one outline in
    // the order given.
    if (contours.empty() && !points.empty()) contours = {{points.begin(), points.end()}};
    // Only null means success. The empty text marks a call without points as failed, and matches
    // no message below.
    const char* const problem = contours.empty() ? "" : insert(name, contours, {});
    // Just the missing name is shown to the user here; the other refusals by insert are left to
    // the log and the return value.
    if (problem && std::string_view(problem) == "invname") msgShowByMode("prdb", problem, msgPromptAndBell);
    return !problem;
}

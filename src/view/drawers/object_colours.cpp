/*
 * Decides in which colour an object appears and whether it appears at all. The entry of the object
 * representation is looked up first, and the colour-by mode fills in where it gives no colour; the
 * result is then turned into a colour number for 2-D views. The tests for visibility use the same
 * entries and take an object without entry or record as visible. While a comparison is shown,
 * colours by change status take the place of these for parts and surfaces.
 */
#include "view/drawers/object_colours.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "dialogs/model/plan_setup.h"
#include "groups/applied_representation.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/representation_cache.h"
#include "view/libio/draw_views.h"

drObjectColour_t drGetObjectColour(int id, int objectClass) {
    drObjectColour_t look;
    if (const diaRepresentationEntry_t* entry = drGetRepresentationRecord(id, objectClass)) {
        // -1 means that the representation leaves this value open, separately for each: an entry
        // with colour -1 and transparency 5 gives the mode's colour at transparency 5.
        look.isColourRepresented = entry->colour != -1;
        look.isTransparencyRepresented = entry->transparency != -1;
        if (look.isColourRepresented) look.colour = entry->colour;
        if (look.isTransparencyRepresented) look.transparency = entry->transparency;
        look.red = entry->red;
        look.green = entry->green;
        look.blue = entry->blue;
        look.auxiliary = entry->auxiliary;
    }
    if (!look.isColourRepresented) look.colour = drComputeModeColour(id, objectClass);
    return look;
}

// Compares by distance in red, green and blue. The kit gives components from 0 to 1, hence the
// factor 255. Of two equally near colours the one earlier in the list wins.
int drNearestColour(int red, int green, int blue) {
    static constexpr int colours[] = {1, 2, 3, 4, 5, 6, 7, 58, 59, 60, 61, 62, 63, 64, 65, 66, 120};
    const auto distance = [&](int colour) {
        double r = 0, g = 0, b = 0;
        dxw_getcolor(colour, &r, &g, &b);
        return std::hypot(r * 255 - red, g * 255 - green, b * 255 - blue);
    };
    return *std::ranges::min_element(colours, {}, distance);
}

// The number goes before the components. Components that are all 0 mean none given, so colour 0
// with 0, 0, 0 gives 1 and not the nearest to black.
int drNumberOfColour(const drObjectColour_t& look) {
    if (look.colour) return look.colour;
    return look.red || look.green || look.blue ? drNearestColour(look.red, look.green, look.blue) : 1;
}

bool drIsRepresented(int id, int objectClass) {
    const diaRepresentationEntry_t* entry = drGetRepresentationRecord(id, objectClass);
    // A transparency left open is -1, not 0, and so counts as visible.
    return !entry || entry->transparency != 0;
}

bool drIsPartRepresented(int id) {
    const auto part = drReadRecord<db_part_s>(id);
    return !part || drIsRepresented(id, drClassOfText(part->group));
}

bool drIsObjectRepresented(int id, int type) {
    // As long as no row of the representation hides anything, no record or connection has to be
    // read.
    if (std::ranges::none_of(diaGetAppliedRepresentation(), [](const auto& row) { return row.transparency == 0; })) return true;
    switch (type) {
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: return drIsPartRepresented(id);
        case DB_FITTING:
        case DB_CUT:
        // One invisible part is enough to hide these. Without parts all_of holds, so they stay
        // visible.
        case DB_WELDING: return std::ranges::all_of(models().GetConnection(id).parts, drIsPartRepresented);
        case DB_SCREW: {
            const Ids_t parts = models().GetConnection(id).parts;
            // A screw stays while any of its parts is seen: with one of two parts hidden it is
            // shown, where a weld would go. The test for empty is needed because any_of over
            // nothing is false.
            return parts.empty() || std::ranges::any_of(parts, drIsPartRepresented);
        }
        case DB_JOINT:
        case DB_MACRO: {
            const Ids_t parts = models().GetConnection(id).parts;
            // Its own entry and its first part decide; the other parts are not asked. front()
            // needs the test for empty before it.
            return drIsRepresented(id) && (parts.empty() || drIsPartRepresented(parts.front()));
        }
        case DB_REBAR: {
            const auto bar = drReadRecord<db_rebar_s>(id);
            return !bar || drIsRepresented(id, bar->group);
        }
        case DB_SURFACING: {
            const auto surface = drReadRecord<db_surface_s>(id);
            return !surface || drIsRepresented(id, drClassOfText(surface->group));
        }
    }
    return true;
}

bool drIsStatusDisplay() { return models().GetDisplayMode() == 3; }
bool drShowsStatus(int id) { return drIsStatusDisplay() || io_comparison_deletes(id); }

int drGetStatusColour(int id) {
    const unsigned status = models().GetChangeFlags(id);
    // Tested before the action, so an ignored object shows as ignored whatever a plan would do
    // with it.
    if (status & DR_STATUS_IGNORED) return 103;
    switch (diaPlanGetAction(status)) {
        case 1: return 100;
        case 2: return 6;
        case 3: return 2;
        default: return 1;
    }
}

// As strtol reads it, leading blanks and a sign are accepted: " -3x" gives -3.
int drClassOfText(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 10)); }

int drGetRecordColour(int id, const std::string& classText) {
    if (drShowsStatus(id)) {
        const int colour = drGetStatusColour(id);
        // The 2-D kit has the colours beyond 7 moved up by 50: 100 becomes 150 and 103 becomes
        // 153, while 6 and 2 stay.
        return colour > 7 ? colour + 50 : colour;
    }
    return drNumberOfColour(drGetObjectColour(id, drClassOfText(classText)));
}

int drGetPartRecordColour(const db_object_s& record) {
    // These kinds have fixed colours and are settled before the status is looked at, so a
    // comparison doesn't change them.
    switch (record.type) {
        case DB_ANTIMATERIAL: return 27;
        case DB_ADDMATERIAL: return 7;
        case DB_WELD_CUT: return 5;
    }
    // The casts need the complete record; one that is neither a part nor a surface gets 1.
    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) return drGetRecordColour(record.id, part->group);
    if (const auto* surface = dynamic_cast<const db_surface_s*>(&record)) return drGetRecordColour(record.id, surface->group);
    return 1;
}

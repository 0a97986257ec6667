#include "view/drawers/object_colours.h"

#include <cstdlib>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "dialogs/model/plan_setup.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/representation_cache.h"
#include "view/libio/draw_views.h"

drObjectColour_t drGetObjectColour(int id, int objectClass) {
    drObjectColour_t look;
    if (const diaRepresentationEntry_t* entry = drGetRepresentationRecord(id, objectClass)) {
        look.isColourRepresented = entry->colour != -1;
        look.isTransparencyRepresented = entry->transparency != -1;
        if (look.isColourRepresented) look.colour = entry->colour;
        if (look.isTransparencyRepresented) look.transparency = entry->transparency;
        look.red = entry->red, look.green = entry->green, look.blue = entry->blue;
        look.auxiliary = entry->auxiliary;
    }
    if (!look.isColourRepresented) look.colour = drComputeModeColour(id, objectClass);
    return look;
}

bool drIsRepresented(int id, int objectClass) {
    const diaRepresentationEntry_t* entry = drGetRepresentationRecord(id, objectClass);
    return !entry || entry->transparency != 0;
}

bool drIsPartRepresented(int id) {
    const auto part = drReadRecord<db_part_s>(id);
    return !part || drIsRepresented(id, drClassOfText(part->group));
}

bool drIsStatusDisplay() { return models().GetDisplayMode() == 3; }
bool drShowsStatus(int id) { return drIsStatusDisplay() || io_comparison_deletes(id); }

int drGetStatusColour(int id) {
    const unsigned status = models().GetChangeFlags(id);
    if (status & DR_STATUS_IGNORED) return 103;
    switch (diaPlanGetAction(status)) {
        case 1: return 100;
        case 2: return 6;
        case 3: return 2;
        default: return 1;
    }
}

int drClassOfText(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 10)); }

int drGetRecordColour(int id, const std::string& classText) {
    if (drShowsStatus(id)) {
        const int colour = drGetStatusColour(id);
        return colour > 7 ? colour + 50 : colour;
    }
    const int colour = drGetObjectColour(id, drClassOfText(classText)).colour;
    return colour ? colour : 1;
}

int drGetPartRecordColour(const db_object_s& record) {
    switch (record.type) {
        case DB_ANTIMATERIAL: return 27;
        case DB_ADDMATERIAL: return 7;
        case DB_WELD_CUT: return 5;
    }
    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) return drGetRecordColour(record.id, part->group);
    if (const auto* surface = dynamic_cast<const db_surface_s*>(&record)) return drGetRecordColour(record.id, surface->group);
    return 1;
}

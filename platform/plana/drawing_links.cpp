/*
 * Ties a shape to the drawing it leads to by the GUID of that drawing, since names change.
 * tieToDrawing finds the drawing by name and stores the GUID with the shape; followDrawing later
 * finds the entry by it and gives the shape the present name.
 */
#include "plana/drawing_links.h"

#include "plana/records/graphics.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr const char* tieName = "__linked drawing";  // GUID of its entry in the drawing list
constexpr int toDrawing = 4;

std::string bracketed(const std::string& mark) { return mark.starts_with('[') ? mark : '[' + mark + ']'; }

}  // namespace

// The full name is tried first, then the mark at the end of each name; the first match counts.
int FindLinkedDrawing(const std::string& name) {
    if (name.empty()) return 0;
    if (const int drawing = all().FindDrawing(name)) return drawing;
    for (const int drawing : all().GetAllDrawingIds())
        if (all().GetDatabaseNameOfDrawing(drawing).ends_with(bracketed(name))) return drawing;
    return 0;
}

void tieToDrawing(DrawingDb_c& db, const drForeignObject_s& link) {
    const int drawing = link.file_type == toDrawing ? FindLinkedDrawing(link.identifier) : 0;
    const model::store::Object_s* entry = drawing ? model().Find(drawing) : nullptr;
    // A name that leads nowhere, or another type of file, stores no value instead of a GUID.
    db.store.SetAttribute(link.id, tieName, entry ? std::optional<model::store::Value_t>(entry->guid.Text()) : std::nullopt);
}

void followDrawing(const DrawingDb_c& db, drForeignObject_s& link) {
    const model::store::Value_t* tie = link.file_type == toDrawing ? db.store.Find(link.id)->Attribute(tieName) : nullptr;
    const auto* guid = tie ? std::get_if<std::string>(tie) : nullptr;
    const model::store::Object_s* entry = guid ? model().Find(model::store::Guid_s::Parse(*guid)) : nullptr;
    const std::string key = entry ? all().GetDatabaseNameOfDrawing(entry->id) : "";
    // What the user typed stays as long as it leads to the drawing or is still its mark.
    if (!key.empty() && all().FindDrawing(link.identifier) != entry->id && !key.ends_with(bracketed(link.identifier)))
        link.identifier = key;
}

}  // namespace drawings

/*
 * Copies the properties of the drawing that a view came from into `own`. It prefers the copy
 * already open and otherwise loads the stored one read-only, which `stored` keeps alive until the
 * texts have been shared.
 */
#include "plana/making/source_settings.h"

#include <algorithm>
#include <memory>

#include "plana/list.h"
#include "plana/state.h"
#include "plana/text_store.h"

namespace drawings {

bool takeSettingsOfSource(drDrawing_s& own, const drView_s& view) {
    const auto open = std::ranges::find_if(state().open, [&view](const auto& db) { return db->drawing == view.father_drawing; });
    const DrawingDb_c* source = open == state().open.end() ? nullptr : open->get();
    std::unique_ptr<DrawingDb_c> stored;
    if (db_drawing_c_tag entry; !source && all().ReadDrawingEntry(view.father_drawing, entry) && !entry.file.empty()) {
        stored = std::make_unique<DrawingDb_c>(entry.key, view.father_drawing, OPEN_READ_ONLY);
        if (stored->store.Load(drawingsFolder() + entry.file)) source = stored.get();
    }
    if (!source || source == state().current || !source->PropertiesId()) return false;
    own = source->Properties();
    // The copied text numbers belong to the source, so each is replaced by one of the current
    // drawing.
    visitTexts(own, [source](int& text) { text = shareText(*source, text, *state().current); });
    return true;
}

}  // namespace drawings

/*
 * Keeps a beam with the edited profile beside the model, shows it in a view of its own and frames
 * a place along it in red. The beam's identifier also goes into the store, so that a beam left in
 * a saved model can be found and removed later. A changed profile means a new beam, not an altered
 * one. Inserting and removing run inside an editorApart_c scope, which the callers open.
 */
#include "catalogs/profiles/edited_preview.h"

#include <array>
#include <memory>

#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/views/object_views.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/editor_surroundings.h"
#include "view/dgl/temporary_graphics.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

constexpr double length = 5000, margin = 200;
constexpr char viewName[] = "(Profile preview)", savedPart[] = "profile_preview";  // its identifier, kept beside the objects

// The records are cleared even if the object is already gone, so no identifier of a missing beam
// remains.
void removeBeam(int part) {
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(part));
    if (object) object->Delete();
    productmodel::SetBesideModel(0);
    model::store::Db().SetMeta(savedPart, std::nullopt);
}

}  // namespace

EditedPreview_c::EditedPreview_c(const std::string& profile) {
    const editorApart_c apart;
    Insert(profile);
    if (part) diaCreateProfilePreviewView(part);
}

// The frame is drawn in the view and the view shows the beam, so they go in that order.
EditedPreview_c::~EditedPreview_c() {
    const editorApart_c apart;
    RemoveHighlight();
    if (const int view = View()) wrld_delete_view(view);
    Remove();
}

// Searched by name at each call, among open views only; once the user closes it, this gives 0.
int EditedPreview_c::View() {
    for (const int view : applGetOpenViewIds())
        if (applIsModelViewIndex(view) && applGetViewName(view) == viewName) return view;
    return 0;
}

void EditedPreview_c::RemoveSaved() {
    const model::store::Value_t saved = model::store::Db().Meta(savedPart);
    const int* const id = std::get_if<int>(&saved);
    // An entry that is absent, of another type or 0 means that there is nothing to remove.
    if (!id || !*id) return;
    const editorApart_c apart;
    for (const applView_t& row : models().ListModelViews())
        if (row.name == viewName) models().DeleteView(row.id);
    removeBeam(*id);
}

void EditedPreview_c::Insert(const std::string& profile) {
    // The default transformation makes the beam run along the global x axis, on which Highlight()
    // relies.
    const geometry::SystemScope global{geoTransformation_t()};
    db_part_s beam;
    beam.name = "PREVIEW";
    beam.profile = profile;
    beam.material = "S235JR";
    beam.group = "3";
    const Vector_c start = editorPlaceBesideModel();
    part = models().CreateBeam(beam, start, start + Vector_c{length, 0, 0});
    productmodel::SetBesideModel(part);
    if (part) model::store::Db().SetMeta(savedPart, part);
}

void EditedPreview_c::Remove() {
    if (part) removeBeam(part);
    part = 0;
}

void EditedPreview_c::Renew(const std::string& profile) {
    RemoveHighlight();
    const editorApart_c apart;
    Remove();
    Insert(profile);
}

void EditedPreview_c::RemoveHighlight() {
    if (highlight) dglRemoveTemporaryGraphic(highlight, 1);
    highlight = 0;
}

// The place is a share of the length: 0.25 with a box from x = 1000 gives 1000 + 5000 * 0.25 =
// 2250. The frame stands 200 outside the box in y and z, and its fifth point repeats the first to
// close it.
void EditedPreview_c::Highlight(double place) {
    RemoveHighlight();
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c box;
    const int view = View();
    if (!view || !models().GetSolidExtrema(part, box)) return;
    const double x = box.min.x + length * place;
    const Vector_c low = box.min - Vector_c{0, margin, margin}, high = box.max + Vector_c{0, margin, margin};
    const std::array<Vector_c, 5> frame{
        {{x, high.y, low.z}, {x, low.y, low.z}, {x, low.y, high.z}, {x, high.y, high.z}, {x, high.y, low.z}}};
    highlight = dglDrawTemporaryPolylineNewId(frame, {.colour = {1, 0, 0}, .width = 2}, view);
}

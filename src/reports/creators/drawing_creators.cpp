/*
 * Lists drawings, revisions, header parts and the project. CreateChildObjects turns the row above
 * into ids or records, and the methods of the base class do the listing. Revisions and headers
 * give no objects when everything is listed, as they depend on a row above.
 */
#include "reports/creators/drawing_creators.h"

#include "base/model_library.h"
#include "drawings/production/drawing_list_dialog.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"

using enum tplContent_e;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

}  // namespace

tplDrawingCreator_c::tplDrawingCreator_c() : tplObjectCreator_c(Drawing, "DRAWING", DB_DRAWING) {}

int tplDrawingCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    // Under an assembly or part stands its own drawing; under a drawing, either the same one in a
    // summary or the drawings that it links to.
    if (content == Assembly || content == Part) return AddObjectById(plana().GetDrawingOfObject(parent.id), parent.id);
    if (content != Drawing) return 0;
    if (m_IsSummary) return AddItself(parent);
    int count = 0;
    for (const drawings::DrawingLink_s& link : plana().GetDrawingLinks(parent.id, 0)) count += AddObjectById(link.target, parent.id);
    return count;
}

std::vector<int> tplDrawingCreator_c::GetSelectedObjects() {
    std::vector<int> drawings;
    gr_get_selected_drawings(drawings);
    // The ids of both selections are joined as they come, with no sorting or filtering here.
    for (const int id : selt_get_selected_ids()) drawings.push_back(id);
    return drawings;
}

tplRevisionCreator_c::tplRevisionCreator_c() : tplObjectCreator_c(Revision, "REVISION", DB_REVISION) {}

int tplRevisionCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    if (content == Revision) return AddItself(parent);
    int count = 0;
    db_revision_c_tag revision;
    // Under anything but a drawing with a positive id, last is 0 and the loop doesn't run. Numbers
    // start at 1, and one without a revision is passed over.
    for (int number = 1, last = content == Drawing && parent.id > 0 ? models().GetLastRevision(parent.id) : 0; number <= last; ++number)
        if (models().GetRevision(parent.id, number, revision)) count += AddObjectById(revision.id, parent.id);
    return count;
}

tplHeaderCreator_c::tplHeaderCreator_c() : tplObjectCreator_c(Header, "HEADER", DB_PART) {}

int tplHeaderCreator_c::CreateChildObjects(const tplRecord_s& parent, tplContent_e content) {
    switch (content) {
        case Assembly: return AddAssemblyMembers(parent);
        case CastUnit: return AddCastUnitMembers(parent);
        case Drawing: return AddDrawingObject(parent);
        default: return 0;
    }
}

tplProjectCreator_c::tplProjectCreator_c() : tplObjectCreator_c(Project, "PROJECT", 0) {}

std::vector<int> tplProjectCreator_c::GetAllObjects() { return {models().GetModelObject()}; }
// The creator has type 0, so the project is known by its id in place of its type.
bool tplProjectCreator_c::IsAcceptedObject(const tplRecord_s& record) { return record.id == models().GetModelObject(); }

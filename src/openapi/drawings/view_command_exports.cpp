/*
 * Makes new views in a drawing from one command record: a detail or section view together with its
 * mark, or one of the usual views by name. The export checks the command and has run do the work
 * inside dotGrServeRecord; run picks the branch by the order of the command numbers. Each branch
 * first pops the contents that the client has sent, then prepares the view, and inserts only when
 * everything is set. The new ids go back in the same record.
 */
#include "openapi/drawings/view_command_exports.h"

#include "drawings/editor/view_creation.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/views/view_attributes.h"

namespace {

// --- Details and sections ----------------------------------------------------------------------------------

struct Contents_s {
    dotGrMarkContent_t mark, view;
};

// Null if the view can't be made or its attributes are refused. Nothing is inserted here; that is
// left to the callers.
std::unique_ptr<grclaView_c> newView(const dotGrViewCommandRecord& record, const dotGrMarkContent_t& content) {
    std::unique_ptr<grclaView_c> view = dotGrNewView(record.attributes);
    if (!view || !dotGrRecordAttributesToView(record.attributes, *view)) return nullptr;
    dotGrWriteViewContent(content, *view);
    return view;
}

// The mark knows what the label of its view is like.
void takeLabel(const drView_s& view, bool withHorizontalPosition, drLabel_s& label) {
    const drLabel_s& from = view.label;
    label.symbol_colour = from.symbol_colour;
    label.symbol_size = from.symbol_size;
    label.symbol_index = from.symbol_index;
    label.line_length_type = from.line_length_type;
    label.custom_length = from.custom_length;
    label.position = from.position;
    if (withHorizontalPosition) label.horizontal_position = from.horizontal_position;
    drLabel_s source = from;
    // Only the text of each tag is taken over. The index runs over the tags of label, so source
    // must have at least as many.
    for (size_t i = 0; i < label.tags.size(); ++i) drContentItem_c(&label.tags[i]).SetText(drContentItem_c(&source.tags[i]).GetText());
}

// It is the last link of the callers' && chains, so it reads the ids after the insertion, and a
// failed insertion leaves the record's ids alone. It always returns true to close the chain.
bool finish(dotGrViewCommandRecord& record, const grclaView_c& view, const drObject_c& mark) {
    record.view = view.GetId();
    record.mark = mark.GetId();
    return true;
}

bool makeDetail(dotGrViewCommandRecord& record, int world, const Contents_s& contents) {
    const std::unique_ptr<grclaView_c> view = newView(record, contents.view);
    const std::unique_ptr<grclaDetailMark_c> mark = dotGrNewDetailMark(world);
    const dotGrDetailMark_t wanted{{}, record.a, record.b, record.c, record.detailMark};
    if (!view || !mark || !dotGrWriteDetailMark(wanted, *mark)) return false;
    dotGrWriteMarkTagContents(contents.mark, mark->Fields().tags);
    takeLabel(view->Fields(), true, mark->Fields().label);
    return gr_insert_detail_mark_and_view(record.place, *view, *mark) && finish(record, *view, *mark);
}

bool makeSection(dotGrViewCommandRecord& record, int world, const Contents_s& contents) {
    const std::unique_ptr<grclaView_c> source = dotGrLibrary().GetViewObject(0, world);
    // Refused before anything is made. The 6 spans both vectors of depth, so they must lie next to
    // each other as plain doubles.
    if (!source || source->ForbidsSectionViews() || !dotAreNumbers({&record.depth[0].x, 6})) return false;
    const std::unique_ptr<grclaView_c> view = newView(record, contents.view);
    const std::unique_ptr<grclaSectionMark_c> mark = dotGrNewSectionMark(world);
    const bool isCurved = record.command == DOT_GR_CURVED_SECTION_VIEW;
    // b goes in before a here. c counts only for a curved section; otherwise it is zero, whatever
    // the client sent.
    const dotGrSectionMark_t wanted{{}, record.b, record.a, isCurved ? record.c : Vector_c{}, isCurved, 0, record.sectionMark};
    if (!view || !mark || !dotGrWriteSectionMark(wanted, *mark)) return false;
    dotGrWriteMarkTagContents(contents.mark, mark->Fields().tags);
    view->Fields().box.min = record.depth[0];
    view->Fields().box.max = record.depth[1];
    takeLabel(view->Fields(), false, mark->Fields().label);
    // InsertSectionView isn't given the place, so the view must carry it beforehand; makeDetail
    // hands it over with the insertion instead.
    view->SetOrigin(record.place);
    return dotGrLibrary().InsertSectionView(*view, *mark) && finish(record, *view, *mark);
}

bool HandleDetailAndSectionViewCreation(dotGrViewCommandRecord& record) {
    Contents_s contents;
    // The view's content is popped first, then the mark's; in the other order each would get the
    // other's. Both are popped even if the first fails.
    const bool isViewThere = dotGrPopMarkContent(contents.view), isMarkThere = dotGrPopMarkContent(contents.mark);
    const int world = dotGrViewIdToWorld(record.head.object.id);
    if (!isViewThere || !isMarkThere || !world) return false;
    return record.command == DOT_GR_DETAIL_VIEW ? makeDetail(record, world, contents) : makeSection(record, world, contents);
}

// --- The usual views ---------------------------------------------------------------------------------------

bool HandleDefaultViewCreation(dotGrViewCommandRecord& record) {
    constexpr const char* names[] = {"front", "up", "back", "down", "3d"};
    dotGrMarkContent_t content;
    if (!dotGrPopMarkContent(content)) return false;
    const int drawing = record.head.drawing.id;
    const std::unique_ptr<grclaView_c> view = newView(record, content);  // it only carries the attributes
    if (!view) return false;
    const auto set = std::make_unique<gr_view_at_t>();
    gr_view_attrib_from_view(*set, *view);
    set->size_mode = 1;  // it fits to its parts
    const int kind = dotGrLibrary().GetDrawingKind(drawing);
    record.view = 0;
    // The commands from DOT_GR_FRONT_VIEW on must be numbered without gaps in the order of names:
    // DOT_GR_FRONT_VIEW gives index 0, "front", and one 4 higher gives "3d".
    return dotGrLibrary().AddNamedView(names[record.command - DOT_GR_FRONT_VIEW], drawing, nullptr, set.get(), kind, 0, &record.place,
                                       record.view);
}

bool run(dotGrViewCommandRecord& record) {
    // Only x and y have to be numbers, because z is set to 0 whatever came in.
    if (!dotAreNumbers({&record.place.x, 2})) return false;
    record.place.z = 0;
    return record.command < DOT_GR_FRONT_VIEW ? HandleDetailAndSectionViewCreation(record) : HandleDefaultViewCreation(record);
}

}  // namespace

uint32_t dotGrExportViewCommandHandler(dotGrViewCommandRecord* record) {
    if (!record) return DOT_GR_FAILED;
    // run and the index into names rely on this range, so a new command needs its place in both.
    const bool isKnown = record->command >= DOT_GR_DETAIL_VIEW && record->command <= DOT_GR_3D_VIEW;
    if (!qzAssert(isKnown, "!\"dotGrExportViewCommandHandler: Invalid ViewCommandType.\"")) return record->head.result = DOT_GR_FAILED;
    // Changes go into a copy, so the client's own head keeps its query and gets only the result.
    dotGrRecord_t head = record->head;
    head.query = DOT_GR_INSERT;  // whatever it says: something is made
    if (!head.drawing.id) head.drawing.id = dotGrLibrary().GetActiveDrawingId();
    record->head.result = int32_t(dotGrServeRecord(
        &head, {.answer = DOT_GR_ANSWERS_RESULT, .hasLists = true}, [&] { return run(*record); }, __func__));
    return uint32_t(record->head.result);
}

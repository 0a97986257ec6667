/*
 * Serves .NET requests on drawing views: reading, inserting, modifying and deleting them, reading
 * the sheet, and reading an attribute file without a view of the drawing. The tell functions copy
 * a view into the record and the take functions check a record and write it into a view object,
 * which reaches the drawing by Insert or Modify. After a change the view is selected again and
 * told, so the caller gets what it has become. Lists of points, integers and mark contents travel
 * beside the record through the client's lists, so they must be popped and pushed in step with it.
 */
#include "openapi/drawings/drawing_view_exports.h"

#include "drawings/properties/views/view_attributes.h"
#include "drawings/properties/views/view_filters.h"
#include "geometry/vector_math.h"
#include "openapi/drawings/blocks.h"
#include "plana/visits.h"
#include "view/selection/filter_values.h"
#include "view/selection/filters/filter_rule.h"

namespace {

// --- Codes -------------------------------------------------------------------------------------------------

int toCore(int code, const char* problem) { return qzAssert(code == 1 || code == 2, problem) ? code - 1 : 0; }
// .NET counts these codes from 1 and the core from 0, so core 1 is .NET 2. An unknown code gives 0
// both ways: for the core that is its first choice, for .NET a code that toCore does not take
// back.
int toDotNet(int code, const char* problem) { return qzAssert(code == 0 || code == 1, problem) ? code + 1 : 0; }

int ConvertHorizontalLabelPositionToCore(int code) {
    return toCore(code, "!\"ConvertHorizontalLabelPositionToCore: Unknown enumerator.\"");
}
int ConvertHorizontalLabelPositionToDotNet(int code) {
    return toDotNet(code, "!\"ConvertHorizontalLabelPositionToDotNet: Unknown enumerator.\"");
}
int ConvertVerticalLabelPositionToCore(int code) { return toCore(code, "!\"ConvertVerticalLabelPositionToCore: Unknown enumerator.\""); }
int ConvertVerticalLabelPositionToDotNet(int code) {
    return toDotNet(code, "!\"ConvertVerticalLabelPositionToDotNet: Unknown enumerator.\"");
}
int ConvertLineLengthTypeToCore(int code) { return toCore(code, "!\"ConvertLineLengthTypeToCore: Unknown enumerator.\""); }
int ConvertLineLengthTypeToDotNet(int code) { return toDotNet(code, "!\"ConvertLineLengthTypeToDotNet: Unknown enumerator.\""); }

// --- Looks -------------------------------------------------------------------------------------------------

void tellAttributes(const drView_s& view, dotGrViewAttributes_t& out) {
    out.scale = view.scale;
    out.isUnfolded = (view.flags & DR_VIEW_UNFOLDED) != 0;
    out.isUnwarped = (view.flags & DR_VIEW_UNWARPED) != 0;
    out.isReflected = (view.flags & DR_VIEW_REFLECTED) != 0;
    out.hasHoleSymbols = (view.flags & DR_VIEW_HOLE_SYMBOL) != 0;
    out.neighbourRoom = view.np_extrema_size;
    out.keepsPlace = (view.placement & DR_VIEW_KEEPS_PLACE) != 0;
    out.shortening = view.cut_on;
    out.shortensSkewed = view.cut_skew_parts != 0;
    out.shortestPiece = view.cut_min_dist;
    out.shorteningGap = view.cut_length;
    // The switch has the opposite sense of the record's field: 0 means the level of the plane.
    // dotGrRecordAttributesToView turns it round again.
    out.isLevelOfPlane = view.datum_switch == 0;
    out.level = view.elevation_datum;
    const drLabel_s& label = view.label;
    out.labelSymbol = dotGrConvertViewMarkSymbolTypeToDotNet(label.symbol_index);
    out.labelSymbolSize = label.symbol_size;
    out.labelLineType = ConvertLineLengthTypeToDotNet(label.line_length_type);
    out.labelLineLength = label.custom_length;
    out.labelColour = label.symbol_colour;
    out.labelHorizontal = ConvertHorizontalLabelPositionToDotNet(label.horizontal_position);
    // The label's plain position is the vertical one; the horizontal one has a field of its own.
    out.labelVertical = ConvertVerticalLabelPositionToDotNet(label.position);
    dotGrReadViewTagAttributes(label.tags, out.tags);
}

void setBit(uint32_t& bits, uint32_t bit, bool isOn) { bits = isOn ? bits | bit : bits & ~bit; }

// The label comes in by value and is returned changed, so fields that the record does not carry
// keep their present values.
drLabel_s labelOf(const dotGrViewAttributes_t& from, drLabel_s label) {
    label.symbol_index = dotGrConvertViewMarkSymbolTypeToCore(from.labelSymbol, DOT_GR_OF_VIEW_LABEL);
    label.symbol_size = from.labelSymbolSize;
    label.line_length_type = ConvertLineLengthTypeToCore(from.labelLineType);
    label.custom_length = from.labelLineLength;
    label.symbol_colour = from.labelColour;
    label.horizontal_position = ConvertHorizontalLabelPositionToCore(from.labelHorizontal);
    label.position = ConvertVerticalLabelPositionToCore(from.labelVertical);
    dotGrWriteViewTagAttributes(from.tags, label.tags);
    return label;
}

// --- Places ------------------------------------------------------------------------------------------------

dotGrAxes_t tellAxes(const drCoordinateSystem_s& system) {
    // The core keeps two points on the axes, the record two directions: origin (10,0,0) with
    // xPoint (11,0,0) is told as x (1,0,0).
    return {system.origin, system.xPoint - system.origin, system.yPoint - system.origin};
}

bool takeAxes(const dotGrAxes_t& from, drCoordinateSystem_s& out) {
    constexpr double shortest = 0.01;
    // Nine numbers are read from origin.x on, so origin, x and y must lie in the record one after
    // another without gaps. An axis shorter than 0.01 is refused, as a direction of no length
    // cannot be normalised.
    if (!dotAreNumbers({&from.origin.x, 9}) || geometry::Length(from.x) < shortest || geometry::Length(from.y) < shortest) return false;
    // The length of a given axis is dropped: origin (10,0,0) and x (5,0,0) put xPoint at (11,0,0).
    out = {from.origin, from.origin + geometry::Normalised(from.x), from.origin + geometry::Normalised(from.y)};
    return true;
}

bool takeGeometry(const dotGrView_t& from, drView_s& view) {
    drCoordinateSystem_s system, display;
    // The six numbers are min and max, which must be neighbours in the record. Both systems go
    // into locals first, so a refusal leaves the view's geometry as it was.
    if (!dotAreNumbers({&from.min.x, 6}) || !takeAxes(from.system, system) || !takeAxes(from.displaySystem, display)) return false;
    geometry::Extrema_c box;
    box.Add(from.min);
    box.Add(from.max);
    // The display box follows the box as long as the two are equal; one that differs is kept. The
    // comparison has to come before box is overwritten, or it would be made with the new value.
    if (view.display_box == view.box) view.display_box = box;
    view.box = box;
    view.system = system;
    view.display_system = display;
    return true;
}

Vector_c originOfParent(const grclaView_c& view) {  // where its origin is told in the view that it lies in
    // Gives the zero vector for a view without a parent, one not placed relative to it, or a
    // parent that is not found; origins are then told as they are.
    const auto parent = view.GetParent() && view.IsRelativePlacing() ? dotGrLibrary().GetViewObject(view.GetParent(), 0) : nullptr;
    return parent ? Vector_c{parent->GetOrigin().x, parent->GetOrigin().y, 0} : Vector_c{};
}

// --- Views -------------------------------------------------------------------------------------------------

void pushContent(const grclaView_c& view) {
    // The contents come from the tags of the view's label, so containers, which
    // dotGrWriteViewContent leaves alone, are kept away from here by select.
    dotGrMarkContent_t content;
    dotGrReadMarkTagContents(view.GetId(), view.Fields().label.value.tags, content);
    dotGrPushMarkContent(content);
}

void tell(const grclaView_c& view, dotGrView_t& out) {
    const drView_s& record = view.Fields();
    out.head.drawing.id = dotGrLibrary().GetActiveDrawingId();
    out.head.object.id = view.GetId();
    // A view without a parent lies on the sheet, and the record says so instead of giving 0.
    out.head.view.id = view.GetParent() ? view.GetParent() : dotGrSheet;
    out.min = record.box.min;
    out.max = record.box.max;
    out.system = tellAxes(record.system);
    out.displaySystem = tellAxes(record.display_system);
    // A view at (150,80) whose parent has its origin at (100,50) is told at (50,30) when placed
    // relative to it. take adds the same parent origin again, so a record that is read and written
    // back does not move the view.
    const Vector_c origin = view.GetOrigin() - originOfParent(view);
    out.origin.x = origin.x;
    out.origin.y = origin.y;
    out.place = dotGrLibrary().GetViewReferencePoint(view.GetWorld());
    const drFrame_s frame = dotGrLibrary().GetViewFrame(view.GetId());
    out.frameOffset.x = frame.origin.x - origin.x;
    out.frameOffset.y = frame.origin.y - origin.y;
    out.frameWidth = frame.width;
    out.frameHeight = frame.height;
    // A view without a name of its own is told by the text of its cut group.
    dotWrite(out.name, record.name.empty() ? dotGrLibrary().GetCutGroupText(record.cut_group) : record.name);
    std::vector<Vector_c> points;
    // Every segment gives two points, start then end, so three lines make six points and the
    // reader has to take them in pairs.
    for (const drSegment_s& line : dotGrLibrary().GetViewSegments(view.GetWorld())) points.insert(points.end(), {line.start, line.end});
    dotGrSetPointList(std::move(points));
    tellAttributes(record, out.attributes);
}

bool take(const dotGrView_t& from, grclaView_c& view) {
    if (!dotAreNumbers({&from.origin.x, 2})) return false;
    // A container takes its origin and name alone; its box, axes and attributes are not read. A
    // false from here may leave the view object partly changed, which is why callers stop before
    // Insert or Modify.
    if (!view.IsContainer() && (!takeGeometry(from, view.Fields()) || !dotGrRecordAttributesToView(from.attributes, view))) return false;
    view.SetOrigin(Vector_c{from.origin.x, from.origin.y, 0} + originOfParent(view));
    return view.SetName(dotRead(from.name));
}

// --- Requests ----------------------------------------------------------------------------------------------

std::unique_ptr<grclaView_c> find(const dotGrView_t& record) {
    // Id 0 must not get through, because GetViewObject(0, 0) is how dotGrNewView obtains a new
    // view.
    return record.head.object.id > 0 ? dotGrLibrary().GetViewObject(record.head.object.id, 0) : nullptr;
}

bool select(dotGrView_t& record) {  // of a view that there isn't all stays as it was
    // The file is input for insert and modify; a view that is read has none to tell.
    record.attributes.file[0] = 0;
    // Object 0 asks for the sheet, so the record gets the active drawing and dotGrSheet before the
    // view is looked up.
    if (record.head.object.id == 0) {
        record.head.drawing.id = dotGrLibrary().GetActiveDrawingId();
        record.head.object.id = dotGrSheet;
    }
    if (const std::unique_ptr<grclaView_c> view = find(record)) {
        tell(*view, record);
        if (!view->IsContainer()) pushContent(*view);
    }
    return true;
}

bool selectSheet(dotGrView_t& record) {
    const std::unique_ptr<drSheet_c> sheet = dotGrLibrary().GetSheet();
    double width = 0, height = 0;
    // Checked before the record is touched, so without a sheet or its size it stays as it came.
    if (!sheet || !sheet->GetSize(width, height)) return false;
    record.min = record.origin = record.place = record.frameOffset = {};
    // The sheet is told like a view at scale 1 with its corner at zero and plain axes: a sheet of
    // 420 by 297 gets max (420,297,0) and the same frame size.
    record.max = {width, height, 0};
    record.frameWidth = width;
    record.frameHeight = height;
    record.system = record.displaySystem = {{}, {1, 0, 0}, {0, 1, 0}};
    record.attributes.scale = 1;
    dotWrite(record.name, "");
    return true;
}

// It shows these and no others, also when the drawing is updated: the user finds them in its filter.
void showOnly(const std::vector<int32_t>& objects, grclaView_c& view) {
    std::string ids;
    for (const int32_t id : objects) {
        // The separator goes between ids, not before the first: 12 and 15 become "12", separator,
        // "15". The whole text is the value of one rule, so either number matches.
        if (!ids.empty()) ids += sel_get_filter_separator();
        ids += std::to_string(id);
    }
    const ObjectGroupRule_s rule{.category = "co_object",
                                 .property = "proId",
                                 .propertyText = "albl_Id_number",
                                 .condition = "==",
                                 .conditionText = "albl_Equals",
                                 .value = ids};
    gr_view_set_filter(sel_rules_to_text({&rule, 1}), false, false, view);
}

bool insert(dotGrView_t& record) {
    std::vector<int32_t> objects;
    // Both lists are popped before anything can fail, so a refused insert does not leave them for
    // the client's next request.
    dotGrPopIntList(objects);
    dotGrMarkContent_t content;
    dotGrPopMarkContent(content);
    const std::unique_ptr<grclaView_c> view = dotGrNewView(record.attributes);
    // dotGrNewView has already loaded the attribute file, so values in the record win over those
    // in the file.
    if (!view || !take(record, *view)) return false;
    dotGrWriteViewContent(content, *view);
    // Without objects the view keeps the filter it has, rather than getting an empty one.
    if (!objects.empty()) showOnly(objects, *view);
    if (!view->Insert()) return false;
    // This part of the file is applied through the view's world, so it waits until the view has
    // been inserted.
    if (const std::string file = dotRead(record.attributes.file); !file.empty()) gr_object_level_file_to_view(file, view->GetWorld());
    dotGrLibrary().PostEvent(GR_E_NEIGHBOURS, 0, view->GetId(), view->GetWorld(), GR_O_DRAWING_VIEWS);  // takes in what it shows
    dotGrLibrary().DispatchEvents();
    // Read again after the events have been dispatched, so that tell reports the view with their
    // effects.
    if (!view->Select()) return false;
    tell(*view, record);
    pushContent(*view);
    // The objects were popped at the start; an empty list takes their place in the answer.
    dotGrPushIntList({});
    return true;
}

bool modify(dotGrView_t& record) {
    dotGrMarkContent_t content;
    dotGrPopMarkContent(content);
    const std::unique_ptr<grclaView_c> view = find(record);
    if (!view) return false;
    const std::string file = dotRead(record.attributes.file);
    // The file is loaded before take, so the record's own values win, as in insert.
    if (!file.empty()) gr_view_file_to_view(file, *view);
    if (!take(record, *view)) return false;
    dotGrWriteViewContent(content, *view);
    if (!view->Modify()) return false;
    // Follows Modify, since it works on the view in the drawing and not on the object held here.
    if (!file.empty()) gr_object_level_file_to_view(file, view->GetWorld());
    dotGrLibrary().DispatchEvents();
    if (!view->Select()) return false;
    tell(*view, record);
    pushContent(*view);
    return true;
}

bool remove(dotGrView_t& record) {
    const std::unique_ptr<grclaView_c> view = find(record);
    // A view that is not found gives false, the same as a failed deletion.
    return view && view->Delete();
}

}  // namespace

// --- Shared ------------------------------------------------------------------------------------------------

std::unique_ptr<grclaView_c> dotGrNewView(const dotGrViewAttributes_t& attributes) {
    std::unique_ptr<grclaView_c> view = dotGrLibrary().GetViewObject(0, 0);
    if (!view) return nullptr;
    // Prepared before the file is read, so that the file can override what the preparation sets.
    dotGrLibrary().PrepareGAView(*view);
    if (const std::string file = dotRead(attributes.file); !file.empty()) gr_view_file_to_new_view(file, *view);
    return view;
}

bool dotGrRecordAttributesToView(const dotGrViewAttributes_t& from, grclaView_c& view) {
    const double numbers[] = {from.scale, from.neighbourRoom,   from.shortestPiece,  from.shorteningGap,
                              from.level, from.labelSymbolSize, from.labelLineLength};
    // Numbers and scale are checked before other fields are written; a scale that SetScale refuses
    // leaves flags, shortening and label alone.
    if (!dotAreNumbers(numbers) || !view.SetScale(from.scale)) return false;
    drView_s& record = view.Fields();
    setBit(record.flags, DR_VIEW_UNFOLDED, from.isUnfolded != 0);
    setBit(record.flags, DR_VIEW_UNWARPED, from.isUnwarped != 0);
    setBit(record.flags, DR_VIEW_REFLECTED, from.isReflected != 0);
    setBit(record.flags, DR_VIEW_HOLE_SYMBOL, from.hasHoleSymbols != 0);
    setBit(record.placement, DR_VIEW_KEEPS_PLACE, from.keepsPlace != 0);
    record.np_extrema_size = from.neighbourRoom;
    record.cut_on = from.shortening;
    record.cut_skew_parts = from.shortensSkewed != 0;
    // The shortest piece is held at 1 or more: 0.4 is stored as 1, and a later read tells 1.
    record.cut_min_dist = std::max(from.shortestPiece, 1.0);
    record.cut_length = from.shorteningGap;
    record.datum_switch = from.isLevelOfPlane == 0;
    // With the level of the plane the record's own level is dropped, so it reads back as 0.
    record.elevation_datum = from.isLevelOfPlane ? 0 : from.level;
    dotGrSetOwn(labelOf(from, record.label), record.label);
    return true;
}

void dotGrWriteViewContent(const dotGrMarkContent_t& content, grclaView_c& view) {
    if (view.IsContainer()) return;
    // The tags are changed in a copy, which then goes back as a whole; the rest of the label is
    // carried along unchanged.
    drLabel_s label = view.Fields().label;
    dotGrWriteMarkTagContents(content, label.tags);
    dotGrSetOwn(label, view.Fields().label);
}

// --- Exports -----------------------------------------------------------------------------------------------

uint32_t dotGrExportViewHandler(dotGrView_t* view) {
    // Drawing 0 means the active one and is filled in before the request is served. A null record
    // is passed on as it is.
    if (view && !view->head.drawing.id) view->head.drawing.id = dotGrLibrary().GetActiveDrawingId();
    return dotGrServe(view, {.remove = remove,
                             .insert = insert,
                             .modify = modify,
                             .select = select,
                             .further = selectSheet,
                             .furtherQuery = dotGrSelectSheet,
                             .rules = {.answer = DOT_GR_ANSWERS_RESULT, .hasLists = true}});
}

uint32_t dotGrExportViewAttributesHandler(dotGrViewAttributesRecord* record) {
    const auto read = [](dotGrViewAttributesRecord& out) {
        // Stays in being until the lambda ends, so it outlives the view that is filled from the
        // file.
        const drawings::EmptyDrawing_c drawing;
        const std::unique_ptr<grclaView_c> view = dotGrLibrary().GetViewObject(0, 0);
        // When the file cannot be loaded the result is 0, with the record and the client's lists
        // untouched.
        if (!view || !gr_view_file_to_view(dotRead(out.attributes.file), *view)) return 0;
        tellAttributes(view->Fields(), out.attributes);
        // This export does not go through dotGrServe, so it opens the client's lists itself;
        // pushContent needs them.
        const dotGrClientScope_c client(out.client);
        pushContent(*view);
        return 1;
    };
    return uint32_t(dotServeModel(read, record));
}

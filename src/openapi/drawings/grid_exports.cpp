#include "openapi/drawings/grid_exports.h"

#include "drawings/properties/object_kinds.h"
#include "drawings/properties/stored_attributes.h"
#include "geometry/vector_math.h"
#include "plana/classes/grids.h"
#include "plana/visits.h"

namespace {

// --- Looks -------------------------------------------------------------------------------------------------

void tellExtensions(const drGrid_s& grid, double (&out)[2]) {
    out[0] = grid.offset;
    out[1] = grid.offset2;
}
void tellExtensions(const drGridLine_s& line, double (&out)[2]) {
    out[0] = line.extension[0];
    out[1] = line.extension[1];
}
void takeExtensions(const double (&from)[2], drGrid_s& grid) {
    grid.offset = from[0];
    grid.offset2 = from[1];
}
void takeExtensions(const double (&from)[2], drGridLine_s& line) {
    line.extension[0] = from[0];
    line.extension[1] = from[1];
}

template <class Record>
bool tellLooks(const Record& from, dotGrGridAttributes_t& out) {
    out.font = dotGrFontToDotNet(drFont_c(drFont_s{from.FontName, from.text_colour, from.text_height}));
    out.places = from.places;
    out.lineColour = out.frameColour = from.line_colour;
    out.frame = from.text_frame;
    tellExtensions(from, out.extensions);
    return dotGrCheckSmallCode(true, from.line_type, out.lineType);
}

template <class Record>
bool takeLooks(const dotGrGridAttributes_t& from, Record& out) {
    const double numbers[] = {from.font.height, from.extensions[0], from.extensions[1]};
    int32_t lineType = out.line_type;
    if (!dotAreNumbers(numbers) || !(from.font.height > 0) || !dotGrTakeSmallCode(true, from.lineType, lineType)) return false;
    if (const std::string font = dotRead(from.font.name); !font.empty()) dotGrSetOwn(font, out.FontName);
    dotGrSetOwn(from.font.colour, out.text_colour);
    dotGrSetOwn(from.font.height, out.text_height);
    dotGrSetOwn(from.places, out.places);
    dotGrSetOwn(lineType, out.line_type);
    dotGrSetOwn(from.lineColour, out.line_colour);
    dotGrSetOwn(from.frame, out.text_frame);
    double before[2];
    tellExtensions(out, before);
    if (before[0] != from.extensions[0] || before[1] != from.extensions[1]) takeExtensions(from.extensions, out);
    return true;
}

// --- Labels of lines ---------------------------------------------------------------------------------------

void tellEnds(grclaGridLine_c& line, dotGrGridLineEnd_t (&ends)[2]) {
    const auto points = grgrGridLinePointsCalculator_c::CreateNewInstance(line);
    line.GetEndPoints(ends[0].end, ends[1].end);
    ends[0].labelBase = points->GetLineStart();
    ends[1].labelBase = points->GetLineEnd();
    ends[0].label = points->GetStartHandlePoint();
    ends[1].label = points->GetEndHandlePoint();

    const drawings::ViewScope view(line.GetViewId());
    Vector_c reference[2], label[2];
    for (int i = 0; i < 2; ++i) {
        const bool isApart = geometry::Distance(ends[i].label, ends[i].labelBase) >= 0.001;
        reference[i] = dotGrLibrary().ProjectPoint(isApart ? ends[i].labelBase : ends[i].end);
        label[i] = dotGrLibrary().ProjectPoint(ends[i].label);
        dotWrite(ends[i].text, line.GetLabelText());
    }
    drGridLabel_s labels[2];
    const bool isNegative[2] = {line.GetStartExtension() < 0, line.GetEndExtension() < 0};
    if (!view || !dotGrLibrary().GetGridLabelGeometry(line, reference, label, isNegative, labels)) return;
    for (int i = 0; i < 2; ++i) {
        const Vector_c frame = labels[i].frame[1] - labels[i].frame[0], text = labels[i].text[1] - labels[i].text[0];
        ends[i].frameWidth = frame.x;
        ends[i].frameHeight = frame.y;
        ends[i].textWidth = text.x;
        ends[i].textHeight = text.y;
        ends[i].frame = dotGrLibrary().UnprojectPoint(labels[i].frame[0]);
    }
}

// A label that was moved along its line takes the line along; moved beside it, it leaves the line as it is.
bool moveLabels(const dotGrGridLineEnd_t (&ends)[2], grclaGridLine_c& line) {
    const auto now = grgrGridLinePointsCalculator_c::CreateNewInstance(line);
    const Vector_c bases[] = {now->GetLineStart(), now->GetLineEnd()}, labels[] = {now->GetStartHandlePoint(), now->GetEndHandlePoint()};
    for (int i = 0; i < 2; ++i) {
        constexpr double tolerance = 5;
        if (!dotAreNumbers({&ends[i].label.x, 3})) return false;
        const Vector_c out = geometry::Normalised(bases[i] - bases[1 - i]), moved = ends[i].label - labels[i];
        if (geometry::Length(moved) < 0.001) continue;
        const double along = geometry::Dot(moved, out);
        drGridLine_s& record = line.Fields();
        if (geometry::Distance(moved, out * along) <= tolerance)
            record.extension[i] = record.extension[i] + along;
        else {
            const drawings::ViewScope view(line.GetViewId());
            Vector_c onPaper = moved;
            dotGrLibrary().VectorToView(onPaper);
            record.pulled[i] += onPaper;
        }
    }
    return true;
}

// --- Requests ----------------------------------------------------------------------------------------------

template <class Object, class Record>
bool tell(Object& object, Record& out) {
    dotGrFillObjectIdentifiers(out.head, object);
    out.model.id = object.Fields().model;
    out.visibility = dotGrReadVisibility(object);
    if constexpr (requires { out.ends; }) tellEnds(object, out.ends);
    tellLooks(object.Fields(), out.attributes);  // a line type of the office is told as 1
    return true;
}

// The lines are drawn by their own values.
void followGrid(const grclaGrid_c& grid, int request) {
    for (const int id : dotGrLibrary().GetObjectIds(GR_O_GRID_LINE, grid.GetViewId())) {
        const std::unique_ptr<grclaGridLine_c> line = dotGrLibrary().GetGridLine(id);
        if (!line || line->Fields().grid != grid.GetId()) continue;
        gr_follow_grid(line->Fields(), grid.Fields());
        line->Modify();
        dotGrHideObject(id, grid.GetViewId(), request);
    }
}

template <class Object, class Record>
bool modify(Record& record) {
    const std::unique_ptr<Object> object = dotGrFind<Object>(record.head);
    if (!object) return false;
    if constexpr (requires { record.ends; })  // measured before the line gets other extensions
        if (!moveLabels(record.ends, *object)) return false;
    dotGrGridAttributes_t wanted = record.attributes;
    if constexpr (requires { record.ends; }) {
        const std::unique_ptr<Object> before = dotGrFind<Object>(record.head);
        for (int i = 0; i < 2; ++i)  // a moved label decides
            if (object->Fields().extension[i].value != before->Fields().extension[i].value)
                wanted.extensions[i] = object->Fields().extension[i];
    }
    if (!takeLooks(wanted, object->Fields()) || !object->Modify()) return false;
    if constexpr (std::is_same_v<Object, grclaGrid_c>) followGrid(*object, record.visibility.request);
    if (dotGrHideObject(object->GetId(), object->GetViewId(), record.visibility.request)) object->Select();
    return tell(*object, record);
}

template <class Object, class Record>
bool select(Record& record) {
    const std::unique_ptr<Object> object = dotGrFind<Object>(record.head);
    return object && tell(*object, record);
}

template <class Object, class Record>
uint32_t serve(Record* record, const char* call = __builtin_FUNCTION()) {
    return dotGrServe(record, {.modify = modify<Object, Record>, .select = select<Object, Record>, .rules = {.marksQuery = true}}, call);
}

template <class Record>
int readFile(dotGrGridAttributes_t& attributes) {
    const drawings::EmptyDrawing_c drawing;
    Record record;
    const std::string file = dotRead(attributes.file);
    return !file.empty() && gr_stored_attributes_to_record(record.type, 0, file, record) && tellLooks(record, attributes);
}

}  // namespace

uint32_t dotGrExportGridHandler(dotGrGrid_t* grid) { return serve<grclaGrid_c>(grid); }
uint32_t dotGrExportGridLineHandler(dotGrGridLine_t* line) { return serve<grclaGridLine_c>(line); }
uint32_t dotGrExportGridAttributesHandler(dotGrGridAttributes_t* attributes) { return uint32_t(dotServe(readFile<drGrid_s>, attributes)); }
uint32_t dotGrExportGridLineAttributesHandler(dotGrGridAttributes_t* attributes) {
    return uint32_t(dotServe(readFile<drGridLine_s>, attributes));
}

/*
 * Carries detail marks and section marks between the flat records of the .NET side and the core's
 * mark objects, in both directions. A request enters through serve, which hands insert, modify and
 * select to the templates before it: they find or make a mark, take the record into it, store it
 * and tell its state back. Overloads of the tell and take functions pick the kind of mark by
 * argument type. The texts of the tags travel beside the record as lists, popped before a mark is
 * written and pushed after it was read. A second path, readFile, fills the looks from stored
 * attributes by way of a bare record.
 */
#include "openapi/drawings/view_mark_exports.h"

#include "drawings/properties/stored_attributes.h"
#include "geometry/vector_math.h"
#include "openapi/drawings/type_conversions.h"
#include "plana/visits.h"

namespace {

// --- Detail marks ------------------------------------------------------------------------------------------

void tellLooks(const drDetailMark_s& mark, dotGrDetailMarkAttributes_t& out) {
    dotWrite(out.label, mark.text);
    out.boundary = dotGrDetailMarkEnumeratorToDotNet(mark.shape);
    out.colour = mark.SymbolColor;
    dotGrCheckSmallCode(false, mark.LineType, out.lineType);
    out.symbol = dotGrConvertViewMarkSymbolTypeToDotNet(mark.DetailMarkSymbolIndex);
    out.symbolSize = mark.DetailMarkSymbolSize;
    out.symbolColour = mark.DetailMarkSymbolColor;
    // The tags are read whole into a local array first, because the record of a detail mark keeps
    // just the offset and location of each.
    dotGrMarkTag_t tags[5]{};
    dotGrReadMarkTagAttributes(mark.tags, tags);
    for (size_t i = 0; i < std::size(tags); ++i) {
        out.tags[i].offset = tags[i].offset;
        out.tags[i].location = tags[i].location;
    }
}

void takeLooks(const dotGrDetailMarkAttributes_t& from, drDetailMark_s& mark) {
    int32_t lineType = mark.id ? mark.LineType : 0;  // a new one has that of the user's dialog
    dotGrTakeSmallCode(false, from.lineType, lineType);
    dotReadInto(mark.text, from.label);
    dotGrSetOwn(from.colour, mark.SymbolColor);
    dotGrSetOwn(lineType, mark.LineType);
    // The index is replaced only if the caller's symbol differs from what the present index
    // converts to. A symbol told and sent back unchanged thus keeps its exact core index, even
    // where several would convert to the same one.
    if (from.symbol != dotGrConvertViewMarkSymbolTypeToDotNet(mark.DetailMarkSymbolIndex))
        mark.DetailMarkSymbolIndex = dotGrConvertViewMarkSymbolTypeToCore(from.symbol, DOT_GR_OF_DETAIL_MARK);
    dotGrSetOwn(from.symbolSize, mark.DetailMarkSymbolSize);
    dotGrSetOwn(from.symbolColour, mark.DetailMarkSymbolColor);
    for (size_t i = 0; i < mark.tags.size(); ++i) {
        // The item works on the tag through its address, so the setters change the mark itself. An
        // offset that is no number leaves the old one in place, while the location is written
        // either way.
        drContentItem_c tag(&mark.tags[i]);
        const Vector_c& offset = from.tags[i].offset;
        if (dotAreNumbers({&offset.x, 2})) tag.SetOffsets(offset.x, offset.y);
        tag.SetPosition(dotGrConvertViewMarkTagLocationToCore(from.tags[i].location));
    }
}

void tellMark(const grclaDetailMark_c& mark, dotGrDetailMark_t& out) {
    const drDetailMark_s& record = mark.Fields();
    out.centre = dotGrLibrary().FromCorePoint(mark.GetViewId(), record.centre);
    out.boundary = dotGrLibrary().FromCorePoint(mark.GetViewId(), record.boundary);
    out.label = dotGrLibrary().FromCorePoint(mark.GetViewId(), record.label_point);
    tellLooks(record, out.attributes);
}
bool takeMark(const dotGrDetailMark_t& from, grclaDetailMark_c& mark) { return dotGrWriteDetailMark(from, mark); }

// --- Section marks -----------------------------------------------------------------------------------------

dotGrSectionMarkAttributes_t::End_s tellEnd(const drSectionSymbol_s& end) {
    return {dotGrConvertViewMarkSymbolTypeToDotNet(end.index), 0, end.size, {end.x, end.y, 0}};
}
// Follows the same rule as the symbol of a detail mark: an unchanged symbol keeps its core index.
// The place tells the conversion at which end the symbol stands. Symbol, offset and size are then
// set as one value.
void takeEnd(const dotGrSectionMarkAttributes_t::End_s& from, dotGrSymbolPlace_e place, drOwn<drSectionSymbol_s>& end) {
    const bool isSameSymbol = from.symbol == dotGrConvertViewMarkSymbolTypeToDotNet(end.value.index);
    const int symbol = isSameSymbol ? end.value.index : dotGrConvertViewMarkSymbolTypeToCore(from.symbol, place);
    dotGrSetOwn({symbol, from.offset.x, from.offset.y, from.size}, end);
}

void tellLooks(const drSectionMark_s& mark, dotGrSectionMarkAttributes_t& out) {
    dotWrite(out.label, mark.label_text);
    out.startStroke = mark.WidthOffset1;
    out.endStroke = mark.WidthOffset2;
    out.arrowLength = mark.ArrowLength;
    out.arrowWidth = mark.ArrowWidth;
    out.overhang = mark.LengthOffset;
    out.lineColour = mark.line_colour;
    out.symbolColour = mark.text_colour;
    out.start = tellEnd(mark.left);
    out.end = tellEnd(mark.right);
    dotGrReadMarkTagAttributes(mark.tags, out.tags);
}

// All eleven numbers are checked before the first write, so looks refused here leave the mark's
// looks untouched.
bool takeLooks(const dotGrSectionMarkAttributes_t& from, drSectionMark_s& mark) {
    const double numbers[] = {from.startStroke, from.endStroke,    from.arrowLength,    from.arrowWidth,
                              from.overhang,    from.start.size,   from.start.offset.x, from.start.offset.y,
                              from.end.size,    from.end.offset.x, from.end.offset.y};
    if (!dotAreNumbers(numbers)) return false;
    dotReadInto(mark.label_text, from.label);
    dotGrSetOwn(from.startStroke, mark.WidthOffset1);
    dotGrSetOwn(from.endStroke, mark.WidthOffset2);
    dotGrSetOwn(from.arrowLength, mark.ArrowLength);
    dotGrSetOwn(from.arrowWidth, mark.ArrowWidth);
    dotGrSetOwn(from.overhang, mark.LengthOffset);
    dotGrSetOwn(from.lineColour, mark.line_colour);
    // With text colour 2 and symbol colour 5, 2 is told. Sent back as 2 it changes nothing and the
    // 5 survives; sent back as 3 it sets both to 3.
    if (from.symbolColour != mark.text_colour) {  // one colour is told for the text and the symbols, which may have two
        mark.text_colour = from.symbolColour;
        mark.symbol_colour = from.symbolColour;
    }
    takeEnd(from.start, DOT_GR_AT_SECTION_START, mark.left);
    takeEnd(from.end, DOT_GR_AT_SECTION_END, mark.right);
    dotGrWriteMarkTagAttributes(from.tags, mark.tags);
    return true;
}

// The points are copied as they stand, unlike those of a detail mark, which are converted by way
// of the mark's view.
void tellMark(const grclaSectionMark_c& mark, dotGrSectionMark_t& out) {
    const drSectionMark_s& record = mark.Fields();
    out.start = record.start;
    out.end = record.end;
    out.middle = record.middle;
    out.hasMiddle = record.has_middle;
    tellLooks(record, out.attributes);
}
bool takeMark(const dotGrSectionMark_t& from, grclaSectionMark_c& mark) { return dotGrWriteSectionMark(from, mark); }

// --- Requests, for both ------------------------------------------------------------------------------------

template <class Mark, class Record>
bool tell(const Mark& mark, Record& out) {
    dotGrFillObjectIdentifiers(out.head, mark);
    tellMark(mark, out);
    dotGrMarkContent_t content;
    dotGrReadMarkTagContents(mark.GetId(), mark.Fields().tags, content);
    dotGrPushMarkContent(content);
    return true;
}

template <class Mark, class Record>
bool take(const Record& record, Mark& mark) {
    // The lists are popped before the record is judged, so that a refused record has used up its
    // own lists and does not leave them to the next request.
    dotGrMarkContent_t content;
    dotGrPopMarkContent(content);
    if (!takeMark(record, mark)) return false;
    dotGrWriteMarkTagContents(content, mark.Fields().tags);
    return true;
}

template <class Mark, class Record>
bool select(Record& record) {
    const std::unique_ptr<Mark> mark = dotGrFind<Mark>(record.head);
    return mark && tell(*mark, record);
}

// Each step runs only if the one before it succeeded: a record that is refused is not stored, and
// one that was not stored is not told back. The final tell overwrites the caller's record with
// what the mark then holds.
template <class Mark, class Record>
bool modify(Record& record) {
    const std::unique_ptr<Mark> mark = dotGrFind<Mark>(record.head);
    return mark && take(record, *mark) && mark->Modify() && tell(*mark, record);
}

// The maker is a template argument rather than a parameter, which gives insert the same signature
// as modify and select. A view without a world yields 0, and then no mark is made.
template <class Mark, class Record, std::unique_ptr<Mark> (*make)(int)>
bool insert(Record& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const std::unique_ptr<Mark> mark = world ? make(world) : nullptr;
    return mark && take(record, *mark) && mark->Insert() && tell(*mark, record);
}

// As a default argument, __builtin_FUNCTION() is evaluated at the place of the call, so the name
// passed on is that of the export and not "serve".
template <class Mark, class Record, std::unique_ptr<Mark> (*make)(int)>
uint32_t serve(Record* record, const char* call = __builtin_FUNCTION()) {
    return dotGrServe(record,
                      {.remove = dotGrDelete,
                       .insert = insert<Mark, Record, make>,
                       .modify = modify<Mark, Record>,
                       .select = select<Mark, Record>,
                       .rules = {.answer = DOT_GR_ANSWERS_RESULT, .hasLists = true}},
                      call);
}

template <class Record, class Attributes>
bool readFile(Attributes* attributes, const char* call = __builtin_FUNCTION()) {
    const auto read = [](Attributes& out) {
        const drawings::EmptyDrawing_c drawing;
        Record mark;
        // The name is taken out of the same record that receives the looks. An empty name, or a
        // file that can't be read into the mark, ends with false before anything is written to the
        // record.
        const std::string file = dotRead(out.file);
        if (file.empty() || !gr_stored_attributes_to_record(mark.type, 0, file, mark)) return false;
        tellLooks(mark, out);
        dotGrMarkContent_t content;
        dotGrReadMarkTagContents(0, mark.tags, content);
        const dotGrClientScope_c client(out.client);
        dotGrPushMarkContent(content);
        return true;
    };
    return dotServeModel({read, call}, attributes) != 0;
}

// Fills a new mark with stored looks before the caller's record is written over them. A null mark
// passes through, and insert then fails on it.
template <class Mark>
std::unique_ptr<Mark> withStoredLooks(std::unique_ptr<Mark> mark) {
    if (mark) gr_stored_attributes_to_record(mark->GetType(), 0, "", mark->Fields());
    return mark;
}

}  // namespace

std::unique_ptr<grclaDetailMark_c> dotGrNewDetailMark(int world) { return withStoredLooks(dotGrLibrary().GetDetailMark(0, world)); }
std::unique_ptr<grclaSectionMark_c> dotGrNewSectionMark(int world) { return withStoredLooks(dotGrLibrary().GetSectionMark(0, world)); }

// Nine numbers are read from centre.x on, so centre, boundary and label must stay adjacent in the
// record. This check and that of the symbol size come before any change to the mark.
bool dotGrWriteDetailMark(const dotGrDetailMark_t& from, grclaDetailMark_c& mark) {
    if (!dotAreNumbers({&from.centre.x, 9}) || !dotAreNumbers({&from.attributes.symbolSize, 1})) return false;
    constexpr int rectangle = 3;
    // Converted by way of the mark's view, then flattened: z is dropped after the conversion, not
    // before it.
    const auto point = [&](const Vector_c& p) {
        const Vector_c in = dotGrLibrary().ToCorePoint(mark.GetViewId(), p);
        return Vector_c{in.x, in.y, 0};
    };
    const Vector_c centre = point(from.centre), boundary = point(from.boundary);
    // A rectangle is given by its centre and one corner; the opposite corner is the mirror image.
    // Centre (10, 5) and corner (14, 8) give (6, 2).
    const bool isSet = from.attributes.boundary == rectangle ? mark.SetBoxBoundary(centre * 2.0 - boundary, boundary)
                                                             : mark.SetCircleBoundary(centre, boundary);
    if (!isSet) return false;
    // A boundary of 1, none, has taken the circle's branch too; it is this call that tells it from
    // 2.
    mark.SetShape(dotGrDetailMarkEnumeratorToCore(from.attributes.boundary));
    mark.SetReferencePoint(point(from.label));
    takeLooks(from.attributes, mark.Fields());
    return true;
}

bool dotGrWriteSectionMark(const dotGrSectionMark_t& from, grclaSectionMark_c& mark) {
    // The middle point is among the nine numbers, so it must hold valid ones even when hasMiddle
    // is 0.
    if (!dotAreNumbers({&from.start.x, 9})) return false;
    const auto flat = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    mark.SetSectionStart(flat(from.start));
    mark.SetSectionEnd(flat(from.end));
    // The flag is set here but not cleared: a record with 0 leaves a curved mark curved.
    if (from.hasMiddle == 1) {
        mark.SetSectionMiddle(flat(from.middle));
        mark.Fields().has_middle = true;
    }
    // The points are already in the mark if the looks are refused. The false answer keeps modify
    // and insert from storing them.
    return takeLooks(from.attributes, mark.Fields());
}

// --- Exports -----------------------------------------------------------------------------------------------

uint32_t dotGrExportDetailMarkHandler(dotGrDetailMark_t* mark) {
    return serve<grclaDetailMark_c, dotGrDetailMark_t, dotGrNewDetailMark>(mark);
}
uint32_t dotGrExportSectionMarkHandler(dotGrSectionMark_t* mark) {
    return serve<grclaSectionMark_c, dotGrSectionMark_t, dotGrNewSectionMark>(mark);
}
uint32_t dotGrExportDetailMarkAttributesHandler(dotGrDetailMarkAttributes_t* attributes) { return readFile<drDetailMark_s>(attributes); }
// Negated because readFile gives true on success, while this export answers 0 for it; the one for
// detail marks answers 1.
uint32_t dotGrExportSectionMarkAttributesHandler(dotGrSectionMarkAttributes_t* attributes) {
    return !readFile<drSectionMark_s>(attributes);
}

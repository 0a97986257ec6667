/*
 * Answers the client's requests to tell, change or delete model objects shown in a drawing, and
 * reads saved attribute files into the same attribute records. For each kind of attributes a pair
 * of overloads does the work: tellLooks copies from the core's drPart_s to the client, takeLooks
 * copies back through dotGrSetOwn. The templates below find the object, check its kind and pick
 * the overload by the type of the record. A change is taken into the object's record first, then
 * stored, and finally told back, so the client sees what the object holds afterwards.
 */
#include "openapi/drawings/model_object_exports.h"

#include "drawings/properties/stored_attributes.h"
#include "plana/visits.h"

namespace {

// --- Looks -------------------------------------------------------------------------------------------------

bool tellLines(const drOwn<int32_t>& type, int colour, dotGrLines_t& out) {
    // The colour is passed on unchecked; only the type decides the result.
    out.colour = colour;
    return dotGrCheckSmallCode(true, type, out.type);
}

bool takeLines(const dotGrLines_t& from, drOwn<int32_t>& type, drOwn<int32_t>& colour) {
    // Starts from the present type, which dotGrTakeSmallCode gets together with the client's. The
    // colour is taken even when the type is not sound, and the result tells the caller.
    int32_t sound = type;
    const bool isSound = dotGrTakeSmallCode(true, from.type, sound);
    dotGrSetOwn(sound, type);
    dotGrSetOwn(from.colour, colour);
    return isSound;
}

void setBit(uint32_t& bits, uint32_t bit, bool isOn) { bits = isOn ? bits | bit : bits & ~bit; }

constexpr uint32_t noInnerContours = 0x40;
// The client's switch comes first, the bit in the core's record second. The numbers differ: the
// reference line is 8 for the client and 4 in the record. Hidden lines are missing here because
// the record keeps them in fields of their own.
constexpr std::pair<uint32_t, uint32_t> partSwitches[] = {
    {DOT_GR_CENTRE_LINE, 1},   {DOT_GR_REFERENCE_LINE, 4}, {DOT_GR_INNER_CONTOURS, noInnerContours}, {DOT_GR_CONNECTING_SIDE_MARK, 8},
    {DOT_GR_NORTH_MARK, 0x10}, {DOT_GR_POP_MARKS, 0x2000}, {DOT_GR_EDGE_CHAMFERS, 0x4000},
};
// Inner contours are stored as their absence, so that one bit is turned round. As turning it twice
// gives the first value, the same function serves both directions: 0x40 set in the record clears
// the client's 0x10. It must be given the record's bit, since 0x40 on the client's side is the
// north mark.
bool isSetBy(uint32_t bit, bool isOn) { return isOn != (bit == noInnerContours); }

void tellHatch(const drHatch_s& hatch, dotGrObjectHatch_t& out) {
    out.hatch = dotGrTellHatch(hatch);
    out.isAutomatic = hatch.HatchAutomaticOrCustom == 1;
}
void takeHatch(const dotGrObjectHatch_t& from, drOwn<drHatch_s>& own) {
    drHatch_s hatch = own;
    dotGrTakeHatch(from.hatch, hatch);
    // Written only when the client's yes or no differs from what the record already says. A record
    // with 2 is told as not automatic, and stays 2 when the client sends 0 back.
    if ((from.isAutomatic != 0) != (hatch.HatchAutomaticOrCustom == 1)) hatch.HatchAutomaticOrCustom = from.isAutomatic != 0;
    dotGrSetOwn(hatch, own);
}

bool tellLooks(const drPart_s& part, dotGrPartAttributes_t& out) {
    out.drawAs = part.draw_as;
    out.overhang = part.offset;
    setBit(out.switches, DOT_GR_HIDDEN_LINES, part.draw_hidden != 0);
    setBit(out.switches, DOT_GR_OWN_HIDDEN_LINES, part.draw_own != 0);
    // Only the bits named in the table are set or cleared in the client's word.
    for (const auto& [told, bit] : partSwitches) setBit(out.switches, told, isSetBy(bit, part.switches & bit));
    tellHatch(part.hatch, out.hatch);
    tellHatch(part.section_hatch, out.sectionHatch);
    // The three calls fill an array before any result is tested. Joined directly by && they would
    // stop at the first unsound type and leave the later lines untold.
    const bool areSound[] = {tellLines(part.visible_linetype, part.visible_colour, out.visible),
                             tellLines(part.hidden_linetype, part.hidden_colour, out.hidden),
                             tellLines(part.reference_linetype, part.reference_colour, out.reference)};
    return areSound[0] && areSound[1] && areSound[2];
}

bool areHatchesSound(std::initializer_list<const dotGrObjectHatch_t*> hatches) {
    return std::ranges::all_of(hatches, [](const dotGrObjectHatch_t* each) {
        const double numbers[] = {each->hatch.angle, each->hatch.scaleX, each->hatch.scaleY};
        return dotAreNumbers(numbers);
    });
}

bool takeLooks(const dotGrPartAttributes_t& from, drPart_s& part) {
    // Stands before the first change, so a number that fails the check leaves the part untouched.
    if (!dotAreNumbers({&from.overhang, 1}) || !areHatchesSound({&from.hatch, &from.sectionHatch})) return false;
    dotGrSetOwn(from.drawAs, part.draw_as);
    dotGrSetOwn(from.overhang, part.offset);
    dotGrSetOwn((from.switches & DOT_GR_HIDDEN_LINES) != 0, part.draw_hidden);
    dotGrSetOwn((from.switches & DOT_GR_OWN_HIDDEN_LINES) != 0, part.draw_own);
    // Starts from the present word, so bits of the record that the table doesn't name survive the
    // change.
    uint32_t switches = part.switches;
    for (const auto& [told, bit] : partSwitches) setBit(switches, bit, isSetBy(bit, from.switches & told));
    dotGrSetOwn(switches, part.switches);
    takeHatch(from.hatch, part.hatch);
    takeHatch(from.sectionHatch, part.section_hatch);
    // Stops at the first unsound type, with the looks above already in the record. modify then
    // returns before it stores the object.
    return takeLines(from.visible, part.visible_linetype, part.visible_colour) &&
           takeLines(from.hidden, part.hidden_linetype, part.hidden_colour) &&
           takeLines(from.reference, part.reference_linetype, part.reference_colour);
}

bool tellLooks(const drPart_s& part, dotGrWeldAttributes_t& out) {
    out.colour = part.weld.value.Colour;
    return dotGrCheckSmallCode(true, part.weld.value.PresentationType, out.presentation);
}
bool takeLooks(const dotGrWeldAttributes_t& from, drPart_s& part) {
    // Unlike takeLines this doesn't start from the present value: the code to be written is
    // whatever the check puts into presentation.
    int32_t presentation = 0;
    const bool isSound = dotGrCheckSmallCode(true, from.presentation, presentation);
    // Colour and presentation belong to one own value of the part, so both are changed in a copy
    // and set together.
    drWelds_s weld = part.weld;
    dotGrSetOwn(from.colour, weld.Colour);
    dotGrSetOwn(presentation, weld.PresentationType);
    dotGrSetOwn(weld, part.weld);
    return isSound;
}

bool tellLooks(const drPart_s& part, dotGrSurfacingAttributes_t& out) {
    out.drawAs = part.draw_as;
    // Bit 1 is the same on both sides and needs no table. For a surfacing it is the pattern, while
    // for a part the same bit of the record is the centre line.
    setBit(out.switches, 1, part.switches & 1);
    setBit(out.switches, 2, part.draw_hidden != 0);
    setBit(out.switches, 4, part.draw_own != 0);
    const bool isSound = tellLines(part.visible_linetype, part.visible_colour, out.visible);
    // tellLines comes before isSound, so the hidden lines are told even when the visible type was
    // unsound.
    return tellLines(part.hidden_linetype, part.hidden_colour, out.hidden) && isSound;
}
bool takeLooks(const dotGrSurfacingAttributes_t& from, drPart_s& part) {
    uint32_t switches = part.switches;
    setBit(switches, 1, from.switches & 1);
    dotGrSetOwn(from.drawAs, part.draw_as);
    dotGrSetOwn(switches, part.switches);
    dotGrSetOwn((from.switches & 2) != 0, part.draw_hidden);
    dotGrSetOwn((from.switches & 4) != 0, part.draw_own);
    return takeLines(from.visible, part.visible_linetype, part.visible_colour) &&
           takeLines(from.hidden, part.hidden_linetype, part.hidden_colour);
}

bool tellLooks(const drPart_s& part, dotGrBoltAttributes_t& out) {
    out.drawAs = part.draw_as;
    out.colour = part.line_colour;
    setBit(out.switches, 1, part.sym_hole != 0);
    setBit(out.switches, 2, part.sym_axis != 0);
    // No line type is told or taken for bolts, so there is no code to fail; the same holds for
    // takeLooks.
    return true;
}
bool takeLooks(const dotGrBoltAttributes_t& from, drPart_s& part) {
    dotGrSetOwn(from.drawAs, part.draw_as);
    dotGrSetOwn(from.colour, part.line_colour);
    dotGrSetOwn((from.switches & 1) != 0, part.sym_hole);
    dotGrSetOwn((from.switches & 2) != 0, part.sym_axis);
    return true;
}

bool tellLooks(const drPart_s& part, dotGrEdgeChamferAttributes_t& out) {
    return tellLines(part.visible_linetype, part.visible_colour, out.lines);
}
bool takeLooks(const dotGrEdgeChamferAttributes_t& from, drPart_s& part) {
    return takeLines(from.lines, part.visible_linetype, part.visible_colour);
}

bool tellLooks(const drPart_s& part, dotGrPourBreakAttributes_t& out) {
    // Told as 0 or 1, whatever positive number the record has. On the way back the client's number
    // is set as it comes.
    out.hiddenLines = part.draw_hidden > 0;
    const bool isSound = tellLines(part.visible_linetype, part.visible_colour, out.visible);
    return tellLines(part.hidden_linetype, part.hidden_colour, out.hidden) && isSound;
}
bool takeLooks(const dotGrPourBreakAttributes_t& from, drPart_s& part) {
    dotGrSetOwn(from.hiddenLines, part.draw_hidden);
    return takeLines(from.visible, part.visible_linetype, part.visible_colour) &&
           takeLines(from.hidden, part.hidden_linetype, part.hidden_colour);
}

bool tellLooks(const drPart_s& part, dotGrReferenceModelAttributes_t& out) {
    out.colour = part.visible_colour;
    return dotGrCheckSmallCode(true, part.visible_linetype.value, out.lineType);
}
bool takeLooks(const dotGrReferenceModelAttributes_t& from, drPart_s& part) {
    // A reference model uses the fields of the visible lines for its only colour and type. As in
    // takeLines, the colour is taken even if the type isn't sound.
    int32_t lineType = part.visible_linetype;
    const bool isSound = dotGrTakeSmallCode(true, from.lineType, lineType);
    dotGrSetOwn(from.colour, part.visible_colour);
    dotGrSetOwn(lineType, part.visible_linetype);
    return isSound;
}

// --- Requests ----------------------------------------------------------------------------------------------

template <int kind>
bool isOf(const drPart_s& part) {
    // Pour breaks come under two kinds in the record, and both are accepted; the others must match
    // exactly.
    return kind == GR_K_POUR_BREAK ? part.kind == GR_K_POUR_BREAK || part.kind == GR_K_POUR : part.kind == kind;
}

template <int kind, class Record>
std::unique_ptr<drModelObject_c> find(const Record& record) {
    // An object of another kind counts as not found: the identifier of a bolt sent to the part
    // export gives null, and the object is released here.
    std::unique_ptr<drModelObject_c> object = dotGrFind<drModelObject_c>(record.head);
    return object && isOf<kind>(object->GetPresentation()) ? std::move(object) : nullptr;
}

template <class Record>
void tell(const drModelObject_c& object, Record& out) {
    dotGrFillModelObjectHeader(out, object, object.GetModelId());
    // The result is dropped on purpose of the same rule: an unsound code doesn't make the request
    // fail.
    tellLooks(object.GetPresentation(), out.attributes);  // an unknown code is told as 1
}

template <int kind, class Record>
bool select(Record& record) {
    const std::unique_ptr<drModelObject_c> object = find<kind>(record);
    if (!object) return false;
    tell(*object, record);
    return true;
}

template <class Record>
bool refuseInsert(Record&) {
    // The assertion is always raised here, and its false result is the refusal.
    return qzAssert(false, "!\"Model objects cannot be inserted\"");
}

template <int kind, class Record>
bool modify(Record& record) {
    const std::unique_ptr<drModelObject_c> object = find<kind>(record);
    const int world = dotGrViewIdToWorld(record.head.view.id);
    // The looks go straight into the record of the object found above. If there is no object, no
    // view, or the looks are refused, the function ends before SetView and Modify.
    if (!object || !world || !takeLooks(record.attributes, static_cast<drPart_s&>(object->Record()))) return false;
    if (!object->SetView(world) || !object->Modify()) return false;
    // Visibility is handled after the object has been stored. When dotGrHideObject answers true,
    // the object is selected again before tell copies from it.
    if (dotGrHideObject(object->GetId(), world, record.visibility.request)) object->Select();
    tell(*object, record);
    return true;
}

// The default argument is evaluated where serve is called, so call holds the name of the export
// and not of this template. An export that answers differently passes its own answer.
template <int kind, class Record>
uint32_t serve(Record* record, dotGrAnswer_e answer = DOT_GR_ANSWERS_SUCCESS, const char* call = __builtin_FUNCTION()) {
    return dotGrServe(record,
                      {.remove = dotGrDelete,
                       .insert = refuseInsert,
                       .modify = modify<kind, Record>,
                       .select = select<kind, Record>,
                       .rules = {.answer = answer}},
                      call);
}

template <int kind, class Attributes>
bool readFile(Attributes* attributes, const char* call = __builtin_FUNCTION()) {
    const auto read = [](Attributes& out) {
        // Has a name so that it lasts until the lambda returns, over both the reading of the file
        // and tellLooks.
        const drawings::EmptyDrawing_c drawing;
        drPart_s part;
        // The kind must be set before the file is read, as the part handed over describes what is
        // wanted. An empty file name or a failed read returns before any attribute of the client
        // is changed.
        part.kind = kind;
        const std::string file = dotRead(out.file);
        if (file.empty() || !gr_stored_attributes_to_record(part.type, kind, file, part)) return false;
        tellLooks(part, out);
        return true;
    };
    return dotServeModel({read, call}, attributes) != 0;
}

// For the two records that carry no attributes. Unlike refuseInsert it raises no assertion.
bool refuse(dotGrModelObjectHead_t&) { return false; }

}  // namespace

// --- Exports -----------------------------------------------------------------------------------------------

uint32_t dotGrExportPartHandler(dotGrModelObject_t<dotGrPartAttributes_t>* part) { return serve<GR_K_PART>(part); }
uint32_t dotGrExportWeldHandler(dotGrModelObject_t<dotGrWeldAttributes_t>* weld) { return serve<GR_K_WELD>(weld, DOT_GR_ANSWERS_RESULT); }
uint32_t dotGrExportSurfacingHandler(dotGrModelObject_t<dotGrSurfacingAttributes_t>* surfacing) { return serve<GR_K_SURFACING>(surfacing); }
uint32_t dotGrExportBoltHandler(dotGrModelObject_t<dotGrBoltAttributes_t>* bolt) { return serve<GR_K_BOLT>(bolt); }
uint32_t dotGrExportEdgeChamferHandler(dotGrModelObject_t<dotGrEdgeChamferAttributes_t>* chamfer) { return serve<GR_K_CHAMFER>(chamfer); }
uint32_t dotGrExportPourBreakHandler(dotGrModelObject_t<dotGrPourBreakAttributes_t>* pourBreak) {
    return serve<GR_K_POUR_BREAK>(pourBreak, DOT_GR_ANSWERS_FAILURE);
}
uint32_t dotGrExportReferenceModelHandler(dotGrModelObject_t<dotGrReferenceModelAttributes_t>* model) {
    using Record_t = dotGrModelObject_t<dotGrReferenceModelAttributes_t>;
    // Only modify and select are given; remove and insert keep their default values.
    return dotGrServe(model, {.modify = modify<GR_K_REFERENCE, Record_t>,
                              .select = select<GR_K_REFERENCE, Record_t>,
                              .rules = {.answer = DOT_GR_ANSWERS_FAILURE, .marksQuery = true}});
}

uint32_t dotGrExportWeldMarkHandler(dotGrModelObjectHead_t* mark) {
    const auto tell = [](dotGrModelObjectHead_t& record) {
        const std::unique_ptr<grclaWeldMark_c> found = dotGrFind<grclaWeldMark_c>(record.head);
        // Tested before anything is filled in, so a mark without a weld leaves the client's record
        // as it was.
        if (!found || !found->GetWeldId()) return false;  // drawn by hand
        dotGrFillObjectIdentifiers(record.head, *found);
        record.model = found->GetWeldId();
        return true;
    };
    return dotGrServe(mark, {.remove = dotGrDelete, .insert = refuse, .modify = refuse, .select = tell});
}

uint32_t dotGrExportConnectionHandler(dotGrModelObjectHead_t* connection) {
    const auto tell = [](dotGrModelObjectHead_t& record) {
        const std::unique_ptr<drModelObject_c> found = dotGrFind<drModelObject_c>(record.head);
        if (!found) return false;
        dotGrFillObjectIdentifiers(record.head, *found);
        // Only the identifiers and the number of the model object are told, as this record has no
        // room for visibility or looks.
        record.model = found->GetModelId();
        return true;
    };
    return dotGrServe(connection, {.remove = dotGrDelete, .insert = refuse, .modify = refuse, .select = tell});
}

uint32_t dotGrExportPartAttributesHandler(dotGrPartAttributes_t* part) { return readFile<GR_K_PART>(part); }
uint32_t dotGrExportSurfacingAttributesHandler(dotGrSurfacingAttributes_t* surfacing) { return readFile<GR_K_SURFACING>(surfacing); }
uint32_t dotGrExportBoltAttributesHandler(dotGrBoltAttributes_t* bolt) { return readFile<GR_K_BOLT>(bolt); }
uint32_t dotGrExportEdgeChamferAttributesHandler(dotGrEdgeChamferAttributes_t* chamfer) { return readFile<GR_K_CHAMFER>(chamfer); }
// From here on the result is turned round: a file that was read gives 0, and an empty name or a
// failed read gives 1.
uint32_t dotGrExportWeldAttributesHandler(dotGrWeldAttributes_t* weld) { return !readFile<GR_K_WELD>(weld); }
uint32_t dotGrExportPourBreakAttributesHandler(dotGrPourBreakAttributes_t* pourBreak) { return !readFile<GR_K_POUR_BREAK>(pourBreak); }
uint32_t dotGrExportReferenceModelAttributesHandler(dotGrReferenceModelAttributes_t* model) { return !readFile<GR_K_REFERENCE>(model); }

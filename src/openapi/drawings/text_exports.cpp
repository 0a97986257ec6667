/*
 * Inserts, modifies, selects and deletes drawing texts for .NET code, and reads a saved attribute
 * file into the same attribute record. take writes a client's record into a grclaText_c, and tell
 * fills the record back from one; both go through the attribute functions. Insert and modify run
 * take, store the text, then run show, which aligns the leader line, applies the visibility and
 * tells the final state. Angles are degrees in the records and radians in the text.
 */
#include "openapi/drawings/text_exports.h"

#include <cmath>
#include <numbers>

#include "drawings/properties/stored_attributes.h"
#include "openapi/drawings/type_conversions.h"

void dotGrApplyTextDefaults(drText_s& text) {
    text.kind = 0;
    text.placing = {};
    text.placing.margin = 10;
    text.placing.min = 15;
    text.placing.quarters = 15;
    text.inset = 0.75;
    text.arrow = {0, 1, 2.0, 2.5};
}

// --- Looks -------------------------------------------------------------------------------------------------

namespace {

constexpr int noArrow = 0;  // as a type
constexpr double degree = std::numbers::pi / 180;

}  // namespace

// The client learns only whether there is an arrowhead, as position 1 or 0; the stored position
// isn't told. Without one the type is 0, so the -1 of dotGrTextCodeToDotNet never gets out here.
void dotGrReadTextArrowHead(const drText_s& text, dotGrArrow_t& out) {
    const bool isThere = text.arrow.type != noArrow;
    out = {isThere, isThere ? dotGrTextCodeToDotNet(text.arrow.type) : 0, text.arrow.height, text.arrow.width};
}

// Position 0 from the client removes the arrowhead by way of its type; the text keeps its own
// stored position whatever the client sends.
void dotGrWriteTextArrowHead(const dotGrArrow_t& from, drText_s& text) {
    text.arrow = {text.arrow.position, from.position ? dotGrTextCodeToCore(from.type) : noArrow, from.height, from.width};
}

bool dotGrReadTextAttributes(grclaText_c& text, dotGrTextAttributes_t& out) {
    const drText_s& record = text.Fields();
    out.setting = record.text_type;
    out.angle = out.placingAngle = record.angle / degree;
    out.placing = dotGrTellPlacingAttributes(text);
    out.font = dotGrFontToDotNet(text.GetFont());
    int lines = 0;
    double height = 0;
    dotGrLibrary().GetContentSize(text, lines, height);
    out.frame.type = record.frame_type;
    out.frame.colour = record.line_colour;
    // This has to come before MoveFramePoint, which takes the frame height filled in here.
    dotGrLibrary().GetFrameSize(text, record.frame_type, out.frame.width, out.frame.height);
    out.framePoint = record.position;
    dotGrLibrary().MoveFramePoint(record.frame_type, record.angle, out.frame.height, height, out.framePoint);
    dotGrReadTextArrowHead(record, out.arrow);
    out.preferredPlacing = dotGrPreferredPlacingOf(record);
    qzAssert(out.frame.width > 0, "rDotTextAttributes.Frame.FrameWidth > 0");
    qzAssert(out.frame.height > 0, "rDotTextAttributes.Frame.FrameHeight > 0");
    return dotGrCheckPreferredPlacing(out.preferredPlacing);
}

bool dotGrWriteTextAttributes(grclaText_c& text, const dotGrTextAttributes_t& from) {
    const double numbers[] = {from.angle, from.font.height, from.arrow.height, from.arrow.width, from.placing.minimum, from.placing.margin};
    int kind = 0;
    // All checks come before the first write, so a refusal leaves the text as it was.
    if (!dotAreNumbers(numbers) || !dotGrPreferredPlacingToText(from.preferredPlacing, kind)) return false;
    drText_s& record = text.Fields();
    // fmod keeps the sign, so a negative rest is turned once more: -450 gives -90, then 270, while
    // 450 gives 90.
    const double angle = std::fmod(from.angle, 360);
    record.angle = (angle < 0 ? angle + 360 : angle) * degree;
    record.text_type = from.setting;
    record.frame_type = from.frame.type;
    record.line_colour = from.frame.colour;
    text.SetFont(dotGrFontFromDotNet(from.font));
    text.SetPlacingAttributes(dotGrTakePlacingAttributes(from.placing));
    dotGrWriteTextArrowHead(from.arrow, record);
    record.kind = kind;
    return true;
}

// --- Texts -------------------------------------------------------------------------------------------------

namespace {

bool tell(grclaText_c& text, dotGrText_t& out) {
    dotGrFillObjectIdentifiers(out.head, text);
    out.visibility = dotGrReadVisibility(text);
    text.GetPosition(out.position);
    dotWrite(out.text, text.GetText());
    dotGrLibrary().GetContentSize(text, out.lineCount, out.contentHeight);
    return dotGrReadTextAttributes(text, out.attributes) && dotGrTellPlacing(text, out.placing);
}

bool take(dotGrText_t& from, grclaText_c& text) {
    // z isn't checked, since it is replaced by 0. The 9 counts doubles in a row from
    // placing.point.x on, so it depends on the layout of dotGrPlacing_t.
    if (!dotAreNumbers({&from.position.x, 2}) || !dotAreNumbers({&from.placing.point.x, 9})) return false;
    text.SetPosition({from.position.x, from.position.y, 0});
    if (!dotGrWriteTextAttributes(text, from.attributes)) {
        from.head.result = DOT_GR_REFUSED_ATTRIBUTES;
        return false;
    }
    std::string content = text.GetText();
    dotReadInto(content, from.text);
    return text.SetText(content) && dotGrTakePlacing(from.placing, text);
}

// Marks and symbols can be text records too; the category keeps them out, and they count as not
// found.
std::unique_ptr<grclaText_c> find(const dotGrRecord_t& head) {
    std::unique_ptr<grclaText_c> text = dotGrFind<grclaText_c>(head);
    return text && text->Fields().category == GR_T_TEXT ? std::move(text) : nullptr;
}

bool show(dotGrText_t& record, grclaText_c& text, const Vector_c& before) {
    dotGrAlignLeaderLine(text, before);
    if (dotGrHideObject(text.GetId(), text.GetViewId(), record.visibility.request)) text.Select();
    return tell(text, record);
}

bool insert(dotGrText_t& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const std::unique_ptr<grclaText_c> text = world ? dotGrLibrary().GetText(0, world) : nullptr;
    if (!text) return false;
    // The defaults go in first because take doesn't overwrite all of them: the arrow's position,
    // for one, comes from here.
    dotGrApplyTextDefaults(text->Fields());
    if (!take(record, *text) || !text->Insert()) return false;
    // The text is stored by now, so a false from show doesn't make the insertion fail; modify does
    // pass it on.
    show(record, *text, text->GetPlacingPoint(0));
    return true;
}

bool modify(dotGrText_t& record) {
    const std::unique_ptr<grclaText_c> text = find(record.head);
    // The old placing point must be read before take changes it; show needs it to align the leader
    // line.
    const Vector_c before = text ? text->GetPlacingPoint(0) : Vector_c();
    return text && take(record, *text) && text->Modify() && show(record, *text, before);
}

bool select(dotGrText_t& record) {
    const std::unique_ptr<grclaText_c> text = find(record.head);
    return text && tell(*text, record);
}

int readFile(dotGrTextAttributes_t& attributes) {
    const std::unique_ptr<grclaText_c> text = dotGrLibrary().GetText(0, 0);
    const std::string file = dotRead(attributes.file);
    if (!text || file.empty() || !gr_stored_attributes_to_record(GR_O_TEXT, GR_T_TEXT, file, text->Fields())) return 0;
    if (text->GetText().empty()) text->SetText("A");  // a frame around nothing has no size
    return dotGrReadTextAttributes(*text, attributes);
}

}  // namespace

uint32_t dotGrExportTextHandler(dotGrText_t* text) {
    return dotGrServe(
        text, {.remove = dotGrDelete, .insert = insert, .modify = modify, .select = select, .rules = {.answer = DOT_GR_ANSWERS_RESULT_0}});
}

uint32_t dotGrExportTextAttributesHandler(dotGrTextAttributes_t* attributes) { return uint32_t(dotServe(readFile, attributes)); }

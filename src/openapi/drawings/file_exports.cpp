#include "openapi/drawings/file_exports.h"

#include <algorithm>
#include <memory>

#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "openapi/drawings/type_conversions.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }

// --- Frames ------------------------------------------------------------------------------------------------

struct Size_s {
    double width = 0, height = 0;
};

drGraphic_s& graphicOf(drForeignGraphic_c& object) { return static_cast<drGraphic_s&>(object.Record()); }

template <class Record>
void tellFrame(drForeignGraphic_c& object, Record& out) {
    dotGrFillObjectIdentifiers(out.head, object);
    object.GetPosition(out.position);
    object.GetSize(out.width, out.height);
    const double scale = plana().GetViewScale(object.GetViewId());
    out.width /= scale;
    out.height /= scale;
    out.scalingType = object.GetScalingType();
    out.frame = {};
    out.frame.colour = graphicOf(object).color;
    dotGrCheckSmallCode(false, graphicOf(object).linetype, out.frame.lineType);
}

template <class Record>
bool takeFrame(const Record& from, const Size_s& natural, drForeignGraphic_c& object) {
    const bool isGiven = from.scalingType == dotGrGivenSize;
    const Size_s size = isGiven ? Size_s{from.width, from.height} : natural;
    const double numbers[] = {from.position.x, from.position.y, size.width, size.height};
    if (!dotAreNumbers(numbers) || !(size.width > 0 && size.height > 0)) return false;
    const double scale = plana().GetViewScale(object.GetViewId());
    object.SetScalingType(from.scalingType);
    dotGrTakeSmallCode(false, from.frame.lineType, graphicOf(object).linetype);
    graphicOf(object).color = from.frame.colour;
    return object.SetSize(size.width * scale, size.height * scale) && object.SetPosition({from.position.x, from.position.y, 0});
}

Size_s sizeOfText(const std::string& text, const drFont_c& font) {
    return {plana().GetTextWidth(text, font) + font.GetHeight() / 2, 2 * font.GetHeight()};
}

// --- What they show ----------------------------------------------------------------------------------------

bool tell(grclaTextFile_c& object, dotGrTextFile_t& out) {
    tellFrame(object, out);
    dotWrite(out.file, object.GetName());
    out.font = dotGrFontToDotNet(object.GetFont());
    return true;
}
bool take(const dotGrTextFile_t& from, grclaTextFile_c& object) {
    const std::string file = dotRead(from.file);
    const drFont_c font = dotGrFontFromDotNet(from.font);
    if (file.empty() || !(font.GetHeight() > 0)) return false;
    const drSize_s size = plana().GetTextFileSize(file, font);
    object.SetName(file);
    object.SetFont(font);
    return takeFrame(from, size.width > 0 ? Size_s{size.width, size.height} : Size_s{100, 70}, object);  // a missing one is a crossed frame
}
std::unique_ptr<grclaTextFile_c> make(const dotGrTextFile_t& from, grclaView_c& view) {
    return plana().CreateTextFile(view, from.position, dotRead(from.file), {}, from.scalingType);
}

bool tell(grclaEmbeddedObject_c& object, dotGrEmbeddedObject_t& out) {
    tellFrame(object, out);
    dotWrite(out.file, object.GetName());
    return object.GetScale(out.scaleX, out.scaleY);
}
bool take(const dotGrEmbeddedObject_t& from, grclaEmbeddedObject_c& object) {
    const std::string file = dotRead(from.file);
    if (file.empty() || !dotAreNumbers({&from.scaleX, 2}) || !(from.scaleX > 0 && from.scaleY > 0)) return false;
    const drSize_s size = plana().GetEmbeddedObjectSize(file, from.scaleX, from.scaleY);
    object.SetName(file);
    object.SetScale(from.scaleX, from.scaleY);
    return takeFrame(from, {size.width, size.height}, object);
}
std::unique_ptr<grclaEmbeddedObject_c> make(const dotGrEmbeddedObject_t& from, grclaView_c& view) {
    return plana().CreateEmbeddedObject(view, from.position, dotRead(from.file), from.scaleX, from.scaleY);
}

template <class Link>
bool tellLink(Link& object, dotGrLink_t& out) {
    tellFrame(object, out);
    dotWrite(out.text, object.GetExtraInfo());
    out.font = dotGrFontToDotNet(object.GetFont());
    return true;
}
bool tell(grclaDrawingLink_c& object, dotGrLink_t& out) {
    out.linkedDrawing.id = object.GetLinkedDrawing();
    const int kind = out.linkedDrawing.id ? plana().GetDrawingKind(out.linkedDrawing.id) : 0;
    out.linkedDrawingType = kind ? dotGrGetDotDrawingTypeFromDBType(kind) : 0;
    return tellLink(object, out);
}
bool tell(grclaLink_c& object, dotGrLink_t& out) {
    dotWrite(out.address, object.GetName());
    return tellLink(object, out);
}

bool takeLink(const dotGrLink_t& from, const std::string& otherwise, drForeignGraphic_c& object) {
    const drFont_c font = dotGrFontFromDotNet(from.font);
    const std::string text = dotRead(from.text);
    if (!(font.GetHeight() > 0)) return false;
    object.SetExtraInfo(text);
    object.SetFont(font);
    return takeFrame(from, sizeOfText(text.empty() ? otherwise : text, font), object);
}
bool take(const dotGrLink_t& from, grclaDrawingLink_c& object) {
    return object.SetLinkedDrawing(from.linkedDrawing.id) &&
           takeLink(from, plana().GetDatabaseNameOfDrawing(from.linkedDrawing.id), object);
}
bool take(const dotGrLink_t& from, grclaLink_c& object) {
    const std::string address = dotRead(from.address);
    return !address.empty() && object.SetName(address) && takeLink(from, address, object);
}

// --- Requests ----------------------------------------------------------------------------------------------

std::unique_ptr<grclaView_c> viewOf(const dotGrRecord_t& head) {  // of the sheet: one without a world
    if (head.view.id == dotGrSheet) return std::make_unique<grclaView_c>();
    return head.view.id > 0 ? plana().GetViewObject(head.view.id, 0) : nullptr;
}

template <class Object>
std::unique_ptr<Object> makeLink(const dotGrLink_t& from, grclaView_c& view) {
    if constexpr (std::is_same_v<Object, grclaDrawingLink_c>)
        return plana().CreateDrawingLink(view, from.position, from.linkedDrawing.id, dotRead(from.text), {}, from.scalingType);
    else
        return plana().CreateLinkObject(view, from.position, dotRead(from.address), dotRead(from.text), 0, 0, from.scalingType);
}

template <class Object, class Record>
bool insert(Record& record) {
    const std::unique_ptr<grclaView_c> view = viewOf(record.head);
    if (!view || !dotAreNumbers({&record.position.x, 2})) return false;
    std::unique_ptr<Object> object;
    if constexpr (std::is_same_v<Record, dotGrLink_t>)
        object = makeLink<Object>(record, *view);
    else
        object = make(record, *view);
    return object && take(record, *object) && object->Insert() && tell(*object, record);
}

template <class Object, class Record>
bool modify(Record& record) {
    const std::unique_ptr<Object> object = dotGrFind<Object>(record.head);
    return object && object->Select() && take(record, *object) && object->Modify() && tell(*object, record);
}

template <class Object, class Record>
bool select(Record& record) {
    const std::unique_ptr<Object> object = dotGrFind<Object>(record.head);
    return object && object->Select() && tell(*object, record);
}

template <class Object, class Record>
uint32_t serve(Record* record, const dotGrRules_t& rules, const char* call = __builtin_FUNCTION()) {
    return dotGrServe(record,
                      {.remove = dotGrDelete,
                       .insert = insert<Object, Record>,
                       .modify = modify<Object, Record>,
                       .select = select<Object, Record>,
                       .rules = rules},
                      call);
}

// --- Saved attributes --------------------------------------------------------------------------------------

template <class Set>
void tellFrameOf(const Set& set, dotGrObjectFrame_t& frame) {
    frame = {};
    frame.colour = set.color;
    dotGrCheckSmallCode(false, set.linetype, frame.lineType);
}

template <class Set, class Attributes>
uint32_t readFile(const char* dialog, int (*copy)(Set*), Attributes* out, const char* call = __builtin_FUNCTION()) {
    const auto read = [&](Attributes& attributes) {
        Set set;
        copy(&set);
        const std::string file = dotRead(attributes.file);
        const bool isRead = !file.empty() && LoadAttributeFileInto(dialog, &set, file.c_str());
        tellFrameOf(set, attributes.frame);
        attributes.scalingType = set.scaling_type;
        if constexpr (requires { set.scale_x; }) {
            attributes.scaleX = set.scale_x;
            attributes.scaleY = set.scale_y;
        } else {
            attributes.font = dotGrFontToDotNet(drFont_c(drFont_s{set.text_font, set.text_color, set.text_height}));
        }
        return isRead;
    };
    return !dotServe({read, call}, out);
}

}  // namespace

uint32_t dotGrExportTextFileHandler(dotGrTextFile_t* file) {
    return serve<grclaTextFile_c>(file, {.answer = DOT_GR_ANSWERS_RESULT, .marksQuery = true});
}
uint32_t dotGrExportEmbeddedObjectHandler(dotGrEmbeddedObject_t* object) {
    return serve<grclaEmbeddedObject_c>(object, {.marksQuery = true});
}
uint32_t dotGrExportLinkHandler(dotGrLink_t* link) {
    const dotGrRules_t rules{.answer = DOT_GR_ANSWERS_RESULT};
    if (!link) return 1;
    if (link->head.dotType == DOT_GR_DRAWING_LINK) return serve<grclaDrawingLink_c>(link, rules);
    if (link->head.dotType == DOT_GR_HYPERLINK) return serve<grclaLink_c>(link, rules);
    const auto refuse = [](const dotGrLink_t& one) {
        return dotRefuse("a link is a hyperlink (" + std::to_string(DOT_GR_HYPERLINK) + ") or one to a drawing (" +
                         std::to_string(DOT_GR_DRAWING_LINK) + "), not " + std::to_string(one.head.dotType));
    };
    dotServe(refuse, link);
    return link->head.result = DOT_GR_FAILED;
}

uint32_t dotGrExportTextFileAttributesHandler(dotGrTextFrameAttributes_t* out) {
    return readFile("fo_asc_dial", gr_copy_fo_asc_attrib, out);
}
uint32_t dotGrExportLinkAttributesHandler(dotGrTextFrameAttributes_t* out) { return readFile("fo_link_dial", gr_copy_fo_link_attrib, out); }
uint32_t dotGrExportEmbeddedObjectAttributesHandler(dotGrEmbeddedObjectAttributes_t* out) {
    return readFile("fo_dwg_dial", gr_copy_fo_dwg_attrib, out);
}

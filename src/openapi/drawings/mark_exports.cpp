#include "openapi/drawings/mark_exports.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "drawings/properties/stored_attributes.h"
#include "drawings/selection/selection_info.h"
#include "openapi/drawings/mark_elements.h"
#include "openapi/drawings/text_exports.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }
constexpr double degree = std::numbers::pi / 180;

double radians(double degrees) {
    const double angle = std::fmod(degrees, 360);
    return (angle < 0 ? angle + 360 : angle) * degree;
}

bool refuse(dotGrRecord_t& head) {
    head.result = DOT_GR_REFUSED_ATTRIBUTES;
    return false;
}

// --- Marks that programs make: notes about an object -------------------------------------------------------

bool tellAttributes(grclaText_c& note, dotGrMarkAttributes_t& out) {
    dotGrTextAttributes_t text{};
    const bool isTold = dotGrReadTextAttributes(note, text);
    out.angle = text.angle;
    out.placingAngle = text.placingAngle;
    out.font = text.font;
    out.frame = text.frame;
    out.framePoint = text.framePoint;
    out.arrow = text.arrow;
    out.placing = text.placing;
    out.preferredPlacing = text.preferredPlacing;
    out.modelObject = note.GetModelObject();
    return isTold;
}

bool takeAttributes(dotGrRecord_t& head, const dotGrMarkAttributes_t& from, grclaText_c& note) {
    drText_s& record = note.Fields();
    record.frame_type = from.frame.type;
    record.line_colour = from.frame.colour;
    record.angle = radians(from.angle);
    note.SetPlacingAttributes(dotGrTakePlacingAttributes(from.placing));
    dotGrWriteTextArrowHead(from.arrow, record);
    if (plana().GetModelObjectKind(from.modelObject)) record.model = from.modelObject;
    return dotGrPreferredPlacingToNote(from.preferredPlacing, record.kind) || refuse(head);
}

bool takeContent(grclaText_c& note) {
    std::vector<dotGrMarkElement_t> elements;
    drText_s& record = note.Fields();
    std::string content = plana().GetStoredText(record.content);
    if (!dotGrPopMarkElementList(elements) || !dotGrElementsToMarkContent(elements, content)) return false;
    record.content = plana().StoreText(record.content, content);
    return true;
}

void pushContent(const drObject_c& mark, int content) {
    dotGrPushMarkElementList(dotGrMarkContentOf(mark.GetId(), plana().GetStoredText(content)));
}

// --- Marks that views make of their objects ----------------------------------------------------------------

constexpr std::pair<int, int> placings[] = {{1, 2},   {12, 3},  {7, 10}, {-2, 10}, {2, 11},  {-1, 11}, {14, 12}, {13, 20},
                                            {-5, 20}, {11, 21}, {9, 22}, {-3, 22}, {10, 23}, {8, 24},  {-4, 24}};

bool tellAttributes(grclaMark_c& mark, dotGrMarkAttributes_t& out) {
    const drMark_s& record = mark.Fields();
    const drMarkSet_s& set = record.set.value;
    out.frame.type = set.frame_type;
    out.frame.colour = set.line_colour;
    out.angle = out.placingAngle = record.angle / degree;
    out.placing = dotGrTellPlacingAttributes(mark);
    const auto placing = std::ranges::find(placings, set.leader_line_type, &std::pair<int, int>::first);
    out.preferredPlacing = placing == std::end(placings) ? 2 : placing->second;
    out.modelObject = record.model;
    int lines = 0;
    double height = 0;
    plana().GetContentSize(mark, lines, height);
    plana().GetFrameSize(mark, set.frame_type, out.frame.width, out.frame.height);
    out.framePoint = record.position;
    plana().MoveFramePoint(set.frame_type, record.angle, out.frame.height, height, out.framePoint);
    return true;
}

bool takeAttributes(dotGrRecord_t& head, const dotGrMarkAttributes_t& from, grclaMark_c& mark) {
    drMarkSet_s set = mark.Fields().set;
    const bool isLeaderLine = dotGrHasLeaderLine(mark);
    const int before = set.leader_line_type;
    if (!dotGrPreferredPlacingToMark(mark.Fields().kind, from.preferredPlacing, set.use_part_end, isLeaderLine, set.leader_line_type))
        return refuse(head);
    if (set.leader_line_type == 1 && std::ranges::find(placings, before, &std::pair<int, int>::first) == std::end(placings))
        set.leader_line_type = before;  // told as 2, too
    set.frame_type = from.frame.type;
    set.line_colour = from.frame.colour;
    dotGrSetOwn(set, mark.Fields().set);
    const dotGrPlacingAttributes_t now = dotGrTellPlacingAttributes(mark);
    if (std::memcmp(&now, &from.placing, sizeof now) != 0) {
        mark.SetPlacingAttributes(dotGrTakePlacingAttributes(from.placing));
        mark.Fields().set.follow = false;
    }
    return true;
}

bool takeContent(grclaMark_c& mark) {
    if (!mark.Fields().merged.empty()) return true;  // it is put together from those of its objects
    std::vector<dotGrMarkElement_t> elements;
    dotGrPopMarkElementList(elements);
    const std::string before = mark.GetContent();
    std::string content = before;
    return dotGrElementsToMarkContent(elements, content) && (content == before || mark.SetContent(content));
}

// --- Marks -------------------------------------------------------------------------------------------------

bool isChanged(const drText_s& note) { return note.changed; }
bool isChanged(const drMark_s& mark) { return mark.changed; }

template <class Mark>
bool tell(Mark& mark, dotGrMark_t& out) {
    dotGrFillObjectIdentifiers(out.head, mark);
    out.visibility = dotGrReadVisibility(mark);
    mark.GetPosition(out.position);
    plana().GetContentSize(mark, out.lineCount, out.contentHeight);
    out.isChanged = isChanged(mark.Fields());
    const bool isTold = tellAttributes(mark, out.attributes);
    pushContent(mark, mark.Fields().content);
    return isTold && dotGrTellPlacing(mark, out.placing);
}

template <class Mark>
bool take(dotGrMark_t& from, Mark& mark) {
    const auto& a = from.attributes;
    const double numbers[] = {from.position.x, from.position.y,   a.angle,         a.arrow.height,
                              a.arrow.width,   a.placing.minimum, a.placing.margin};
    if (!dotAreNumbers(numbers) || !dotAreNumbers({&from.placing.point.x, 9})) return false;
    mark.SetPosition({from.position.x, from.position.y, 0});
    return takeAttributes(from.head, a, mark) && takeContent(mark) && dotGrTakePlacing(from.placing, mark);
}

// Leader lines end on the object that the mark speaks of.
void findStart(grclaText_c& note) {
    const int world = note.GetViewId(), object = plana().GetDrawingObjectOf(note.GetModelObject(), world);
    if (!dotGrHasLeaderLine(note) || !object) return;
    const drawings::ViewScope view(world);
    const Vector_c start = plana().GetPlacingPoint(object, world, plana().ProjectPoint(note.GetPlacingPoint(0)));
    note.SetPlacingPoint(0, plana().UnprojectPoint(start));
}

int markedModelObject(int id, int world) {
    constexpr int markable[] = {GR_K_PART, GR_K_BOLT, GR_K_REBAR, GR_K_SURFACING, GR_K_CHAMFER, GR_K_POUR_BREAK, GR_K_POUR};
    const bool isDrawn = id > 0 && plana().GetObjectType(id) == GR_O_DRAWING_PART;
    const int object = isDrawn ? id : id > 0 ? plana().GetDrawingObjectOf(id, world) : 0;
    if (!object || plana().GetViewOfObject(object) != world) return 0;
    const int model = plana().GetModelObject(object);
    return std::ranges::count(markable, plana().GetModelObjectKind(model)) ? model : 0;
}

bool insert(dotGrMark_t& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id), model = world ? markedModelObject(record.markedObject, world) : 0;
    const std::unique_ptr<grclaText_c> note = plana().GetText(0, world);
    if (!model) {
        std::vector<dotGrMarkElement_t> unused;
        dotGrPopMarkElementList(unused);
        return false;
    }
    note->Fields().category = GR_T_NOTE;
    dotGrApplyTextDefaults(note->Fields());
    record.attributes.modelObject = model;
    if (!take(record, *note)) return false;
    findStart(*note);
    if (!note->Insert()) return false;
    dotGrAlignLeaderLine(*note, note->GetPlacingPoint(0));
    if (dotGrHideObject(note->GetId(), world, record.visibility.request)) note->Select();
    const std::unique_ptr<drObject_c> stored = plana().GetObjectById(note->GetId());
    tell(*note, record);
    return stored != nullptr;
}

template <class Mark>
bool modify(dotGrMark_t& record, Mark& mark) {
    const Vector_c before = mark.GetPlacingPoint(0);
    if (!take(record, mark)) return false;
    if constexpr (std::is_same_v<Mark, grclaText_c>) findStart(mark);
    if (!mark.Modify()) return false;
    dotGrAlignLeaderLine(mark, before);
    if (dotGrHideObject(mark.GetId(), mark.GetViewId(), record.visibility.request)) mark.Select();
    return tell(mark, record);
}

template <class Operation>
bool onMark(dotGrMark_t& record, Operation operation) {
    if (const auto mark = dotGrFind<grclaMark_c>(record.head)) return operation(record, *mark);
    const auto note = dotGrFind<grclaText_c>(record.head);
    return note && note->IsNote() && operation(record, *note);
}

bool modifyMark(dotGrMark_t& record) {
    return onMark(record, [](dotGrMark_t& r, auto& mark) { return modify(r, mark); });
}

bool selectMark(dotGrMark_t& record) {
    return onMark(record, [](dotGrMark_t& r, auto& mark) { return tell(mark, r); });
}

int readMarkFile(dotGrMarkAttributes_t& attributes) {
    const std::unique_ptr<grclaText_c> note = plana().GetText(0, 0);
    const std::string file = dotRead(attributes.file);
    drText_s& record = note->Fields();
    record.category = GR_T_NOTE;
    record.kind = 10001;
    record.model = attributes.modelObject;
    if (file.empty() || !gr_stored_attributes_to_record(GR_O_TEXT, GR_T_NOTE, file, record)) return 0;
    const bool isTold = tellAttributes(*note, attributes);
    {
        const dotGrClientScope_c client(attributes.client);
        dotGrPushMarkElementList(dotGrMarkContentToElements(plana().GetStoredText(record.content)));
    }
    plana().ReleaseText(record.content);
    return isTold;
}

// --- Symbols -----------------------------------------------------------------------------------------------

bool tellAttributes(grclaSymbol_c& symbol, dotGrSymbolAttributes_t& out) {
    const drText_s& record = symbol.Fields();
    out.angle = out.placingAngle = record.angle / degree;
    out.size = symbol.GetSize();
    out.colour = symbol.GetColour();
    out.frame.type = record.frame_type;
    out.frame.colour = record.line_colour;
    plana().GetFrameSize(symbol, record.frame_type, out.frame.width, out.frame.height);
    out.preferredPlacing = dotGrPreferredPlacingOf(record);
    return dotGrCheckPreferredPlacing(out.preferredPlacing);
}

bool tell(grclaSymbol_c& symbol, dotGrSymbol_t& out) {
    dotGrFillObjectIdentifiers(out.head, symbol);
    out.visibility = dotGrReadVisibility(symbol);
    symbol.GetPosition(out.position);
    dotWrite(out.library, symbol.GetFile());
    out.number = symbol.GetNumber();
    return tellAttributes(symbol, out.attributes) && dotGrTellPlacing(symbol, out.placing);
}

bool take(dotGrSymbol_t& from, grclaSymbol_c& symbol) {
    const auto& a = from.attributes;
    const double numbers[] = {from.position.x, from.position.y, a.angle, a.size};
    if (!dotAreNumbers(numbers) || !dotAreNumbers({&from.placing.point.x, 9})) return false;
    symbol.SetPosition({from.position.x, from.position.y, 0});
    symbol.SetFile(dotRead(from.library));
    symbol.SetNumber(from.number);
    drText_s& record = symbol.Fields();
    record.angle = radians(a.angle);
    if (a.size > 0) symbol.SetSize(a.size);
    symbol.SetColour(a.colour);
    record.frame_type = a.frame.type;
    record.line_colour = a.frame.colour;
    return (dotGrPreferredPlacingToSymbol(a.preferredPlacing, record.kind) || refuse(from.head)) && dotGrTakePlacing(from.placing, symbol);
}

bool show(dotGrSymbol_t& record, grclaSymbol_c& symbol, const Vector_c& before) {
    dotGrAlignLeaderLine(symbol, before);
    if (dotGrHideObject(symbol.GetId(), symbol.GetViewId(), record.visibility.request)) symbol.Select();
    return tell(symbol, record);
}

bool insertSymbol(dotGrSymbol_t& record) {
    const int world = dotGrViewIdToWorld(record.head.view.id);
    const std::unique_ptr<grclaSymbol_c> symbol = world ? plana().GetSymbol(0, world) : nullptr;
    if (!symbol) return false;
    gr_stored_attributes_to_record(GR_O_TEXT, GR_T_SYMBOL, "standard", symbol->Fields());
    symbol->Fields().category = GR_T_SYMBOL;
    return take(record, *symbol) && symbol->Insert() && show(record, *symbol, symbol->GetPlacingPoint(0));
}

bool modifySymbol(dotGrSymbol_t& record) {
    const auto symbol = dotGrFind<grclaSymbol_c>(record.head);
    const Vector_c before = symbol ? symbol->GetPlacingPoint(0) : Vector_c();
    return symbol && take(record, *symbol) && symbol->Modify() && show(record, *symbol, before);
}

bool selectSymbol(dotGrSymbol_t& record) {
    const auto symbol = dotGrFind<grclaSymbol_c>(record.head);
    return symbol && tell(*symbol, record);
}

int listSymbolFiles(dotGrSymbol_t& record) {
    const dotGrClientScope_c client(record.head.client);
    std::vector<std::string> files;
    const bool isListed = plana().GetSymbolFiles(files);
    record.head.result = DOT_GR_DONE;
    dotGrPushStringList(std::move(files));
    return isListed;
}

int readSymbolFile(dotGrSymbolAttributes_t& attributes) {
    const std::unique_ptr<grclaSymbol_c> symbol = plana().GetSymbol(0, 0);
    const std::string file = dotRead(attributes.file);
    drText_s& record = symbol->Fields();
    return !file.empty() && gr_stored_attributes_to_record(GR_O_TEXT, GR_T_SYMBOL, file, record) && tellAttributes(*symbol, attributes);
}

// --- Leader lines ------------------------------------------------------------------------------------------

bool tellLine(const drLeaderLine_c& line, dotGrLeaderLine_t& out) {
    const std::vector<Vector_c> points = line.GetPoints();
    if (points.size() < 2) return false;
    const int view = plana().GetViewOfObject(line.Fields().owner);
    out.head.drawing.id = plana().GetActiveDrawingId();
    out.head.object.id = line.GetId();
    if (const int id = dotGrWorldToViewId(view)) out.head.view.id = id;
    out.start = points.front();
    out.end = points.back();
    out.type = line.IsLocked() ? 2 : 1;
    return dotGrSetPointList({points.begin() + 1, points.end() - 1});
}

bool modifyLine(dotGrLeaderLine_t& record) {
    const auto line = dotGrFind<drLeaderLine_c>(record.head);
    if (!line) return false;
    bool isStored = false;
    if (!line->IsLocked() && dotAreNumbers({&record.start.x, 6})) {
        std::vector<Vector_c> points = dotGrGetPointList();
        points.insert(points.begin(), record.start);
        points.push_back(record.end);
        isStored = line->SetPoints(points) && line->Modify();
    }
    return tellLine(*line, record) && isStored;
}

bool selectLine(dotGrLeaderLine_t& record) {
    const auto line = dotGrFind<drLeaderLine_c>(record.head);
    return line && tellLine(*line, record);
}

// --- Selection ---------------------------------------------------------------------------------------------

int change(const dotGrSelectorRecord& record) {
    enum Type_e { SELECT_ALONE, SELECT, UNSELECT, CLEAR };
    if (!qzAssert(record.type >= SELECT_ALONE && record.type <= CLEAR, "\"pSelector->SelectorType\" && 0")) return 0;
    if (record.type == SELECT_ALONE || record.type == CLEAR) grseClearSelection();
    if (record.type == CLEAR) return 1;
    const dotGrClientScope_c client(record.client);
    std::vector<int32_t> ids;
    dotGrPopIntList(ids);
    return record.type == UNSELECT ? grseUnselectObjects(ids) : grseSelectObjects(ids);
}

}  // namespace

uint32_t dotGrExportMarkHandler(dotGrMark_t* mark) {
    const dotGrRules_t rules{.answer = DOT_GR_ANSWERS_RESULT_0, .hasLists = true, .marksQuery = true};
    return dotGrServe(mark, {.remove = dotGrDelete, .insert = insert, .modify = modifyMark, .select = selectMark, .rules = rules});
}

uint32_t dotGrExportMarkAttributesHandler(dotGrMarkAttributes_t* attributes) { return uint32_t(dotServe(readMarkFile, attributes)); }

uint32_t dotGrExportSymbolHandler(dotGrSymbol_t* symbol) {
    if (symbol && symbol->head.query == dotGrListSymbolFiles) return uint32_t(dotServe(listSymbolFiles, symbol));
    const dotGrRules_t rules{.answer = DOT_GR_ANSWERS_RESULT_0, .hasLists = true};
    return dotGrServe(symbol,
                      {.remove = dotGrDelete, .insert = insertSymbol, .modify = modifySymbol, .select = selectSymbol, .rules = rules});
}

uint32_t dotGrExportSymbolAttributesHandler(dotGrSymbolAttributes_t* attributes) { return uint32_t(dotServe(readSymbolFile, attributes)); }

uint32_t dotGrExportLeaderLineHandler(dotGrLeaderLine_t* line) {
    const dotGrRules_t rules{.answer = DOT_GR_ANSWERS_RESULT,
                             .hasLists = true,
                             .illegal = "!\"ExportLeaderLineHandler failed due to invalid QueryType.\"",
                             .marksQuery = true};
    return dotGrServe(line, {.modify = modifyLine, .select = selectLine, .rules = rules});
}

uint32_t dotGrExportDrawingObjectSelectorHandler(const dotGrSelectorRecord* record) { return !dotServe(change, record); }

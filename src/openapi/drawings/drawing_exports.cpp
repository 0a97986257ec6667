#include "openapi/drawings/drawing_exports.h"

#include <algorithm>
#include <memory>

#include "drawings/attributes/attribute_sets.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/output/plot_run.h"
#include "drawings/output/plot_settings.h"
#include "drawings/production/drawing_creation.h"
#include "drawings/production/general_drawings.h"
#include "drawings/production/wizard_run.h"
#include "drawings/properties/drawing_attributes.h"
#include "drawings/properties/layout_attributes.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/type_conversions.h"
#include "openapi/model/properties_by_name.h"
#include "plana/records.h"
#include "plana/visits.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }

int commit() {
    models().CommitChanges();
    return dotGrCommitDrawing();
}

// --- Telling of a drawing ----------------------------------------------------------------------------------

constexpr const char* titleProperties[] = {"__drawing title 1", "__drawing title 2", "__drawing title 3"};

bool tellEntry(dotGrDrawingRecord& record) {
    db_drawing_c_tag entry;
    if (!plana().ReadDrawingEntry(record.id, entry)) return false;
    for (int i = 0; i < 3; ++i) {
        drawings::PropertyValue_t title;
        plana().GetModelUserProperty(record.id, titleProperties[i], title);
        const auto* text = std::get_if<std::string>(&title);
        dotWrite(record.titles[i], text ? *text : std::string());
    }
    dotWrite(record.key, entry.key);
    dotWrite(record.name, entry.name);
    dotWrite(record.mark, '[' + plana().GetDrawingMark(entry.key) + ']');
    record.modelObject = entry.object;
    record.width = entry.width;
    record.height = entry.height;
    std::ranges::copy(entry.created, record.created);
    std::ranges::copy(entry.modified, record.modified);
    std::ranges::copy(entry.plotted, record.plotted);
    record.drawingType = dotGrGetDotDrawingTypeFromDBType(entry.kind);
    const unsigned status = plana().GetDrawingStatus(entry);
    record.isMaster = (entry.flags & 0x10) != 0;
    record.isUpToDate = !(status & (drawings::STATUS_NEEDS_UPDATE & ~drawings::STATUS_LOCKED));
    record.isLocked = entry.lock & 1;
    record.isFrozen = (entry.lock & 2) != 0;
    record.changeState = entry.status;
    record.sheetNumber = entry.sheet;
    return true;
}

void tellLayout(const drLayoutSet_s& layout, dotGrDrawingRecord& record) {
    record.layoutValue1 = layout.size_searching_mode;
    record.layoutValue2 = layout.sheet;
    record.layoutValue3 = layout.projection_type;
    record.layoutWidth = layout.width;
    record.layoutHeight = layout.height;
    record.layoutFlag = layout.autoscale != 0;
}

template <class Layout>
void takeLayout(const dotGrDrawingRecord& record, Layout& layout) {
    layout.size_searching_mode = record.layoutValue1 == 1;
    layout.projection_type = record.layoutValue3 == 1;
    layout.sheet = std::max(record.layoutValue2, 0);
    layout.width = record.layoutWidth;
    layout.height = record.layoutHeight;
    layout.autoscale = record.layoutFlag != 0;
}

bool tellPaper(dotGrDrawingRecord& record) {
    const std::unique_ptr<drSheet_c> sheet = plana().GetSheet();
    const std::unique_ptr<drDrawing_c> drawing = plana().GetDrawing();
    if (!sheet || !drawing) return false;
    tellLayout(drawing->GetLayout(), record);
    return sheet->GetSize(record.layoutWidth, record.layoutHeight);
}

bool select(dotGrDrawingRecord& record) {
    qzAssert(record.id, "DrawingId");
    if (!tellEntry(record)) return false;
    const dotGrExportScope_c scope(record.id);
    return scope && tellPaper(record);
}

// --- New drawings ------------------------------------------------------------------------------------------

// New drawings look as the stored set of their dialog says. The record speaks through it, and the user finds it as it was.
template <class Set>
class StoredSet_c {
public:
    StoredSet_c(const char* dialog, int (*copy)(Set*), int (*store)(const Set*), const dotGrDrawingRecord& record) : store(store) {
        copy(before.get());
        copy(set.get());
        const std::string file = dotRead(record.attributeFile);
        isReady = file.empty() || LoadAttributeFileInto(dialog, set.get(), file.c_str());
        dotWrite(set->description, dotRead(record.name));
        dotWrite(set->title_1, dotRead(record.titles[0]));
        dotWrite(set->title_2, dotRead(record.titles[1]));
        dotWrite(set->title_3, dotRead(record.titles[2]));
        if constexpr (requires { set->sheet_number; }) set->sheet_number = std::max(record.sheetNumber, 1);
        const bool hasLayout = record.layoutWidth > 0 && record.layoutHeight > 0 && dotAreNumbers({&record.layoutWidth, 2});
        if (hasLayout) takeLayout(record, set->dl);
        if (isReady) store(set.get());
    }
    ~StoredSet_c() { store(before.get()); }
    StoredSet_c(const StoredSet_c&) = delete;
    StoredSet_c& operator=(const StoredSet_c&) = delete;
    explicit operator bool() const { return isReady; }

private:
    int (*const store)(const Set*);
    const std::unique_ptr<Set> before = std::make_unique<Set>(), set = std::make_unique<Set>();
    bool isReady = false;
};

int makeGeneral(const dotGrDrawingRecord& record) {
    const StoredSet_c<gr_gdr_at_t> set("gdraw_dial", gr_copy_gdraw_attrib, gr_store_gdraw_attrib, record);
    return set ? gr_make_general_drawing({}) : 0;
}

int makeOfObject(const dotGrDrawingRecord& record, int kind) {
    const auto make = [&](const char* dialog, int (*copy)(gr_wdr_at_t*), int (*store)(const gr_wdr_at_t*)) {
        const StoredSet_c<gr_wdr_at_t> set(dialog, copy, store, record);
        int drawing = 0;
        if (set) CreateDrawingForObject(record.modelObject, kind, std::max(record.sheetNumber, 1), drawing);
        return drawing;
    };
    if (!plana().CanHaveDrawing(kind, record.modelObject)) return 0;
    if (kind == drawings::KIND_SINGLE_PART) return make("wdraw_dial", gr_copy_wdraw_attrib, gr_store_wdraw_attrib);
    if (kind == drawings::KIND_ASSEMBLY) return make("adraw_dial", gr_copy_adraw_attrib, gr_store_adraw_attrib);
    return make("cudraw_dial", gr_copy_cast_unit_draw_attrib, gr_store_cast_unit_draw_attrib);
}

bool setTitles(int drawing, const dotGrDrawingRecord& record) {
    bool isSet = true;
    for (int i = 0; i < 3; ++i) {
        drawings::PropertyValue_t before;
        const bool wasThere = plana().GetModelUserProperty(drawing, titleProperties[i], before);
        const std::string title = dotRead(record.titles[i]);
        if (title.empty() && !wasThere) continue;
        isSet &= plana().SetModelUserProperty(drawing, titleProperties[i], tools::CutUtf8(title, 80));
    }
    return isSet;
}

bool insert(dotGrDrawingRecord& record) {
    constexpr int general = 1, multi = 4;
    if (plana().GetActiveDrawingId()) {
        record.result = DOT_GR_ANOTHER_IS_OPEN;
        return false;
    }
    if (record.drawingType < general || record.drawingType > 6 || record.drawingType == multi) {
        record.result = DOT_GR_UNSUPPORTED;
        return false;
    }
    const int kind = dotGrGetDBTypeFromDotDrawingType(record.drawingType);
    if (!plana().CanCreate(kind)) return false;
    const int drawing = record.drawingType == general ? makeGeneral(record) : makeOfObject(record, kind);
    if (!drawing) return false;
    setTitles(drawing, record);
    commit();
    record.id = drawing;
    return select(record);
}

// --- Changes -----------------------------------------------------------------------------------------------

bool remove(dotGrDrawingRecord& record) {
    if (record.id && record.id == plana().GetActiveDrawingId()) {
        record.result = DOT_GR_IS_OPEN;
        return false;
    }
    const bool isLocked = plana().GetDrawingStatus(record.id) & drawings::STATUS_LOCKED;
    return record.id > 0 && !isLocked && plana().DeleteDrawing(record.id) && commit();
}

bool setTexts(drDrawing_c& drawing, const dotGrDrawingRecord& record) {
    for (int i = 0; i < 3; ++i)
        if (!drawing.SetTitle(i, dotRead(record.titles[i]))) return false;
    return drawing.SetName(dotRead(record.name)) && drawing.Modify();
}

// What stands in the drawing itself. Settings of a file and the paper change only the open one, before the user's eyes.
bool changeContent(const dotGrDrawingRecord& record, bool isOpen) {
    dotGrExportScope_c scope(record.id);
    const std::unique_ptr<drDrawing_c> drawing = scope ? plana().GetDrawing() : nullptr;
    if (!drawing) return false;
    bool isChanged = true;
    if (const std::string file = dotRead(record.attributeFile); isOpen && !file.empty()) {
        int sheet = 0;
        isChanged = gr_load_drawing_attributes_for_kind(record.drawingType, file, *drawing, sheet);
    }
    if (const std::unique_ptr<drSheet_c> sheet = isOpen && record.layoutWidth > 0 ? plana().GetSheet() : nullptr) {
        drLayoutSet_s layout = drawing->GetLayout();
        takeLayout(record, layout);
        drawing->SetLayout(layout);
        isChanged = isChanged && sheet->SetSize(record.layoutWidth, record.layoutHeight) && sheet->Modify();
    }
    isChanged = isChanged && setTexts(*drawing, record);
    if (isChanged) scope.SetModified();
    return scope.Leave() && isChanged;
}

bool modify(dotGrDrawingRecord& record) {
    qzAssert(record.id, "DrawingId");
    db_drawing_c_tag entry;
    const double sizes[] = {record.width, record.height, record.layoutWidth, record.layoutHeight};
    if (!dotAreNumbers(sizes) || !plana().ReadDrawingEntry(record.id, entry)) return false;
    const bool isOpen = record.id == plana().GetActiveDrawingId();
    record.drawingType = dotGrGetDotDrawingTypeFromDBType(entry.kind);
    if (!changeContent(record, isOpen) || !plana().ReadDrawingEntry(record.id, entry)) return false;  // saving has changed the entry
    entry.name = tools::CutUtf8(dotRead(record.name), 80);
    entry.flags = record.isMaster ? entry.flags | 0x10 : entry.flags & ~0x10;
    entry.lock = (record.isLocked ? 1 : 0) | (record.isFrozen ? 2 : 0);
    if (record.width > 0 && record.height > 0) {
        entry.width = record.width;
        entry.height = record.height;
    }
    if (!plana().WriteDrawingEntry(entry) || !setTitles(record.id, record)) return false;
    commit();
    return select(record);
}

// --- Saved settings ----------------------------------------------------------------------------------------

bool loadAttributes(dotGrDrawingRecord& record) {
    const std::string file = dotRead(record.attributeFile);
    const auto tell = [&](const auto& set) {
        dotWrite(record.name, set.description);
        dotWrite(record.titles[0], set.title_1);
        dotWrite(record.titles[1], set.title_2);
        dotWrite(record.titles[2], set.title_3);
        drDrawing_s drawing;
        PutLayoutAttributesToDrawing(set.dl, drawing);
        tellLayout(drawing.layout, record);
        record.width = record.layoutWidth;
        record.height = record.layoutHeight;
        return true;
    };
    if (file.empty()) return false;
    if (record.drawingType == 1) {
        const auto set = std::make_unique<gr_gdr_at_t>();
        gr_copy_gdraw_attrib(set.get());
        return LoadAttributeFileInto("gdraw_dial", set.get(), file.c_str()) && tell(*set);
    }
    const char* dialog = record.drawingType == 2                              ? "wdraw_dial"
                         : record.drawingType == 3                            ? "adraw_dial"
                         : record.drawingType == 5 || record.drawingType == 6 ? "cudraw_dial"
                                                                              : nullptr;
    const auto set = std::make_unique<gr_wdr_at_t>();
    gr_copy_wdraw_attrib(set.get());
    return dialog && LoadAttributeFileInto(dialog, set.get(), file.c_str()) && tell(*set);
}

bool loadLayout(dotGrDrawingRecord& record) {
    drLayoutSet_s layout;
    const std::string file = dotRead(record.layoutName);
    const int type = dotGrGetDrawingTypeFromDotDrawingType(record.drawingType);
    if (!type || file.empty() || !CopyLayoutAttributesFromFile(file.c_str(), type, layout)) return false;
    tellLayout(layout, record);
    return true;
}

bool isPartTypeAllowed(const dotGrDrawingRecord& record) {
    constexpr int general = 1, multi = 4;
    const int kind = dotGrGetDBTypeFromDotDrawingType(record.drawingType);
    if (!qzAssert(kind && record.drawingType != general && record.drawingType != multi,
                  "!\"CheckPartType: Invalid DrawingType encountered.\""))
        return false;
    return plana().CanHaveDrawing(kind, record.modelObject);
}

int serveDrawing(dotGrDrawingRecord& record) {
    record.result = DOT_GR_DONE;
    bool isDone = models().IsModelOpen();
    if (isDone) switch (record.query) {
            case DOT_GR_DELETE: isDone = remove(record); break;
            case DOT_GR_INSERT: isDone = insert(record); break;
            case DOT_GR_MODIFY: isDone = modify(record); break;
            case DOT_GR_SELECT: isDone = select(record); break;
            case DOT_GR_READ_ENTRY: isDone = tellEntry(record); break;
            case DOT_GR_LOAD_ATTRIBUTES: isDone = loadAttributes(record); break;
            case DOT_GR_COMMIT: isDone = dotGrCommitDrawing(); break;
            case DOT_GR_PLACE_VIEWS: isDone = !plana().GetActiveDrawingId() || plana().PlaceViews(); break;
            case DOT_GR_LOAD_LAYOUT: isDone = loadLayout(record); break;
            case DOT_GR_CHECK_PART_TYPE: isDone = isPartTypeAllowed(record); break;
            default: isDone = qzAssert(false, "!\"Illegal QueryType.\""); record.result = DOT_GR_ILLEGAL;
        }
    if (!isDone && !record.result) record.result = DOT_GR_FAILED;
    return record.query == DOT_GR_INSERT && record.result ? DOT_GR_FAILED : record.result;
}

// --- The editor --------------------------------------------------------------------------------------------

bool canBeOpened(int drawing) {  // its content is there, too
    return gr_check_drawing_openable(drawing) != GR_NOT_OPENABLE && drawings::VisitDrawing(drawing) && drawings::LeaveVisitedDrawing();
}

bool openFirst(dotGrDrawingCommandRecord& command) {
    constexpr int anotherIsOpen = 5;
    if (plana().GetActiveDrawingId()) {
        command.result = anotherIsOpen;
        return false;
    }
    return command.value1 > 0 && gr_open_drawing(command.value1, true);
}

bool close(int mode) {
    enum Mode_e { DROP = 0, SAVE = 1, SAVE_TOO = 2 };
    if (!plana().GetActiveDrawingId() || mode < DROP || mode > SAVE_TOO) return false;
    dotGrCommitDrawing();
    return gr_leave_editor_after(mode == DROP ? "no" : "save");
}

int serveCommand(dotGrDrawingCommandRecord& command) {
    command.result = DOT_GR_DONE;
    bool isDone = true;
    switch (command.query) {
        case DOT_GR_OPEN_FIRST: isDone = openFirst(command); break;
        case DOT_GR_OPEN: isDone = canBeOpened(command.value2) && gr_open_drawing(command.value2, true); break;
        case DOT_GR_CLOSE: isDone = close(command.value1); break;
        case DOT_GR_CURRENT: isDone = (command.value2 = plana().GetActiveDrawingId()) != 0; break;
        case DOT_GR_CURRENT_TYPE:
            command.value2 = plana().GetActiveDrawingId() ? dotGrGetDotDrawingTypeFromDrawingType(plana().GetOpenDrawingType()) : -1;
            break;
        case DOT_GR_IS_MODEL_OPEN: command.value2 = models().IsModelOpen(); break;
        default: isDone = qzAssert(false, "!\"Illegal QueryType.\""); command.result = DOT_GR_ILLEGAL;
    }
    if (!isDone && !command.result) command.result = DOT_GR_FAILED;
    return isDone;
}

// --- Printing ----------------------------------------------------------------------------------------------

bool print(const dotGrPrintRecord& record) {
    constexpr int fits = 0, landscape = 1, portrait = 2;
    if (!qzAssert(record.scaleType == 0 || record.scaleType == 1, "!\"Invalid Print Scaling Type\"")) return false;
    if (!qzAssert(record.orientation >= fits && record.orientation <= portrait, "!\"Invalid Print Orientation Type\"")) return false;
    if (record.scaleType == 1 && !(record.scale > 0)) return false;
    plotSettings_s settings;
    settings.devices = {dotRead(record.device)};
    settings.isScaleGiven = record.scaleType == 1;
    settings.scale = record.scale;
    settings.isMultisheet = record.onSeveralSheets != 0;
    settings.copies = std::clamp<int>(record.copies, 1, 999);
    settings.orientation = record.orientation == fits ? PLOT_AS_IT_FITS : record.orientation == landscape ? PLOT_LANDSCAPE : PLOT_PORTRAIT;
    settings.isVisibleArea = record.area != 0;
    const std::string file = dotRead(record.file);
    return file.empty() ? plotdip_print_drawing(record.drawing, settings) : plotdip_print_drawing_to_file(record.drawing, file, settings);
}

int servePrint(dotGrPrintRecord& record) {
    constexpr int editing = 4, isOpen = 5;
    record.result = DOT_GR_FAILED;
    if (!models().IsModelOpen()) return 0;
    const int open = plana().GetActiveDrawingId(), state = plana().ExchangeEditorState(0);
    plana().ExchangeEditorState(state);
    record.result = record.drawing == open ? isOpen : state == 1 ? editing : !(record.drawing && print(record));
    plana().DispatchEvents();
    return record.result == DOT_GR_DONE;
}

// --- Values by name ----------------------------------------------------------------------------------------

template <class Get, class Set>
bool transfer(dotGrUserPropertyRecord& record, Get get, Set set) {
    const std::string name = dotRead(record.name);
    const int id = record.object.id;
    if (record.mode == 1) {
        const auto value = dotAttributeValue(name, record.type, record.integer, record.number, tools::CutUtf8(dotRead(record.text), 80));
        return value && set(id, name, *value);
    }
    drawings::PropertyValue_t value;
    if (!get(id, name, value) || value.index() != size_t(record.type)) return false;
    if (const auto* integer = std::get_if<int>(&value)) record.integer = *integer;
    if (const auto* number = std::get_if<double>(&value)) record.number = *number;
    if (const auto* text = std::get_if<std::string>(&value)) dotCopyText(*record.text, 81, *text);
    return true;
}

template <class Get, class Set>
uint32_t serveProperty(dotGrUserPropertyRecord* record, const char* problem, Get get, Set set, const char* call = __builtin_FUNCTION()) {
    const auto serve = [&](dotGrUserPropertyRecord& r) {
        r.result = DOT_GR_FAILED;
        if (!models().IsModelOpen()) return false;
        if (!qzAssert(r.type >= 0 && r.type <= 2, problem)) {
            r.result = DOT_GR_ILLEGAL;
            return false;
        }
        const bool isDone = transfer(r, get, set);
        if (isDone && r.mode == 1) commit();
        r.result = isDone ? DOT_GR_DONE : DOT_GR_FAILED;
        return isDone;
    };
    return uint32_t(dotServe({serve, call}, record));
}

// --- Wizards -----------------------------------------------------------------------------------------------

int serveAutomation(dotGrAutomationRecord& record) {
    enum { NOT_STARTED = 3, IS_OPEN = 4, RUN = 300 };
    record.result = DOT_GR_DONE;
    const dotGrClientScope_c client(record.client);
    std::vector<int32_t> objects;
    dotGrPopIntList(objects);
    bool isDone = false;
    if (!qzAssert(record.query == RUN, "!\"Illegal querytype\"")) {
        record.result = DOT_GR_ILLEGAL;
    } else if (plana().GetActiveDrawingId()) {
        record.result = IS_OPEN;
    } else {
        bool hasStarted = models().IsModelOpen();
        isDone = hasStarted && RunDrawingWizardForObjects({objects.begin(), objects.end()}, dotRead(record.wizardFile), hasStarted);
        if (!hasStarted) {
            record.result = NOT_STARTED;
            isDone = false;
        }
    }
    if (!isDone && !record.result) record.result = DOT_GR_FAILED;
    dotGrPushIntList({});
    return isDone;
}

}  // namespace

uint32_t dotGrExportDrawingHandler(dotGrDrawingRecord* record) { return dotGrServeCode(serveDrawing, record); }
uint32_t dotGrExportDrawingHandlerHandler(dotGrDrawingCommandRecord* command) { return uint32_t(dotServe(serveCommand, command)); }
uint32_t dotGrExportPrintDrawing(dotGrPrintRecord* record) { return uint32_t(dotServe(servePrint, record)); }
uint32_t dotGrExportAutomationHandler(dotGrAutomationRecord* record) { return uint32_t(dotServe(serveAutomation, record)); }

uint32_t dotGrExportUserPropertyHandler(dotGrUserPropertyRecord* record) {
    return serveProperty(
        record, "!\"Illegal QueryType.\"", [](auto&&... a) { return plana().GetUserProperty(a...); },
        [](auto&&... a) { return plana().SetUserProperty(a...); });
}

uint32_t dotGrExportModelDatabaseUserPropertyHandler(dotGrUserPropertyRecord* record) {
    return serveProperty(
        record, "!\"Illegal property type\"", [](auto&&... a) { return plana().GetModelUserProperty(a...); },
        [](auto&&... a) { return plana().SetModelUserProperty(a...); });
}

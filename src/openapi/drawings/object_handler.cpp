/*
 * Puts every request on a drawing object into the same frame: a locked drawing is refused, the
 * record's drawing becomes current, the operation runs, then changes are committed and the former
 * state comes back. dotGrServeRecord does this through run, which holds a dotGrExportScope_c
 * around the operation, and turns the outcome into the answer the export has chosen. The scopes
 * share a count of visits that tells whether the current drawing is the user's own. The helpers at
 * the end look up objects and views in the current drawing, so operations call them inside a
 * scope.
 */
#include "openapi/drawings/object_handler.h"

#include <optional>
#include <utility>

#include "drawings/selection/selection_info.h"
#include "geometry/geo_transformation.h"
#include "openapi/drawings/client_lists.h"
#include "openapi/drawings/type_conversions.h"
#include "plana/records/list_entry.h"
#include "plana/visits.h"

// --- The drawing of a call ---------------------------------------------------------------------------------

namespace {
// Raised by Enter and lowered by Leave, in both cases only for a drawing that could be opened, so
// that it comes back to 0 when the outermost visit ends.
int visits = 0;  // of drawings that are not the open one
}

bool dotGrIsOpenDrawing() { return !visits && dotGrLibrary().GetActiveDrawingId(); }
void dotGrUnselect(int id) {
    if (dotGrIsOpenDrawing()) grseUnselectObjectById(id);
}

dotGrExportScope_c::dotGrExportScope_c(const dotGrRecord_t& record) : commits(!record.isUncommitted) {
    qzAssert(record.drawing.id, "DrawingObject.DrawingIdentifier.ID");
    Enter(record.drawing.id, record.view.id);
}

dotGrExportScope_c::dotGrExportScope_c(int drawing) {
    qzAssert(drawing, "DrawingId");
    Enter(drawing, 0);
}

void dotGrExportScope_c::Enter(int drawing, int view) {
    // Saved before anything can fail, because Leave restores it even when the drawing could not be
    // opened.
    geo_get_current_transformation(system);
    // Drawing 0 is ruled out first; otherwise it would match when no drawing is active.
    isHere = drawing && drawing == dotGrLibrary().GetActiveDrawingId();
    if (isHere) {
        dotGrLibrary().BeginActiveDrawingWork();
        // A view that doesn't exist gives world 0, which is below the sheet's 10, and the working
        // view stays as it is.
        if (const int world = view ? dotGrViewIdToWorld(view) : 0; world >= dotGrSheetWorld) dotGrLibrary().SetWorkingView(world);
    }
    isReady = isHere || drawings::VisitDrawing(drawing);
    if (isReady && !isHere) ++visits;
    geo_reset_transformation_to_global();
}

dotGrExportScope_c::~dotGrExportScope_c() { Leave(); }

bool dotGrExportScope_c::Leave() {
    // The destructor calls this again after an early Leave. Without the flag the work on the
    // drawing would be ended, and the visit counted down, twice.
    if (std::exchange(isLeft, true)) return true;
    // The commit has to come before the drawing is left, while it is still the current one.
    if (isReady && isModified && commits && !dotGrLibrary().IsCommitDeferred()) dotGrCommitDrawing();
    if (isHere) dotGrLibrary().EndActiveDrawingWork();
    // Only a drawing that was really opened is left here. One that is active or never opened has
    // nothing to store and counts as stored.
    const bool isStored = isHere || !isReady || drawings::LeaveVisitedDrawing();
    if (isReady && !isHere) --visits;
    geo_set_current_transformation(system);
    return isStored;
}

bool dotGrCommitDrawing() {
    dotGrLibrary().DispatchEvents();
    dotGrLibrary().RefreshDrawingsAfterChange();
    return true;
}

// --- The frame ---------------------------------------------------------------------------------------------

namespace {

bool refuse(dotGrRecord_t& head, const dotGrRules_t& rules) {
    qzAssert(false, rules.illegal);
    dotRefuse("this kind of objects has no such request");
    // With marksQuery the result stays 0 here, and dotGrServeRecord then makes it 1, as for any
    // failure without a code.
    if (rules.marksQuery)
        head.query = DOT_GR_ILLEGAL;
    else
        head.result = DOT_GR_ILLEGAL;
    return false;
}

bool isLockedAgainst(const dotGrRecord_t& head) {  // the editor refuses to open these, too
    // Requests 0 to 2 change something; selecting and the further requests of a kind pass. An
    // entry that can't be read counts as unlocked, and it is left to the scope to find that there
    // is no such drawing.
    const bool isChange = head.query >= DOT_GR_DELETE && head.query <= DOT_GR_MODIFY;
    if (!isChange || head.drawing.id == dotGrLibrary().GetActiveDrawingId()) return false;
    db_drawing_c_tag entry;  // its status would take a comparison with the model
    return dotGrLibrary().ReadDrawingEntry(head.drawing.id, entry) && (entry.lock & 1);
}

bool run(dotGrRecord_t& head, const std::function<bool()>& operation, bool hasLists, const char* call) {
    // Tested before the scope, so that a locked drawing isn't opened for a change that is refused
    // anyway.
    if (isLockedAgainst(head)) return dotRefuse("the drawing is locked");
    dotGrExportScope_c scope(head);
    if (!scope) return dotRefuse("there is no drawing " + std::to_string(head.drawing.id) + ", or it can't be opened");
    std::optional<dotGrClientScope_c> client;
    if (hasLists) client.emplace(head.client);
    // Set before the operation and whatever comes of it, so Leave commits after a failed change as
    // well.
    if (head.query >= DOT_GR_DELETE && head.query <= DOT_GR_MODIFY) scope.SetModified();
    const bool isDone = dotServe({[&](dotGrRecord_t&) { return operation(); }, call}, &head);
    // Leaving comes first so that it happens in either case, and a drawing that could not be saved
    // turns a finished operation into a failure.
    return scope.Leave() && isDone;
}

}  // namespace

void dotTellRecord(std::string& out, const dotGrRecord_t& head) {
    constexpr const char* requests[] = {"to delete", "to insert", "to modify", "to select"};
    // An object to be inserted has no identifier yet, so its view is checked instead. Requests
    // outside 0 to 3 have no text in the table and are told as numbers.
    const bool isUsual = head.query >= DOT_GR_DELETE && head.query <= DOT_GR_SELECT, isNew = head.query == DOT_GR_INSERT;
    if (!isNew && head.object.id <= 0) dotSuspect("it names no object");
    if (!isNew && !dotGrLibrary().IsValidObject(head.object.id)) dotSuspect("the drawing has no such object");
    if (isNew && !dotGrViewIdToWorld(head.view.id)) dotSuspect("the drawing has no such view");
    dotTellValue(out, "request", isUsual ? std::string_view(requests[head.query]) : std::to_string(head.query));
    dotTellValue(out, "object", head.object.id);
    dotTellValue(out, "view", head.view.id);
    dotTellValue(out, "drawing", head.drawing.id);
}

uint32_t dotGrServeRecord(dotGrRecord_t* head, const dotGrRules_t& rules, const std::function<bool()>& operation, const char* call) {
    const auto serve = [&](dotGrRecord_t& record) {
        return operation ? run(record, operation, rules.hasLists, call) : refuse(record, rules);
    };
    if (head) head->result = DOT_GR_DONE;
    const bool isDone = operation ? dotServeModel({serve, call}, head) : dotServe({serve, call}, head);
    if (!head) return rules.answer == DOT_GR_ANSWERS_RESULT || rules.answer == DOT_GR_ANSWERS_FAILURE;
    // Only a result that is still 0 is replaced. A code that the operation has stored, such as the
    // 7 of a failed plug-in run, reaches the caller.
    if (!isDone && !head->result) head->result = DOT_GR_FAILED;
    switch (rules.answer) {
        case DOT_GR_ANSWERS_SUCCESS: return isDone;
        case DOT_GR_ANSWERS_FAILURE: return !isDone;
        default: return uint32_t(head->result);
    }
}

// --- For operations ----------------------------------------------------------------------------------------

bool DeleteDrawingObject(dotGrRecord_t& head) {
    const int id = head.object.id;
    if (id <= 0 || !dotGrLibrary().IsValidObject(id)) return false;
    // Before the deletion, while the identifier still stands for the object.
    dotGrUnselect(id);
    return dotGrLibrary().DeleteObjectById(id);
}

// The sheet, -55, gives 10, and a positive identifier gives the world of its view. Zero, other
// negative numbers and unknown views give 0, which callers take for a missing view.
int dotGrViewIdToWorld(int viewId) {
    if (viewId == dotGrSheet) return dotGrSheetWorld;
    const std::unique_ptr<grclaView_c> view = viewId > 0 ? dotGrLibrary().GetViewObject(viewId, 0) : nullptr;
    return view ? view->GetWorld() : 0;
}

int dotGrWorldToViewId(int world) {
    if (world == dotGrSheetWorld) return dotGrSheet;
    const int id = world > dotGrSheetWorld ? dotGrLibrary().GetIdentifierOfWorld(world) : 0;
    qzAssert(id, "\"Incorrect world\" && 0");
    return id;
}

int dotGrFillObjectIdentifiers(dotGrRecord_t& head, const drObject_c& object) {
    // The identifiers are filled in only when the view is known, but the answer is 1 either way,
    // so that operations can return it as their success.
    if (const int view = dotGrWorldToViewId(object.GetViewId())) {
        head.drawing.id = dotGrLibrary().GetActiveDrawingId();
        head.object.id = object.GetId();
        head.view.id = view;
    }
    return 1;
}

bool dotGrHideObject(int id, int world, int request) {
    const int type = dotGrLibrary().GetObjectType(id);
    // Type 0 means there is no such object. The world is merely checked; the selection below
    // doesn't carry it.
    if (!type || world < dotGrSheetWorld) return false;
    const drSelection_t selected{{id, 0, type}};
    switch (request) {
        case 0: return false;
        case 1: return dotGrLibrary().HideInView(selected);
        case 2: return dotGrLibrary().ShowInView(selected);
        case 3: return dotGrLibrary().HideInDrawing(selected);
        case 4: return dotGrLibrary().ShowInDrawing(selected);
        default: return qzAssert(false, "!\"dotGrHideObject unexpected value.\"");
    }
}

// An object that is hidden in both ways is told as 2, hidden in the view. The request is told as
// 0, so a record that is sent back unchanged leaves the visibility alone.
dotGrVisibility_t dotGrReadVisibility(const drObject_c& object) { return {0, object.IsHidden(2) ? 2 : object.IsHidden(3) ? 1 : 0}; }

bool dotGrCheckSmallCode(bool allowZero, int code, int32_t& out) {
    // The negated flag serves as the lower bound: 0 when zero is allowed, else 1. A code of 9
    // gives 1 in out and false.
    const bool isSound = code >= !allowZero && code <= 7;
    out = isSound ? code : 1;
    return isSound;
}

bool dotGrTakeSmallCode(bool allowZero, int given, int32_t& stored) {
    // Codes above 7 are told as 1, so a 1 that comes back for one of them means unchanged. With 12
    // stored, a given 1 leaves 12, while a given 3 stores 3.
    const bool isAsTold = given == 1 && stored > 7;
    return isAsTold || dotGrCheckSmallCode(allowZero, given, stored);
}

uint32_t dotGrExportGetDotType(dotGrRecord_t* head) {
    const auto tell = [](dotGrRecord_t& record) {
        const int id = record.object.id;
        // No scope is opened here: the identifier is looked up in the drawing that is current at
        // the time of the call.
        record.dotType = GetDotTypeOfObject(id, dotGrLibrary().GetObjectType(id));
        return 1;
    };
    return uint32_t(dotServe(tell, head));
}

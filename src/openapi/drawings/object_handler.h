#pragma once

// The frame of the programming interface of drawings. "openapi/model/record.h" tells what holds for records here, too.
//
// Each kind of drawing objects has one export, whose record tells what is wanted: delete, insert, modify or select. To add one
// 1. Declare its record; it begins with the head. Write every gap of the layout as a field, and assert the size.
//        struct dotGrThing_t {
//            dotGrRecord_t head;
//            dotGrVisibility_t visibility;
//            Vector_c start, end;
//        };
//        static_assert(sizeof(dotGrThing_t) == 296);
// 2. Write the operations on its record: true when done. The record's drawing is the current one meanwhile, opened if need be, and the
//    current coordinate system is the global one. Look the object up by head.object.id, and fill the head with dotGrFillObjectIdentifiers.
//    A failure with a code of its own stores it in head.result.
// 3. Export it. An operation that is left out makes its request an illegal one.
//        VG_EXPORT uint32_t dotGrExportThingHandler(dotGrThing_t* thing) {
//            return dotGrServe(thing, {.remove = dotGrDelete, .insert = insert, .modify = modify, .select = select});
//        }
// 4. Lists that are longer than a record: set .hasLists, and take and give them by "openapi/drawings/client_lists.h".
//
// The frame commits, so that one call is one step to undo, and saves a drawing that it had to open. Locked drawings are only read.

#include <functional>
#include <type_traits>

#include "openapi/model/object_records.h"
#include "plana/drawings.h"

enum dotGrRequest_e : int32_t { DOT_GR_DELETE = 0, DOT_GR_INSERT = 1, DOT_GR_MODIFY = 2, DOT_GR_SELECT = 3 };
enum dotGrResult_e : int32_t {
    DOT_GR_DONE = 0,
    DOT_GR_FAILED = 1,
    DOT_GR_ILLEGAL = 2,
    DOT_GR_UNSUPPORTED = 500,
    DOT_GR_REFUSED_ATTRIBUTES = 2000,
};

struct dotGrRecord_t {  // the head of all drawing objects
    dotIdentifier_t object, drawing;
    dotIdentifier_t view;  // by its identifier; -55 the sheet
    int32_t dotType;       // see "openapi/drawings/type_conversions.h"
    int32_t query;         // dotGrRequest_e, or one more of the kind
    int32_t result;        // dotGrResult_e
    dotClientId_t client;
    int32_t isUncommitted;  // the caller will commit later
};
static_assert(sizeof(dotGrRecord_t) == 240);

struct dotGrVisibility_t {
    int32_t request;  // 0 leave it, 1 hide and 2 show in the view, 3 hide and 4 show in the drawing
    int32_t state;    // told: 0 visible, 1 hidden in the drawing, 2 hidden in the view
};

inline drawings::Drawings_i& dotGrLibrary() { return *drawings::Drawings_i::Get(); }

// --- The frame ---------------------------------------------------------------------------------------------

enum dotGrAnswer_e {          // what the export answers
    DOT_GR_ANSWERS_SUCCESS,   // 1 done, 0 not; 0 for a null record
    DOT_GR_ANSWERS_RESULT,    // as the record; 1 for a null record
    DOT_GR_ANSWERS_RESULT_0,  // as the record; 0 for a null record
    DOT_GR_ANSWERS_FAILURE,   // 0 done, 1 not; 1 for a null record
};

struct dotGrRules_t {
    dotGrAnswer_e answer = DOT_GR_ANSWERS_SUCCESS;
    bool hasLists = false;                            // those of the record's client are current meanwhile
    const char* illegal = "!\"Illegal QueryType.\"";  // the assertion
    bool marksQuery = false;                          // an illegal request becomes 2, with result 1; else the result becomes 2
};

template <class Record>
struct dotGrOperations_t {
    using Operation_t = bool (*)(Record&);
    Operation_t remove = nullptr, insert = nullptr, modify = nullptr, select = nullptr;
    Operation_t further = nullptr;  // one more reading request of the kind
    int furtherQuery = 0;
    dotGrRules_t rules = {};

    Operation_t Find(int query) const {
        switch (query) {
            case DOT_GR_DELETE: return remove;
            case DOT_GR_INSERT: return insert;
            case DOT_GR_MODIFY: return modify;
            case DOT_GR_SELECT: return select;
            default: return query == furtherQuery ? further : nullptr;
        }
    }
};

void dotTellRecord(std::string& out, const dotGrRecord_t&);  // for the log, what the record asks for

// `call` is the name of the export, for the log. No operation: an illegal request
uint32_t dotGrServeRecord(dotGrRecord_t*, const dotGrRules_t&, const std::function<bool()>& operation, const char* call);

template <class Record>
uint32_t dotGrServe(Record* record, const std::type_identity_t<dotGrOperations_t<Record>>& operations,
                    const char* call = __builtin_FUNCTION()) {
    if (!record) return dotGrServeRecord(nullptr, operations.rules, nullptr, call);
    const auto operation = operations.Find(record->head.query);
    const auto run = [=] {
        const bool isDone = operation(*record);
        if (!isDone) dotSuspectNumbers(record, sizeof *record);
        return isDone;
    };
    return dotGrServeRecord(&record->head, operations.rules, operation ? run : std::function<bool()>(), call);
}

// A drawing is the current one while this lives, and the global coordinate system as well; then everything is as before. A drawing that is
// not open is opened in the background, and saved when it was changed.
class dotGrExportScope_c {
public:
    explicit dotGrExportScope_c(const dotGrRecord_t&);
    explicit dotGrExportScope_c(int drawing);  // commits nothing
    ~dotGrExportScope_c();
    dotGrExportScope_c(const dotGrExportScope_c&) = delete;
    dotGrExportScope_c& operator=(const dotGrExportScope_c&) = delete;
    explicit operator bool() const { return isReady; }  // false: there is no such drawing, nothing must be done
    void SetModified() { isModified = true; }
    bool Leave();  // earlier than the end; false: the drawing could not be saved

private:
    void Enter(int drawing, int view);
    geoTransformation_t system;
    bool isReady = false, isHere = false, isModified = false, commits = false, isLeft = false;
};

bool dotGrIsOpenDrawing();   // the current drawing is the one before the user, not one that a scope has opened
void dotGrUnselect(int id);  // in the open drawing: numbers of another one mean other objects there
bool dotGrCommitDrawing();   // of the current drawing: its changes are one step to undo. true

// For exports that answer a code, 0 when done: 1 for a null record and for what could not be finished.
template <class Operation, class Record>
uint32_t dotGrServeCode(Operation operation, Record* record, const char* call = __builtin_FUNCTION()) {
    uint32_t code = DOT_GR_FAILED;
    const auto serve = [&](Record& r) {
        code = uint32_t(operation(r));
        return code == DOT_GR_DONE;
    };
    dotServe({serve, call}, record);
    return code;
}

// --- For operations ----------------------------------------------------------------------------------------

bool DeleteDrawingObject(dotGrRecord_t&);  // the user doesn't have it selected any more
template <class Record>
bool dotGrDelete(Record& record) {
    return DeleteDrawingObject(record.head);
}

template <class T>
std::unique_ptr<T> dotGrFind(const dotGrRecord_t& head) {  // the record's object; none when it is of another class
    std::unique_ptr<drObject_c> object = head.object.id > 0 ? dotGrLibrary().GetObjectById(head.object.id) : nullptr;
    auto* const found = dynamic_cast<T*>(object.get());
    if (found) object.release();
    return std::unique_ptr<T>(found);
}

constexpr int dotGrSheet = -55, dotGrSheetWorld = 10;  // the sheet as a view: for .NET code, and in the library
int dotGrViewIdToWorld(int viewId);                    // 0: no such view
int dotGrWorldToViewId(int world);

int dotGrFillObjectIdentifiers(dotGrRecord_t&, const drObject_c&);  // drawing, view and the object itself. 1
bool dotGrHideObject(int id, int world, int request);               // by a request for its visibility; false: nothing was done
dotGrVisibility_t dotGrReadVisibility(const drObject_c&);

// Line types and other small codes: 1 to 7, else 1 and false.
bool dotGrCheckSmallCode(bool allowZero, int code, int32_t& out);
bool dotGrTakeSmallCode(bool allowZero, int given, int32_t& stored);  // a line type of the office, which is told as 1, stays then

VG_EXPORT uint32_t dotGrExportGetDotType(dotGrRecord_t*);

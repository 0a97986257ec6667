/*
 * Holds the lists that .NET code and the drawing operations exchange, one set for each client id,
 * and moves them in pieces. Sent pieces gather in a buffer, and the finished list goes onto a
 * stack, from which an operation pops it; lists that an operation pushes are fetched in pieces the
 * same way. A dotGrClientScope_c must be alive around this, since it binds the client whose lists
 * push and pop work on. Points are apart: a client has one list of them, not a stack.
 */
#include "openapi/drawings/client_lists.h"

#include <map>
#include <utility>

#include "openapi/drawings/object_handler.h"

namespace {

// --- Storage -----------------------------------------------------------------------------------------------

struct Storage_s {
    std::map<dotClientId_t, dotGrFoundObjects_t> enumerations;
    std::map<dotClientId_t, dotGrClientLists> lists;
    std::map<dotClientId_t, std::shared_ptr<dotGrPluginInput_c>> inputs;
};
Storage_s& storage() {
    static Storage_s storage;
    return storage;
}

// Points into the map of lists, whose entries stay in place while others are added; null while no
// client is bound. It must be reset when its entry is erased.
dotGrClientLists* bound = nullptr;
dotClientId_t boundClient{};

void bind(const dotClientId_t& id) { bound = &dotGrClientData().GetDataBuffer(boundClient = id); }

template <class T>
bool pop(dotGrStack_t<T> dotGrClientLists::*which, std::vector<T>& out, const char* problem) {
    // A missing client raises the assertion; an empty stack is an ordinary false. In both cases
    // out stays as it was.
    if (!qzAssert(bound, problem)) return false;
    std::vector<std::vector<T>>& lists = (bound->*which).lists;
    if (lists.empty()) return false;
    // The newest list comes first: after A and then B were sent, an operation pops B and then A.
    out = std::move(lists.back());
    lists.pop_back();
    return true;
}

template <class T>
void push(dotGrStack_t<T> dotGrClientLists::*which, std::vector<T> list, const char* problem) {
    if (qzAssert(bound, problem)) (bound->*which).lists.push_back(std::move(list));
}

// --- Pieces ------------------------------------------------------------------------------------------------

void copyValue(int32_t from, int32_t& to) { to = from; }
void copyValue(double from, double& to) { to = from; }
void copyValue(const char (&from)[1024], std::string& to) { to = dotRead(from); }
void copyValue(const std::string& from, char (&to)[1024]) { dotWrite(to, from); }

// As a default argument, __builtin_FUNCTION gives the name of the calling function, so dotServe
// gets that of the exported handler.
template <class Record, class T>
uint32_t send(Record* record, dotGrStack_t<T> dotGrClientLists::*which, const char* call = __builtin_FUNCTION()) {
    const auto append = [which](Record& piece) {
        const dotGrClientScope_c client(piece.client);
        dotGrStack_t<T>& stack = bound->*which;
        if (piece.offset == 0) stack.buffer.clear();
        // Counted in 64 bits, so a large offset and count can't overflow before they are checked.
        const int64_t end = int64_t(piece.offset) + piece.count;
        // A piece must go on exactly where the buffer ends: with 3 values there, offset 3 can be
        // taken and 4 is refused. A piece without values passes only if it completes the list, as
        // when offset, count and total are all 0 for an empty one.
        if (piece.offset != int64_t(stack.buffer.size()) || piece.count < 0 || piece.count > int(std::size(piece.values)) ||
            end > piece.total || (piece.count == 0 && end < piece.total)) {
            stack.buffer.clear();
            return 0;
        }
        for (const auto& value : dotPart(piece.values, piece.count)) copyValue(value, stack.buffer.emplace_back());
        // With a total of 5, pieces of 3 and 2 reach the end at 5; only then can an operation pop
        // the list.
        if (end == piece.total) stack.lists.push_back(std::exchange(stack.buffer, {}));
        return 1;
    };
    return uint32_t(dotServe({append, call}, record));
}

template <class Record, class T>
uint32_t fetch(Record* record, dotGrStack_t<T> dotGrClientLists::*which, const char* call = __builtin_FUNCTION()) {
    const auto deliver = [which](Record& piece) {
        const dotGrClientScope_c client(piece.client);
        dotGrStack_t<T>& stack = bound->*which;
        if (piece.offset == 0) {
            // The list leaves the stack with its first piece, and the rest waits in the buffer for
            // the next calls.
            if (!stack.lists.empty()) {
                stack.buffer = std::move(stack.lists.back());
                stack.lists.pop_back();
            }
            piece.total = int(stack.buffer.size());
        }
        const int size = int(stack.buffer.size()), from = std::clamp(piece.offset, 0, size);
        piece.count = std::min<int>(size - from, std::size(piece.values));
        for (int i = 0; i < piece.count; ++i) copyValue(stack.buffer[size_t(from + i)], piece.values[i]);
        piece.offset = from + piece.count;
        if (piece.offset == size) stack.buffer.clear();
        return 1;
    };
    return uint32_t(dotServe({deliver, call}, record));
}

int sendPoints(dotGrPointList_t& piece) {
    const dotGrClientScope_c client(piece.client);
    std::vector<Vector_c>& points = bound->points;
    if (piece.offset == 0) points.clear();
    const auto sent = dotPart(piece.values, piece.count);
    // No total is checked for points, so each accepted piece is at once part of the list. The
    // number check takes them as a run of x, y, z: 2 points are 6 numbers. A refusal empties the
    // list, and the sender must begin again at 0.
    if (piece.offset != int64_t(points.size()) || int(sent.size()) != piece.count ||
        !dotAreNumbers({&piece.values[0].x, sent.size() * 3})) {
        points.clear();
        return 0;
    }
    points.insert(points.end(), sent.begin(), sent.end());
    return 1;
}

int fetchPoints(dotGrPointList_t& piece) {
    constexpr int size = int(std::size(dotGrPointList_t{}.values));
    const dotGrClientScope_c client(piece.client);
    std::vector<Vector_c>& points = bound->points;
    if (piece.offset == 0) piece.total = int(points.size());
    const int from = std::clamp<int>(piece.offset, 0, int(points.size()));
    piece.count = std::min(int(points.size()) - from, size);
    std::copy_n(points.begin() + from, piece.count, piece.values);
    // Goes on by a full piece even if fewer points were copied, unlike fetch, so at the end it may
    // lie beyond total; count tells how many were copied.
    piece.offset = from + size;
    if (piece.offset >= int(points.size())) points.clear();
    return 1;
}

// Takes one element a call, with its index: 0, 1 and then 1000 push a list of two, while -1 alone
// pushes an empty one. As 1000 is the end mark, a list holds at most 1000 elements.
int sendMarkElement(dotGrMarkElementList_t& piece) {
    constexpr int end = 1000, none = -1;
    const dotGrClientScope_c client(piece.client);
    dotGrStack_t<dotGrMarkElement_t>& stack = bound->markElements;
    if (piece.index == 0 || piece.index == none) stack.buffer.clear();
    if (piece.index == end || piece.index == none)
        stack.lists.push_back(std::exchange(stack.buffer, {}));
    else if (piece.index == int(stack.buffer.size()))
        stack.buffer.push_back(piece.element);
    else {
        stack.buffer.clear();
        return 0;
    }
    return 1;
}

// Returns how many were left, the one delivered included: a list of two gives 2, 1 and then 0.
// That last call delivers nothing and clears the buffer.
int fetchMarkElement(dotGrMarkElementList_t& piece) {
    const dotGrClientScope_c client(piece.client);
    dotGrStack_t<dotGrMarkElement_t>& stack = bound->markElements;
    if (piece.index == 0 && !stack.lists.empty()) {
        stack.buffer = std::move(stack.lists.back());
        stack.lists.pop_back();
    }
    const int size = int(stack.buffer.size()), at = std::clamp(piece.index, 0, size);
    if (at < size)
        piece.element = stack.buffer[size_t(at)];
    else
        stack.buffer.clear();
    piece.index = at + 1;
    return size - at;
}

}  // namespace

// --- The storage -------------------------------------------------------------------------------------------

DrawingClientDataStorage_c& dotGrClientData() {
    static DrawingClientDataStorage_c data;
    return data;
}

// Looking up with [] makes an empty entry for a new client; the Has functions ask without making
// one.
dotGrFoundObjects_t& DrawingClientDataStorage_c::GetEnumeratorStorage(const dotClientId_t& id) { return storage().enumerations[id]; }
bool DrawingClientDataStorage_c::RemoveEnumeratorStorage(const dotClientId_t& id) { return storage().enumerations.erase(id) > 0; }
dotGrClientLists& DrawingClientDataStorage_c::GetDataBuffer(const dotClientId_t& id) { return storage().lists[id]; }
bool DrawingClientDataStorage_c::HasDataBuffer(const dotClientId_t& id) { return storage().lists.contains(id); }

bool DrawingClientDataStorage_c::RemoveDataBuffer(const dotClientId_t& id) {
    // Reset before the entry goes, or bound would point at freed memory.
    if (bound && boundClient == id) bound = nullptr;
    return storage().lists.erase(id) > 0;
}

bool DrawingClientDataStorage_c::SetPluginInputs(const dotClientId_t& id, std::shared_ptr<dotGrPluginInput_c> inputs) {
    storage().inputs[id] = std::move(inputs);
    return true;
}

bool DrawingClientDataStorage_c::HasPluginInputs(const dotClientId_t& id) { return storage().inputs.contains(id); }

std::shared_ptr<dotGrPluginInput_c> DrawingClientDataStorage_c::GetPluginInputs(const dotClientId_t& id) {
    const auto found = storage().inputs.find(id);
    const bool isThere = found != storage().inputs.end();
    qzAssert(isThere, "pPluginInputs && \"pPluginInputs was not valid, please call HasPluginInputs first.\"");
    return isThere ? found->second : nullptr;
}

bool DrawingClientDataStorage_c::RemovePluginInputs(const dotClientId_t& id) { return storage().inputs.erase(id) > 0; }

dotGrClientScope_c::dotGrClientScope_c(const dotClientId_t& id) : before(bound ? std::optional(boundClient) : std::nullopt) { bind(id); }

dotGrClientScope_c::~dotGrClientScope_c() {
    // Must come before the former client is bound, while boundClient still names this one. bound
    // is null here if the entry was removed within the scope.
    if (bound && bound->IsEmpty()) dotGrClientData().RemoveDataBuffer(boundClient);
    bound = nullptr;
    // Looks the lists up again, since a nested scope for the same client may have erased their
    // entry.
    if (before) bind(*before);
}

// --- For operations ----------------------------------------------------------------------------------------

bool dotGrPopIntList(std::vector<int32_t>& out) {
    return pop(&dotGrClientLists::ints, out, "s_pIntListLIFOStack && \" is null or contains nothing to POP.\"");
}

bool dotGrPopDoubleList(std::vector<double>& out) {
    return pop(&dotGrClientLists::doubles, out, "s_pDoubleListLIFOStack && \" is null or contains nothing to POP.\"");
}

bool dotGrPopStringList(std::vector<std::string>& out) {
    return pop(&dotGrClientLists::strings, out, "s_pStringListLIFOStack && \" is null or contains nothing to POP.\"");
}

bool dotGrPopMarkElementList(std::vector<dotGrMarkElement_t>& out) {
    return pop(&dotGrClientLists::markElements, out, "s_pMarkElementListLIFOStack && \" is null or contains nothing to POP.\"");
}

void dotGrPushIntList(std::vector<int32_t> list) { push(&dotGrClientLists::ints, std::move(list), "s_pIntListLIFOStack && \" is null.\""); }

void dotGrPushDoubleList(std::vector<double> list) {
    push(&dotGrClientLists::doubles, std::move(list), "s_pDoubleListLIFOStack && \" is null.\"");
}

void dotGrPushStringList(std::vector<std::string> list) {
    push(&dotGrClientLists::strings, std::move(list), "s_pStringListLIFOStack && \" is null.\"");
}

void dotGrPushMarkElementList(std::vector<dotGrMarkElement_t> list) {
    push(&dotGrClientLists::markElements, std::move(list), "s_pMarkElementListLIFOStack && \" is null.\"");
}

std::vector<Vector_c> dotGrGetPointList() {
    // Gives a copy: unlike the lists that are popped, the points stay for another reading.
    return qzAssert(bound, "s_apListOfPoints && \" is null.\"") ? bound->points : std::vector<Vector_c>();
}

bool dotGrSetPointList(std::vector<Vector_c> points) {
    if (!bound) {
        qzAssert(points.empty(), "!(s_apListOfPoints == nullptr && aListOfPoints.GetCount() > 0)");
        return false;
    }
    bound->points = std::move(points);
    return true;
}

bool dotGrSetPointListFromObject(int id) {
    if (!qzAssert(bound, "s_apListOfPoints && \" is null.\"")) return false;
    // Cleared first, so a failed reading leaves no points of an earlier object.
    bound->points.clear();
    drGraphic_s graphic;
    if (!dotGrLibrary().ReadRecord(id, graphic)) return false;
    for (const drVertex_s& vertex : graphic.points) bound->points.push_back(vertex.point);
    return !bound->points.empty();
}

// --- The exports -------------------------------------------------------------------------------------------

uint32_t dotGrExportIntListHandler(dotGrIntList_t* list) { return send(list, &dotGrClientLists::ints); }
uint32_t dotGrExportDoubleListHandler(dotGrDoubleList_t* list) { return send(list, &dotGrClientLists::doubles); }
uint32_t dotGrExportStringListHandler(dotGrStringList_t* list) { return send(list, &dotGrClientLists::strings); }
uint32_t dotGrExportPointListHandler(dotGrPointList_t* list) { return uint32_t(dotServe(sendPoints, list)); }
// Negated, unlike the other handlers: a result of 1 for an accepted element goes out as 0.
uint32_t dotGrExportMarkElementListHandler(dotGrMarkElementList_t* list) { return !dotServe(sendMarkElement, list); }
uint32_t dotGrImportIntListHandler(dotGrIntList_t* list) { return fetch(list, &dotGrClientLists::ints); }
uint32_t dotGrImportDoubleListHandler(dotGrDoubleList_t* list) { return fetch(list, &dotGrClientLists::doubles); }
uint32_t dotGrImportStringListHandler(dotGrStringList_t* list) { return fetch(list, &dotGrClientLists::strings); }
uint32_t dotGrImportPointListHandler(dotGrPointList_t* list) { return uint32_t(dotServe(fetchPoints, list)); }
uint32_t dotGrImportMarkElementListHandler(dotGrMarkElementList_t* list) { return uint32_t(dotServe(fetchMarkElement, list)); }

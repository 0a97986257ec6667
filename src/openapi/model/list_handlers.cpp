/*
 * Carries lists of numbers, points and texts between .NET clients and the model code, in pieces.
 * Each client id has its own set of lists in clients; push functions append to it, pull functions
 * hand it out and clear it at the end. While a client is entered, current points to its lists for
 * dotGetCurrentInts and dotSetCurrentInts. An entry with nothing left in it is dropped on leaving.
 */
#include "openapi/model/list_handlers.h"

#include <map>
#include <utility>

namespace {

// Elements of a std::map stay in place when others come or go; current and Client_c::lists rely on
// that.
std::map<dotClientId_t, dotClientLists_t> clients;
dotClientLists_t* current = nullptr;

class Client_c {  // current while it lives
public:
    explicit Client_c(const dotClientId_t& id) : id(id), lists(dotEnterClient(id)) {}
    ~Client_c() { dotLeaveClient(id); }
    // A copy would leave the client a second time.
    Client_c(const Client_c&) = delete;
    Client_c& operator=(const Client_c&) = delete;
    dotClientLists_t* operator->() const { return &lists; }

private:
    const dotClientId_t id;
    dotClientLists_t& lists;
};

// As a default argument, __builtin_FUNCTION() gives the name of the caller, so dotServe gets that
// of the export.
template <class Record, class T>
int push(Record* record, std::vector<T> dotClientLists_t::*which, const char* call = __builtin_FUNCTION()) {
    const auto append = [which](Record& chunk) {
        const Client_c client(chunk.client);
        std::vector<T>& list = client.operator->()->*which;
        // Position 0 starts a new list. Any other position is not used as an offset: the values
        // just go to the end.
        if (chunk.position == 0) list.clear();
        const auto values = dotPart(chunk.values, chunk.count);
        list.insert(list.end(), values.begin(), values.end());
        return 1;
    };
    return dotServe({append, call}, record);
}

template <class Record, class T>
int pull(Record* record, std::vector<T> dotClientLists_t::*which, const char* call = __builtin_FUNCTION()) {
    const auto deliver = [which](Record& chunk) {
        const Client_c client(chunk.client);
        std::vector<T>& list = client.operator->()->*which;
        const int size = int(list.size()), from = std::clamp(chunk.position, 0, size);
        // Only the first piece tells the total. With 250 values and room for 100, position becomes
        // 100, 200 and 250, and the last piece clears the list.
        if (chunk.position == 0) chunk.total = size;
        chunk.count = std::min<int>(size - from, std::size(chunk.values));
        std::copy_n(list.begin() + from, chunk.count, chunk.values);
        chunk.position = from + chunk.count;
        if (chunk.position == size) list.clear();
        return 1;
    };
    return dotServe({deliver, call}, record);
}

int pushText(dotStringList_t& record) {
    const Client_c client(record.client);
    if (record.position == 0) client->texts.clear();
    client->texts.push_back(dotRead(record.text));
    return 1;
}

int pullText(dotStringList_t& record) {
    const Client_c client(record.client);
    const int size = int(client->texts.size()), at = std::clamp(record.position, 0, size);
    if (at < size)
        dotWrite(record.text, client->texts[at]);
    else
        client->texts.clear();
    record.position = at + 1;
    // Counts the text just written too: three texts give 3, 2, 1, and the next call gives 0 and
    // clears them.
    return size - at;
}

template <class T>
std::vector<T> take(const dotClientId_t& id, std::vector<T> dotClientLists_t::*which) {
    const auto found = clients.find(id);
    if (found == clients.end()) return {};
    std::vector<T> list = std::move(found->second.*which);
    if (current == &found->second) current = nullptr;
    // The whole entry goes, so taking the ints also drops the client's other lists. current is
    // reset before, or it would point to freed memory.
    clients.erase(found);
    return list;
}

}  // namespace

int dotExportIntListHandler(dotIntList_t* list) { return push(list, &dotClientLists_t::ints); }
int dotExportDoubleListHandler(dotDoubleList_t* list) { return push(list, &dotClientLists_t::doubles); }
int dotExportPointListHandler(dotPointList_t* list) { return push(list, &dotClientLists_t::points); }
int dotExportStringListHandler(dotStringList_t* list) { return dotServe(pushText, list); }
int dotImportIntListHandler(dotIntList_t* list) { return pull(list, &dotClientLists_t::ints); }
int dotImportDoubleListHandler(dotDoubleList_t* list) { return pull(list, &dotClientLists_t::doubles); }
int dotImportPointListHandler(dotPointList_t* list) { return pull(list, &dotClientLists_t::points); }
int dotImportStringListHandler(dotStringList_t* list) { return dotServe(pullText, list); }

dotClientLists_t& dotEnterClient(const dotClientId_t& id) { return *(current = &clients[id]); }

void dotLeaveClient(const dotClientId_t& id) {
    // An earlier client is not restored, so clients can't be entered within one another.
    current = nullptr;
    if (const auto found = clients.find(id); found != clients.end() && found->second.IsEmpty()) clients.erase(found);
}

std::vector<int32_t> dotGetCurrentInts() { return qzAssert(current, "s_apIntList") ? current->ints : std::vector<int32_t>(); }

bool dotSetCurrentInts(std::vector<int32_t> ints) {
    if (!current) {
        // Without a current client an empty list passes the assertion, but the result is still
        // false.
        qzAssert(ints.empty(), "!(s_apIntList == nullptr && aListOfInts.GetCount() > 0)");
        return false;
    }
    current->ints = std::move(ints);
    return true;
}

std::vector<int32_t> dotTakeClientInts(const dotClientId_t& id) { return take(id, &dotClientLists_t::ints); }
std::vector<Vector_c> dotTakeClientPoints(const dotClientId_t& id) { return take(id, &dotClientLists_t::points); }
// The temporary Client_c lives to the end of the statement, so leaving sees the new list and drops
// the entry if that is empty.
void dotPutClientInts(const dotClientId_t& id, std::vector<int32_t> ints) { Client_c(id)->ints = std::move(ints); }
void dotPutClientPoints(const dotClientId_t& id, std::vector<Vector_c> points) { Client_c(id)->points = std::move(points); }
bool dotHasClient(const dotClientId_t& id) { return clients.contains(id); }

/*
 * Keeps trees of definitions and of nodes for .NET code. A record names its operation, and serve
 * or serveChildren sends it to the matching function. A node below a node is linked by the parent
 * in its own record, while other children stand in the objects list of their parent; childrenOf
 * puts both together, and addChildren and removeChild decide between them for each id. New objects
 * are inserted first and linked afterwards, since links need their id.
 */
#include "openapi/model/hierarchy_exports.h"

#include "corpa/objects/co_objects.h"
#include "corpa/store/store.h"

namespace {

// Attributes that hold the two texts and the flag of a definition. storeValues writes and
// selectDefinition reads them, so under another name the values already stored would no longer be
// found.
constexpr const char *firstText = "__net_text", *secondText = "__net_text2", *flagName = "__net_flag";

// The same class handles definitions and nodes, so the type is tested before Select.
bool open(int id, int type, coHierarchicObject_c& node) { return models().dbGetObjectType(id) == type && node.Select(id); }

// The callers use the result without a test for null, so the id must be that of a definition or
// node.
const db_hierarchic_s* recordOf(int id) { return model::store::Db().Get<db_hierarchic_s>(id); }

// --- Fathers and children ----------------------------------------------------------------------------------

bool setFather(coHierarchicObject_c& node, int father) {  // 0 none
    // A definition goes only below a definition, a node only below a node.
    if (father && models().dbGetObjectType(father) != node.GetType()) return false;
    // Climbs from the new father to the root and refuses if it meets the node itself, which would
    // close a circle: with B below A, putting A below B finds A at the second step. The limit
    // allows at most 99 levels above, and also ends the climb if stored fathers already form a
    // circle.
    for (int above = father, levels = 0; above; above = recordOf(above)->parent)
        if (above == node.GetId() || ++levels == 100) return false;
    node.Record().parent = father;
    return node.Modify();
}

// 0 takes the definition away; any other id must be that of a definition.
bool setDefinition(coHierarchicObject_c& node, int definition) {
    if (definition && models().dbGetObjectType(definition) != DB_HIERARCHIC_DEFINITION) return false;
    node.Record().definition = definition;
    return node.Modify();
}

bool isBelow(int id, int parent) {  // as a node
    return models().dbGetObjectType(parent) == DB_HIERARCHIC_OBJECT && models().dbGetObjectType(id) == DB_HIERARCHIC_OBJECT &&
           recordOf(id)->parent == parent;
}

Ids_t childrenOf(int parent) {
    Ids_t children = recordOf(parent)->objects;
    // A node can also refer to an id as its definition, which doesn't make it a child. isBelow
    // keeps only those whose parent it is.
    for (const int id : model::store::Db().Referrers(parent, DB_HIERARCHIC_OBJECT))
        if (isBelow(id, parent)) children.push_back(id);
    return children;
}

// Child nodes are stored one by one through setFather, other objects together by the Modify at the
// end. An id without an object makes the result false but doesn't stop the rest, and one already
// listed is skipped without failure. A node given to a definition goes into its list like any
// other object.
bool addChildren(int parent, std::span<const int32_t> ids) {
    coHierarchicObject_c node;
    if (!node.Select(parent)) return false;
    Ids_t& objects = node.Record().objects;
    bool isDone = true;
    for (const int id : ids) {
        coHierarchicObject_c child;
        if (node.GetType() == DB_HIERARCHIC_OBJECT && open(id, DB_HIERARCHIC_OBJECT, child))
            isDone &= setFather(child, parent);
        else if (!models().dbGetObjectType(id))
            isDone = false;
        else if (!std::ranges::count(objects, id))
            objects.push_back(id);
    }
    // Modify stands first so that it runs even if some child failed; the others are kept.
    return node.Modify() && isDone;
}

bool removeChild(int parent, int id) {
    coHierarchicObject_c node, child;
    if (isBelow(id, parent)) return child.Select(id) && setFather(child, 0);
    // erase gives the number removed, so an id that isn't listed ends with false and nothing is
    // stored.
    return node.Select(parent) && std::erase(node.Record().objects, id) && node.Modify();
}

// N comes from the array: of 3000 ids a list of 2048 gets the first 2048, and count says 2048.
template <size_t N>
void writeIds(const Ids_t& ids, int32_t& count, int32_t (&list)[N]) {
    count = int32_t(std::min(ids.size(), N));
    std::copy_n(ids.begin(), count, list);
}

template <size_t N>
Ids_t beyond(const Ids_t& ids, int count, const int32_t (&)[N]) {  // those that a full record has no room for: it doesn't tell of them
    // With 3000 ids and a full record of 2048, the last 952 are returned so that they survive the
    // change. With a count of 10 the record had room for all, and the result is empty.
    return count >= int(N) && ids.size() > N ? Ids_t(ids.begin() + N, ids.end()) : Ids_t();
}

// --- Definitions -------------------------------------------------------------------------------------------

void setValues(const dotHierarchicDefinition_t& record, db_hierarchic_s& definition) {
    dotReadInto(definition.name, record.name);
    definition.kind = record.kind;
}
void storeValues(const dotHierarchicDefinition_t& record, int id) {  // that the model itself has no use for
    models().SetAttribute(id, firstText, dotRead(record.text));
    models().SetAttribute(id, secondText, dotRead(record.text2));
    // Any positive flag is stored as 1, everything else as 0.
    models().SetAttribute(id, flagName, int32_t(record.flag > 0));
}

int createDefinition(dotHierarchicDefinition_t& record) {
    coHierarchicObject_c definition(DB_HIERARCHIC_DEFINITION);
    setValues(record, definition.Record());
    if (!definition.Insert()) return 0;
    storeValues(record, definition.GetId());
    // Filled before the links, so the record has the new object even if a link then gives 0.
    dotReadHead(definition, record.head.object);
    if (record.father > 0 && !setFather(definition, record.father)) return 0;
    return record.count <= 0 || addChildren(definition.GetId(), dotPart(record.objects, record.count));
}

int modifyDefinition(dotHierarchicDefinition_t& record) {
    const int id = record.head.object.id;
    coHierarchicObject_c definition;
    if (dotIsObjectLocked(id) || !open(id, DB_HIERARCHIC_DEFINITION, definition)) return 0;
    setValues(record, definition.Record());
    // The list starts again with only the untold rest, and addChildren appends the told ones. So a
    // count of 0 empties the list of a definition, unlike the children of a node.
    definition.Record().objects = beyond(definition.Record().objects, record.count, record.objects);
    if (!definition.Modify()) return 0;
    storeValues(record, id);
    // Must come before addChildren: it stores this handle, whose list lacks the new objects, and
    // would overwrite them if it came later.
    const bool isDone = setFather(definition, std::max(record.father, 0));
    return (record.count <= 0 || addChildren(id, dotPart(record.objects, record.count))) && isDone;
}

int selectDefinition(dotHierarchicDefinition_t& record) {
    const int id = record.head.object.id;
    coHierarchicObject_c handle;
    if (!open(id, DB_HIERARCHIC_DEFINITION, handle)) return 0;
    const db_hierarchic_s& definition = handle.Record();
    std::string text, text2;
    int flag = 0;
    models().GetAttribute(id, firstText, text);
    models().GetAttribute(id, secondText, text2);
    models().GetAttribute(id, flagName, flag);
    dotReadHead(handle, record.head.object);
    dotWrite(record.name, definition.name);
    dotWrite(record.text, text);
    dotWrite(record.text2, text2);
    record.kind = definition.kind;
    record.flag = flag;
    record.father = definition.parent;
    writeIds(definition.objects, record.count, record.objects);
    return 1;
}

// --- Nodes -------------------------------------------------------------------------------------------------

int createNode(dotHierarchicObject_t& record) {
    const dotSetObjectLabel label(record.head);
    coHierarchicObject_c node;
    dotReadInto(node.Record().name, record.name);
    if (!node.Insert()) return 0;
    dotReadHead(node, record.head.object);
    if (record.father > 0 && !setFather(node, record.father)) return 0;
    if (record.definition > 0 && !setDefinition(node, record.definition)) return 0;
    return record.count <= 0 || addChildren(node.GetId(), dotPart(record.children, record.count));
}

int modifyNode(dotHierarchicObject_t& record) {
    const int id = record.head.object.id;
    coHierarchicObject_c node;
    if (dotIsObjectLocked(id) || !open(id, DB_HIERARCHIC_OBJECT, node)) return 0;
    dotReadInto(node.Record().name, record.name);
    if (!node.Modify()) return 0;
    // A father or definition of 0 or less clears the link. Failures are gathered, so the later
    // steps still run.
    bool isDone = setFather(node, std::max(record.father, 0));
    isDone &= setDefinition(node, std::max(record.definition, 0));
    if (record.count <= 0) return isDone;
    const auto wanted = dotPart(record.children, record.count);
    // Read before anything is removed. From here on node isn't stored again, as removeChild and
    // addChildren select the parent afresh and its own list grows old.
    const Ids_t children = childrenOf(id), untold = beyond(children, record.count, record.children);
    // With children 4, 5, 6 and wanted 5, 9, this removes 4 and 6; addChildren then adds 9 and
    // leaves 5 alone.
    for (const int child : children)
        if (!std::ranges::count(wanted, child) && !std::ranges::count(untold, child)) isDone &= removeChild(id, child);
    return addChildren(id, wanted) && isDone;
}

int selectNode(dotHierarchicObject_t& record) {
    coHierarchicObject_c node;
    if (!open(record.head.object.id, DB_HIERARCHIC_OBJECT, node)) return 0;
    dotReadHead(node, record.head.object);
    dotWrite(record.name, node.Record().name);
    record.definition = node.Record().definition;
    record.father = node.Record().parent;
    writeIds(childrenOf(node.GetId()), record.count, record.children);
    return 1;
}

template <class Record>
int serve(Record& record, int (*create)(Record&), int (*modify)(Record&), int (*select)(Record&)) {
    // Encloses the whole operation, with all the separate Modify calls that its links take.
    const model::ChangeBracket bracket;
    switch (record.operation) {
        case DOT_HIERARCHIC_CREATE: return create(record);
        case DOT_HIERARCHIC_MODIFY: return modify(record);
        case DOT_HIERARCHIC_SELECT: return select(record);
        default: return 0;
    }
}
int serveDefinition(dotHierarchicDefinition_t& record) { return serve(record, createDefinition, modifyDefinition, selectDefinition); }
int serveNode(dotHierarchicObject_t& record) { return serve(record, createNode, modifyNode, selectNode); }

int serveChildren(dotHierarchicChildren_t& record) {
    const int parent = record.head.object.id, type = models().dbGetObjectType(parent);
    if (type != DB_HIERARCHIC_DEFINITION && type != DB_HIERARCHIC_OBJECT) return 0;
    const auto ids = dotPart(record.children, record.count);
    // Adding nothing counts as a failure.
    if (record.operation == 0) return !ids.empty() && addChildren(parent, ids);
    if (record.operation == 2) {
        writeIds(childrenOf(parent), record.count, record.children);
        return 1;
    }
    // For an unknown operation isDone is false from the start, so nothing is removed. Otherwise
    // the first failure ends the removal: of 4, 5, 6 with 5 no child, 4 is removed and 6 stays.
    bool isDone = record.operation == 3;
    for (const int id : ids) isDone = isDone && removeChild(parent, id);
    return isDone;
}

}  // namespace

int dotExportHierarchicDefinition(dotHierarchicDefinition_t* definition) { return dotServeModel(serveDefinition, definition); }
int dotExportHierarchicObject(dotHierarchicObject_t* node) { return dotServeModel(serveNode, node); }
int dotExportHierarchicObjectChildrenOperation(dotHierarchicChildren_t* children) { return dotServeModel(serveChildren, children); }

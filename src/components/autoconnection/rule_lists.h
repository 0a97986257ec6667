#pragma once

// Making, copying, ordering and freeing the linked records of the rule trees. A list is the pointer to its first record, which owns the
// rest.

#include <string>
#include <utility>

#include "corpa/records/rule_trees.h"

enum autoJointKind_e { autoJointConnections = 1, autoJointDefaults };
enum autoJointPlace_e { autoJointBefore = 1, autoJointAtEnd = 4 };
constexpr double autoJointUndefined = -2147483648.0;

// --- The vocabulary

const char* autoJointFramingLabel(int framing);              // label keys
const char* autoJointPropertyLabel(int kind, int property);  // null outside the vocabulary
autoJointRule_t autoJointRuleTemplate(int kind, int property);
int autoJointUnitKind(int valueType);
std::string autoJointValueText(double value, int valueType);

// --- New records. What is copied is copied with all that it holds, but without its siblings.

autoJointRoot_t* autoJointNewRoot(const std::string& name, int kind);  // of connections: with its six branches
// Without files to copy it gets the component's standard file.
autoJointNode_t* autoJointNewNode(const std::string& name, int kind, int component, const autoJointParameter_t* files = nullptr);
autoJointParameter_t* autoJointNewFile(const std::string& file);
void autoJointAppendRule(autoJointRule_t*& list, const autoJointRule_t&);

autoJointNode_t* autoJointCopy(const autoJointNode_t&);
autoJointRoot_t* autoJointCopy(const autoJointRoot_t&);
autoJointRoot_t* autoJointCopyList(const autoJointRoot_t*);

void autoJointClearRows(autoJointNode_t* list);
void autoJointClearRows(autoJointRoot_t* list);

void autoJointFree(autoJointRule_t*& list);
void autoJointFree(autoJointParameter_t*& list);
void autoJointFree(autoJointNode_t*& list);
void autoJointFree(autoJointRoot_t*& list);

// --- Order. False: nothing has changed.

template <class Record>
bool autoJointInsert(Record*& list, Record* position, Record* added, autoJointPlace_e place) {  // no position: the head
    if (!added) return false;
    Record *next = position ? position : list, *previous = next ? next->previous : nullptr;
    while (place == autoJointAtEnd && next) previous = std::exchange(next, next->next);
    added->previous = previous;
    added->next = next;
    (previous ? previous->next : list) = added;
    if (next) next->previous = added;
    return true;
}

template <class Record>
bool autoJointDelete(Record*& list, Record* record) {  // a root or a node
    if (!record) return false;
    (record->previous ? record->previous->next : list) = record->next;
    if (record->next) record->next->previous = record->previous;
    record->next = nullptr;
    autoJointFree(record);
    return true;
}

template <class Record>
bool autoJointMove(Record*& list, Record* record, bool up) {  // a root, a node or a file
    Record** link = &list;                                    // to the first of the two that change places
    while (*link && (up ? (*link)->next : *link) != record) link = &(*link)->next;
    if (!*link || !(*link)->next) return false;
    Record *first = *link, *second = first->next;
    first->next = second->next;
    second->next = first;
    *link = second;
    if constexpr (requires { first->previous; }) {
        second->previous = std::exchange(first->previous, second);
        if (first->next) first->next->previous = first;
    }
    return true;
}

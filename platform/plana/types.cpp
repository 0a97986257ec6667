/*
 * Translates stored change states into status bits and drawing kinds into the editor's own
 * numbering, with 0 for whatever has no counterpart.
 */
#include "plana/types.h"

#include "plana/database.h"

// A state gives at most one bit: CHANGE_UPDATED, CHANGE_CLONED and CHANGE_PARTS_CHECK fall to 0
// like CHANGE_NONE.
unsigned drawings::StatusOfChange(int changeState) {
    switch (changeState) {
        case CHANGE_PARTS: return STATUS_PARTS_CHANGED;
        case CHANGE_QUANTITY:
        case CHANGE_QUANTITY_DECREASED:
        case CHANGE_QUANTITY_INCREASED:
        case CHANGE_QUANTITY_DECREASED_2:
        case CHANGE_DRAWING_UPDATED: return STATUS_QUANTITY_CHANGED;
        case CHANGE_LINKED:
        case CHANGE_COPIED_VIEW: return STATUS_LINKED_CHANGED;
        case CHANGE_ALL_DELETED: return STATUS_EMPTY;
        default: return 0;
    }
}

int drawings::ToEditorType(int kind) {
    switch (kind) {
        case KIND_SINGLE_PART: return 2;
        case KIND_ASSEMBLY: return 3;
        case KIND_GENERAL: return 1;
        case KIND_MULTI: return 4;
        case KIND_CAST_UNIT: return 5;
        case KIND_CAST_UNIT_ALONE: return 6;
        default: return 0;
    }
}

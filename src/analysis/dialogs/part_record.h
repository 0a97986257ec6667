#pragma once

// The analysis properties of parts: what the dialogs of each kind of part hold, and how it gets into an analysis part and out of it.

#include <string>

#include "calvix/records.h"

struct gr_resource_t;

struct dia_analysis_part_attr_t {
#define TEXT(member, size, field) char member[size];
#define INTEGER(member, field, ...) int member;
#define REAL(member, field, ...) double member;
#define ENABLE(member, field) int member;
#include "analysis/dialogs/part_fields.inc"
#undef TEXT
#undef INTEGER
#undef REAL
#undef ENABLE
};
gr_resource_t adPartLayout();

struct adPartKind_t {
    const char *dialog, *name, *extension, *title;
    dia_analysis_part_attr_t stored, working;  // of new parts and files; what the open dialog shows
};
adPartKind_t* adPartFindByDialog(std::string_view dialog);  // null: another dialog
adPartKind_t* adPartFindByName(std::string_view name);      // "beam", "concrete_column" …
adPartKind_t* adPartKindOfPhysicalPart(int part);           // null: it can't be analysed

// How a part is classed and calculated, as one number of the menu. 0 and others unknown: false.
bool adPartClassOfTypeCode(int code, int& analysisClass, int& analysisType);
int adPartClassTypeCode(int analysisClass, int analysisType);

void adPartWriteFields(const dia_analysis_part_attr_t&, bool onlyEnabled, db_analysis_part_s&);
void adPartReadFields(const db_analysis_part_s&, dia_analysis_part_attr_t&);  // leaves the enables

bool adPartHasFields(const db_analysis_part_s&, const dia_analysis_part_attr_t&);  // writing those that are enabled would change nothing
// Enables only what the part hasn't got yet, of what is enabled. False: there is none.
bool adPartKeepChanges(const db_analysis_part_s&, dia_analysis_part_attr_t&);
void adPartEnableAll(dia_analysis_part_attr_t&);

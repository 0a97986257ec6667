#pragma once

// The representation by which all model views colour their objects. The views keep its answers (representation_cache.h), and forget them
// when another one is applied; whoever applies it redraws them.

#include <span>
#include <string>

#include "groups/representation/representation_rows.h"
#include "groups/representation_entry.h"

bool diaGetObjectRepresentation(int id, int objectClass, diaRepresentationEntry_t&);  // false: no rule is about the object

std::span<const dia_object_representation_table_t> diaGetAppliedRepresentation();
const std::string& diaGetAppliedRepresentationName();  // of the file that it came from
void diaSetAppliedRepresentation(diaRepresentationRows_t, const std::string& name);
bool diaLoadRepresentationToApplied(const std::string& path);  // false leaves the one before
bool diaApplySavedRepresentation(const char* path);            // the same, and the open dialog shows it
bool diaClearAppliedRepresentation();                          // true

// Whether objects may look different after a change of…
bool diaAppliedRepresentationUsesName(const char* attribute);
bool diaAppliedRepresentationHasFlaggedGroup();  // anything: a group has rules that count
bool diaAppliedRepresentationHasAnalysisColors();

// The dialog. But for showing it, these answer false while it is closed.
inline constexpr char diaRepresentationDialog[] = "diaObjectRepresentation";
bool diaShowObjectRepresentationDialog();
bool diaInitializeObjectRepresentationDialog();             // it goes by the name that its menu of files shows
bool diaSetObjectRepresentationParent(const char* parent);  // for "dia_view_dialog" and "ViewMenu", Modify gives that name to views
bool diaSaveRepresentationToFile(const std::string& path);
void diaLoadUsedCustomColors();
void diaSaveUsedCustomColors();  // and forgets them

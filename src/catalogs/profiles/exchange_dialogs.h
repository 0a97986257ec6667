#pragma once

// Asking where profiles go to or come from. False when the user has cancelled, or a file could not be written.

#include <string>

struct pdbProfileTreeRule_t;

bool diaExportProfileRules(const pdbProfileTreeRule_t*, bool all);  // one rule with its profiles, or all from it on: into a folder
bool diaExportOneProfile(const std::string& profile);
bool diaImportProfiles(bool folder);   // shows what they hold; the user decides about each (diaProfileConflictHandling)
void diaCloseProfileImportQuestion();  // with the editor: nobody would save what its answer changes

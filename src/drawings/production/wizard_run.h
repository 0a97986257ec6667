#pragma once

// Drawing wizards: small scripts in the attribute folders (wizard_script.h) that make drawings of the selected objects.

#include <string>

#include "corpa/records/object.h"

struct dia_auto_drawings_t;

// Each script is checked whole before it makes anything. False: it failed, and the log or the status line says so; drawings that were
// finished by then stay. interactive: who started it can be asked to number first, and the run goes on after that.
bool RunDrawingWizard(const std::string& file, dia_auto_drawings_t&, bool interactive);
// Selector "all": of all parts, and the selection is afterwards as it was. ok: false when numbers are missing and nobody can be asked.
bool RunDrawingWizardOnSelection(const std::string& selector, const std::string& file, bool& ok, bool interactive);
bool RunDrawingWizardForObjects(const Ids_t& objects, const std::string& file, bool& ok);  // {0}: all parts

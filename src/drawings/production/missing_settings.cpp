/*
 * Names of setting files that were not found are gathered in one set while a scope lives, and
 * shown together when the last scope ends. The set lists a file once, however many drawings name
 * it. A count of the living scopes lets them be nested.
 */
#include "drawings/production/missing_settings.h"

#include <set>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "fundora/log.h"
#include "plana/drawings.h"

namespace {

int scopes = 0;
std::set<std::string> missing;  // names of files

}  // namespace

std::string grMissingLayout() {
    const std::unique_ptr<drDrawing_c> drawing = drawings::Drawings_i::Get()->GetDrawing();
    const std::string name = drawing ? drawing->GetLayout().layout : std::string();
    // No drawing, no name and a single blank all count as there, so nothing is noted for them.
    const bool isThere =
        name.empty() || name == " " || !drawings::Drawings_i::Get()->FindAttributeFile(name + ".lay", nullptr, "r").empty();
    return isThere ? std::string() : name;
}

void grNoteMissingViewSettings(const std::string& file) {
    if (scopes && file != "standard") missing.insert(file + ".vi");  // that need not exist
}

void grNoteMissingLayout() {
    if (const std::string name = scopes ? grMissingLayout() : ""; !name.empty()) missing.insert(name + ".lay");
}

grMissingSettingsScope_c::grMissingSettingsScope_c() { ++scopes; }

grMissingSettingsScope_c::~grMissingSettingsScope_c() {
    // With two scopes alive, the first to end leaves a count of 1 and returns; the second reports.
    if (--scopes || missing.empty()) return;
    std::string names;
    // The set is emptied before the message opens, so later notes start a new list.
    for (const std::string& name : std::exchange(missing, {})) names += '\n' + name;
    logPrintf(2, "Drawings were made with the usual layout or view properties, as these files were not found:%s\n", names.c_str());
    msgShowMessageDialogWithArgument("Missing drawing settings dialog", "drawing", "settings_not_found", names, msgWarning);
}

/*
 * Warns the user when something the open drawing refers to was not found. A missing layout is
 * reported alone, and the placed templates are checked only when no layout is missing.
 */
#include "drawings/editor/missing_templates.h"

#include <string>

#include "base/messages/message_dialogs.h"
#include "drawings/production/drawing_notes.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "reports/content/template_files.h"

void gr_tell_missing_templates() {
    if (const std::string layout = grMissingLayout(); !layout.empty()) {
        msgShowMessage1Dialog("drawing", "layout_not_found", layout, msgWarning);
        return;
    }
    std::string missing;
    for (const std::string& name : drawings::Drawings_i::Get()->GetPlacedTemplates())
        if (!name.empty() && TemplateFileMissing(name, tplDrawingTemplate)) missing += '\n' + name;
    if (missing.empty()) return;
    // Each name was added with a line break before it; the log skips the first break, the dialog
    // text keeps it.
    logPrintf(2, "Templates were not drawn. The following templates were not found: %s\n", missing.c_str() + 1);
    msgShowMessage1Dialog("drawing", "templates_were_not_drawn", missing, msgWarning);
}

/*
 * Answers template fields about the project, and those of headers and footers. Each of the two
 * classes has its own table of names. Most project names end in `property`, which asks about the
 * model object and not about the id in the question, so it doesn't matter which row asks. The
 * header passes questions on to the active drawing, its last revision or a temporary tplProject_c.
 */
#include "reports/content/objects/tpl_project.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "plana/drawings.h"

namespace {

using Q = const tplQuestion_s&;

tplAnswer_t property(Q q) { return model::GetContentValue("PROJECT", models().GetModelObject(), q.name); }

const tplFields_c projectFields{
    {"NUMBER", property},
    {"OBJECT", property},
    {"NAME", property},
    {"PROJECT_NUMBER", property},
    {"PROJECT_OBJECT", property},
    {"PROJECT_NAME", property},
    {"INFO1", property},
    {"INFO2", property},
    {"BUILDER", property},
    {"ADDRESS", property},
    {"DESIGNER", property},
    {"START_DATE", property},
    {"DATE_START", property},
    {"END_DATE", property},
    {"DATE_END", property},
    {"MODEL", property},
    {"START_X", property},
    {"START_Y", property},
    {"START_Z", property},
    {"CURRENT_PHASE", property},
    {"DESCRIPTION", property},
    {"IFC_APPLICATION_NAME", [](Q) -> tplAnswer_t { return diaGetProductName(); }},
    {"IFC_EXPORT_LOWERCASE", tplField::AttributeText},
    {"USERFIELD_*", property},
    {"PROJECT_USERFIELD_*", property},
    {"USERDEFINED.*", tplField::UserDefined},
};

int activeDrawing() { return drawings::Drawings_i::Get()->GetActiveDrawingId(); }

tplAnswer_t lastRevision(Q q) {
    const int drawing = activeDrawing();
    db_revision_c_tag revision;
    // The drawing is tested first, so with none active no revision is looked for; `revision` is
    // read only after GetRevision has succeeded.
    const bool isRevised = drawing && models().GetRevision(drawing, models().GetLastRevision(drawing), revision);
    return isRevised ? tplAskContent("REVISION", revision.id, q.rest) : std::nullopt;
}

// USERDEFINED.* goes on with its full name, because the project's table expects the prefix too.
const tplFields_c headerFields{
    {"ADDRESS", property},        {"START_X", property},
    {"START_Y", property},        {"START_Z", property},
    {"CURRENT_PHASE", property},  {"DRAWING.*", [](Q q) { return tplAskContent("DRAWING", activeDrawing(), q.rest); }},
    {"REVISION.*", lastRevision}, {"USERDEFINED.*", [](Q q) { return tplProject_c(q.id, 0).Answer(q.name); }},
};

}  // namespace

// Repeated prefixes go as well: PROJECT.PROJECT.NAME is looked up as NAME. PROJECT_NAME has no dot
// after the first word and stays whole.
tplAnswer_t tplProject_c::Answer(std::string_view name) {
    while (name.starts_with("PROJECT.")) name.remove_prefix(name.find('.') + 1);
    return Lookup(projectFields, nullptr, name);
}

tplAnswer_t tplProject_c::GetTypedAttribute(const std::string& name) { return model::GetUserAttribute(models().GetModelObject(), name); }

tplAnswer_t tplHeader_c::Answer(std::string_view name) { return Lookup(headerFields, nullptr, name); }

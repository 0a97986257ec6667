// The report of a reference model, and that of one of the objects in it.

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "intaka/guid.h"
#include "intakor/reference_file.h"
#include "reports/inquiry/attribute_section.h"
#include "reports/inquiry/inquiry_texts.h"
#include "reports/inquiry/kind_reports.h"

namespace {

std::string label(const char* key) { return diaGetLabelText(key); }

// Builds the one-line form shared by the piece itself, its parent and each child. The name part is
// left out when the file gives no entity name, so a line may hold the GUID alone. Each part ends
// in two spaces, which lets a further part follow without a separator.
std::string relative(const Intakor::ReferenceFile& file, int foreign) {
    const Intakor::Object_s& object = file.GetObject(foreign);
    const std::string entity = file.GetIfcEntityName(foreign);
    std::string line = label("albl_Guid") + ": " + Intaka::ExternalGUID::fromByteStream(object.guid.data(), 16).getIFCGlobalID() + "  ";
    if (!entity.empty()) line += label("albl_Name") + ": " + entity + "  ";
    return line;
}

// The foreign index found from id and sub leads to the open file that holds the object. When no
// file is found nothing is added to the lines, though the caller still returns the id.
void reportPiece(int id, int sub, io_inquire_lines_t& lines) {
    const int foreign = model::GetForeignObject(id, sub);
    const auto file = Intakor::ReferenceFile::Find(foreign);
    if (!file) return;
    const Intakor::Object_s& object = file->GetObject(foreign);
    const int owner = models().GetOwner(DB_FOREIGN_OBJECT, id);
    if (const std::string entity = file->GetIfcEntityName(foreign); !entity.empty()) lines.push_back(entity + " \"" + object.name + "\"");
    lines.push_back(relative(*file, foreign));
    // The units mode is shared state that outlives this call, so it is switched on before the rows
    // are gathered and put back afterwards. An early return between the two calls would leave it
    // on for later reports.
    const bool before = io_reference_set_units_mode(true);
    io_attribute_group_lines(io_reference_get_row_groups(id, sub), lines);
    io_reference_set_units_mode(before);

    // A negative parent index means the object is at the top, and the whole section is then left
    // out. The id printed is that of the owner, or of the object itself when the owner is 0: id 12
    // with owner 40 prints 40, with owner 0 it prints 12.
    if (object.parent >= 0) {
        lines.insert(lines.end(), {"", label("albl_Father"),
                                   label("albl_Id") + ": " + std::to_string(owner ? owner : id) + "  " + relative(*file, object.parent)});
    }
    // The count is written even when there are no children, so a leaf ends with a 0 here.
    const auto children = file->GetChildren(foreign);
    lines.insert(lines.end(), {"", label("albl_Model_Browser_Children") + ": " + std::to_string(children.size())});
    for (const int child : children) lines.push_back(relative(*file, child));
    io_inquire_add_empty_line(lines);
    io_inquire_add_user_attributes(id, lines, false);
}

void reportModel(int id, io_inquire_lines_t& lines) {
    io_inquire_add_empty_line(lines);
    io_inquire_add_user_attributes(id, lines, false);
    io_inquire_add_empty_line(lines);
    const bool before = io_reference_set_units_mode(true);
    io_reference_group_map groups = io_reference_get_row_groups(id);
    // Adds its rows to the map that already holds the model's own groups, so it must run before
    // the groups are turned into lines below. The number it returns is kept for the total.
    const int count = io_reference_content_group(id, groups);
    // Without content only the header texts are skipped; the groups and user attributes are still
    // reported.
    if (const auto file = models().GetContent(id)) {
        const Intakor::Header_s& header = file->GetHeader();
        io_inquire_add_labelled_text(lines, "albl_ReferenceModelIFCTimestamp", header.timeStamp);
        io_inquire_add_labelled_text(lines, "albl_ReferenceModelIFCViewDefinition", header.viewDefinition);
        io_inquire_add_labelled_text(lines, "albl_ReferenceModelIFCOriginatingSystem", header.originatingSystem);
        io_inquire_add_labelled_text(lines, "albl_ReferenceModelIFCSchemaIdentifiers", header.schemaIdentifiers);
        io_inquire_add_empty_line(lines);
    }
    io_attribute_group_lines(groups, lines);
    io_reference_set_units_mode(before);
    if (count) {
        lines.push_back(std::string(37, '-'));
        io_inquire_add_labelled_text(lines, "albl_Total", std::to_string(count));
    }
}

}  // namespace

// A foreign index of 0 or more means that id and sub point to an object inside the model, and only
// that piece is reported. Otherwise the common lines come first, and the model section follows
// only if the id can be selected as a reference object.
int io_inquire_reference(int id, int sub, io_inquire_lines_t& lines) {
    if (model::GetForeignObject(id, sub) >= 0) {
        reportPiece(id, sub, lines);
        return id;
    }
    io_inquire_common_object(id, lines);
    if (rmReferenceObjectAggregate_c object; object.Select(id)) reportModel(id, lines);
    return id;
}

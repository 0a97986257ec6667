/*
 * Answers an inquiry about one object with a report template, if there is one for its kind. The
 * type, and for assemblies and reinforcement the kind or subtype, gives a name that completes the
 * template's name. The report runs into a temporary file whose lines then join the caller's list.
 */
#include "reports/inquiry/template_inquiry.h"

#include <map>

#include "base/model_library.h"
#include "corpa/objects/co_rebar.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/path.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"

namespace {

const char* rebarKindName(int id) {
    switch (models().GetSubType(id)) {
        case REBAR_SINGLE:
        case REBAR_GROUP: return "Reinforcement";
        case REBAR_STRAND: return "Rebar_Strand";
        case REBAR_MESH_RECTANGLE:
        case REBAR_MESH_POLYGON:
        case REBAR_MESH_BENT: return "Rebar_Mesh";
        default: return "";
    }
}

}  // namespace

std::string io_inquire_template_type_name(int id, int type) {
    static const std::map<int, const char*> names{
#include "reports/inquiry/kind_names.inc"
    };
    // The cast makes a negative kind a huge number, so it falls to "Assembly" together with the
    // kinds above ASSEMBLY_IN_SITU; 0 up to that one are cast units.
    if (type == DB_ASSEMBLY) return unsigned(models().GetAssemblyKind(id)) > model::ASSEMBLY_IN_SITU ? "Assembly" : "Cast_Unit";
    if (type == DB_REBAR) return rebarKindName(id);
    const auto name = names.find(type);
    return name == names.end() ? "" : name->second;
}

bool InquireWithReportTemplate(int id, int type, io_inquire_lines_t& lines) {
    const std::string kind = io_inquire_template_type_name(id, type), name = "VG_Report_Inquire_" + kind;
    if (kind.empty() || TemplateFileMissing(name, tplReportTemplate)) return false;
    const std::string path = os::TemporaryFile("inquiry", ".qzr");  // the model's folder may be read-only, and is the user's
    if (path.empty()) {
        logPrintf(1, "Inquiry: there is no temporary file for %s\n", name.c_str());
        return false;
    }
    const std::vector<int> objects{id};
    // A run without an output file counts as failed, too.
    const bool hasRun = qzRunReportTemplate(name, path, true, &objects) && tool_exist_file(path);
    if (hasRun)
        for (std::string& line : tool_read_lines(path)) lines.push_back(std::move(line));
    tool_remove_file(path);
    return hasRun;
}

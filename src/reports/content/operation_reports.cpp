#include "reports/content/operation_reports.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "reports/content/report_display.h"
#include "reports/content/report_run.h"
#include "reports/content/template_files.h"

namespace {

void tell(const char* message) {
    kit_dad_displayquestiondialog(diaGetLabelText("albl_Warning"), "main_frame", "win_message", diaGetLabelText(message),
                                  diaGetLabelText("albl__OK"), nullptr, nullptr, nullptr, nullptr, nullptr);
}

void qzReportFailedComponents(const std::vector<model::FailedComponent_s>& components) {
    std::string lines;
    for (const auto& component : components) lines += " GUID: " + models().GetGuidText(component.id) + " : " + component.name + '\n';
    const std::string folder = qzResolveReportPath("./logs"), path = folder + "/failed_plugins_" + db_get_username() + ".qzr";
    tool_mkdir(folder, false);
    if (tools::SaveFile(path, lines)) qzShowReportInListDialog(path.c_str());
    tell("albl__failedJointsNoRollback");  // the model library keeps the rest of the operation
}

void qzReportModifiedLockedObjects(const Ids_t& objects) {
    const std::string name = "locked_objects_report", path = qzResolveReportPath("./modified_locked_objects.qzr");
    if (TemplateFileExists(name, tplReportTemplate) && qzRunReportTemplate(name, path, false, &objects))
        qzShowReportInListDialog(path.c_str());
    tell("albl__LockedObjectsModified");
}

}  // namespace

void qzRegisterOperationReports() { models().SetOperationReport(qzReportOperationProblems); }

bool qzReportOperationProblems() {
    const auto failed = models().TakeFailedComponents();
    if (!failed.empty()) qzReportFailedComponents(failed);
    const Ids_t locked = models().TakeModifiedLocked();
    if (!locked.empty()) qzReportModifiedLockedObjects(locked);
    return !failed.empty() || !locked.empty();
}

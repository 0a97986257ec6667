#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "reports/content/drawing_templates.h"
#include "reports/content/object_attributes.h"
#include "reports/content/operation_reports.h"
#include "reports/content/profile_names.h"
#include "reports/content/report_creation.h"
#include "reports/content/report_display.h"
#include "reports/content/template_cache.h"
#include "reports/creators/report_dialog.h"
#include "reports/inquiry/reference_attributes.h"
#include "reports/inquiry/totals.h"

void tplSetProfileNameDesignationMode(int) { pendingCall("tplSetProfileNameDesignationMode"); }
void tplSetProfileNameDecimals(int) { pendingCall("tplSetProfileNameDecimals"); }
void tplSetImperialProfileNameDecimals(int) { pendingCall("tplSetImperialProfileNameDecimals"); }
io_reference_group_map io_reference_get_row_groups(int) { return pendingCall("io_reference_get_row_groups"), io_reference_group_map(); }
void qzRegisterOperationReports() { pendingCall("qzRegisterOperationReports"); }

// Report dialog and report files
PENDING_CALLBACK(qz_report_list_cb);
PENDING_CALLBACK(qz_report_display_cb);
PENDING_CALLBACK(qz_report_print_cb);
PENDING_CALLBACK(qz_report_commit_cb);
PENDING_CALLBACK(qz_report_delete_dialog_cb);

// Inquiry command, dispatcher and report lines
PENDING_CALLBACK(qz_inquire_cancel_cb);
bool qzShowNotificationReport() { return pendingCall("qzShowNotificationReport"), false; }
int tplReleaseTemplateBitmaps() { return pendingCall("tplReleaseTemplateBitmaps"), 1; }
int qzDisplayReportDialog() { return pendingCall("qzDisplayReportDialog"), 0; }
int io_display_inquire_phases_dialog() { return pendingCall("io_display_inquire_phases_dialog"), 0; }
void io_display_model_size_dialog() { pendingCall("io_display_model_size_dialog"); }
bool qzCreateReport(const std::string&, const std::string&, const std::string&, const std::string&, const std::string&, const std::string&,
                    bool) {
    return pendingCall("qzCreateReport"), false;
}
bool qzRunReportTemplate(const std::string&, const std::string&, bool, const std::vector<int>*) {
    return pendingCall("qzRunReportTemplate"), false;
}
std::vector<std::string> ListReportTemplates() { return pendingCall("ListReportTemplates"), std::vector<std::string>(); }
void qzSetReportNumberingNotUpToDate() { pendingCall("qzSetReportNumberingNotUpToDate"); }
bool io_reference_get_attributes(int, int, bool, std::map<std::string, std::string>*) {
    return pendingCall("io_reference_get_attributes"), false;
}
int CreateDrawingTemplate(const std::string&, int) { return pendingCall("CreateDrawingTemplate"), 0; }
int DeleteDrawingTemplate(const std::string&) { return pendingCall("DeleteDrawingTemplate"), 0; }
int GetDrawingTemplateRowCount(const std::string&) { return pendingCall("GetDrawingTemplateRowCount"), 0; }
bool MeasureDrawingTemplate(const std::string&, double&, double&, double, int) { return pendingCall("MeasureDrawingTemplate"), false; }
bool DrawDrawingTemplate(const std::string&, const char*, double, double, double, int, bool) {
    return pendingCall("DrawDrawingTemplate"), false;
}
int CreateMarkTemplate(const std::string&, int) { return pendingCall("CreateMarkTemplate"), 0; }
int DeleteMarkTemplate(const std::string&) { return pendingCall("DeleteMarkTemplate"), 0; }
bool DrawMarkTemplate(const std::string&, int, double, double, double, double, bool) { return pendingCall("DrawMarkTemplate"), false; }
bool FormatTemplateValue(double, std::string&, const std::string&, const std::string&, int, const std::string&) {
    return pendingCall("FormatTemplateValue"), false;
}
bool TemplateFileMissing(const std::string&, int) { return pendingCall("TemplateFileMissing"), true; }

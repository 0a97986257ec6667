#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "reports/content/operation_reports.h"
#include "reports/content/profile_names.h"
#include "reports/content/report_display.h"
#include "reports/content/template_cache.h"
#include "reports/creators/report_dialog.h"
#include "reports/inquiry/totals.h"

void tplSetProfileNameDesignationMode(int) { pendingCall("tplSetProfileNameDesignationMode"); }
void tplSetProfileNameDecimals(int) { pendingCall("tplSetProfileNameDecimals"); }
void tplSetImperialProfileNameDecimals(int) { pendingCall("tplSetImperialProfileNameDecimals"); }
void qzRegisterOperationReports() { pendingCall("qzRegisterOperationReports"); }

// Report dialog and report files
PENDING_CALLBACK(qz_report_list_cb);
PENDING_CALLBACK(qz_report_display_cb);
PENDING_CALLBACK(qz_report_print_cb);
PENDING_CALLBACK(qz_report_commit_cb);
PENDING_CALLBACK(qz_report_delete_dialog_cb);
PENDING_CALLBACK(qz_list_list_cb);
PENDING_CALLBACK(qz_list_cancel_cb);

// Inquiry command, dispatcher and report lines
PENDING_CALLBACK(qz_inquire_cancel_cb);
bool qzShowNotificationReport() { return pendingCall("qzShowNotificationReport"), false; }
bool qzShowReportInListDialog(const char*) { return pendingCall("qzShowReportInListDialog"), false; }
int tplReleaseTemplateBitmaps() { return pendingCall("tplReleaseTemplateBitmaps"), 1; }
void ReleaseContentAttributes() { pendingCall("ReleaseContentAttributes"); }
int qzDisplayReportDialog() { return pendingCall("qzDisplayReportDialog"), 0; }
int io_display_inquire_phases_dialog() { return pendingCall("io_display_inquire_phases_dialog"), 0; }
void io_display_model_size_dialog() { pendingCall("io_display_model_size_dialog"); }

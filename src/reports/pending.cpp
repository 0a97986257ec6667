#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "reports/content/custom_properties.h"
#include "reports/content/drawing_templates.h"
#include "reports/content/template_cache.h"
#include "reports/content/template_drawer.h"
#include "reports/creators/creator_factory.h"
#include "reports/inquiry/reference_attributes.h"
#include "reports/inquiry/totals.h"

io_reference_group_map io_reference_get_row_groups(int) { return pendingCall("io_reference_get_row_groups"), io_reference_group_map(); }

// Content types without a creator yet: see the keywords in creators/creator_factory.cpp
std::unique_ptr<tplObjectCreator_c> tplCreatePendingCreator(const char*) { return pendingCall("tplCreatePendingCreator"), nullptr; }
bool tplGetCustomPropertyValue(tplObject_c&, const std::string&, int, Wenta::DtValue*) {
    return pendingCall("tplGetCustomPropertyValue"), false;
}
void tplDrawGraphicField(tplHandler_c&, Wenta::DtElement&, double, const Wenta::DtOrigin_s&) { pendingCall("tplDrawGraphicField"); }
bool tplPictureFileName(int, const std::string&, std::string&) { return pendingCall("tplPictureFileName"), false; }

// Inquiry command, dispatcher and report lines
PENDING_CALLBACK(qz_inquire_cancel_cb);
int tplReleaseTemplateBitmaps() { return pendingCall("tplReleaseTemplateBitmaps"), 1; }
int io_display_inquire_phases_dialog() { return pendingCall("io_display_inquire_phases_dialog"), 0; }
void io_display_model_size_dialog() { pendingCall("io_display_model_size_dialog"); }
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

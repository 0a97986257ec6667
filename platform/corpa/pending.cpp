// Operations whose module is not built yet.
#include "corpa/inquire/query.h"
#include "corpa/objects/co_reference.h"
#include "corpa/objects/reference_content.h"
#include "fundora/pending_call.h"

// clang-format off
bool TplQuery_i::Select(int) { return pendingCall("Select"), false; }
bool TplQuery_i::Get(std::string_view, int&, int) const { return pendingCall("Get"), false; }
bool TplQuery_i::Get(std::string_view, double&, int) const { return pendingCall("Get"), false; }
bool TplQuery_i::Get(std::string_view, std::string&, int) const { return pendingCall("Get"), false; }
bool TplQuery_i::GetUserAttribute(const std::string&, model::Value_t&) const { return pendingCall("GetUserAttribute"), false; }
std::string TplQuery_i::GetGuid() const { return pendingCall("GetGuid"), std::string(); }
bool model::ObjectInquiry_i::GetReportValue(int, const std::string&, Value_t&) { return pendingCall("GetReportValue"), false; }
bool rmReferenceObjectAggregate_c::Subdivide(const std::function<bool(int, int)>&) { return pendingCall("Subdivide"), false; }
bool rmReferenceObjectAggregate_c::FillRow(int, Intakor::AttributeTableRow&) const { return pendingCall("FillRow"), false; }
std::string model::objects::ContentGuid(int, int) { return pendingCall("ContentGuid"), std::string(); }

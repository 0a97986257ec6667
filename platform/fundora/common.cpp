#include "fundora/common.h"

#include "geometry/current_system.h"
#include "os/text.h"

namespace {

common::PropertyNameTranslator_t& translator() {
    static common::PropertyNameTranslator_t function = [](const std::string& key) { return key; };
    return function;
}

}  // namespace

bool common::Register(CommonCB_c&) { return true; }

bool common::SetPropertyNameTranslator(PropertyNameTranslator_t function) {
    translator() = function ? std::move(function) : [](const std::string& key) { return key; };
    return true;
}

const common::PropertyNameTranslator_t& common::PropertyNameTranslator() { return translator(); }

common::ParameterizationProperty_c::ParameterizationProperty_c(PropertyNameTranslator_t function) : translator(std::move(function)) {}

void common::ParameterizationProperty_c::SetName(const std::string& text) { name = text; }

void common::ParameterizationProperty_c::SetLabel(const std::string& key) {
    label = key;
    translatedLabel = translator ? translator(key) : PropertyNameTranslator()(key);
}

void common::ParameterizationProperty_c::SetTranslatedLabel(const std::string& text) { translatedLabel = text; }

bool common::ParameterizationProperty_c::operator<(const ParameterizationProperty_c& other) const {
    const int order = os::CompareNoCase(translatedLabel, other.translatedLabel);
    return order != 0 ? order < 0 : name < other.name;
}

void common::ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

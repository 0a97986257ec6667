#pragma once

// The application object: how the reference-model panel, a library of its own, reaches the system. It holds no data.

#include <memory>

#include "dialogs/referencemodels/reference_model_services.h"

namespace vorskgirdex {

class __attribute__((visibility("default"))) VorskGirdex_i {
public:
    static VorskGirdex_i* Get();  // null before vgInitWithoutPanora

    virtual ~VorskGirdex_i() = default;
    virtual std::unique_ptr<rmuiReferenceModelsVisibilityHandler_c> CreateReferenceModelsVisibilityHandler() = 0;
    virtual std::unique_ptr<rmuiReferenceModelCommandHandler_c> CreateReferenceModelCommandHandler() = 0;
    virtual rmuiReferenceModelsCallbacks_c* GetReferenceModelsCallbacks() = 0;  // one for the process
    virtual std::unique_ptr<rmuiPositionPicker_c> CreatePositionPicker() = 0;
    virtual std::unique_ptr<rmuiInsertReferenceModel_c> CreateInsertReferenceModel() = 0;
    virtual std::unique_ptr<rmuiReferenceModelsComparisonHandler_c> CreateReferenceModelsComparisonHandler() = 0;
    virtual std::unique_ptr<rmuiReferenceModelAttributeAndStringHandler_c> CreateReferenceModelAttributeAndStringHandler() = 0;
    virtual std::unique_ptr<rmuiConfigurationAndApplicationStateInfoProvider_c> CreateConfigurationAndApplicationStateInfoProvider() = 0;
};

}  // namespace vorskgirdex

void applCreateApplicationObject();  // once, at start-up

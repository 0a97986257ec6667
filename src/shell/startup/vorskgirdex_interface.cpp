/*
 * Supplies the one application object, whose methods hand each request on to a free function of
 * the reference-model services. What the Create methods return belongs to the caller; the
 * callbacks come as a plain pointer. applCreateApplicationObject has to run before Get is of use.
 */
#include "shell/startup/vorskgirdex_interface.h"

#include "fundora/log.h"

namespace {

vorskgirdex::VorskGirdex_i* instance = nullptr;  // never destroyed: other libraries hold it until the process ends

class VorskGirdex_c : public vorskgirdex::VorskGirdex_i {
public:
    std::unique_ptr<rmuiReferenceModelsVisibilityHandler_c> CreateReferenceModelsVisibilityHandler() override {
        return rmuiCreateVisibilityHandler();
    }
    std::unique_ptr<rmuiReferenceModelCommandHandler_c> CreateReferenceModelCommandHandler() override { return rmuiCreateCommandHandler(); }
    rmuiReferenceModelsCallbacks_c* GetReferenceModelsCallbacks() override { return rmuiGetCallbacks(); }
    std::unique_ptr<rmuiPositionPicker_c> CreatePositionPicker() override { return rmuiCreatePositionPicker(); }
    std::unique_ptr<rmuiInsertReferenceModel_c> CreateInsertReferenceModel() override { return rmuiCreateInsertion(); }
    std::unique_ptr<rmuiReferenceModelsComparisonHandler_c> CreateReferenceModelsComparisonHandler() override {
        return rmuiCreateComparisonHandler();
    }
    std::unique_ptr<rmuiReferenceModelAttributeAndStringHandler_c> CreateReferenceModelAttributeAndStringHandler() override {
        return rmuiCreateAttributeHandler();
    }
    std::unique_ptr<rmuiConfigurationAndApplicationStateInfoProvider_c> CreateConfigurationAndApplicationStateInfoProvider() override {
        return rmuiCreateUnitSettingsProvider();
    }
};

}  // namespace

// Reads the pointer without a lock, so the object should be made before other threads ask for it.
vorskgirdex::VorskGirdex_i* vorskgirdex::VorskGirdex_i::Get() { return instance; }

void applCreateApplicationObject() {
    // The once-only flag in vgInitWithoutPanora keeps this true. A second object would leave
    // earlier callers of Get holding the first.
    qzAssert(!instance, "s_pInstance == nullptr");
    instance = new VorskGirdex_c;
}

#include "shell/settings/transformation_callback.h"

#include <algorithm>
#include <vector>

#include "armora/bars.h"
#include "calvix/callbacks.h"
#include "corpa/model/hooks.h"
#include "fundora/common.h"
#include "geometry/geo_transformation.h"
#include "indexa/catalogs.h"
#include "mensura/chains.h"
#include "plana/current_system_callback.h"
#include "voluma/query_interface.h"

namespace {

geoTransformation_t currentSystem, scaling;
uint32_t lastStamp = 0;

std::vector<applTransformationListener_t>& listeners() {
    static std::vector<applTransformationListener_t> all;
    return all;
}

}  // namespace

namespace ext_globals {

class TransformationCallback_c : public trGlobalTranformationsCallback_i {
public:
    geoTransformation_t* GetCurrentTransformation(geoTransformation_t* out) override {
        *out = currentSystem;
        return out;
    }
    void SetCurrentTransformation(const geoTransformation_t& system) override {
        const geoTransformation_t set = currentSystem = system;                   // a listener may change it again
        for (size_t i = listeners().size(); i > 0; --i) listeners()[i - 1](set);  // and add listeners
    }
    geoTransformation_t* GetScalingTransformation(geoTransformation_t* out) override {
        *out = scaling;
        return out;
    }
    void SetScalingTransformation(const geoTransformation_t& system) override { scaling = system; }
    uint32_t NextTransformationStamp() override { return ++lastStamp; }
};

}  // namespace ext_globals

void applInstallTransformationCallbacks() {
    const auto callback = [] { return std::make_unique<ext_globals::TransformationCallback_c>(); };
    std::unique_ptr<trGlobalTranformationsCallback_i> own = callback();
    ResetGlobalTransformationsCallbackInterface(own);
    model::ResetGlobalTransformationsCallbackInterface(callback());
    drawings::ResetGlobalTransformationsCallbackInterface(callback());
    solids::ResetGlobalTransformationsCallbackInterface(callback());
    common::ResetGlobalTransformationsCallbackInterface(callback());
    reinforcement::ResetGlobalTransformationsCallbackInterface(callback());
    dimensioning::ResetGlobalTransformationsCallbackInterface(callback());
    catalogs::ResetGlobalTransformationsCallbackInterface(callback());
    analysis::ResetGlobalTransformationsCallbackInterface(callback());
}

void applAddTransformationListener(applTransformationListener_t listener) {
    if (std::ranges::find(listeners(), listener) == listeners().end()) listeners().push_back(listener);
}

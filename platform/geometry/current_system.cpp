/*
 * Keeps one holder for the current coordinate system and sends every question and change through
 * it, so conversions between local and global follow whichever callback object is installed at the
 * moment of the call. A conversion fetches the whole system anew and applies one of its two
 * matrices; nothing is cached here.
 */
#include "geometry/current_system.h"

#include "geometry/vector_math.h"

namespace geometry {

namespace {

class PrivateSystem_c : public trGlobalTranformationsCallback_i {
public:
    geoTransformation_t* GetCurrentTransformation(geoTransformation_t* to) override {
        *to = current;
        return to;
    }
    void SetCurrentTransformation(const geoTransformation_t& from) override { current = from; }
    geoTransformation_t* GetScalingTransformation(geoTransformation_t* to) override {
        *to = scaling;
        return to;
    }
    void SetScalingTransformation(const geoTransformation_t& from) override { scaling = from; }
    uint32_t NextTransformationStamp() override { return ++stamp; }

private:
    geoTransformation_t current, scaling;
    uint32_t stamp = 0;
};

std::unique_ptr<trGlobalTranformationsCallback_i>& holder() {
    // Made at the first call, so code that runs before main can already ask.
    static std::unique_ptr<trGlobalTranformationsCallback_i> callback = std::make_unique<PrivateSystem_c>();
    return callback;
}

}  // namespace

void SetSystemCallback(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    // The object before is destroyed here. A new private one starts with identity matrices and
    // stamp 0, not with what was current until now.
    holder() = callback ? std::move(callback) : std::make_unique<PrivateSystem_c>();
}

geoTransformation_t Current() {
    geoTransformation_t system;
    holder()->GetCurrentTransformation(&system);
    return system;
}

void SetCurrent(const geoTransformation_t& system) { holder()->SetCurrentTransformation(system); }

Vector_c ToLocal(const Vector_c& p) { return TransformPoint(Current().toLocal, p); }
Vector_c ToGlobal(const Vector_c& p) { return TransformPoint(Current().toGlobal, p); }
Vector_c DirectionToLocal(const Vector_c& v) { return TransformDirection(Current().toLocal, v); }
Vector_c DirectionToGlobal(const Vector_c& v) { return TransformDirection(Current().toGlobal, v); }

}  // namespace geometry

#include "dialogs/parts/item_shapes.h"

#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/sketch.h"
#include "fundora/text.h"

namespace {

class Definitions_c {  // are the current database while it lives
public:
    ~Definitions_c() { model::Model_i::Get()->SetCurrentDatabase(before); }

private:
    int before = model::Model_i::Get()->SetCurrentDatabase(2);
};

std::string ifBuiltIn(const std::string& name) { return name == "Default" || name == "Concrete_Default" ? name : ""; }

}  // namespace

std::string dia_shape_to_profile(const std::string& name) {
    const Definitions_c definitions;
    for (auto shape = productmodel::Structural().Each<db_shape_s>(); shape; ++shape)
        if (shape->name == name) return std::to_string(shape->id);
    return ifBuiltIn(name);
}

std::string dia_shape_from_profile(const std::string& profile) {
    const Definitions_c definitions;
    db_shape_s shape;
    const bool isStored = model::Model_i::Get()->ReadObjectRecord(tools::ReadInteger(profile).value_or(0), DB_SHAPE, shape);
    return isStored ? shape.name : ifBuiltIn(profile);
}

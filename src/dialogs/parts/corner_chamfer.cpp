#include "dialogs/parts/corner_chamfer.h"

#include "corpa/model/model.h"

dia_chamfer_attr_t& dia_chamfer_get_attr() {
    static dia_chamfer_attr_t values{};
    return values;
}

bool dia_chamfer_corner(int object, int corner) {
    const dia_chamfer_attr_t& values = dia_chamfer_get_attr();
    const db_corner_s chamfer{.p = {}, .chamfer = values.chamfer_type, .x = values.x, .y = values.y, .dz1 = values.dz1, .dz2 = values.dz2};
    return model::Model_i::Get()->SetCornerChamfer(object, corner - 1, chamfer);
}

#include "dialogs/parts/weld_attributes.h"

welding_attr_t& dia_welding_get_applied_attr() {
    static welding_attr_t applied{};
    return applied;
}

static Vector_c directionOf(int position) {
    constexpr Vector_c directions[] = {{0, 0, -1000}, {1000, 0, 0}, {-1000, 0, 0}, {0, 1000, 0},
                                       {0, -1000, 0}, {0, 0, 1000}, {0, 0, -1000}};
    return position >= 0 && position <= 6 ? directions[position] : Vector_c();
}

void dia_welding_apply_to_new_weld(db_weld_s& weld) {
    const welding_attr_t& values = dia_welding_get_applied_attr();
    weld.seams[0] = {.prefix = values.SizePrefix,
                     .section = {},
                     .type = values.w_Type,
                     .contour = values.w_Contour,
                     .finish = values.w_Finish,
                     .increments = values.w_Increments,
                     .size = values.w_Size,
                     .angle = values.w_Angle,
                     .length = values.w_Length,
                     .pitch = values.w_Pitch,
                     .rootFace = values.w_RootFace,
                     .rootOpening = values.w_RootOpening,
                     .throat = values.w_EffectiveThroat};
    weld.seams[1] = {.prefix = values.SizePrefix2,
                     .section = {},
                     .type = values.w_Type2,
                     .contour = values.w_Contour2,
                     .finish = values.w_Finish2,
                     .increments = values.w_Increments2,
                     .size = values.w_Size2,
                     .angle = values.w_Angle2,
                     .length = values.w_Length2,
                     .pitch = values.w_Pitch2,
                     .rootFace = values.w_RootFace2,
                     .rootOpening = values.w_RootOpening2,
                     .throat = values.w_EffectiveThroat2};
    weld.reference = values.w_ReferenceText;
    weld.shop = values.w_WorkshopWeld;
    weld.around = values.w_AroundWeld;
    weld.connectAssemblies = values.w_ConnectAssemblies;
    weld.electrodeClass = values.w_ElectrodeClass;
    weld.electrodeStrength = values.w_ElectrodeStrength;
    weld.electrodeCoefficient = values.w_ElectrodeCoefficient;
    weld.inspection = values.w_NDTInspection;
    weld.process = values.w_WeldingProcessType;
    weld.direction = directionOf(values.w_Position);
}

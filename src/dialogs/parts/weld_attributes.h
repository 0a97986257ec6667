#pragma once

// The applied values of the weld dialog, from which new welds are made.

#include "corpa/records/connectors.h"

struct welding_attr_t {  // bound to the fields of "welding_attrib"; names that end in 2 are of the seam below the reference line
    int w_Type, w_Contour, w_Finish, w_Type2, w_Contour2, w_Finish2;
    double w_Angle, w_Size, w_Length, w_Pitch, w_Angle2, w_Size2, w_Length2, w_Pitch2;
    char w_ReferenceText[81];
    double w_RootFace, w_RootFace2, w_EffectiveThroat, w_EffectiveThroat2, w_RootOpening, w_RootOpening2;
    int w_WorkshopWeld, w_AroundWeld, w_ConnectAssemblies, w_ElectrodeClass;
    double w_ElectrodeStrength, w_ElectrodeCoefficient;
    int w_NDTInspection, w_WeldingProcessType;
    int w_Position;  // 1 +x, 2 -x, 3 +y, 4 -y, 5 +z, 6 and 0 -z
    char SizePrefix[21], SizePrefix2[21];
    int w_Increments, w_Increments2;
};
welding_attr_t& dia_welding_get_applied_attr();

void dia_welding_apply_to_new_weld(db_weld_s&);

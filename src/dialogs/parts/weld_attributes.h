#pragma once

// The applied values of the weld dialog, from which new welds are made, and the way between such values and a weld.

#include "base/attributes/attribute_resources.h"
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
    int w_Placement, w_Preparation, w_DimType;
    int w_Shape;                    // 0 continuous, 1 chain, 2 staggered
    int w_Stitch, w_Stitch_enable;  // only kept in files
    char aInFile[81], aOutFile[81];

    int w_Type_enable, w_Contour_enable, w_Finish_enable, w_Angle_enable, w_Size_enable, w_Length_enable, w_Pitch_enable;
    int w_Type2_enable, w_Contour2_enable, w_Finish2_enable, w_Angle2_enable, w_Size2_enable, w_Length2_enable, w_Pitch2_enable;
    int w_RootFace_enable, w_EffectiveThroat_enable, w_RootOpening_enable, SizePrefix_enable, w_Increments_enable;
    int w_RootFace2_enable, w_EffectiveThroat2_enable, w_RootOpening2_enable, SizePrefix2_enable, w_Increments2_enable;
    int w_ReferenceText_enable, w_WorkshopWeld_enable, w_AroundWeld_enable, w_ConnectAssemblies_enable, w_Position_enable;
    int w_ElectrodeClass_enable, w_ElectrodeStrength_enable, w_ElectrodeCoefficient_enable;
    int w_WeldingProcessType_enable, w_NDTInspection_enable;
    int w_Placement_enable, w_Preparation_enable, w_DimType_enable, w_Shape_enable, w_more_enable, w_all_values_enable;
};
welding_attr_t& dia_welding_get_applied_attr();
gr_resource_t diaWeldDialogLayout();
const char* dia_welding_check_attr(const welding_attr_t&);  // null, or what is wrong: an id of the message group "dialog_err"
void dia_welding_set_all_enables(welding_attr_t&, int value);

Vector_c dia_welding_position_to_vector(int code);  // 1000 long; null for a wrong code
int dia_welding_vector_to_position(const Vector_c&);

// A weld's record has no place for these codes: they are attributes of the weld, which it lacks while they are 0.
constexpr const char *weldPlacement = "weld_placement", *weldPreparation = "weld_preparation", *weldDimensionType = "weld_dimension_type";
void dia_welding_store_code(int weld, const char* name, int code);
int dia_welding_stored_code(int weld, const char* name);

// A new weld gets all applied values, whatever their toggles are: its record before it is made, its codes afterwards.
void dia_welding_apply_to_new_weld(db_weld_s&);
void dia_welding_apply_codes_to_new_weld(int weld);

// Positions mean the axes of the work plane. False: it is no weld, or the model refuses.
bool dia_welding_read_weld(int weld, welding_attr_t&, bool& isPolygon);  // toggles stay
bool dia_welding_modify_weld(int weld, welding_attr_t);                  // the values whose toggles are on

#pragma once

// The types of profiles, in the order in which dialogs list them.

struct diaProfileType_s {
    int type;
    const char* label;
};
inline constexpr diaProfileType_s diaProfileTypes[] = {{-1, "albl_All_profiles"},
                                                       {0, "albl_Unknown_profiles"},
                                                       {1, "albl_I_profiles"},
                                                       {2, "albl_L_profiles"},
                                                       {3, "albl_Z_profiles"},
                                                       {4, "albl_U_profiles"},
                                                       {5, "albl_Plate_profiles"},
                                                       {6, "albl_Circular_sections"},
                                                       {7, "albl_Circular_hollow_sections"},
                                                       {8, "albl_Rectangular_hollow_sections"},
                                                       {9, "albl_C_profiles"},
                                                       {10, "albl_T_profiles"},
                                                       {11, "albl_HK_profiles"},
                                                       {13, "albl_HQ_profiles"},
                                                       {15, "albl_ZZ_profiles"},
                                                       {16, "albl_CC_profiles"},
                                                       {17, "albl_CW_profiles"},
                                                       {18, "albl_CU_profiles"},
                                                       {19, "albl_EB_profiles"},
                                                       {20, "albl_BF_profiles"},
                                                       {21, "albl_SPD_profiles"},
                                                       {22, "albl_EC_profiles"},
                                                       {23, "albl_ED_profiles"},
                                                       {24, "albl_EE_profiles"},
                                                       {25, "albl_EF_profiles"},
                                                       {26, "albl_EZ_profiles"},
                                                       {27, "albl_EW_profiles"},
                                                       {102, "albl_RCDL_profiles"},
                                                       {103, "albl_RCXX_profiles"},
                                                       {104, "albl_RCL_profiles"},
                                                       {105, "albl_RCDX_profiles"},
                                                       {106, "albl_RCX_profiles"},
                                                       {998, "albl_User_defined__fixed"},
                                                       {999, "albl_User_defined__parametric"}};

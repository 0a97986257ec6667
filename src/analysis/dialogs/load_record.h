#pragma once

// What the dialogs of loads hold. One record serves all five kinds; each dialog shows the fields of its own. Forces in newtons, N/m and
// N/m², moments in Nm and Nm/m, as fields show them; the model counts by the millimetre.

#include <string>

#include "corpa/records/load.h"

struct dia_loadm_load_t {
    int optmnu_load_group = 0;  // 0 the current one
    char groupName[81] = "";    // in files, which other models may read; else empty
    char get_menu[81] = "standard", saveas_file[81] = "standard";
    int filtermode = 0;  // 0 parts with these names, 1 all others, 2 parts that pass the selection filter, 3 all others
    char name_filter[512] = "", select_filter[512] = "";
    int LoadFormOptionmenu = 1001;
    double px1 = 0, py1 = 0, pz1 = 0, px2 = 0, py2 = 0, pz2 = 0, px3 = 0, py3 = 0, pz3 = 0, px4 = 0, py4 = 0, pz4 = 0;
    double mxx = 0, myy = 0, mzz = 0, t1 = 0, t2 = 0;
    double a = 0, b = 0;  // of a line load from the ends of its line
    double Dx = 50, Dy = 50, Dz = 50;
    int LoadSelection = 0;  // of a temperature load: 0 temperatures, 1 strain
    double TemperatureChange = 0, TempDiffSideToSide = 0, TempDiffTopToBottom = 0, AxialElongation = 0;
    int LoadSpanning = 1;  // 1 single, 2 double
    double PrimaryAxisX = 1, PrimaryAxisY = 0, PrimaryAxisZ = 0;
    int AutoPrimaryAxisWeight = 1;
    double PrimaryAxisWeight = 0.5, LoadDispersionAngle = 0;  // degrees
    int AutoCreateFixedSupports = 0;

    // Whether Modify gives the value to the selected loads
    int szGroupName = 1, szPartNames = 1, szLoadForm = 1;
    int szP1x = 1, szP1y = 1, szP1z = 1, szP2x = 1, szP2y = 1, szP2z = 1, szP3x = 1, szP3y = 1, szP3z = 1, szP4x = 1, szP4y = 1, szP4z = 1;
    int szMxx = 1, szMyy = 1, szMzz = 1, szT1 = 1, szT2 = 1, szA = 1, szB = 1, szDx = 1, szDy = 1, szDz = 1;
    int TemperatureChangeEnable = 1, TempDiffSideToSideEnable = 1, TempDiffTopToBottomEnable = 1, AxialElongationEnable = 1;
    int LoadSpanningEnable = 1, PrimaryAxisEnable = 1, AutoPrimaryAxisWeightEnable = 1, PrimaryAxisWeightEnable = 1;
    int LoadDispersionAngleEnable = 1, AutoCreateFixedSupportsEnable = 1;
};

void diaSetLoadFromRecord(db_load_s&, const dia_loadm_load_t&, bool all);  // or only what is ticked
void diaSetRecordFromLoad(dia_loadm_load_t&, const db_load_s&);            // leaves names of files and what is ticked

#pragma once

struct jointCustomHeader_s;
struct jointUpDirection_s;

bool diaGetCustomObjectSeamData(jointCustomHeader_s&, jointUpDirection_s&);  // of the wizard for custom components; false: it is not open

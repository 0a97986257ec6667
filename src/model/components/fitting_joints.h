#pragma once

int jointCreateFittingJoints(const char* component);  // between the selected parts; 0 none

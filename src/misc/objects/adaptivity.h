#pragma once

// How reinforcement and other details of the selected objects follow when their part changes.

int SetSelectedAdaptivityDefault();
int SetSelectedAdaptivity(int mode);  // 0 off, 1 relative, 2 fixed

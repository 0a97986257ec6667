#pragma once

int dia_show_dstv_dialog(const char* componentDialog);  // the standard joint types, of which one fills that dialog
